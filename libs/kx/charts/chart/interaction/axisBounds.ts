import type { Id } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import type { MarqueeArea } from '../../../plx/input/eventFactory.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { isBLAC, isHorizontal } from '../chartTypes.ts';
import type { ChartAxisView, ChartView } from '../contract.ts';
import { getGroup, getGroupCount } from '../data/items.ts';
import { getZoomDir } from '../interactionOptions.ts';

interface AxisRange {
  readonly min: number;
  readonly max: number;
  readonly unchanged: boolean;
}

/** Range that the axes should show. Undefined for axes that the chart doesn't have, or that don't change. */
export interface AxisBounds {
  readonly xMin?: number | undefined;
  readonly xMax?: number | undefined;
  readonly yMin?: number | undefined;
  readonly yMax?: number | undefined;
  readonly y2Min?: number | undefined;
  readonly y2Max?: number | undefined;
  readonly startGroup?: Id;
  readonly endGroup?: Id;
  readonly unchanged?: boolean;
}

type Pair = readonly [number, number];
type PlottedChart = ChartView & { getPlotArea(): Displayable | undefined };

const isSame = (one: number, other: number) => Math.abs(one - other) <= 1e-9 * Math.max(1, Math.abs(one));

/** Converts a range of the linear scale to the values of the axis. */
export function getActualMinMax(axis: ChartAxisView, linearMin: number, linearMax: number): AxisRange {
  return {
    min: axis.linearToActual(linearMin) ?? linearMin,
    max: axis.linearToActual(linearMax) ?? linearMax,
    unchanged: isSame(linearMin, axis.getLinearViewportMin()) && isSame(linearMax, axis.getLinearViewportMax()),
  };
}

/** Returns the groups at the ends of a range of the x axis. Each group extends half a step to both sides. */
export function getAxisStartEndGroup(
  chart: ChartView,
  min: number,
  max: number,
): Pick<AxisBounds, 'startGroup' | 'endGroup'> {
  const count = getGroupCount(chart);
  if (!chart.xAxis?.isGroupAxis() || count === 0) return {};
  const at = (index: number) => getGroup(chart, Math.min(count - 1, Math.max(0, index)));
  return { startGroup: at(Math.floor(min + 0.5)), endGroup: at(Math.ceil(max - 0.5)) };
}

/** Moves a range into the whole range of the axis. Keeps its extent if that fits. */
export function limitToGlobal(axis: ChartAxisView, [min, max]: Pair): Pair {
  const [globalMin, globalMax] = [axis.getLinearGlobalMin(), axis.getLinearGlobalMax()];
  if (max - min >= globalMax - globalMin) return [globalMin, globalMax];
  if (min < globalMin) return [globalMin, globalMin + (max - min)];
  return max > globalMax ? [globalMax - (max - min), globalMax] : [min, max];
}

/** Returns the new range when the edges of the visible range move by these pixels. */
function moveRange(axis: ChartAxisView, firstShift: number, lastShift: number): AxisRange {
  const [min, max] = [axis.getLinearViewportMin(), axis.getLinearViewportMax()];
  if (firstShift === lastShift && axis.isFullViewport()) return getActualMinMax(axis, min, max);
  const valueAt = (coord: number) => axis.getUnboundedLinearValAt(coord) ?? 0;
  const zero = valueAt(0);
  // On a vertical value axis, or in right-to-left languages, values can grow while coordinates decrease.
  const [lower, upper] = valueAt(1) < zero ? [lastShift, firstShift] : [firstShift, lastShift];
  const [minChange, maxChange] = [valueAt(lower) - zero, valueAt(upper) - zero];
  const minExtent = axis.getMinExtent();
  const isTooNarrow = firstShift !== lastShift && max + maxChange - (min + minChange) < minExtent;
  const share = isTooNarrow ? (max - min - minExtent) / (minChange - maxChange) : 1;
  return getActualMinMax(axis, ...limitToGlobal(axis, [min + minChange * share, max + maxChange * share]));
}

/** Returns the new ranges when the edges of the plot area move by these pixels. A pan moves opposite edges equally. */
export function getAxisBoundsByDelta(
  chart: ChartView,
  dxMin: number,
  dxMax: number,
  dyMin: number,
  dyMax: number,
): AxisBounds {
  const [alongX, alongY] = isHorizontal(chart)
    ? ([
        [dyMin, dyMax],
        [dxMin, dxMax],
      ] as const)
    : ([
        [dxMin, dxMax],
        [dyMin, dyMax],
      ] as const);
  const direction = getZoomDir(chart);
  const x = direction === 'y' ? undefined : chart.xAxis && moveRange(chart.xAxis, ...alongX);
  const y = direction === 'x' ? undefined : chart.yAxis && moveRange(chart.yAxis, ...alongY);
  const y2 = chart.y2Axis && moveRange(chart.y2Axis, ...alongY);
  // Only scatter and bubble charts can change the range of the value axes.
  const unchanged = (x?.unchanged ?? true) && (isBLAC(chart) || (y?.unchanged ?? true));
  return boundsOf(chart, x, y, y2, unchanged);
}

function boundsOf(chart: ChartView, x?: AxisRange, y?: AxisRange, y2?: AxisRange, unchanged = false): AxisBounds {
  return {
    xMin: x?.min,
    xMax: x?.max,
    yMin: y?.min,
    yMax: y?.max,
    y2Min: y2?.min,
    y2Max: y2?.max,
    ...(x && getAxisStartEndGroup(chart, x.min, x.max)),
    unchanged,
  };
}

function rangeBetween(axis: ChartAxisView, [from, to]: Pair, limitsExtent: boolean): AxisRange {
  const ends = [axis.getUnboundedLinearValAt(from) ?? 0, axis.getUnboundedLinearValAt(to) ?? 0] as const;
  let [min, max] = [Math.min(...ends), Math.max(...ends)];
  const missingExtent = axis.getMinExtent() - (max - min);
  if (limitsExtent && missingExtent > 0) [min, max] = [min - missingExtent / 2, max + missingExtent / 2];
  return getActualMinMax(axis, ...limitToGlobal(axis, [min, max]));
}

/** Converts a marquee to the coordinates of the plot area. */
export function toPlotArea(
  chart: PlottedChart,
  { x, y, w, h }: MarqueeArea,
): { x: Pair | undefined; y: Pair | undefined } {
  const toLocal = (point: Point) => chart.getPlotArea()?.stageToLocal(point) ?? point;
  const from = toLocal(new Point(x ?? 0, y ?? 0));
  const to = toLocal(new Point((x ?? 0) + (w ?? 0), (y ?? 0) + (h ?? 0)));
  return { x: x === undefined ? undefined : [from.x, to.x], y: y === undefined ? undefined : [from.y, to.y] };
}

/**
 * Returns the ranges inside a marquee. `limitsExtent` extends them to the smallest range that an axis can show, for
 * zooming.
 */
export function getAxisBounds(chart: PlottedChart, area: MarqueeArea, limitsExtent: boolean): AxisBounds {
  const local = toPlotArea(chart, area);
  const [alongX, alongY] = isHorizontal(chart) ? [local.y, local.x] : [local.x, local.y];
  const rangeOf = (axis: ChartAxisView | undefined, pair: Pair | undefined) =>
    axis && pair && rangeBetween(axis, pair, limitsExtent);
  return boundsOf(chart, rangeOf(chart.xAxis, alongX), rangeOf(chart.yAxis, alongY), rangeOf(chart.y2Axis, alongY));
}

/** Makes the upper left corner the start of the marquee, wherever the user began. */
export function adjustBounds<Area extends MarqueeArea>(area: Area): Area {
  const { x, y, w = 0, h = 0 } = area;
  return {
    ...area,
    ...(x !== undefined && w < 0 && { x: x + w, w: -w }),
    ...(y !== undefined && h < 0 && { y: y + h, h: -h }),
  };
}
