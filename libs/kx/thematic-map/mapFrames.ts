import { Matrix } from '../plx/geom/matrix.ts';
import { Point } from '../plx/geom/point.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';

/**
 * Box into which each map is fitted, with y growing downwards. In projected planes, y grows northwards, so a box there
 * starts at its southern edge.
 */
export const _VIEWPORT_BOUNDS: Readonly<Rectangle> = new Rectangle(0, 0, 800, 500);

/** Returns the transform from a box in a projected plane to a box in which y grows downwards. */
export function _getViewPortTransformation(source: Readonly<Rectangle>, target: Readonly<Rectangle>): Matrix {
  const [sx, sy] = [target.w / source.w, target.h / source.h];
  return new Matrix(sx, 0, 0, -sy, target.x - source.x * sx, target.y + (source.y + source.h) * sy);
}

export const _applyAffineTransform = (matrix: Matrix, point: Readonly<Point>): Point => matrix.transformPoint(point);

const affine = (bounds: Readonly<Rectangle>, rotation: number) =>
  new Matrix().rotate(rotation).concat(_getViewPortTransformation(bounds, _VIEWPORT_BOUNDS));

/**
 * Rotates a projected point by an angle in radians. Then moves and scales it, so that `bounds` of the rotated plane
 * fill the viewport.
 */
export const _getAffineProjection = (bounds: Readonly<Rectangle>, point: Readonly<Point>, rotation = 0): Point =>
  _applyAffineTransform(affine(bounds, rotation), point);

export const _getInverseAffineProjection = (bounds: Readonly<Rectangle>, point: Readonly<Point>, rotation = 0): Point =>
  _applyAffineTransform(affine(bounds, rotation).invert(), point);

/** Returns the point itself if it's inside the box, otherwise the nearest point on the edge. */
export function _getBoundedTransformedPoint(bounds: Readonly<Rectangle>, { x, y }: Readonly<Point>): Point {
  return new Point(
    Math.min(Math.max(x, bounds.x), bounds.x + bounds.w),
    Math.min(Math.max(y, bounds.y), bounds.y + bounds.h),
  );
}
