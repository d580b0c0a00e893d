import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { isBubble, isHorizontal, isPolar } from './chartTypes.ts';
import type { ChartView, PlotPoint } from './contract.ts';
import { getHighVal, getLowVal, getVal, getXVal, isNested } from './data/items.ts';
import { isAssignedToY2, isRangeSeries } from './data/series.ts';
import { getCumulativeVal } from './data/stacks.ts';

/** Returns the point at a radius and an angle. The angle is in radians, clockwise from the top. */
export function polarToCartesian(radius: number, angle: number, { x, y, w, h }: Rectangle): PlotPoint {
  return { x: x + w / 2 + radius * Math.sin(angle), y: y + h / 2 - radius * Math.cos(angle) };
}

/**
 * Converts coordinates of the two axes to a point in the plot area. In a polar chart, they are an angle and a radius.
 */
export function convertAxisCoord(chart: ChartView, x: number, y: number, plotArea: Rectangle): PlotPoint {
  if (isPolar(chart)) return polarToCartesian(y, x, plotArea);
  return isHorizontal(chart) ? { x: y, y: x } : { x, y };
}

export const getValueAxis = (chart: ChartView, series: number) =>
  isAssignedToY2(chart, series) ? chart.y2Axis : chart.yAxis;

const middle = (first: number | undefined, second: number | undefined) =>
  first === undefined || second === undefined ? undefined : (first + second) / 2;

/**
 * Returns the center of an item's marker. Undefined outside the visible range, except for bubbles, which can extend
 * into it.
 */
export function getMarkerPos(
  chart: ChartView,
  series: number,
  group: number,
  item: number | undefined,
  plotArea: Rectangle,
): PlotPoint | undefined {
  const axis = getValueAxis(chart, series);
  const value = isNested(item) ? getVal(chart, series, group, item) : getCumulativeVal(chart, series, group);
  const xValue = getXVal(chart, series, group);
  const polar = isPolar(chart);
  let [x, y] = [chart.xAxis?.getCoordAt(xValue), axis?.getCoordAt(value)];
  if (isBubble(chart)) {
    if (polar && value !== undefined && axis && value < axis.getViewportMin()) return undefined;
    if (!polar) x = chart.xAxis?.getUnboundedCoordAt(xValue);
    y = axis?.getUnboundedCoordAt(value);
  } else if (isRangeSeries(chart, series)) {
    y = middle(axis?.getCoordAt(getLowVal(chart, series, group)), axis?.getCoordAt(getHighVal(chart, series, group)));
  }
  return x === undefined || y === undefined ? undefined : convertAxisCoord(chart, x, y, plotArea);
}
