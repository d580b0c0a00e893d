/*
 * Works out how the series of a chart pile up: which ones share a stack, at which value each item
 * ends, how wide the bars of a category are, and which bars lie at the outer ends. Stack category
 * and value axis separate one stack from another, and positive and negative values grow apart from
 * the same base. Sums, category lists and outermost bars are computed on first request and then
 * read from the chart's cache, while bar widths are computed anew on each call.
 */
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { Map2D } from '../../../plx/util/map2d.ts';
import { hasNegativeValues } from '../cacheKeys.ts';
import type { SeriesType } from '../chartOptions.ts';
import { isBLAC, isBoxPlot, isStock } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getSeriesIndices, getSeriesItem, getVal, getZVal } from './items.ts';
import {
  getSeriesType,
  isAssignedToY2,
  isDataItemRendered,
  isDrawnAsBar,
  isSeriesNegative,
  isSeriesRendered,
} from './series.ts';

interface StackCategories {
  readonly y: readonly string[];
  readonly y2: readonly string[];
}

type Totals = CacheKey<Map2D<number, number, number>>;

/**
 * Kept apart from the sums with hidden items, because a cached sum is also the starting point for
 * later series of the stack. A mixed-up entry would spread to all of them.
 */
const totals: Totals = new CacheKey();
const totalsWithHidden: Totals = new CacheKey();
const categories = new CacheKey<Map<string, StackCategories>>();
const outermostKey = new CacheKey<Map<string, boolean>>();

export const isStacked = (chart: ChartView) =>
  chart.getOptions().stack === 'on' && isBLAC(chart) && !isStock(chart) && !isBoxPlot(chart);

/** Series of the same category are stacked. If the chart doesn't stack, each series has its own category. */
export function getStackCategory(chart: ChartView, series: number): string {
  // Series without a `stackCategory` share one common stack. In a chart that doesn't stack, series
  // 2 gets "#2", so no two series meet.
  return isStacked(chart) ? (getSeriesItem(chart, series)?.stackCategory ?? '') : `#${series}`;
}

/**
 * Returns the value at which an item ends in its stack. Bars stack upwards or downwards one by one, lines and areas as
 * whole series.
 */
export function getCumulativeVal(
  chart: ChartView,
  series: number,
  group: number,
  withHidden = false,
): number | undefined {
  const value = getVal(chart, series, group);
  if (!isStacked(chart)) return value;
  const cache = chart.getCache();
  const key = withHidden ? totalsWithHidden : totals;
  const cachedTotal = cache.getFromCachedMap2D(key, series, group);
  if (cachedTotal !== undefined) return cachedTotal;

  const type = getSeriesType(chart, series);
  // A bar is judged by its own value in this group, with zero or a missing value counting as
  // positive. Other types are judged by the whole series, so that a line stays on one side in all
  // groups.
  const isNegative = (other: number) =>
    type === 'bar' ? (getVal(chart, other, group) ?? 0) < 0 : isSeriesNegative(chart, other);
  const isInSameStack = (other: number) =>
    (withHidden || isDataItemRendered(chart, other, group)) &&
    getSeriesType(chart, other) === type &&
    isAssignedToY2(chart, other) === isAssignedToY2(chart, series) &&
    getStackCategory(chart, other) === getStackCategory(chart, series) &&
    isNegative(other) === isNegative(series);

  let sum = 0;
  // Walks down from the series itself to the first one. With bars of 3, -2 and 4 in one stack,
  // series 2 takes 4, skips -2 and adds 3, which gives 7.
  for (let other = series; other >= 0; other--) {
    if (!isInSameStack(other)) continue;
    const cachedSum = cache.getFromCachedMap2D(key, other, group);
    sum += cachedSum ?? getVal(chart, other, group) ?? 0;
    // The cached sum already contains everything further down, so going on would count those
    // values twice.
    if (cachedSum !== undefined) break;
  }
  cache.putToCachedMap2D(key, series, group, sum);
  return sum;
}

/** Returns the stack categories of each value axis, in order of first appearance. */
export function getStackCategories(chart: ChartView, type?: SeriesType, withHidden = false): StackCategories {
  // The flag is part of the key since hidden series can add categories, as in "bar/true" and
  // "bar/false".
  const key = `${type ?? ''}/${withHidden}`;
  const cache = chart.getCache();
  const cachedCategories = cache.getFromCachedMap(categories, key);
  if (cachedCategories) return cachedCategories;
  const categoriesByAxis = { y: new Set<string>(), y2: new Set<string>() };
  for (const series of getSeriesIndices(chart)) {
    if (!withHidden && !isSeriesRendered(chart, series)) continue;
    const seriesType = getSeriesType(chart, series);
    // Candlesticks and box plots are found by asking for "bar". Asking for "candlestick" itself
    // finds nothing.
    if (type && (isDrawnAsBar(seriesType) ? 'bar' : seriesType) !== type) continue;
    categoriesByAxis[isAssignedToY2(chart, series) ? 'y2' : 'y'].add(getStackCategory(chart, series));
  }
  const result = { y: [...categoriesByAxis.y], y2: [...categoriesByAxis.y2] };
  cache.putToCachedMap(categories, key, result);
  return result;
}

/** Returns the relative width of a category's bars in a group, which is that of the widest bar. */
export function getBarCategoryZ(chart: ChartView, category: string, group: number, isY2: boolean): number {
  const members = getSeriesIndices(chart).filter(
    (series) =>
      isDrawnAsBar(getSeriesType(chart, series)) &&
      isSeriesRendered(chart, series) &&
      isAssignedToY2(chart, series) === isY2 &&
      getStackCategory(chart, series) === category,
  );
  // An item without a z value counts as 1, so widths of 2 and none give 2. The leading 0 is the
  // result for a category without visible bars, where the maximum would otherwise be -Infinity.
  return Math.max(0, ...members.map((series) => getZVal(chart, series, group) ?? 1));
}

/** Finds the bars at the outer ends of their stacks. */
function computeOutermostBars(chart: ChartView): Map<string, boolean> {
  // This flag must be in the options cache by now. Without it, no negative bar is reported as an
  // outer end.
  const hasNegative = chart.getOptionsCache().getFromCache(hasNegativeValues) ?? false;
  const stacks = new Map<string, number[]>();
  for (const series of getSeriesIndices(chart)) {
    if (getSeriesType(chart, series) !== 'bar' || !isSeriesRendered(chart, series)) continue;
    const stack = `${getStackCategory(chart, series)}/${isAssignedToY2(chart, series)}`;
    // Puts later series first, because they lie further out. The loop below relies on that order
    // to meet the outermost bar before the inner ones.
    stacks.set(stack, [series, ...(stacks.get(stack) ?? [])]);
  }
  const isOutermostByItem = new Map<string, boolean>();
  for (const members of stacks.values()) {
    for (let group = 0; group < getGroupCount(chart); group++) {
      // Without negative values, that side counts as found from the start, so the search can stop
      // at the first positive bar. For values of 5, -2 and 3, series 2 and 1 become ends, and
      // series 0 is never visited.
      let [isPositiveFound, isNegativeFound] = [false, !hasNegative];
      for (const series of members) {
        if (isPositiveFound && isNegativeFound) break;
        if (!isDataItemRendered(chart, series, group)) continue;
        const value = getVal(chart, series, group);
        const isEnd = value !== undefined && (value < 0 ? !isNegativeFound : !isPositiveFound);
        if (isEnd && value < 0) isNegativeFound = true;
        else if (isEnd) isPositiveFound = true;
        isOutermostByItem.set(`${series}/${group}`, isEnd);
      }
    }
  }
  return isOutermostByItem;
}

export function isOutermostBar(chart: ChartView, series: number, group: number): boolean {
  const cache = chart.getCache();
  let isOutermostByItem = cache.getFromCache(outermostKey);
  if (!isOutermostByItem) {
    isOutermostByItem = computeOutermostBars(chart);
    cache.putToCache(outermostKey, isOutermostByItem);
  }
  // Bars that the search didn't reach have no entry, which means that they aren't outermost.
  return isOutermostByItem.get(`${series}/${group}`) ?? false;
}
