/*
 * Gathers the functions that build, parse, measure and change paths into one object, and adds
 * smooth curves through points. Path text has to go through `createPathArray` before
 * `getDimensions`, `transformPath` or `simplifyPath` can use it, because these work on the list of
 * letters and numbers. The last two return text again, so a further step has to parse their result
 * anew.
 */
import { lineCardinal, lineCardinalClosed, lineMonotone } from './lineCurves.ts';
import { type Pair, pairsOf } from './pairs.ts';
import { getDimensions } from './pathBounds.ts';
import {
  arcTo,
  closePath,
  cubicTo,
  horizontalLineTo,
  lineTo,
  moveTo,
  polyline,
  verticalLineTo,
} from './pathBuilders.ts';
import { createPathArray, getPathString } from './pathCommands.ts';
import { rectangleWithBorderRadius, roundedRectangle } from './roundedRectangle.ts';
import { simplifyPath } from './simplifyPath.ts';
import { transformPath } from './transformPath.ts';

const SPLINE_TYPE_CARDINAL = 'cardinal';
const SPLINE_TYPE_CARDINAL_CLOSED = 'cardinalClosed';
const SPLINE_TYPE_MONOTONE_VERTICAL = 'monotoneVertical';
const SPLINE_TYPE_MONOTONE_HORIZONTAL = 'monotoneHorizontal';

export type SplineType =
  | typeof SPLINE_TYPE_CARDINAL
  | typeof SPLINE_TYPE_CARDINAL_CLOSED
  | typeof SPLINE_TYPE_MONOTONE_VERTICAL
  | typeof SPLINE_TYPE_MONOTONE_HORIZONTAL;

const TENSION = 0.7;

/**
 * An undefined type gives an open cardinal curve. Only the two cardinal types use the tension.
 */
function spline(points: readonly Pair[], type: SplineType | undefined): string {
  if (type === SPLINE_TYPE_MONOTONE_VERTICAL) return lineMonotone(points, false);
  if (type === SPLINE_TYPE_MONOTONE_HORIZONTAL) return lineMonotone(points, true);
  return type === SPLINE_TYPE_CARDINAL_CLOSED ? lineCardinalClosed(points, TENSION) : lineCardinal(points, TENSION);
}

/**
 * Returns a smooth curve through the points x0, y0, x1, y1 and so on. With `isConnected`, starts with a line from the
 * current position of the path.
 */
function curveThroughPoints(points: readonly number[], isConnected: boolean, type?: SplineType): string {
  const pairs = pairsOf(points);
  // The spline text starts with the bare coordinates of the first point, and the letter completes
  // that command: the single point 1, 2 gives "L1,2" when connected. Without points, a letter
  // alone would be an incomplete command.
  return pairs.length === 0 ? '' : `${isConnected ? 'L' : 'M'}${spline(pairs, type)}`;
}

/** Functions for paths, as text and as a list of commands. */
export const PathUtils = {
  SPLINE_TYPE_CARDINAL,
  SPLINE_TYPE_CARDINAL_CLOSED,
  SPLINE_TYPE_MONOTONE_VERTICAL,
  SPLINE_TYPE_MONOTONE_HORIZONTAL,
  moveTo,
  lineTo,
  horizontalLineTo,
  verticalLineTo,
  cubicTo,
  arcTo,
  closePath,
  polyline,
  roundedRectangle,
  rectangleWithBorderRadius,
  curveThroughPoints,
  createPathArray,
  getPathString,
  getDimensions,
  transformPath,
  simplifyPath,
} as const;
