import { dragByTouch } from '../../widget/gestures/touchDrag.ts';
import type { Peer } from '../component/contract.ts';
import { Point } from '../geom/point.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { BaseEvent } from './baseEvent.ts';
import { ComponentTouchEvent } from './componentTouchEvent.ts';
import { DragManager } from './dragManager.ts';
import { EventFactory } from './eventFactory.ts';
import type { ManagedComponent } from './peerManager.ts';
import { SelectionHandler } from './selectionHandler.ts';
import { SvgDocumentUtils } from './svgDocumentUtils.ts';
import { ToolkitTouchEvent } from './touchEvent.ts';
import { TouchManager } from './touchManager.ts';
import { isInScrollingPage, type TouchResponse } from './touchResponse.ts';

/**
 * Lets a finger that rests on an item hover over it and its neighbours, and select the one where it is lifted. Taps are clicks, which
 * the browser tells best from the beginnings of a scroll.
 */
export abstract class TouchInputManager<
  Component extends ManagedComponent = ManagedComponent,
> extends DragManager<Component> {
  #touches: TouchManager | undefined;
  #endTouchDrag: (() => void) | undefined;
  /** While fingers are down, with the nodes where they came down. */
  #touching: { readonly ended: AbortController; readonly targets: Set<EventTarget | null> } | undefined;

  getTouchManager(): TouchManager {
    this.#touches ??= new TouchManager((event) => this.#onHover(event));
    return this.#touches;
  }

  /** Components answer with their `touchResponse` option. */
  GetTouchResponse(): TouchResponse | undefined {
    return 'auto';
  }

  /** Whether items answer as soon as a finger comes down, so that the page can't be scrolled from there. */
  isTouchResponseTouchStart(): boolean {
    const response = this.GetTouchResponse();
    if (response === 'touchStart' || response === 'touchHold') return response === 'touchStart';
    return !isInScrollingPage(this.getCtx().getContainer().parentElement);
  }

  override destroy(): void {
    this.#endTouchDrag?.();
    this.#endTouching();
    this.#touches?.destroy();
    super.destroy();
  }

  // Gestures of a component's own follow their fingers in these.
  protected HandleImmediateTouchStartInternal(_event: ToolkitTouchEvent): void {}
  protected HandleImmediateTouchMoveInternal(_event: ToolkitTouchEvent): void {}
  protected HandleImmediateTouchEndInternal(_event: ToolkitTouchEvent): void {}

  protected HandleTouchHoverStartInternal(_event: ComponentTouchEvent): void {}
  protected HandleTouchHoverMoveInternal(_event: ComponentTouchEvent): void {}
  protected HandleTouchHoverEndInternal(_event: ComponentTouchEvent): void {}
  protected HandleTouchHoverOverInternal(_event: ComponentTouchEvent): void {}
  protected HandleTouchHoverOutInternal(_event: ComponentTouchEvent): void {}

  /** For a component that hears nothing more of fingers that are still down. What they point at doesn't stay as if they still did. */
  protected loseTouches(): void {
    this.#endTouching();
    this.#touches?.reset();
  }

  /** For a finger that can drag the content. One that rests beside the items has nothing to point at, and can still do so later. */
  protected LetDragAfterRest(event: ToolkitTouchEvent): void {
    const isOnItem = this.IsItem(this.GetLogicalObject(event.target));
    if (!isOnItem && !this.getComponent()?.hasContextMenu?.()) event.blockTouchHold();
  }

  /** Whether it is something to point at. Components can also have peers for their ground. */
  protected IsItem(peer: Peer | undefined): boolean {
    return peer !== undefined;
  }

  protected OnTouchStart(event: ToolkitTouchEvent): void {
    this.#followLostTouches(event);
    const touches = this.getTouchManager();
    touches.preEventBubble(event);
    if (event.isInitialTouch()) this.isPopupJustClosed = false;
    this.SetDragCandidate(event);
    if (this.isInActionPopup()) {
      this.CustomTooltipManager?.closeActionTooltip();
      event.blockTouchHold();
    }
    this.HandleImmediateTouchStartInternal(event);
    touches.fireLogicalEvents(event);
    if (event.isTouchHoldBlocked() || !this.isTouchResponseTouchStart()) return;
    for (const touch of event.changedTouches) touches.startHover(event, touch);
  }

  protected OnTouchMove(event: ToolkitTouchEvent): void {
    const touches = this.getTouchManager();
    touches.preEventBubble(event);
    this.HandleImmediateTouchMoveInternal(event);
    touches.fireLogicalEvents(event);
  }

  protected OnTouchEnd(event: ToolkitTouchEvent): void {
    const touches = this.getTouchManager();
    touches.preEventBubble(event);
    this.HandleImmediateTouchEndInternal(event);
    touches.fireLogicalEvents(event);
    touches.postEventBubble(event);
    if (event.touches.length === 0) this.#endTouching();
  }

  /** Each tap adds an item to the selection, or takes it out. One beside the items clears it, after a question if there are several. */
  protected SelectByTap(peer: Peer | undefined, target: Displayable | undefined, at: Point): void {
    if (peer?.isSelectable?.()) {
      this.#selectByTouch(peer, this.isTouchResponseTouchStart());
    } else if (this.isPopupJustClosed) {
      this.isPopupJustClosed = false;
    } else {
      const handler = this.getSelectionHandler(peer);
      const areSeveral = handler?.getType() === SelectionHandler.TYPE_MULTIPLE && handler.getSelectedCount() > 1;
      if (areSeveral && this.GetClearSelectionText()) this.addClearAllActionItem();
      else this.ProcessSelectionEventHelper(peer, false);
    }
    if (!this.isInActionPopup()) this._processActionPopup(target, at);
  }

  #endTouching(): void {
    this.#touching?.ended.abort();
    this.#touching = undefined;
  }

  #followLostTouches(event: ToolkitTouchEvent): void {
    if (event.isInitialTouch()) this.#endTouching();
    this.#touching ??= { ended: new AbortController(), targets: new Set() };
    const { ended, targets } = this.#touching;
    const native = event.getNativeEvent();
    if (targets.has(native.target)) return;
    targets.add(native.target);
    const follow = SvgDocumentUtils.createStaticCallback(this.getCtx(), (next) => {
      if (!(next instanceof ToolkitTouchEvent)) return;
      if (next.type === ToolkitTouchEvent.TOUCHMOVE) this.OnTouchMove(next);
      else this.OnTouchEnd(next);
    });
    SvgDocumentUtils.followLostTouches(native, follow, ended.signal);
  }

  /** An item that has a menu stays selected, since the menu is for what is selected. */
  #selectByTouch(peer: Peer | undefined, keepsSelected: boolean): void {
    if (!peer?.isSelectable?.()) return;
    if (keepsSelected && peer.isSelected?.() && this.getComponent()?.hasContextMenu?.()) return;
    this.ProcessSelectionEventHelper(peer, true);
  }

  #onHover(event: ComponentTouchEvent): void {
    const peer = this.GetLogicalObject(event.target);
    // Between two nodes of one item it neither leaves nor comes.
    const isElsewhere = !peer || peer !== this.GetLogicalObject(event.relatedTarget);
    switch (event.type) {
      case ComponentTouchEvent.TOUCH_HOVER_OVER_TYPE:
        this.HandleTouchHoverOverInternal(event);
        if (peer && isElsewhere) this.#showHover(event, peer, true);
        break;
      case ComponentTouchEvent.TOUCH_HOVER_OUT_TYPE:
        if (!isElsewhere) break;
        this.HandleTouchHoverOutInternal(event);
        if (peer) this.#showHover(event, peer, false);
        break;
      case ComponentTouchEvent.TOUCH_HOVER_START_TYPE:
        this.HandleTouchHoverStartInternal(event);
        this.#showTooltip(event);
        break;
      case ComponentTouchEvent.TOUCH_HOVER_MOVE_TYPE:
        if (this.#dragItem(event)) break;
        this.HandleTouchHoverMoveInternal(event);
        this.#showTooltip(event);
        break;
      default:
        this.HandleTouchHoverEndInternal(event);
        this.hideTooltip();
        this.#release(event, peer);
    }
  }

  /** A finger that has rested on an item takes it along, where the component lets it be dragged. */
  #dragItem({ touch }: ComponentTouchEvent): boolean {
    const source = this.DragSource;
    const touches = this.getTouchManager();
    const finger = touches.getTouchInfo(touch.identifier);
    if (!source?.hasCandidate() || source.getDragObject() || !finger?.isHeld || !finger.touchMoved) return false;
    this.#endTouchDrag = dragByTouch(finger.startTouch, () => source.createPicture(finger.startTouch));
    if (!this.#endTouchDrag) return false;
    touches.performAssociatedTouchEnd(touch, TouchManager.HOVER_TOUCH_KEY);
    return true;
  }

  #showHover(event: BaseEvent, peer: Peer, isOver: boolean): void {
    this.ProcessRolloverEvent(event, peer, isOver);
    const handler = this.getSelectionHandler(peer);
    if (isOver) handler?.processMouseOver(peer);
    else handler?.processMouseOut(peer);
  }

  #showTooltip(event: BaseEvent): void {
    const { target, at } = this.getTouchManager().getTooltipInfo() ?? {};
    const peer = this.GetLogicalObject(target);
    if (peer && at) this.ProcessObjectTooltip(event, at.x, at.y, peer, target);
    else if (!this.GetEventInfo(event, 'tooltipDisplayed')) this.hideTooltip();
  }

  /** Nothing is chosen when the system, or another gesture, has taken the finger away. */
  #release(event: ComponentTouchEvent, peer: Peer | undefined): void {
    const native = event.getNativeEvent();
    const { touch, target } = event;
    const finger = this.getTouchManager().getTouchInfo(touch.identifier);
    if (!finger || native.type !== ToolkitTouchEvent.TOUCHEND) return;
    // Then it was a tap, and the browser sends its click.
    if (!finger.isHeld && !finger.touchMoved) return;
    event.preventDefault();
    const { left, right, top, bottom } = this.getCtx().getContainer().getBoundingClientRect();
    const { clientX: x, clientY: y } = touch;
    const isInside = x >= left && x <= right && y >= top && y <= bottom;
    if (finger.isHeld && isInside && !this.GetEventInfo(event, 'holdReleased')) {
      this.SetEventInfo(event, 'holdReleased', true);
      this.FireEvent(EventFactory.newTouchHoldReleaseEvent(native), this.getComponent());
    }
    this.#selectByTouch(peer, true);
    if (!this.isInActionPopup()) this._processActionPopup(target, new Point(touch.pageX, touch.pageY));
  }
}
