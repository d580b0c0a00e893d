import { equals } from '../../kernel/keyUtils.ts';
import { CacheKey } from '../../plx/component/baseComponentCache.ts';
import type { ComponentEvent, Id } from '../../plx/component/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { Chart } from './chart.ts';
import { hasAxes } from './chartTypes.ts';
import type { ChartView } from './contract.ts';
import { ChartDataItem } from './data/chartDataItem.ts';
import {
  getDataItem,
  getDataItemId,
  getGroup,
  getGroupCount,
  getGroupIdx,
  getSeries,
  getSeriesIndices,
} from './data/items.ts';
import { getCurrentSelection, type SelectedItem } from './data/selection.ts';
import { _getSeriesIndicesArrays, getOtherSliceIds, OTHER_ID } from './data/shares.ts';
import { getDataContext, getGroupsDataForContext, getSeriesDataForContext } from './style/contexts.ts';

/** What the application gave for an item, its series and its group. */
interface ItemData {
  readonly data?: unknown;
  readonly itemData?: unknown;
  readonly seriesData?: unknown;
  readonly groupData?: unknown;
}

/** A selected item with what stands behind it. */
export interface SelectedChartItem extends SelectedItem, ItemData {}

interface PlacedPeer {
  getSeriesIndex(): number;
  getGroupIndex(): number;
  getNestedDataItemIndex(): number;
}

const dataOfPeers = new CacheKey<Map<PlacedPeer, ItemData>>();

type SelectionEvent = Extract<ComponentEvent, { type: 'selection' }>;
type DrillEvent = Extract<ComponentEvent, { type: 'drill' }>;

/** How a selection leaves the chart. While a marquee is drawn it isn't complete. */
export type ChartSelectionEvent = Omit<SelectionEvent, 'selection'> & {
  readonly selection: readonly SelectedChartItem[];
  readonly complete: boolean;
  readonly addedSet: ReadonlyMap<Id, true>;
  readonly removedSet: ReadonlyMap<Id, true>;
  readonly component: unknown;
};

/** How a drill leaves the chart. `items` are those of a series, of a group, or of several series. */
export interface ChartDrillEvent extends ItemData {
  readonly type: 'drill';
  /** "item", "group", "series" or "multiSeries". */
  readonly subType?: string;
  readonly id?: Id;
  readonly series?: Id;
  readonly group?: Id;
  readonly items?: readonly unknown[];
  readonly component?: unknown;
}

const isGiven = (value: unknown) => value !== undefined && value !== null;

/** The indices of an item. -1 for what it doesn't name. */
function findItem(chart: ChartView, { id, series, group }: SelectedItem): readonly [series: number, group: number] {
  if (isGiven(series) || isGiven(group)) {
    const at = isGiven(series)
      ? getSeriesIndices(chart).findIndex((index) => equals(getSeries(chart, index), series))
      : -1;
    // Slices have one group, which needs no name.
    return [at, isGiven(group) ? getGroupIdx(chart, group) : hasAxes(chart) ? -1 : 0];
  }
  for (const at of getSeriesIndices(chart)) {
    for (let index = 0; index < getGroupCount(chart); index++) {
      if (isGiven(id) && equals(getDataItemId(chart, at, index), id)) return [at, index];
    }
  }
  return [-1, -1];
}

function dataAt(chart: ChartView, series: number, group: number, item?: number): ItemData {
  if (series < 0 || group < 0) {
    return {
      ...(series >= 0 && { seriesData: getSeriesDataForContext(chart, series) }),
      ...(group >= 0 && { groupData: getGroupsDataForContext(chart, getGroup(chart, group)) }),
    };
  }
  const { data, itemData, seriesData, groupData } = getDataContext(chart, series, group, item);
  return { data, itemData, seriesData, groupData };
}

/** Adds to an item of a selection, or to a drill, what the application gave for it. */
export function addEventData<Event extends SelectedItem>(chart: ChartView, event: Event): Event & ItemData {
  return { ...event, ...dataAt(chart, ...findItem(chart, event)) };
}

/** A slice that stands for several series is these series to the application. */
function withoutOther(chart: ChartView, ids: readonly Id[]): readonly Id[] {
  return ids.flatMap<Id>((id) =>
    id instanceof ChartDataItem && id.series === OTHER_ID ? getOtherSliceIds(chart) : [id],
  );
}

const keyOf = ({ id, series, group }: SelectedItem): Id => id ?? new ChartDataItem(id, series, group);

function difference(items: readonly SelectedItem[], others: readonly SelectedItem[]): ReadonlyMap<Id, true> {
  const known = new KeyMap<Id, true>(others.map((item) => [keyOf(item), true]));
  return new KeyMap(
    items
      .map(keyOf)
      .filter((key) => !known.has(key))
      .map((key) => [key, true]),
  );
}

/** A selection as the user has made it now, with what has changed since the options were told of one. */
export function completeSelection(chart: Chart, event: SelectionEvent): ChartSelectionEvent {
  const ids = withoutOther(chart, event.selection);
  const current = getCurrentSelection(ids);
  const before = getCurrentSelection(chart.Options.selection ?? []);
  const complete = 'complete' in event ? event.complete : true;
  if (complete) chart.Options.selection = current;
  const peers = new KeyMap<Id, PlacedPeer>();
  for (const peer of chart.getChartObjPeers()) peers.set(peer.getId?.(), peer);
  const selection = current.map((item, index) => {
    const peer = peers.get(ids[index]);
    if (!peer) return addEventData(chart, item);
    // A marquee asks again with every move.
    const cache = chart.getCache();
    let data = cache.getFromCachedMap(dataOfPeers, peer);
    if (!data) {
      data = dataAt(chart, peer.getSeriesIndex(), peer.getGroupIndex(), peer.getNestedDataItemIndex());
      cache.putToCachedMap(dataOfPeers, peer, data);
    }
    return { ...item, ...data };
  });
  return {
    ...event,
    selection,
    complete,
    addedSet: difference(current, before),
    removedSet: difference(before, current),
    component: chart.Options._widgetConstructor,
  };
}

const itemsOfSeries = (chart: ChartView, series: number) =>
  [...Array(getGroupCount(chart) || 1).keys()].map((group) => getDataItem(chart, series, group));

/** The drill that tells what kind of thing was drilled. */
function newTypedDrill(chart: ChartView, event: ChartDrillEvent): ChartDrillEvent {
  if (event.subType === 'multiSeries') {
    const { other } = _getSeriesIndicesArrays(chart);
    return {
      type: 'drill',
      subType: 'multiSeries',
      series: other.map((series) => getSeries(chart, series)),
      seriesData: other.map((series) => getSeriesDataForContext(chart, series)),
      items: other.flatMap((series) => itemsOfSeries(chart, series)),
    };
  }
  const [series, group] = findItem(chart, event.subType === 'series' ? { series: event.series } : event);
  const items =
    event.subType === 'series'
      ? itemsOfSeries(chart, series)
      : getSeriesIndices(chart).map((index) => getDataItem(chart, index, group));
  return { ...addEventData(chart, event), ...(event.subType !== 'item' && { items }) };
}

/**
 * What a drill tells the widget: first the one for its kind, then the plain one, which there is none of for several series at once.
 */
export function completeDrill(chart: Chart, event: DrillEvent): readonly ChartDrillEvent[] {
  const given: ChartDrillEvent = event;
  const isOther = given.id === OTHER_ID || given.series === OTHER_ID;
  const drill: ChartDrillEvent = given.subType
    ? given
    : { ...given, subType: isOther ? 'multiSeries' : 'series', series: given.id };
  const typed = newTypedDrill(chart, drill);
  if (drill.subType === 'multiSeries') return [typed];
  const { subType: _, ...plain } = addEventData(chart, drill);
  return [typed, { ...plain, component: chart.Options._widgetConstructor }];
}
