import type { Dimension } from '../../../plx/geom/dimension.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { LayoutUtils } from '../../../plx/util/layoutUtils.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import type { Chart } from '../chart.ts';
import { isBar, isBubble, isHorizontal, isOverview, isPolar } from '../chartTypes.ts';
import { getGroupCount } from '../data/items.ts';
import { hasY2Data, hasY2DataOnly, isSplitDualY } from '../data/series.ts';
import { calcBubbleSizes } from '../plot/bubbles.ts';
import { getBarSpacing } from '../style/bars.ts';
import { getSplitterPos } from '../style/sizes.ts';
import {
  type AxisType,
  areSplitAxesOnSameSide,
  getAxisOptions,
  getGapScalingFactor,
  getTickLabelGapSize,
  getTickLabelHeight,
  getXAxisPos,
  getY2AxisPos,
  getYAxisPos,
  isAxisRendered,
  isHorizontalPosition,
} from './axisUtils.ts';
import { ChartAxis } from './chartAxis.ts';
import { getValueAxisOptions, getXAxisOptions } from './chartAxisOptions.ts';
import { adjustForLabels } from './labelRoom.ts';
import { renderPolarAxes, reservePolarLabelSpace } from './polarLayout.ts';
import { getPreferredSize } from './preferredSize.ts';
import { applyInitialZooming } from './xAxisRange.ts';

/** An axis with its measured size, before it's drawn. */
interface MeasuredAxis {
  readonly axis: ChartAxis;
  readonly options: AxisOptions;
  readonly type: AxisType;
  size: Dimension;
}

type PreviousAxes = Pick<Chart, 'xAxis' | 'yAxis' | 'y2Axis'>;

/** Draws the axes around the plot area. Reduces `space` to the plot area. */
export function render(chart: Chart, container: Container, space: Rectangle): void {
  applyInitialZooming(chart, space);
  const fullSpace = space.clone();
  if (isPolar(chart)) reservePolarLabelSpace(chart, space);
  if (isBubble(chart)) calcBubbleSizes(chart, subtractTitles(chart, fullSpace));
  if (isPolar(chart)) renderPolarAxes(chart, container, space, fullSpace);
  else renderCartesian(chart, container, space);
}

/**
 * Returns the space without axis titles. Bubble sizes are computed before the axes are measured, and already allow for
 * labels, but not for titles.
 */
function subtractTitles(chart: Chart, space: Rectangle): Rectangle {
  const [x, y] = (['x', 'y'] as const).map((type) => {
    const title = getAxisOptions(chart, type).title ? 2 * getTickLabelHeight(chart, type) : 0;
    return title + getTickLabelGapSize(chart, type);
  });
  return new Rectangle(space.x, space.y, space.w - (y ?? 0), space.h - (x ?? 0));
}

function renderCartesian(chart: Chart, container: Container, space: Rectangle): void {
  const axisSpace = space.clone();
  const { xAxis, yAxis, y2Axis } = chart;
  const previous = { xAxis, yAxis, y2Axis };
  addAxisGaps(chart, space);

  const y = hasY2DataOnly(chart) ? undefined : createValueAxis(chart, container, 'y', { space, axisSpace, previous });
  const y2 = hasY2Data(chart) ? createValueAxis(chart, container, 'y2', { space, axisSpace, previous }) : undefined;
  const isAligned = alignsTicks(chart, y2) && y !== undefined;
  if (y && y2 && isAligned) {
    alignTicks(y, y2);
    if (!isHorizontal(chart)) y2.size = measure(chart, y2, { space, axisSpace, previous });
  }
  dockValueAxes(chart, space, y, y2);
  if (getBarSpacing(chart) === 'pixel' && isBar(chart)) fitToWholePixels(chart, space);

  const x = createXAxis(chart, container, { space, axisSpace, previous });
  x.axis.render(x.options, x.size.w, x.size.h);
  dock(chart, x, space);

  if (y) renderValueAxis(chart, y, space);
  if (y && y2 && isAligned) alignTicks(y, y2);
  if (y2) renderValueAxis(chart, y2, space);
  reserveOverflow(chart, space, x, [y, y2]);
  chart.xAxis = x.axis;
  chart.yAxis = y?.axis;
  chart.y2Axis = y2?.axis;
}

/** `axisSpace` is the space for the axes and the plot area, `space` the part of it that no axis has taken yet. */
interface Spaces {
  readonly space: Rectangle;
  readonly axisSpace: Rectangle;
  readonly previous: PreviousAxes;
}

function measure(
  chart: Chart,
  { axis, options, type }: Omit<MeasuredAxis, 'size'>,
  { space, axisSpace, previous }: Spaces,
): Dimension {
  const content = isOverview(chart) ? undefined : chart.getOptions().overview?.content;
  const measuresWhenOff = type !== 'x' && content?.[`${type}Axis`]?.rendered === 'on';
  const previousAxis = previous[`${type}Axis`];
  return getPreferredSize(chart, axis, options, { type, previous: previousAxis, space, axisSpace, measuresWhenOff });
}

function createAxis(chart: Chart, container: Container): ChartAxis {
  const axis = new ChartAxis(chart.getCtx(), chart.processEvent);
  container.addChild(axis);
  return axis;
}

function createXAxis(chart: Chart, container: Container, spaces: Spaces): MeasuredAxis {
  const options = getXAxisOptions(chart, spaces.space, spaces.axisSpace);
  const newAxis = { axis: createAxis(chart, container), options, type: 'x' } as const;
  return { ...newAxis, size: measure(chart, newAxis, spaces) };
}

function createValueAxis(chart: Chart, container: Container, type: 'y' | 'y2', spaces: Spaces): MeasuredAxis {
  const options = getValueAxisOptions(chart, type);
  // If both axes are on the same side, the highest label of the lower axis would cover the lowest label of the upper
  // one.
  if (areSplitAxesOnSameSide(chart)) options._skipHighestTick = (type === 'y') === isHorizontal(chart);
  const newAxis = { axis: createAxis(chart, container), options, type } as const;
  const size = measure(chart, newAxis, spaces);
  const length = isHorizontalPosition(options.position) ? size.w : size.h;
  const isExtended = adjustForLabels(chart, newAxis.axis, options, { type, length });
  // The axis can have longer numbers now, such as "-0.8K" instead of "-800".
  return { ...newAxis, size: isExtended ? measure(chart, newAxis, spaces) : size };
}

/** Adds gaps above and below the plot area, unless an axis there keeps labels away from the edge. */
function addAxisGaps(chart: Chart, space: Rectangle): void {
  const isHorizontalChart = isHorizontal(chart);
  const factor = isHorizontalChart
    ? getGapScalingFactor(chart, 'x')
    : Math.max(getGapScalingFactor(chart, 'y'), getGapScalingFactor(chart, 'y2'));
  const gap = Math.ceil((chart.getOptions().layout?.verticalAxisGap ?? 0) * factor);
  const hasAxisAt = (side: 'top' | 'bottom') =>
    (getYAxisPos(chart) === side && isAxisRendered(chart, 'y')) ||
    (getY2AxisPos(chart) === side && isAxisRendered(chart, 'y2')) ||
    (getXAxisPos(chart) === side && isAxisRendered(chart, 'x'));
  if (!(isHorizontalChart && hasAxisAt('top'))) {
    space.y += gap;
    space.h -= gap;
  }
  if (!hasAxisAt('bottom')) space.h -= gap;
}

const alignsTicks = (chart: Chart, y2: MeasuredAxis | undefined) =>
  y2 !== undefined &&
  !isSplitDualY(chart) &&
  chart.getOptions().y2Axis?.alignTickMarks === 'on' &&
  chart.getOptions().y2Axis?.step === undefined;

/** Gives both value axes the same number of ticks, so that they share the gridlines. */
function alignTicks(y: MeasuredAxis, y2: MeasuredAxis): void {
  const { _majorTickCount, _minorTickCount } = y.axis.getTickCounts();
  if (_majorTickCount !== undefined) y2.options._majorTickCount = _majorTickCount;
  if (_minorTickCount !== undefined) y2.options._minorTickCount = _minorTickCount;
}

function dock(chart: Chart, { axis, options, type, size }: MeasuredAxis, space: Rectangle): void {
  LayoutUtils.position(space, options.position ?? 'bottom', axis, size.w, size.h, getTickLabelGapSize(chart, type));
}

function dockValueAxes(
  chart: Chart,
  space: Rectangle,
  y: MeasuredAxis | undefined,
  y2: MeasuredAxis | undefined,
): void {
  if (!y || !y2 || !areSplitAxesOnSameSide(chart)) {
    for (const each of [y, y2]) if (each) dock(chart, each, space);
    return;
  }
  const dimension = isHorizontal(chart) ? 'h' : 'w';
  const axesWithGaps = [y, y2].map((each) => [each, getTickLabelGapSize(chart, each.type)] as const);
  const thickness = Math.max(...axesWithGaps.map(([each, gap]) => each.size[dimension] + gap));
  for (const [each, gap] of axesWithGaps) each.size[dimension] = thickness - gap;
  dock(chart, y, space.clone());
  dock(chart, y2, space);
}

/** Makes all groups the same whole number of pixels wide, so that their bars are too. */
function fitToWholePixels(chart: Chart, space: Rectangle): void {
  const count = getGroupCount(chart);
  if (count === 0 || space.w <= count) return;
  const width = Math.floor(space.w / count) * count;
  space.x += (space.w - width) / 2;
  space.w = width;
}

/** Returns the part of the plot area for the series of a value axis. */
export function getSplitSpace(chart: Chart, type: AxisType, space: Rectangle): Rectangle {
  const splitterPosition = getSplitterPos(chart);
  const splitSpace = space.clone();
  if (!isSplitDualY(chart)) return splitSpace;
  const splitShare = type === 'y' ? splitterPosition : 1 - splitterPosition;
  if (isHorizontal(chart)) {
    // The first axis is on the left, or on the right in right-to-left languages.
    const isAtLeft = (type === 'y') !== Agent.isRightToLeft(chart.getCtx());
    splitSpace.w = space.w * splitShare;
    if (!isAtLeft) splitSpace.x += space.w - splitSpace.w;
  } else {
    splitSpace.h = space.h * splitShare;
    if (type === 'y2') splitSpace.y += space.h - splitSpace.h;
  }
  return splitSpace;
}

/** Draws an axis when the plot area has its final size. Moves the axis only along the plot area. */
function renderValueAxis(chart: Chart, { axis, options, type, size }: MeasuredAxis, space: Rectangle): void {
  const splitSpace = getSplitSpace(chart, type, space);
  if (isHorizontal(chart)) {
    axis.setTranslateX(space.x);
    axis.render(options, splitSpace.w, size.h, splitSpace.x - space.x, 0);
  } else {
    axis.setTranslateY(space.y);
    axis.render(options, size.w, splitSpace.h, 0, splitSpace.y - space.y);
  }
}

/** Makes room for labels at the ends of a horizontal axis that extend beyond the space beside the plot area. */
function reserveOverflow(
  chart: Chart,
  space: Rectangle,
  x: MeasuredAxis,
  valueAxes: readonly (MeasuredAxis | undefined)[],
): void {
  const horizontalAxes = (isHorizontal(chart) ? valueAxes : [x]).flatMap((each) => each?.axis ?? []);
  const left = Math.max(0, ...horizontalAxes.map((axis) => axis.getLeftOverflow()));
  const right = Math.max(0, ...horizontalAxes.map((axis) => axis.getRightOverflow()));
  space.x += left;
  space.w -= left + right;
  // Vertical axes stay next to the plot area.
  for (const each of isHorizontal(chart) ? [x] : valueAxes) {
    if (each?.options.position === 'left') each.axis.setTranslateX(each.axis.getTranslateX() + left);
    if (each?.options.position === 'right') each.axis.setTranslateX(each.axis.getTranslateX() - right);
  }
}
