import type { Box } from '../task/taskOutlines.ts';

/** On the left of a task, or on its right. */
export type Side = -1 | 1;

/** Where a line meets a task. */
export interface RouteEnd {
  readonly box: Box;
  readonly side: Side;
  /** How far a label stands out on that side. */
  readonly reach: number;
  /** How far from the middle the line keeps, where lines in the other direction meet the same side: above as it arrives, else below. */
  readonly share?: number;
}

type Place = readonly [x: number, y: number];

/** How far a line runs on before it turns, at most and at least. */
const [MARGIN, LEAST_MARGIN] = [10, 5];
/** How far from the beginning of a bar a line comes down on it. */
const ENTRY = 8;
/** Between a bar and a line that runs past it. */
const CLEARANCE = 5;
const ARROW = { length: 5, width: 3.5 } as const;

export const getEndPlace = ({ box, side, reach }: RouteEnd): Place => [
  side === 1 ? box.x + box.w + reach : box.x - reach,
  box.y + box.h / 2,
];

/**
 * The corners of a line that runs only along the rows and across them, and between the rows as far as it can. `isClear` tells that
 * nothing lies between two tasks of one row.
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
  const start: Place = [startX, startMiddle + (from.share ?? 0)];
  const end: Place = [endX, endMiddle - (to.share ?? 0)];
  const [[, startY], [, endY]] = [start, end];
  if (from.side === to.side) {
    const x = from.side === 1 ? Math.max(startX, endX) + MARGIN : Math.min(startX, endX) - MARGIN;
    return [start, [x, startY], [x, endY], end];
  }
  const isDown = endMiddle > startMiddle;
  // Onto the bar itself, where the one begins about when the other ends.
  const entry = Math.min(ENTRY, to.box.w / 2);
  const isBeyond = isDown ? to.box.y > from.box.y + from.box.h : to.box.y + to.box.h < from.box.y;
  if (isBeyond && to.reach === 0 && gap + entry >= LEAST_MARGIN && gap < 2 * MARGIN) {
    const x = endX + from.side * entry;
    return [start, [x, startY], [x, isDown ? to.box.y : to.box.y + to.box.h]];
  }
  const between = isDown || startMiddle === endMiddle ? to.box.y - CLEARANCE : to.box.y + to.box.h + CLEARANCE;
  const [out, back] = [startX + from.side * (from.share ? LEAST_MARGIN : MARGIN), endX - from.side * MARGIN];
  return [start, [out, startY], [out, between], [back, between], [back, endY], end];
}

function getDirection([fromX, fromY]: Place, [toX, toY]: Place): Place {
  const length = Math.hypot(toX - fromX, toY - fromY) || 1;
  return [(toX - fromX) / length, (toY - fromY) / length];
}

/** Path data with round corners, and an arrow at the end. */
export function drawRoute(corners: readonly Place[], radius: number): string {
  const [first, ...others] = corners;
  const last = corners.at(-1);
  const before = corners.at(-2);
  if (!first || !last || !before) return '';
  let data = `M${first.join()}`;
  for (const [index, corner] of others.entries()) {
    const [previous, next] = [corners[index] ?? corner, others[index + 1]];
    if (!next) {
      data += `L${corner.join()}`;
      continue;
    }
    const distance = (place: Place) => Math.hypot(place[0] - corner[0], place[1] - corner[1]);
    const round = Math.min(radius, distance(previous) / 2, distance(next) / 2);
    const [[backX, backY], [onX, onY]] = [getDirection(corner, previous), getDirection(corner, next)];
    const [x, y] = corner;
    data += `L${x + backX * round},${y + backY * round}Q${x},${y},${x + onX * round},${y + onY * round}`;
  }
  const [alongX, alongY] = getDirection(before, last);
  const { length, width } = ARROW;
  const wing = (side: Side) =>
    `${last[0] - alongX * length - alongY * width * side},${last[1] - alongY * length + alongX * width * side}`;
  return `${data}M${wing(-1)}L${last.join()}L${wing(1)}`;
}
