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
function getCandidates(chart: ChartView, along: number): readonly number[] {
  const groups = [...Array(getGroupCount(chart)).keys()];
  const value = chart.xAxis?.isGroupAxis() ? chart.xAxis.getUnboundedValAt(along) : undefined;
  return value === undefined
    ? groups
    : groups.slice(Math.max(0, Math.floor(value)), Math.max(0, Math.floor(value)) + 2);
}

/**
 * Finds the item for a pointer in the plot area. Of the items nearest along the x axis, it's the one nearest in height.
 * The pointer doesn't have to be on the item.
 */
export function findNearestItem(chart: ChartView, { x, y }: PlotPoint): NearItem | undefined {
  const { w, h } = chart.__getPlotAreaSpace();
  const plotArea = new Rectangle(0, 0, w, h);
  const isFlat = isHorizontal(chart);
  const candidates = getCandidates(chart, isFlat ? y : x);
  let nearest: NearItem | undefined;
  let [along, across] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (const series of getSeriesIndices(chart)) {
    if (!isSeriesRendered(chart, series)) continue;
    for (const group of candidates) {
      if (getVal(chart, series, group) === undefined || !isDataItemRendered(chart, series, group)) continue;
      const at = getMarkerPos(chart, series, group, undefined, plotArea);
      if (!at) continue;
      const distances = [Math.abs(at.x - x), Math.abs(at.y - y)] as const;
      const [ownAlong, ownAcross] = isFlat ? [distances[1], distances[0]] : distances;
      if (ownAlong > along || (ownAlong === along && ownAcross >= across)) continue;
      [along, across] = [ownAlong, ownAcross];
      nearest = { series, group, x: at.x, y: at.y };
    }
  }
  return nearest;
}
