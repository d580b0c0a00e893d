import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { ChartView } from '../contract.ts';
import { isSplitDualY } from '../data/series.ts';
import { getStyleDefaults } from './levels.ts';

const OVERVIEW_SHARE = 0.2;
const HOVER_DELAY = 200;

/** Converts a size to pixels. It can be a percentage of the reference, such as "25%". */
export function getSizeInPixels(size: number | string | undefined, reference: number): number {
  if (typeof size !== 'string') return size ?? 0;
  const number = Number.parseFloat(size) || 0;
  return size.includes('%') ? (number / 100) * reference : number;
}

/**
 * Returns the share of the plot area that belongs to the first value axis: 1 if there's no separate area for the
 * second.
 */
export const getSplitterPos = (chart: ChartView) =>
  isSplitDualY(chart) ? (chart.getOptions().splitterPosition ?? 0.5) : 1;

export const isOverviewRendered = (chart: ChartView) => chart.getOptions().overview?.rendered === 'on';
export const getOverviewHeight = (chart: ChartView) =>
  getSizeInPixels(chart.getOptions().overview?.height ?? `${OVERVIEW_SHARE * 100}%`, chart.getHeight());

export const getAnimOnDisplay = (chart: ChartView) => chart.getOptions().animationOnDisplay ?? 'none';
export const getAnimOnDataChange = (chart: ChartView) => chart.getOptions().animationOnDataChange ?? 'none';
export const getAnimIndicators = (chart: ChartView) => getStyleDefaults(chart).animationIndicators ?? 'none';

/** Returns the duration in seconds. */
export function getAnimDur(chart: ChartView): number {
  const duration = getStyleDefaults(chart).animationDuration ?? chart.getOptions().animationDuration;
  return (CSSStyle.getTimeMilliseconds(duration) ?? 0) / 1000;
}

/** Returns the delay in milliseconds. */
export const getHoverBehaviorDelay = (chart: ChartView) =>
  CSSStyle.getTimeMilliseconds(getStyleDefaults(chart).hoverBehaviorDelay) ?? HOVER_DELAY;
