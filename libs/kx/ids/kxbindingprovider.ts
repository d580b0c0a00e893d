export { registerPreprocessor } from '../binding/compileView.ts';
export { evaluatorOf as createBindingExpressionEvaluator } from '../binding/expression/index.ts';
