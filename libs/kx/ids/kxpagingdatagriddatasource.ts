export { PagingDataGridDataSource } from '../providers/older/pagingGridDataSource.ts';
