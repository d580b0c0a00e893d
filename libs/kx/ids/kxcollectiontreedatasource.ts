export { CollectionTreeDataSource, type CollectionTreeOptions } from '../providers/older/collectionTreeDataSource.ts';
