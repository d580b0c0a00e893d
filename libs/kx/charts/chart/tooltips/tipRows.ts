/*
 * Creates the rows of names and values that make up a tooltip, for items, for the combined slice
 * of a pie and for reference objects. The helpers return a list that is empty if a row doesn't
 * apply, so the exported functions just spread the lists in display order. Values pass through
 * `numberRow` or `timeRow` for formatting and then `rowOf`, which applies the application's labels
 * and hides what it switched off. Reference objects format their own values and only share the
 * helpers for their place.
 */
import type { ReferenceObject } from '../../axis/axisOptions.ts';
import type { ChartItem, ValueKind } from '../chartOptions.ts';
import { strings } from '../chartTexts.ts';
import { isPie, isScatterBubble } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import {
  getGroupNames,
  getItemRecord,
  getSeriesCount,
  getSeriesItem,
  getSeriesLabel,
  getTargetVal,
  getVal,
  getXVal,
  getZVal,
  hasTimeAxis,
  isNested,
  toNumber,
} from '../data/items.ts';
import { type AxisName, getRefObjXVal } from '../data/referenceObjects.ts';
import { getSeriesType, isRangeSeries } from '../data/series.ts';
import { formatTime, formatVal, getValueFormat } from '../format/valueFormats.ts';

export interface TipRow {
  readonly name: string;
  readonly value: string;
}

/**
 * `satisfies` makes the compiler reject a new kind of value that has no text here. `timeRow`
 * replaces the text for "x", since its values are dates.
 */
const textKeys = {
  close: 'labelClose',
  group: 'labelGroup',
  high: 'labelHigh',
  label: 'labelValue',
  low: 'labelLow',
  open: 'labelOpen',
  q1: 'labelQ1',
  q2: 'labelQ2',
  q3: 'labelQ3',
  series: 'labelSeries',
  targetValue: 'labelTargetValue',
  value: 'labelValue',
  volume: 'labelVolume',
  x: 'labelX',
  y: 'labelY',
  y2: 'labelY',
  z: 'labelZ',
} as const satisfies Record<ValueKind, keyof typeof strings>;

/**
 * A translation from the application replaces the built-in text. An empty translation does so too.
 */
export const textOf = (chart: ChartView, key: keyof typeof strings) =>
  chart.getOptions().translations?.[key] ?? strings[key];

/** Returns no row for a kind of value that the application hides. */
function rowOf(
  chart: ChartView,
  kind: ValueKind,
  value: string | undefined,
  textKey: keyof typeof strings = textKeys[kind],
): TipRow[] {
  const { tooltipDisplay, tooltipLabel } = getValueFormat(chart, kind);
  // An empty text counts as no value, so there is never a name with nothing after it.
  if (!value || tooltipDisplay === 'off') return [];
  // From a list of labels, the last one is taken, as a single row has room for one name only. An
  // empty label falls back to the built-in text.
  const customName = typeof tooltipLabel === 'object' ? tooltipLabel.at(-1) : tooltipLabel;
  return [{ name: customName || textOf(chart, textKey), value }];
}

function numberRow(chart: ChartView, kind: ValueKind, value: number | null | undefined): TipRow[] {
  // Only missing values are left out. 0 is a value and gets its row.
  if (value === undefined || value === null) return [];
  return rowOf(chart, kind, formatVal(getValueFormat(chart, kind), value));
}

/** Returns a row for each level of nested groups if the application gives a list of labels, or a single row if not. */
function groupRows(chart: ChartView, group: number): TipRow[] {
  const { tooltipDisplay, tooltipLabel } = getValueFormat(chart, 'group');
  // On a time axis, `timeRow` shows the place of the item instead.
  if (hasTimeAxis(chart)) return [];
  const names = getGroupNames(chart, group);
  // Without a list of labels, the names of all levels share one row, separated by commas. A hidden
  // group also takes this path, because `rowOf` then returns no row.
  if (typeof tooltipLabel !== 'object' || tooltipDisplay === 'off') return rowOf(chart, 'group', names.join(', '));
  // A level beyond the end of the list gets the built-in name.
  return names.map((value, level) => ({ name: tooltipLabel[level] ?? textOf(chart, 'labelGroup'), value }));
}

/** Leaves out the only series of a chart if it has no name, unless the application asks for this row. */
function seriesRows(chart: ChartView, series: number): TipRow[] {
  const isRequested = getValueFormat(chart, 'series').tooltipDisplay === 'on';
  // Only a single series without a name is left out. One named "Won" keeps its row even if it is
  // alone.
  const isAlone = getSeriesCount(chart) === 1 && !getSeriesItem(chart, series)?.name;
  return isAlone && !isRequested ? [] : rowOf(chart, 'series', getSeriesLabel(chart, series));
}

/**
 * Returns a row only for a time axis. Other charts show the group instead, or the x value if they
 * are scatter or bubble charts.
 */
function timeRow(chart: ChartView, time: number | undefined): TipRow[] {
  if (time === undefined || !hasTimeAxis(chart)) return [];
  return rowOf(chart, 'x', formatTime(chart, getValueFormat(chart, 'x'), time), 'labelDate');
}

/**
 * The order of the fields is the order of the rows. "range" isn't a series type, but a key that
 * `valueRows` picks for series with low and high values.
 */
const fieldsOf: Readonly<Record<string, readonly (keyof ChartItem & ValueKind)[]>> = {
  candlestick: ['open', 'close', 'high', 'low', 'volume'],
  boxPlot: ['high', 'q3', 'q2', 'q1', 'low'],
  range: ['high', 'low'],
};

function valueRows(chart: ChartView, series: number, group: number, item?: number): TipRow[] {
  const value = getVal(chart, series, group, item);
  // An item nested in another one only has its value to show. Fields such as "high" or the target
  // belong to the outer item.
  if (isNested(item)) return numberRow(chart, 'value', value);
  if (isScatterBubble(chart)) {
    return [
      ...numberRow(chart, 'x', getXVal(chart, series, group)),
      ...numberRow(chart, 'y', value),
      ...numberRow(chart, 'z', getZVal(chart, series, group)),
    ];
  }
  // Being a range goes before the type: a bar series with low and high values lists these two.
  const fields = fieldsOf[isRangeSeries(chart, series) ? 'range' : getSeriesType(chart, series)];
  const record = getItemRecord(chart, series, group);
  // Fields without a number yield no row. If none is left, as with a box plot item that only has a
  // value, the value and target are listed below.
  const rows = (fields ?? []).flatMap((kind) => numberRow(chart, kind, toNumber(record?.[kind])));
  if (rows.length) return rows;
  return [...numberRow(chart, 'value', value), ...numberRow(chart, 'targetValue', getTargetVal(chart, series, group))];
}

/** Returns the rows of an item's tooltip: first the group and series, then the values. */
export function getTipRows(chart: ChartView, series: number, group: number, item?: number): readonly TipRow[] {
  // A pie has no row for the group, so its rows start with the series.
  return [
    ...(isPie(chart) ? [] : [...timeRow(chart, getXVal(chart, series, group)), ...groupRows(chart, group)]),
    ...seriesRows(chart, series),
    ...valueRows(chart, series, group, item),
  ];
}

export function getOtherTipRows(chart: ChartView, value: number): readonly TipRow[] {
  // The combined slice stands for several series, so a general text takes the place of a series
  // name.
  return [...rowOf(chart, 'series', textOf(chart, 'labelOther')), ...numberRow(chart, 'value', value)];
}

/** Returns the group, time or x value at which a reference object has one of its items. */
function refObjPlaceRows(chart: ChartView, refObj: ReferenceObject, index: number): readonly TipRow[] {
  const x = getRefObjXVal(chart, refObj, index);
  if (x === undefined) return [];
  // On a time axis, `groupRows` returns nothing, and on a group axis, `timeRow` doesn't. One place
  // is therefore never listed twice. The position is rounded because groups have whole numbers.
  return isScatterBubble(chart) ? numberRow(chart, 'x', x) : [...timeRow(chart, x), ...groupRows(chart, Math.round(x))];
}

/** `index` refers to the reference object's item under the pointer. Undefined if it has no items. */
export function getRefObjTipRows(
  chart: ChartView,
  refObj: ReferenceObject,
  axis: AxisName,
  index?: number,
): readonly TipRow[] {
  // Without an index, -1 finds no item, so the values come from the reference object itself. The
  // same happens if there is no item at the index.
  const { value, low, high } = refObj.items?.[index ?? -1] ?? refObj;
  const place = index === undefined ? [] : refObjPlaceRows(chart, refObj, index);
  const kind = axis === 'xAxis' ? 'x' : axis === 'yAxis' ? 'y' : 'y2';
  // Only the x axis can show times. Values on a y axis are formatted as numbers even if the chart
  // has a time axis.
  const isTime = axis === 'xAxis' && hasTimeAxis(chart);
  const formatNumber = (number: number) => {
    const format = getValueFormat(chart, kind);
    return isTime ? formatTime(chart, format, number) : formatVal(format, number);
  };
  // 0 gets a row, since only undefined means that the value isn't set.
  const createRow = (key: 'labelValue' | 'labelLow' | 'labelHigh', number: number | undefined) =>
    number === undefined ? [] : [{ name: textOf(chart, key), value: formatNumber(number) }];
  const name = refObj.text ? [{ name: textOf(chart, 'labelReference'), value: refObj.text }] : [];
  return [
    ...place,
    ...name,
    ...createRow('labelValue', value),
    ...createRow('labelHigh', high),
    ...createRow('labelLow', low),
  ];
}
