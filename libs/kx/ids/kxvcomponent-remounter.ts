export { Remounter } from '../vdom/remounter.ts';
