export { CollectionTableDataSource } from '../providers/older/collectionTableDataSource.ts';
