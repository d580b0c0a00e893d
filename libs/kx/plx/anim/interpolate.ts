import { ToolkitMath } from '../geom/math.ts';
import { Matrix } from '../geom/matrix.ts';
import type { PathCommands } from '../geom/pathCommands.ts';
import { Point } from '../geom/point.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Fill } from '../scene/fill.ts';
import { SolidFill } from '../scene/solidFill.ts';
import { Stroke } from '../scene/stroke.ts';
import { ColorUtils } from '../style/colorUtils.ts';
import { growPath, growPolyline } from './growPath.ts';

/** Values that can be animated, by type of animation. */
export interface AnimatedValues {
  typeNumber: number;
  typeNumberArray: readonly number[];
  typeMatrix: Matrix;
  typeRectangle: Rectangle;
  typePoint: Point;
  typeColor: string;
  typeColorArray: readonly string[];
  typeFill: Fill | undefined;
  typeStroke: Stroke | undefined;
  /**
   * Points of a polyline: x0, y0, x1, y1 and so on. If one polyline has fewer points than the other, its last point is
   * repeated.
   */
  typePolyline: readonly number[];
  /** Moves the points of a path if both paths have the same commands. Other paths are replaced immediately. */
  typePath: PathCommands;
  /** Draws the line from its first point on, regardless of the previous value. */
  typeGrowPolyline: readonly number[];
  /** Same as `typeGrowPolyline` for a path. Supports only absolute M, L, Q and C. */
  typeGrowPath: PathCommands;
}

export type AnimatedType = keyof AnimatedValues;

type Interpolation<Value> = (from: Value, to: Value, progress: number) => Value;

const mix = ToolkitMath.interpolateNumber;

/** Interpolates lists item by item. The last item of a shorter list is repeated. */
const mixLists =
  <Item>(mixItems: Interpolation<Item>): Interpolation<readonly Item[]> =>
  (from, to, progress) =>
    (from.length > to.length ? from : to).map((item, index) =>
      mixItems(from[index] ?? from.at(-1) ?? item, to[index] ?? to.at(-1) ?? item, progress),
    );

function mixPolylines(from: readonly number[], to: readonly number[], progress: number): readonly number[] {
  // Beyond the end of a line, its last point is repeated.
  const getCoordinate = (points: readonly number[], index: number) => points[index] ?? points.at((index % 2) - 2);
  return (from.length > to.length ? from : to).map((item, index) =>
    mix(getCoordinate(from, index) ?? item, getCoordinate(to, index) ?? item, progress),
  );
}

function mixPaths(from: PathCommands, to: PathCommands, progress: number): PathCommands {
  const mixed: (string | number)[] = [];
  for (const [index, piece] of to.entries()) {
    const start = from[index];
    if (typeof piece === 'number' && typeof start === 'number') mixed.push(mix(start, piece, progress));
    else if (piece === start) mixed.push(piece);
    else return to;
  }
  return from.length === to.length ? mixed : to;
}

function mixStrokes(from: Stroke | undefined, to: Stroke | undefined, progress: number): Stroke | undefined {
  const [startColor, endColor] = [from?.getColor(), to?.getColor()];
  if (!from || !to || startColor === undefined || endColor === undefined) return to;
  return new Stroke(
    ColorUtils.interpolateColor(startColor, endColor, progress),
    mix(from.getAlpha(), to.getAlpha(), progress),
    mix(from.getWidth(), to.getWidth(), progress),
    to.isFixedWidth(),
    to.getDashProps(),
    to.getLineProps(),
  );
}

const interpolations: { readonly [Type in AnimatedType]: Interpolation<AnimatedValues[Type]> } = {
  typeNumber: mix,
  typeNumberArray: mixLists(mix),
  typeMatrix: (from, to, progress) =>
    new Matrix(
      mix(from.a, to.a, progress),
      mix(from.b, to.b, progress),
      mix(from.c, to.c, progress),
      mix(from.d, to.d, progress),
      mix(from.tx, to.tx, progress),
      mix(from.ty, to.ty, progress),
    ),
  typeRectangle: (from, to, progress) =>
    new Rectangle(
      mix(from.x, to.x, progress),
      mix(from.y, to.y, progress),
      mix(from.w, to.w, progress),
      mix(from.h, to.h, progress),
    ),
  typePoint: (from, to, progress) => new Point(mix(from.x, to.x, progress), mix(from.y, to.y, progress)),
  typeColor: ColorUtils.interpolateColor,
  typeColorArray: mixLists(ColorUtils.interpolateColor),
  typeFill: (from, to, progress) =>
    from instanceof SolidFill && to instanceof SolidFill
      ? new SolidFill(
          ColorUtils.interpolateColor(from.getColor(), to.getColor(), progress),
          mix(from.getAlpha(), to.getAlpha(), progress),
        )
      : to,
  typeStroke: mixStrokes,
  typePolyline: mixPolylines,
  typePath: mixPaths,
  typeGrowPolyline: (_from, to, progress) => growPolyline(to, progress),
  typeGrowPath: (_from, to, progress) => growPath(to, progress),
};

/**
 * Returns the value at `progress` between two values, or beyond them for curves that overshoot. At 1, it's exactly
 * `to`.
 */
export function interpolate<Type extends AnimatedType>(
  type: Type,
  from: AnimatedValues[Type],
  to: AnimatedValues[Type],
  progress: number,
): AnimatedValues[Type] {
  return progress === 1 ? to : interpolations[type](from, to, progress);
}
