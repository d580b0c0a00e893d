export { FlattenedTreeDataSource, type FlattenedTreeOptions } from '../providers/older/flattenedTree.ts';
