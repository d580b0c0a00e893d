import { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Chart } from '../chart.ts';
import type { ChartSnapshot } from '../chartSnapshot.ts';

/** How the items of a chart get from their old data to the new ones. Undefined where none of them moves. */
export function createAnim(
  before: ChartSnapshot,
  chart: Chart,
  _name: string,
  duration: number,
  deleteContainer: Container,
): Playable | undefined {
  const handler = new DataAnimationHandler(chart.getCtx(), deleteContainer, duration);
  if (chart.pieChart && before.pieChart) chart.pieChart.animateUpdate(handler, before.pieChart);
  else handler.constructAnimation(before.Peers, chart.Peers);
  return handler.getNumPlayables() > 0 ? handler.getAnimation(true) : undefined;
}
