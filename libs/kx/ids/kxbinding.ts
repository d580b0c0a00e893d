export { bindNodes, compileView } from '../binding/compileView.ts';
export type { BindingContext } from '../binding/expression/index.ts';
export { DataBindingProvider } from '../binding/provider.ts';
export type { View, ViewCopy } from '../binding/view.ts';
