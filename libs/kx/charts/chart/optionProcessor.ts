import type { Id } from '../../plx/component/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { AxisOptions, ChartGroup, ReferenceObject } from '../axis/axisOptions.ts';
import type { LegendSection } from '../legend/legendOptions.ts';
import { hasConstantZValue, hasLargeSeriesCount, hasLowHighSeries, hasNegativeValues } from './cacheKeys.ts';
import type { ChartView } from './contract.ts';
import {
  getGroupCount,
  getHighVal,
  getLowVal,
  getSeries,
  getSeriesIndices,
  getVal,
  getZVal,
  hasTimeAxis,
  isMixedFrequency,
  someGroup,
  toNumber,
  toTime,
} from './data/items.ts';
import { getSeriesType, isDrawnAsBar, isSplitDualY } from './data/series.ts';
import { getBarCategoryZ, getStackCategories } from './data/stacks.ts';

/** Number of series above which a pie can't show all slices. */
const LARGE_SERIES_COUNT = 100;

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** Returns the ID or name of a group. A date is its own name. */
const nameOf = (group: unknown): unknown => {
  if (typeof group !== 'object' || group === null || group instanceof Date) return group;
  return Reflect.get(group, 'id') ?? Reflect.get(group, 'name');
};

/** Converts the groups of a time axis to milliseconds, if they can be parsed. */
function timesOf(groups: readonly ChartGroup[]): readonly ChartGroup[] {
  return groups.map((group) => {
    const time = toTime(nameOf(group));
    if (time === undefined) return group;
    return typeof group === 'object' ? { ...group, id: time } : time;
  });
}

/**
 * Whether a group is a date. Plain numbers don't count, because they can be anything. The time axis type "auto"
 * requires dates.
 */
export function isTime(group: unknown): boolean {
  const name = nameOf(group);
  return name instanceof Date || (typeof name === 'string' && /^\d{4}-\d\d/.test(name) && toTime(name) !== undefined);
}

const axisEnds = ['min', 'max', 'viewportMin', 'viewportMax'] as const;
/** Options that contain groups. On a time axis, these are dates too. */
const groupEnds = ['viewportStartGroup', 'viewportEndGroup'] as const;
const referenceEnds = ['value', 'low', 'high'] as const;

/** Converts dates and texts to numbers. Returns the same object if it has none of them. */
function withNumbers<Source extends object>(
  source: Source,
  names: readonly (keyof Source)[],
  read: (value: unknown) => number | undefined,
): Source {
  const namesToConvert = names.filter((name) => typeof source[name] === 'string' || source[name] instanceof Date);
  if (namesToConvert.length === 0) return source;
  return { ...source, ...Object.fromEntries(namesToConvert.map((name) => [name, read(source[name])])) };
}

/** Removes empty entries, which applications may leave in their lists. */
const withoutGaps = <Entry>(list: readonly Entry[]): readonly Entry[] =>
  list.some((entry) => !entry) ? list.filter(Boolean) : list;

const cleanSections = (sections: readonly LegendSection[]): readonly LegendSection[] =>
  withoutGaps(sections).map((section) => ({
    ...section,
    items: withoutGaps(section.items ?? []),
    ...(section.sections && { sections: cleanSections(section.sections) }),
  }));

function readReferenceObject(
  referenceObject: ReferenceObject,
  read: (value: unknown) => number | undefined,
): ReferenceObject {
  const { items } = referenceObject;
  // Fills empty items instead of removing them, because each belongs to the group with the same index.
  const filled = items?.some((item) => !item)
    ? { ...referenceObject, items: items.map((item) => item ?? {}) }
    : referenceObject;
  return withNumbers(filled, referenceEnds, read);
}

function readAxis(axis: AxisOptions, isTimeAxis: boolean): AxisOptions {
  const read = isTimeAxis ? toTime : toNumber;
  const { referenceObjects, ...others } = withNumbers(axis, isTimeAxis ? [...axisEnds, ...groupEnds] : axisEnds, read);
  if (!referenceObjects) return others;
  return { ...others, referenceObjects: withoutGaps(referenceObjects).map((mark) => readReferenceObject(mark, read)) };
}

/** Returns the total width of a group's bars, relative to a normal bar. */
export function getGroupZ(chart: ChartView, group: number): number {
  const { y: yCategories, y2: y2Categories } = getStackCategories(chart, 'bar');
  const yWidths = yCategories.map((category) => getBarCategoryZ(chart, category, group, false));
  const y2Widths = y2Categories.map((category) => getBarCategoryZ(chart, category, group, true));
  // Bars with their own points in time aren't placed side by side.
  if (isMixedFrequency(chart)) return Math.max(0, ...yWidths, ...y2Widths);
  return isSplitDualY(chart) ? Math.max(sum(yWidths), sum(y2Widths)) : sum(yWidths) + sum(y2Widths);
}

/**
 * Keeps the index of each series in the lists of default colors, patterns and shapes when others are added or removed.
 * Starts over if the new data has no series in common with the old.
 */
function addSeries(previousIds: readonly Id[], chart: ChartView): readonly Id[] {
  const ids = getSeriesIndices(chart).map((series) => getSeries(chart, series));
  const orderedIds = new KeyMap<Id, true>(previousIds.map((id) => [id, true]));
  if (!ids.some((id) => orderedIds.has(id))) orderedIds.clear();
  for (const id of ids) orderedIds.set(id, true);
  return [...orderedIds.keys()];
}

/**
 * Computes values that drawing needs for each item. Runs after each change of the options or the hidden categories,
 * when the options cache is empty.
 */
export function processDataObj(chart: ChartView & { SeriesStyleArray: readonly Id[] }): void {
  const options = chart.getOptions();
  const cache = chart.getOptionsCache();
  // This cache contains stacks of the previous data.
  chart.getCache().clearCache();
  if (options.timeAxisType === 'auto') {
    options.timeAxisType = options.groups?.length && options.groups.every(isTime) ? 'enabled' : 'disabled';
  }
  if (hasTimeAxis(chart) && options.groups) options.groups = timesOf(options.groups);
  for (const name of ['xAxis', 'yAxis', 'y2Axis'] as const) {
    const axis = options[name];
    if (axis) options[name] = readAxis(axis, name === 'xAxis' && hasTimeAxis(chart));
  }
  if (options.series) options.series = withoutGaps(options.series);
  if (options.legend?.sections) {
    options.legend = { ...options.legend, sections: cleanSections(options.legend.sections) };
  }
  chart.SeriesStyleArray = addSeries(chart.SeriesStyleArray, chart);

  const series = getSeriesIndices(chart);
  const someItem = (indices: readonly number[], test: (series: number, group: number) => boolean) =>
    indices.some((index) => someGroup(chart, (group) => test(index, group)));
  cache.putToCache(hasLargeSeriesCount, series.length > LARGE_SERIES_COUNT);
  cache.putToCache(
    hasNegativeValues,
    someItem(series, (index, group) => (getVal(chart, index, group) ?? 0) < 0),
  );
  cache.putToCache(
    hasLowHighSeries,
    someItem(
      series,
      (index, group) => (getLowVal(chart, index, group) ?? getHighVal(chart, index, group)) !== undefined,
    ),
  );

  const bars = series.filter((index) => isDrawnAsBar(getSeriesType(chart, index)));
  const widthOf = (index: number, group: number) => getZVal(chart, index, group) ?? 1;
  const firstWidth = widthOf(bars[0] ?? 0, 0);
  const isConstant = !someItem(bars, (index, group) => widthOf(index, group) !== firstWidth);
  cache.putToCache(hasConstantZValue, isConstant);
  const measuredGroupCount = isConstant ? Math.min(1, getGroupCount(chart)) : getGroupCount(chart);
  const widths =
    bars.length > 0 ? Array.from({ length: measuredGroupCount }, (_, group) => getGroupZ(chart, group)) : [];
  options._averageGroupZ = sum(widths) / (measuredGroupCount || 1);
}
