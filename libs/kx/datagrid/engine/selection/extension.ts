import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import { type CellRange, isSameRange, isWholeAlong, rangeBetween } from '../cellRanges.ts';

interface Extended {
  /** Cell from which the selection was extended. */
  readonly anchor: GridPlace<number>;
  /** Corner that moves. */
  readonly frontier: GridPlace<number>;
  readonly range: CellRange;
}

interface Surroundings {
  /** Numbers of rows and columns. Infinite if unknown. */
  readonly counts: GridPlace<number>;
  /** Grows a range until it contains whole merged cells. */
  widen(range: CellRange): CellRange;
}

/**
 * Moves the corner by one step, or across merged cells until the selection changes. Undefined if the selection can't
 * grow or shrink any further in this direction. Whole rows and columns stay whole.
 */
export function extendByStep(
  { anchor, frontier, range: before }: Extended,
  axis: GridAxis,
  step: 1 | -1,
  { counts, widen }: Surroundings,
): Extended | undefined {
  if (isWholeAlong(before, axis)) return undefined;
  // The fixed corner is on the opposite side. A merged cell may have moved it away from the anchor.
  const findFixedIndex = (each: GridAxis): number => {
    const [first, last] = [before.start[each], before.end[each]];
    if (isWholeAlong(before, each) || anchor[each] === frontier[each]) return anchor[each];
    if (first === frontier[each]) return last;
    return last === frontier[each] ? first : anchor[each];
  };
  const fixedCorner = { row: findFixedIndex('row'), column: findFixedIndex('column') };
  for (let at = frontier[axis] + step; at >= 0 && at < counts[axis]; at += step) {
    const range = keepWhole(widen(rangeBetween(fixedCorner, { ...frontier, [axis]: at })), before);
    if (isSameRange(range, before)) continue;
    const corner = (each: GridAxis): number => {
      const [first, last] = [range.start[each], range.end[each]];
      if (isWholeAlong(range, each)) return frontier[each];
      const isForward = each === axis && step > 0;
      if (isForward) return last > fixedCorner[each] ? last : first;
      return first < fixedCorner[each] ? first : last;
    };
    return { anchor, range, frontier: { row: corner('row'), column: corner('column') } };
  }
  return undefined;
}

/** Returns the corner from which a selected range can be extended. */
export function oppositeCorner(range: CellRange, anchor: GridPlace<number>): GridPlace<number> {
  const opposite = (axis: GridAxis): number => {
    const [first, last] = [range.start[axis], range.end[axis]];
    if (isWholeAlong(range, axis)) return anchor[axis];
    return anchor[axis] === first ? last : first;
  };
  return { row: opposite('row'), column: opposite('column') };
}

/** Keeps whole rows and columns whole while they are extended. */
export function keepWhole(range: CellRange, before: CellRange): CellRange {
  const along = (axis: GridAxis, corner: 'start' | 'end') =>
    (isWholeAlong(before, axis) ? before : range)[corner][axis];
  const corner = (name: 'start' | 'end') => ({ row: along('row', name), column: along('column', name) });
  return { start: corner('start'), end: corner('end') };
}
