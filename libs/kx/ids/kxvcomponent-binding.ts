export { consumedBindings, providedBindings } from '../vdom/bindings.ts';
