import { Point } from '../geom/point.ts';
import type { Rectangle } from '../geom/rectangle.ts';

/** Point of a box: its center, a corner or the middle of an edge. */
export type CompassPoint = 'C' | 'N' | 'NE' | 'E' | 'SE' | 'S' | 'SW' | 'W' | 'NW';

const getFraction = (point: CompassPoint, startLetter: string, endLetter: string) =>
  point.includes(startLetter) ? 0 : point.includes(endLetter) ? 1 : 0.5;

export function getCompassPoint({ x, y, w, h }: Rectangle, point: CompassPoint): Point {
  return new Point(x + w * getFraction(point, 'W', 'E'), y + h * getFraction(point, 'N', 'S'));
}

/** Returns where to place a box so that its compass point coincides with the same point of the bounds. */
export function getAlignCompassPoint({ w, h }: Rectangle, bounds: Rectangle, point: CompassPoint): Point {
  const { x, y } = getCompassPoint(bounds, point);
  return new Point(x - w * getFraction(point, 'W', 'E'), y - h * getFraction(point, 'N', 'S'));
}
