import type { EventCallback } from '../plx/component/contract.ts';
import { Point } from '../plx/geom/point.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitMouseEvent } from '../plx/input/pointer/mouseEvent.ts';
import { WheelTurn } from '../plx/input/pointer/wheelTurn.ts';
import { SvgDocumentUtils } from '../plx/input/svgDocumentUtils.ts';
import type { MultiTouchData } from '../plx/input/touch/finger.ts';
import type { ToolkitTouch } from '../plx/input/touch/touch.ts';
import type { ToolkitTouchEvent } from '../plx/input/touch/touchEvent.ts';
import type { TouchResponse } from '../plx/input/touch/touchResponse.ts';
import type { Context } from '../plx/scene/context.ts';
import type { Displayable } from '../plx/scene/displayable.ts';
import { Agent } from '../plx/util/agent.ts';
import { PanDrag, SLACK } from './panDrag.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';
import { ZoomHold } from './zoomHold.ts';

const ZOOM_TOUCH = 'zoomTouch';
const PAN_TOUCH = 'panTouch';
/** By how much a pixel of a vertical drag zooms. */
const ZOOM_PER_PIXEL = 0.01;
/** What a notch of a wheel turns at least, in lines. Touchpads send many smaller steps, each of which is a part of one. */
const NOTCH = 2.5;

const pagePoint = ({ pageX, pageY }: Pick<ToolkitTouch, 'pageX' | 'pageY'>) => new Point(pageX, pageY);

/** On a Mac, Ctrl turns a click into one of the other button. */
const isSecondary = (event: ToolkitMouseEvent) =>
  event.button === ToolkitMouseEvent.RIGHT_CLICK_BUTTON || (Agent.os === 'mac' && event.getNativeEvent().ctrlKey);

/**
 * Lets the user pan and zoom a canvas by mouse, wheel and fingers. What lies on the canvas belongs to the event manager of the
 * component, which hears of the same input after this one.
 */
export class PanZoomCanvasEventManager extends EventManager {
  readonly #canvas: PanZoomCanvas;
  readonly #drag: PanDrag;
  #endMouseDrags: (() => void) | undefined;
  /** Of a drag by the mouse that zooms. */
  #zoomDrag: ZoomHold | undefined;
  #pinch: { readonly hold: ZoomHold; readonly distance: number } | undefined;
  /** The zoom before the first pinch, until the last finger is lifted. */
  #zoomBefore: number | undefined;
  /** Whether the finger scrolls the page, since nothing here would have moved with it. */
  #isLeftToPage = false;
  readonly #wheel = new WheelTurn();

  constructor(context: Context, callback: EventCallback, canvas: PanZoomCanvas) {
    super(context, callback);
    this.#canvas = canvas;
    this.#drag = new PanDrag(canvas);
    // There are no items here that a resting finger could point at.
    this.getTouchManager().blockTouchHold();
  }

  override GetTouchResponse(): TouchResponse {
    return 'touchHold';
  }

  override addListeners(node: Displayable | undefined): void {
    if (!node) return;
    if (this.isByTouch) this.ListenToTouches(node);
    else {
      this.Listen<ToolkitMouseEvent>(node, 'wheel', (event) => this.OnMouseWheel(event), { passive: false });
      this.#followMouse(node);
    }
  }

  /** Calls a drag off. For a component that drags the item under the pointer instead: it hears of the press next. */
  override endDrag(): void {
    this.#zoomDrag = undefined;
    this.#drag.abandon();
    this.#drag.settle();
    this.#canvas.setCursor(this.#canvas.getCursor());
    if (this.#endMouseDrags) this.#followMouse(this.#canvas);
  }

  isDragging(): boolean {
    return this.#drag.isPanning() || this.#zoomDrag !== undefined || this.#pinch !== undefined;
  }

  /** For content that its owner has moved in the middle of a drag, which goes on from there. */
  shiftDrag(dx: number, dy: number): void {
    this.#drag.shift(dx, dy);
  }

  override destroy(): void {
    this.#drag.destroy();
    super.destroy();
  }

  protected override RemoveListeners(node: Displayable): void {
    this.#endMouseDrags?.();
    this.#endMouseDrags = undefined;
    this.#drag.destroy();
    super.RemoveListeners(node);
  }

  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    this.#drag.stopGliding();
    if (isSecondary(event)) {
      this.#drag.settle();
      return;
    }
    this.#drag.press(this.#canvas.GetRelativeMousePosition(event));
    this.#canvas.setCursor(this.#canvas.getCursor(true));
  }

  /** Called during a drag alone, wherever the pointer is. Whether that pans or zooms is decided when it begins. */
  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    // What lies under the pointer must not answer meanwhile.
    EventManager.consumeEvent(event);
    const canvas = this.#canvas;
    const at = canvas.GetRelativeMousePosition(event);
    if (!this.#drag.isPanning() && !this.#zoomDrag) {
      this.hideTooltip();
      if (event.ctrlKey && canvas.isZoomingEnabled()) this.#zoomDrag = this.#beginZoom(this.#drag.getPress() ?? at);
    }
    if (this.#zoomDrag) {
      const { at: press, zoom } = this.#zoomDrag;
      const rate = at.y <= press.y ? 1 + ZOOM_PER_PIXEL : 1 - ZOOM_PER_PIXEL;
      this.#zoomDrag.zoomTo(zoom * rate ** Math.abs(at.y - press.y), press);
    } else if (canvas.isPanningEnabled()) this.#drag.moveTo(at);
  }

  protected override OnMouseUp(_event: ToolkitMouseEvent): void {
    this.#zoomDrag = undefined;
    this.#drag.release();
    this.#canvas.setCursor(this.#canvas.getCursor());
  }

  protected override OnMouseWheel(event: ToolkitMouseEvent): void {
    const canvas = this.#canvas;
    if (!event.wheelDelta || !canvas.isZoomingEnabled()) return;
    const notches = Math.max(-1, Math.min(1, event.wheelDelta / NOTCH));
    const zoom = canvas.getZoom() * (1 + canvas.getZoomIncr() * notches);
    const isOwn = this.#wheel.isOwn(event.getNativeEvent(), () => canvas.canZoomTo(zoom));
    // With Ctrl, the page would zoom instead of scrolling.
    if (!isOwn && !event.ctrlKey) return;
    EventManager.consumeEvent(event);
    const at = canvas.isPanningEnabled() ? canvas.GetRelativeMousePosition(event) : undefined;
    canvas.zoomTo(zoom, at?.x, at?.y);
  }

  override HandleImmediateTouchStartInternal(event: ToolkitTouchEvent): void {
    this.#canvas.setCurrentTouchTargets(event.touches.map(({ target }) => target));
    this.#isLeftToPage = false;
    this.#drag.stopGliding();
    this.getTouchManager().processAssociatedTouchAttempt(event, (start, touch) => {
      this.ZoomStartTouch(start, touch);
      this.PanStartTouch(touch);
    });
  }

  /** The page may scroll under a finger for which the canvas has no use. */
  override HandleImmediateTouchMoveInternal(event: ToolkitTouchEvent): void {
    const touches = this.getTouchManager();
    const isTaken = touches.getTouchIdsForObj(ZOOM_TOUCH).length > 1 || this.#takesFinger();
    const isPageScrolling = !event.getNativeEvent().cancelable;
    if (!isTaken || (isPageScrolling && !this.#pinch && !this.#drag.isPanning())) return;
    event.preventDefault();
    touches.processAssociatedTouchMove(event, ZOOM_TOUCH);
    touches.processAssociatedTouchMove(event, PAN_TOUCH);
  }

  override HandleImmediateTouchEndInternal(event: ToolkitTouchEvent): void {
    const touches = this.getTouchManager();
    this.#canvas.setCurrentTouchTargets(event.touches.map(({ target }) => target));
    // In this order, since the finger that a pinch leaves behind pans from then on.
    touches.processAssociatedTouchEnd(event, PAN_TOUCH);
    touches.processAssociatedTouchEnd(event, ZOOM_TOUCH);
    if (event.touches.length > 0) return;
    this.#drag.settle();
    if (this.#zoomBefore === undefined) return;
    const step = { newZoom: this.#canvas.getZoom(), oldZoom: this.#zoomBefore };
    this.#zoomBefore = undefined;
    this.FireEvent(EventFactory.newZoomEvent('zoomEnd', step));
  }

  /** A third finger doesn't disturb the first two. */
  protected ZoomStartTouch(event: ToolkitTouchEvent, { identifier }: ToolkitTouch): void {
    const touches = this.getTouchManager();
    const count = touches.getTouchIdsForObj(ZOOM_TOUCH).length;
    if (!this.#canvas.isZoomingEnabled() || count > 1) return;
    touches.saveProcessedTouch(identifier, ZOOM_TOUCH, {
      move: () => this.ZoomMoveTouch(),
      end: () => this.ZoomEndTouch(),
    });
    this.#pinch = undefined;
    // Else what lies under the second finger would answer while it rests.
    if (count === 1) event.blockTouchHold();
  }

  protected ZoomMoveTouch(): void {
    const touches = this.getTouchManager();
    const fingers = touches.getMultiTouchData(touches.getTouchIdsForObj(ZOOM_TOUCH));
    if (!fingers) return;
    this.#pinch ??= this.#beginPinch(fingers);
    const { hold, distance } = this.#pinch;
    hold.zoomTo((hold.zoom * fingers.dist) / distance, this.#pointBetween(fingers.cx, fingers.cy));
  }

  protected ZoomEndTouch(): void {
    if (!this.#pinch) return;
    this.#pinch = undefined;
    const touches = this.getTouchManager();
    const [left] = touches.getTouchIdsForObj(ZOOM_TOUCH);
    const finger = left === undefined ? undefined : touches.getTouchInfo(left);
    if (!finger || !this.#canvas.isPanningEnabled()) return;
    if (touches.getTouchIdsForObj(PAN_TOUCH).includes(finger.touch.identifier))
      this.#drag.press(pagePoint(finger.touch));
    else this.#panWith(finger.touch);
  }

  protected PanStartTouch(touch: ToolkitTouch): void {
    const isPanned = this.getTouchManager().getTouchIdsForObj(PAN_TOUCH).length > 0;
    if (this.#canvas.isPanningEnabled() && !this.#pinch && !isPanned) this.#panWith(touch);
  }

  /** Decided by its first move. */
  #takesFinger(): boolean {
    const touches = this.getTouchManager();
    const [id] = touches.getTouchIdsForObj(PAN_TOUCH);
    const finger = id === undefined ? undefined : touches.getTouchInfo(id)?.touch;
    const press = this.#drag.getPress();
    if (!finger || !press || this.#isLeftToPage) return false;
    if (this.#drag.isPanning() || this.#isHeldByItem(finger)) return true;
    const [dx, dy] = [finger.pageX - press.x, finger.pageY - press.y];
    if (dx === 0 && dy === 0) return false;
    this.#isLeftToPage = !this.#canvas.canPanBy(dx, dy);
    return !this.#isLeftToPage;
  }

  #panWith(finger: ToolkitTouch): void {
    this.#drag.press(pagePoint(finger));
    this.getTouchManager().saveProcessedTouch(finger.identifier, PAN_TOUCH, {
      move: (_event, touch) => this.#panMove(touch),
      end: () => {
        if (!this.#pinch) this.#drag.release();
      },
    });
  }

  #panMove(touch: ToolkitTouch): void {
    const at = pagePoint(touch);
    if (this.#pinch) return;
    if (!this.#drag.isPanning()) {
      if (!this.#drag.hasLeftPress(at) || this.#isHeldByItem(touch)) return;
      this.#takeFingers();
    }
    this.#drag.moveTo(at);
  }

  /** A finger that has rested on an item points at it and its neighbours, or drags it. */
  #isHeldByItem({ identifier }: ToolkitTouch): boolean {
    const items = this.#canvas.getView().getEventManager();
    const finger = items?.getTouchManager().getTouchInfo(identifier);
    return !!finger?.isHeld && items?.GetLogicalObject(finger.startTarget) !== undefined;
  }

  /** Items under the fingers don't answer any more, nor are they selected in the end. */
  #takeFingers(): void {
    this.#canvas.getView().getEventManager()?.getTouchManager().reset();
    this.hideTooltip();
  }

  #beginPinch({ dist, dz, cx, cy, dcx, dcy }: MultiTouchData): { hold: ZoomHold; distance: number } {
    this.#takeFingers();
    this.#drag.abandon();
    this.#zoomBefore ??= this.#canvas.getZoom();
    return { hold: this.#beginZoom(this.#pointBetween(cx - dcx, cy - dcy)), distance: Math.max(1, dist - dz) };
  }

  #beginZoom(at: Point): ZoomHold {
    this.FireEvent(EventFactory.newZoomEvent('dragZoomBegin'));
    this.#canvas.SetElasticConstraints(true);
    return new ZoomHold(this.#canvas, at);
  }

  #pointBetween(pageX: number, pageY: number): Point {
    return this.#canvas.GetRelativeMousePosition({ pageX, pageY });
  }

  #followMouse(node: Displayable): void {
    this.#endMouseDrags?.();
    this.#endMouseDrags = SvgDocumentUtils.addDragListeners(node, {
      start: (event) => {
        if (!(event instanceof ToolkitMouseEvent)) return false;
        this.OnMouseDown(event);
        return !isSecondary(event);
      },
      move: (event) => {
        if (event instanceof ToolkitMouseEvent) this.OnMouseMove(event);
      },
      end: (event) => {
        if (event instanceof ToolkitMouseEvent) this.OnMouseUp(event);
      },
      slack: SLACK,
    });
  }
}
