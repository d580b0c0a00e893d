export { ArrayDataGridDataSource, type ArrayGridOptions } from '../providers/older/arrayGridDataSource.ts';
