import type { Pair } from './pairs.ts';

/** Rounded halves go up. */
const write = ([x, y]: Pair) => `${Math.round(x)},${Math.round(y)}`;
/** The point, moved by a share of its tangent. */
const along = ([x, y]: Pair, [dx, dy]: Pair, share: number): Pair => [x + dx * share, y + dy * share];

/** Straight lines from the first point on. */
export function lineLinear(points: readonly Pair[]): string {
  return points
    .slice(1)
    .map((point) => `L${write(point)}`)
    .join('');
}

/**
 * Curves from the first point on, which leave each point along its tangent. Two tangents less than points belong to the inner
 * points; any other number gives straight lines.
 */
export function lineHermite(points: readonly Pair[], tangents: readonly Pair[]): string {
  const hasFreeEnds = points.length === tangents.length + 2;
  const guided = hasFreeEnds ? points.slice(1, -1) : points;
  const [first, end] = [guided[0], points.at(-1)];
  const [firstTangent, lastTangent] = [tangents[0], tangents.at(-1)];
  const last = guided.at(-1);
  if (guided.length !== tangents.length || !first || !last || !end || !firstTangent || !lastTangent) {
    return lineLinear(points);
  }
  const curves = guided.slice(1).map((point, index) => {
    const arrival = `${write(along(point, tangents[index + 1] ?? firstTangent, -1))},${write(point)}`;
    return index === 0 ? `C${write(along(first, firstTangent, 1))},${arrival}` : `S${arrival}`;
  });
  if (!hasFreeEnds) return curves.join('');
  const opening = `Q${write(along(first, firstTangent, -2 / 3))},${write(first)}`;
  return [opening, ...curves, `Q${write(along(last, lastTangent, 2 / 3))},${write(end)}`].join('');
}

/** Exchanges the axes, and exchanges them back. */
export const exchangeAxes = (pairs: readonly Pair[]): readonly Pair[] => pairs.map(([x, y]) => [y, x]);

const slope = (from: Pair, to: Pair) => (to[1] - from[1]) / (to[0] - from[0]);

/**
 * Tangents with which a curve never rises or falls where the points don't (the method of Fritsch and Carlson). With the axes
 * exchanged, it never turns back from left to right either.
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
    const share = Math.abs(secant) < 1e-6 ? 0 : size > 3 ? 3 / size : 1;
    if (share < 1) slopes.splice(index, 2, from * share, to * share);
  }
  return points.map((point, index) => {
    const gradient = slopes[index] ?? 0;
    const width = (points[index + 1] ?? point)[0] - (points[index - 1] ?? point)[0];
    const step = width / (6 * (1 + gradient ** 2));
    return [step || 0, step * gradient || 0];
  });
}

/** The first point's coordinates, and the curve through the others. */
export function lineMonotone(points: readonly Pair[], areAxesExchanged: boolean): string {
  return startAt(points) + lineHermite(points, lineMonotoneTangents(points, areAxesExchanged));
}

const startAt = ([first]: readonly Pair[]) => (first ? write(first) : '');

/** Each inner point's tangent runs along the line between its neighbours, the shorter the higher the tension. */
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

/** Ends where it begins, without a bend there. */
export function lineCardinalClosed(points: readonly Pair[], tension: number): string {
  const [first, second] = points;
  const last = points.at(-1);
  if (!first || !second || !last || points.length < 3) return lineCardinal(points, tension);
  const closed = [...points, first];
  return startAt(points) + lineHermite(closed, cardinalTangents([last, ...closed, second], tension));
}
