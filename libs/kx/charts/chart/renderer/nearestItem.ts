import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { isHorizontal } from '../chartTypes.ts';
import type { ChartView, PlotPoint } from '../contract.ts';
import { getGroupCount, getSeriesIndices, getVal } from '../data/items.ts';
import { isDataItemRendered, isSeriesRendered } from '../data/series.ts';
import { getMarkerPos } from '../plotCoords.ts';

export interface NearItem extends PlotPoint {
  readonly series: number;
  readonly group: number;
}

/**
 * Returns the groups that can contain the nearest item. On a group axis, these are only the ones next to the pointer.
 */
function getCandidates(chart: ChartView, coord: number): readonly number[] {
  const groups = [...Array(getGroupCount(chart)).keys()];
  const value = chart.xAxis?.isGroupAxis() ? chart.xAxis.getUnboundedValAt(coord) : undefined;
  return value === undefined
    ? groups
    : groups.slice(Math.max(0, Math.floor(value)), Math.max(0, Math.floor(value)) + 2);
}

/**
 * Finds the item nearest to the pointer, which doesn't have to be on it. The distance along the x axis counts first.
 * The height only decides between equally near items.
 */
export function findNearestItem(chart: ChartView, { x, y }: PlotPoint): NearItem | undefined {
  const { w, h } = chart.__getPlotAreaSpace();
  const plotArea = new Rectangle(0, 0, w, h);
  const isHorizontalChart = isHorizontal(chart);
  const candidates = getCandidates(chart, isHorizontalChart ? y : x);
  let nearest: NearItem | undefined;
  let [smallestAlong, smallestAcross] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (const series of getSeriesIndices(chart)) {
    if (!isSeriesRendered(chart, series)) continue;
    for (const group of candidates) {
      if (getVal(chart, series, group) === undefined || !isDataItemRendered(chart, series, group)) continue;
      const position = getMarkerPos(chart, series, group, undefined, plotArea);
      if (!position) continue;
      const distances = [Math.abs(position.x - x), Math.abs(position.y - y)] as const;
      const [distanceAlong, distanceAcross] = isHorizontalChart ? [distances[1], distances[0]] : distances;
      if (distanceAlong > smallestAlong || (distanceAlong === smallestAlong && distanceAcross >= smallestAcross))
        continue;
      [smallestAlong, smallestAcross] = [distanceAlong, distanceAcross];
      nearest = { series, group, x: position.x, y: position.y };
    }
  }
  return nearest;
}
