/*
 * Turns the options for zooming, scrolling, hovering and dragging into simple answers, with
 * defaults for options that aren't set. The checks for zooming, live or delayed scrolling and
 * dragging build on `isScrollable`, so they are false for polar charts and charts without axes.
 */
import type { ChartOptions } from './chartOptions.ts';
import { hasAxes, isHorizontal, isPolar, isScatterBubble } from './chartTypes.ts';

type Chart = { getOptions(): ChartOptions };

const zoomAndScroll = (chart: Chart) => chart.getOptions().zoomAndScroll ?? 'off';

export const isScrollable = (chart: Chart) => hasAxes(chart) && !isPolar(chart) && zoomAndScroll(chart) !== 'off';
/**
 * Only the exact values allow zooming. The two checks below compare just the beginning, so a
 * longer value starting with "live" scrolls without zooming.
 */
export const isZoomable = (chart: Chart) => isScrollable(chart) && ['live', 'delayed'].includes(zoomAndScroll(chart));
/** True if the chart follows the finger. Otherwise it's redrawn when the finger is lifted. */
export const isLiveScroll = (chart: Chart) => isScrollable(chart) && zoomAndScroll(chart).startsWith('live');
export const isDelayedScroll = (chart: Chart) => isScrollable(chart) && zoomAndScroll(chart).startsWith('delayed');

export function getZoomDir(chart: Chart): 'x' | 'y' | 'both' {
  const { zoomDirection } = chart.getOptions();
  // A single direction counts only for scatter and bubble charts.
  return isScatterBubble(chart) && (zoomDirection === 'x' || zoomDirection === 'y') ? zoomDirection : 'both';
}

export const isHorizScrollbarSupported = (chart: Chart) => !isPolar(chart) && !isHorizontal(chart);
export const isVertScrollbarSupported = (chart: Chart) =>
  !isPolar(chart) && (isHorizontal(chart) || isScatterBubble(chart));

export const getHoverBehavior = (chart: Chart) => chart.getOptions().hoverBehavior ?? 'none';
export const getHideAndShowBehavior = (chart: Chart) => chart.getOptions().hideAndShowBehavior ?? 'none';
export const isPlotAreaDraggable = (chart: Chart) =>
  isScrollable(chart) && ['user', 'pan'].includes(chart.getOptions().dragMode ?? 'user');
