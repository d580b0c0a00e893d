export { execute } from '../vdom/templates/execute.ts';
