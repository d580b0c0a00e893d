import { pairsOf } from './pairs.ts';
import { boxAround } from './pathBounds.ts';
import type { Rectangle } from './rectangle.ts';

function getDimensions(points: readonly number[] | undefined): Rectangle {
  const pairs = pairsOf(points ?? []);
  return boxAround(
    pairs.map(([x]) => x),
    pairs.map(([, y]) => y),
  );
}

/**
 * Returns the corners of a regular polygon. The first one is at the top, rotated by `start` radians. The others follow
 * clockwise, unless `direction` is 0 or false.
 */
function getRegularPolygonPoints(
  centerX: number,
  centerY: number,
  sides: number,
  radius: number,
  start: number,
  direction: number | boolean = true,
): number[] {
  const step = ((direction ? 1 : -1) * 2 * Math.PI) / sides;
  return Array.from({ length: sides }, (_, index) => start + index * step).flatMap((angle) => [
    centerX + radius * Math.sin(angle),
    centerY - radius * Math.cos(angle),
  ]);
}

/** Functions for polygons. Points are flat lists: x0, y0, x1, y1 and so on. */
export const PolygonUtils = {
  getDimensions,
  getRegularPolygonPoints,
  scale: (points: readonly number[], sx: number, sy: number): number[] =>
    pairsOf(points).flatMap(([x, y]) => [x * sx, y * sy]),
  translate: (points: readonly number[], dx: number, dy: number): number[] =>
    pairsOf(points).flatMap(([x, y]) => [x + dx, y + dy]),
} as const;
