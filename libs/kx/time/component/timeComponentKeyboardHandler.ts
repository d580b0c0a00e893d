/*
 * Turns key presses into zoom and pan calls on the event manager, then hands each key to the
 * inherited handler and returns its result. Two further overrides decide which keys count as
 * selecting.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import type { TimeComponentEventManager } from './timeComponentEventManager.ts';

/** Fraction of the visible part by which a page key pans. */
const PAGE = 0.25;

const pageSteps: ReadonlyMap<number, number> = new Map([
  [ToolkitKeyboardEvent.PAGE_UP, -PAGE],
  [ToolkitKeyboardEvent.PAGE_DOWN, PAGE],
]);

/** Zooms and pans by keys, whether or not an item has the focus. */
export class TimeComponentKeyboardHandler<
  Manager extends TimeComponentEventManager = TimeComponentEventManager,
> extends KeyboardHandler<Manager> {
  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const pageStep = pageSteps.get(event.keyCode);
    if (ToolkitKeyboardEvent.isPlus(event) || ToolkitKeyboardEvent.isEquals(event)) {
      this.eventManager.HandleZoomInClick();
    } else if (ToolkitKeyboardEvent.isMinus(event) || ToolkitKeyboardEvent.isUnderscore(event)) {
      this.eventManager.HandleZoomOutClick();
    } else if (pageStep !== undefined) {
      // The page step goes into the second argument, or into the first while Shift is held: Page
      // Down gives panBy(0, 0.25), and Shift with Page Up gives panBy(-0.25, 0).
      this.eventManager.panBy(event.shiftKey ? pageStep : 0, event.shiftKey ? 0 : pageStep);
      EventManager.consumeEvent(event);
    }
    return super.processKeyDown(event);
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    // Ctrl excludes navigation keys here, so moving with Ctrl held doesn't count as selecting.
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent(event: ToolkitKeyboardEvent): boolean {
    return event.keyCode === ToolkitKeyboardEvent.SPACE && event.ctrlKey;
  }
}
