export type { CompositeDescriptor } from '../composite/register.ts';
export * as Composite from '../composite/register.ts';
export { type ViewModel, ViewModelContext, type ViewModelPropertyChange } from '../composite/viewModel.ts';
export type { ElementMetadata } from '../elements/metadata.ts';
