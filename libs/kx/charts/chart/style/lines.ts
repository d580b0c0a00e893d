/*
 * Resolves how the lines and areas of a series look: line type, width and style, and the CSS class
 * or style. Line type, width and style come from the series first, then from the chart's style
 * defaults, then from a fixed value, while the CSS comes from the series alone. The resolved line
 * type also feeds the two checks at the end, which tell whether a chart has stepped or segmented
 * lines of a certain kind.
 */
import type { LineType } from '../chartOptions.ts';
import { isPolar, isScatterBubble } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesIndices, getSeriesItem } from '../data/items.ts';
import { getSeriesType } from '../data/series.ts';
import { asStyle, getStyleDefaults, unlessAuto } from './levels.ts';

const centeredTypes: readonly LineType[] = ['centeredStepped', 'centeredSegmented'];
const uncenteredTypes: readonly LineType[] = ['stepped', 'segmented'];

/** Returns "none" for series that only have markers. */
export function getLineType(chart: ChartView, series = -1): LineType {
  // "auto" and null count as open at both levels: a series with "auto" under defaults with
  // "stepped" gets "stepped".
  const type =
    unlessAuto(getSeriesItem(chart, series)?.lineType) ??
    unlessAuto(getStyleDefaults(chart).lineType) ??
    (isScatterBubble(chart) ? 'none' : 'straight');
  // A polar chart gets the uncentered variant of a centered type, so `hasCenteredSeries` is false
  // for it.
  if (!isPolar(chart)) return type;
  if (type === 'centeredStepped') return 'stepped';
  return type === 'centeredSegmented' ? 'segmented' : type;
}

/**
 * A width of 0 is kept, because `??` only skips null and undefined.
 */
export const getLineWidth = (chart: ChartView, series = -1) =>
  getSeriesItem(chart, series)?.lineWidth ?? getStyleDefaults(chart).lineWidth ?? 2.5;
export const getLineStyle = (chart: ChartView, series = -1) =>
  getSeriesItem(chart, series)?.lineStyle ?? getStyleDefaults(chart).lineStyle ?? 'solid';

export function getClassName(chart: ChartView, series: number): string | undefined {
  const options = getSeriesItem(chart, series);
  // An empty class name falls through to the second option here, unlike in `getStyle`, where only
  // null and undefined do.
  return options?.className || options?.svgClassName;
}

export function getStyle(chart: ChartView, series: number) {
  const options = getSeriesItem(chart, series);
  return asStyle(options?.style ?? options?.svgStyle);
}

export function getAreaClassName(chart: ChartView, series: number): string | undefined {
  const options = getSeriesItem(chart, series);
  return options?.areaClassName || options?.areaSvgClassName;
}

export function getAreaStyle(chart: ChartView, series: number) {
  const options = getSeriesItem(chart, series);
  return asStyle(options?.areaStyle ?? options?.areaSvgStyle);
}

/**
 * The check of the series type comes first, so the line type of a bar series doesn't count.
 */
const hasLinesOf = (types: readonly LineType[]) => (chart: ChartView) =>
  getSeriesIndices(chart).some(
    (series) =>
      ['line', 'area', 'lineWithArea'].includes(getSeriesType(chart, series)) &&
      types.includes(getLineType(chart, series)),
  );

/** Whether any lines have steps centered on their groups. */
export const hasCenteredSeries = hasLinesOf(centeredTypes);
/** Whether any lines have steps that start at their groups, and so need space after the last one. */
export const hasUncenteredSeries = hasLinesOf(uncenteredTypes);
