/*
 * Converts between points of the chart and values of its axes, in both directions. Axis
 * coordinates start at the corner of the plot area, so getValsAt subtracts that corner before it
 * asks the axes, and getCursorPoint adds it at the end.
 */
import { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { ChartOptions } from './chartOptions.ts';
import { isBLAC, isHorizontal, isPolar } from './chartTypes.ts';
import type { ChartView } from './contract.ts';
import { getGroupIdx } from './data/items.ts';
import { convertAxisCoord } from './plotCoords.ts';

type CursorPosition = ChartOptions['dataCursorPosition'];

/** Returns the values of the axes at a point of the chart. */
export function getValsAt(chart: ChartView, x: number, y: number): ReturnType<ChartView['getValsAt']> {
  const space = chart.__getPlotAreaSpace();
  const [left, top] = [x - space.x, y - space.y];
  if (isPolar(chart)) {
    const [dx, dy] = [left - space.w / 2, top - space.h / 2];
    // Zero is at the top and angles grow clockwise. A point right of the center gives π/2; one to
    // the left gives -π/2, which becomes 3π/2 below.
    const angle = Math.atan2(dx, -dy);
    return {
      x: chart.xAxis?.getValAt(angle < 0 ? angle + 2 * Math.PI : angle),
      y: chart.yAxis?.getValAt(Math.hypot(dx, dy)),
    };
  }
  const [alongX, alongY] = isHorizontal(chart) ? [top, left] : [left, top];
  return { x: chart.xAxis?.getValAt(alongX), y: chart.yAxis?.getValAt(alongY), y2: chart.y2Axis?.getValAt(alongY) };
}

function xCoordOf(chart: ChartView, x: unknown): number | undefined {
  if (x === undefined || x === null) return undefined;
  if (!chart.xAxis?.isGroupAxis()) return chart.xAxis?.getCoordAt(Number(x));
  const group = getGroupIdx(chart, x);
  // A number that matches no group counts as an index, so 0.5 lies halfway between the first two
  // groups.
  return chart.xAxis.getCoordAt(group < 0 ? Number(x) : group);
}

function yCoordOf(chart: ChartView, { y, y2 }: NonNullable<CursorPosition>): number | undefined {
  if (!isBLAC(chart)) return chart.yAxis?.getCoordAt(y);
  // Values outside the visible range move to the nearest edge here, while other chart types get no
  // cursor. If both are given, y wins over y2.
  return y === undefined ? chart.y2Axis?.getBoundedCoordAt(y2) : chart.yAxis?.getBoundedCoordAt(y);
}

/** Returns the position of the data cursor in the chart. Undefined if there is none. */
export function getCursorPoint(chart: ChartView, position: CursorPosition): Point | undefined {
  if (!position) return undefined;
  const [x, y] = [xCoordOf(chart, position.x), yCoordOf(chart, position)];
  if (x === undefined || y === undefined) return undefined;
  const space = chart.__getPlotAreaSpace();
  const point = convertAxisCoord(chart, x, y, new Rectangle(0, 0, space.w, space.h));
  return new Point(space.x + point.x, space.y + point.y);
}
