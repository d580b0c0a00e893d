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

/** Of the bars along the time and across it. */
const createScrollbarStyle = (): CSSStyle => new CSSStyle(STYLE);

type ScrollbarEvent = ReturnType<(typeof EventFactory)['newSimpleScrollbarEvent']>;

interface Pinch {
  readonly time: number;
  readonly distance: number;
  readonly contentLength: number;
}

/** In pixels. What lies no farther beyond an edge is on show. */
const ROUNDING = 0.5;

/** Of the same kind. */
function areSame(event: ComponentEvent, other: ComponentEvent | undefined): boolean {
  const known = Object.values<unknown>(other ?? {});
  return Object.values<unknown>(event).every((value, index) => value === known[index]);
}

/**
 * What shows data along the time: it knows the whole range and the part on show, and zooms and pans by all kinds of input. What is drawn
 * against time lies in one container, which panning only moves. A subclass draws, and makes its event manager in its constructor:
 * it adds the manager's listeners to itself, and gives the manager a `TimeComponentKeyboardHandler`. The pointer meets only what is
 * drawn, so it needs a background.
 */
export abstract class TimeComponent<
  Options extends TimeComponentOptions = TimeComponentOptions,
  Properties extends TimeProperties = TimeProperties,
> extends TimeCanvas<Options, Properties> {
  /** In pixels. */
  static readonly SCROLL_LINE_HEIGHT = 15;
  static readonly sanitizeData = sanitizeData;

  /** Holds the zoom canvas and the zoom buttons, and cuts what is out of view. */
  _canvas: Container | undefined;
  protected abstract override EventManager: TimeComponentEventManager | undefined;
  protected timeDirScrollbar: SimpleScrollbar | undefined;
  readonly #contentDirScrollbars: (SimpleScrollbar | undefined)[] = [];
  readonly #zoomControls = new ZoomControls();
  #liveRegion: LiveRegion | undefined;
  #glassPane: GlassPane | undefined;
  readonly #panning = new DragSwitch();
  readonly #marquee = new DragSwitch();
  #pan: { readonly last: Point; readonly hasMoved: boolean } | undefined;
  #pinch: Pinch | undefined;
  readonly #wheel = new WheelTurn();
  /** What applications know of the part on show. */
  #toldView: ComponentEvent | undefined;

  /** Takes over options and size. Subclasses draw after it. */
  override render(options?: Options, width = this.Width, height = this.Height): void {
    // New data don't take from the user what they are moving, of which applications hear at the end.
    const held = this.isViewHeld() ? { ...this.getRange(), ...this.getViewport() } : undefined;
    if (options) {
      if (!held) this.#toldView = undefined;
      this._resources = options._resources ?? {};
      this.SetOptions(options);
      const { dragMode = 'pan', selectionMode } = this.Options;
      // Else items would go on looking selected where nothing can be selected any more.
      this.getSelectionHandler()?.clearSelection(true);
      this.setSelectionMode(selectionMode);
      this.SetPanningEnabled(dragMode === 'pan', true);
      this.SetMarqueeEnabled(dragMode === 'select' && selectionMode === 'multiple', true);
    }
    [this.Width, this.Height] = [width, height];
    this._applyParsedProperties(this.Parse(this.Options));
    if (held?.start !== this._start || held.end !== this._end) return;
    [this._viewStartTime, this._viewEndTime] = [held.viewStart, held.viewEnd];
  }

  /** Whether the user is moving what is on show, or something through it. */
  protected isViewHeld(): boolean {
    const manager = this.EventManager;
    return !!this.#pinch || !!this.#pan?.hasMoved || !!manager?.isDraggingItems() || !!manager?.isDrawingMarquee();
  }

  override prepareViewportLength(): void {
    super.prepareViewportLength();
    this.#toldView ??= this.createViewportChangeEvent();
  }

  /** The part on show is only told of when it is another one than before. */
  override dispatchEvent(event: ComponentEvent): void {
    if (event.type === 'viewportChange') {
      if (areSame(event, this.#toldView)) return;
      this.#toldView = event;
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
  SetPanningEnabled(isEnabled: boolean, isByOptions = false): void {
    this.#panning.set(isEnabled, isByOptions);
    this.#showDraggable();
  }

  IsPanningEnabled(): boolean {
    return this.#panning.isEnabled();
  }

  SetMarqueeEnabled(isEnabled: boolean, isByOptions = false): void {
    this.#marquee.set(isEnabled, isByOptions);
    this.#showDraggable();
  }

  IsMarqueeEnabled(): boolean {
    return this.#marquee.isEnabled();
  }

  renderZoomControls(options: ZoomControlOptions): void {
    const [canvas, manager] = [this._canvas, this.EventManager];
    if (!this.isZoomingEnabled()) this.#zoomControls.remove();
    else if (canvas && manager) {
      this.#zoomControls.render(canvas, manager, options, this.Options.translations);
      this.#showZoomLimits();
    }
  }

  enableZoomButton(isZoomIn: boolean): void {
    this.#zoomControls.setEnabled(isZoomIn, true);
  }

  disableZoomButton(isZoomIn: boolean): void {
    this.#zoomControls.setEnabled(isZoomIn, false);
  }

  /** Takes the event from the page. Undefined where it is left to the page, since nothing here would follow the wheel. */
  HandleMouseWheel(event: ToolkitMouseEvent): WheelStep | undefined {
    if (!this.isDrawn()) return undefined;
    const offset = this.getOffset(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    const step = getWheelStep(event, offset, (at) => this.getTimeAt(at));
    if (!this.#wheel.isOwn(event.getNativeEvent(), () => this.canFollowWheel(event, step))) return undefined;
    EventManager.consumeEvent(event);
    return step;
  }

  /**
   * Makes the content longer or shorter, while the time stays where it is. Without a time the beginning is on show. Subclasses keep the
   * length within its limits by `limitContentLength` first. Then they draw, and tell of the new viewport where `_isTold`.
   */
  handleZoomWheel(length: number, time?: number, position = 0, _isTold = false): void {
    const anchor = time === undefined ? undefined : { time, offset: position };
    this.setViewport(zoomViewport(this.getRange(), this.getViewport(), length, anchor, this.isMirrored()));
    this.applyTimeZoomCanvasPosition();
  }

  /** Between the length that fits the canvas and the one at which a single interval does. */
  limitContentLength(length: number): number {
    const limited = Math.max(this._canvasLength, Math.min(this.#getLongest(), length));
    this.#showZoomLimits(limited);
    return limited;
  }

  /** About the middle of what is on show. */
  zoomBy(factor: number): void {
    if (!this.isZoomingEnabled() || !this.hasValidOptions()) return;
    const middle = this._canvasLength / 2;
    this.handleZoomWheel(this.getContentLength() * factor, this.getTimeAt(middle), middle, true);
  }

  /** Two fingers, on the stage. The time under the one that is farther along stays under it. */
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

  /** Points are those of the stage. */
  beginDragPan(x: number, y: number): void {
    this.#pan = { last: new Point(x, y), hasMoved: false };
  }

  /** Whether a drag to there moves the content, which is decided when it begins. Undefined as long as the pointer has not moved. */
  canDragPanTo(x: number, y: number): boolean | undefined {
    if (!this.#pan || this.#pan.hasMoved) return !!this.#pan;
    const { last } = this.#pan;
    return last.x === x && last.y === y ? undefined : this.canPanBy(last.x - x, last.y - y);
  }

  /** Returns whether the content has been moved. */
  contDragPan(x: number, y: number): boolean {
    const pan = this.#pan;
    if (!pan) return false;
    const [deltaX, deltaY] = [pan.last.x - x, pan.last.y - y];
    if (deltaX === 0 && deltaY === 0) return false;
    this.panBy(deltaX, deltaY);
    this.#pan = { last: new Point(x, y), hasMoved: true };
    return true;
  }

  /** Tells once what the drag has brought into view. */
  endDragPan(): void {
    if (this.#pan?.hasMoved) this.dispatchEvent(this.createViewportChangeEvent());
    this.#pan = undefined;
  }

  /** Moves the content towards the left and the top by so many pixels. Subclasses move what lies across the time as well, and draw. */
  panBy(deltaX: number, deltaY: number): void {
    this.panZoomCanvasBy(this._isVertical ? deltaY : deltaX);
  }

  /** Whether anything would move in the direction in which such a pan mostly goes. */
  canPanBy(deltaX: number, deltaY: number): boolean {
    const [along, across] = this._isVertical ? [deltaY, deltaX] : [deltaX, deltaY];
    return Math.abs(along) < Math.abs(across) ? this.canPanAcross(across) : this.canPanAlong(along);
  }

  panZoomCanvasBy(delta: number): void {
    this.setViewport(panViewport(this.getRange(), this.getViewport(), this.isMirrored() ? -delta : delta));
    this.applyTimeZoomCanvasPosition();
  }

  /** What the parts of the component tell. */
  HandleEvent(event: ComponentEvent, source?: Displayable): void {
    if (event.type === 'plxSimpleScrollbar') this.processScrollbarEvent(event, source);
    else this.dispatchEvent(event);
  }

  /** Follows the scrollbar along the time. The others are those of subclasses. */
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
    this.#liveRegion?.say(text);
  }

  removeAriaLiveRegion(): void {
    this.#liveRegion?.remove();
    this.#liveRegion = undefined;
  }

  /** While the user drags, the items below a transparent pane don't answer. */
  registerAndConstructGlassPane(): void {
    this.unregisterAndDestroyGlassPane();
    this.#glassPane = new GlassPane(this, this.getCanvasBounds());
  }

  /** Returns whether it was this call that put the pane over the content. */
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

  /** Makes room for the text that says why there is nothing to see. */
  clearComponent(): void {
    this.#zoomControls.remove();
    this.getTimeZoomCanvas()?.removeFromParent();
    // The text has all the room, also where labels stood.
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

  /** Whether there is more to see than a text that says why there is nothing. */
  protected isDrawn(): boolean {
    return this.hasValidOptions();
  }

  /** The wheel zooms here, unless a subclass has other uses for it. With Ctrl, the browser would zoom the whole page. */
  protected canFollowWheel(event: ToolkitMouseEvent, { zoom }: WheelStep): boolean {
    if (event.ctrlKey) return true;
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    if (!zoom || !this.isZoomingEnabled() || !this.getGraphicalAreaBounds().containsPoint(x, y)) return false;
    const length = this.getContentLength();
    return zoom.zoomWheelDelta > 1 ? length < this.#getLongest() - ROUNDING : length > this._canvasLength + ROUNDING;
  }

  protected canPanAlong(delta: number): boolean {
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    const isLater = this.isMirrored() ? delta < 0 : delta > 0;
    const hidden = isLater ? this._end - viewEnd : viewStart - this._start;
    return this.isDrawn() && delta !== 0 && (hidden * contentLength) / (this._end - this._start) > ROUNDING;
  }

  /** For subclasses whose content moves across the time as well. */
  protected canPanAcross(_delta: number): boolean {
    return false;
  }

  #getLongest(): number {
    return Math.max(this._canvasLength, this.getTimeAxis()?.getMaxContentLength() ?? Number.POSITIVE_INFINITY);
  }

  #getFartherOffset(x1: number, y1: number, x2: number, y2: number): number {
    return Math.max(this.getOffset(new Point(x1, y1)), this.getOffset(new Point(x2, y2)));
  }

  #showZoomLimits(length = this.getContentLength()): void {
    this.#zoomControls.setEnabled(true, length < this.#getLongest());
    this.#zoomControls.setEnabled(false, length > this._canvasLength);
  }

  #showDraggable(): void {
    if (this.#panning.isAllowed() || this.#marquee.isAllowed()) this.addClassName('kx-plx-time-draggable');
    else this.removeClassName('kx-plx-time-draggable');
  }
}
