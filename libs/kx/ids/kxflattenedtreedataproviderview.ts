export { type ExpandedRows, FlattenedTreeDataProviderView } from '../providers/view/flattenedTreeDataProviderView.ts';
export type { FlatRowMetadata } from '../providers/view/visibleRows.ts';
