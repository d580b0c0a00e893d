export type { CellContext, HeaderContext, LabelContext } from '../datagrid/contexts.ts';
export { DataGrid } from '../datagrid/dataGrid.ts';
export type { CurrentCell, DataGridOptions, GridScrollPosition, GridSelectionRange } from '../datagrid/gridOptions.ts';
