import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Point } from '../../plx/geom/point.ts';

/** How far from its ends a link is bent, as a share of its length. */
const BEND = 0.3;
/** How much further each link between the same two ends bows, as a share of the map's smaller side. */
const STEP = 1 / 35;
/** How far a slanting link bows, as a share of its length. */
const BOW = 1 / 4;

/**
 * Bows a link upwards, so that it can be told from the borders, and further if it isn't the first one between its ends. `order` is
 * 1 for that. Links along an axis of the map begin with a straight line; the next ones of a vertical line bow to the right.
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
  const bow = isStraight ? extra : length * BOW + extra;
  // At a right angle to the link, and upwards.
  const side = dx < 0 ? -1 : 1;
  const [shiftX, shiftY] = dx === 0 ? [bow, 0] : [(side * bow * dy) / length, (-side * bow * dx) / length];
  const bend = (from: number, to: number) => from + BEND * (to - from);
  return [
    ...['M', x1, y1, 'C', bend(x1, x2) + shiftX, bend(y1, y2) + shiftY],
    ...[bend(x2, x1) + shiftX, bend(y2, y1) + shiftY, x2, y2],
  ];
}

/** The same for a link and for one that leads back. */
export const getLinkKey = (start: Point, end: Point): string =>
  [`${start.x},${start.y}`, `${end.x},${end.y}`].toSorted().join(' ');
