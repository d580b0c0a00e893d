/*
 * Builds the objects that the application's callbacks receive about a part of the chart. A lookup
 * first picks the context for the kind of part: combined pie slice, nested item, item or series.
 * Then the group, series, total and dimensions are added where they apply, and the renderer
 * context gets the last word on the result. Raw options are used for `data`, so that callbacks see
 * what the application passed in, whereas values and colors are the resolved ones.
 */
import type { Id } from '../../../plx/component/contract.ts';
import { barDims } from '../cacheKeys.ts';
import { isPie } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import {
  getDataItem,
  getDataItemId,
  getGroup,
  getHighVal,
  getItemRecord,
  getLowVal,
  getNestedDataItem,
  getNestedDataItemId,
  getNumLevels,
  getSeries,
  getSeriesItem,
  getTargetVal,
  getVal,
  getXVal,
  getZVal,
  isNested,
} from '../data/items.ts';
import { getOtherVal, getTotalVal } from '../data/shares.ts';
import { getColor } from './colors.ts';
import { getStyleDefaults } from './levels.ts';
import { getMarkerColor } from './markers.ts';

/** Data for the application's callbacks about an item, a series, or the slice that combines a pie's small series. */
export type DataContext = Readonly<Record<string, unknown>>;

/** Returns the item as the application defined it, or the data row that it was created from. */
function getRawData(chart: ChartView, series: number, group: number): unknown {
  const item = chart.getRawOptions().series?.[series]?.items?.[group];
  // Items given as plain numbers, as well as missing ones, are returned as they are, since they
  // have no fields to separate.
  if (typeof item !== 'object' || item === null) return item;
  // The row is taken out of the item's options, because contexts offer it separately as
  // `itemData`.
  const { _itemData, ...itemOptions } = item;
  return item._noTemplate ? _itemData : itemOptions;
}

export const getSeriesDataForContext = (chart: ChartView, series: number) =>
  chart.getRawOptions().series?.[series] ?? getSeriesItem(chart, series);

/** Returns the data of a group and its ancestors, outermost first. */
export function getGroupsDataForContext(chart: ChartView, group: Id): readonly unknown[] {
  // An array is a path only if the chart has several group levels. Otherwise it's looked up as a
  // single id.
  const path = Array.isArray(group) && getNumLevels(chart) > 1 ? group : [group];
  const groupData: unknown[] = [];
  let groups = chart.getOptions().groups ?? [];
  for (const id of path) {
    // Groups are matched by id, then by name, or by the entry itself if it isn't an object.
    const next = groups.find((entry) => (typeof entry === 'object' ? (entry.id ?? entry.name) : entry) === id);
    // An unknown id ends the search, so the result can be shorter than the path. For ['2024',
    // 'Q1'], the first entry is the year and the second the quarter found among its groups.
    if (next === undefined) break;
    groupData.push(next);
    groups = typeof next === 'object' ? (next.groups ?? []) : [];
  }
  return groupData;
}

function valuesOf(chart: ChartView, series: number, group: number) {
  // An item without a record, such as one that doesn't exist, leaves these fields undefined
  // instead of failing.
  const { open, q1, q2, q3, close, volume, _itemData } = getItemRecord(chart, series, group) ?? {};
  const value = getVal(chart, series, group);
  return {
    value,
    targetValue: getTargetVal(chart, series, group),
    x: getXVal(chart, series, group),
    y: value,
    z: getZVal(chart, series, group),
    low: getLowVal(chart, series, group),
    high: getHighVal(chart, series, group),
    open,
    q1,
    q2,
    q3,
    close,
    volume,
    itemData: _itemData,
  };
}

function getOwnContext(chart: ChartView, series: number, group: number, item?: number): DataContext | undefined {
  // This must come first, as the lookups below expect a real series index.
  if (isPie(chart) && series < 0) {
    const labelOther = chart.getOptions().translations?.labelOther;
    const { otherColor } = getStyleDefaults(chart);
    return { id: labelOther, series: labelOther, value: getOtherVal(chart), color: otherColor };
  }
  if (isNested(item) && getNestedDataItem(chart, series, group, item) !== undefined) {
    const value = getVal(chart, series, group, item);
    // For a nested item, `data` is a pair: the raw data of the enclosing item, then the nested
    // item as the application defined it.
    const raw = getRawData(chart, series, group);
    const rawItem = chart.getRawOptions().series?.[series]?.items?.[group];
    return {
      id: getNestedDataItemId(chart, series, group, item),
      data: [raw, typeof rawItem === 'object' ? rawItem?.items?.[item] : undefined],
      value,
      y: value,
      color: getMarkerColor(chart, series, group, item),
      itemData: getItemRecord(chart, series, group)?._itemData,
    };
  }
  if (group >= 0 && getDataItem(chart, series, group) !== undefined) {
    return {
      id: getDataItemId(chart, series, group),
      data: getRawData(chart, series, group),
      ...valuesOf(chart, series, group),
      color: getColor(chart, series, group),
    };
  }
  // This is reached without a group and also if the item doesn't exist. If there is no such series
  // either, the result is undefined, and the caller gets an empty context.
  return getSeriesItem(chart, series) && { id: getSeries(chart, series), color: getColor(chart, series) };
}

export function getDataContext(chart: ChartView, series: number, group = -1, item?: number): DataContext {
  const itemContext = getOwnContext(chart, series, group, item);
  if (!itemContext) return {};
  // The presence of the key matters, not its value: an item whose value is undefined still gets
  // its group, while a series context has no such key and gets none.
  const hasGroup = 'value' in itemContext;
  const dimensions = chart.getOptionsCache().getFromCachedMap2D(barDims, series, group);
  // Later entries replace earlier ones. The combined slice keeps its translated label as `series`,
  // because the real series is added only for indices from 0. Its group of -1 is raised to 0, so
  // it reports the first group.
  return chart.getCtx().fixRendererContext({
    ...itemContext,
    component: chart.getOptions()._widgetConstructor,
    ...(hasGroup && {
      group: getGroup(chart, Math.max(0, group)),
      groupData: getGroupsDataForContext(chart, getGroup(chart, Math.max(0, group))),
    }),
    ...(series >= 0 && { series: getSeries(chart, series), seriesData: getSeriesDataForContext(chart, series) }),
    ...(isPie(chart) && { totalValue: getTotalVal(chart) }),
    ...(dimensions && { dimensions }),
  });
}

/** Returns the data for a callback that describes an item to screen readers. */
export function getShortDescContext(
  chart: ChartView,
  series: number,
  group: number,
  label: string | undefined,
): DataContext | undefined {
  // The combined slice and whole series have no item to describe.
  if (series < 0 || group < 0) return undefined;
  return {
    id: getDataItemId(chart, series, group),
    data: getRawData(chart, series, group),
    label,
    totalValue: isPie(chart) ? getTotalVal(chart) : null,
    ...valuesOf(chart, series, group),
    group: getGroup(chart, group),
    groupData: getGroupsDataForContext(chart, getGroup(chart, group)),
    series: getSeries(chart, series),
    seriesData: getSeriesDataForContext(chart, series),
  };
}
