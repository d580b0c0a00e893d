import { Point } from '../../plx/geom/point.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import type { MarqueeEvent, MarqueeHandler } from '../../plx/input/pointer/marqueeHandler.ts';
import { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { type PointerEvents, SvgDocumentUtils } from '../../plx/input/svgDocumentUtils.ts';
import type { ComponentTouchEvent } from '../../plx/input/touch/componentTouchEvent.ts';
import type { ToolkitTouchEvent } from '../../plx/input/touch/touchEvent.ts';
import type { TouchResponse } from '../../plx/input/touch/touchResponse.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TimeComponent } from './timeComponent.ts';

const PRIMARY_BUTTON = 0;
/** Maximum movement of the mouse during a click, in pixels. */
const SLACK = 3;
/** Factor by which a press on a zoom button changes the length of the content. */
const ZOOM_STEP = 1.5;

/** For a marquee, the handler that started it. It stays the same even if the component is redrawn. */
type Gesture = 'pan' | 'pinch' | MarqueeHandler;

/** Pans, zooms and draws marquees by mouse and touch. */
export class TimeComponentEventManager<
  Component extends TimeComponent = TimeComponent,
> extends EventManager<Component> {
  #gesture: Gesture | undefined;
  /** Read only once for each drag. */
  #stagePosition: Point | undefined;
  #removeDragListeners: (() => void) | undefined;

  /** A finger drags the content if it moves right away. If it rests first, it points at items or drags one. */
  override GetTouchResponse(): TouchResponse {
    return 'touchHold';
  }

  override addListeners(node: Displayable | undefined): void {
    super.addListeners(node);
    if (!node || this.isByTouch) return;
    const onMouse = (listener: (event: ToolkitMouseEvent) => void) => (event: PointerEvents) => {
      if (event instanceof ToolkitMouseEvent) listener(event);
    };
    this.#removeDragListeners = SvgDocumentUtils.addDragListeners(node, {
      start: (event) => event instanceof ToolkitMouseEvent && this._onMouseDragStart(event),
      move: onMouse((event) => this._onMouseDragMove(event)),
      end: onMouse((event) => this._onMouseDragEnd(event)),
      clickTolerance: SLACK,
    });
  }

  /** Zooms around the middle of the visible part. */
  HandleZoomInClick(): void {
    this.getComponent()?.zoomBy(ZOOM_STEP);
  }

  HandleZoomOutClick(): void {
    this.getComponent()?.zoomBy(1 / ZOOM_STEP);
  }

  /**
   * Pans by fractions of the visible part. Along the time axis, positive fractions lead to later times, also in
   * right-to-left pages.
   */
  panBy(shareX: number, shareY: number): void {
    const component = this.getComponent();
    if (!component?.hasValidOptions()) return;
    const [length, size] = [component.getCanvasLength(), component.getCanvasSize()];
    const [width, height] = component.isVertical() ? [size, length] : [length, size];
    const direction = !component.isVertical() && Agent.isRightToLeft(this.getCtx()) ? -1 : 1;
    const start = component.getViewportStartTime();
    component.panBy(direction * shareX * width, shareY * height);
    if (component.getViewportStartTime() !== start) component.dispatchEvent(component.createViewportChangeEvent());
  }

  /** Whether the user is dragging items to change their times. */
  isDraggingItems(): boolean {
    return false;
  }

  isDrawingMarquee(): boolean {
    return typeof this.#gesture === 'object';
  }

  override endDrag(): boolean {
    const gesture = this.#gesture;
    this.#gesture = undefined;
    this.#stagePosition = undefined;
    const component = this.getComponent();
    if (gesture === 'pinch') component?.endPinchZoom();
    else if (gesture === 'pan') {
      component?.endDragPan();
      component?.unregisterAndDestroyGlassPane();
    } else if (gesture) {
      this.#endMarquee(gesture.processDragEnd(undefined, true));
    }
    return gesture !== undefined;
  }

  /** Returns whether the component handles the drag. */
  _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    const component = this.getComponent();
    if (!component || event.button !== PRIMARY_BUTTON || this.#gesture) return false;
    const point = this._getRelativePosition(event.pageX, event.pageY);
    if (component.IsPanningEnabled()) {
      if (!this.#isOverContent(point)) return this.#ignoreDrag();
      this.hideTooltip();
      component.registerAndConstructGlassPane();
      component.setPanCursorDown();
      component.beginDragPan(point.x, point.y);
      this.#gesture = 'pan';
      return true;
    }
    const handler = this._getDragHandler(point);
    if (!handler || !component.IsMarqueeEnabled()) return this.#ignoreDrag();
    this.#gesture = handler;
    this.#reportMarquee(handler.processDragStart(point, event.ctrlKey), point);
    component.setCursor(handler.getCursor(point));
    return true;
  }

  _onMouseDragMove(event: ToolkitMouseEvent): void {
    const point = this._getRelativePosition(event.pageX, event.pageY);
    const component = this.getComponent();
    if (this.#gesture === 'pan') {
      if (component?.contDragPan(point.x, point.y)) component.installGlassPane();
    } else if (typeof this.#gesture === 'object') {
      this.#reportMarquee(this.#gesture.processDragMove(point, event.ctrlKey), point);
    }
  }

  _onMouseDragEnd(event: ToolkitMouseEvent): void {
    const point = this._getRelativePosition(event.pageX, event.pageY);
    if (typeof this.#gesture === 'object') {
      const marquee = this.#gesture;
      this.#gesture = undefined;
      this.#endMarquee(marquee.processDragEnd(point, event.ctrlKey), point);
    }
    this.endDrag();
    this.#showCursor(point);
  }

  /** Returns whether the component handles the touch. A tap still becomes a click. */
  _onTouchDragStart(event: ToolkitTouchEvent): boolean {
    const component = this.getComponent();
    const [first, second, ...others] = event.touches;
    if (!component || !first || others.length > 0) return false;
    this.endDrag();
    const point = this._getRelativePosition(first.pageX, first.pageY);
    const other = second && this._getRelativePosition(second.pageX, second.pageY);
    if (other) {
      if (!component.isZoomingEnabled() || !this.#isOverContent(point) || !this.#isOverContent(other))
        return this.#ignoreDrag();
      component.beginPinchZoom(point.x, point.y, other.x, other.y);
      this.#gesture = 'pinch';
    } else if (!this.#isOverContent(point)) {
      return this.#ignoreDrag();
    } else if (component.IsPanningEnabled()) {
      component.beginDragPan(point.x, point.y);
      this.#gesture = 'pan';
    } else {
      const handler = this._getDragHandler(point);
      if (!handler || !component.IsMarqueeEnabled()) return this.#ignoreDrag();
      this.#gesture = handler;
      this.#reportMarquee(handler.processDragStart(point, true), point);
    }
    return true;
  }

  /** Lets the page scroll if the finger wouldn't move anything here. */
  _onTouchDragMove(event: ToolkitTouchEvent): void {
    const [first, second] = event.touches;
    if (!first || !this.#gesture) return;
    const point = this._getRelativePosition(first.pageX, first.pageY);
    const isPageScrolling = !event.getNativeEvent().cancelable;
    const canDrag = this.#gesture === 'pan' ? this.getComponent()?.canDragPanTo(point.x, point.y) : true;
    if (isPageScrolling || canDrag === false) this.endDrag();
    if (isPageScrolling || !canDrag) return;
    event.preventDefault();
    this.hideTooltip();
    if (this.#gesture === 'pan') this.getComponent()?.contDragPan(point.x, point.y);
    else if (typeof this.#gesture === 'object') {
      this.#reportMarquee(this.#gesture.processDragMove(point, true), point);
    } else if (second) {
      const other = this._getRelativePosition(second.pageX, second.pageY);
      this.getComponent()?.contPinchZoom(point.x, point.y, other.x, other.y);
    }
  }

  _onTouchDragEnd(_event: ToolkitTouchEvent): void {
    this.endDrag();
  }

  /** Returns the handler that draws marquees at this point. Undefined if the component has no marquee selection. */
  _getDragHandler(_point?: Point): MarqueeHandler | undefined {
    return undefined;
  }

  /** Converts page coordinates to stage coordinates. */
  _getRelativePosition(pageX: number, pageY: number): Point {
    const stage = this.#stagePosition ?? this.getCtx().getStageAbsolutePosition();
    if (this.#gesture) this.#stagePosition = stage;
    return new Point(pageX - stage.x, pageY - stage.y);
  }

  /** Notifies the application if the viewport has changed. */
  protected reportViewport(): void {
    const component = this.getComponent();
    if (component?.hasValidOptions()) component.dispatchEvent(component.createViewportChangeEvent());
  }

  /**
   * Components override this to select the items in the marquee. The point is the position of the pointer, in stage
   * coordinates.
   */
  protected ProcessMarqueeEvent(_event: MarqueeEvent, _point: Point | undefined): void {}

  protected override RemoveListeners(node: Displayable): void {
    this.#removeDragListeners?.();
    this.#removeDragListeners = undefined;
    super.RemoveListeners(node);
  }

  protected override OnMouseWheel(event: ToolkitMouseEvent): void {
    this.getComponent()?.HandleMouseWheel(event);
  }

  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    super.OnMouseMove(event);
    this.#showCursor(this._getRelativePosition(event.pageX, event.pageY));
  }

  override HandleImmediateTouchStartInternal(event: ToolkitTouchEvent): void {
    if (this._onTouchDragStart(event)) this.LetDragAfterRest(event);
  }

  override HandleImmediateTouchMoveInternal(event: ToolkitTouchEvent): void {
    this._onTouchDragMove(event);
  }

  override HandleImmediateTouchEndInternal(event: ToolkitTouchEvent): void {
    this._onTouchDragEnd(event);
  }

  /** A resting finger points at items, or drags one. It no longer drags the content. */
  override HandleTouchHoverStartInternal(_event: ComponentTouchEvent): void {
    this.endDrag();
  }

  #ignoreDrag(): false {
    this.#stagePosition = undefined;
    return false;
  }

  /** Always false if the component shows a message instead of its content. */
  #isOverContent({ x, y }: Point): boolean {
    const component = this.getComponent();
    return component?.hasValidOptions() === true && component.getGraphicalAreaBounds().containsPoint(x, y);
  }

  #showCursor(point: Point): void {
    const component = this.getComponent();
    if (!component) return;
    const isInside = this.#isOverContent(point);
    const handler = this._getDragHandler(point);
    if (isInside && component.IsPanningEnabled()) {
      if (this.#gesture === 'pan') component.setPanCursorDown();
      else component.setPanCursorUp();
    } else if (isInside && handler) {
      if (component.IsMarqueeEnabled()) component.setCursor(handler.getCursor(point));
    } else {
      component.setCursor('inherit');
    }
  }

  /** Also reports the viewport, which the marquee may have moved. */
  #endMarquee(event: MarqueeEvent | undefined, point?: Point): void {
    this.#reportMarquee(event, point);
    this.reportViewport();
  }

  #reportMarquee(event: MarqueeEvent | undefined, point?: Point): void {
    if (event) this.ProcessMarqueeEvent(event, point);
  }
}
