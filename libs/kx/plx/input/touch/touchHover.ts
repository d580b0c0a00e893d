/*
 * Takes a component's touch events through a fixed sequence: the finger tracker is updated, the
 * manager's immediate handlers run, then hover callbacks fire. Those callbacks meet in one private
 * method, which turns them into rollover effects, tooltips, drags and finally a selection or menu.
 * The tracker owns the state of each finger, while this class keeps the listeners that forward
 * touches from their starting elements until the last finger is lifted.
 */
import { dragByTouch } from '../../../widget/gestures/touchDrag.ts';
import type { Peer } from '../../component/contract.ts';
import { Point } from '../../geom/point.ts';
import type { BaseEvent } from '../baseEvent.ts';
import { EventFactory } from '../eventFactory.ts';
import type { EventManager } from '../eventManager.ts';
import { SvgDocumentUtils } from '../svgDocumentUtils.ts';
import { ComponentTouchEvent } from './componentTouchEvent.ts';
import type { TapSelection } from './tapSelection.ts';
import { ToolkitTouchEvent } from './touchEvent.ts';
import { TouchManager } from './touchManager.ts';

/**
 * Lets a finger that rests on an item hover over it and its neighbors, and selects the item where the finger is lifted.
 * Taps are handled as clicks, because the browser can best distinguish them from scrolling.
 */
export class TouchHover {
  /**
   * Calls back synchronously while the methods below run, but also from its own timer, once a
   * finger has rested for 200 ms.
   */
  readonly touches = new TouchManager((event) => this.#onHover(event));
  #endTouchDrag: (() => void) | undefined;
  /** Defined while fingers are down, with the elements where their touches began. */
  #currentTouches: { readonly listeners: AbortController; readonly targets: Set<EventTarget | null> } | undefined;

  constructor(
    private readonly manager: EventManager,
    private readonly selection: TapSelection,
  ) {}

  start(event: ToolkitTouchEvent): void {
    const { touches } = this;
    this.#followLostTouches(event);
    // Must precede the manager's handlers, because it adds the new fingers. With two or more
    // fingers down it also blocks the hold, so the check below starts no hover.
    touches.preEventBubble(event);
    if (event.isInitialTouch()) this.selection.handleFirstTouch();
    this.manager.SetDragCandidate(event);
    // With the hold blocked, neither the timer nor the immediate hover starts, so this touch
    // doesn't go on to hover after closing the menu.
    if (this.selection.closeMenu()) event.blockTouchHold();
    this.manager.HandleImmediateTouchStartInternal(event);
    touches.fireLogicalEvents(event);
    if (event.isTouchHoldBlocked() || !this.manager.isTouchResponseTouchStart()) return;
    // The rest timer is already running here. When it fires, it still marks the finger as rested,
    // but doesn't start a second hover.
    for (const touch of event.changedTouches) touches.startHover(event, touch);
  }

  move(event: ToolkitTouchEvent): void {
    this.touches.preEventBubble(event);
    this.manager.HandleImmediateTouchMoveInternal(event);
    this.touches.fireLogicalEvents(event);
  }

  end(event: ToolkitTouchEvent): void {
    this.touches.preEventBubble(event);
    this.manager.HandleImmediateTouchEndInternal(event);
    this.touches.fireLogicalEvents(event);
    // Must come last, because the hover callbacks of the previous call still look up the lifted
    // finger, and would select nothing if it were gone.
    this.touches.postEventBubble(event);
    if (event.touches.length === 0) this.#endTouching();
  }

  /** Call this if the component no longer gets events for fingers that are still down. Ends their hover effects. */
  resetTouches(): void {
    this.#endTouching();
    this.touches.reset();
  }

  destroy(): void {
    this.#endTouchDrag?.();
    this.#endTouching();
    // Unlike a reset, this drops the fingers without any hover-out or hover-end callbacks.
    this.touches.destroy();
  }

  #endTouching(): void {
    this.#currentTouches?.listeners.abort();
    this.#currentTouches = undefined;
  }

  #followLostTouches(event: ToolkitTouchEvent): void {
    // A new first finger means that listeners left from earlier touches are obsolete, even if
    // their end was never reported.
    if (event.isInitialTouch()) this.#endTouching();
    this.#currentTouches ??= { listeners: new AbortController(), targets: new Set() };
    const { listeners, targets } = this.#currentTouches;
    const native = event.getNativeEvent();
    // One registration for each element is enough. Two fingers that begin on the same element
    // would otherwise have their events forwarded twice.
    if (targets.has(native.target)) return;
    targets.add(native.target);
    const forwardLostTouch = SvgDocumentUtils.createStaticCallback(this.manager.getCtx(), (next) => {
      if (!(next instanceof ToolkitTouchEvent)) return;
      if (next.type === ToolkitTouchEvent.TOUCHMOVE) this.move(next);
      else this.end(next);
    });
    SvgDocumentUtils.followLostTouches(native, forwardLostTouch, listeners.signal);
  }

  #onHover(event: ComponentTouchEvent): void {
    const { manager } = this;
    const peer = manager.GetLogicalObject(event.target);
    // Movements between two nodes of the same item neither leave nor enter it.
    const isElsewhere = !peer || peer !== manager.GetLogicalObject(event.relatedTarget);
    switch (event.type) {
      case ComponentTouchEvent.TOUCH_HOVER_OVER_TYPE:
        manager.HandleTouchHoverOverInternal(event);
        // The handler above hears of each new node, but the rollover effect starts only when the
        // finger enters another item.
        if (peer && isElsewhere) this.#showHover(event, peer, true);
        break;
      case ComponentTouchEvent.TOUCH_HOVER_OUT_TYPE:
        if (!isElsewhere) break;
        manager.HandleTouchHoverOutInternal(event);
        if (peer) this.#showHover(event, peer, false);
        break;
      case ComponentTouchEvent.TOUCH_HOVER_START_TYPE:
        manager.HandleTouchHoverStartInternal(event);
        this.#showTooltip(event);
        break;
      case ComponentTouchEvent.TOUCH_HOVER_MOVE_TYPE:
        // Comes first because a successful drag ends the hover and hides the tooltip, which the
        // lines below could show again.
        if (this.#dragItem(event)) break;
        manager.HandleTouchHoverMoveInternal(event);
        this.#showTooltip(event);
        break;
      default:
        manager.HandleTouchHoverEndInternal(event);
        manager.hideTooltip();
        this.#release(event, peer);
    }
  }

  /** Starts a drag if the finger has rested on an item and the component allows dragging it. */
  #dragItem({ touch }: ComponentTouchEvent): boolean {
    const source = this.manager.DragSource;
    const finger = this.touches.getTouchInfo(touch.identifier);
    // A component that responds at touch start hovers at once, but its items can be dragged only
    // after the finger has rested as well as moved.
    if (!source?.hasCandidate() || source.getDragObject() || !finger?.hasRested || !finger.touchMoved) return false;
    this.#endTouchDrag = dragByTouch(finger.startTouch, () => source.createPicture(finger.startTouch));
    if (!this.#endTouchDrag) return false;
    // Passes no event, so the end callback falls back to the event that started the hover. That
    // isn't a touchend, so nothing is selected.
    this.touches.performAssociatedTouchEnd(touch, TouchManager.HOVER_TOUCH_KEY);
    return true;
  }

  #showHover(event: BaseEvent, peer: Peer, isOver: boolean): void {
    this.manager.ProcessRolloverEvent(event, peer, isOver);
    const handler = this.manager.getSelectionHandler(peer);
    if (isOver) handler?.processMouseOver(peer);
    else handler?.processMouseOut(peer);
  }

  #showTooltip(event: BaseEvent): void {
    const { target, at } = this.touches.getTooltipInfo() ?? {};
    const peer = this.manager.GetLogicalObject(target);
    // Both values are missing if different gestures compete for the tooltip or the finger is over
    // no node. The tooltip is then hidden, unless the event is marked as having displayed one.
    if (peer && at) this.manager.ProcessObjectTooltip(event, at.x, at.y, peer, target);
    else if (!this.manager.GetEventInfo(event, 'tooltipDisplayed')) this.manager.hideTooltip();
  }

  /** Selects nothing if the system or another gesture has taken over the finger. */
  #release(event: ComponentTouchEvent, peer: Peer | undefined): void {
    const { manager } = this;
    const native = event.getNativeEvent();
    const { touch, target } = event;
    const finger = this.touches.getTouchInfo(touch.identifier);
    if (!finger || native.type !== ToolkitTouchEvent.TOUCHEND) return;
    // This was a tap, for which the browser sends a click.
    if (!finger.hasRested && !finger.touchMoved) return;
    // Keeps the browser from following up with a click, which would handle the same touch again as
    // a tap.
    event.preventDefault();
    const { left, right, top, bottom } = manager.getCtx().getContainer().getBoundingClientRect();
    const { clientX: x, clientY: y } = touch;
    // Both sides are relative to the viewport, and edges count as inside: with left 100 and right
    // 300, x = 300 is inside and 301 isn't. A finger lifted outside fires no hold release, but
    // still goes on to the selection below.
    const isInside = x >= left && x <= right && y >= top && y <= bottom;
    if (finger.hasRested && isInside && !manager.GetEventInfo(event, 'holdReleased')) {
      manager.SetEventInfo(event, 'holdReleased', true);
      manager.FireEvent(EventFactory.newTouchHoldReleaseEvent(native), manager.getComponent());
    }
    this.selection.select(peer, true);
    // Checked after selecting, so that a menu that is open by then isn't replaced. The menu takes
    // page coordinates, unlike the check above.
    if (!this.selection.isMenuOpen) this.selection.openMenu(target, new Point(touch.pageX, touch.pageY));
  }
}
