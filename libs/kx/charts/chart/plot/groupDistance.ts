import { isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount } from '../data/items.ts';

/** Returns the distance between neighboring groups, in pixels. In a polar chart, it's measured halfway to the edge. */
export function getGroupDistance(chart: ChartView): number {
  const { xAxis } = chart;
  if (!xAxis) return 0;
  const visibleRange = xAxis.getLinearViewportMax() - xAxis.getLinearViewportMin();
  const globalRange = xAxis.getLinearGlobalMax() - xAxis.getLinearGlobalMin();
  if (visibleRange <= 0 || globalRange <= 0) return 0;
  const length = xAxis.getLength() * (isPolar(chart) ? chart.getRadius() / 2 : 1);
  return ((length / Math.max(1, getGroupCount(chart))) * globalRange) / visibleRange;
}
