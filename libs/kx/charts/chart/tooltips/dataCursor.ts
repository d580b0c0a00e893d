import { Agent } from '../../../plx/util/agent.ts';
import { hasAxes, isBLAC, isOverview, isPolar, isSpark } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesIndices } from '../data/items.ts';
import { getSeriesType } from '../data/series.ts';

const isAllLines = (chart: ChartView) =>
  isBLAC(chart) &&
  getSeriesIndices(chart).every((series) => ['line', 'area', 'lineWithArea'].includes(getSeriesType(chart, series)));

/** The line that leads from the item nearest to the pointer to the axis. A finger would hardly meet a point of a line otherwise. */
export function isDataCursorEnabled(chart: ChartView): boolean {
  const { dataCursor } = chart.getOptions();
  if (!hasAxes(chart) || isPolar(chart) || isSpark(chart) || isOverview(chart)) return false;
  return dataCursor === 'on' || (dataCursor !== 'off' && Agent.isTouchDevice() && isAllLines(chart));
}

/** "smooth" follows the pointer along a line, "snap" jumps from item to item. */
export function getDataCursorBehavior(chart: ChartView): 'smooth' | 'snap' {
  const { dataCursorBehavior } = chart.getOptions();
  return dataCursorBehavior === 'smooth' ? 'smooth' : 'snap';
}
