export { Collection, type ItemContext } from './collection.tsx';
export {
  addKey,
  containsKey,
  isKeyDefined,
  noKeys,
  removeKey,
  type SelectedKeys,
} from './keys.ts';
export type { ListData, ListItem, RangeRequest } from './listView/listData.ts';
export { ListView, type ListViewHandle, type ListViewProps } from './listView/listView.tsx';
export { Selector } from './selector.tsx';
export type { ChangeNotice } from './useSelection.ts';
export { getDefaultRangeExtractor, type RangeExtractor, type RowRange } from './virtualized/range.ts';
export {
  PLACEHOLDER_STYLE_CLASS,
  VirtualizedCollection,
  type VirtualizedHandle,
} from './virtualized/virtualizedCollection.tsx';
