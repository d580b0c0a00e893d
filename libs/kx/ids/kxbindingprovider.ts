// For pages whose views need no widgets in binding strings, which come with `kxs/kxbinding`.
export { bindNodes, registerPreprocessor } from '../binding/compileView.ts';
export { evaluatorOf as createBindingExpressionEvaluator } from '../binding/expression/index.ts';
