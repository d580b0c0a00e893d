import type { Box } from '../task/taskOutlines.ts';

/** Left or right side of a task. */
export type Side = -1 | 1;

/** End of a line at a task. */
export interface RouteEnd {
  readonly box: Box;
  readonly side: Side;
  /** Length of a label that extends on that side. */
  readonly labelLength: number;
  /**
   * Vertical distance from the task's middle, which separates arriving and leaving lines on the same side. Arriving
   * lines are above the middle, and leaving lines are below it.
   */
  readonly offsetFromMiddle?: number;
}

type Place = readonly [x: number, y: number];

/** Default and minimum distance from a task to the first turn of its line. */
const [MARGIN, MIN_MARGIN] = [10, 5];
/** Distance from the start of a bar to a line that meets it from above or below. */
const ENTRY = 8;
/** Distance between a bar and a line that passes it. */
const CLEARANCE = 5;
const ARROW = { length: 5, width: 3.5 } as const;

export const getEndPlace = ({ box, side, labelLength }: RouteEnd): Place => [
  side === 1 ? box.x + box.w + labelLength : box.x - labelLength,
  box.y + box.h / 2,
];

/**
 * Returns the corners of a line with horizontal and vertical parts. It runs between the rows if possible. `isClear` is
 * true if nothing is between two tasks of the same row.
 */
export function getRoute(from: RouteEnd, to: RouteEnd, isClear = true): readonly Place[] {
  const [[startX, startMiddle], [endX, endMiddle]] = [getEndPlace(from), getEndPlace(to)];
  const gap = (endX - startX) * from.side;
  if (from.side !== to.side && startMiddle === endMiddle && gap >= 0 && isClear) {
    return [
      [startX, startMiddle],
      [endX, endMiddle],
    ];
  }
  const start: Place = [startX, startMiddle + (from.offsetFromMiddle ?? 0)];
  const end: Place = [endX, endMiddle - (to.offsetFromMiddle ?? 0)];
  const [[, startY], [, endY]] = [start, end];
  if (from.side === to.side) {
    const x = from.side === 1 ? Math.max(startX, endX) + MARGIN : Math.min(startX, endX) - MARGIN;
    return [start, [x, startY], [x, endY], end];
  }
  const isDown = endMiddle > startMiddle;
  // If one task starts about when the other ends, the line meets the bar from above or below.
  const entry = Math.min(ENTRY, to.box.w / 2);
  const isBeyond = isDown ? to.box.y > from.box.y + from.box.h : to.box.y + to.box.h < from.box.y;
  if (isBeyond && to.labelLength === 0 && gap + entry >= MIN_MARGIN && gap < 2 * MARGIN) {
    const x = endX + from.side * entry;
    return [start, [x, startY], [x, isDown ? to.box.y : to.box.y + to.box.h]];
  }
  const betweenY = isDown || startMiddle === endMiddle ? to.box.y - CLEARANCE : to.box.y + to.box.h + CLEARANCE;
  const [outX, backX] = [startX + from.side * (from.offsetFromMiddle ? MIN_MARGIN : MARGIN), endX - from.side * MARGIN];
  return [start, [outX, startY], [outX, betweenY], [backX, betweenY], [backX, endY], end];
}

function getDirection([fromX, fromY]: Place, [toX, toY]: Place): Place {
  const length = Math.hypot(toX - fromX, toY - fromY) || 1;
  return [(toX - fromX) / length, (toY - fromY) / length];
}

/** Returns path data with rounded corners, and an arrow at the end. */
export function drawRoute(corners: readonly Place[], radius: number): string {
  const [first, ...others] = corners;
  const last = corners.at(-1);
  const beforeLast = corners.at(-2);
  if (!first || !last || !beforeLast) return '';
  let data = `M${first.join()}`;
  for (const [index, corner] of others.entries()) {
    const [previous, next] = [corners[index] ?? corner, others[index + 1]];
    if (!next) {
      data += `L${corner.join()}`;
      continue;
    }
    const distance = (place: Place) => Math.hypot(place[0] - corner[0], place[1] - corner[1]);
    const cornerRadius = Math.min(radius, distance(previous) / 2, distance(next) / 2);
    const [[backX, backY], [onX, onY]] = [getDirection(corner, previous), getDirection(corner, next)];
    const [x, y] = corner;
    data += `L${x + backX * cornerRadius},${y + backY * cornerRadius}Q${x},${y},${x + onX * cornerRadius},${y + onY * cornerRadius}`;
  }
  const [alongX, alongY] = getDirection(beforeLast, last);
  const { length, width } = ARROW;
  const getArrowCorner = (side: Side) =>
    `${last[0] - alongX * length - alongY * width * side},${last[1] - alongY * length + alongX * width * side}`;
  return `${data}M${getArrowCorner(-1)}L${last.join()}L${getArrowCorner(1)}`;
}
