import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import { xAxisBubbleRatio, yAxisBubbleRatio } from '../cacheKeys.ts';
import { isBLAC, isBubble, isOverview, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import {
  getDataItem,
  getGroupCount,
  getHighVal,
  getItemRecord,
  getLowVal,
  getSeriesIndices,
  getVal,
  getXVal,
  toNumber,
} from '../data/items.ts';
import { getSeriesType, isAssignedToY2, isDataItemRendered, isRangeSeries, isSeriesRendered } from '../data/series.ts';
import { getCumulativeVal } from '../data/stacks.ts';
import { getHideAndShowBehavior, isScrollable } from '../interactionOptions.ts';
import { getAxisValueRange } from '../plot/bubbles.ts';
import { getMarkerSize } from '../style/markers.ts';
import { type AxisType, getAxisOptions, hasGroupAxis } from './axisUtils.ts';
import { getRequestedViewport, type Viewport } from './xAxisViewport.ts';

export interface Range {
  readonly min: number;
  readonly max: number;
}

/** Expands to include each added value. */
class GrowingRange implements Range {
  min = Number.POSITIVE_INFINITY;
  max = Number.NEGATIVE_INFINITY;

  add(value: number | undefined): void {
    if (value === undefined || !Number.isFinite(value)) return;
    if (value < this.min) this.min = value;
    if (value > this.max) this.max = value;
  }

  get isEmpty(): boolean {
    return this.min > this.max;
  }
}

const ranges = new CacheKey<Map<AxisType, Range>>();

/** Adds all values that a box plot, a candlestick or a range item spans along its value axis. */
function addExtremes(chart: ChartView, range: GrowingRange, series: number, group: number): void {
  range.add(getLowVal(chart, series, group));
  range.add(getHighVal(chart, series, group));
  const { open, close, q1, q2, q3 } = getItemRecord(chart, series, group) ?? {};
  for (const value of [open, close, q1, q2, q3]) range.add(toNumber(value));
}

function addNestedValues(chart: ChartView, range: GrowingRange, series: number, group: number): void {
  const count = getItemRecord(chart, series, group)?.items?.length ?? 0;
  for (let item = 0; item < count; item++) range.add(getVal(chart, series, group, item));
}

/**
 * Returns the value at which a line or area crosses the edge of the visible range. The axis must show this value, but
 * not the next point outside.
 */
function valueAtEdge(edge: number, inside: readonly [number, number], outside: readonly [number, number]): number {
  const share = (edge - outside[0]) / (inside[0] - outside[0]);
  return outside[1] + share * (inside[1] - outside[1]);
}

/**
 * Returns the visible groups and the next one on each side. The others are skipped, because thousands of groups may
 * scroll by.
 */
function getGroupsAround(chart: ChartView, from: number, to: number): readonly [first: number, last: number] {
  const last = getGroupCount(chart) - 1;
  return hasGroupAxis(chart) ? [Math.max(0, Math.floor(from)), Math.min(last, Math.ceil(to))] : [0, last];
}

function addSeriesValues(
  chart: ChartView,
  range: GrowingRange,
  series: number,
  { min, max }: Viewport,
  withHidden: boolean,
): void {
  const type = getSeriesType(chart, series);
  const isContinuous = type === 'line' || type === 'area' || type === 'lineWithArea';
  const hasExtremes = type === 'candlestick' || type === 'boxPlot' || isRangeSeries(chart, series);
  // Half of a group's bars can extend into the range, even if the middle of the group is outside.
  const barReach = isContinuous || !hasGroupAxis(chart) ? 0 : 0.5;
  const [from, to] = [(min ?? Number.NEGATIVE_INFINITY) - barReach, (max ?? Number.POSITIVE_INFINITY) + barReach];
  let previous: readonly [x: number, value: number] | undefined;
  const [first, last] = getGroupsAround(chart, from, to);
  for (let group = first; group <= last; group++) {
    if (!withHidden && !isDataItemRendered(chart, series, group)) continue;
    const x = getXVal(chart, series, group) ?? group;
    const isInside = x >= from && x <= to;
    const value =
      getVal(chart, series, group) === undefined ? undefined : getCumulativeVal(chart, series, group, withHidden);
    if (isInside) {
      if (hasExtremes) addExtremes(chart, range, series, group);
      else range.add(value);
      addNestedValues(chart, range, series, group);
    }
    if (!isContinuous) continue;
    const point = value === undefined ? undefined : ([x, value] as const);
    if (previous && point) {
      if (previous[0] < from && x > from) range.add(valueAtEdge(from, point, previous));
      if (previous[0] < to && x > to) range.add(valueAtEdge(to, previous, point));
    }
    previous = point;
  }
}

/** Includes reference objects, because they are useless outside the visible range. */
function addReferenceObjects(range: GrowingRange, { referenceObjects = [] }: AxisOptions): void {
  for (const { visibility, value, low, high, items = [] } of referenceObjects) {
    if (visibility === 'hidden') continue;
    for (const mark of [{ value, low, high }, ...items]) {
      range.add(toNumber(mark.value));
      range.add(toNumber(mark.low));
      range.add(toNumber(mark.high));
    }
  }
}

/** Adds the whole bubble. Its radius is in pixels, which `ratio` converts to axis values. */
function addBubble(
  range: GrowingRange,
  value: number | undefined,
  { radius, ratio, isLog }: { readonly radius: number; readonly ratio: number; readonly isLog: boolean },
): void {
  range.add(value);
  if (value === undefined || !ratio) return;
  range.add(isLog ? value * 10 ** (-radius * ratio) : value - radius * ratio);
  range.add(isLog ? value * 10 ** (radius * ratio) : value + radius * ratio);
}

/** Returns the axis values per pixel. */
const getBubbleRatio = (chart: ChartView, type: AxisType) =>
  chart.getCache().getFromCache(type === 'x' ? xAxisBubbleRatio : yAxisBubbleRatio) ?? 0;

function findRange(
  chart: ChartView,
  type: AxisType,
  withHidden: boolean,
  ratio = getBubbleRatio(chart, type),
): GrowingRange {
  const range = new GrowingRange();
  const hasBubbles = isBubble(chart);
  const isLog = getAxisOptions(chart, type).scale === 'log';
  const isLimitedToViewport = type !== 'x' && isBLAC(chart) && isScrollable(chart) && !isOverview(chart);
  const viewport = isLimitedToViewport ? getRequestedViewport(chart) : {};
  const count = getGroupCount(chart);
  for (const series of getSeriesIndices(chart)) {
    if (!withHidden && !isSeriesRendered(chart, series)) continue;
    if (type !== 'x' && isAssignedToY2(chart, series) !== (type === 'y2')) continue;
    if (type !== 'x' && !hasBubbles) {
      addSeriesValues(chart, range, series, viewport, withHidden);
      continue;
    }
    for (let group = 0; group < count; group++) {
      if (getDataItem(chart, series, group) === undefined) continue;
      if (!withHidden && !isDataItemRendered(chart, series, group)) continue;
      const value = type === 'x' ? getXVal(chart, series, group) : getVal(chart, series, group);
      if (hasBubbles) addBubble(range, value, { radius: getMarkerSize(chart, series, group) / 2, ratio, isLog });
      else range.add(value);
    }
  }
  if (!isPolar(chart) || type !== 'x') addReferenceObjects(range, getAxisOptions(chart, type));
  return range;
}

/**
 * Returns the range of the data that an axis must show. While a chart scrolls, its value axes follow the visible part.
 * Hidden series count if the axes don't rescale, or if no others are left.
 */
export function getMinMaxVal(chart: ChartView, type: AxisType): Range {
  const cache = chart.getCache();
  const cachedRange = cache.getFromCachedMap(ranges, type);
  if (cachedRange) return cachedRange;
  const withHidden = getHideAndShowBehavior(chart) === 'withoutRescale';
  let range = findRange(chart, type, withHidden);
  if (range.isEmpty && !withHidden) range = findRange(chart, type, true);
  // Room for bubbles enlarges the range of the axis. Then each pixel covers more of it, and the bubbles need even more
  // room.
  const ratio = getBubbleRatio(chart, type);
  if (ratio && isBubble(chart) && getAxisOptions(chart, type).scale !== 'log') {
    const growth = (range.max - range.min) / getAxisValueRange(chart, type === 'x' ? 'x' : 'y');
    if (growth > 1) range = findRange(chart, type, withHidden, ratio * growth);
  }
  const result = range.isEmpty ? { min: 0, max: 0 } : { min: range.min, max: range.max };
  cache.putToCachedMap(ranges, type, result);
  return result;
}
