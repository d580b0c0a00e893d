export { KeyMap } from '../providers/keys/keyMap.ts';
