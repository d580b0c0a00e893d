export { corvaneRestJsonShredding } from '../shredding/json.ts';
