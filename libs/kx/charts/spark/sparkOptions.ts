/*
 * Translates the few options of a spark chart into those of an ordinary chart with one series and
 * hidden axes. Items are first brought into one form, then the marked ones get their colors by
 * index, and their dates decide between a time axis and plain indexes. The inset is calculated
 * separately, as the caller has to shrink the chart before drawing it. Gaps in the data keep their
 * place throughout, because marks, groups and items are matched by index.
 */
import type { BaseOptions } from '../../plx/component/contract.ts';
import type { AxisOptions, ReferenceObject, StyleOption } from '../axis/axisOptions.ts';
import type { ChartItem, ChartOptions, LineType } from '../chart/chartOptions.ts';
import { toNumber, toTime } from '../chart/data/items.ts';

export interface SparkItem extends ChartItem {
  readonly date?: unknown;
}

export interface SparkChartOptions extends BaseOptions {
  skin?: string;
  type?: 'line' | 'area' | 'lineWithArea' | 'bar';
  items?: readonly (SparkItem | number | null)[];
  referenceObjects?: readonly ReferenceObject[];
  tooltip?: { readonly renderer?: (context: object) => unknown };
  shortDesc?: string;
  emptyText?: string;
  color?: string;
  areaColor?: string;
  areaSvgClassName?: string;
  areaSvgStyle?: StyleOption;
  svgClassName?: string;
  svgStyle?: StyleOption;
  firstColor?: string;
  lastColor?: string;
  highColor?: string;
  lowColor?: string;
  visualEffects?: 'auto' | 'none';
  baselineScaling?: 'zero' | 'min';
  barSpacing?: 'auto' | 'pixel' | 'subpixel';
  barGapRatio?: number;
  lineWidth?: number;
  lineStyle?: string;
  lineType?: LineType;
  markerShape?: string;
  markerSize?: number;
  _statusMessageStyle?: StyleOption;
  _selectingCursor?: boolean;
}

/**
 * Shared by both axes. The y axis adds its baseline and reference objects to a copy.
 */
const hiddenAxis: AxisOptions = {
  rendered: 'off',
  axisLine: { rendered: 'off' },
  majorTick: { rendered: 'off' },
  tickLabel: { rendered: 'off' },
};

/**
 * Turns gaps into undefined, so that the functions below have to deal with only one kind of
 * missing item.
 */
const asItem = (item: SparkItem | number | null): SparkItem | undefined =>
  typeof item === 'number' ? { value: item } : (item ?? undefined);
/**
 * A range without a value counts by its upper end, even in the search for the lowest item: one
 * from 2 to 8 counts as 8.
 */
const getItemValue = (item: SparkItem | undefined) => toNumber(item?.value) ?? toNumber(item?.high);

/**
 * Returns the colors of marked items, by index. The first and last item's colors take precedence over those of the
 * extremes.
 */
function getMarks(items: readonly (SparkItem | undefined)[], options: SparkChartOptions): ReadonlyMap<number, string> {
  // Items without a number stay in this list as undefined, so that its indexes are those of the
  // items.
  const values = items.map(getItemValue);
  const definedValues = values.filter((value) => value !== undefined);
  const marks = new Map<number, string>();
  // A later mark replaces an earlier one at the same index, so the order of the calls below
  // decides which color wins. Without a color, the earlier mark remains.
  const mark = (index: number, color: string | undefined) => {
    if (color && index >= 0) marks.set(index, color);
  };
  if (definedValues.length === 0) return marks;
  const [low, high] = [Math.min(...definedValues), Math.max(...definedValues)];
  // All items that share an extreme are marked. If all values are equal, each one is both, and the
  // color for the highest wins.
  for (const [index, value] of values.entries()) {
    if (value === low) mark(index, options.lowColor);
    if (value === high) mark(index, options.highColor);
  }
  // Skips gaps at the start, as the search for the last item does at the end. For a single defined
  // value, the last color replaces the first.
  mark(
    values.findIndex((value) => value !== undefined),
    options.firstColor,
  );
  mark(
    values.findLastIndex((value) => value !== undefined),
    options.lastColor,
  );
  return marks;
}

/** Returns the space that lines and markers need around their points, in pixels. */
export function getInset({ type, lineWidth = 1, markerSize = 0, ...colors }: SparkChartOptions): number {
  // Bars stay within their own area, so they need no space around it.
  if (type === 'bar') return 0;
  const hasMarks = colors.firstColor || colors.lastColor || colors.highColor || colors.lowColor;
  // Half of a line or marker reaches beyond its point. A marker of 5 on a line of 1 needs 2.5
  // pixels, rounded up to 3. Without marks, the line alone needs 1.
  return Math.ceil((hasMarks ? Math.max(markerSize, lineWidth) : lineWidth) / 2);
}

/** Returns the options of the chart that draws a spark chart: a single series without any margins. */
export function toChartOptions(options: SparkChartOptions): ChartOptions {
  const items = (options.items ?? []).map(asItem);
  const marks = getMarks(items, options);
  const times = items.map((item) => toTime(item?.date));
  // The check of the length matters, as every() is true for an empty list.
  const isOverTime = items.length > 0 && times.every((time) => time !== undefined);
  const isBarChart = options.type === 'bar';
  const { animationDuration, barGapRatio, barSpacing, lineStyle, lineType, lineWidth, markerShape, markerSize } =
    options;
  // Settings that are undefined are left out of the style defaults instead of being passed on as
  // undefined. Numbers are compared with undefined, so that a line width of 0 isn't lost.
  return {
    _isSpark: true,
    type: options.type ?? 'line',
    animationOnDisplay: options.animationOnDisplay ?? 'none',
    animationOnDataChange: options.animationOnDataChange ?? 'none',
    emptyText: options.emptyText ?? '',
    timeAxisType: isOverTime ? 'enabled' : 'disabled',
    groups: isOverTime ? times.map(Number) : items.map((_item, index) => index),
    series: [
      {
        items: items.map((item, index) => {
          // The item is spread last, so its own color wins over that of the mark. A line shows a
          // marker at this item, while a bar only changes its color.
          const color = marks.get(index);
          return item && color
            ? { color, ...(!isBarChart && { markerDisplayed: 'on' as const }), ...item }
            : (item ?? null);
        }),
        ...(options.color && { color: options.color }),
        ...(options.areaColor && { areaColor: options.areaColor }),
        ...(options.svgClassName && { svgClassName: options.svgClassName }),
        ...(options.svgStyle && { svgStyle: options.svgStyle }),
        ...(options.areaSvgClassName && { areaSvgClassName: options.areaSvgClassName }),
        ...(options.areaSvgStyle && { areaSvgStyle: options.areaSvgStyle }),
      },
    ],
    xAxis: hiddenAxis,
    yAxis: {
      ...hiddenAxis,
      baselineScaling: options.baselineScaling ?? 'min',
      referenceObjects: options.referenceObjects ?? [],
    },
    legend: { rendered: 'off' },
    layout: { verticalAxisGap: 0, tickLabelGapWidth: 0, tickLabelGapHeight: 0 },
    styleDefaults: {
      ...(animationDuration !== undefined && { animationDuration }),
      ...(barGapRatio !== undefined && { barGapRatio }),
      ...(barSpacing && { barSpacing }),
      ...(lineStyle && { lineStyle }),
      ...(lineType && { lineType }),
      ...(lineWidth !== undefined && { lineWidth }),
      ...(markerShape && { markerShape }),
      ...(markerSize !== undefined && { markerSize }),
      dataItemGaps: '0%',
    },
  };
}
