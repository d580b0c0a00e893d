export { KeyLookup as KeySetImpl } from '../providers/keys/keyLookup.ts';
