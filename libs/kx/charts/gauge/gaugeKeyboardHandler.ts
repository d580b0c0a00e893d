/*
 * Turns key presses into calls on the gauge: arrow keys change the value, while Enter and Tab hand
 * over to __completeKeyboardChange. The options are read again at each key press, so the handler
 * follows a gauge that becomes read-only or loses its value.
 */
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { Gauge } from './gauge.ts';
import type { GaugeEventManager } from './gaugeEventManager.ts';

/** Arrow keys change the value. Enter, Tab and losing the focus complete the change. */
export class GaugeKeyboardHandler extends KeyboardHandler<GaugeEventManager> {
  readonly #gauge: Gauge;

  constructor(eventManager: GaugeEventManager, gauge: Gauge) {
    super(eventManager);
    this.#gauge = gauge;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): undefined {
    const { value, readOnly } = this.#gauge.getOptions();
    // The type is tested, not the truthiness, so that a value of 0 can still be changed.
    if (readOnly || typeof value !== 'number') return;
    const { ENTER, TAB, UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW } = ToolkitKeyboardEvent;
    const { keyCode } = event;
    const isRightToLeft = Agent.isRightToLeft(this.#gauge.getCtx());
    // In right-to-left languages the left arrow increases the value. Up and down mean the same
    // everywhere.
    const [forward, back] = isRightToLeft ? [LEFT_ARROW, RIGHT_ARROW] : [RIGHT_ARROW, LEFT_ARROW];
    if (keyCode === ENTER || keyCode === TAB) {
      // This branch doesn't consume the event, unlike the arrow keys.
      this.#gauge.__completeKeyboardChange();
    } else if (keyCode === UP_ARROW || keyCode === forward) {
      this.#gauge.__increaseValue();
      EventManager.consumeEvent(event);
    } else if (keyCode === DOWN_ARROW || keyCode === back) {
      this.#gauge.__decreaseValue();
      EventManager.consumeEvent(event);
    }
  }
}
