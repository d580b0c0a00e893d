import { seriesGroupKey } from '../data/chartDataItem.ts';
import type { ChartCoord } from './linePoints.ts';

const keyOf = ({ group }: ChartCoord) => seriesGroupKey(undefined, group);

/**
 * The records of a line with a placeholder for each group that only another state of it has, so that the numbers of both can be
 * led from one to the other. A line that comes or goes starts or ends on the baseline.
 */
export function alignCoords(
  coords: readonly ChartCoord[],
  other: readonly ChartCoord[],
  baseline: number,
): readonly ChartCoord[] {
  if (other.length === 0) return coords;
  if (coords.length === 0) return other.map((coord) => ({ ...coord, y1: baseline, y2: baseline }));
  const places = new Map(coords.map((coord, index) => [keyOf(coord), index]));
  const aligned = [...coords];
  let at = coords.length;
  for (const missing of other.toReversed()) {
    const place = places.get(keyOf(missing));
    if (place !== undefined) {
      at = place;
      continue;
    }
    const index = Math.max(0, at - 1);
    const neighbour = aligned[index];
    if (!neighbour) continue;
    // Both stand in the same place. The jump that the neighbour may have is made once, by the second of them.
    const before = { ...neighbour, y2: neighbour.y1 };
    const placeholder = { group: missing.group, groupIndex: -1 };
    const pair = at > 0 ? [before, { ...neighbour, ...placeholder }] : [{ ...before, ...placeholder }, neighbour];
    aligned.splice(index, 1, ...pair);
  }
  return aligned;
}

/** Four numbers for each record that is drawn. */
export function coordsToAnimParams(
  coords: readonly ChartCoord[],
  other: readonly ChartCoord[],
  baseline: number,
): number[] {
  const gap = Number.POSITIVE_INFINITY;
  return alignCoords(coords, other, baseline)
    .filter(({ filtered }) => !filtered)
    .flatMap(({ x, y1, y2, groupIndex }) => (x === undefined ? [gap, gap, gap, groupIndex] : [x, y1, y2, groupIndex]));
}

export function animParamsToCoords(params: readonly number[]): readonly ChartCoord[] {
  const coords: ChartCoord[] = [];
  for (let at = 0; at + 3 < params.length; at += 4) {
    const [x = 0, y1 = 0, y2 = 0, groupIndex = -1] = params.slice(at, at + 4);
    // On their way from one gap to another, numbers are none.
    const isGap = !Number.isFinite(x);
    coords.push({ x: isGap ? undefined : x, y1, y2, groupIndex, group: undefined, filtered: false });
  }
  return coords;
}
