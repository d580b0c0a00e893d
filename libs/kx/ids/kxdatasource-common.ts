export { DataGridDataSource, TreeDataSource } from '../providers/older/otherDataSources.ts';
export * from '../providers/older/tableDataSource.ts';
