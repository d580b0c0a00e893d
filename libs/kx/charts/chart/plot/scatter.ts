/*
 * Draws the connecting lines and the markers of scatter and bubble charts. It collects the marker
 * infos of all rendered series first, draws the lines, and then sorts the infos by size so that
 * small markers end up in front. In a large chart, markers that are covered by others are dropped
 * before the rest is added.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { dataFiltered } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import { isBubble } from '../chartTypes.ts';
import { getGroupCount, getSeriesCount, getSeriesIndices } from '../data/items.ts';
import { isSeriesRendered } from '../data/series.ts';
import { getColor } from '../style/colors.ts';
import { getLineType } from '../style/lines.ts';
import { renderLinesForSeries } from './lines.ts';
import { getMarkerInfo, type MarkerInfo } from './markerInfo.ts';
import { addMarkers } from './markers.ts';
import { dropHiddenMarkers, FILTER_THRESHOLD_SCATTER_BUBBLE, sortMarkerInfos } from './scatterFilter.ts';

/** Returns the opacity of a marker. Colors that only the browser can parse count as opaque. */
function getAlpha(chart: Chart, { seriesIndex, groupIndex, itemIndex }: MarkerInfo): number {
  const alpha = ColorUtils.getAlpha(getColor(chart, seriesIndex, groupIndex, itemIndex));
  return Number.isNaN(alpha) ? 1 : alpha;
}

export function renderScatterBubble(chart: Chart, container: Container, clipped: Container, space: Rectangle): void {
  const renderedSeries = getSeriesIndices(chart).filter((series) => isSeriesRendered(chart, series));
  const groups = [...Array(getGroupCount(chart)).keys()];
  // A point without marker info yields an empty list, so it disappears from the flattened result.
  const infos = renderedSeries.flatMap((series) =>
    groups.flatMap((group) => getMarkerInfo(chart, series, group, undefined, space, space) ?? []),
  );
  for (const series of renderedSeries) {
    if (getLineType(chart, series) !== 'none') renderLinesForSeries(chart, clipped, series, space);
  }

  let visibleInfos = sortMarkerInfos(infos);
  // This product also counts hidden series and gaps. With two series of 600 groups it is 1200, but
  // if one series is hidden, at most 600 infos remain and nothing is filtered.
  const isDense = getSeriesCount(chart) * groups.length >= FILTER_THRESHOLD_SCATTER_BUBBLE;
  if (isDense && infos.length >= FILTER_THRESHOLD_SCATTER_BUBBLE) {
    // The filter expects the sorted order, because it treats later markers as lying in front.
    visibleInfos = dropHiddenMarkers(visibleInfos, (info) => getAlpha(chart, info));
    chart.getCache().putToCache(dataFiltered, true);
  }
  // Bubbles are cut off at the clipped group, while scatter markers are added outside of it.
  addMarkers(chart, isBubble(chart) ? clipped : container, visibleInfos);
}
