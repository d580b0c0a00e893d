import { Point } from '../geom/point.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { ListenerOptions, ToolkitEvent } from '../scene/listeners.ts';
import { Agent } from '../util/agent.ts';
import type { BaseEvent } from './baseEvent.ts';
import { ClickWait } from './clickWait.ts';
import { DoubleTap } from './doubleTap.ts';
import type { ToolkitKeyboardEvent } from './keyboardEvent.ts';
import type { ToolkitMouseEvent } from './mouseEvent.ts';
import type { ManagedComponent } from './peerManager.ts';
import type { ToolkitTouchEvent } from './touchEvent.ts';
import { TouchInputManager } from './touchInputManager.ts';

/**
 * Turns what the user does with a component into what it means for its items. Each component has its own. It overrides the hooks:
 * those with a capital letter, of which most do nothing here.
 */
export class EventManager<Component extends ManagedComponent = ManagedComponent> extends TouchInputManager<Component> {
  readonly #clicks = new ClickWait<ToolkitMouseEvent>((event) =>
    this.isByTouch ? this.#click(event) : this.OnClick(event),
  );
  readonly #doubleTap = new DoubleTap();
  readonly #wired = new Map<Displayable, (() => void)[]>();
  /** Waits for the next finger while an item is shown as hovered. */
  #tapped: AbortController | undefined;

  /** Begins to listen at the node, usually the component. */
  addListeners(node: Displayable | undefined): void {
    if (node && this.isByTouch) this.#addTouchListeners(node);
    else if (node) this.#addMouseListeners(node);
    if (node) this.#addKeyListeners(node);
    this.AddDndListeners();
  }

  removeListeners(node: Displayable | undefined, keepsTooltip = false): void {
    if (!node) return;
    if (!keepsTooltip) this.hideTooltip();
    this.RemoveListeners(node);
  }

  override destroy(): void {
    this.#clicks.cancel();
    this.#tapped?.abort();
    for (const node of [...this.#wired.keys()]) this.RemoveListeners(node);
    super.destroy();
  }

  /** Ends a drag of the component's own. */
  endDrag(): unknown {
    return undefined;
  }

  protected RemoveListeners(node: Displayable): void {
    for (const end of this.#wired.get(node) ?? []) end();
    this.#wired.delete(node);
    this.loseTouches();
    this.RemoveDndListeners();
  }

  /** Listens until `RemoveListeners` of the same node. */
  protected Listen<E extends ToolkitEvent>(
    node: Displayable,
    type: string,
    listener: (event: E) => void,
    options?: ListenerOptions,
  ): void {
    node.addEvtListener(type, listener, options);
    const ends = this.#wired.get(node) ?? [];
    ends.push(() => node.removeEvtListener(type, listener, options));
    this.#wired.set(node, ends);
  }

  /** A tap is a click. It also shows what an item has to say, until a finger comes down anywhere. */
  protected OnTap(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (this.#doubleTap.isSecond(peer)) {
      // The first tap of a slow finger has selected the item by now.
      if (peer?.isDoubleClickable?.() && peer.isSelectable?.() && !this.#clicks.isWaiting) {
        this.ProcessSelectionEventHelper(peer, true);
      }
      this.OnDblClick(event);
    } else if (peer?.isDoubleClickable?.()) this.#clicks.add(event);
    else this.#click(event);
  }

  #click(event: ToolkitMouseEvent): void {
    this.OnClick(event);
    // The click may have led to another picture.
    if (!event.target?.isDescendantOf(this.getCtx().getStage())) return;
    this.OnMouseMove(event);
    if (!this.IsTapShown()) return;
    this.OnMouseOver(event);
    this.#tapped?.abort();
    this.#tapped = new AbortController();
    const { signal } = this.#tapped;
    document.addEventListener('pointerdown', () => this.PreOnMouseOut(event), { capture: true, once: true, signal });
  }

  /** Whether a tap has brought out something that the next one takes away. */
  protected IsTapShown(): boolean {
    return this.getCtx().getTooltipManager().isShown();
  }

  protected OnClick(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    this.OnClickInternal(event);
    if (this.isByTouch) this.SelectByTap(peer, event.target, new Point(event.pageX, event.pageY));
    else this.ProcessSelectionEventHelper(peer, event.ctrlKey);
    this.isFocusShown = false;
    if (peer?.getNextNavigable && this.getKeyboardHandler()) this.setFocusObj(peer.getNextNavigable(event));
  }

  protected OnClickInternal(_event: ToolkitMouseEvent): void {}

  protected OnDblClick(event: ToolkitMouseEvent): void {
    this.#clicks.cancel();
    this.OnDblClickInternal(event);
  }

  protected OnDblClickInternal(_event: ToolkitMouseEvent): void {}

  protected OnContextMenu(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer?.getNextNavigable) this.setFocus(peer);
    if (this._processActionPopup(event.target, new Point(event.pageX, event.pageY))) event.preventDefault();
    // On a Mac the menu of a selected item is for all that are selected.
    const keepsSelection = Agent.os === 'mac' && peer?.isSelected?.();
    if (peer?.isSelectable?.() && !keepsSelection) this.ProcessSelectionEventHelper(peer, event.ctrlKey);
  }

  protected OnMouseMove(event: ToolkitMouseEvent): void {
    const { logicalObject: peer, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    if (peer) this.ProcessObjectTooltip(event, event.pageX, event.pageY, peer, displayable);
  }

  protected PreOnMouseOver(event: ToolkitMouseEvent): void {
    // Browsers send no "mouseout" from a node that was taken away under the pointer, such as a text that is redrawn.
    const left = this.GetLogicalObject(event.relatedTarget);
    if (left && left !== this.GetLogicalObject(event.target)) this.getSelectionHandler(left)?.processMouseOut(left);
    this.OnMouseOver(event);
  }

  protected OnMouseOver(event: ToolkitMouseEvent): void {
    const { logicalObject: peer, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    if (!peer) return;
    this.getSelectionHandler(peer)?.processMouseOver(peer);
    this.ProcessRolloverEvent(event, peer, true);
    this.UpdateActiveElement(peer, displayable);
  }

  /** Of what the pointer leaves. Between two nodes of one item it leaves nothing. */
  protected PreOnMouseOut(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (!peer || peer !== this.GetLogicalObject(event.relatedTarget)) this.OnMouseOut(event);
  }

  protected OnMouseOut(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (!peer || peer === this.GetLogicalObject(event.relatedTarget)) return;
    this.getSelectionHandler(peer)?.processMouseOut(peer);
    this.ProcessRolloverEvent(event, peer, false);
    this.hideTooltip();
  }

  protected PreOnMouseDown(event: ToolkitMouseEvent): void {
    this.OnMouseDown(event);
  }

  protected OnMouseDown(event: ToolkitMouseEvent): void {
    if (this.isInActionPopup()) this.CustomTooltipManager?.closeActionTooltip();
    this.SetDragCandidate(event);
  }

  protected OnMouseUp(_event: ToolkitMouseEvent): void {}

  /** May keep the page from scrolling. */
  protected OnMouseWheel(_event: ToolkitMouseEvent): void {}

  #addTouchListeners(node: Displayable): void {
    this.setCustomTooltipManager(this.getCtx().getCustomTooltipManager());
    this.Listen<ToolkitMouseEvent>(node, 'click', (event) => this.OnTap(event));
    this.Listen<ToolkitTouchEvent>(node, 'touchstart', (event) => this.OnTouchStart(event));
    // A finger that hovers must not scroll the page.
    this.Listen<ToolkitTouchEvent>(node, 'touchmove', (event) => this.OnTouchMove(event), { passive: false });
    this.Listen<ToolkitTouchEvent>(node, 'touchend', (event) => this.OnTouchEnd(event));
  }

  #addMouseListeners(node: Displayable): void {
    const isDoubleClickable = ({ target }: BaseEvent) => !!this.GetLogicalObject(target)?.isDoubleClickable?.();
    this.Listen<ToolkitMouseEvent>(node, 'click', (event) => {
      if (isDoubleClickable(event)) this.#clicks.add(event);
      else this.OnClick(event);
    });
    this.Listen<ToolkitMouseEvent>(node, 'dblclick', (event) => {
      const isDouble = this.#clicks.takeDoubleClick();
      if (isDouble || !isDoubleClickable(event)) this.OnDblClick(event);
    });
    this.Listen<ToolkitMouseEvent>(node, 'contextmenu', (event) => this.OnContextMenu(event));
    this.Listen<ToolkitMouseEvent>(node, 'mousemove', (event) => this.OnMouseMove(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseover', (event) => this.PreOnMouseOver(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseout', (event) => this.PreOnMouseOut(event));
    this.Listen<ToolkitMouseEvent>(node, 'mousedown', (event) => this.PreOnMouseDown(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseup', (event) => this.OnMouseUp(event));
    this.Listen<ToolkitMouseEvent>(node, 'wheel', (event) => this.OnMouseWheel(event), { passive: false });
  }

  #addKeyListeners(node: Displayable): void {
    this.Listen<ToolkitKeyboardEvent>(node, 'keydown', (event) => this.OnKeyDown(event));
    this.Listen<ToolkitKeyboardEvent>(node, 'keyup', (event) => this.OnKeyUp(event));
    this.Listen<BaseEvent>(node, 'focus', (event) => this.OnFocus(event));
    this.Listen<BaseEvent>(node, 'blur', (event) => this.OnBlur(event));
  }
}
