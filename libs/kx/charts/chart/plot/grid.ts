import { isBLAC, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';

/** Whether the grid of a polar chart has straight lines between the groups, instead of circles. */
export const isGridPolygonal = (chart: ChartView) =>
  isPolar(chart) && isBLAC(chart) && chart.getOptions().polarGridShape === 'polygon';
