export type {
  CellSet,
  GridAxis,
  GridChange,
  GridDataSource,
  GridRange,
  GridSort,
  HeaderSet,
} from '../providers/older/gridContract.ts';
export { DataGridDataSource, TreeDataSource } from '../providers/older/otherDataSources.ts';
export * from '../providers/older/tableDataSource.ts';
