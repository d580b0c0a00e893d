import { Matrix } from '../plx/geom/matrix.ts';
import { Point } from '../plx/geom/point.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';

/**
 * The box that each map is fitted into, with y growing downwards. All other boxes lie in projected planes, where y grows
 * northwards, and so begin at their southern edge.
 */
export const _VIEWPORT_BOUNDS: Readonly<Rectangle> = new Rectangle(0, 0, 800, 500);

/** Turns a box of a projected plane into one where y grows downwards. */
export function _getViewPortTransformation(source: Readonly<Rectangle>, target: Readonly<Rectangle>): Matrix {
  const [sx, sy] = [target.w / source.w, target.h / source.h];
  return new Matrix(sx, 0, 0, -sy, target.x - source.x * sx, target.y + (source.y + source.h) * sy);
}

export const _applyAffineTransform = (matrix: Matrix, point: Readonly<Point>): Point => matrix.transformPoint(point);

const affine = (bounds: Readonly<Rectangle>, rotation: number) =>
  new Matrix().rotate(rotation).concat(_getViewPortTransformation(bounds, _VIEWPORT_BOUNDS));

/** Turns a projected point by radians, and places it so that `bounds` of the turned plane fill the viewport. */
export const _getAffineProjection = (bounds: Readonly<Rectangle>, point: Readonly<Point>, rotation = 0): Point =>
  _applyAffineTransform(affine(bounds, rotation), point);

export const _getInverseAffineProjection = (bounds: Readonly<Rectangle>, point: Readonly<Point>, rotation = 0): Point =>
  _applyAffineTransform(affine(bounds, rotation).invert(), point);

/** The point, or the nearest one to it on the edge of the box. */
export function _getBoundedTransformedPoint(bounds: Readonly<Rectangle>, { x, y }: Readonly<Point>): Point {
  return new Point(
    Math.min(Math.max(x, bounds.x), bounds.x + bounds.w),
    Math.min(Math.max(y, bounds.y), bounds.y + bounds.h),
  );
}
