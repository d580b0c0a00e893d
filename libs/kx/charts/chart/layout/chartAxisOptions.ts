import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { JsonUtils } from '../../../plx/util/jsonUtils.ts';
import type { AxisOptions, AxisPosition } from '../../axis/axisOptions.ts';
import { BaseAxisInfo } from '../../axis/baseAxisInfo.ts';
import { hasConstantZValue } from '../cacheKeys.ts';
import { isBLAC, isOverview, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, hasTimeAxis } from '../data/items.ts';
import { isSplitDualY } from '../data/series.ts';
import { isLiveScroll, isScrollable } from '../interactionOptions.ts';
import { getGroupZ } from '../optionProcessor.ts';
import { isGridPolygonal } from '../plot/grid.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { hasUncenteredSeries } from '../style/lines.ts';
import {
  type AxisType,
  getAxisOptions,
  getBaselineScaling,
  getTimeAxisType,
  getXAxisPos,
  getY2AxisPos,
  getYAxisPos,
  hasGroupAxis,
  isAxisRendered,
  isGridShifted,
  isHorizontalPosition,
  isStandalone,
  isTickLabelInside,
} from './axisUtils.ts';
import { getMinMaxVal } from './dataRange.ts';
import { getAxisOffset } from './xAxisViewport.ts';

/**
 * Extra space beside the groups, so that labels inside the plot area don't cover the first or last one. As a share of
 * the number of groups.
 */
const INSIDE_LABEL_OFFSET = 0.04;

const positions = { x: getXAxisPos, y: getYAxisPos, y2: getY2AxisPos } as const;

/**
 * Returns a copy that the layout can change. Doesn't clone converters, which are objects with methods, and reference
 * objects, which contain data.
 */
function copyOptions(chart: ChartView, type: AxisType): AxisOptions {
  const { referenceObjects, ...axisOptions } = getAxisOptions(chart, type);
  const copy = JsonUtils.clone(axisOptions, undefined, { tickLabel: { converter: true } });
  return referenceObjects ? { ...copy, referenceObjects } : copy;
}

function getCommonOptions(chart: ChartView, type: AxisType): AxisOptions {
  const options = chart.getOptions();
  const axisOptions = copyOptions(chart, type);
  const position = positions[type](chart);
  const isInside = isTickLabelInside(chart, type);
  const range = type === 'x' && hasGroupAxis(chart) ? undefined : getMinMaxVal(chart, type);
  const result: AxisOptions = {
    ...axisOptions,
    position,
    isStandalone: isStandalone(chart, type),
    tickLabel: { ...axisOptions.tickLabel, position: isInside ? 'inside' : 'outside' },
    baselineScaling: getBaselineScaling(chart, type),
    _skipHighestTick: isInside || position === 'tangential',
    zoomAndScroll: isPolar(chart) ? 'off' : (options.zoomAndScroll ?? 'off'),
    _isOverview: isOverview(chart),
    _duringZoomAndScroll: options._duringZoomAndScroll ?? false,
  };
  if (range)
    Object.assign(result, { dataMin: axisOptions.dataMin ?? range.min, dataMax: axisOptions.dataMax ?? range.max });
  if (options.translations) result.translations = options.translations;
  if (options.dnd) result.dnd = options.dnd;
  if (isPolar(chart)) {
    result.polarGridShape = isGridPolygonal(chart) ? 'polygon' : 'circle';
    result._radius = chart.getRadius();
  }
  return result;
}

/** Returns the space that the chart needs before its first and after its last group, in groups. */
function getGroupOffsets(chart: ChartView, position: AxisPosition | undefined) {
  if (position === 'tangential' && hasGroupAxis(chart)) {
    return isGridShifted(chart) ? { start: 0.5, end: 0.5 } : { start: 0, end: 1 };
  }
  const axisOffset = getAxisOffset(chart);
  const offsets = { start: axisOffset, end: axisOffset + (hasUncenteredSeries(chart) ? 1 : 0) };
  if (isScrollable(chart) || isOverview(chart)) return offsets;
  const labelOffset = INSIDE_LABEL_OFFSET * getGroupCount(chart);
  const isHorizontalAxis = isHorizontalPosition(position);
  const hasInsideLabels = (type: 'y' | 'y2') => isAxisRendered(chart, type) && isTickLabelInside(chart, type);
  if (hasInsideLabels('y')) offsets[isHorizontalAxis ? 'start' : 'end'] += labelOffset;
  if (hasInsideLabels('y2')) offsets[isHorizontalAxis ? 'end' : 'start'] += labelOffset;
  return offsets;
}

/**
 * Returns the options of the x axis. Its labels can extend beyond the plot area, into the space to its left and right
 * that belongs to `axisSpace`.
 */
export function getXAxisOptions(chart: ChartView, space: Rectangle, axisSpace: Rectangle): AxisOptions {
  const options = chart.getOptions();
  const result = getCommonOptions(chart, 'x');
  const { start, end } = getGroupOffsets(chart, result.position);
  const isHorizontalAxis = isHorizontalPosition(result.position);
  Object.assign(result, {
    startGroupOffset: start,
    endGroupOffset: end,
    leftBuffer: isHorizontalAxis ? space.x - axisSpace.x : 0,
    rightBuffer: isHorizontalAxis ? axisSpace.x + axisSpace.w - space.x - space.w : 0,
    timeAxisType: getTimeAxisType(chart),
    _isGroupAxis: hasGroupAxis(chart),
    _renderGridAtLabels: hasTimeAxis(chart) || !isGridShifted(chart),
  });
  const { groupSeparators } = getStyleDefaults(chart);
  if (groupSeparators) result.groupSeparators = groupSeparators;
  if (options.groups) result.groups = options.groups;
  if (options._locale) result._locale = options._locale;
  if (options.drilling) result.drilling = options.drilling;
  const ratios = getGroupWidthRatios(chart);
  if (ratios) result._groupWidthRatios = ratios;
  if (options._minOverflowCoord !== undefined) result._minOverflowCoord = options._minOverflowCoord - space.x;
  if (options._maxOverflowCoord !== undefined) result._maxOverflowCoord = options._maxOverflowCoord - space.x;
  return result;
}

/** Returns the relative widths of the groups, because wide bars need wide groups. Undefined if all are equally wide. */
function getGroupWidthRatios(chart: ChartView): readonly number[] | undefined {
  const averageWidth = chart.getOptions()._averageGroupZ;
  const areEquallyWide = chart.getOptionsCache().getFromCache(hasConstantZValue) ?? true;
  if (!averageWidth || areEquallyWide || !hasGroupAxis(chart)) return undefined;
  return [...Array(getGroupCount(chart)).keys()].map((group) => getGroupZ(chart, group) / averageWidth);
}

export function getValueAxisOptions(chart: ChartView, type: 'y' | 'y2'): AxisOptions {
  const result = getCommonOptions(chart, type);
  // BLAC: bar, line, area, combo and similar charts.
  const isContinuous = isLiveScroll(chart) && isBLAC(chart) && !isPolar(chart);
  const [startBuffer, endBuffer] = getValueAxisBuffers(chart, type);
  const isRightToLeft = Agent.isRightToLeft(chart.getCtx());
  Object.assign(result, {
    timeAxisType: 'disabled',
    leftBuffer: isRightToLeft ? endBuffer : startBuffer,
    rightBuffer: isRightToLeft ? startBuffer : endBuffer,
    _continuousExtent: isContinuous ? 'on' : 'off',
  });
  return result;
}

/**
 * Returns the space for labels that extend beyond the start and the end of the axis. In a horizontal chart, the first
 * label can extend into the space of the group labels.
 */
function getValueAxisBuffers(chart: ChartView, type: 'y' | 'y2'): readonly [near: number, far: number] {
  if (isStandalone(chart, type)) return [0, 0];
  if (isSplitDualY(chart)) return [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  return [BaseAxisInfo.MIN_AXIS_BUFFER, 0];
}
