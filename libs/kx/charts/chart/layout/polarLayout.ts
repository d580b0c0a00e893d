import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { Chart } from '../chart.ts';
import { getGroupCount, getGroupLabel } from '../data/items.ts';
import { asStyle } from '../style/levels.ts';
import { getAxisOptions, getTickLabelHeight, hasGroupAxis, isAxisRendered } from './axisUtils.ts';
import { ChartAxis } from './chartAxis.ts';
import { getValueAxisOptions, getXAxisOptions } from './chartAxisOptions.ts';
import './polar.css';

/** Gap between the circle and the labels around it, in pixels. */
const LABEL_GAP = 6;
/** Maximum width of a label, as a share of the space. Longer labels are cut, so that there is room for the circle. */
const LONGEST_LABEL_SHARE = 0.25;
/** Estimated width of numbers and dates around the circle, in line heights. */
const NUMBER_WIDTH = 3;

/** Returns the room for the group labels around the plot area. It's the same on opposite sides. */
function getRoomForLabels(chart: Chart, { w }: Rectangle): { readonly w: number; readonly h: number } {
  const { tickLabel } = getAxisOptions(chart, 'x');
  if (!isAxisRendered(chart, 'x') || tickLabel?.rendered === 'off') return { w: 0, h: 0 };
  // Half a line separates the label at the top from the highest label of the radial axis.
  const height = getTickLabelHeight(chart, 'x');
  const names = hasGroupAxis(chart)
    ? [...Array(getGroupCount(chart)).keys()].map((group) => getGroupLabel(chart, group))
    : [];
  const widest = names.length
    ? TextUtils.getMaxTextStringWidth(chart.getCtx(), names, asStyle(tickLabel?.style))
    : NUMBER_WIDTH * height;
  return {
    w: Math.min(Math.ceil(widest), LONGEST_LABEL_SHARE * w) + LABEL_GAP,
    h: Math.ceil(1.5 * height) + LABEL_GAP,
  };
}

/** Reduces the space to the plot area, and sets the chart's radius, which bubbles and axes need. */
export function reservePolarLabelSpace(chart: Chart, space: Rectangle): void {
  const labelSpace = getRoomForLabels(chart, space);
  space.x += labelSpace.w;
  space.w = Math.max(0, space.w - 2 * labelSpace.w);
  space.y += labelSpace.h;
  space.h = Math.max(0, space.h - 2 * labelSpace.h);
  chart.__setPlotAreaSpace(space.clone());
}

/**
 * Draws one axis around the circle, and one from its center to its top. Both are drawn in the whole space. `space` is
 * the part of it for the circle.
 */
export function renderPolarAxes(chart: Chart, container: Container, space: Rectangle, fullSpace: Rectangle): void {
  const draw = (options: ReturnType<typeof getXAxisOptions>) => {
    const axis = new ChartAxis(chart.getCtx(), chart.processEvent);
    container.addChild(axis);
    axis.setTranslate(fullSpace.x, fullSpace.y);
    axis.render(options, fullSpace.w, fullSpace.h);
    return axis;
  };
  chart.xAxis = draw(getXAxisOptions(chart, space, fullSpace));
  chart.yAxis = draw(getValueAxisOptions(chart, 'y'));
  chart.y2Axis = undefined;
}
