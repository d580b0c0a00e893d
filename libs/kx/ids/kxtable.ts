export type { CellContext, DrawingContext, FooterContext, HeaderContext, RowContext } from '../table/contexts.ts';
export { Table } from '../table/table.ts';
export type { ColumnDefinition, ScrollPosition, SelectionRange, TableOptions } from '../table/tableOptions.ts';
