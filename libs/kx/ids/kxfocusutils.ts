export { FocusUtils } from '../kernel/focus.ts';
