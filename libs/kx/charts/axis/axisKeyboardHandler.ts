/*
 * Handles Tab and Enter for the labels of an axis and leaves the other keys to the base class. The
 * returned object is the one to focus next.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import type { Axis } from './axis.ts';
import type { AxisEventManager } from './axisEventManager.ts';

/** Arrow keys move between the labels, and Enter drills into the focused one. */
export class AxisKeyboardHandler extends KeyboardHandler<AxisEventManager> {
  readonly #axis: Axis;

  constructor(eventManager: AxisEventManager, axis: Axis) {
    super(eventManager);
    this.#axis = axis;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const focus = this.eventManager.getFocus();
    if (event.keyCode === ToolkitKeyboardEvent.TAB) {
      // Tab goes to the default label, not to the one after the focused label. Without reachable
      // labels, the focus stays where it is.
      const next = this.#axis.isNavigable() ? this.getDefaultNavigable(this.#axis.__getKeyboardObjects()) : focus;
      if (next) EventManager.consumeEvent(event);
      return next;
    }
    if (event.keyCode === ToolkitKeyboardEvent.ENTER && focus) {
      this.eventManager.processDrillEvent(focus);
      // Enter is consumed even if the focused label has only a tooltip and can't be drilled into.
      EventManager.consumeEvent(event);
      return focus;
    }
    return super.processKeyDown(event);
  }
}
