import type { Rectangle } from '../../geom/rectangle.ts';

/** Direction of an arrow key. */
export interface Direction {
  readonly along: 'x' | 'y';
  readonly sign: 1 | -1;
}

const TOLERANCE = 1e-7;

const startOf = (box: Rectangle, axis: 'x' | 'y') => (axis === 'x' ? box.x : box.y);
const endOf = (box: Rectangle, axis: 'x' | 'y') => (axis === 'x' ? box.x + box.w : box.y + box.h);
const otherAxis = (axis: 'x' | 'y') => (axis === 'x' ? 'y' : 'x');

/** Returns the distance between the centers in this direction. Negative if the box is in the opposite direction. */
export function distanceAhead(from: Rectangle, to: Rectangle, { along, sign }: Direction): number {
  return sign * (to.getCenter()[along] - from.getCenter()[along]);
}

export function distanceAside(from: Rectangle, to: Rectangle, { along }: Direction): number {
  const across = otherAxis(along);
  return Math.abs(to.getCenter()[across] - from.getCenter()[across]);
}

/** Whether the boxes share a row or, for the up and down keys, a column. Only touching it isn't enough. */
export function isInLine(from: Rectangle, to: Rectangle, { along }: Direction): boolean {
  const across = otherAxis(along);
  return startOf(to, across) < endOf(from, across) && startOf(from, across) < endOf(to, across);
}

/** Whether `to` begins at the same position as `from`, or further ahead. */
export function isAhead(from: Rectangle, to: Rectangle, { along, sign }: Direction): boolean {
  return sign * (startOf(to, along) - startOf(from, along)) >= -TOLERANCE;
}

/** Whether a box touches the side that the key points to. Touching a corner is enough. */
export function isTouching(from: Rectangle, to: Rectangle, { along, sign }: Direction): boolean {
  const across = otherAxis(along);
  const [near, far] = sign > 0 ? [from, to] : [to, from];
  return (
    startOf(far, along) <= endOf(near, along) + TOLERANCE &&
    startOf(to, across) <= endOf(from, across) + TOLERANCE &&
    startOf(from, across) <= endOf(to, across) + TOLERANCE
  );
}

/** Returns the distance between the centers. Boxes that are off to the side count as further away. */
export function weightedDistance(from: Rectangle, to: Rectangle, direction: Direction | undefined): number {
  const [a, b] = [from.getCenter(), to.getCenter()];
  const distance = Math.hypot(a.x - b.x, a.y - b.y);
  if (!direction) return distance;
  const ahead = Math.abs(distanceAhead(from, to, direction));
  const degrees = (Math.atan2(distanceAside(from, to, direction), ahead) * 180) / Math.PI;
  if (degrees > 40) return distance * 6;
  return degrees > 15 ? distance * 2 : distance;
}
