export { FlattenedTreeDataGridDataSource } from '../providers/older/flattenedTreeSources.ts';
