export { bindNodes, compileView } from '../binding/compileView.ts';
export type { BindingContext } from '../binding/expression/index.ts';
export { stringTemplates } from '../binding/namedTemplates.ts';
export { DataBindingProvider } from '../binding/provider.ts';
export { getTableRenderers, renderNamedTemplate } from '../binding/templateRenderers.ts';
export type { View, ViewCopy } from '../binding/view.ts';
