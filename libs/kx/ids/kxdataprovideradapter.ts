export { TableDataSourceAdapter, type TableListParameters } from '../providers/older/tableDataSourceAdapter.ts';
