export { forgetTemplate as cleanupTemplateCache } from '../binding/compiler.ts';
export { execute, executeFragment } from '../vdom/templates/execute.ts';
