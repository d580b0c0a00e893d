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

/** The application's data for an item, its series and its group. */
interface ItemData {
  readonly data?: unknown;
  readonly itemData?: unknown;
  readonly seriesData?: unknown;
  readonly groupData?: unknown;
}

/** A selected item with the application's data. */
export interface SelectedChartItem extends SelectedItem, ItemData {}

interface PlacedPeer {
  getSeriesIndex(): number;
  getGroupIndex(): number;
  getNestedDataItemIndex(): number;
}

const itemDataByPeer = new CacheKey<Map<PlacedPeer, ItemData>>();

type SelectionEvent = Extract<ComponentEvent, { type: 'selection' }>;
type DrillEvent = Extract<ComponentEvent, { type: 'drill' }>;

/** Selection event as reported to the widget. It isn't complete while the user draws a marquee. */
export type ChartSelectionEvent = Omit<SelectionEvent, 'selection'> & {
  readonly selection: readonly SelectedChartItem[];
  readonly complete: boolean;
  readonly addedSet: ReadonlyMap<Id, true>;
  readonly removedSet: ReadonlyMap<Id, true>;
  readonly component: unknown;
};

/** Drill event as reported to the widget. `items` belong to a series, a group or several series. */
export interface ChartDrillEvent extends ItemData {
  readonly type: 'drill';
  /** Type of the drilled object: "item", "group", "series" or "multiSeries". */
  readonly subType?: string;
  readonly id?: Id;
  readonly series?: Id;
  readonly group?: Id;
  readonly items?: readonly unknown[];
  readonly component?: unknown;
}

const isDefined = (value: unknown) => value !== undefined && value !== null;

/** Returns the indices of an item, with -1 for a missing series or group. */
function findItem(chart: ChartView, { id, series, group }: SelectedItem): readonly [series: number, group: number] {
  if (isDefined(series) || isDefined(group)) {
    const seriesIndex = isDefined(series)
      ? getSeriesIndices(chart).findIndex((index) => equals(getSeries(chart, index), series))
      : -1;
    // Charts without axes have only one group, which can be omitted.
    return [seriesIndex, isDefined(group) ? getGroupIdx(chart, group) : hasAxes(chart) ? -1 : 0];
  }
  for (const seriesIndex of getSeriesIndices(chart)) {
    for (let index = 0; index < getGroupCount(chart); index++) {
      if (isDefined(id) && equals(getDataItemId(chart, seriesIndex, index), id)) return [seriesIndex, index];
    }
  }
  return [-1, -1];
}

function getItemData(chart: ChartView, series: number, group: number, item?: number): ItemData {
  if (series < 0 || group < 0) {
    return {
      ...(series >= 0 && { seriesData: getSeriesDataForContext(chart, series) }),
      ...(group >= 0 && { groupData: getGroupsDataForContext(chart, getGroup(chart, group)) }),
    };
  }
  const { data, itemData, seriesData, groupData } = getDataContext(chart, series, group, item);
  return { data, itemData, seriesData, groupData };
}

/** Adds the application's data to a selected item or a drill event. */
export function addEventData<Event extends SelectedItem>(chart: ChartView, event: Event): Event & ItemData {
  return { ...event, ...getItemData(chart, ...findItem(chart, event)) };
}

/** Replaces the combined slice of small series with these series. */
function expandOtherSlice(chart: ChartView, ids: readonly Id[]): readonly Id[] {
  return ids.flatMap<Id>((id) =>
    id instanceof ChartDataItem && id.series === OTHER_ID ? getOtherSliceIds(chart) : [id],
  );
}

const keyOf = ({ id, series, group }: SelectedItem): Id => id ?? new ChartDataItem(id, series, group);

function difference(items: readonly SelectedItem[], others: readonly SelectedItem[]): ReadonlyMap<Id, true> {
  const otherKeys = new KeyMap<Id, true>(others.map((item) => [keyOf(item), true]));
  return new KeyMap(
    items
      .map(keyOf)
      .filter((key) => !otherKeys.has(key))
      .map((key) => [key, true]),
  );
}

/** Adds the items' data to a selection event, and the changes since the last complete selection. */
export function completeSelection(chart: Chart, event: SelectionEvent): ChartSelectionEvent {
  const ids = expandOtherSlice(chart, event.selection);
  const current = getCurrentSelection(ids);
  const before = getCurrentSelection(chart.Options.selection ?? []);
  const complete = 'complete' in event ? event.complete : true;
  if (complete) chart.Options.selection = current;
  const peers = new KeyMap<Id, PlacedPeer>();
  for (const peer of chart.getChartObjPeers()) peers.set(peer.getId?.(), peer);
  const selection = current.map((item, index) => {
    const peer = peers.get(ids[index]);
    if (!peer) return addEventData(chart, item);
    // Cached, because a marquee reports the selection again with every move.
    const cache = chart.getCache();
    let data = cache.getFromCachedMap(itemDataByPeer, peer);
    if (!data) {
      data = getItemData(chart, peer.getSeriesIndex(), peer.getGroupIndex(), peer.getNestedDataItemIndex());
      cache.putToCachedMap(itemDataByPeer, peer, data);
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

/** Returns the drill event that includes the type of the drilled object. */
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
 * Returns the drill events for the widget: one with the type of the drilled object, then one without it. For
 * several series at once, there is only the first event.
 */
export function completeDrill(chart: Chart, event: DrillEvent): readonly ChartDrillEvent[] {
  const originalEvent: ChartDrillEvent = event;
  const isOther = originalEvent.id === OTHER_ID || originalEvent.series === OTHER_ID;
  const drill: ChartDrillEvent = originalEvent.subType
    ? originalEvent
    : { ...originalEvent, subType: isOther ? 'multiSeries' : 'series', series: originalEvent.id };
  const typed = newTypedDrill(chart, drill);
  if (drill.subType === 'multiSeries') return [typed];
  const { subType: _, ...plain } = addEventData(chart, drill);
  return [typed, { ...plain, component: chart.Options._widgetConstructor }];
}
