import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getXVal, isMixedFrequency } from '../data/items.ts';
import { hasGroupAxis } from '../layout/axisUtils.ts';

const visibleGroups = new CacheKey<readonly number[]>();

/** Returns the visible groups and one more on each side, so that lines and bars continue to the edge. */
export function getViewportGroups(chart: ChartView): readonly number[] {
  const cache = chart.getCache();
  const cachedGroups = cache.getFromCache(visibleGroups);
  if (cachedGroups) return cachedGroups;
  const groups = findGroups(chart);
  cache.putToCache(visibleGroups, groups);
  return groups;
}

function findGroups(chart: ChartView): readonly number[] {
  const count = getGroupCount(chart);
  const listGroups = (first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, index) => first + index);
  const axis = chart.xAxis;
  // If each series has its own points in time, a group has no position on the axis.
  if (!axis || axis.isFullViewport() || isMixedFrequency(chart)) return listGroups(0, count - 1);
  const [min, max] = [axis.getViewportMin(), axis.getViewportMax()];
  const getPosition = (group: number) => getXVal(chart, 0, group) ?? group;
  let [first, last] = hasGroupAxis(chart) ? [Math.ceil(min), Math.floor(max)] : [0, count - 1];
  while (first < count && getPosition(first) < min) first++;
  while (last >= 0 && getPosition(last) > max) last--;
  return listGroups(Math.max(0, first - 1), Math.min(count - 1, last + 1));
}
