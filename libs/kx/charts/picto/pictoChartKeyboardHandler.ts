/*
 * Moves the focus between items with the arrow keys and drills into the focused item with Enter.
 * Navigation follows the order in which the layout fills its lines, and falls back to the general
 * keyboard handler for arrows across them.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import { ItemKeyboardHandler } from '../items/itemKeyboardHandler.ts';
import type { PictoChartEventManager } from './pictoChartEventManager.ts';
import type { PictoDirections } from './pictoLayout.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW, ENTER } = ToolkitKeyboardEvent;

interface Navigable extends Peer {
  getShape(): string;
}

/**
 * Returns the item that an arrow key leads to: the next or previous item in the line of pictograms, or the nearest item
 * in a neighboring line. Skips empty space.
 */
export function getNextNavigable<Item extends Navigable>(
  chart: { getItems(): readonly Item[]; getDirections(): PictoDirections },
  current: Item,
  event: Pick<ToolkitKeyboardEvent, 'keyCode'>,
  start: Item = current,
): Item {
  const items = chart.getItems();
  const index = items.indexOf(current);
  const isAtEnd = index === 0 || index === items.length - 1;
  // While skipping, empty space at either end of the list means there is nothing further to reach,
  // so the focus returns to where it started.
  if (current !== start && current.getShape() === 'none' && isAtEnd) return start;
  const { isVertical, isRightToLeft, isBottomToTop } = chart.getDirections();
  const [first, last] = isVertical ? [UP_ARROW, DOWN_ARROW] : [LEFT_ARROW, RIGHT_ARROW];
  // Swapped if lines run the other way: in right-to-left rows the left arrow leads forward, and in
  // columns from bottom to top the up arrow does.
  const [back, forward] = (isVertical ? isBottomToTop : isRightToLeft) ? [last, first] : [first, last];
  const next =
    event.keyCode === forward
      ? items[index + 1]
      : event.keyCode === back
        ? items[index - 1]
        : KeyboardHandler.getNextNavigable(current, event, items, { ignoresBounds: true });
  if (!next || next === current) return current.getShape() === 'none' ? start : current;
  // Steps on from the empty item but keeps the original start to return to.
  return next.getShape() === 'none' ? getNextNavigable(chart, next, event, start) : next;
}

export class PictoChartKeyboardHandler extends ItemKeyboardHandler<PictoChartEventManager> {
  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const focus = this.eventManager.getFocus();
    // Enter without a focused item is left to the base class, like every other key.
    if (event.keyCode !== ENTER || !focus) return super.processKeyDown(event);
    this.eventManager.processDrillEvent(focus);
    EventManager.consumeEvent(event);
    return focus;
  }
}
