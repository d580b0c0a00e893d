export type {
  CellSet,
  GridAxis,
  GridChange,
  GridDataSource,
  GridRange,
  GridSort,
  HeaderSet,
} from '../providers/gridContract.ts';
export {
  DataGridDataSource,
  type DiagramChange,
  type DiagramData,
  DiagramDataSource,
  TreeDataSource,
} from '../providers/older/otherDataSources.ts';
export * from '../providers/older/tableDataSource.ts';
