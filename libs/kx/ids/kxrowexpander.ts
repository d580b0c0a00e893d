export type { AccessibleContext, RowsHost } from '../table/rowexpander/hostRows.ts';
export { RowExpander, type RowExpanderContext } from '../table/rowexpander/rowExpander.ts';
