import type { GridAxis, GridPlace, GridRange } from '../../../providers/gridContract.ts';
import type { GridPlaceRange, Side } from '../parts.ts';
import type { AxisWindow } from './axisWindow.ts';
import type { BlockRequest } from './fetches.ts';

/** What the user sees along an axis, in pixels from the beginning of the data, and what is drawn there. */
export interface VisibleSpan {
  readonly window: AxisWindow;
  readonly from: number;
  readonly length: number;
  /** The place behind what the user is being taken to, which may lie beyond what is drawn. */
  readonly goal: number;
  /** The index behind the last one that may be fetched. Infinite while unknown. */
  readonly limit: number;
  /** Whether fetching on after the end has failed. */
  readonly isStopped: boolean;
}

export type Sights = Readonly<Record<GridAxis, VisibleSpan>>;

export interface Wanted extends BlockRequest {
  readonly side: Side;
  /** Where a block begins that takes the place of all others. */
  readonly at?: GridPlace<number>;
}

/*
 * In screens. Rows come a screen at a time, since each block may be a request to a server. Columns are cheaper to have than to draw,
 * and few people go far to the side.
 */
const ahead = { row: 0.25, column: 0.25 };
const block = { row: 1, column: 0.5 };
const keptBefore = { row: 0.25, column: 0.25 };
const keptAfter = { row: 2.25, column: 1.75 };

/** How many rows or columns a request may ask for to get to a place far off. */
const mostAtOnce = 500;

const countIn = ({ window, length }: VisibleSpan, screens: number) =>
  Math.max(1, Math.ceil((length * screens) / window.average));

const isOutOfSight = ({ window, from, length }: VisibleSpan) =>
  from >= window.endPixel || from + length <= window.startPixel;

const drawn = (axis: GridAxis, { window }: VisibleSpan): GridRange => ({
  axis,
  start: window.first,
  count: window.length,
});

function after(axis: GridAxis, sight: VisibleSpan): GridRange {
  const { end, endPixel, average } = sight.window;
  // Where rows are only added at the end, one request leads far, instead of one after the other.
  const missing = Math.min(mostAtOnce, Math.ceil((sight.goal - endPixel) / average));
  const count = Math.max(countIn(sight, block[axis]), missing);
  return { axis, start: end, count: Math.max(0, Math.min(count, sight.limit - end)) };
}

function before(axis: GridAxis, sight: VisibleSpan): GridRange {
  const { first } = sight.window;
  const start = Math.max(0, first - countIn(sight, block[axis]));
  return { axis, start, count: first - start };
}

/** A screen and what comes ahead of it. At the end of the data it is the last screen. */
function screenFrom(axis: GridAxis, sight: VisibleSpan, index: number): GridRange {
  const start = Math.max(0, Math.min(index, sight.limit - countIn(sight, 1)));
  return { axis, start, count: Math.max(0, Math.min(countIn(sight, 1 + ahead[axis]), sight.limit - start)) };
}

/**
 * Asks for what takes the place of all that is drawn, from a row and a column on. Without one, an axis stays as it is, unless the
 * user has left what is drawn.
 */
export function requestAllAgain(sights: Sights, { row, column }: Partial<GridPlace<number>>): Wanted {
  const rangeOf = (axis: GridAxis, index: number | undefined): GridRange => {
    const sight = sights[axis];
    if (index !== undefined) return screenFrom(axis, sight, index);
    if (isOutOfSight(sight)) return screenFrom(axis, sight, sight.window.indexAt(sight.from));
    const { first } = sight.window;
    const count = Math.max(sight.window.length, countIn(sight, 1 + ahead[axis]));
    return { axis, start: first, count: Math.max(0, Math.min(count, sight.limit - first)) };
  };
  const [rows, columns] = [rangeOf('row', row), rangeOf('column', column)];
  const at = { row: sights.row.window.placeOf(rows.start), column: sights.column.window.placeOf(columns.start) };
  return { side: 'all', rows, columns, headers: ['row', 'column'], at };
}

/** The next block that is missing where the user is. Undefined when they see all there is. */
export function findMissing(sights: Sights, isVirtual: boolean): Wanted | undefined {
  const { row, column } = sights;
  if (row.window.length === 0 || column.window.length === 0) return undefined;
  if (isVirtual && (isOutOfSight(row) || isOutOfSight(column))) return requestAllAgain(sights, {});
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

/** Whether an answer still goes with what is drawn: the user may have gone on, and rows may have come and gone. */
export function isStillWanted({ side, rows, columns }: Wanted, { row, column }: Sights): boolean {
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

/** What stays when the user has gone on, so that the page never holds more than some screens. */
export function findKept(axis: GridAxis, { window, from, length }: VisibleSpan): GridPlaceRange {
  return {
    first: Math.max(window.first, window.indexAt(from - length * keptBefore[axis])),
    end: Math.min(window.end, window.indexAt(from + length * keptAfter[axis]) + 1),
  };
}
