export { ChangeTracker, GlobalChangeQueue, getGlobalChangeQueue } from '../binding/changeQueue.ts';
export { registerPreprocessor } from '../binding/compileView.ts';
export { extendBindingContext } from '../binding/context.ts';
export {
  evaluatorOf as createBindingExpressionEvaluator,
  evaluatorOf as createEvaluator,
} from '../binding/expression/index.ts';
export { addPostprocessor, getBindingsString, type Postprocessor } from '../binding/namedBindings.ts';
