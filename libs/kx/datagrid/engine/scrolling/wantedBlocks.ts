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

export interface WantedBlock extends BlockRequest {
  readonly side: Side;
  /** Start position of a block that replaces all others, in pixels. */
  readonly at?: GridPlace<number>;
}

/*
 * Lengths in screens: 0.25 is a quarter of the visible area. Rows are fetched a screen at a time, since each block may
 * need a request to a server. Columns are cheaper to fetch than to draw, and few people scroll far sideways.
 */
const screensAhead = { row: 0.25, column: 0.25 };
const screensPerBlock = { row: 1, column: 0.5 };
const screensKeptBefore = { row: 0.25, column: 0.25 };
const screensKeptAfter = { row: 2.25, column: 1.75 };

/** Maximum number of rows or columns in one request on the way to a distant position. */
const maxRequestSize = 500;

const countIn = ({ window, length }: VisibleSpan, screens: number) =>
  Math.max(1, Math.ceil((length * screens) / window.average));

/** Whether the user sees none of the drawn rows or columns. */
export const isInvisible = ({ window, from, length }: VisibleSpan) =>
  from >= window.endPixel || from + length <= window.startPixel;

const getDrawnRange = (axis: GridAxis, { window }: VisibleSpan): GridRange => ({
  axis,
  start: window.first,
  count: window.length,
});

function getBlockAfter(axis: GridAxis, span: VisibleSpan): GridRange {
  const { end, endPixel, average } = span.window;
  // If rows are only added at the end, one large request replaces many small ones.
  const missing = Math.min(maxRequestSize, Math.ceil((span.goal - endPixel) / average));
  const count = Math.max(countIn(span, screensPerBlock[axis]), missing);
  return { axis, start: end, count: Math.max(0, Math.min(count, span.limit - end)) };
}

function getBlockBefore(axis: GridAxis, span: VisibleSpan): GridRange {
  const { first } = span.window;
  const start = Math.max(0, first - countIn(span, screensPerBlock[axis]));
  return { axis, start, count: first - start };
}

/**
 * Returns the rows or columns that fill the screen from an index on, and some of those after it. At the end of the
 * data, returns the last screen.
 */
function screenFrom(axis: GridAxis, span: VisibleSpan, index: number): GridRange {
  const start = Math.max(0, Math.min(index, span.limit - countIn(span, 1)));
  return { axis, start, count: Math.max(0, Math.min(countIn(span, 1 + screensAhead[axis]), span.limit - start)) };
}

/**
 * Returns a request that replaces everything that is drawn, from a row and a column on. Without an index, an axis keeps
 * its position, unless the user has left the drawn part.
 */
export function requestAllAgain(spans: VisibleSpans, { row, column }: Partial<GridPlace<number>>): WantedBlock {
  const rangeOf = (axis: GridAxis, index: number | undefined): GridRange => {
    const span = spans[axis];
    if (index !== undefined) return screenFrom(axis, span, index);
    if (isInvisible(span)) return screenFrom(axis, span, span.window.indexAt(span.from));
    const { first } = span.window;
    const count = Math.max(span.window.length, countIn(span, 1 + screensAhead[axis]));
    return { axis, start: first, count: Math.max(0, Math.min(count, span.limit - first)) };
  };
  const [rows, columns] = [rangeOf('row', row), rangeOf('column', column)];
  const at = { row: spans.row.window.positionOf(rows.start), column: spans.column.window.positionOf(columns.start) };
  return { side: 'all', rows, columns, headers: ['row', 'column'], at };
}

/** Returns the next block that is missing at the user's position. Undefined if nothing is. */
export function findMissing(spans: VisibleSpans, isVirtual: boolean): WantedBlock | undefined {
  const { row, column } = spans;
  if (row.window.length === 0 || column.window.length === 0) return undefined;
  if (isVirtual && (isInvisible(row) || isInvisible(column))) return requestAllAgain(spans, {});
  const endsSoon = (axis: GridAxis) => {
    const { window, from, length, isStopped } = spans[axis];
    return !window.isAtEnd && !isStopped && window.endPixel <= from + length * (1 + screensAhead[axis]);
  };
  const findGap = (axis: GridAxis): GridRange | undefined => {
    const { gap } = spans[axis].window;
    return gap && { axis, start: gap.index, count: gap.extent };
  };
  const beginsLate = ({ window, from }: VisibleSpan) => window.first > 0 && (window.startPixel > from || from <= 0);
  const [rows, columns] = [getDrawnRange('row', row), getDrawnRange('column', column)];
  const [rowGap, columnGap] = [findGap('row'), findGap('column')];
  if (rowGap) return { side: 'rowsInside', rows: rowGap, columns, headers: ['row'] };
  if (columnGap) return { side: 'columnsInside', rows, columns: columnGap, headers: ['column'] };
  if (endsSoon('row')) return { side: 'rowsAfter', rows: getBlockAfter('row', row), columns, headers: ['row'] };
  if (beginsLate(row)) return { side: 'rowsBefore', rows: getBlockBefore('row', row), columns, headers: ['row'] };
  if (endsSoon('column'))
    return { side: 'columnsAfter', rows, columns: getBlockAfter('column', column), headers: ['column'] };
  if (beginsLate(column)) {
    return { side: 'columnsBefore', rows, columns: getBlockBefore('column', column), headers: ['column'] };
  }
  return undefined;
}

/**
 * Whether a response still fits the drawn part. The user may have scrolled, and rows may have been inserted or removed.
 */
export function isStillWanted({ side, rows, columns }: WantedBlock, { row, column }: VisibleSpans): boolean {
  const isDrawn = ({ start, count }: GridRange, { window }: VisibleSpan) =>
    start === window.first && count === window.length;
  const isGap = ({ start, count }: GridRange, { window: { gap } }: VisibleSpan) =>
    start === gap?.index && count === gap.extent;
  const isSeen = ({ start, count }: GridRange, { window, from, length }: VisibleSpan) =>
    window.positionOf(start) < from + length && window.positionOf(start + count) > from;
  switch (side) {
    case 'all':
      return isSeen(rows, row) && isSeen(columns, column);
    case 'rowsAfter':
      return rows.start === row.window.end && isDrawn(columns, column);
    case 'rowsInside':
      return isGap(rows, row) && isDrawn(columns, column);
    case 'rowsBefore':
      return rows.start + rows.count === row.window.first && isDrawn(columns, column);
    case 'columnsAfter':
      return columns.start === column.window.end && isDrawn(rows, row);
    case 'columnsInside':
      return isGap(columns, column) && isDrawn(rows, row);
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
