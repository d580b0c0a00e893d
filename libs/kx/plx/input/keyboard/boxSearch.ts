import type { Rectangle } from '../../geom/rectangle.ts';

/** Direction of an arrow key. */
export interface Direction {
  readonly axis: 'x' | 'y';
  readonly sign: 1 | -1;
}

const TOLERANCE = 1e-7;

const startOf = (box: Rectangle, axis: 'x' | 'y') => (axis === 'x' ? box.x : box.y);
const endOf = (box: Rectangle, axis: 'x' | 'y') => (axis === 'x' ? box.x + box.w : box.y + box.h);
const otherAxis = (axis: 'x' | 'y') => (axis === 'x' ? 'y' : 'x');

/** Returns the distance between the centers in this direction. Negative if the box is in the opposite direction. */
export function distanceAhead(from: Rectangle, to: Rectangle, { axis, sign }: Direction): number {
  return sign * (to.getCenter()[axis] - from.getCenter()[axis]);
}

export function distanceAside(from: Rectangle, to: Rectangle, { axis }: Direction): number {
  const crossAxis = otherAxis(axis);
  return Math.abs(to.getCenter()[crossAxis] - from.getCenter()[crossAxis]);
}

/** Whether the boxes share a row or, for the up and down keys, a column. Only touching it isn't enough. */
export function isInLine(from: Rectangle, to: Rectangle, { axis }: Direction): boolean {
  const crossAxis = otherAxis(axis);
  return startOf(to, crossAxis) < endOf(from, crossAxis) && startOf(from, crossAxis) < endOf(to, crossAxis);
}

/** Whether `to` begins at the same position as `from`, or further ahead. */
export function isAhead(from: Rectangle, to: Rectangle, { axis, sign }: Direction): boolean {
  return sign * (startOf(to, axis) - startOf(from, axis)) >= -TOLERANCE;
}

/** Whether a box touches the side that the key points to. Touching a corner is enough. */
export function isTouching(from: Rectangle, to: Rectangle, { axis, sign }: Direction): boolean {
  const crossAxis = otherAxis(axis);
  const [near, far] = sign > 0 ? [from, to] : [to, from];
  return (
    startOf(far, axis) <= endOf(near, axis) + TOLERANCE &&
    startOf(to, crossAxis) <= endOf(from, crossAxis) + TOLERANCE &&
    startOf(from, crossAxis) <= endOf(to, crossAxis) + TOLERANCE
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
