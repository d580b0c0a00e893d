// Bindings without support for widgets in binding strings. `kxs/kxbinding` adds that.
export { bindNodes, registerPreprocessor } from '../binding/compileView.ts';
export { evaluatorOf as createBindingExpressionEvaluator } from '../binding/expression/index.ts';
