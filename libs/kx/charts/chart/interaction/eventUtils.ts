/*
 * Covers what event handling needs to know about the items of a chart: which ones the keyboard can
 * reach, which lie in a marquee, and which start out selected. It also changes the visibility of a
 * category. Items are represented by peers taken from the chart, and for a marquee the peers of
 * left-out items are added. The functions keep no state of their own: changes go to the chart's
 * options, its reference objects, its cache or its selection handler.
 */
import type { Id, Peer } from '../../../plx/component/contract.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { MarqueeArea } from '../../../plx/input/eventFactory.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { LegendItem, LegendSection } from '../../legend/legendOptions.ts';
import { plotAreaBackground } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import { isPie } from '../chartTypes.ts';
import type { ChartPeer } from '../contract.ts';
import { ChartDataItem, seriesGroupKey } from '../data/chartDataItem.ts';
import { getRefObj } from '../data/referenceObjects.ts';
import type { SelectedItem } from '../data/selection.ts';
import { getHiddenCategories } from '../data/series.ts';
import { toPlotArea } from './axisBounds.ts';
import { getFilteredChartObjPeers } from './filteredPeers.ts';

export {
  adjustBounds,
  getActualMinMax,
  getAxisBounds,
  getAxisBoundsByDelta,
  getAxisStartEndGroup,
} from './axisBounds.ts';

/**
 * Goes depth first: the items of a section come before those of its nested sections. Missing lists
 * count as empty.
 */
function* itemsOf(sections: readonly LegendSection[]): Generator<LegendItem> {
  for (const section of sections) {
    yield* section.items ?? [];
    yield* itemsOf(section.sections ?? []);
  }
}

/** Hides a category or shows it again. Returns true if the application defines the legend's sections. */
export function setVisibility(chart: Chart, category: string, visibility: 'hidden' | 'visible'): boolean {
  const refObj = getRefObj(chart, category);
  if (refObj) refObj.visibility = visibility;
  // Taking the category out first keeps it from being listed twice. With ['a', 'b'] hidden, hiding
  // 'a' again gives ['b', 'a'], and showing it gives ['b'].
  const others = getHiddenCategories(chart).filter((hidden) => hidden !== category);
  chart.getOptions().hiddenCategories = visibility === 'hidden' ? [...others, category] : others;
  const { sections } = chart.getOptions().legend ?? {};
  for (const item of itemsOf(sections ?? [])) if (item.id === category) item.categoryVisibility = visibility;
  return sections !== undefined;
}

/** Adds a background that marks possible drops, for charts without axes. */
export function addPlotAreaDnDBackground(chart: Chart, container: Container, { x, y, w, h }: Rectangle): void {
  const background = new Rect(chart.getCtx(), x, y, w, h);
  background.setInvisibleFill();
  container.addChild(background);
  chart.getCache().putToCache(plotAreaBackground, background);
}

export function getKeyboardNavigables(chart: Chart): readonly Peer[] {
  // A pie has slices instead of the chart's own peers. Without a `pieChart`, nothing is navigable.
  if (isPie(chart)) return chart.pieChart?.__getSlices() ?? [];
  return chart.getChartObjPeers().filter((peer) => peer.isNavigable());
}

/** Returns the items whose points are inside a marquee, including those that a dense chart leaves out. */
export function getBoundedObjs(chart: Chart, area: MarqueeArea): readonly ChartPeer[] {
  const dataArea = toPlotArea(chart, area);
  // A range may run in either direction and includes its ends, so [80, 20] accepts 20, 50 and 80.
  // A missing range doesn't restrict its direction.
  const isWithin = (range: readonly [number, number] | undefined, coord: number) =>
    !range || (coord >= Math.min(...range) && coord <= Math.max(...range));
  return [...chart.getChartObjPeers(), ...getFilteredChartObjPeers(chart)].filter((peer) => {
    const point = peer.getDataPosition?.() ?? peer.getKeyboardBoundingBox?.(chart.getPlotArea()).getCenter();
    // Peers with a negative group index are never selected, nor are those for which neither a data
    // position nor a bounding box gives a point.
    return peer.getGroupIndex() >= 0 && point && isWithin(dataArea.x, point.x) && isWithin(dataArea.y, point.y);
  });
}

/** Selects the given items. Items that aren't displayed stay selected, and reappear with their category. */
export function setInitialSelection(chart: Chart, selection: readonly SelectedItem[] | undefined): void {
  const peers = chart.getChartObjPeers();
  const idsBySeriesAndGroup = new Map<string, Id>();
  // The map is only needed, and only filled, if at least one selected item comes without an id.
  if (selection?.some(({ id }) => id === undefined)) {
    for (const peer of peers) {
      // Peers of nested items are left out, since they could overwrite the entry of the item with
      // the same series and group.
      if (peer.getNestedDataItemIndex() < 0)
        idsBySeriesAndGroup.set(seriesGroupKey(peer.getSeries(), peer.getGroup()), peer.getId?.());
    }
  }
  // An item without an id takes the id of the peer with its series and group. If there is no such
  // peer, a ChartDataItem stands in for it, so that the selection isn't lost.
  const ids = (selection ?? []).map(
    ({ id, series, group }) =>
      (id === undefined ? idsBySeriesAndGroup.get(seriesGroupKey(series, group)) : undefined) ??
      new ChartDataItem(id, series, group),
  );
  chart.getSelectionHandler()?.processInitialSelections(ids, peers);
}
