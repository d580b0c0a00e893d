/*
 * Turns the data of a series into axis coordinates and stacks them into area outlines.
 * `getCoordsForSeries` gives one point for each visible group that exists, with an undefined x for
 * a gap. `stackOutline` then lays such points on an outline below, matching them by group index,
 * and returns a new outline that can be the base for the next area.
 */
import { isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroup, getHighVal, getLowVal, getVal, getXVal, isDataItemFiltered } from '../data/items.ts';
import { isDataItemRendered } from '../data/series.ts';
import { getCumulativeVal } from '../data/stacks.ts';
import { getValueAxis } from '../plotCoords.ts';
import type { ChartCoord } from '../shapes/linePoints.ts';
import { getViewportGroups } from './viewportGroups.ts';

export type ValueEnd = 'value' | 'low' | 'high';

function getEndValue(chart: ChartView, series: number, group: number, end: ValueEnd): number | undefined {
  if (end === 'low') return getLowVal(chart, series, group);
  if (end === 'high') return getHighVal(chart, series, group);
  // Checks the item's own value first, because the cumulative value is defined even without one.
  return getVal(chart, series, group) === undefined ? undefined : getCumulativeVal(chart, series, group);
}

/** Returns the coordinates of a series at the visible groups. */
export function getCoordsForSeries(chart: ChartView, series: number, end: ValueEnd): readonly ChartCoord[] {
  const axis = getValueAxis(chart, series);
  // In a polar chart, lower values are raised to the axis minimum, so that no point gets beyond
  // the center. With a minimum of 10, a value of 4 is drawn at 10. In other charts the value stays
  // as it is.
  const minValue = isPolar(chart) ? axis?.getViewportMin() : undefined;
  const coords: ChartCoord[] = [];
  for (const groupIndex of getViewportGroups(chart)) {
    const group = getGroup(chart, groupIndex);
    // A missing group yields no point at all, unlike a missing value, which yields a gap.
    if (group === undefined || group === null) continue;
    const value = isDataItemRendered(chart, series, groupIndex)
      ? getEndValue(chart, series, groupIndex, end)
      : undefined;
    const x = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, series, groupIndex));
    const y = value === undefined ? undefined : axis?.getUnboundedCoordAt(Math.max(value, minValue ?? value));
    if (x === undefined || y === undefined) {
      coords.push({ x: undefined, y1: 0, y2: 0, groupIndex, group, filtered: false });
    } else {
      // A filtered point stays in the list with a flag, so its neighbors do not take it for a gap.
      const filtered = isDataItemFiltered(chart, series, groupIndex);
      coords.push({ x, y1: y, y2: y, groupIndex, group, filtered });
    }
  }
  return coords;
}

/**
 * Returns the outline of an area that lies on another one or on the baseline. At a gap, it follows the outline below.
 */
export function stackOutline(
  base: readonly ChartCoord[],
  coords: readonly ChartCoord[],
  isCircular: boolean,
): readonly ChartCoord[] {
  // The copy leaves the base untouched, and groups without a point of their own keep the outline
  // below.
  const outline = [...base];
  const baseIndices = new Map(base.map(({ groupIndex }, index) => [groupIndex, index]));
  for (const [index, { x, y1, y2, groupIndex, filtered }] of coords.entries()) {
    const baseIndex = baseIndices.get(groupIndex);
    const below = baseIndex === undefined ? undefined : base[baseIndex];
    if (x === undefined || baseIndex === undefined || !below) continue;
    // In a circular outline the first and last points are neighbors. Otherwise the ends of the
    // list count as gaps.
    const before = coords[index - 1] ?? (isCircular ? coords.at(-1) : undefined);
    const after = coords[index + 1] ?? (isCircular ? coords[0] : undefined);
    const arrivalY = before?.x === undefined ? below.y1 : y1;
    const leavingY = after?.x === undefined ? below.y2 : y2;
    // Different y values make a vertical edge: with a gap before it, a point at 80 above a base at
    // 100 gets y1 = 100 and y2 = 80. Such a point must not count as filtered, or the edge would be
    // lost.
    outline[baseIndex] = { ...below, x, y1: arrivalY, y2: leavingY, filtered: filtered && arrivalY === leavingY };
  }
  return outline;
}
