/*
 * Computes how wide bars are and where they start within their group, in pixels. The group's width
 * comes from the x axis and the gap ratio; each stack category then gets a share of it according
 * to its z value, and the offsets add up those widths and center the result. Widths and offsets
 * are kept in the chart's cache, keyed by a reference group so that equal groups share one entry.
 * Unstacked series take the same path, with a category for the series supplied by the stack code.
 */
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import { hasConstantZValue } from '../cacheKeys.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getSeriesIndices, isMixedFrequency } from '../data/items.ts';
import {
  getSeriesType,
  hasBarSeries,
  hasBoxPlotSeries,
  hasCandlestickSeries,
  isAssignedToY2,
  isDrawnAsBar,
  isSeriesRendered,
  isSplitDualY,
} from '../data/series.ts';
import { getBarCategoryZ, getStackCategories, getStackCategory, isStacked } from '../data/stacks.ts';
import { getStyleDefaults, unlessAuto } from './levels.ts';

/**
 * Maps a category to its offset, separately for each y axis, because both axes may have a stack of
 * the same category.
 */
type Offsets = Readonly<Record<'y' | 'y2', ReadonlyMap<string, number>>>;

const widths = new CacheKey<Map<string, number>>();
const offsets = new CacheKey<Map<number, Offsets>>();

const GAP_BETWEEN_GROUPS = 0.4;

const hasBars = (chart: ChartView) => hasBarSeries(chart) || hasCandlestickSeries(chart) || hasBoxPlotSeries(chart);

/** Returns the gap between the bars of neighboring groups, as a share of a group's width. */
export function getBarGapRatio(chart: ChartView): number {
  return unlessAuto(getStyleDefaults(chart).barGapRatio) ?? (hasBars(chart) ? GAP_BETWEEN_GROUPS : 0);
}

/** Returns the width that a group has for its bars, in pixels. */
export function getGroupWidth(chart: ChartView): number {
  const axis = chart.xAxis;
  const extent = axis ? axis.getLinearViewportMax() - axis.getLinearViewportMin() : 0;
  // Without an axis or a visible extent there is nothing to divide by, so bars get no width.
  if (!axis || extent <= 0) return 0;
  const count = getGroupCount(chart);
  const wholeExtent = axis.getLinearGlobalMax() - axis.getLinearGlobalMin();
  // On a group axis, neighboring groups are one unit apart. Other axes use the average distance
  // over the whole range, not just the visible part: a global extent of 1000 with 10 groups gives
  // a step of 100. If 500 units are visible on 400 pixels, a gap ratio of 0.4 leaves 400 * 100 *
  // 0.6 / 500 = 48 pixels.
  const step = axis.isGroupAxis() ? 1 : wholeExtent / Math.max(1, count);
  return (axis.getLength() * step * (1 - getBarGapRatio(chart))) / extent;
}

export const getMaxBarWidth = (chart: ChartView) => getStyleDefaults(chart).maxBarWidth ?? Number.POSITIVE_INFINITY;
export const getBarSpacing = (chart: ChartView) => unlessAuto(getStyleDefaults(chart).barSpacing) ?? 'subpixel';

/** If all groups have the same bar sizes, those of the first group are cached for all. */
const getReferenceGroup = (chart: ChartView, group: number) =>
  chart.getOptionsCache().getFromCache(hasConstantZValue) ? 0 : group;

/** Returns the width of the bars in a stack. */
export function getBarStackWidth(chart: ChartView, category: string, group: number, isY2: boolean): number {
  const referenceGroup = getReferenceGroup(chart, group);
  const key = `${category}/${referenceGroup}/${isY2}`;
  const cache = chart.getCache();
  const cachedWidth = cache.getFromCachedMap(widths, key);
  if (cachedWidth !== undefined) return cachedWidth;
  // An average that is unset or 0 counts as 1, which avoids a division by zero. A category with z
  // 1 and an average of 3 gets a third of the group: 20 of 60 pixels.
  const share = getBarCategoryZ(chart, category, referenceGroup, isY2) / (chart.getOptions()._averageGroupZ || 1);
  const width = Math.min(share * getGroupWidth(chart), getMaxBarWidth(chart));
  cache.putToCachedMap(widths, key, width);
  return width;
}

export const getBarWidth = (chart: ChartView, series: number, group: number) =>
  getBarStackWidth(chart, getStackCategory(chart, series), group, isAssignedToY2(chart, series));

/** Returns where the bars of each category start: their distance from the middle of the group, in pixels. */
export function getBarCategoryOffsetMap(chart: ChartView, group: number): Offsets {
  const referenceGroup = getReferenceGroup(chart, group);
  const cache = chart.getCache();
  const cachedOffsets = cache.getFromCachedMap(offsets, referenceGroup);
  if (cachedOffsets) return cachedOffsets;
  const [isSplit, hasOwnTimes, stacked] = [isSplitDualY(chart), isMixedFrequency(chart), isStacked(chart)];
  const startOffsets = { y: new Map<string, number>(), y2: new Map<string, number>() };
  const total = { y: 0, y2: 0 };
  const addCategory = (axis: 'y' | 'y2', category: string, width: number) => {
    // With mixed frequency, bars don't share a position, so each one is centered on its own. The
    // totals then stay 0, and the shifts below change nothing.
    startOffsets[axis].set(category, hasOwnTimes ? -width / 2 : total[axis]);
    if (!hasOwnTimes) total[axis] += width;
  };
  if (stacked) {
    const { y, y2 } = getStackCategories(chart, 'bar');
    for (const category of y) addCategory('y', category, getBarStackWidth(chart, category, referenceGroup, false));
    // Stacks on y2 continue where those on y end, so this must run between the two loops.
    // Afterwards both totals hold the combined width, and both axes are shifted by the same
    // amount. With one 30 pixel stack on each axis, the total is 60 and the shift 30, so they
    // start at -30 and 0.
    if (!isSplit) total.y2 = total.y;
    for (const category of y2) addCategory('y2', category, getBarStackWidth(chart, category, referenceGroup, true));
    if (!isSplit) total.y = total.y2;
  } else {
    for (const series of getSeriesIndices(chart)) {
      // Skipped series add no width, so the remaining bars close up.
      if (!isDrawnAsBar(getSeriesType(chart, series)) || !isSeriesRendered(chart, series)) continue;
      addCategory(
        isAssignedToY2(chart, series) ? 'y2' : 'y',
        getStackCategory(chart, series),
        getBarWidth(chart, series, referenceGroup),
      );
    }
  }
  const centersAxesSeparately = isSplit || stacked;
  const shiftY = (centersAxesSeparately ? total.y : total.y + total.y2) / 2;
  // Unstacked y2 offsets were counted from 0, although their bars belong to the right of the y
  // bars. With two bars on y and one on y2, each 20 wide, the shift is 60 / 2 - 40 = -10, which
  // moves the y2 bar from 0 to 10. The y bars move by 30, to -30 and -10.
  const shiftY2 = centersAxesSeparately ? total.y2 / 2 : (total.y + total.y2) / 2 - total.y;
  const shift = (map: ReadonlyMap<string, number>, by: number) =>
    new Map([...map].map(([category, offset]) => [category, offset - by]));
  const result = { y: shift(startOffsets.y, shiftY), y2: shift(startOffsets.y2, shiftY2) };
  cache.putToCachedMap(offsets, referenceGroup, result);
  return result;
}
