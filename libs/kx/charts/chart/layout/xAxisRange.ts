import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { isBLAC, isHorizontal } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, hasTimeAxis } from '../data/items.ts';
import { getAxisOptions, getTickLabelHeight, hasGroupAxis } from './axisUtils.ts';
import { getMinMaxVal, type Range } from './dataRange.ts';
import { getAxisOffset, getGivenViewport, type Viewport } from './xAxisViewport.ts';

/** Returns the whole range that the user can scroll through. */
export function getXAxisGlobalMinMax(chart: ChartView): Range {
  const { min, max } = getAxisOptions(chart, 'x');
  const data = hasGroupAxis(chart) ? { min: 0, max: getGroupCount(chart) - 1 } : getMinMaxVal(chart, 'x');
  const step = hasTimeAxis(chart) ? (data.max - data.min) / Math.max(1, getGroupCount(chart) - 1) : 1;
  const beyond = isBLAC(chart) ? getAxisOffset(chart) * step : 0;
  return { min: min ?? data.min - beyond, max: max ?? data.max + beyond };
}

/** Returns the visible range. With `usesGlobal`, ends that the options leave open are those of the whole range. */
export function getXAxisViewportMinMax(chart: ChartView, usesGlobal: boolean): Viewport {
  const { min, max } = getGivenViewport(chart);
  if (!usesGlobal || (min !== undefined && max !== undefined)) return { min, max };
  const whole = getXAxisGlobalMinMax(chart);
  return { min: min ?? whole.min, max: max ?? whole.max };
}

/**
 * Shows only the first or last groups if not all labels fit. Each render recalculates this for its size, and first
 * removes the result of the previous one. A range set by the user or the application is kept.
 */
export function applyInitialZooming(
  chart: ChartView,
  { w, h }: Pick<Rectangle, 'w' | 'h'>,
  getLabelHeight = () => getTickLabelHeight(chart, 'x'),
): void {
  const options = chart.getOptions();
  const { initialZooming = 'none', zoomAndScroll = 'off' } = options;
  if (!isBLAC(chart) || zoomAndScroll === 'off' || initialZooming === 'none') return;
  const isLast = initialZooming === 'last';
  options.xAxis ??= {};
  const axis = options.xAxis;
  if (options._initialZoomed) axis[isLast ? 'viewportMin' : 'viewportMax'] = undefined;
  const given = getGivenViewport(chart);
  if ((isLast ? given.min : given.max) !== undefined) return;

  const steps = getGroupCount(chart) - 1;
  const room = isHorizontal(chart) ? h : w;
  const fitting = Math.floor(room / (2 * getLabelHeight())) + getAxisOffset(chart);
  if (steps <= fitting) return;
  const range = hasGroupAxis(chart) ? { min: 0, max: steps } : getMinMaxVal(chart, 'x');
  const extent = (fitting / steps) * (range.max - range.min);
  if (isLast) axis.viewportMin = Math.max((given.max ?? range.max) - extent, range.min);
  else axis.viewportMax = Math.min((given.min ?? range.min) + extent, range.max);
  options._initialZoomed = true;
}
