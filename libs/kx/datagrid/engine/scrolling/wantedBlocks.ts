import type { GridAxis, GridPlace, GridRange } from '../../../providers/gridContract.ts';
import type { GridPlaceRange, Side } from '../parts.ts';
import type { AxisWindow } from './axisWindow.ts';
import type { BlockRequest } from './fetches.ts';

/** Visible part of an axis, in pixels from the start of the data, and the rows or columns that are drawn there. */
export interface VisibleSpan {
  readonly window: AxisWindow;
  readonly from: number;
  readonly length: number;
  /** End of the view after automatic scrolling, which may be beyond the drawn part. */
  readonly goal: number;
  /** Index after the last row or column that can be fetched. Infinite if unknown. */
  readonly limit: number;
  /** Whether fetching more at the end has failed. */
  readonly isStopped: boolean;
}

export type VisibleSpans = Readonly<Record<GridAxis, VisibleSpan>>;

export interface Wanted extends BlockRequest {
  readonly side: Side;
  /** Start position of a block that replaces all others, in pixels. */
  readonly at?: GridPlace<number>;
}

/*
 * In screens. Rows are fetched a screen at a time, since each block may need a request to a server. Columns are cheaper
 * to fetch than to draw, and few people scroll far sideways.
 */
const ahead = { row: 0.25, column: 0.25 };
const block = { row: 1, column: 0.5 };
const screensKeptBefore = { row: 0.25, column: 0.25 };
const screensKeptAfter = { row: 2.25, column: 1.75 };

/** Maximum number of rows or columns in one request on the way to a distant position. */
const mostAtOnce = 500;

const countIn = ({ window, length }: VisibleSpan, screens: number) =>
  Math.max(1, Math.ceil((length * screens) / window.average));

const isInvisible = ({ window, from, length }: VisibleSpan) =>
  from >= window.endPixel || from + length <= window.startPixel;

const drawn = (axis: GridAxis, { window }: VisibleSpan): GridRange => ({
  axis,
  start: window.first,
  count: window.length,
});

function after(axis: GridAxis, sight: VisibleSpan): GridRange {
  const { end, endPixel, average } = sight.window;
  // If rows are only added at the end, one large request replaces many small ones.
  const missing = Math.min(mostAtOnce, Math.ceil((sight.goal - endPixel) / average));
  const count = Math.max(countIn(sight, block[axis]), missing);
  return { axis, start: end, count: Math.max(0, Math.min(count, sight.limit - end)) };
}

function before(axis: GridAxis, sight: VisibleSpan): GridRange {
  const { first } = sight.window;
  const start = Math.max(0, first - countIn(sight, block[axis]));
  return { axis, start, count: first - start };
}

/** Returns a screen and the part ahead of it. At the end of the data, this is the last screen. */
function screenFrom(axis: GridAxis, sight: VisibleSpan, index: number): GridRange {
  const start = Math.max(0, Math.min(index, sight.limit - countIn(sight, 1)));
  return { axis, start, count: Math.max(0, Math.min(countIn(sight, 1 + ahead[axis]), sight.limit - start)) };
}

/**
 * Returns a request that replaces everything that is drawn, from a row and a column on. Without an index, an axis keeps
 * its position, unless the user has left the drawn part.
 */
export function requestAllAgain(sights: VisibleSpans, { row, column }: Partial<GridPlace<number>>): Wanted {
  const rangeOf = (axis: GridAxis, index: number | undefined): GridRange => {
    const sight = sights[axis];
    if (index !== undefined) return screenFrom(axis, sight, index);
    if (isInvisible(sight)) return screenFrom(axis, sight, sight.window.indexAt(sight.from));
    const { first } = sight.window;
    const count = Math.max(sight.window.length, countIn(sight, 1 + ahead[axis]));
    return { axis, start: first, count: Math.max(0, Math.min(count, sight.limit - first)) };
  };
  const [rows, columns] = [rangeOf('row', row), rangeOf('column', column)];
  const at = { row: sights.row.window.placeOf(rows.start), column: sights.column.window.placeOf(columns.start) };
  return { side: 'all', rows, columns, headers: ['row', 'column'], at };
}

/** Returns the next block that is missing at the user's position. Undefined if nothing is. */
export function findMissing(sights: VisibleSpans, isVirtual: boolean): Wanted | undefined {
  const { row, column } = sights;
  if (row.window.length === 0 || column.window.length === 0) return undefined;
  if (isVirtual && (isInvisible(row) || isInvisible(column))) return requestAllAgain(sights, {});
  const endsSoon = (axis: GridAxis) => {
    const { window, from, length, isStopped } = sights[axis];
    return !window.isAtEnd && !isStopped && window.endPixel <= from + length * (1 + ahead[axis]);
  };
  const within = (axis: GridAxis): GridRange | undefined => {
    const { open } = sights[axis].window;
    return open && { axis, start: open.index, count: open.extent };
  };
  const beginsLate = ({ window, from }: VisibleSpan) => window.first > 0 && (window.startPixel > from || from <= 0);
  const [rows, columns] = [drawn('row', row), drawn('column', column)];
  const [openRows, openColumns] = [within('row'), within('column')];
  if (openRows) return { side: 'rowsInside', rows: openRows, columns, headers: ['row'] };
  if (openColumns) return { side: 'columnsInside', rows, columns: openColumns, headers: ['column'] };
  if (endsSoon('row')) return { side: 'rowsAfter', rows: after('row', row), columns, headers: ['row'] };
  if (beginsLate(row)) return { side: 'rowsBefore', rows: before('row', row), columns, headers: ['row'] };
  if (endsSoon('column')) return { side: 'columnsAfter', rows, columns: after('column', column), headers: ['column'] };
  if (beginsLate(column)) {
    return { side: 'columnsBefore', rows, columns: before('column', column), headers: ['column'] };
  }
  return undefined;
}

/**
 * Whether a response still fits the drawn part. The user may have scrolled, and rows may have been inserted or removed.
 */
export function isStillWanted({ side, rows, columns }: Wanted, { row, column }: VisibleSpans): boolean {
  const isDrawn = ({ start, count }: GridRange, { window }: VisibleSpan) =>
    start === window.first && count === window.length;
  const isOpen = ({ start, count }: GridRange, { window: { open } }: VisibleSpan) =>
    start === open?.index && count === open.extent;
  const isSeen = ({ start, count }: GridRange, { window, from, length }: VisibleSpan) =>
    window.placeOf(start) < from + length && window.placeOf(start + count) > from;
  switch (side) {
    case 'all':
      return isSeen(rows, row) && isSeen(columns, column);
    case 'rowsAfter':
      return rows.start === row.window.end && isDrawn(columns, column);
    case 'rowsInside':
      return isOpen(rows, row) && isDrawn(columns, column);
    case 'rowsBefore':
      return rows.start + rows.count === row.window.first && isDrawn(columns, column);
    case 'columnsAfter':
      return columns.start === column.window.end && isDrawn(rows, row);
    case 'columnsInside':
      return isOpen(columns, column) && isDrawn(rows, row);
    case 'columnsBefore':
      return columns.start + columns.count === column.window.first && isDrawn(rows, row);
  }
}

/**
 * Returns the part to keep after the user has scrolled on, so that the document never contains more than a few screens.
 */
export function findRangeToKeep(axis: GridAxis, { window, from, length }: VisibleSpan): GridPlaceRange {
  return {
    first: Math.max(window.first, window.indexAt(from - length * screensKeptBefore[axis])),
    end: Math.min(window.end, window.indexAt(from + length * screensKeptAfter[axis]) + 1),
  };
}
