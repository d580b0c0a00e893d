export type {
  ChildStyleClasses,
  DataConfig,
  DataConfigs,
  FetchedRow,
  FetchedRows,
  ItemFromRow as ShapedItem,
  ItemOrInvalid as Shaped,
  OptionValues,
  PlxComponent,
  RendererOption,
  StyleRecord,
  TreeEntry,
} from './contract.ts';
export { convertRecord } from './convertRecords.ts';
export { PlxBaseComponent } from './plxBaseComponent.ts';
export { PlxDataProviderHandler } from './plxDataProviderHandler.ts';
export { plxMethods, plxProperties } from './properties.ts';
export { StyleProcessor } from './styleProcessor.ts';
export { type ItemContext, TemplateHandler } from './templateHandler.ts';
