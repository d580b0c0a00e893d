import { Rect } from '../../../plx/shapes/rect.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { isScatterBubble } from '../chartTypes.ts';
import type { ChartView, PlotPoint } from '../contract.ts';
import { getGroupCount } from '../data/items.ts';

const FINGER = 44;
const SMALLEST = 16;
/** Points that can lie anywhere would cover each other with larger ones. */
const AMONG_POINTS = 24;

/** As large as a finger, unless the items stand closer to each other. */
export function getTouchSize(chart: ChartView): number {
  if (isScatterBubble(chart)) return AMONG_POINTS;
  const { xAxis } = chart;
  const shown = xAxis ? xAxis.getLinearViewportMax() - xAxis.getLinearViewportMin() : 0;
  const whole = xAxis ? xAxis.getLinearGlobalMax() - xAxis.getLinearGlobalMin() : 0;
  if (!xAxis || shown <= 0 || whole <= 0) return AMONG_POINTS;
  const step = ((xAxis.getLength() / Math.max(1, getGroupCount(chart))) * whole) / shown;
  return Math.min(FINGER, Math.max(SMALLEST, step));
}

/** Lets a small marker be met by a finger. */
export function addTouchArea(chart: ChartView, shape: Shape, { x, y }: PlotPoint, size: number): void {
  const touchSize = getTouchSize(chart);
  if (!Agent.isTouchDevice() || size >= touchSize) return;
  const area = new Rect(chart.getCtx(), x - touchSize / 2, y - touchSize / 2, touchSize, touchSize);
  area.setInvisibleFill();
  shape.addChild(area);
}
