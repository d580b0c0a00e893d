/*
 * Decides which drag, wheel and marquee gestures a chart accepts, and hands the matching handlers
 * to its event manager. It needs the final plot area and axis space, because the handlers get
 * their bounds from them. Each kind of handler is either set or replaced by undefined, so a
 * gesture that the options no longer allow disappears on the next call.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { MarqueeHandler, type MarqueeOptions } from '../../../plx/input/pointer/marqueeHandler.ts';
import { PanZoomHandler } from '../../../plx/input/pointer/panZoomHandler.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { Chart } from '../chart.ts';
import { hasAxes, isBLAC, isHorizontal, isOverview, isSpark } from '../chartTypes.ts';
import { getZoomDir, isDelayedScroll, isScrollable, isZoomable } from '../interactionOptions.ts';
import { getStyleDefaults } from '../style/levels.ts';

/**
 * Zoom per line of the mouse wheel, as a share of the plot area. The slow rate is for charts that are redrawn during
 * zooming.
 */
const _MOUSE_WHEEL_ZOOM_RATE_FAST = 0.08;
const _MOUSE_WHEEL_ZOOM_RATE_SLOW = 0.025;

/** Enables panning, zooming and marquees for the current plot area. */
export function _setEventHandlers(chart: Chart): void {
  const manager = chart.getEventManager();
  if (!manager) return;
  if (!hasAxes(chart) || isOverview(chart) || isSpark(chart)) {
    manager.clearGestureHandlers();
    return;
  }
  // The handlers get their own copy of the plot area instead of the chart's rectangle.
  const [plotArea, axes] = [chart.__getPlotAreaSpace().clone(), chart.__getAxisSpace()];
  const chartArea = new Rectangle(0, 0, chart.getWidth(), chart.getHeight());
  // Marquees can also start on the axes.
  const xBand = new Rectangle(plotArea.x, axes.y, plotArea.w, axes.h);
  // The bands combine the extent of the plot area in one direction with that of the axis space in
  // the other.
  const yBand = new Rectangle(axes.x, plotArea.y, axes.w, plotArea.h);
  const { marqueeColor = 'none', marqueeBorderColor = 'none' } = getStyleDefaults(chart);
  const look = { fill: new SolidFill(marqueeColor), stroke: new Stroke(marqueeBorderColor) };
  const newMarquee = (options: Partial<MarqueeOptions>) =>
    new MarqueeHandler(chart, plotArea, chartArea, { ...look, ...options });

  // With delayed scrolling the chart isn't redrawn at each step, so the wheel may zoom about three
  // times as fast.
  const rate = isDelayedScroll(chart) ? _MOUSE_WHEEL_ZOOM_RATE_FAST : _MOUSE_WHEEL_ZOOM_RATE_SLOW;
  manager.setPanZoomHandler(isScrollable(chart) ? new PanZoomHandler(chart, plotArea, chartArea, rate) : undefined);
  const axisBounds = { horizontalAxisBounds: xBand, verticalAxisBounds: yBand };
  if (!isZoomable(chart)) manager.setMarqueeZoomHandler(undefined);
  else {
    // The vertical case is tested first, because the x axis of a horizontal chart runs from top to
    // bottom. If neither case applies, the marquee is free in both directions.
    const isVerticalOnly = isHorizontal(chart) || getZoomDir(chart) === 'y';
    const isHorizontalOnly = !isVerticalOnly && (isBLAC(chart) || getZoomDir(chart) === 'x');
    const verticalOptions = { isHorizontalAllowed: false, verticalAxisBounds: yBand };
    const horizontalOptions = { isVerticalAllowed: false, horizontalAxisBounds: xBand };
    manager.setMarqueeZoomHandler(
      newMarquee(isVerticalOnly ? verticalOptions : isHorizontalOnly ? horizontalOptions : axisBounds),
    );
  }
  // Selecting by marquee is never limited to one direction, unlike zooming.
  manager.setMarqueeSelectHandler(chart.getOptions().selectionMode === 'multiple' ? newMarquee(axisBounds) : undefined);
}
