/*
 * Determines the text and style of the labels on items and stacks. The text starts from the item's
 * own label or the stack's cumulative value, is formatted, and is then offered to the
 * application's callback, whose answer may replace it. Answers and default labels go through the
 * same text conversion, and a failing callback falls back to the default label. Styles are merged
 * from the general to the specific, with a readable text color put in where the label lies on its
 * shape.
 */
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { StyleOption } from '../../axis/axisOptions.ts';
import { isBubble } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getDataItem, getGroup, getNestedRecord, getSeriesIndices, isNested } from '../data/items.ts';
import { getSeriesType, isDataItemRendered } from '../data/series.ts';
import { getCumulativeVal, isStacked } from '../data/stacks.ts';
import { formatLabel, formatVal, getValueFormat } from '../format/valueFormats.ts';
import { getPattern } from './colors.ts';
import { getDataContext } from './contexts.ts';
import { asStyle, getStyleDefaults, levelsOf } from './levels.ts';

/** Items with a range have a label at each end. */
export type LabelEnd = 'low' | 'high';

type Label = string | number;

/**
 * The element type includes undefined so that `includes` accepts a position that isn't set.
 */
const insidePositions: readonly (string | undefined)[] = ['center', 'inBottom', 'inTop', 'inRight', 'inLeft'];

function ownLabel(chart: ChartView, series: number, group: number, item: number | undefined, end?: LabelEnd) {
  const data = isNested(item) ? getNestedRecord(chart, series, group, item) : getDataItem(chart, series, group);
  const label = typeof data === 'object' ? data.label : undefined;
  const isPair = Array.isArray(label);
  // A single label belongs to the low end only, so that it isn't drawn twice. For ['3', '9'], the
  // high end gets '9', and the low end or no end gets '3'.
  if (end === 'high') return isPair ? label[1] : undefined;
  return isPair ? label[0] : label;
}

export function getDefaultDataLabel(
  chart: ChartView,
  series: number,
  group: number,
  item?: number,
  end?: LabelEnd,
  isStackLabel = false,
): string | undefined {
  const label = isStackLabel ? getCumulativeVal(chart, series, group) : ownLabel(chart, series, group, item, end);
  // Numeric labels of items and stacks are formatted as labels; anything else becomes plain text
  // or undefined.
  return typeof label === 'number' ? formatLabel(getValueFormat(chart, 'label'), label) : textOf(chart, label);
}

/** If the application's callback returns a text, it replaces the label. */
export function getDataLabel(
  chart: ChartView,
  series: number,
  group: number,
  item?: number,
  end?: LabelEnd,
  isStackLabel = false,
): string | undefined {
  const label = getDefaultDataLabel(chart, series, group, item, end, isStackLabel);
  const { stackLabelProvider } = chart.getOptions();
  // Item labels are customized by `dataLabel` and stack labels by `stackLabelProvider`; no label
  // passes through both.
  if (!isStackLabel) return customizeLabel(chart, label, series, group, item);
  return attempt(chart, label, () => stackLabelProvider?.(getStackLabelContext(chart, group)));
}

/** Lets the application replace the label of an item. */
export function customizeLabel(
  chart: ChartView,
  label: string | undefined,
  series: number,
  group: number,
  item?: number,
): string | undefined {
  const { dataLabel } = chart.getOptions();
  // The default label is added after the spread, so the callback can build on the text that would
  // be shown otherwise.
  return attempt(chart, label, () => dataLabel?.({ ...getDataContext(chart, series, group, item), label }));
}

function attempt(
  chart: ChartView,
  label: string | undefined,
  write: () => Label | null | undefined,
): string | undefined {
  try {
    // The answer is turned into text before the fallback is chosen. A numeric 0 is therefore
    // formatted like other numbers instead of being dropped as falsy.
    return textOf(chart, write()) || label;
  } catch (error) {
    // An error in a label must not prevent the rest of the chart from being drawn.
    chart.reportError('Failed to get a label from the application:', error);
    return label;
  }
}

function textOf(chart: ChartView, label: unknown): string | undefined {
  if (typeof label === 'number') return formatVal(getValueFormat(chart, 'label'), label);
  // Null counts as an object for `typeof`, so it yields no text, just like undefined and real
  // objects.
  return label === undefined || typeof label === 'object' ? undefined : String(label);
}

/** Returns the style for one end, if the style is a pair. */
export function _parseLowHighArray(
  style: StyleOption | readonly StyleOption[] | undefined,
  end?: LabelEnd,
): CSSStyle | undefined {
  // The explicit type predicate is needed because `Array.isArray` alone doesn't narrow a readonly
  // array properly.
  const isPair = (value: typeof style): value is readonly StyleOption[] => Array.isArray(value);
  return asStyle(isPair(style) ? style[end === 'high' ? 1 : 0] : style);
}

export function getDataLabelStyle(
  chart: ChartView,
  seriesIndex: number,
  group: number,
  item: number | undefined,
  dataColor: string | undefined,
  position: string | undefined,
  end?: LabelEnd,
): CSSStyle {
  const { nested, item: itemOptions } = levelsOf(chart, seriesIndex, group, item);
  const { _dataLabelStyle, dataLabelStyle } = getStyleDefaults(chart);
  const liesOnItem =
    (getSeriesType(chart, seriesIndex) === 'bar' || isBubble(chart)) && insidePositions.includes(position);
  const hasPattern = getPattern(chart, seriesIndex, group, item) !== undefined;
  // A contrasting color is needed only if the label covers its shape: a bar or bubble with an
  // inside position. On a pattern the text is black, because the item's color alone doesn't tell
  // what lies behind it.
  const readableStyle =
    dataColor && liesOnItem
      ? new CSSStyle({ color: hasPattern ? '#000000' : ColorUtils.getContrastingTextColor(dataColor) })
      : undefined;
  // The order sets the priority, with later styles replacing earlier ones. Application styles can
  // thus override the readable color, except in high contrast mode, where it's repeated at the end
  // to win over them.
  return CSSStyle.mergeStyles([
    asStyle(_dataLabelStyle),
    readableStyle,
    _parseLowHighArray(dataLabelStyle, end),
    _parseLowHighArray(itemOptions?.labelStyle, end),
    _parseLowHighArray(nested?.labelStyle, end),
    Agent.isHighContrast() ? readableStyle : undefined,
  ]);
}

export const isStackLabelRendered = (chart: ChartView) => chart.getOptions().stackLabel === 'on' && isStacked(chart);

/** Returns the data for the callback that labels a stack. */
export function getStackLabelContext(chart: ChartView, group: number) {
  // Items that aren't rendered are left out of both the data and the choice of the last series.
  const shownSeries = getSeriesIndices(chart).filter((series) => isDataItemRendered(chart, series, group));
  const data = shownSeries.map((series) => getDataContext(chart, series, group));
  // The cumulative value at the last shown series is the stack's total. If series 0 and 2 are
  // shown, it's read at series 2. A group without shown items has no value, and the `?? 0` only
  // satisfies the type checker.
  return {
    groups: getGroup(chart, group),
    data,
    value: shownSeries.length ? getCumulativeVal(chart, shownSeries.at(-1) ?? 0, group) : undefined,
  };
}
