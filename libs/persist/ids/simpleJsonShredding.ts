export { simpleJsonShredding } from '../shredding/json.ts';
