import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import { LayoutUtils } from '../../../plx/util/layoutUtils.ts';
import { bubbleSizes, xAxisBubbleRatio, yAxisBubbleRatio } from '../cacheKeys.ts';
import { isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getItemRecord, getSeriesIndices, getVal, getXVal, getZVal } from '../data/items.ts';
import { isSeriesRendered } from '../data/series.ts';
import { getHideAndShowBehavior } from '../interactionOptions.ts';
import { getBaselineScaling } from '../layout/axisUtils.ts';
import { asStyle } from '../style/levels.ts';

const SMALLEST = 6;
/** Of the shorter side of the plot area. */
const LARGEST_SHARE = 0.5;
/** For the labels of the axes, which take their room from the plot area after the sizes are known. */
const LABEL_WIDTH_IN_HEIGHTS = 2.4;
const LABEL_HEIGHT_IN_HEIGHTS = 1.6;
/** Where all values are the same. */
const RANGE_WITHOUT_EXTENT = { linear: 60, log: 6 };

type Direction = 'x' | 'y';

function extentOf(values: Iterable<number | undefined>): readonly [min: number, max: number] | undefined {
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) {
    if (value === undefined) continue;
    min = Math.min(min, value);
    max = Math.max(max, value);
  }
  return min <= max ? [min, max] : undefined;
}

/** Hidden series count where the axes don't follow when they are hidden. */
function* eachItem(chart: ChartView): Generator<readonly [series: number, group: number]> {
  const withHidden = getHideAndShowBehavior(chart) === 'withoutRescale';
  const count = getGroupCount(chart);
  for (const series of getSeriesIndices(chart)) {
    if (!withHidden && !isSeriesRendered(chart, series)) continue;
    for (let group = 0; group < count; group++) if (getItemRecord(chart, series, group)) yield [series, group];
  }
}

/** How much an axis has to show: in decades, where it is logarithmic. */
export function getAxisValueRange(chart: ChartView, direction: Direction): number {
  const options = (direction === 'x' ? chart.getOptions().xAxis : chart.getOptions().yAxis) ?? {};
  const getValue = direction === 'x' ? getXVal : getVal;
  const data = extentOf([...eachItem(chart)].map(([series, group]) => getValue(chart, series, group))) ?? [0, 0];
  const isLog = options.scale === 'log';
  const beginsAtZero = !isLog && getBaselineScaling(chart, direction) === 'zero';
  const min = options.min ?? (beginsAtZero ? Math.min(0, data[0]) : data[0]);
  const max = options.max ?? (beginsAtZero ? Math.max(0, data[1]) : data[1]);
  if (isLog && min > 0 && max > 0) return min === max ? RANGE_WITHOUT_EXTENT.log : Math.log10(max / min);
  return min === max ? RANGE_WITHOUT_EXTENT.linear : max - min;
}

/**
 * Gives every bubble its diameter, and tells the axes how much of their range a pixel stands for, so that the outermost bubbles
 * find room.
 */
export function calcBubbleSizes(chart: ChartView, space: Rectangle): void {
  const items = [...eachItem(chart)];
  const largest = LARGEST_SHARE * Math.min(space.w, space.h);
  const [min, max] = extentOf(items.map(([series, group]) => getZVal(chart, series, group))) ?? [0, 0];
  for (const [series, group] of items) {
    const size = LayoutUtils.getBubbleSize(getZVal(chart, series, group) ?? 0, min, max, SMALLEST, largest);
    chart.getOptionsCache().putToCachedMap2D(bubbleSizes, series, group, size);
  }

  const { xAxis, yAxis } = chart.getOptions();
  const heightOf = (axis: typeof xAxis) =>
    TextUtils.getTextStringHeight(chart.getCtx(), asStyle(axis?.tickLabel?.style));
  const polar = isPolar(chart);
  const width = polar ? Number.POSITIVE_INFINITY : space.w - LABEL_WIDTH_IN_HEIGHTS * heightOf(yAxis);
  const height = polar ? chart.getRadius() : space.h - LABEL_HEIGHT_IN_HEIGHTS * heightOf(xAxis);
  const ratio = (direction: Direction, room: number) =>
    getAxisValueRange(chart, direction) / Math.max(1, room - largest / 2);
  chart.getCache().putToCache(xAxisBubbleRatio, ratio('x', width));
  chart.getCache().putToCache(yAxisBubbleRatio, ratio('y', height));
}
