import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesIndices, getVal } from './items.ts';
import { isSeriesRendered } from './series.ts';

interface PieSeries {
  readonly rendered: readonly number[];
  /** So small that they share one slice. */
  readonly other: readonly number[];
}

const known = new CacheKey<PieSeries>();

/** The series that hides with the legend's entry for small slices. */
export const OTHER_ID = '_plxOther';

const shareOf = (chart: ChartView, series: number) => getVal(chart, series, 0) ?? 0;
const sumOf = (values: readonly number[]) => values.filter((value) => value > 0).reduce((sum, value) => sum + value, 0);

/** What a whole pie stands for, hidden slices included. */
export const getTotalVal = (chart: ChartView) => sumOf(getSeriesIndices(chart).map((series) => shareOf(chart, series)));

export function _getSeriesIndicesArrays(chart: ChartView): PieSeries {
  const cache = chart.getOptionsCache();
  const cached = cache.getFromCache(known);
  if (cached) return cached;
  const { otherThreshold = 0, sorting } = chart.getOptions();
  const threshold = otherThreshold * getTotalVal(chart);
  const isSmall = (series: number) => threshold > 0 && shareOf(chart, series) < threshold;
  const all = getSeriesIndices(chart);
  const rendered = all.filter((series) => !isSmall(series));
  if (sorting === 'ascending') rendered.sort((a, b) => shareOf(chart, a) - shareOf(chart, b));
  if (sorting === 'on' || sorting === 'descending') rendered.sort((a, b) => shareOf(chart, b) - shareOf(chart, a));
  const result = { rendered, other: all.filter(isSmall) };
  cache.putToCache(known, result);
  return result;
}

export const getRenderedSeriesIndices = (chart: ChartView) => _getSeriesIndicesArrays(chart).rendered;
export const hasOtherSeries = (chart: ChartView) => _getSeriesIndicesArrays(chart).other.length > 0;

/** Of the small series that are not hidden. */
export const getOtherVal = (chart: ChartView) =>
  sumOf(
    _getSeriesIndicesArrays(chart)
      .other.filter((series) => isSeriesRendered(chart, series))
      .map((series) => shareOf(chart, series)),
  );
