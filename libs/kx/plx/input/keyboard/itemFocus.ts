import type { Peer } from '../../component/contract.ts';
import { Rectangle } from '../../geom/rectangle.ts';
import { findOwner } from '../../scene/owners.ts';
import type { BaseEvent } from '../baseEvent.ts';
import type { EventManager } from '../eventManager.ts';
import { HandlerChain } from './handlerChain.ts';
import { ToolkitKeyboardEvent } from './keyboardEvent.ts';
import type { KeyboardHandler } from './keyboardHandler.ts';

/** How long after the focus the Tab key may come up that brought it. */
const TAB_RELEASE = 200;

const isTab = ({ keyCode }: ToolkitKeyboardEvent) => keyCode === ToolkitKeyboardEvent.TAB;
const isArrow = ({ keyCode }: ToolkitKeyboardEvent) =>
  keyCode >= ToolkitKeyboardEvent.LEFT_ARROW && keyCode <= ToolkitKeyboardEvent.DOWN_ARROW;

/** A part of a component that takes keys by itself, usually its event manager. */
export interface ComponentKeyboardHandler {
  handleKeyboardEvent(event: ToolkitKeyboardEvent): boolean;
  hideKeyboardFocusEffect(): void;
}

/** Knows which item has the keyboard, and takes the keys. A component is one stop of the Tab key: arrows lead from item to item. */
export class ItemFocus {
  /** Without one no item ever has the keyboard. */
  keyboardHandler: KeyboardHandler | undefined;
  /** Whether the item with the keyboard is marked when the focus comes: not after a click. */
  isShown = false;
  /** Who is asked about a key: the manager, and parts of the component that take keys before or after the rest of it. */
  readonly chain: HandlerChain<ComponentKeyboardHandler>;
  #peer: Peer | undefined;
  #isKeyDown = false;
  /** Runs while the focus may have come by a Tab key that went down elsewhere. */
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly manager: EventManager) {
    this.chain = new HandlerChain<ComponentKeyboardHandler>(manager);
  }

  /** The item that has the keyboard, or will have it when the keyboard comes to the component. */
  get peer(): Peer | undefined {
    return this.keyboardHandler && this.#peer;
  }

  set peer(peer: Peer | undefined) {
    if (this.keyboardHandler) this.#peer = peer;
  }

  /** Also takes away the mark of the item that had the keyboard. */
  moveTo(peer: Peer | undefined): void {
    const old = this.peer;
    if (peer !== old) {
      this.peer = peer;
      old?.hideKeyboardFocusEffect?.();
      const { current } = this.chain;
      if (current !== this.manager) current?.hideKeyboardFocusEffect();
    }
    this.chain.setCurrent(this.manager);
  }

  /** Called when the keyboard has come to the component, or has left it. */
  follow(isFocused: boolean): void {
    if (!isFocused) {
      this.peer?.hideKeyboardFocusEffect?.();
      this.isShown = false;
    } else if (this.isShown && this.chain.current === this.manager) {
      this.peer?.showKeyboardFocusEffect?.();
    }
  }

  /** Returns whether the key was taken. */
  pressKey(event: ToolkitKeyboardEvent): boolean {
    this.#isKeyDown = true;
    this.stopWaiting();
    const isHandled = this.chain.pass(isTab(event) && event.shiftKey, (handler) =>
      handler === this.manager ? this.manager.ProcessKeyboardEvent(event) : handler.handleKeyboardEvent(event),
    );
    // The page must not scroll away under the user's keys.
    if (!isHandled && isArrow(event)) event.stopPropagation();
    if (!isHandled && isTab(event)) this.chain.leave();
    return isHandled;
  }

  /** A key that is for the items, and not for another part of the component. Returns whether it was taken. */
  processKey(event: ToolkitKeyboardEvent): boolean {
    const { manager } = this;
    if (!this.keyboardHandler) return false;
    manager.hideTooltip();
    const old = this.peer;
    if (old && isTab(event)) {
      if (old.isShowingKeyboardFocusEffect?.()) return this.#leaveByTab(event, old);
      manager.ShowFocusEffect(event, old);
      manager.ProcessRolloverEvent(event, old, true);
      event.stopPropagation();
      return true;
    }
    const next = this.keyboardHandler.processKeyDown(event);
    if (!next) return false;
    this.#goTo(event, old, next);
    return true;
  }

  releaseKey(event: ToolkitKeyboardEvent): void {
    this.#isKeyDown = false;
    if (this.#focusTimer === undefined || !isTab(event)) return;
    this.stopWaiting();
    // The key went down in whatever had the focus before. Here it is pressed once more, so that the item gets its mark.
    const { ctrlKey, shiftKey } = event;
    const keys = { key: 'Tab', code: 'Tab', keyCode: ToolkitKeyboardEvent.TAB, charCode: ToolkitKeyboardEvent.TAB };
    const pressed = new KeyboardEvent('keydown', { ...keys, ctrlKey, shiftKey, bubbles: true, cancelable: true });
    this.manager.getCtx().getKeyboardInput().dispatch(pressed, false);
    this.#isKeyDown = false;
  }

  enter(event: BaseEvent): void {
    this.stopWaiting();
    if (this.#isKeyDown || event.isPropagationStopped()) return;
    this.#focusTimer = setTimeout(() => this.stopWaiting(), TAB_RELEASE);
    event.stopPropagation();
  }

  /** What the keys have brought out goes with them. What the pointer has, stays. */
  leave(event: BaseEvent): void {
    this.#isKeyDown = false;
    const { peer } = this;
    if (!peer?.isShowingKeyboardFocusEffect?.()) return;
    peer.hideKeyboardFocusEffect?.();
    this.manager.ProcessRolloverEvent(event, peer, false);
    this.manager.hideTooltip();
  }

  /** Marks the item that has the keyboard, and shows what it has to say. */
  show(event: BaseEvent, peer: Peer): void {
    const context = this.manager.getCtx();
    peer.showKeyboardFocusEffect?.();
    const at =
      peer.getKeyboardTooltipLocation?.() ??
      (peer.getKeyboardBoundingBox?.(context.getStage()) ?? new Rectangle()).getCenter();
    const { x, y } = context.stageToPageCoords(at.x, at.y);
    this.manager.ProcessObjectTooltip(event, x, y, peer, findOwner(peer.getTargetElem?.() ?? null));
    this.manager.UpdateActiveElement(peer);
  }

  /** For a Tab key that went down elsewhere. */
  stopWaiting(): void {
    clearTimeout(this.#focusTimer);
    this.#focusTimer = undefined;
  }

  /** To the next part of the drawing, else out of it, which is the browser's. */
  #leaveByTab(event: ToolkitKeyboardEvent, peer: Peer): boolean {
    this.#isKeyDown = false;
    peer.hideKeyboardFocusEffect?.();
    this.manager.ProcessRolloverEvent(event, peer, false);
    const context = this.manager.getCtx();
    const next = event.shiftKey ? context.previousKeyboardFocus() : context.nextKeyboardFocus();
    if (!next) return false;
    next.FireListener(event);
    event.stopPropagation();
    return true;
  }

  #goTo(event: ToolkitKeyboardEvent, old: Peer | undefined, next: Peer): void {
    const { manager, keyboardHandler: handler } = this;
    this.peer = next;
    this.isShown = true;
    if (old) {
      old.hideKeyboardFocusEffect?.();
      manager.ProcessRolloverEvent(event, old, false);
    }
    if (handler?.isSelectionEvent(event)) manager.ProcessSelectionEventHelper(next, event.shiftKey);
    else if (handler?.isMultiSelectEvent(event)) manager.ProcessSelectionEventHelper(next, event.ctrlKey);
    manager.ShowFocusEffect(event, next);
    manager.ProcessRolloverEvent(event, next, true);
  }
}
