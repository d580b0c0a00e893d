/*
 * Creates the handler for selecting tasks with a rectangle, provided that several tasks can be
 * selected and that drags are meant to select.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { MarqueeHandler } from '../../../plx/input/pointer/marqueeHandler.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { Gantt } from '../gantt.ts';

/** Lets the user select tasks with a rectangle. Undefined if drags do something else. */
export function createMarquee(gantt: Gantt, layer: Container): MarqueeHandler | undefined {
  const { selectionMode, dragMode } = gantt.getOptions();
  if (selectionMode !== 'multiple' || dragMode !== 'select') return undefined;
  const contentHeight = gantt.getDataLayoutManager().getContentHeight();
  // Starts at 1 and is 1 smaller, so it still ends at the content's edge: a length of 600 gives 1
  // to 600. The size is read once, so a handler doesn't follow later changes of the content.
  const bounds = new Rectangle(1, 1, gantt.getContentLength() - 1, contentHeight - 1);
  return new MarqueeHandler(layer, bounds, bounds, {
    fill: new SolidFill('var(--accent)', 0.12),
    stroke: new Stroke('var(--accent)'),
    isHorizontalAllowed: true,
    isVerticalAllowed: true,
  });
}
