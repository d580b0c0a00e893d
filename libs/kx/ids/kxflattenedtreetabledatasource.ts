export { FlattenedTreeTableDataSource } from '../providers/older/flattenedTreeSources.ts';
