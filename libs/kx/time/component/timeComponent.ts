import './timeComponent.css';
import type { ComponentEvent } from '../../plx/component/contract.ts';
import type { SimpleScrollbar } from '../../plx/controls/simpleScrollbar.ts';
import { Point } from '../../plx/geom/point.ts';
import type { EventFactory } from '../../plx/input/eventFactory.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { GlassPane } from '../../plx/input/pointer/glassPane.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { WheelTurn } from '../../plx/input/pointer/wheelTurn.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { TimeComponentOptions, TimeProperties } from '../timeOptions.ts';
import { DragSwitch } from './dragSwitch.ts';
import { LiveRegion } from './liveRegion.ts';
import { sanitizeData } from './sanitizeData.ts';
import { TimeCanvas } from './timeCanvas.ts';
import type { TimeComponentEventManager } from './timeComponentEventManager.ts';
import { panViewport, zoomViewport } from './viewport.ts';
import { getWheelStep, type WheelStep } from './wheelStep.ts';
import { type ZoomControlOptions, ZoomControls } from './zoomControls.ts';

const SCROLLBAR_PADDING = 4;

const STYLE = 'height: 3px; width: 3px; color: var(--edge, #9e9e9e); background-color: var(--sky-2, #f0f0f0)';

const createScrollbarStyle = (): CSSStyle => new CSSStyle(STYLE);

type ScrollbarEvent = ReturnType<(typeof EventFactory)['newSimpleScrollbarEvent']>;

interface Pinch {
  readonly time: number;
  readonly distance: number;
  readonly contentLength: number;
}

/** Rounding tolerance, in pixels. Content that extends less than this beyond an edge counts as visible. */
const ROUNDING = 0.5;

/** Whether two events of the same type have the same values. */
function areSame(event: ComponentEvent, other: ComponentEvent | undefined): boolean {
  const otherValues = Object.values<unknown>(other ?? {});
  return Object.values<unknown>(event).every((value, index) => value === otherValues[index]);
}

/**
 * Base class of components that show data along a time axis. It tracks the whole range and the visible part of it, and
 * zooms and pans by all kinds of input. Everything drawn along the time axis is in one container, which panning only
 * moves.
 * Subclasses draw, and create their event manager in the constructor: they add its listeners to themselves, and give it
 * a `TimeComponentKeyboardHandler`. They also need a background, since only drawn shapes receive pointer events.
 */
export abstract class TimeComponent<
  Options extends TimeComponentOptions = TimeComponentOptions,
  Properties extends TimeProperties = TimeProperties,
> extends TimeCanvas<Options, Properties> {
  /** Pixels that a line of the wheel scrolls. */
  static readonly SCROLL_LINE_HEIGHT = 15;
  static readonly sanitizeData = sanitizeData;

  /** Contains the zoom canvas and the zoom buttons, and clips everything out of view. */
  _canvas: Container | undefined;
  protected abstract override EventManager: TimeComponentEventManager | undefined;
  protected timeDirScrollbar: SimpleScrollbar | undefined;
  readonly #contentDirScrollbars: (SimpleScrollbar | undefined)[] = [];
  readonly #zoomControls = new ZoomControls();
  #liveRegion: LiveRegion | undefined;
  #glassPane: GlassPane | undefined;
  readonly #panSwitch = new DragSwitch();
  readonly #marqueeSwitch = new DragSwitch();
  #pan: { readonly last: Point; readonly hasMoved: boolean } | undefined;
  #pinch: Pinch | undefined;
  readonly #wheel = new WheelTurn();
  /** Viewport that the application knows. */
  #reportedViewport: ComponentEvent | undefined;

  /** Applies options and size. Subclasses draw afterwards. */
  override render(options?: Options, width = this.Width, height = this.Height): void {
    // New data must not move the view while the user is dragging, unless the view is fitted to the size anyway. The
    // application is notified at the end of the drag.
    const keepsView = this.isUserDragging() && !this.resetFittedView();
    const draggedView = keepsView ? { ...this.getRange(), ...this.getViewport() } : undefined;
    if (options) {
      if (!draggedView) this.#reportedViewport = undefined;
      this._resources = options._resources ?? {};
      this.SetOptions(options);
      const { dragMode = 'pan', selectionMode } = this.Options;
      // Otherwise items would still look selected after selection was disabled.
      this.getSelectionHandler()?.clearSelection(true);
      this.setSelectionMode(selectionMode);
      this.SetPanningEnabled(dragMode === 'pan', true);
      this.SetMarqueeEnabled(dragMode === 'select' && selectionMode === 'multiple', true);
    }
    [this.Width, this.Height] = [width, height];
    this._applyParsedProperties(this.Parse(this.Options));
    if (draggedView?.start !== this._start || draggedView.end !== this._end) return;
    [this._viewStartTime, this._viewEndTime] = [draggedView.viewStart, draggedView.viewEnd];
  }

  /** Whether the user is moving the view, or dragging something across it. */
  protected isUserDragging(): boolean {
    const manager = this.EventManager;
    return !!this.#pinch || !!this.#pan?.hasMoved || !!manager?.isDraggingItems() || !!manager?.isDrawingMarquee();
  }

  /** Also returns true while the user is dragging. */
  protected override isPressed(): boolean {
    return super.isPressed() || this.#pan !== undefined || this.isUserDragging();
  }

  override prepareViewportLength(): void {
    super.prepareViewportLength();
    this.#reportedViewport ??= this.createViewportChangeEvent();
  }

  /** Reports a viewport only if it differs from the last one. */
  override dispatchEvent(event: ComponentEvent): void {
    if (event.type === 'viewportChange') {
      if (areSame(event, this.#reportedViewport)) return;
      this.#reportedViewport = event;
    }
    super.dispatchEvent(event);
  }

  isZoomingEnabled(): boolean {
    return true;
  }

  isTimeDirScrollbarOn(): boolean {
    const { scrollbars } = this.Options;
    return (this._isVertical ? scrollbars?.vertical : scrollbars?.horizontal) === 'on';
  }

  isContentDirScrollbarOn(): boolean {
    const { scrollbars } = this.Options;
    return (this._isVertical ? scrollbars?.horizontal : scrollbars?.vertical) === 'on';
  }

  getTimeDirScrollbarStyle(): CSSStyle {
    return createScrollbarStyle();
  }

  getContentDirScrollbarStyle(): CSSStyle {
    return createScrollbarStyle();
  }

  getScrollbarPadding(): number {
    return SCROLLBAR_PADDING;
  }

  setTimeDirScrollbar(scrollbar: SimpleScrollbar | undefined): void {
    this.timeDirScrollbar = scrollbar;
  }

  getTimeDirScrollbar(): SimpleScrollbar | undefined {
    return this.timeDirScrollbar;
  }

  /** A timeline has one for each series. */
  setContentDirScrollbar(scrollbar: SimpleScrollbar | undefined, index = 0): void {
    this.#contentDirScrollbars[index] = scrollbar;
  }

  getContentDirScrollbar(index = 0): SimpleScrollbar | undefined {
    return this.#contentDirScrollbars[index];
  }

  /** See `DragSwitch`. */
  SetPanningEnabled(isEnabled: boolean, isFromOptions = false): void {
    this.#panSwitch.set(isEnabled, isFromOptions);
    this.#updateCursorClass();
  }

  IsPanningEnabled(): boolean {
    return this.#panSwitch.isEnabled();
  }

  SetMarqueeEnabled(isEnabled: boolean, isFromOptions = false): void {
    this.#marqueeSwitch.set(isEnabled, isFromOptions);
    this.#updateCursorClass();
  }

  IsMarqueeEnabled(): boolean {
    return this.#marqueeSwitch.isEnabled();
  }

  renderZoomControls(options: ZoomControlOptions): void {
    const [canvas, manager] = [this._canvas, this.EventManager];
    if (!this.isZoomingEnabled()) this.#zoomControls.remove();
    else if (canvas && manager) {
      this.#zoomControls.render(canvas, manager, options, this.Options.translations);
      this.#updateZoomButtons();
    }
  }

  enableZoomButton(isZoomIn: boolean): void {
    this.#zoomControls.setEnabled(isZoomIn, true);
  }

  disableZoomButton(isZoomIn: boolean): void {
    this.#zoomControls.setEnabled(isZoomIn, false);
  }

  /**
   * Consumes the event, and returns the requested panning and zooming. Undefined if the component can't pan or zoom any
   * further, so that the page can scroll.
   */
  HandleMouseWheel(event: ToolkitMouseEvent): WheelStep | undefined {
    if (!this.isDrawn()) return undefined;
    const offset = this.getOffset(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    const step = getWheelStep(event, offset, (at) => this.getTimeAt(at));
    if (!this.#wheel.isForDrawing(event.getNativeEvent(), () => this.canHandleWheel(event, step))) return undefined;
    EventManager.consumeEvent(event);
    return step;
  }

  /**
   * Changes the length of the content, and keeps the time at its position. Without a time, shows the start of the
   * range. Subclasses first limit the length with `limitContentLength`. Then they draw, and report the new viewport if
   * `_shouldReport` is true.
   */
  handleZoomWheel(length: number, time?: number, position = 0, _shouldReport = false): void {
    const anchor = time === undefined ? undefined : { time, offset: position };
    this.setViewport(zoomViewport(this.getRange(), this.getViewport(), length, anchor, this.isMirrored()));
    this.applyTimeZoomCanvasPosition();
  }

  /**
   * Limits the length. At its minimum, the whole range fits the canvas. At its maximum, a single interval fills the
   * canvas.
   */
  limitContentLength(length: number): number {
    const limited = Math.max(this._canvasLength, Math.min(this.#getMaxLength(), length));
    this.#updateZoomButtons(limited);
    return limited;
  }

  /** Zooms around the middle of the visible part. */
  zoomBy(factor: number): void {
    if (!this.isZoomingEnabled() || !this.hasValidOptions()) return;
    const middle = this._canvasLength / 2;
    this.handleZoomWheel(this.getContentLength() * factor, this.getTimeAt(middle), middle, true);
  }

  /**
   * Starts a pinch with two fingers, in stage coordinates. The time under the finger that is farther along the axis
   * stays under that finger.
   */
  beginPinchZoom(x1: number, y1: number, x2: number, y2: number): void {
    const time = this.getTimeAt(this.#getFartherOffset(x1, y1, x2, y2));
    this.#pinch = { time, distance: Math.hypot(x1 - x2, y1 - y2), contentLength: this.getContentLength() };
  }

  contPinchZoom(x1: number, y1: number, x2: number, y2: number): void {
    const pinch = this.#pinch;
    if (!pinch || pinch.distance === 0) return;
    const length = (pinch.contentLength * Math.hypot(x1 - x2, y1 - y2)) / pinch.distance;
    this.handleZoomWheel(length, pinch.time, this.#getFartherOffset(x1, y1, x2, y2), false);
  }

  endPinchZoom(): void {
    if (this.#pinch) this.dispatchEvent(this.createViewportChangeEvent());
    this.#pinch = undefined;
  }

  /** The point is in stage coordinates. */
  beginDragPan(x: number, y: number): void {
    this.#pan = { last: new Point(x, y), hasMoved: false };
  }

  /**
   * Whether dragging to this point moves the content. The first movement decides for the whole drag. Undefined until
   * the pointer has moved.
   */
  canDragPanTo(x: number, y: number): boolean | undefined {
    if (!this.#pan || this.#pan.hasMoved) return !!this.#pan;
    const { last } = this.#pan;
    return last.x === x && last.y === y ? undefined : this.canPanBy(last.x - x, last.y - y);
  }

  /** Returns whether the content has moved. */
  contDragPan(x: number, y: number): boolean {
    const pan = this.#pan;
    if (!pan) return false;
    const [deltaX, deltaY] = [pan.last.x - x, pan.last.y - y];
    if (deltaX === 0 && deltaY === 0) return false;
    this.panBy(deltaX, deltaY);
    this.#pan = { last: new Point(x, y), hasMoved: true };
    return true;
  }

  /** Reports the new viewport, once for the whole drag. */
  endDragPan(): void {
    if (this.#pan?.hasMoved) this.dispatchEvent(this.createViewportChangeEvent());
    this.#pan = undefined;
  }

  /**
   * Moves the content by this many pixels to the left and up. Subclasses also move it across the time axis, and draw.
   */
  panBy(deltaX: number, deltaY: number): void {
    this.panZoomCanvasBy(this._isVertical ? deltaY : deltaX);
  }

  /** Whether the content can move in the main direction of this movement. */
  canPanBy(deltaX: number, deltaY: number): boolean {
    const [along, across] = this._isVertical ? [deltaY, deltaX] : [deltaX, deltaY];
    return Math.abs(along) < Math.abs(across) ? this.canPanAcross(across) : this.canPanAlong(along);
  }

  panZoomCanvasBy(delta: number): void {
    this.setViewport(panViewport(this.getRange(), this.getViewport(), this.isMirrored() ? -delta : delta));
    this.applyTimeZoomCanvasPosition();
  }

  /** Handles events from parts of the component. */
  HandleEvent(event: ComponentEvent, source?: Displayable): void {
    if (event.type === 'plxSimpleScrollbar') this.processScrollbarEvent(event, source);
    else this.dispatchEvent(event);
  }

  /** Follows the scrollbar along the time axis. Subclasses handle the others. */
  processScrollbarEvent({ newMin, newMax }: ScrollbarEvent, scrollbar: Displayable | undefined): void {
    if (!scrollbar || scrollbar !== this.timeDirScrollbar) return;
    this.setViewport({ viewStart: newMin, viewEnd: newMax, contentLength: this.getContentLength() });
    this.applyTimeZoomCanvasPosition();
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  renderAriaLiveRegion(id: string): void {
    this.#liveRegion ??= new LiveRegion(this.getCtx().getContainer(), id);
  }

  updateLiveRegionText(text: string): void {
    this.#liveRegion?.announce(text);
  }

  removeAriaLiveRegion(): void {
    this.#liveRegion?.remove();
    this.#liveRegion = undefined;
  }

  /** Prepares a transparent pane over the items, so that they don't react while the user drags. */
  registerAndConstructGlassPane(): void {
    this.unregisterAndDestroyGlassPane();
    this.#glassPane = new GlassPane(this, this.getCanvasBounds());
  }

  /** Returns true if this call has put the pane over the content. */
  installGlassPane(): boolean {
    if (!this.#glassPane || this.#glassPane.isShown()) return false;
    this.#glassPane.show();
    return true;
  }

  unregisterAndDestroyGlassPane(): void {
    this.#glassPane?.hide();
    this.#glassPane = undefined;
  }

  setPanCursorDown(): void {
    this.setCursor(ToolkitUtils.getGrabbingCursor());
  }

  setPanCursorUp(): void {
    this.setCursor(ToolkitUtils.getGrabCursor());
  }

  /** Makes room for the message that explains why there's nothing to show. */
  clearComponent(): void {
    this.#zoomControls.remove();
    this.getTimeZoomCanvas()?.removeFromParent();
    // The message may use the whole area, including that of the labels.
    this._canvas?.setClipPath();
    for (const scrollbar of [this.timeDirScrollbar, ...this.#contentDirScrollbars]) scrollbar?.removeFromParent();
  }

  override destroy(): void {
    this.removeAriaLiveRegion();
    super.destroy();
  }

  protected override GetComponentDescription(): string | undefined {
    return this.Options.shortDesc || super.GetComponentDescription();
  }

  /** False while only a message explains why there's nothing to show. */
  protected isDrawn(): boolean {
    return this.hasValidOptions();
  }

  /**
   * The wheel zooms, unless a subclass has another use for it. With Ctrl, it never reaches the browser, which would
   * zoom the whole page.
   */
  protected canHandleWheel(event: ToolkitMouseEvent, { zoom }: WheelStep): boolean {
    if (event.ctrlKey) return true;
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    if (!zoom || !this.isZoomingEnabled() || !this.getGraphicalAreaBounds().containsPoint(x, y)) return false;
    const length = this.getContentLength();
    return zoom.zoomWheelDelta > 1 ? length < this.#getMaxLength() - ROUNDING : length > this._canvasLength + ROUNDING;
  }

  protected canPanAlong(delta: number): boolean {
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    const isLater = this.isMirrored() ? delta < 0 : delta > 0;
    const hiddenTime = isLater ? this._end - viewEnd : viewStart - this._start;
    return this.isDrawn() && delta !== 0 && (hiddenTime * contentLength) / (this._end - this._start) > ROUNDING;
  }

  /** For subclasses whose content also moves across the time axis. */
  protected canPanAcross(_delta: number): boolean {
    return false;
  }

  #getMaxLength(): number {
    return Math.max(this._canvasLength, this.getTimeAxis()?.getMaxContentLength() ?? Number.POSITIVE_INFINITY);
  }

  #getFartherOffset(x1: number, y1: number, x2: number, y2: number): number {
    return Math.max(this.getOffset(new Point(x1, y1)), this.getOffset(new Point(x2, y2)));
  }

  #updateZoomButtons(length = this.getContentLength()): void {
    this.#zoomControls.setEnabled(true, length < this.#getMaxLength());
    this.#zoomControls.setEnabled(false, length > this._canvasLength);
  }

  #updateCursorClass(): void {
    if (this.#panSwitch.isAllowed() || this.#marqueeSwitch.isAllowed()) this.addClassName('kx-plx-time-draggable');
    else this.removeClassName('kx-plx-time-draggable');
  }
}
