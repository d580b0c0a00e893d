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

const SMALLEST_DIAMETER = 6;
/** Diameter of the largest bubble, as a share of the plot area's shorter side. */
const LARGEST_SHARE = 0.5;
/**
 * Estimated size of the axis labels, in line heights. They take up space of the plot area after the bubble sizes are
 * computed.
 */
const LABEL_WIDTH_IN_HEIGHTS = 2.4;
const LABEL_HEIGHT_IN_HEIGHTS = 1.6;
/** Range of an axis whose values are all the same. */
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

/** Includes hidden series if the axes don't rescale when series are hidden. */
function* eachItem(chart: ChartView): Generator<readonly [series: number, group: number]> {
  const withHidden = getHideAndShowBehavior(chart) === 'withoutRescale';
  const count = getGroupCount(chart);
  for (const series of getSeriesIndices(chart)) {
    if (!withHidden && !isSeriesRendered(chart, series)) continue;
    for (let group = 0; group < count; group++) if (getItemRecord(chart, series, group)) yield [series, group];
  }
}

/** Returns the size of an axis's range. A logarithmic axis counts decades. */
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
 * Sets the diameter of each bubble. Also stores the axis values per pixel, so that the axes make room for the outermost
 * bubbles.
 */
export function calcBubbleSizes(chart: ChartView, space: Rectangle): void {
  const items = [...eachItem(chart)];
  const largestDiameter = LARGEST_SHARE * Math.min(space.w, space.h);
  const [min, max] = extentOf(items.map(([series, group]) => getZVal(chart, series, group))) ?? [0, 0];
  for (const [series, group] of items) {
    const size = LayoutUtils.getBubbleSize(
      getZVal(chart, series, group) ?? 0,
      min,
      max,
      SMALLEST_DIAMETER,
      largestDiameter,
    );
    chart.getOptionsCache().putToCachedMap2D(bubbleSizes, series, group, size);
  }

  const { xAxis, yAxis } = chart.getOptions();
  const getLabelHeight = (axis: typeof xAxis) =>
    TextUtils.getTextStringHeight(chart.getCtx(), asStyle(axis?.tickLabel?.style));
  const polar = isPolar(chart);
  const width = polar ? Number.POSITIVE_INFINITY : space.w - LABEL_WIDTH_IN_HEIGHTS * getLabelHeight(yAxis);
  const height = polar ? chart.getRadius() : space.h - LABEL_HEIGHT_IN_HEIGHTS * getLabelHeight(xAxis);
  const getRatio = (direction: Direction, length: number) =>
    getAxisValueRange(chart, direction) / Math.max(1, length - largestDiameter / 2);
  chart.getCache().putToCache(xAxisBubbleRatio, getRatio('x', width));
  chart.getCache().putToCache(yAxisBubbleRatio, getRatio('y', height));
}
