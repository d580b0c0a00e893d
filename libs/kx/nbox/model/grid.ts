import { Rectangle } from '../../plx/geom/rectangle.ts';

export interface Grid {
  readonly rows: number;
  readonly columns: number;
  /** Rows are counted from the bottom, columns from where reading begins. */
  readonly maximizedRow: number | undefined;
  readonly maximizedColumn: number | undefined;
  /** Of a cell beside a maximized one, with its gap. */
  readonly leastSize: number;
  readonly isRightToLeft: boolean;
}

/** The size of a reduced band: together they never take more than a third. */
const getReduced = (extent: number, count: number, least: number) =>
  count > 1 ? Math.min(extent / (3 * (count - 1)), least) : 0;

/** Where a band lies that is one of several, of which one may be larger. `start` is the end from which they are counted. */
function getBand(
  index: number,
  count: number,
  maximized: number | undefined,
  extent: number,
  least: number,
): [start: number, size: number] {
  if (maximized === undefined) return [(index * extent) / count, extent / count];
  const reduced = getReduced(extent, count, least);
  if (index < maximized) return [index * reduced, reduced];
  if (index === maximized) return [index * reduced, extent - (count - 1) * reduced];
  return [extent - (count - index) * reduced, reduced];
}

/** The place of a cell, its gap included. Beside a maximized row all columns keep their width. */
export function getCellDims(grid: Grid, row: number, column: number, { x, y, w, h }: Rectangle): Rectangle {
  const { rows, columns, maximizedRow, maximizedColumn, leastSize, isRightToLeft } = grid;
  const [fromBottom, height] = getBand(row, rows, maximizedRow, h, leastSize);
  const isReduced = maximizedRow !== undefined && row !== maximizedRow;
  const [fromStart, width] = getBand(column, columns, isReduced ? undefined : maximizedColumn, w, leastSize);
  const left = isRightToLeft ? x + w - fromStart - width : x + fromStart;
  return new Rectangle(left, y + h - fromBottom - height, width, height);
}
