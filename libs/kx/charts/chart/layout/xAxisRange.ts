import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { isBLAC, isHorizontal } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, hasTimeAxis } from '../data/items.ts';
import { getAxisOptions, getTickLabelHeight, hasGroupAxis } from './axisUtils.ts';
import { getMinMaxVal, type Range } from './dataRange.ts';
import { getAxisOffset, getRequestedViewport, type Viewport } from './xAxisViewport.ts';

/** Returns the whole range that the user can scroll through. */
export function getXAxisGlobalMinMax(chart: ChartView): Range {
  const { min, max } = getAxisOptions(chart, 'x');
  const data = hasGroupAxis(chart) ? { min: 0, max: getGroupCount(chart) - 1 } : getMinMaxVal(chart, 'x');
  const step = hasTimeAxis(chart) ? (data.max - data.min) / Math.max(1, getGroupCount(chart) - 1) : 1;
  const offset = isBLAC(chart) ? getAxisOffset(chart) * step : 0;
  return { min: min ?? data.min - offset, max: max ?? data.max + offset };
}

/** Returns the visible range. With `usesGlobal`, ends that the options leave open are those of the whole range. */
export function getXAxisViewportMinMax(chart: ChartView, usesGlobal: boolean): Viewport {
  const { min, max } = getRequestedViewport(chart);
  if (!usesGlobal || (min !== undefined && max !== undefined)) return { min, max };
  const globalRange = getXAxisGlobalMinMax(chart);
  return { min: min ?? globalRange.min, max: max ?? globalRange.max };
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
  const requestedRange = getRequestedViewport(chart);
  if ((isLast ? requestedRange.min : requestedRange.max) !== undefined) return;

  const steps = getGroupCount(chart) - 1;
  const length = isHorizontal(chart) ? h : w;
  const visibleSteps = Math.floor(length / (2 * getLabelHeight())) + getAxisOffset(chart);
  if (steps <= visibleSteps) return;
  const range = hasGroupAxis(chart) ? { min: 0, max: steps } : getMinMaxVal(chart, 'x');
  const extent = (visibleSteps / steps) * (range.max - range.min);
  if (isLast) axis.viewportMin = Math.max((requestedRange.max ?? range.max) - extent, range.min);
  else axis.viewportMax = Math.min((requestedRange.min ?? range.min) + extent, range.max);
  options._initialZoomed = true;
}
