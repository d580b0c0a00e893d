import { Stroke } from '../../../plx/scene/stroke.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { isScatterBubble } from '../chartTypes.ts';
import type { ChartView, PlotPoint } from '../contract.ts';
import { getGroupRoom } from './groupRoom.ts';

const FINGER = 44;
const SMALLEST = 16;
/** Points that can lie anywhere would cover each other with larger ones. */
const AMONG_POINTS = 24;

/** As large as a finger, unless the items stand closer to each other. */
export function getTouchSize(chart: ChartView): number {
  if (isScatterBubble(chart)) return AMONG_POINTS;
  return Math.min(FINGER, Math.max(SMALLEST, getGroupRoom(chart)));
}

/** Lets a small marker be met by a finger. */
export function addTouchArea(chart: ChartView, shape: Shape, { x, y }: PlotPoint, size: number): void {
  const touchSize = getTouchSize(chart);
  if (!Agent.isTouchDevice() || size >= touchSize) return;
  const area = new Rect(chart.getCtx(), x - touchSize / 2, y - touchSize / 2, touchSize, touchSize);
  area.setInvisibleFill();
  // Else it would have the border that markers take from the node around them.
  area.setStroke(new Stroke('none'));
  shape.addChild(area);
}
