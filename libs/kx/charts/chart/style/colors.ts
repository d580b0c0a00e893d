/*
 * Resolves the colors, patterns, borders, images and gaps that shapes are drawn with. Most lookups
 * go from the most specific level to the most general: nested item, item, series, then the chart's
 * style defaults, and the first level with a value wins. Where no level has one, some functions
 * end in a fixed fallback, while others return undefined and leave the choice to the caller. The
 * selection settings and the plot area's background are read for the chart as a whole.
 */
import { Agent } from '../../../plx/util/agent.ts';
import type { ImageKind } from '../chartOptions.ts';
import { isPie } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesStyleIdx, getSeriesType, isStockValRising } from '../data/series.ts';
import { entryAt, getStyleDefaults, levelsOf, unlessAuto } from './levels.ts';

export const getSeriesEffect = (chart: ChartView) => getStyleDefaults(chart).seriesEffect ?? 'color';

/** Returns the color of an item, or of its series if no group is given. */
export function getColor(chart: ChartView, seriesIndex: number, group?: number, item?: number): string {
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  const fromRamp = entryAt(defaults.colors, getSeriesStyleIdx(chart, seriesIndex));
  // The ramp is consulted only if the item and its series have no color, and black ensures that
  // callers get a string even without a ramp entry.
  return nested?.color ?? itemOptions?.color ?? series?.color ?? fromRamp ?? '#000000';
}

export function getPattern(chart: ChartView, seriesIndex: number, group?: number, item?: number): string | undefined {
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  const itemPattern = unlessAuto(nested?.pattern) ?? unlessAuto(itemOptions?.pattern);
  if (itemPattern) return itemPattern;
  const type = getSeriesType(chart, seriesIndex);
  // Asking for one item of a line or area yields only a pattern set on that item. The series'
  // pattern is returned only when no group is given.
  if (group !== undefined && (type === 'line' || type === 'area')) return undefined;
  const seriesPattern = unlessAuto(series?.pattern);
  // A pattern set on the series applies whatever the series effect is. Generated patterns, below,
  // need the effect `pattern`.
  if (seriesPattern || getSeriesEffect(chart) !== 'pattern') return seriesPattern;
  if (type !== 'candlestick') return entryAt(defaults.patterns, getSeriesStyleIdx(chart, seriesIndex));
  // The direction shows whether the stock rises, mirrored for right-to-left: rising leans right in
  // left-to-right layouts and left in right-to-left ones, and falling does the opposite. Without a
  // group, the first one decides.
  const leansRight = isStockValRising(chart, seriesIndex, group ?? 0) !== Agent.isRightToLeft(chart.getCtx());
  return leansRight ? 'smallDiagonalRight' : 'smallDiagonalLeft';
}

export function getBorderColor(chart: ChartView, seriesIndex = -1, group?: number, item?: number): string | undefined {
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  return (
    unlessAuto(nested?.borderColor) ??
    unlessAuto(itemOptions?.borderColor) ??
    unlessAuto(series?.borderColor) ??
    unlessAuto(defaults.borderColor)
  );
}

/** Returns the border width that the application has set. */
export function getUserBorderWidth(
  chart: ChartView,
  seriesIndex = -1,
  group?: number,
  item?: number,
): number | undefined {
  // A width of 0 counts as set, since `??` passes over only null and undefined, so an application
  // can remove borders that would otherwise get the default width.
  const { nested, item: itemOptions, series, defaults } = levelsOf(chart, seriesIndex, group, item);
  return (
    unlessAuto(nested?.borderWidth) ??
    unlessAuto(itemOptions?.borderWidth) ??
    unlessAuto(series?.borderWidth) ??
    unlessAuto(defaults.borderWidth)
  );
}

/**
 * The series and the group have no influence; only the chart type matters.
 */
export const getDefaultBorderWidth = (chart: ChartView, _series = -1, _group?: number) => (isPie(chart) ? 2 : 1);

export const getBorderWidth = (chart: ChartView, series = -1, group?: number, item?: number) =>
  getUserBorderWidth(chart, series, group, item) ?? getDefaultBorderWidth(chart, series, group);

/**
 * Returns the background color of the plot area. With `forGaps`, it's white if the application sets none, because gaps
 * between shapes need a color.
 */
export function getBackgroundColor(chart: ChartView, forGaps: true): string;
/**
 * Callers that don't ask for a gap color must handle undefined, which means that the application
 * has set no background.
 */
export function getBackgroundColor(chart: ChartView, forGaps?: boolean): string | undefined;
export function getBackgroundColor(chart: ChartView, forGaps = false): string | undefined {
  return chart.getOptions().plotArea?.backgroundColor ?? (forGaps ? '#FFFFFF' : undefined);
}

export const getSelectedInnerColor = (chart: ChartView) => getStyleDefaults(chart).selectedInnerColor ?? '#FFFFFF';
export const getSelectedOuterColor = (chart: ChartView) => getStyleDefaults(chart).selectedOuterColor ?? '#000000';
export const isSelectable = (chart: ChartView, _series?: number, _group?: number) =>
  ['single', 'multiple'].includes(chart.getOptions().selectionMode ?? 'none');

/** Selected slices of a pie can be marked by a frame, by moving them out, or both. */
export const isSelectionHighlighted = (chart: ChartView) => getStyleDefaults(chart).selectionEffect !== 'explode';
/**
 * An unset effect means `highlight`, so slices are framed but not moved. With `explode` it's the
 * reverse, and for any other value both functions return true.
 */
export const isSelectionExploded = (chart: ChartView) =>
  (getStyleDefaults(chart).selectionEffect ?? 'highlight') !== 'highlight';

export function getImageSource(
  chart: ChartView,
  seriesIndex: number,
  group: number,
  item: number | undefined,
  kind: ImageKind,
): string | undefined {
  const { nested, item: itemOptions, series } = levelsOf(chart, seriesIndex, group, item);
  // The style defaults have no part in this: without an image on the nested item, item or series,
  // the result is undefined.
  return nested?.[kind] ?? itemOptions?.[kind] ?? series?.[kind];
}

/** Returns how much of the space between neighboring shapes is used as a gap, from 0 to 1. */
export function getDataItemGaps(chart: ChartView): number {
  const { sliceGaps, dataItemGaps = 'auto', threeDEffect } = getStyleDefaults(chart);
  if (sliceGaps !== undefined) return sliceGaps;
  // Automatic gaps are 50%, or 0% with the 3D effect, where slices touch.
  const gaps = dataItemGaps === 'auto' ? (threeDEffect === 'on' ? '0%' : '50%') : dataItemGaps;
  // Only percentages are understood: '50%' becomes 0.5, while a number or a string without a
  // percent sign results in no gap.
  return typeof gaps === 'string' && gaps.includes('%') ? Number.parseFloat(gaps) / 100 : 0;
}
