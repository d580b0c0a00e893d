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

/** Between the circle and the labels around it. */
const LABEL_GAP = 6;
/** Longer labels are cut, so that something is left of the circle. */
const LONGEST_LABEL_SHARE = 0.25;
/** Of numbers and dates around the circle, in heights of a line. */
const NUMBER_WIDTH = 3;

/** The labels of the groups stand around the plot area, so it keeps away from all sides of the space alike. */
function getRoomForLabels(chart: Chart, { w }: Rectangle): { readonly w: number; readonly h: number } {
  const { tickLabel } = getAxisOptions(chart, 'x');
  if (!isAxisRendered(chart, 'x') || tickLabel?.rendered === 'off') return { w: 0, h: 0 };
  // The one at the top keeps away from the highest label of the radius by half a line.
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

/** One axis runs around the circle and one from its middle to its top. Both are drawn in the whole space. */
export function renderPolarAxes(chart: Chart, container: Container, space: Rectangle): void {
  const whole = space.clone();
  const room = getRoomForLabels(chart, space);
  space.x += room.w;
  space.w = Math.max(0, space.w - 2 * room.w);
  space.y += room.h;
  space.h = Math.max(0, space.h - 2 * room.h);
  // From which the chart knows its radius, which the axes ask for.
  chart.__setPlotAreaSpace(space.clone());

  const draw = (options: ReturnType<typeof getXAxisOptions>) => {
    const axis = new ChartAxis(chart.getCtx(), chart.processEvent);
    container.addChild(axis);
    axis.setTranslate(whole.x, whole.y);
    axis.render(options, whole.w, whole.h);
    return axis;
  };
  chart.xAxis = draw(getXAxisOptions(chart, space, whole));
  chart.yAxis = draw(getValueAxisOptions(chart, 'y'));
  chart.y2Axis = undefined;
}
