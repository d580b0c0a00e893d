/*
 * Gathers binding functions and types under one module and, when first evaluated, registers
 * `kxComponent` and the context menu binding.
 */
import { ComponentBinding } from '../widget/bindings/componentBinding.ts';
import { registerContextMenuBinding } from '../widget/bindings/contextMenuBinding.ts';

export { bindNodes, compileView } from '../binding/compileView.ts';
export type { BindingContext } from '../binding/expression/index.ts';
export { stringTemplates } from '../binding/namedTemplates.ts';
export { DataBindingProvider } from '../binding/provider.ts';
export { getTableRenderers, renderNamedTemplate } from '../binding/templateRenderers.ts';
export type { View, ViewCopy } from '../binding/view.ts';
export { ComponentBinding, type ManagedAttributes } from '../widget/bindings/componentBinding.ts';

// A re-export creates no local name, which is why `ComponentBinding` is also imported above for
// this call.
ComponentBinding.getDefaultInstance().register('kxComponent');
registerContextMenuBinding();
