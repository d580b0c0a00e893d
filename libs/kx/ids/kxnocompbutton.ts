export { setup } from '../controls/button/pressable.ts';
