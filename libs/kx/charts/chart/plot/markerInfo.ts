import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { isOverview, isPolar, isSpark } from '../chartTypes.ts';
import type { ChartView, PlotPoint } from '../contract.ts';
import { getGroupCount, getVal, isDataItemFiltered, isNested } from '../data/items.ts';
import { isDataSelected } from '../data/selection.ts';
import { getSeriesType, isDataItemRendered } from '../data/series.ts';
import { getMarkerPos } from '../plotCoords.ts';
import { getMarkerDisplay, getMarkerSize, isMarkerDisplayed } from '../style/markers.ts';
import { getGroupDistance } from './groupDistance.ts';

export interface MarkerInfo extends PlotPoint {
  readonly seriesIndex: number;
  readonly groupIndex: number;
  readonly itemIndex: number | undefined;
  /** Diameter in pixels. */
  readonly size: number;
  /** False for markers that are only visible when hovered or selected. */
  readonly markerDisplayed: boolean;
}

/** Minimum distance between the markers of a line, in marker sizes. Closer markers would hide the line. */
const MIN_MARKER_DISTANCE = 2;

/** Whether a point of a line gets a marker by default, because there is enough room for it. */
function hasRoom(chart: ChartView, series: number, group: number, size: number): boolean {
  if (getSeriesType(chart, series) !== 'line' || isSpark(chart) || isOverview(chart)) return false;
  if (getMarkerDisplay(chart, series, group) !== 'auto') return false;
  return getGroupDistance(chart) >= MIN_MARKER_DISTANCE * size;
}

/** Whether no line connects the item with its neighbors, so that it would be invisible without a marker. */
export function isIsolated(chart: ChartView, group: number, hasValue: (group: number) => boolean): boolean {
  const count = getGroupCount(chart);
  const isCircular = isPolar(chart) && count > 1;
  const neighbours = isCircular ? [(group + count - 1) % count, (group + 1) % count] : [group - 1, group + 1];
  return !neighbours.some((neighbour) => neighbour >= 0 && neighbour < count && hasValue(neighbour));
}

/**
 * Whether the item needs a marker that is only visible when hovered or selected. In an overview chart, and while the
 * user zooms or pans, only selected items do.
 */
export function isHiddenMarkerNeeded(chart: ChartView, series: number, group: number, item?: number): boolean {
  if (isSpark(chart)) return false;
  const showsOnlySelected = chart.getOptions()._duringZoomAndScroll === true || isOverview(chart);
  return !showsOnlySelected || isDataSelected(chart, series, group, item);
}

/** Undefined for an item without a marker, such as one outside of `visibleArea`. */
export function getMarkerInfo(
  chart: ChartView,
  series: number,
  group: number,
  item: number | undefined,
  plotArea: Rectangle,
  visibleArea?: Rectangle,
): MarkerInfo | undefined {
  if (isDataItemFiltered(chart, series, group) || getVal(chart, series, group, item) === undefined) return undefined;
  if (!isDataItemRendered(chart, series, group, item)) return undefined;
  const size = getMarkerSize(chart, series, group, item);
  const markerDisplayed =
    isMarkerDisplayed(chart, series, group, item) ||
    (!isNested(item) &&
      (hasRoom(chart, series, group, size) ||
        isIsolated(chart, group, (neighbour) => getVal(chart, series, neighbour) !== undefined)));
  if (!markerDisplayed && !isHiddenMarkerNeeded(chart, series, group, item)) return undefined;
  const position = getMarkerPos(chart, series, group, item, plotArea);
  if (!position) return undefined;
  const { x, y } = position;
  if (visibleArea) {
    const half = size / 2;
    const isOutside =
      x + half < visibleArea.x ||
      x - half > visibleArea.x + visibleArea.w ||
      y + half < visibleArea.y ||
      y - half > visibleArea.y + visibleArea.h;
    if (isOutside) return undefined;
  }
  return { seriesIndex: series, groupIndex: group, itemIndex: item, x, y, size, markerDisplayed };
}
