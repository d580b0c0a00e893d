import type { Context } from '../../../plx/scene/context.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { AxisOptions, AxisPosition, TimeAxisType } from '../../axis/axisOptions.ts';
import { isBLAC, isBoxPlot, isHorizontal, isPolar, isScatterBubble, isStock } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { hasTimeAxis } from '../data/items.ts';
import {
  hasBarSeries,
  hasBoxPlotSeries,
  hasCandlestickSeries,
  hasY2Data,
  hasY2DataOnly,
  isSplitDualY,
} from '../data/series.ts';
import { asStyle } from '../style/levels.ts';
import { hasCenteredSeries } from '../style/lines.ts';

export type AxisType = 'x' | 'y' | 'y2';

const SMALLEST_FULL_LINE = 14;

export const getAxisOptions = (chart: ChartView, type: AxisType): AxisOptions =>
  chart.getOptions()[`${type}Axis`] ?? {};

/** Returns left as the start and right as the end, or the reverse in right-to-left languages. */
function sidesOf(context: Context) {
  return Agent.isRightToLeft(context)
    ? ({ start: 'right', end: 'left' } as const)
    : ({ start: 'left', end: 'right' } as const);
}

export const isHorizontalPosition = (position: AxisPosition | undefined) => position === 'top' || position === 'bottom';

export function getXAxisPos(chart: ChartView): AxisPosition {
  if (isPolar(chart)) return 'tangential';
  return isHorizontal(chart) ? sidesOf(chart.getCtx()).start : 'bottom';
}

/** An application can move a value axis to the opposite side of the plot area, but can't turn it. */
function getValueAxisPos(chart: ChartView, type: 'y' | 'y2'): AxisPosition {
  if (isPolar(chart)) return 'radial';
  const { position } = getAxisOptions(chart, type);
  const isHorizontalChart = isHorizontal(chart);
  if (
    position &&
    position !== 'radial' &&
    position !== 'tangential' &&
    isHorizontalPosition(position) === isHorizontalChart
  ) {
    return position;
  }
  if (isHorizontalChart) return type === 'y' ? 'bottom' : 'top';
  return sidesOf(chart.getCtx())[type === 'y' ? 'start' : 'end'];
}

export const getYAxisPos = (chart: ChartView) => getValueAxisPos(chart, 'y');
export const getY2AxisPos = (chart: ChartView) => getValueAxisPos(chart, 'y2');

export function isAxisRendered(chart: ChartView, type: AxisType): boolean {
  if ((type === 'y' && hasY2DataOnly(chart)) || (type === 'y2' && !hasY2Data(chart))) return false;
  return getAxisOptions(chart, type).rendered !== 'off';
}

/** Whether the axis is the only part of a chart without a plot area. It then takes all the space. */
export function isStandalone(chart: ChartView, type: AxisType): boolean {
  if (chart.getOptions().plotArea?.rendered !== 'off') return false;
  return (['x', 'y', 'y2'] as const).every((other) => isAxisRendered(chart, other) === (other === type));
}

/** Only labels of value axes can be inside the plot area. */
export const isTickLabelInside = (chart: ChartView, type: AxisType) =>
  type !== 'x' && !isPolar(chart) && getAxisOptions(chart, type).tickLabel?.position === 'inside';

export const getTickLabelHeight = (chart: ChartView, type: AxisType): number =>
  TextUtils.getTextStringHeight(chart.getCtx(), asStyle(getAxisOptions(chart, type).tickLabel?.style));

/** Returns a factor that makes gaps smaller in charts with small labels. */
export const getGapScalingFactor = (chart: ChartView, type: AxisType): number =>
  Math.min(getTickLabelHeight(chart, type) / SMALLEST_FULL_LINE, 1);

export function getTickLabelGapSize(chart: ChartView, type: AxisType): number {
  if (isStandalone(chart, type) || isTickLabelInside(chart, type)) return 0;
  if (!isAxisRendered(chart, type) || getAxisOptions(chart, type).tickLabel?.rendered === 'off') return 0;
  const layout = chart.getOptions().layout;
  const isBeside = isHorizontal(chart) === (type === 'x');
  const gap = isBeside ? layout?.tickLabelGapWidth : layout?.tickLabelGapHeight;
  return Math.ceil((gap ?? 0) * getGapScalingFactor(chart, type));
}

/**
 * Returns where the axis starts by default. Lengths, such as those of bars, are compared from zero. Prices, box plots
 * and points use the space better if the axis starts at the smallest value.
 */
export function getBaselineScaling(chart: ChartView, type: AxisType): 'zero' | 'min' {
  const startsAtData = type === 'x' ? isScatterBubble(chart) : isStock(chart) || isBoxPlot(chart);
  return getAxisOptions(chart, type).baselineScaling ?? (startsAtData ? 'min' : 'zero');
}

/**
 * Whether gridlines are between the groups, because these have a width. Otherwise they are at the centers of the
 * groups.
 */
export const isGridShifted = (chart: ChartView): boolean => isBLAC(chart) && hasWideGroups(chart);

export const hasWideGroups = (chart: ChartView): boolean =>
  hasBarSeries(chart) || hasCandlestickSeries(chart) || hasBoxPlotSeries(chart) || hasCenteredSeries(chart);

export const getTimeAxisType = (chart: ChartView): TimeAxisType =>
  hasTimeAxis(chart) ? (chart.getOptions().timeAxisType ?? 'disabled') : 'disabled';
export const hasGroupAxis = (chart: ChartView): boolean => isBLAC(chart) && !hasTimeAxis(chart);

/** True if both value axes are on the same side, each with its own part of the plot area. */
export const areSplitAxesOnSameSide = (chart: ChartView): boolean =>
  isSplitDualY(chart) && getYAxisPos(chart) === getY2AxisPos(chart);
