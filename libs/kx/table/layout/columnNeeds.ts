import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import { findSpareRows } from './spareRows.ts';

/** What a column needs for what is in it: without breaking words, and without breaking lines. */
export interface ColumnNeed {
  readonly least: number;
  readonly full: number;
  /** Whether the page's styles say how wide its cells are. */
  readonly isGiven: boolean;
}

export interface TableNeeds {
  readonly selector: number;
  readonly columns: readonly ColumnNeed[];
  /** How wide the table's place was meanwhile. */
  readonly room: number;
}

/** Of a row, about: it tells whether there will be a scroll bar. */
const leastHeight = 30;

const widthOf = (cell: Cell | undefined) => Math.ceil(cell?.getBoundingClientRect().width ?? 0);

/** The cells that stand for the columns: in the header, or in the first row. */
export function samplesOf({ frame, rows, columns }: TableHost): readonly (Cell | undefined)[] {
  const [first] = rows.all;
  return columns.all.map((_column, index) => frame.headerCell(index) ?? (first && frame.cell(first, index)));
}

export function selectorWidthOf({ frame, rows, hasSelectorColumn }: TableHost): number {
  const [first] = rows.all;
  return hasSelectorColumn ? widthOf(frame.headerSelectorCell ?? (first && frame.selectorCellOf(first))) : 0;
}

/** Style sheets count as well, where the browser tells of them. */
function hasOwnWidth(cell: Cell | undefined): boolean {
  const width = cell?.computedStyleMap?.().get('width') ?? cell?.style.width;
  return !['', 'auto', 'undefined'].includes(String(width));
}

/**
 * Has the browser lay the table out as narrow and as wide as its content allows. It has to be one with real rows. `height` is what it
 * took before, without which all that scrolls it would jump.
 */
export function measureNeeds(host: TableHost, height: number): TableNeeds {
  const { style } = host.table;
  const spare = findSpareRows(host);
  for (const row of spare) row.hidden = true;
  if (spare.length > 0) style.marginBlockEnd = `${Math.max(height, spare.length * leastHeight)}px`;
  const samples = samplesOf(host);
  const measure = (width: string) => {
    style.width = width;
    return samples.map(widthOf);
  };
  style.minWidth = '0';
  const least = measure('min-content');
  // The wider one comes last, since its rows are as high as they will be in the end, or nearly so.
  const full = measure('max-content');
  const selector = selectorWidthOf(host);
  // Read before the table fills its place again, for which all rows would be laid out once more.
  const room = host.frame.scroller.clientWidth;
  style.minWidth = '';
  style.marginBlockEnd = '';
  for (const row of spare) row.hidden = false;
  const [first] = host.rows.all;
  const columns = samples.map((cell, index) => ({
    least: least[index] ?? 0,
    full: full[index] ?? 0,
    isGiven: hasOwnWidth(cell) || hasOwnWidth(first && host.frame.cell(first, index)),
  }));
  return { selector, columns, room };
}
