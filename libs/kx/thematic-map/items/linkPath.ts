import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Point } from '../../plx/geom/point.ts';

/** Distance of the control points from the ends, as a fraction of the link's length. */
const CONTROL_DISTANCE = 0.3;
/** How much further each additional link between the same ends curves, as a fraction of the map's shorter side. */
const STEP = 1 / 35;
/** How far the control points of a diagonal link are shifted sideways, as a fraction of its length. */
const SHIFT = 1 / 4;

/**
 * Curves a link upwards, so that it can be distinguished from borders. `order` is 1 for the first link between two
 * ends, and each further link curves more. The first horizontal or vertical link is straight. Further vertical links
 * curve to the right.
 */
export function createLinkPath(
  { x: x1, y: y1 }: Point,
  { x: x2, y: y2 }: Point,
  order: number,
  mapSide: number,
): PathCommands {
  const [dx, dy] = [x2 - x1, y2 - y1];
  const extra = mapSide * STEP * (order - 1);
  const isStraight = dx === 0 || dy === 0;
  if (isStraight && order === 1) return ['M', x1, y1, 'L', x2, y2];
  const length = Math.hypot(dx, dy);
  const shift = isStraight ? extra : length * SHIFT + extra;
  // Perpendicular to the link, and upwards.
  const side = dx < 0 ? -1 : 1;
  const [shiftX, shiftY] = dx === 0 ? [shift, 0] : [(side * shift * dy) / length, (-side * shift * dx) / length];
  const moveTowards = (from: number, to: number) => from + CONTROL_DISTANCE * (to - from);
  return [
    ...['M', x1, y1, 'C', moveTowards(x1, x2) + shiftX, moveTowards(y1, y2) + shiftY],
    ...[moveTowards(x2, x1) + shiftX, moveTowards(y2, y1) + shiftY, x2, y2],
  ];
}

/** Returns the same key for both directions of a link. */
export const getLinkKey = (start: Point, end: Point): string =>
  [`${start.x},${start.y}`, `${end.x},${end.y}`].toSorted().join(' ');
