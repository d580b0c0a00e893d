/*
 * Supplies peers for items that have a value but aren't among the chart's peers because the data
 * was filtered. They are created on the first request and then kept in the chart's cache, so that
 * later requests get the same objects as long as the cache holds them.
 */
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { dataFiltered } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import { getGroupCount, getSeriesIndices, getVal } from '../data/items.ts';
import { isDataItemRendered } from '../data/series.ts';
import { getMarkerPos } from '../plotCoords.ts';
import { ChartObjPeer } from './chartObjPeer.ts';

/**
 * The key is shared by all charts, but the peers are stored in the cache of each chart.
 */
const filteredChartObjPeers = new CacheKey<readonly ChartObjPeer[]>();

function createPeers(chart: Chart): readonly ChartObjPeer[] {
  const { w, h } = chart.__getPlotAreaSpace();
  const plotArea = new Rectangle(0, 0, w, h);
  const drawnItems = new Set(
    chart.getChartObjPeers().map((peer) => `${peer.getSeriesIndex()}/${peer.getGroupIndex()}`),
  );
  const groups = [...Array(getGroupCount(chart)).keys()];
  return getSeriesIndices(chart).flatMap((series) =>
    groups.flatMap((group) => {
      // Series 1 and group 2 give the key "1/2". Items that already have a peer are skipped, so
      // that a marquee doesn't get them twice.
      if (drawnItems.has(`${series}/${group}`) || getVal(chart, series, group) === undefined) return [];
      const position = isDataItemRendered(chart, series, group)
        ? getMarkerPos(chart, series, group, undefined, plotArea)
        : undefined;
      return position ? [new ChartObjPeer(chart, [], series, group, undefined, position)] : [];
    }),
  );
}

/** Returns peers for the items that a dense chart leaves out. A marquee selects them along with their neighbors. */
export function getFilteredChartObjPeers(chart: Chart): readonly ChartObjPeer[] {
  const cache = chart.getCache();
  if (!cache.getFromCache(dataFiltered)) return [];
  // An empty list counts as a cached result too, since only a missing one leads to a new search.
  const peers = cache.getFromCache(filteredChartObjPeers) ?? createPeers(chart);
  cache.putToCache(filteredChartObjPeers, peers);
  return peers;
}
