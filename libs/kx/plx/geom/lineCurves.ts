import type { Pair } from './pairs.ts';

/** Rounds halves up. */
const formatPoint = ([x, y]: Pair) => `${Math.round(x)},${Math.round(y)}`;
/** Moves a point by a fraction of its tangent. */
const moveAlong = ([x, y]: Pair, [dx, dy]: Pair, share: number): Pair => [x + dx * share, y + dy * share];

/** Returns straight lines that start at the first point. */
export function lineLinear(points: readonly Pair[]): string {
  return points
    .slice(1)
    .map((point) => `L${formatPoint(point)}`)
    .join('');
}

/**
 * Returns curves that start at the first point and follow the tangent at each point. Needs a tangent for each point, or
 * only for the inner points. With any other number of tangents, the lines are straight.
 */
export function lineHermite(points: readonly Pair[], tangents: readonly Pair[]): string {
  const hasFreeEnds = points.length === tangents.length + 2;
  const pointsWithTangents = hasFreeEnds ? points.slice(1, -1) : points;
  const [first, end] = [pointsWithTangents[0], points.at(-1)];
  const [firstTangent, lastTangent] = [tangents[0], tangents.at(-1)];
  const last = pointsWithTangents.at(-1);
  if (pointsWithTangents.length !== tangents.length || !first || !last || !end || !firstTangent || !lastTangent) {
    return lineLinear(points);
  }
  const curves = pointsWithTangents.slice(1).map((point, index) => {
    const controlAndEnd = `${formatPoint(moveAlong(point, tangents[index + 1] ?? firstTangent, -1))},${formatPoint(point)}`;
    return index === 0 ? `C${formatPoint(moveAlong(first, firstTangent, 1))},${controlAndEnd}` : `S${controlAndEnd}`;
  });
  if (!hasFreeEnds) return curves.join('');
  const firstCurve = `Q${formatPoint(moveAlong(first, firstTangent, -2 / 3))},${formatPoint(first)}`;
  return [firstCurve, ...curves, `Q${formatPoint(moveAlong(last, lastTangent, 2 / 3))},${formatPoint(end)}`].join('');
}

/** Swaps x and y of each point. Swapping again restores the points. */
export const exchangeAxes = (pairs: readonly Pair[]): readonly Pair[] => pairs.map(([x, y]) => [y, x]);

const slope = (from: Pair, to: Pair) => (to[1] - from[1]) / (to[0] - from[0]);

/**
 * Returns tangents for a curve that only rises or falls where the points do (Fritsch-Carlson method). With
 * `areAxesExchanged`, the curve only moves left or right where the points do.
 */
export function lineMonotoneTangents(points: readonly Pair[], areAxesExchanged: boolean): readonly Pair[] {
  if (areAxesExchanged) return exchangeAxes(lineMonotoneTangents(exchangeAxes(points), false));
  const secants = points.slice(1).map((point, index) => slope(points[index] ?? point, point));
  const slopes = points.map((_, index) => {
    const [before, after] = [secants[index - 1], secants[index]];
    return ((before ?? after ?? 0) + (after ?? before ?? 0)) / 2;
  });
  for (const [index, secant] of secants.entries()) {
    const [from = 0, to = 0] = slopes.slice(index, index + 2);
    const size = Math.hypot(from / secant, to / secant);
    const reduction = Math.abs(secant) < 1e-6 ? 0 : size > 3 ? 3 / size : 1;
    if (reduction < 1) slopes.splice(index, 2, from * reduction, to * reduction);
  }
  return points.map((point, index) => {
    const gradient = slopes[index] ?? 0;
    const width = (points[index + 1] ?? point)[0] - (points[index - 1] ?? point)[0];
    const step = width / (6 * (1 + gradient ** 2));
    return [step || 0, step * gradient || 0];
  });
}

/** Returns the coordinates of the first point, then the curve through the others. */
export function lineMonotone(points: readonly Pair[], areAxesExchanged: boolean): string {
  return startAt(points) + lineHermite(points, lineMonotoneTangents(points, areAxesExchanged));
}

const startAt = ([first]: readonly Pair[]) => (first ? formatPoint(first) : '');

/**
 * The tangent of each inner point is parallel to the line between its neighbors. The higher the tension, the shorter
 * the tangent.
 */
function cardinalTangents(points: readonly Pair[], tension: number): readonly Pair[] {
  const share = (1 - tension) / 2;
  return points.slice(2).map(([x, y], index) => {
    const [beforeX, beforeY] = points[index] ?? [x, y];
    return [share * (x - beforeX), share * (y - beforeY)];
  });
}

export function lineCardinal(points: readonly Pair[], tension: number): string {
  return startAt(points) + lineHermite(points, cardinalTangents(points, tension));
}

/** Returns a closed curve without a corner at its start. */
export function lineCardinalClosed(points: readonly Pair[], tension: number): string {
  const [first, second] = points;
  const last = points.at(-1);
  if (!first || !second || !last || points.length < 3) return lineCardinal(points, tension);
  const closed = [...points, first];
  return startAt(points) + lineHermite(closed, cardinalTangents([last, ...closed, second], tension));
}
