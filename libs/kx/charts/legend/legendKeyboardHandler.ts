/*
 * Handles the keys of a focused legend: Tab enters it, Enter and Space activate the focused
 * object, and the base class handles the other keys, apart from left and right arrows on a
 * collapse button. The returned peer is the one to focus next, and it is scrolled into view.
 * Undefined means that the key moves no focus.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import { CollapseButton } from './collapseButton.ts';
import type { Legend } from './legend.ts';
import type { LegendEventManager } from './legendEventManager.ts';

const { TAB, ENTER, SPACE, LEFT_ARROW, RIGHT_ARROW } = ToolkitKeyboardEvent;

export class LegendKeyboardHandler extends KeyboardHandler<LegendEventManager> {
  readonly #legend: Legend;

  constructor(eventManager: LegendEventManager, legend: Legend) {
    super(eventManager);
    this.#legend = legend;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const focus = this.eventManager.getFocus();
    const next = focus ? this.#handle(event, focus) : this.#enter(event);
    const node = next?.getDisplayable?.();
    if (node) this.#legend.scrollIntoView(node);
    return next;
  }

  #enter(event: ToolkitKeyboardEvent): Peer | undefined {
    const objects = this.#legend.__getKeyboardObjects();
    // The event isn't consumed here, so keys other than Tab, or a legend with nothing to focus,
    // leave it to others.
    if (event.keyCode !== TAB || objects.length === 0) return undefined;
    EventManager.consumeEvent(event);
    return this.getDefaultNavigable(objects);
  }

  #handle(event: ToolkitKeyboardEvent, focus: Peer): Peer | undefined {
    const { keyCode } = event;
    const isButton = focus instanceof CollapseButton;
    if (keyCode === TAB) {
      EventManager.consumeEvent(event);
      return focus;
    }
    if (keyCode === ENTER || keyCode === SPACE) {
      // Only Enter drills. Both keys then toggle the category or the section.
      if (keyCode === ENTER) this.eventManager.handleClick(focus, event);
      if (isButton) this.eventManager.onCollapseButtonClick(event, focus);
      else this.eventManager.processHideShowEvent(focus);
      EventManager.consumeEvent(event);
      // Collapsing a section renders the legend, which sets the focus itself, so no peer from
      // before the render is returned.
      return undefined;
    }
    // Either arrow toggles the section, whatever its current state is.
    if (isButton && (keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW)) {
      this.eventManager.onCollapseButtonClick(event, focus);
      EventManager.consumeEvent(event);
      return undefined;
    }
    return super.processKeyDown(event);
  }
}
