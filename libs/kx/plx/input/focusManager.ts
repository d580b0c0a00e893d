import type { Peer } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';
import { Agent } from '../util/agent.ts';
import type { BaseEvent } from './baseEvent.ts';
import { HandlerChain } from './handlerChain.ts';
import { ToolkitKeyboardEvent } from './keyboardEvent.ts';
import type { KeyboardHandler } from './keyboardHandler.ts';
import { type ManagedComponent, PeerManager } from './peerManager.ts';
import { SelectionManager } from './selectionManager.ts';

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
export abstract class FocusManager<Component extends ManagedComponent = ManagedComponent>
  extends SelectionManager<Component>
  implements ComponentKeyboardHandler
{
  /** A component's pointer is a finger or a mouse, all its life. Keys it always takes: tablets have keyboards, too. */
  protected readonly isByTouch = Agent.isTouchDevice();
  /** Whether the item with the keyboard is marked when the focus comes: not after a click. */
  protected isFocusShown = false;
  readonly #chain = new HandlerChain<ComponentKeyboardHandler>(this);
  #keyboardHandler: KeyboardHandler | undefined;
  #focus: Peer | undefined;
  #isKeyDown = false;
  /** Runs while the focus may have come by a Tab key that went down elsewhere. */
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  setKeyboardHandler(handler: KeyboardHandler | undefined): void {
    this.#keyboardHandler = handler;
  }

  getKeyboardHandler(): KeyboardHandler | undefined {
    return this.#keyboardHandler;
  }

  /** The item that has the keyboard, or will have it when the keyboard comes to the component. */
  getFocus(): Peer | undefined {
    return this.#keyboardHandler && this.#focus;
  }

  setFocus(peer: Peer | undefined): void {
    if (this.#keyboardHandler) this.#focus = peer;
  }

  /** Also takes away the mark of the item that had the keyboard. */
  setFocusObj(peer: Peer | undefined): void {
    const old = this.getFocus();
    if (peer !== old) {
      this.setFocus(peer);
      old?.hideKeyboardFocusEffect?.();
      const { current } = this.#chain;
      if (current !== this) current?.hideKeyboardFocusEffect();
    }
    this.setCurrentKeyboardHandler(this);
  }

  /** Tells that the keyboard has come to the component, or has left it. */
  setFocused(isFocused: boolean): void {
    const peer = this.getFocus();
    if (!isFocused) {
      peer?.hideKeyboardFocusEffect?.();
      this.isFocusShown = false;
    } else if (this.isFocusShown && this.#chain.current === this) {
      peer?.showKeyboardFocusEffect?.();
    }
  }

  hideKeyboardFocusEffect(): void {
    const peer = this.getFocus();
    if (peer?.isShowingKeyboardFocusEffect?.()) peer.hideKeyboardFocusEffect?.();
  }

  /** Marks the item with the keyboard in a new picture, for those that work by keys, and tells screen readers of it. */
  showFocus(isMarked: boolean): void {
    const peer = this.getFocus();
    if (!peer) return;
    if (isMarked) peer.showKeyboardFocusEffect?.();
    this.UpdateActiveElement(peer);
  }

  /** Lets a part of the component take keys before or after the rest of it. */
  addComponentKeyboardHandlerAt(handler: ComponentKeyboardHandler, index: number): void {
    this.#chain.addAt(handler, index);
  }

  removeComponentKeyboardHandler(handler: ComponentKeyboardHandler): void {
    this.#chain.remove(handler);
  }

  setCurrentKeyboardHandler(handler: ComponentKeyboardHandler): void {
    this.#chain.setCurrent(handler);
  }

  /** How a key comes from the manager of a component around this one. Returns whether it was taken. */
  handleKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    return this.OnKeyDown(event);
  }

  override destroy(): void {
    clearTimeout(this.#focusTimer);
    super.destroy();
  }

  /** Returns whether the key was taken. */
  protected OnKeyDown(event: ToolkitKeyboardEvent): boolean {
    this.#isKeyDown = true;
    this.#endOutsideFocus();
    const isHandled = this.#chain.pass(isTab(event) && event.shiftKey, (handler) =>
      handler === this ? this.ProcessKeyboardEvent(event) : handler.handleKeyboardEvent(event),
    );
    // The page must not scroll away under the user's keys.
    if (!isHandled && isArrow(event)) PeerManager.consumeEvent(event);
    if (!isHandled && isTab(event)) this.#chain.leave();
    return isHandled;
  }

  /** Components take their own keys here, and leave the others to this. Returns whether the key was taken. */
  protected ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    if (!this.#keyboardHandler) return false;
    this.hideTooltip();
    const old = this.getFocus();
    if (old && isTab(event)) {
      if (old.isShowingKeyboardFocusEffect?.()) return this.#leaveByTab(event, old);
      this.ShowFocusEffect(event, old);
      this.ProcessRolloverEvent(event, old, true);
      PeerManager.consumeEvent(event);
      return true;
    }
    const next = this.#keyboardHandler.processKeyDown(event);
    if (!next) return false;
    this.#moveFocus(event, old, next);
    return true;
  }

  protected OnKeyUp(event: ToolkitKeyboardEvent): void {
    this.#isKeyDown = false;
    if (this.#focusTimer === undefined || !isTab(event)) return;
    this.#endOutsideFocus();
    // The key went down in whatever had the focus before. Here it is pressed once more, so that the item gets its mark.
    const { ctrlKey, shiftKey } = event;
    const keys = { key: 'Tab', code: 'Tab', keyCode: ToolkitKeyboardEvent.TAB, charCode: ToolkitKeyboardEvent.TAB };
    const pressed = new KeyboardEvent('keydown', { ...keys, ctrlKey, shiftKey, bubbles: true, cancelable: true });
    this.getCtx().getKeyboardInput().dispatch(pressed, false);
    this.#isKeyDown = false;
  }

  protected OnFocus(event: BaseEvent): void {
    this.#endOutsideFocus();
    if (this.#isKeyDown || event.isPropagationStopped()) return;
    this.#focusTimer = setTimeout(() => this.#endOutsideFocus(), TAB_RELEASE);
    event.stopPropagation();
  }

  /** What the keys have brought out goes with them. What the pointer has, stays. */
  protected OnBlur(event: BaseEvent): void {
    this.#isKeyDown = false;
    const peer = this.getFocus();
    if (!peer?.isShowingKeyboardFocusEffect?.()) return;
    peer.hideKeyboardFocusEffect?.();
    this.ProcessRolloverEvent(event, peer, false);
    this.hideTooltip();
  }

  /** Marks the item that has the keyboard, and shows what it has to say. */
  ShowFocusEffect(event: BaseEvent, peer: Peer): void {
    peer.showKeyboardFocusEffect?.();
    const stage = this.getCtx().getStage();
    const at =
      peer.getKeyboardTooltipLocation?.() ?? (peer.getKeyboardBoundingBox?.(stage) ?? new Rectangle()).getCenter();
    const { x, y } = this.getCtx().stageToPageCoords(at.x, at.y);
    this.ProcessObjectTooltip(event, x, y, peer, this.#targetOf(peer));
    this.UpdateActiveElement(peer);
  }

  #targetOf(peer: Peer): Displayable | undefined {
    return findOwner(peer.getTargetElem?.() ?? null);
  }

  /** To the next part of the drawing, else out of it, which is the browser's. */
  #leaveByTab(event: ToolkitKeyboardEvent, peer: Peer): boolean {
    this.#isKeyDown = false;
    peer.hideKeyboardFocusEffect?.();
    this.ProcessRolloverEvent(event, peer, false);
    const context = this.getCtx();
    const next = event.shiftKey ? context.previousKeyboardFocus() : context.nextKeyboardFocus();
    if (!next) return false;
    next.FireListener(event);
    PeerManager.consumeEvent(event);
    return true;
  }

  #moveFocus(event: ToolkitKeyboardEvent, old: Peer | undefined, next: Peer): void {
    this.setFocus(next);
    this.isFocusShown = true;
    if (old) {
      old.hideKeyboardFocusEffect?.();
      this.ProcessRolloverEvent(event, old, false);
    }
    const handler = this.#keyboardHandler;
    if (handler?.isSelectionEvent(event)) this.ProcessSelectionEventHelper(next, event.shiftKey);
    else if (handler?.isMultiSelectEvent(event)) this.ProcessSelectionEventHelper(next, event.ctrlKey);
    this.ShowFocusEffect(event, next);
    this.ProcessRolloverEvent(event, next, true);
  }

  #endOutsideFocus(): void {
    clearTimeout(this.#focusTimer);
    this.#focusTimer = undefined;
  }
}
