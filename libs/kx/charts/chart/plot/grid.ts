import { isBLAC, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';

/** A polar chart of groups can have straight lines between them, instead of circles. */
export const isGridPolygonal = (chart: ChartView) =>
  isPolar(chart) && isBLAC(chart) && chart.getOptions().polarGridShape === 'polygon';
