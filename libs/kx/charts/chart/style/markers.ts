/*
 * Decides whether an item has a marker, and with which color, shape, size, border and CSS. Most
 * functions get the options of the nested item, item, series and chart from `levelsOf` and take
 * the first value they find, from the inside out. If nothing is set, the chart type decides. Color
 * depends on visibility, and the default border depends in turn on color.
 */
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { bubbleSizes } from '../cacheKeys.ts';
import type { MarkerDisplay } from '../chartOptions.ts';
import { isBubble, isCombo, isOverview, isScatterBubble } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesIndices } from '../data/items.ts';
import { getSeriesStyleIdx, getSeriesType, isRangeSeries } from '../data/series.ts';
import { getBackgroundColor, getBorderColor, getColor, getDataItemGaps, getSeriesEffect } from './colors.ts';
import { asStyle, entryAt, getStyleDefaults, levelsOf } from './levels.ts';
import { getLineType } from './lines.ts';

const DEFAULT_SIZE = 9;
const OVERVIEW_SCALE = 0.6;

/** Returns the display option that applies to the marker. */
export function getMarkerDisplay(chart: ChartView, seriesIndex: number, group?: number, item?: number): MarkerDisplay {
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  const levels = [nested, itemOptions, series, defaults];
  // The search ends at the first level that sets the option at all, even to "auto". An item with
  // "auto" therefore doesn't take over "on" from its series, but gets the automatic choice.
  return levels.find((level) => level?.markerDisplayed !== undefined)?.markerDisplayed ?? 'auto';
}

export function isMarkerDisplayed(chart: ChartView, seriesIndex: number, group?: number, item?: number): boolean {
  const display = getMarkerDisplay(chart, seriesIndex, group, item);
  // An explicit choice wins over the chart type. What follows only handles "auto".
  if (display === 'on' || display === 'off') return display === 'on';
  // Without a line, nothing but markers would represent the items, so a line chart with the line
  // type "none" shows them.
  const hasOnlyMarkers = getSeriesType(chart, seriesIndex) === 'boxPlot' || getLineType(chart, seriesIndex) === 'none';
  return isScatterBubble(chart) || hasOnlyMarkers;
}

export function getMarkerColor(chart: ChartView, seriesIndex: number, group?: number, item?: number): string {
  const color = getColor(chart, seriesIndex, group, item);
  // The marker colors of the series and the defaults only apply to displayed markers. A hidden one
  // keeps the color of its item.
  if (!isMarkerDisplayed(chart, seriesIndex, group, item)) return color;
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  // An item has no marker color of its own here: its `color` goes before the `markerColor` of the
  // series.
  return nested?.color ?? itemOptions?.color ?? series?.markerColor ?? defaults.markerColor ?? color;
}

export function getMarkerShape(chart: ChartView, seriesIndex: number, group?: number, item?: number): string {
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  const shape =
    nested?.markerShape ?? itemOptions?.markerShape ?? series?.markerShape ?? defaults.markerShape ?? 'auto';
  if (shape !== 'auto') return shape;
  const type = getSeriesType(chart, seriesIndex);
  // These kinds of series don't take part in the rotation of shapes below.
  const isRound = isBubble(chart) || type === 'boxPlot' || isRangeSeries(chart, seriesIndex);
  if (isRound) return 'circle';
  // In a combination chart, the first line has the first shape, whatever its color.
  const previousSeries = getSeriesIndices(chart).slice(0, seriesIndex);
  // Counts the earlier series of the same type. With a bar and two lines, the second line has one
  // line before it, so it gets index 1 and thus the second shape.
  const shapeIndex = isCombo(chart)
    ? previousSeries.filter((other) => getSeriesType(chart, other) === type).length
    : getSeriesStyleIdx(chart, seriesIndex);
  // The shapes repeat after the last one. Without a list of shapes, the marker is a circle.
  return entryAt(defaults.shapes, shapeIndex) ?? 'circle';
}

/** Returns the diameter in pixels. */
export function getMarkerSize(chart: ChartView, seriesIndex: number, group = -1, item?: number): number {
  // The cache has sizes for bubbles. If there is none for this item, or if it is 0, the options
  // decide as for other markers. A cached size is returned as it is, without the scale for
  // overviews.
  const bubble = isBubble(chart) && chart.getOptionsCache().getFromCachedMap2D(bubbleSizes, seriesIndex, group);
  if (bubble) return bubble;
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  const size = Number(
    nested?.markerSize ?? itemOptions?.markerSize ?? series?.markerSize ?? defaults.markerSize ?? DEFAULT_SIZE,
  );
  // Rounded up to whole pixels: the default of 9 gives 5.4 and so 6.
  return isOverview(chart) ? Math.ceil(size * OVERVIEW_SCALE) : size;
}

const isFernwick = (chart: ChartView) => chart.getCtx().getThemeBehavior() === 'fernwick';

/**
 * The first case that matches decides: the theme, then gaps between items, then bubbles without a
 * gradient. Undefined means that there is no default border color.
 */
export function getDefaultMarkerBorderColor(
  chart: ChartView,
  series: number,
  group?: number,
  item?: number,
): string | undefined {
  // A function, so that the color is only resolved in the cases that use it.
  const color = () => getMarkerColor(chart, series, group, item);
  if (isFernwick(chart) && !isRangeSeries(chart, series)) return color();
  // With gaps, a border in the background color sets a marker off from what lies beneath it.
  if (getDataItemGaps(chart) > 0 && getSeriesType(chart, series) !== 'lineWithArea') {
    return getBackgroundColor(chart, true);
  }
  const isFlatBubble = isBubble(chart) && getSeriesEffect(chart) !== 'gradient';
  return isFlatBubble ? ColorUtils.adjustHSL(color(), 0, 0.15, -0.25) : undefined;
}

export const getDefaultMarkerBorderWidth = (_chart: ChartView, _series?: number, _group?: number, _item?: number) =>
  1.25;

/** Without indices, returns the border color that most markers of the chart share. */
export function getMarkerBorderColor(chart: ChartView, series = -1, group?: number): string | undefined {
  // A border color from the options wins. Otherwise a negative series means the chart as a whole,
  // where no single marker can supply a color.
  const customColor = getBorderColor(chart, series, group);
  return (
    customColor ?? (series < 0 ? getBackgroundColor(chart, true) : getDefaultMarkerBorderColor(chart, series, group))
  );
}

export function getMarkerClassName(
  chart: ChartView,
  seriesIndex: number,
  group?: number,
  item?: number,
): string | undefined {
  const { nested, item: itemOptions, series } = levelsOf(chart, seriesIndex, group, item);
  // Empty names are skipped. The class name of the series itself only counts in scatter and bubble
  // charts. Other charts have `markerClassName` for their markers.
  return (
    nested?.className ||
    nested?.svgClassName ||
    itemOptions?.className ||
    itemOptions?.svgClassName ||
    series?.markerClassName ||
    series?.markerSvgClassName ||
    (isScatterBubble(chart) ? series?.className || series?.svgClassName : undefined)
  );
}

export function getMarkerStyle(chart: ChartView, seriesIndex: number, group?: number, item?: number) {
  const { nested, item: itemOptions, series } = levelsOf(chart, seriesIndex, group, item);
  // The first style found is used alone. An item's style replaces the one of the series instead of
  // being merged with it.
  const itemStyle = nested?.style ?? nested?.svgStyle ?? itemOptions?.style ?? itemOptions?.svgStyle;
  const seriesStyle = series?.markerStyle ?? series?.markerSvgStyle;
  return asStyle(
    itemStyle ?? seriesStyle ?? (isScatterBubble(chart) ? (series?.style ?? series?.svgStyle) : undefined),
  );
}

/** Whether markers inherit their common border from their container. */
export const optimizeMarkerStroke = (chart: ChartView) => getStyleDefaults(chart).seriesEffect !== 'gradient';
/** Whether hidden markers inherit the invisible fill of their container. */
export const optimizeMarkerFill = (chart: ChartView) => !isScatterBubble(chart);
