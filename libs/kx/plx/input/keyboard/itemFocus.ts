import type { Peer } from '../../component/contract.ts';
import { Rectangle } from '../../geom/rectangle.ts';
import { findOwner } from '../../scene/owners.ts';
import type { BaseEvent } from '../baseEvent.ts';
import type { EventManager } from '../eventManager.ts';
import { HandlerChain } from './handlerChain.ts';
import { ToolkitKeyboardEvent } from './keyboardEvent.ts';
import type { KeyboardHandler } from './keyboardHandler.ts';

/** Maximum time between the focus event and the release of the Tab key that caused it, in milliseconds. */
const TAB_RELEASE = 200;

const isTab = ({ keyCode }: ToolkitKeyboardEvent) => keyCode === ToolkitKeyboardEvent.TAB;
const isArrow = ({ keyCode }: ToolkitKeyboardEvent) =>
  keyCode >= ToolkitKeyboardEvent.LEFT_ARROW && keyCode <= ToolkitKeyboardEvent.DOWN_ARROW;

/** Part of a component that handles keys itself, usually its event manager. */
export interface ComponentKeyboardHandler {
  handleKeyboardEvent(event: ToolkitKeyboardEvent): boolean;
  hideKeyboardFocusEffect(): void;
}

/**
 * Handles keys, and knows which item has the keyboard focus. A component is a single tab stop: arrow keys lead from
 * item to item.
 */
export class ItemFocus {
  /** If it's undefined, no item can have the keyboard focus. */
  keyboardHandler: KeyboardHandler | undefined;
  /** Whether to mark the focused item when the component gets the focus. False after a click. */
  shouldMark = false;
  /**
   * Handlers that are offered each key: the manager, and parts of the component that handle keys before or after it.
   */
  readonly chain: HandlerChain<ComponentKeyboardHandler>;
  #peer: Peer | undefined;
  #isKeyDown = false;
  /** Runs while the focus may have come from a Tab key that was pressed elsewhere. */
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly manager: EventManager) {
    this.chain = new HandlerChain<ComponentKeyboardHandler>(manager);
  }

  /** Item that has the keyboard focus, or will have it when the component gets the focus. */
  get peer(): Peer | undefined {
    return this.keyboardHandler && this.#peer;
  }

  set peer(peer: Peer | undefined) {
    if (this.keyboardHandler) this.#peer = peer;
  }

  /** Also removes the focus mark from the previous item. */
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

  /** Called when the component gains or loses the keyboard focus. */
  updateMark(isFocused: boolean): void {
    if (!isFocused) {
      this.peer?.hideKeyboardFocusEffect?.();
      this.shouldMark = false;
    } else if (this.shouldMark && this.chain.current === this.manager) {
      this.peer?.showKeyboardFocusEffect?.();
    }
  }

  /** Returns whether the key was handled. */
  pressKey(event: ToolkitKeyboardEvent): boolean {
    this.#isKeyDown = true;
    this.stopWaiting();
    const isHandled = this.chain.offerKey(isTab(event) && event.shiftKey, (handler) =>
      handler === this.manager ? this.manager.ProcessKeyboardEvent(event) : handler.handleKeyboardEvent(event),
    );
    // Prevents arrow keys from scrolling the page.
    if (!isHandled && isArrow(event)) event.stopPropagation();
    if (!isHandled && isTab(event)) this.chain.reset();
    return isHandled;
  }

  /**
   * Handles a key that is for the items, and not for another part of the component. Returns whether the key was
   * handled.
   */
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
    // The key was pressed while something else had the focus. Simulates a key press here, so that the item is marked.
    const { ctrlKey, shiftKey } = event;
    const tabKey = { key: 'Tab', code: 'Tab', keyCode: ToolkitKeyboardEvent.TAB, charCode: ToolkitKeyboardEvent.TAB };
    const pressed = new KeyboardEvent('keydown', { ...tabKey, ctrlKey, shiftKey, bubbles: true, cancelable: true });
    this.manager.getCtx().getKeyboardInput().dispatch(pressed, false);
    this.#isKeyDown = false;
  }

  enter(event: BaseEvent): void {
    this.stopWaiting();
    if (this.#isKeyDown || event.isPropagationStopped()) return;
    this.#focusTimer = setTimeout(() => this.stopWaiting(), TAB_RELEASE);
    event.stopPropagation();
  }

  /** Removes focus marks and tooltips caused by keys, but not those caused by the pointer. */
  leave(event: BaseEvent): void {
    this.#isKeyDown = false;
    const { peer } = this;
    if (!peer?.isShowingKeyboardFocusEffect?.()) return;
    peer.hideKeyboardFocusEffect?.();
    this.manager.ProcessRolloverEvent(event, peer, false);
    this.manager.hideTooltip();
  }

  /** Marks the item with the keyboard focus, and shows its tooltip. */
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

  /** Stops waiting for the release of a Tab key that was pressed elsewhere. */
  stopWaiting(): void {
    clearTimeout(this.#focusTimer);
    this.#focusTimer = undefined;
  }

  /**
   * Moves the focus to the next part of the drawing. After the last one, returns false, so that the browser moves it
   * out of the drawing.
   */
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
    this.shouldMark = true;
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
