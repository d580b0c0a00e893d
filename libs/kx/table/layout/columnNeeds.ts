import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';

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
}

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

/** Has the browser lay the table out as narrow and as wide as its content allows. It has to be one with real rows. */
export function measureNeeds(host: TableHost): TableNeeds {
  const { style } = host.table;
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
  style.minWidth = '';
  const [first] = host.rows.all;
  const columns = samples.map((cell, index) => ({
    least: least[index] ?? 0,
    full: full[index] ?? 0,
    isGiven: hasOwnWidth(cell) || hasOwnWidth(first && host.frame.cell(first, index)),
  }));
  return { selector, columns };
}
