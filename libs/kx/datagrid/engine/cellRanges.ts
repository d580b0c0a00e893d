import type { GridPlace } from '../../providers/gridContract.ts';

/** Cells between two corners, both included. The end is infinite if the range extends to the last row or column. */
export interface CellRange {
  readonly start: GridPlace<number>;
  readonly end: GridPlace<number>;
}

/** Returns the range between two corners, given in any order. */
export const rangeBetween = (one: GridPlace<number>, other: GridPlace<number>): CellRange => ({
  start: { row: Math.min(one.row, other.row), column: Math.min(one.column, other.column) },
  end: { row: Math.max(one.row, other.row), column: Math.max(one.column, other.column) },
});

export const everything: CellRange = {
  start: { row: 0, column: 0 },
  end: { row: Number.POSITIVE_INFINITY, column: Number.POSITIVE_INFINITY },
};

/** Returns a range of whole rows or columns. */
export const wholeLines = (axis: 'row' | 'column', first: number, last: number): CellRange => ({
  start: { ...everything.start, [axis]: first },
  end: { ...everything.end, [axis]: last },
});

export const isInRange = ({ row, column }: GridPlace<number>, { start, end }: CellRange): boolean =>
  row >= start.row && row <= end.row && column >= start.column && column <= end.column;

export const covers = (range: CellRange, other: CellRange): boolean =>
  isInRange(other.start, range) && other.end.row <= range.end.row && other.end.column <= range.end.column;

export const isSameRange = (one: CellRange, other: CellRange): boolean => covers(one, other) && covers(other, one);

/**
 * Joins each range with the previous one if their rows follow each other, they have the same columns, and `belongTogether`
 * returns true for the last row of the first range and the first row of the second one.
 */
export const joinRows = (
  ranges: readonly CellRange[],
  belongTogether: (row: number, nextRow: number) => boolean,
): readonly CellRange[] =>
  ranges.reduce<readonly CellRange[]>((joined, range) => {
    const last = joined.at(-1);
    const isJoined =
      last !== undefined &&
      last.end.row + 1 === range.start.row &&
      last.start.column === range.start.column &&
      last.end.column === range.end.column &&
      belongTogether(last.end.row, range.start.row);
    return isJoined ? [...joined.slice(0, -1), { start: last.start, end: range.end }] : [...joined, range];
  }, []);

export const overlap = (one: CellRange, other: CellRange): boolean =>
  (['row', 'column'] as const).every(
    (axis) => one.start[axis] <= other.end[axis] && other.start[axis] <= one.end[axis],
  );

/** Whether a row or column touches a range. */
export const isBetween = (index: number, axis: 'row' | 'column', { start, end }: CellRange): boolean =>
  index >= start[axis] && index <= end[axis];

/** Returns a single row or column of a range, moved to `index`. */
export const withLine = ({ start, end }: CellRange, axis: 'row' | 'column', index: number): CellRange => ({
  start: { ...start, [axis]: index },
  end: { ...end, [axis]: index },
});

/** Whether a range covers whole columns (with "row") or whole rows (with "column"). */
export const isWholeAlong = ({ start, end }: CellRange, axis: 'row' | 'column'): boolean =>
  start[axis] === 0 && end[axis] === Number.POSITIVE_INFINITY;

/** Grows a range until it contains every merged cell that it touches. */
export function growAround(range: CellRange, merged: readonly CellRange[]): CellRange {
  const overlapping = merged.find((cell) => overlap(cell, range) && !covers(range, cell));
  if (!overlapping) return range;
  const widened = {
    start: rangeBetween(range.start, overlapping.start).start,
    end: rangeBetween(range.end, overlapping.end).end,
  };
  return growAround(widened, merged);
}

/**
 * Whether the cell is in a corner of the range. If the range covers whole rows or columns, any cell in the first or
 * last of them counts.
 */
export function isAnchoredAt(range: CellRange, cell: CellRange): boolean {
  const isAnchored = (axis: 'row' | 'column') =>
    range.start[axis] === cell.start[axis] || range.end[axis] === cell.end[axis];
  if (isWholeAlong(range, 'row')) return isAnchored('column') && !isWholeAlong(range, 'column');
  return isAnchored('row') && (isAnchored('column') || isWholeAlong(range, 'column'));
}

/** Counts the distinct cells of all ranges, in a grid with the given numbers of rows and columns. */
export function countCells(ranges: readonly CellRange[], counts: GridPlace<number>): number {
  const lengthOf = ({ start, end }: CellRange, axis: 'row' | 'column') =>
    Math.max(0, Math.min(end[axis] + 1, counts[axis]) - start[axis]);
  return ranges
    .flatMap((range, at) =>
      ranges
        .slice(0, at)
        .reduce<readonly CellRange[]>(
          (remaining, other) => remaining.flatMap((each) => subtract(each, other)),
          [range],
        ),
    )
    .reduce((sum, range) => sum + lengthOf(range, 'row') * lengthOf(range, 'column'), 0);
}

/** Returns what is left of a range without the cells of `hole`, as ranges above, below, before and after the hole. */
export function subtract(range: CellRange, hole: CellRange): readonly CellRange[] {
  const { start, end } = range;
  const top = Math.max(start.row, hole.start.row);
  const bottom = Math.min(end.row, hole.end.row);
  const left = Math.max(start.column, hole.start.column);
  const right = Math.min(end.column, hole.end.column);
  if (top > bottom || left > right) return [range];
  const parts: readonly CellRange[] = [
    { start, end: { row: top - 1, column: end.column } },
    { start: { row: bottom + 1, column: start.column }, end },
    { start: { row: top, column: start.column }, end: { row: bottom, column: left - 1 } },
    { start: { row: top, column: right + 1 }, end: { row: bottom, column: end.column } },
  ];
  // Nothing is left after a hole that extends to the last row or column.
  const isNotEmpty = (from: number, to: number) => from <= to && from !== Number.POSITIVE_INFINITY;
  return parts.filter(
    (part) => isNotEmpty(part.start.row, part.end.row) && isNotEmpty(part.start.column, part.end.column),
  );
}

/**
 * Adjusts a range to inserted rows or columns or, if `by` is negative, to removed ones. Undefined if nothing of the
 * range is left.
 */
export function shiftRange(range: CellRange, axis: 'row' | 'column', at: number, by: number): CellRange | undefined {
  if (isWholeAlong(range, axis)) return range;
  const move = (index: number, isEnd: boolean) => {
    if (index < at) return index;
    // If the start or end was removed, the range shrinks to the remaining rows or columns.
    if (by < 0 && index < at - by) return isEnd ? at - 1 : at;
    return index + by;
  };
  const start = { ...range.start, [axis]: move(range.start[axis], false) };
  const end = { ...range.end, [axis]: move(range.end[axis], true) };
  return start[axis] <= end[axis] ? { start, end } : undefined;
}
