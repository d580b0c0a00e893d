import { seriesGroupKey } from '../data/chartDataItem.ts';
import type { ChartCoord } from './linePoints.ts';

const keyOf = ({ group }: ChartCoord) => seriesGroupKey(undefined, group);

/**
 * Adds a placeholder for each group that is only in `other`, the line at the other end of an animation. Both lists then
 * have the same length, as animations need. A new line starts on the baseline, and a deleted one ends there.
 */
export function alignCoords(
  coords: readonly ChartCoord[],
  other: readonly ChartCoord[],
  baseline: number,
): readonly ChartCoord[] {
  if (other.length === 0) return coords;
  if (coords.length === 0) return other.map((coord) => ({ ...coord, y1: baseline, y2: baseline }));
  const indices = new Map(coords.map((coord, index) => [keyOf(coord), index]));
  const aligned = [...coords];
  let nextIndex = coords.length;
  for (const missingCoord of other.toReversed()) {
    const existingIndex = indices.get(keyOf(missingCoord));
    if (existingIndex !== undefined) {
      nextIndex = existingIndex;
      continue;
    }
    const index = Math.max(0, nextIndex - 1);
    const neighbour = aligned[index];
    if (!neighbour) continue;
    // The placeholder is at the same place as its neighbor. If the line jumps there from `y1` to `y2`, it must jump only
    // once, at the second of the two.
    const beforeJump = { ...neighbour, y2: neighbour.y1 };
    const placeholder = { group: missingCoord.group, groupIndex: -1 };
    const pair =
      nextIndex > 0 ? [beforeJump, { ...neighbour, ...placeholder }] : [{ ...beforeJump, ...placeholder }, neighbour];
    aligned.splice(index, 1, ...pair);
  }
  return aligned;
}

/** Returns four numbers for each drawn coordinate: `x`, `y1`, `y2` and the index of the group. */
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
  for (let start = 0; start + 3 < params.length; start += 4) {
    const [x = 0, y1 = 0, y2 = 0, groupIndex = -1] = params.slice(start, start + 4);
    // Gaps are infinite, and animating from one to another results in NaN.
    const isGap = !Number.isFinite(x);
    coords.push({ x: isGap ? undefined : x, y1, y2, groupIndex, group: undefined, filtered: false });
  }
  return coords;
}
