import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import { findSpareRows } from './spareRows.ts';

/** Width that a column needs for its content, in pixels. `minimum` allows line breaks between words, `full` doesn't. */
export interface ColumnNeed {
  readonly minimum: number;
  readonly full: number;
  /** Whether the application's styles set the width of its cells. */
  readonly isGiven: boolean;
}

export interface TableNeeds {
  readonly selectorWidth: number;
  readonly columns: readonly ColumnNeed[];
  /** Available width at the time of the measurement, in pixels. */
  readonly availableWidth: number;
}

/** Assumed height of a hidden row, in pixels. It's enough to tell whether there will be a scroll bar. */
const minRowHeight = 30;

const widthOf = (cell: Cell | undefined) => Math.ceil(cell?.getBoundingClientRect().width ?? 0);

/** Returns one cell for each column, from the header or the first row. */
export function samplesOf({ frame, rows, columns }: TableHost): readonly (Cell | undefined)[] {
  const [first] = rows.all;
  return columns.all.map((_column, index) => frame.headerCell(index) ?? (first && frame.cell(first, index)));
}

export function selectorWidthOf({ frame, rows, hasSelectorColumn }: TableHost): number {
  const [first] = rows.all;
  return hasSelectorColumn ? widthOf(frame.headerSelectorCell ?? (first && frame.selectorCellOf(first))) : 0;
}

/** Also considers style sheets, if the browser supports it. */
function hasOwnWidth(cell: Cell | undefined): boolean {
  const width = cell?.computedStyleMap?.().get('width') ?? cell?.style.width;
  return !['', 'auto', 'undefined'].includes(String(width));
}

/**
 * Measures the columns by letting the browser lay out the table as narrow and as wide as its content allows. This
 * requires real table rows instead of grids. `height` is the previous height of the table, and keeps scroll positions
 * from jumping.
 */
export function measureNeeds(host: TableHost, height: number): TableNeeds {
  const { style } = host.table;
  const spareRows = findSpareRows(host);
  for (const row of spareRows) row.hidden = true;
  if (spareRows.length > 0) style.marginBlockEnd = `${Math.max(height, spareRows.length * minRowHeight)}px`;
  const samples = samplesOf(host);
  const measure = (width: string) => {
    style.width = width;
    return samples.map(widthOf);
  };
  style.minWidth = '0';
  const minimum = measure('min-content');
  // The wider layout comes last, since the height of its rows is close to the final one.
  const full = measure('max-content');
  const selectorWidth = selectorWidthOf(host);
  // Must be read before the table fills its container again, or the browser would lay out all rows once more.
  const availableWidth = host.frame.scroller.clientWidth;
  style.minWidth = '';
  style.marginBlockEnd = '';
  for (const row of spareRows) row.hidden = false;
  const [first] = host.rows.all;
  const columns = samples.map((cell, index) => ({
    minimum: minimum[index] ?? 0,
    full: full[index] ?? 0,
    isGiven: hasOwnWidth(cell) || hasOwnWidth(first && host.frame.cell(first, index)),
  }));
  return { selectorWidth, columns, availableWidth };
}
