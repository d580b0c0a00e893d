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
import { CLICK_TOLERANCE, PanDrag } from './panDrag.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';
import { ZoomHold } from './zoomHold.ts';

const ZOOM_TOUCH = 'zoomTouch';
const PAN_TOUCH = 'panTouch';
/** Relative change of the zoom for each pixel of a vertical drag. */
const ZOOM_PER_PIXEL = 0.01;
/** Smallest turn of a wheel notch, in lines. Touchpads send many smaller steps, which count as fractions of a notch. */
const NOTCH = 2.5;

const pagePoint = ({ pageX, pageY }: Pick<ToolkitTouch, 'pageX' | 'pageY'>) => new Point(pageX, pageY);

/** On a Mac, Ctrl+click is a secondary click. */
const isSecondary = (event: ToolkitMouseEvent) =>
  event.button === ToolkitMouseEvent.RIGHT_CLICK_BUTTON || (Agent.os === 'mac' && event.getNativeEvent().ctrlKey);

/**
 * Pans and zooms a canvas by mouse, wheel and touch. Items on the canvas belong to the component's event manager, which
 * receives the same input after this one.
 */
export class PanZoomCanvasEventManager extends EventManager {
  readonly #canvas: PanZoomCanvas;
  readonly #drag: PanDrag;
  #removeMouseListeners: (() => void) | undefined;
  /** Defined while a mouse drag zooms. */
  #zoomDrag: ZoomHold | undefined;
  #pinch: { readonly hold: ZoomHold; readonly distance: number } | undefined;
  /** Zoom before the first pinch. Reset when the last finger is lifted. */
  #zoomBeforePinch: number | undefined;
  /** True when the finger scrolls the page, because the canvas can't pan in the direction of its first move. */
  #isTouchForPage = false;
  readonly #wheel = new WheelTurn();

  constructor(context: Context, callback: EventCallback, canvas: PanZoomCanvas) {
    super(context, callback);
    this.#canvas = canvas;
    this.#drag = new PanDrag(canvas);
    // The canvas itself has no items to point at with a long press.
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
      this.#addMouseListeners(node);
    }
  }

  /**
   * Cancels a drag, for components that drag the item under the pointer instead. They receive the press right after
   * this manager.
   */
  override endDrag(): void {
    this.#zoomDrag = undefined;
    this.#drag.abandon();
    this.#drag.returnToLimits();
    this.#canvas.setCursor(this.#canvas.getCursor());
    if (this.#removeMouseListeners) this.#addMouseListeners(this.#canvas);
  }

  isDragging(): boolean {
    return this.#drag.isPanning() || this.#zoomDrag !== undefined || this.#pinch !== undefined;
  }

  /** Adjusts a drag after the owner has moved the content, so that it continues from there. */
  shiftDrag(dx: number, dy: number): void {
    this.#drag.shift(dx, dy);
  }

  override destroy(): void {
    this.#drag.destroy();
    super.destroy();
  }

  protected override RemoveListeners(node: Displayable): void {
    this.#removeMouseListeners?.();
    this.#removeMouseListeners = undefined;
    this.#drag.destroy();
    super.RemoveListeners(node);
  }

  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    this.#drag.stopGliding();
    if (isSecondary(event)) {
      this.#drag.returnToLimits();
      return;
    }
    this.#drag.press(this.#canvas.GetRelativeMousePosition(event));
    this.#canvas.setCursor(this.#canvas.getCursor(true));
  }

  /** Called only during a drag, wherever the pointer is. The first move decides whether the drag pans or zooms. */
  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    // Items under the pointer must not react during a drag.
    EventManager.consumeEvent(event);
    const canvas = this.#canvas;
    const at = canvas.GetRelativeMousePosition(event);
    if (!this.#drag.isPanning() && !this.#zoomDrag) {
      this.hideTooltip();
      if (event.ctrlKey && canvas.isZoomingEnabled()) this.#zoomDrag = this.#beginZoom(this.#drag.getPress() ?? at);
    }
    if (this.#zoomDrag) {
      const { heldPoint: press, zoom } = this.#zoomDrag;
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
    const isForCanvas = this.#wheel.isForDrawing(event.getNativeEvent(), () => canvas.canZoomTo(zoom));
    // Ctrl+wheel is always for the canvas, or the browser would zoom the page.
    if (!isForCanvas && !event.ctrlKey) return;
    EventManager.consumeEvent(event);
    const at = canvas.isPanningEnabled() ? canvas.GetRelativeMousePosition(event) : undefined;
    canvas.zoomTo(zoom, at?.x, at?.y);
  }

  override HandleImmediateTouchStartInternal(event: ToolkitTouchEvent): void {
    this.#canvas.setCurrentTouchTargets(event.touches.map(({ target }) => target));
    this.#isTouchForPage = false;
    this.#drag.stopGliding();
    this.getTouchManager().processAssociatedTouchAttempt(event, (start, touch) => {
      this.ZoomStartTouch(start, touch);
      this.PanStartTouch(touch);
    });
  }

  /** Lets the page scroll if the canvas has no use for the touch. */
  override HandleImmediateTouchMoveInternal(event: ToolkitTouchEvent): void {
    const touches = this.getTouchManager();
    const isCanvasTouch = touches.getTouchIdsForObj(ZOOM_TOUCH).length > 1 || this.#isFingerForCanvas();
    const isPageScrolling = !event.getNativeEvent().cancelable;
    if (!isCanvasTouch || (isPageScrolling && !this.#pinch && !this.#drag.isPanning())) return;
    event.preventDefault();
    touches.processAssociatedTouchMove(event, ZOOM_TOUCH);
    touches.processAssociatedTouchMove(event, PAN_TOUCH);
  }

  override HandleImmediateTouchEndInternal(event: ToolkitTouchEvent): void {
    const touches = this.getTouchManager();
    this.#canvas.setCurrentTouchTargets(event.touches.map(({ target }) => target));
    // Pan touches must end first, because the finger that remains after a pinch becomes a new pan touch.
    touches.processAssociatedTouchEnd(event, PAN_TOUCH);
    touches.processAssociatedTouchEnd(event, ZOOM_TOUCH);
    if (event.touches.length > 0) return;
    this.#drag.returnToLimits();
    if (this.#zoomBeforePinch === undefined) return;
    const step = { newZoom: this.#canvas.getZoom(), oldZoom: this.#zoomBeforePinch };
    this.#zoomBeforePinch = undefined;
    this.FireEvent(EventFactory.newZoomEvent('zoomEnd', step));
  }

  /** Adds a finger to a pinch. A third finger is ignored. */
  protected ZoomStartTouch(event: ToolkitTouchEvent, { identifier }: ToolkitTouch): void {
    const touches = this.getTouchManager();
    const count = touches.getTouchIdsForObj(ZOOM_TOUCH).length;
    if (!this.#canvas.isZoomingEnabled() || count > 1) return;
    touches.saveProcessedTouch(identifier, ZOOM_TOUCH, {
      move: () => this.ZoomMoveTouch(),
      end: () => this.ZoomEndTouch(),
    });
    this.#pinch = undefined;
    // Otherwise the item under the second finger would react to a long press.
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
    const [remainingId] = touches.getTouchIdsForObj(ZOOM_TOUCH);
    const finger = remainingId === undefined ? undefined : touches.getTouchInfo(remainingId);
    if (!finger || !this.#canvas.isPanningEnabled()) return;
    if (touches.getTouchIdsForObj(PAN_TOUCH).includes(finger.touch.identifier))
      this.#drag.press(pagePoint(finger.touch));
    else this.#panWith(finger.touch);
  }

  protected PanStartTouch(touch: ToolkitTouch): void {
    const isPanned = this.getTouchManager().getTouchIdsForObj(PAN_TOUCH).length > 0;
    if (this.#canvas.isPanningEnabled() && !this.#pinch && !isPanned) this.#panWith(touch);
  }

  /** Whether the canvas handles the finger. Otherwise, the finger scrolls the page. Its first move decides. */
  #isFingerForCanvas(): boolean {
    const touches = this.getTouchManager();
    const [id] = touches.getTouchIdsForObj(PAN_TOUCH);
    const finger = id === undefined ? undefined : touches.getTouchInfo(id)?.touch;
    const press = this.#drag.getPress();
    if (!finger || !press || this.#isTouchForPage) return false;
    if (this.#drag.isPanning() || this.#isHeldByItem(finger)) return true;
    const [dx, dy] = [finger.pageX - press.x, finger.pageY - press.y];
    if (dx === 0 && dy === 0) return false;
    this.#isTouchForPage = !this.#canvas.canPanBy(dx, dy);
    return !this.#isTouchForPage;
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
      if (!this.#drag.exceedsClickTolerance(at) || this.#isHeldByItem(touch)) return;
      this.#cancelItemTouches();
    }
    this.#drag.moveTo(at);
  }

  /**
   * Whether an item uses the finger. After a long press on an item, the finger points at it and its neighbors, or drags
   * it.
   */
  #isHeldByItem({ identifier }: ToolkitTouch): boolean {
    const items = this.#canvas.getView().getEventManager();
    const finger = items?.getTouchManager().getTouchInfo(identifier);
    return !!finger?.hasRested && items?.GetLogicalObject(finger.startTarget) !== undefined;
  }

  /** Prevents items under the fingers from reacting, and from being selected when the fingers are lifted. */
  #cancelItemTouches(): void {
    this.#canvas.getView().getEventManager()?.getTouchManager().reset();
    this.hideTooltip();
  }

  #beginPinch({ dist, dz, cx, cy, dcx, dcy }: MultiTouchData): { hold: ZoomHold; distance: number } {
    this.#cancelItemTouches();
    this.#drag.abandon();
    this.#zoomBeforePinch ??= this.#canvas.getZoom();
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

  #addMouseListeners(node: Displayable): void {
    this.#removeMouseListeners?.();
    this.#removeMouseListeners = SvgDocumentUtils.addDragListeners(node, {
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
      clickTolerance: CLICK_TOLERANCE,
    });
  }
}
