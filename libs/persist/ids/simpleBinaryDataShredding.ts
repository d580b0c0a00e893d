export { simpleBinaryDataShredding } from '../shredding/binary.ts';
