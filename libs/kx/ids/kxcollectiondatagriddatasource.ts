export {
  CollectionDataGridDataSource,
  type CollectionGridOptions,
} from '../providers/older/collectionGridDataSource.ts';
