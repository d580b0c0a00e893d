import { equals } from '../../../kernel/keyUtils.ts';
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { ChartView } from '../contract.ts';
import { ChartDataItem } from './chartDataItem.ts';
import { getDataItemId, getGroup, getSeries, getSeriesIndices, getSeriesItem, getVal } from './items.ts';
import type { SelectedItem } from './selection.ts';
import { isSeriesRendered } from './series.ts';

interface PieSeries {
  readonly rendered: readonly number[];
  /** Series that are so small that they share one slice. */
  readonly other: readonly number[];
}

const pieSeriesKey = new CacheKey<PieSeries>();

/** ID of the slice that combines small series, and of its legend entry. */
export const OTHER_ID = '_plxOther';

const getSliceValue = (chart: ChartView, series: number) => getVal(chart, series, 0) ?? 0;
const sumOf = (values: readonly number[]) => values.filter((value) => value > 0).reduce((sum, value) => sum + value, 0);

/** Returns the sum of all slices, including hidden ones. */
export const getTotalVal = (chart: ChartView) =>
  sumOf(getSeriesIndices(chart).map((series) => getSliceValue(chart, series)));

export function _getSeriesIndicesArrays(chart: ChartView): PieSeries {
  const cache = chart.getOptionsCache();
  const cached = cache.getFromCache(pieSeriesKey);
  if (cached) return cached;
  const { otherThreshold = 0, sorting } = chart.getOptions();
  const threshold = otherThreshold * getTotalVal(chart);
  const isSmall = (series: number) => threshold > 0 && getSliceValue(chart, series) < threshold;
  const all = getSeriesIndices(chart);
  const rendered = all.filter((series) => !isSmall(series));
  if (sorting === 'ascending') rendered.sort((a, b) => getSliceValue(chart, a) - getSliceValue(chart, b));
  if (sorting === 'on' || sorting === 'descending')
    rendered.sort((a, b) => getSliceValue(chart, b) - getSliceValue(chart, a));
  const result = { rendered, other: all.filter(isSmall) };
  cache.putToCache(pieSeriesKey, result);
  return result;
}

export const getRenderedSeriesIndices = (chart: ChartView) => _getSeriesIndicesArrays(chart).rendered;
export const hasOtherSeries = (chart: ChartView) => _getSeriesIndicesArrays(chart).other.length > 0;

/** Returns the sum of the small series that aren't hidden. */
export const getOtherVal = (chart: ChartView) =>
  sumOf(
    _getSeriesIndicesArrays(chart)
      .other.filter((series) => isSeriesRendered(chart, series))
      .map((series) => getSliceValue(chart, series)),
  );

export const getSliceId = (chart: ChartView, series: number) =>
  new ChartDataItem(getDataItemId(chart, series, 0), getSeries(chart, series), getGroup(chart, 0));

/** Returns the ID of the slice that combines small series. */
export const getOtherSliceId = (chart: ChartView) => new ChartDataItem(undefined, OTHER_ID, getGroup(chart, 0));

/** Returns the IDs of the small series, including hidden ones. */
export const getOtherSliceIds = (chart: ChartView): readonly ChartDataItem[] =>
  _getSeriesIndicesArrays(chart).other.map((series) => getSliceId(chart, series));

/** Whether an entry of a selection refers to this slice. */
export function matchesSlice(entry: SelectedItem, { id, series, group }: ChartDataItem): boolean {
  if (id !== undefined && id !== null && equals(entry.id, id)) return true;
  return equals(entry.series, series) && equals(entry.group, group);
}

/** The combined slice is selected if all of its series are. */
export const isOtherSliceSelected = (chart: ChartView, selection: readonly SelectedItem[]) =>
  hasOtherSeries(chart) && getOtherSliceIds(chart).every((id) => selection.some((entry) => matchesSlice(entry, id)));

/** Returns how far a slice is initially moved out, from 0 to 1 (as far as possible). */
export const getSliceExplode = (chart: ChartView, series: number) => getSeriesItem(chart, series)?.pieSliceExplode ?? 0;
