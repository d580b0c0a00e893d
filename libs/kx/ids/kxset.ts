export { KeyAwareSet } from '../providers/keys/keyAwareSet.ts';
