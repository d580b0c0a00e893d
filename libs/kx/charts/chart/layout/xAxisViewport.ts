import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { Id } from '../../../plx/component/contract.ts';
import { isBLAC, isHorizontal, isOverview, isSpark } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getGroupIdx, getNumLevels, toTime } from '../data/items.ts';
import { isScrollable } from '../interactionOptions.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getAxisOptions, hasGroupAxis, hasWideGroups } from './axisUtils.ts';

/** Visible range of the x axis. An end is undefined if it's open. */
export interface Viewport {
  readonly min?: number | undefined;
  readonly max?: number | undefined;
}

const axisOffsetKey = new CacheKey<number>();

/** Returns how far the x axis extends beyond its first and last group, in groups. */
export function getAxisOffset(chart: ChartView): number {
  const cache = chart.getCache();
  let axisOffset = cache.getFromCache(axisOffsetKey);
  if (axisOffset === undefined) {
    axisOffset = findAxisOffset(chart);
    cache.putToCache(axisOffsetKey, axisOffset);
  }
  return axisOffset;
}

function findAxisOffset(chart: ChartView): number {
  const count = getGroupCount(chart);
  const hasLevels = hasGroupAxis(chart) && getNumLevels(chart) > 1;
  if (hasLevels && getStyleDefaults(chart).groupSeparators?.rendered === 'on') return 0.5;
  if (hasWideGroups(chart) || (isBLAC(chart) && count === 1)) return 0.5;
  if (isSpark(chart) || isScrollable(chart) || isOverview(chart) || count === 0) return 0;
  // The more groups there are, the less noticeable the space beside them is.
  const maxOffset = isHorizontal(chart) ? 0.2 : 0.5;
  return maxOffset - maxOffset / Math.sqrt(count);
}

/** Returns the visible range that the options request. */
export function getRequestedViewport(chart: ChartView): Viewport {
  const { viewportMin, viewportMax, viewportStartGroup, viewportEndGroup } = getAxisOptions(chart, 'x');
  return {
    min: viewportMin ?? getOuterEnd(chart, viewportStartGroup, -1),
    max: viewportMax ?? getOuterEnd(chart, viewportEndGroup, 1),
  };
}

/** Returns the outer end of the space that a group takes. On a time axis, the "group" is a point in time. */
function getOuterEnd(chart: ChartView, group: Id, side: -1 | 1): number | undefined {
  if (group === undefined || group === null) return undefined;
  if (!hasGroupAxis(chart)) return toTime(group);
  const index = getGroupIdx(chart, group);
  return index < 0 ? undefined : index + side * getAxisOffset(chart);
}
