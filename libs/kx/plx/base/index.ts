export type {
  ChildStyleClasses,
  DataConfig,
  DataConfigs,
  FetchedRow,
  FetchedRows,
  OptionValues,
  PlxComponent,
  RendererOption,
  Shaped,
  ShapedItem,
  StyleRecord,
  TreeEntry,
} from './contract.ts';
export { convertRecord } from './fittingRecords.ts';
export { PlxBaseComponent } from './plxBaseComponent.ts';
export { PlxDataProviderHandler } from './plxDataProviderHandler.ts';
export { plxMethods, plxProperties } from './properties.ts';
export { StyleProcessor } from './styleProcessor.ts';
export { type ItemContext, TemplateHandler } from './templateHandler.ts';
