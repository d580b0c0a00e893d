/*
 * Turns keys into focus moves, selection, zooming and the opening of containers. The methods that
 * return a boolean classify a key, while processKeyDown runs the diagram's own commands, consumes
 * their events and leaves other keys to the base class.
 */
import { PanZoomCanvasKeyboardHandler } from '../panzoom/index.ts';
import type { Peer } from '../plx/component/contract.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import type { DiagramEventManager } from './diagramEventManager.ts';
import type { DiagramScene } from './diagramScene.ts';
import { isItem } from './navigation.ts';

const { SPACE, ZERO, NUMPAD_ZERO, ENTER, F2, ESCAPE } = ToolkitKeyboardEvent;
const { OPEN_BRACKET, CLOSE_BRACKET, OPEN_ANGLED_BRACKET: LESS, CLOSE_ANGLED_BRACKET: GREATER } = ToolkitKeyboardEvent;

/**
 * Arrow keys move between nodes, brackets into and out of containers, Alt with "<" or ">" to the links of a node. Enter
 * moves to the controls that the application has drawn in an item, Escape back to the item.
 */
export class DiagramKeyboardHandler extends PanZoomCanvasKeyboardHandler<DiagramScene, DiagramEventManager> {
  override isNavigationEvent(event: ToolkitKeyboardEvent): boolean {
    const { keyCode, altKey } = event;
    const isBracket = keyCode === OPEN_BRACKET || keyCode === CLOSE_BRACKET;
    return super.isNavigationEvent(event) || isBracket || (altKey && (keyCode === LESS || keyCode === GREATER));
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    // With Ctrl, a navigation key isn't a selection event.
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent({ keyCode, ctrlKey }: ToolkitKeyboardEvent): boolean {
    return keyCode === SPACE && ctrlKey;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const focus = this.eventManager.getFocus();
    const { keyCode, ctrlKey, shiftKey, altKey } = event;
    const isZero = keyCode === ZERO || keyCode === NUMPAD_ZERO;
    if (isItem(focus) && focus.hasActiveInnerElements()) {
      // The control handles all other keys.
      if (keyCode === ESCAPE) this.component.focusKeeper.leave();
      return undefined;
    }
    // Has to be tested before the base class gets the key, because isMultiSelectEvent ignores
    // Shift and would accept this combination too. The event is consumed even if nothing has the
    // focus.
    if (keyCode === SPACE && ctrlKey && shiftKey) focus && this.component.toggleIfContainer(focus);
    else if (isZero && ctrlKey && altKey) this.component.zoomToItem(focus);
    else if (isZero && !ctrlKey && !shiftKey) this.component.zoomToFit();
    else if ((keyCode === ENTER || keyCode === F2) && isItem(focus)) {
      // If the item can't be entered, the event is not consumed.
      if (!this.component.focusKeeper.enter(focus)) return undefined;
    } else return super.processKeyDown(event);
    EventManager.consumeEvent(event);
    return undefined;
  }
}
