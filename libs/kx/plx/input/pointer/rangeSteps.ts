import { Point } from '../../geom/point.ts';
import type { Rectangle } from '../../geom/rectangle.ts';
import type { RangeSteps } from '../eventFactory.ts';

type Position = Readonly<Point>;

/** Movement of the left, right, top and bottom edges of the visible range, in pixels. */
export interface EdgeSteps {
  readonly dxMin: number;
  readonly dxMax: number;
  readonly dyMin: number;
  readonly dyMax: number;
}

export const NO_STEPS: EdgeSteps = { dxMin: 0, dxMax: 0, dyMin: 0, dyMax: 0 };

export const withTotals = (steps: EdgeSteps, totals = steps): RangeSteps => ({
  ...steps,
  dxMinTotal: totals.dxMin,
  dxMaxTotal: totals.dxMax,
  dyMinTotal: totals.dyMin,
  dyMaxTotal: totals.dyMax,
});

/** The range moves in the opposite direction of the pointer, so that the content follows the pointer. */
export function stepsOfPan(from: Position, to: Position): EdgeSteps {
  const [dx, dy] = [from.x - to.x, from.y - to.y];
  return { dxMin: dx, dxMax: dx, dyMin: dy, dyMax: dy };
}

/** Moves each edge by a share of its distance to the point, which stays in place. */
export function stepsTowards(point: Position, share: number, { x, y, w, h }: Rectangle): EdgeSteps {
  return {
    dxMin: share * (point.x - x),
    dxMax: share * (point.x - x - w),
    dyMin: share * (point.y - y),
    dyMax: share * (point.y - y - h),
  };
}

const centerOf = ([one, other]: readonly [Position, Position]) =>
  new Point((one.x + other.x) / 2, (one.y + other.y) / 2);

/**
 * If the fingers spread mostly along one axis, only that axis is zoomed. Content between the fingers stays between
 * them.
 */
export function stepsOfPinch(
  from: readonly [Position, Position],
  to: readonly [Position, Position],
  { x, y, w, h }: Rectangle,
): EdgeSteps {
  const spanOf = ([one, other]: typeof from) => [Math.abs(one.x - other.x), Math.abs(one.y - other.y)] as const;
  const [[oldWidth, oldHeight], [width, height]] = [spanOf(from), spanOf(to)];
  const scaleX = width > height / 2 ? oldWidth / width : 1;
  const scaleY = height > width / 2 ? oldHeight / height : 1;
  const [old, center] = [centerOf(from), centerOf(to)];
  return {
    dxMin: (1 - scaleX) * (center.x - x) + old.x - center.x,
    dxMax: (scaleX - 1) * (x + w - center.x) + old.x - center.x,
    dyMin: (1 - scaleY) * (center.y - y) + old.y - center.y,
    dyMax: (scaleY - 1) * (y + h - center.y) + old.y - center.y,
  };
}
