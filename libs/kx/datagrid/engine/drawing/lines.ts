import { gridClass } from '../../classes.ts';
import type { DataGridOptions } from '../../gridOptions.ts';
import type { GridHost } from '../host.ts';
import type { GridCell } from '../types.ts';

type Bands = DataGridOptions['bandingInterval'] | null;

/**
 * Whether a row or column is in a tinted band. Each band has `interval` rows or columns, and every second band is
 * tinted.
 */
const isInBand = (index: number, interval: number | null | undefined) =>
  Boolean(interval && interval > 0 && Math.floor(index / interval) % 2 === 1);

/** Rows take precedence if both intervals are set. */
export const isBanded = ({ row, column }: GridCell, bands: Bands): boolean =>
  bands?.row && bands.row > 0 ? isInBand(row, bands.row) : isInBand(column, bands?.column);

/** Applies the current option `bandingInterval` to the drawn cells. */
export function showBands({ cells, read }: GridHost): void {
  const bands = read('bandingInterval');
  for (const cell of cells.all()) cell.element.classList.toggle(gridClass.banded, isBanded(cell, bands));
}

export function showGridlines({ root, read }: GridHost): void {
  const { horizontal, vertical } = read('gridlines') ?? {};
  root.classList.toggle(gridClass.noHorizontalLine, horizontal === 'hidden');
  root.classList.toggle(gridClass.noVerticalLine, vertical === 'hidden');
}
