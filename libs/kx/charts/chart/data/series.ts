import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { Id } from '../../../plx/component/contract.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { hasLowHighSeries, hasNegativeValues } from '../cacheKeys.ts';
import type { SeriesType } from '../chartOptions.ts';
import { isBLAC, isPolar, isStock } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import {
  getGroupCount,
  getHighVal,
  getItemRecord,
  getLowVal,
  getNestedRecord,
  getSeries,
  getSeriesCount,
  getSeriesIndices,
  getSeriesItem,
  getVal,
  isNested,
  someGroup,
} from './items.ts';

const seriesTypes = new CacheKey<Map<number, SeriesType>>();
const rangeSeries = new CacheKey<Map<number, boolean>>();
const negativeSeries = new CacheKey<Map<number, boolean>>();
/** Index of each series in the lists of default colors, patterns and shapes. */
const styleIndexes = new CacheKey<KeyMap<Id, number>>();

/** Types of the series in a combination chart, in turn. */
const comboTypes: readonly SeriesType[] = ['bar', 'line', 'area'];

/** Returns the index of the series in the lists of default colors, patterns and shapes. */
export function getSeriesStyleIdx(chart: ChartView, series: number): number {
  const cache = chart.getOptionsCache();
  let indexes = cache.getFromCache(styleIndexes);
  if (!indexes) {
    indexes = new KeyMap(chart.SeriesStyleArray.map((id, index) => [id, index]));
    cache.putToCache(styleIndexes, indexes);
  }
  return indexes.get(getSeries(chart, series)) ?? series;
}

/** Returns "auto" for charts whose series have no type. */
export function getSeriesType(chart: ChartView, series: number): SeriesType {
  if (!isBLAC(chart)) return 'auto';
  const cache = chart.getOptionsCache();
  const cachedType = cache.getFromCachedMap(seriesTypes, series);
  if (cachedType) return cachedType;
  const requestedType = getSeriesItem(chart, series)?.type;
  const type =
    !requestedType || requestedType === 'auto' || (requestedType === 'candlestick' && !isStock(chart))
      ? getDefaultType(chart, series)
      : requestedType;
  cache.putToCachedMap(seriesTypes, series, type);
  return type;
}

function getDefaultType(chart: ChartView, series: number): SeriesType {
  const { type } = chart.getOptions();
  if (type === 'stock') return 'candlestick';
  if (type === 'combo') return comboTypes[getSeriesStyleIdx(chart, series) % comboTypes.length] ?? 'bar';
  return type === 'bar' || type === 'line' || type === 'area' || type === 'lineWithArea' || type === 'boxPlot'
    ? type
    : 'auto';
}

const hasSeriesOf = (type: SeriesType) => (chart: ChartView) =>
  getSeriesIndices(chart).some((series) => getSeriesType(chart, series) === type);

export const hasBarSeries = hasSeriesOf('bar');
export const hasLineSeries = hasSeriesOf('line');
export const hasAreaSeries = hasSeriesOf('area');
export const hasLineWithAreaSeries = hasSeriesOf('lineWithArea');
export const hasCandlestickSeries = hasSeriesOf('candlestick');
export const hasBoxPlotSeries = hasSeriesOf('boxPlot');

/** Whether the items of the series range from a low to a high value. */
export function isRangeSeries(chart: ChartView, series: number): boolean {
  const cache = chart.getOptionsCache();
  if (!cache.getFromCache(hasLowHighSeries)) return false;
  const cachedResult = cache.getFromCachedMap(rangeSeries, series);
  if (cachedResult !== undefined) return cachedResult;
  const isRange =
    ['bar', 'area'].includes(getSeriesType(chart, series)) &&
    someGroup(chart, (group) => (getLowVal(chart, series, group) ?? getHighVal(chart, series, group)) !== undefined);
  cache.putToCachedMap(rangeSeries, series, isRange);
  return isRange;
}

/** True if the series uses the second value axis. */
export const isAssignedToY2 = (chart: ChartView, series: number) =>
  isBLAC(chart) && !isPolar(chart) && getSeriesItem(chart, series)?.assignedToY2 === 'on';
export const hasY2Data = (chart: ChartView) => getSeriesIndices(chart).some((series) => isAssignedToY2(chart, series));
export const hasY2DataOnly = (chart: ChartView) =>
  getSeriesCount(chart) > 0 && getSeriesIndices(chart).every((series) => isAssignedToY2(chart, series));

/** True if the series of the second value axis have their own part of the plot area. */
export const isSplitDualY = (chart: ChartView) =>
  chart.getOptions().splitDualY === 'on' && hasY2Data(chart) && !hasY2DataOnly(chart);

/** Whether a series has negative values, but no positive ones. Such lines and areas stack downwards. */
export function isSeriesNegative(chart: ChartView, series: number): boolean {
  const cache = chart.getOptionsCache();
  if (!cache.getFromCache(hasNegativeValues)) return false;
  const cachedResult = cache.getFromCachedMap(negativeSeries, series);
  if (cachedResult !== undefined) return cachedResult;
  const values = [...Array(getGroupCount(chart)).keys()].map((group) => getVal(chart, series, group) ?? 0);
  const isNegative = values.some((value) => value < 0) && values.every((value) => value <= 0);
  cache.putToCachedMap(negativeSeries, series, isNegative);
  return isNegative;
}

export const getHiddenCategories = (chart: ChartView): readonly string[] => chart.getOptions().hiddenCategories ?? [];
export const getHighlightedCategories = (chart: ChartView): readonly string[] =>
  chart.getOptions().highlightedCategories ?? [];

/**
 * Returns the categories by which the legend hides and highlights. A series without categories has its ID as the only
 * one.
 */
export function getCategories(chart: ChartView, series: number, group = -1, item?: number): readonly string[] {
  const itemCategories =
    getNestedRecord(chart, series, group, item)?.categories ?? getItemRecord(chart, series, group)?.categories;
  return itemCategories ?? getSeriesItem(chart, series)?.categories ?? [String(getSeries(chart, series))];
}

/** Called many times for each item, so it looks up categories only if any are hidden. */
function isHidden(chart: ChartView, series: number, group?: number, item?: number): boolean {
  const hidden = getHiddenCategories(chart);
  return hidden.length > 0 && getCategories(chart, series, group, item).some((category) => hidden.includes(category));
}

export function isSeriesRendered(chart: ChartView, series: number): boolean {
  const options = getSeriesItem(chart, series);
  return options !== undefined && options.visibility !== 'hidden' && !isHidden(chart, series);
}

export function isDataItemRendered(chart: ChartView, series: number, group: number, item?: number): boolean {
  const { type } = chart.getOptions();
  const groupIndex = type === 'pie' || type === 'funnel' || type === 'pyramid' ? 0 : group;
  if (!isSeriesRendered(chart, series) || isHidden(chart, series, groupIndex)) return false;
  return !(isNested(item) && isHidden(chart, series, groupIndex, item));
}

export function isStockValRising(chart: ChartView, series: number, group: number): boolean {
  const { open, close } = getItemRecord(chart, series, group) ?? {};
  return (open ?? 0) <= (close ?? 0);
}

/** Box plots and candlesticks take the place of a bar. */
export const isDrawnAsBar = (type: SeriesType) => type === 'bar' || type === 'candlestick' || type === 'boxPlot';

const allowsItemDrilling = (chart: ChartView) => chart.getOptions().drilling === 'on';

export function isDataItemDrillable(chart: ChartView, series: number, group: number, item?: number): boolean {
  const itemDrilling =
    getNestedRecord(chart, series, group, item)?.drilling ?? getItemRecord(chart, series, group)?.drilling;
  if (itemDrilling === 'on' || itemDrilling === 'off') return itemDrilling === 'on';
  const seriesDrilling = getSeriesItem(chart, series)?.drilling;
  return seriesDrilling === 'on' || (seriesDrilling !== 'off' && allowsItemDrilling(chart));
}

export function isSeriesDrillable(chart: ChartView, series: number): boolean {
  const seriesDrilling = getSeriesItem(chart, series)?.drilling;
  if (seriesDrilling === 'on' || seriesDrilling === 'off') return seriesDrilling === 'on';
  return allowsItemDrilling(chart) || chart.getOptions().drilling === 'seriesOnly';
}

/** Whether the combined slice of a pie's small series can be drilled. */
export const isMultiSeriesDrillEnabled = (chart: ChartView) =>
  chart.getOptions().multiSeriesDrilling === 'on' || allowsItemDrilling(chart);
