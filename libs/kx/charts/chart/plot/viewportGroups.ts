import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getXVal, isMixedFrequency } from '../data/items.ts';

const visibleGroups = new CacheKey<readonly number[]>();

/** The groups on show, and one more on each side, so that lines lead out of the picture and bars are cut by its edge. */
export function getViewportGroups(chart: ChartView): readonly number[] {
  const cache = chart.getCache();
  const known = cache.getFromCache(visibleGroups);
  if (known) return known;
  const found = findGroups(chart);
  cache.putToCache(visibleGroups, found);
  return found;
}

function findGroups(chart: ChartView): readonly number[] {
  const all = [...Array(getGroupCount(chart)).keys()];
  const axis = chart.xAxis;
  // Where each series has points in time of its own, a group is no place on the axis.
  if (!axis || axis.isFullViewport() || isMixedFrequency(chart)) return all;
  const [min, max] = [axis.getViewportMin(), axis.getViewportMax()];
  const places = all.map((group) => getXVal(chart, 0, group) ?? group);
  const first = places.findIndex((x) => x >= min);
  const last = places.findLastIndex((x) => x <= max);
  return all.slice(Math.max(0, (first < 0 ? all.length : first) - 1), last + 2);
}
