export { DataSourceAdapter } from '../providers/older/dataSourceAdapter.ts';
