import { Rectangle } from '../../plx/geom/rectangle.ts';

export interface Grid {
  readonly rows: number;
  readonly columns: number;
  /** Rows are counted from the bottom, columns in reading direction. */
  readonly maximizedRow: number | undefined;
  readonly maximizedColumn: number | undefined;
  /** Size of a row or column beside a maximized one, including its gap. If there is too little space, it's smaller. */
  readonly reducedSize: number;
  readonly isRightToLeft: boolean;
}

/** Returns the size of each reduced row or column. All of them together take up no more than a third of the space. */
const getReducedSize = (totalSize: number, count: number, preferredSize: number) =>
  count > 1 ? Math.min(totalSize / (3 * (count - 1)), preferredSize) : 0;

/**
 * Returns the position and size of a row or column, one of which can be maximized. `start` is the distance from the
 * edge where counting starts.
 */
function getBand(
  index: number,
  count: number,
  maximized: number | undefined,
  totalSize: number,
  preferredSize: number,
): [start: number, size: number] {
  if (maximized === undefined) return [(index * totalSize) / count, totalSize / count];
  const reducedSize = getReducedSize(totalSize, count, preferredSize);
  if (index < maximized) return [index * reducedSize, reducedSize];
  if (index === maximized) return [index * reducedSize, totalSize - (count - 1) * reducedSize];
  return [totalSize - (count - index) * reducedSize, reducedSize];
}

/**
 * Returns the bounds of a cell, including its gap. Above and below a maximized row, all columns have the same width.
 */
export function getCellDims(grid: Grid, row: number, column: number, { x, y, w, h }: Rectangle): Rectangle {
  const { rows, columns, maximizedRow, maximizedColumn, reducedSize, isRightToLeft } = grid;
  const [fromBottom, height] = getBand(row, rows, maximizedRow, h, reducedSize);
  const isReduced = maximizedRow !== undefined && row !== maximizedRow;
  const [fromStart, width] = getBand(column, columns, isReduced ? undefined : maximizedColumn, w, reducedSize);
  const left = isRightToLeft ? x + w - fromStart - width : x + fromStart;
  return new Rectangle(left, y + h - fromBottom - height, width, height);
}
