import { equals } from '../../../kernel/keyUtils.ts';
import { isoToDate } from '../../../locale/iso/isoDate.ts';
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import type { Id } from '../../../plx/component/contract.ts';
import type { ChartGroup } from '../../axis/axisOptions.ts';
import { onceForEachList } from '../../axis/groupLevels.ts';
import { isDrawable } from '../../axis/rounding.ts';
import { filteredItems } from '../cacheKeys.ts';
import type { ChartItem, ChartSeries, NestedItem } from '../chartOptions.ts';
import { hasAxes, isBLAC, isStock } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';

/** Path from the outermost group to an innermost one. */
interface GroupPath {
  readonly id: readonly Id[];
  readonly name: readonly unknown[];
}

const groupPaths = new CacheKey<readonly GroupPath[]>();

export const getSeriesCount = (chart: ChartView) => chart.getOptions().series?.length ?? 0;
export const getSeriesItem = (chart: ChartView, series: number): ChartSeries | undefined =>
  chart.getOptions().series?.[series];
export const getSeriesIndices = (chart: ChartView): readonly number[] => [...Array(getSeriesCount(chart)).keys()];

export function getSeries(chart: ChartView, index: number): Id {
  const series = getSeriesItem(chart, index);
  return series && (series.id ?? series.name ?? index);
}

export function getSeriesLabel(chart: ChartView, index: number): string {
  return String(getSeriesItem(chart, index)?.name ?? getSeries(chart, index) ?? '');
}

/** Returns undefined for missing items and values, even if they are given as null. */
export function getDataItem(chart: ChartView, series: number, group: number): ChartItem | number | undefined {
  return getSeriesItem(chart, series)?.items?.[group] ?? undefined;
}

export const isNested = (item: number | undefined): item is number => item !== undefined && item >= 0;

export function getNestedDataItem(
  chart: ChartView,
  series: number,
  group: number,
  item: number | undefined,
): NestedItem | number | undefined {
  const parent = getDataItem(chart, series, group);
  return isNested(item) && typeof parent === 'object' ? (parent.items?.[item] ?? undefined) : undefined;
}

/** Returns an item that has properties. Undefined if it's only a number. */
export function getItemRecord(chart: ChartView, series: number, group: number): ChartItem | undefined {
  const item = getDataItem(chart, series, group);
  return typeof item === 'object' ? item : undefined;
}

export function getNestedRecord(
  chart: ChartView,
  series: number,
  group: number,
  item: number | undefined,
): NestedItem | undefined {
  const nested = getNestedDataItem(chart, series, group, item);
  return typeof nested === 'object' ? nested : undefined;
}

export const getDataItemId = (chart: ChartView, series: number, group: number): Id =>
  getItemRecord(chart, series, group)?.id;
export const getNestedDataItemId = (chart: ChartView, series: number, group: number, item: number): Id =>
  getNestedRecord(chart, series, group, item)?.id;

const toPlainValue = (value: unknown) => (typeof value === 'object' ? undefined : value);

/** Returns the paths of the innermost groups. A group with an empty list of children is one of them. */
export function _getNestedGroups(groups: readonly ChartGroup[] | undefined, paths: GroupPath[] = []): GroupPath[] {
  for (const group of groups ?? []) {
    const record = typeof group === 'object' && group !== null ? group : undefined;
    const id = toPlainValue(record?.id ?? record?.name ?? group);
    const name = toPlainValue(record?.name || group);
    const inner = record?.groups ? _getNestedGroups(record.groups) : [];
    if (inner.length === 0) {
      const ids = [id];
      // Reuses the list if the name is the ID, as for most groups. There can be thousands.
      paths.push({ id: ids, name: name === id ? ids : [name] });
    } else paths.push(...inner.map((path) => ({ id: [id, ...path.id], name: [name, ...path.name] })));
  }
  return paths;
}

/**
 * New data usually comes with the same list of groups. Lists with objects aren't cached here, because the objects may
 * have changed.
 */
const getNamedGroups = onceForEachList((groups: readonly ChartGroup[]) => _getNestedGroups(groups));
const isRecord = (group: ChartGroup) => typeof group === 'object';

function getGroupPaths(chart: ChartView): readonly GroupPath[] {
  const cachedPaths = chart.getOptionsCache().getFromCache(groupPaths);
  if (cachedPaths) return cachedPaths;
  const { groups = [] } = chart.getOptions();
  const paths = groups.some(isRecord) ? _getNestedGroups(groups) : getNamedGroups(groups);
  chart.getOptionsCache().putToCache(groupPaths, paths);
  return paths;
}

export const getGroupCount = (chart: ChartView) => getGroupPaths(chart).length;
export const getNumLevels = (chart: ChartView) =>
  getGroupPaths(chart).reduce((depth, { id }) => Math.max(depth, id.length), 0);

/**
 * Whether the test passes for any group. There can be thousands, and creating a list of them would take longer than
 * most tests.
 */
export function someGroup(chart: ChartView, test: (group: number) => boolean): boolean {
  const count = getGroupCount(chart);
  for (let group = 0; group < count; group++) if (test(group)) return true;
  return false;
}

/** Returns the ID of a group. For a nested group, it's the list of IDs on its path. */
export function getGroup(chart: ChartView, index: number): Id {
  const id = getGroupPaths(chart)[index]?.id;
  return id && id.length > 1 ? id : id?.[0];
}

export function getGroupLabel(chart: ChartView, index: number): string {
  return getGroupNames(chart, index).at(-1) ?? '';
}

/** Returns the names of a group and its ancestors, outermost first. IDs replace missing names. */
export function getGroupNames(chart: ChartView, index: number): readonly string[] {
  const path = getGroupPaths(chart)[index];
  return path?.name.map((name, level) => String(name ?? path.id[level] ?? '')) ?? [];
}

export const getGroupIdx = (chart: ChartView, group: Id): number =>
  getGroupPaths(chart).findIndex((_, index) => equals(getGroup(chart, index), group));

/**
 * Converts numbers and texts that contain a number. Returns undefined for everything else, and for numbers that can't be
 * drawn.
 */
export function toNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return isDrawable(number) ? number : undefined;
}

/** Returns the milliseconds of a point in time that is given as a number, a date or ISO text. */
export function toTime(value: unknown): number | undefined {
  if (value instanceof Date) return toNumber(value.getTime());
  if (typeof value !== 'string') return toNumber(value);
  return toNumber(isoToDate(value).getTime()) ?? toNumber(value);
}

/** Returns the value that an item is drawn with. */
export function getVal(chart: ChartView, series: number, group: number, item?: number): number | undefined {
  const dataItem = isNested(item) ? getNestedDataItem(chart, series, group, item) : getDataItem(chart, series, group);
  if (typeof dataItem !== 'object') return toNumber(dataItem);
  return toNumber((isStock(chart) ? dataItem.close : undefined) ?? dataItem.value ?? dataItem.y);
}

const createFieldReader =
  (name: 'low' | 'high' | 'targetValue' | 'z') => (chart: ChartView, series: number, group: number) =>
    toNumber(getItemRecord(chart, series, group)?.[name]);

export const getLowVal = createFieldReader('low');
export const getHighVal = createFieldReader('high');
export const getTargetVal = createFieldReader('targetValue');
export const getZVal = createFieldReader('z');

export const hasTimeAxis = (chart: ChartView) =>
  isBLAC(chart) && (chart.getOptions().timeAxisType ?? 'disabled') !== 'disabled';
/** True if each item has its own point in time. */
export const isMixedFrequency = (chart: ChartView) =>
  isBLAC(chart) && chart.getOptions().timeAxisType === 'mixedFrequency';

/** Returns the position of an item on the x axis: a number, a point in time, or the index of its group. */
export function getXVal(chart: ChartView, series: number, group: number): number | undefined {
  if (!isBLAC(chart)) return toNumber(getItemRecord(chart, series, group)?.x);
  if (!hasTimeAxis(chart)) return group;
  return toTime(isMixedFrequency(chart) ? getItemRecord(chart, series, group)?.x : getGroup(chart, group));
}

/** True if the item is left out because the series is denser than the screen. */
export const isDataItemFiltered = (chart: ChartView, series: number, group: number): boolean =>
  chart.getOptionsCache().getFromCachedMap(filteredItems, series)?.[group] ?? false;

/**
 * True if the chart has no series or groups, or if its time axis has no valid point in time. Single items without one
 * are left out.
 */
export function hasInvalidTimeData(chart: ChartView): boolean {
  const { series, groups, type } = chart.getOptions();
  if (type === 'pie' || type === 'funnel' || type === 'pyramid') return false;
  if (!series?.length || !groups) return true;
  if (!hasTimeAxis(chart) || getGroupCount(chart) === 0) return false;
  const hasTime = (series: number) => someGroup(chart, (group) => getXVal(chart, series, group) !== undefined);
  return !(isMixedFrequency(chart) ? getSeriesIndices(chart).some(hasTime) : hasTime(0));
}

/** True if there is nothing to draw. A chart whose series are all hidden still has its axes. */
export function hasInvalidData(chart: ChartView): boolean {
  if (hasInvalidTimeData(chart)) return true;
  // A pie needs no groups. Its items are at index 0.
  return !getSeriesIndices(chart).some((series) =>
    hasAxes(chart) ? someGroup(chart, (group) => hasValue(chart, series, group)) : hasValue(chart, series, 0),
  );
}

const hasValue = (chart: ChartView, series: number, group: number) =>
  (getVal(chart, series, group) ?? getLowVal(chart, series, group) ?? getHighVal(chart, series, group)) !== undefined;
