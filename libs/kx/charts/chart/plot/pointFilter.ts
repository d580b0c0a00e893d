import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { dataFiltered, filteredItems } from '../cacheKeys.ts';
import { isHorizontal, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount } from '../data/items.ts';
import { getSeriesType, isRangeSeries } from '../data/series.ts';
import { getCumulativeVal } from '../data/stacks.ts';

/**
 * A dense series is divided into buckets of neighboring points. Only the highest and the lowest point of each bucket
 * are drawn. `bucketWidth` is in pixels. If buckets would have fewer than `minBucketSize` points, the whole series is
 * drawn.
 */
const barLimits = { bucketWidth: 0.5, minBucketSize: 2 };
const lineLimits = { bucketWidth: 2, minBucketSize: 3 };

/** Returns the number of points in each bucket, or 1 for a series that is drawn completely. */
export function getBucketSize(count: number, length: number, zoom: number, areBars: boolean): number {
  const { bucketWidth, minBucketSize } = areBars ? barLimits : lineLimits;
  const size = zoom > 0 && length > 0 ? Math.round((bucketWidth * count) / zoom / length) : 1;
  return size < minBucketSize ? 1 : size;
}

/**
 * Returns the indices of values that can be left out. Only the highest and the lowest value of each bucket are kept.
 */
export function findHiddenPoints(
  values: readonly (number | undefined)[],
  bucketSize: number,
  areBars: boolean,
): readonly number[] {
  const hidden: number[] = [];
  for (let start = 0; start < values.length; start += bucketSize) {
    const end = Math.min(values.length, start + bucketSize);
    let [highest, lowest] = [-1, -1];
    let [max, min] = areBars ? [0, 0] : [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY];
    for (let index = start; index < end; index++) {
      const value = values[index];
      if (value === undefined) continue;
      if (value > max) [max, highest] = [value, index];
      if (value < min) [min, lowest] = [value, index];
    }
    for (let index = start; index < end; index++) {
      if (values[index] !== undefined && index !== highest && index !== lowest) hidden.push(index);
    }
  }
  return hidden;
}

/** Marks the items of a dense series that need not be drawn. */
export function filterPoints(chart: ChartView, series: number, space: Rectangle): void {
  const axis = chart.xAxis;
  if (!axis || isPolar(chart) || isRangeSeries(chart, series)) return;
  const cache = chart.getOptionsCache();
  const count = getGroupCount(chart);
  const areBars = getSeriesType(chart, series) === 'bar';
  const viewport = axis.getLinearViewportMax() - axis.getLinearViewportMin();
  const zoom = viewport > 0 ? (axis.getLinearGlobalMax() - axis.getLinearGlobalMin()) / viewport : 0;
  const bucketSize = getBucketSize(count, isHorizontal(chart) ? space.h : space.w, zoom, areBars);
  if (bucketSize === 1) {
    cache.putToCachedMap(filteredItems, series, []);
    return;
  }
  const values = Array.from({ length: count }, (_, group) => getCumulativeVal(chart, series, group));
  const isFiltered = Array<boolean>(count).fill(false);
  const hidden = findHiddenPoints(values, bucketSize, areBars);
  for (const group of hidden) isFiltered[group] = true;
  cache.putToCachedMap(filteredItems, series, isFiltered);
  if (hidden.length > 0) chart.getCache().putToCache(dataFiltered, true);
}
