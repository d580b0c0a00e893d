import './gantt.css';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../../plx/input/mouseEvent.ts';
import type { EventCallback } from '../../plx/input/peerManager.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TimeAxis } from '../axis/timeAxis.ts';
import { TimeAxisUtils } from '../axis/timeAxisUtils.ts';
import { TimeComponent, type WheelStep } from '../component/timeComponent.ts';
import { TimeComponentEventManager } from '../component/timeComponentEventManager.ts';
import { TimeComponentKeyboardHandler } from '../component/timeComponentKeyboardHandler.ts';
import { getScaleName } from '../scales.ts';
import { GanttAxes } from './frame/ganttAxes.ts';
import { GanttLayers } from './frame/ganttLayers.ts';
import { renderGridlines } from './frame/gridlines.ts';
import { renderReferenceAreas, renderReferenceLines } from './frame/referenceObjects.ts';
import { GanttScrollbars } from './frame/scrollbars.ts';
import { getZoomControls } from './frame/zoomControls.ts';
import { GanttDefaults } from './ganttDefaults.ts';
import { type GanttProperties, parseGanttOptions } from './ganttParser.ts';
import { CHART_STROKE_WIDTH } from './ganttStyles.ts';
import { GanttDataLayoutManager, type GanttViewport } from './layout/dataLayoutManager.ts';
import type { GanttOptions } from './options.ts';
import { GanttDatabody, type ViewportChangeKind } from './rows/databody.ts';
import { getStyleClass } from './styleClasses.ts';

/** Rows of tasks along the time, below its axes, with what links them. */
export class Gantt extends TimeComponent<GanttOptions, GanttProperties> {
  protected override readonly Defaults: GanttDefaults;
  protected override EventManager: TimeComponentEventManager;
  readonly #axes: GanttAxes;
  readonly #layers: GanttLayers;
  readonly #layout = new GanttDataLayoutManager();
  readonly #databody: GanttDatabody;
  readonly #scrollbars: GanttScrollbars;
  /** Meets the pointer where there is nothing else. */
  readonly #ground: Rect;
  /** Where the first row begins, from the top of the canvas. */
  #translateY = 0;
  #isDrawn = false;
  #emptyText: Container | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new GanttDefaults(context);
    this.EventManager = new TimeComponentEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new TimeComponentKeyboardHandler(this.EventManager));
    this.#axes = new GanttAxes(context);
    this.#layers = new GanttLayers(context);
    this.#databody = new GanttDatabody(this, this.#layers);
    this.#scrollbars = new GanttScrollbars(this);
    this.#ground = new Rect(context, 0, 0, 0, 0, 'bg');
    this.#ground.setClassName(getStyleClass('databody'));
    this.#ground.setPixelHinting(true);
    this._canvas = new Container(context);
    for (const part of [this.#ground, this._canvas, this.#scrollbars.canvas]) this.addChild(part);
  }

  protected override Parse(options: GanttOptions): GanttProperties {
    return parseGanttOptions(options);
  }

  protected override _applyParsedProperties(properties: GanttProperties): void {
    super._applyParsedProperties(properties);
    this._viewStartTime = properties.viewStart;
    this._viewEndTime = properties.viewEnd;
  }

  override render(options?: GanttOptions, width = this.Width, height = this.Height): void {
    this.getCache().clearCache();
    if (options) {
      super.render(options, width, height);
      this.applyStyleValues();
      this.#layout.calcLayout(this.Options);
      const contentLength = this.#axes.setOptions(this.Options, this._canvasLength);
      if (contentLength > 0) this.setContentLength(contentLength);
    } else {
      [this.Width, this.Height] = [width, height];
      this.applyStyleValues();
    }
    this.#draw(options !== undefined);
    this.RenderComplete();
  }

  override getTimeAxis(): TimeAxis {
    return this.#axes.minor;
  }

  getMajorAxis(): TimeAxis | undefined {
    return this.#axes.major;
  }

  getMinorAxis(): TimeAxis {
    return this.#axes.minor;
  }

  getDataLayoutManager(): GanttDataLayoutManager {
    return this.#layout;
  }

  /** Whether there is a range, and a part of it on show, that the axes can show. */
  override hasValidOptions(): boolean {
    const [start, end, from, to] = [this._start, this._end, this._viewStartTime, this._viewEndTime];
    if (!this.#axes.areValid() || end <= start) return false;
    if (from !== undefined && (from < start || from >= end)) return false;
    if (to !== undefined && (to <= start || to > end)) return false;
    return from === undefined || to === undefined || to > from;
  }

  override applyStyleValues(): void {
    const border = this.#getBorderWidth();
    const { bottom, side } = this.#scrollbars.getRoom();
    this.setStartXOffset((this.isRTL() ? side : 0) + border);
    this.setStartYOffset(border);
    this._canvasLength = Math.max(0, this.Width - side - 2 * border);
    this._canvasSize = Math.max(0, this.Height - bottom - 2 * border);
  }

  override createViewportChangeEvent() {
    const [from, to] = [this._viewStartTime ?? this._start, this._viewEndTime ?? this._end];
    const [major, minor] = [this.#axes.major, this.#axes.minor].map((axis) => {
      const scale = axis?.getScale();
      return scale === undefined ? undefined : getScaleName(scale);
    });
    return EventFactory.newGanttViewportChangeEvent(toIso(from), toIso(to), major, minor ?? '');
  }

  /** Where a time lies on the content, from the left. */
  getX(time: number): number {
    const length = this.getContentLength();
    const position = TimeAxisUtils.getDatePosition(this._start, this._end, time, length);
    return this.isRTL() ? length - position : position;
  }

  /** The time that lies there on the content. */
  getTime(x: number): number {
    const length = this.getContentLength();
    return TimeAxisUtils.getPositionDate(this._start, this._end, this.isRTL() ? length - x : x, length);
  }

  /** Where the rows begin below the axes, from the top of the canvas. */
  getDatabodyStart(): number {
    return this.#axes.isAtTop() ? this.#axes.getHeight() : 0;
  }

  /** How much of the rows is in view. */
  getDatabodyHeight(): number {
    return Math.max(0, this._canvasSize - this.#axes.getHeight());
  }

  getViewPort(): GanttViewport {
    const top = this.getDatabodyStart() - this.#translateY;
    const rows = this.#layout.findRowIndRange(top, top + this.getDatabodyHeight());
    return { ...rows, viewStartTime: this._viewStartTime ?? this._start, viewEndTime: this._viewEndTime ?? this._end };
  }

  /** What is in view, in the space of the rows. */
  getViewportDimensions(): Rectangle {
    const top = this.getDatabodyStart() - this.#translateY;
    return new Rectangle(-this.getAbsoluteStartPos(), top, this._canvasLength, this.getDatabodyHeight());
  }

  override handleZoomWheel(length: number, time?: number, position?: number, isTold = false): void {
    if (!this.isZoomingEnabled()) return;
    const limited = this.limitContentLength(length);
    const isZoomingIn = this.getContentLength() <= limited;
    super.handleZoomWheel(limited, time, position);
    this.#axes.followContentLength(limited, isZoomingIn);
    this.#drawContent('scale');
    if (isTold) this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** The wheel zooms with the Ctrl key, and by touch. Else it pans. */
  override HandleMouseWheel(event: ToolkitMouseEvent): WheelStep | undefined {
    const step = super.HandleMouseWheel(event);
    if (!step) return undefined;
    if (event.ctrlKey || Agent.isTouchDevice()) {
      const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
      if (!step.zoom || !this.getGraphicalAreaBounds().containsPoint(x, y)) return step;
      const { zoomWheelDelta, zoomTime, zoomCompLoc } = step.zoom;
      this.handleZoomWheel(this.getContentLength() * zoomWheelDelta, zoomTime, zoomCompLoc, true);
      return step;
    }
    const across = (step.wheelDeltaX ?? 0) * TimeComponent.SCROLL_LINE_HEIGHT;
    this.panBy(-across, -(event.wheelDelta ?? 0) * TimeComponent.SCROLL_LINE_HEIGHT);
    if (across !== 0) this.dispatchEvent(this.createViewportChangeEvent());
    return step;
  }

  /** Some looks pan only in the direction in which the pointer moves most, unless `isFree`. */
  override panBy(deltaX: number, deltaY: number, isFree = this.getCtx().getThemeBehavior() !== 'mirel'): void {
    if (!this.#isDrawn) return;
    const isAcross = deltaX !== 0 && (isFree || Math.abs(deltaX) > Math.abs(deltaY));
    const isDown = deltaY !== 0 && (isFree || Math.abs(deltaY) > Math.abs(deltaX));
    if (isAcross) super.panBy(deltaX, 0);
    const before = this.#translateY;
    if (isDown) this.#scrollTo(this.#translateY - deltaY);
    if (isAcross || this.#translateY !== before) this.#showView();
    if (this.#translateY !== before) this.#tellScrollPosition();
  }

  override processScrollbarEvent(...[event, scrollbar]: Parameters<TimeComponent['processScrollbarEvent']>): void {
    super.processScrollbarEvent(event, scrollbar);
    if (scrollbar === this.getContentDirScrollbar()) {
      this.#scrollTo(event.newMax);
      this.#tellScrollPosition();
    }
    this.#showView();
  }

  #getBorderWidth(): number {
    return this.getCtx().getThemeBehavior() === 'mirel' ? 0 : CHART_STROKE_WIDTH;
  }

  #draw(isAnew: boolean): void {
    const { x, y, w, h } = this.getCanvasBounds();
    const border = this.#getBorderWidth();
    this.#ground.setRect(x - border / 2, y - border / 2, w + border, h + border);
    this.#emptyText?.removeFromParent();
    this.#emptyText = undefined;
    this.#isDrawn = this.hasValidOptions() && this.#layout.getRowObjs().length > 0;
    if (!this.#isDrawn) {
      this.#drawEmptyText();
      return;
    }
    this.prepareViewportLength();
    const canvas = this._canvas;
    if (!canvas) return;
    this.renderTimeZoomCanvas(canvas);
    const content = this.getTimeZoomCanvas();
    for (const part of [this.#layers.region, this.#axes.major, this.#axes.minor]) if (part) content?.addChild(part);
    const { scrollPosition = {} } = this.Options;
    this.#scrollTo(isAnew ? this.#toTranslateY(scrollPosition) : this.#translateY);
    this.#drawContent(isAnew ? 'refresh' : 'scale');
    this.renderZoomControls(getZoomControls(this, this.#axes.isAtTop(), this.Options._resources));
  }

  #drawEmptyText(): void {
    const { labelNoData = '', labelInvalidData = '' } = this.Options.translations ?? {};
    const isValid = this.hasValidOptions();
    this.clearComponent();
    this.#databody.clear();
    const bounds = this.getCanvasBounds();
    if (!this._canvas) return;
    const text = isValid ? labelNoData : labelInvalidData;
    this.#emptyText = BaseComponent.renderEmptyText(this._canvas, text, bounds, this.EventManager);
    this.#emptyText.setClassName(getStyleClass('nodata'));
  }

  /** All that lies against the time. */
  #drawContent(kind: ViewportChangeKind): void {
    if (!this.#isDrawn) return;
    this.#layers.clip(this.getDatabodyStart(), this.getContentLength(), this.getDatabodyHeight());
    renderReferenceAreas(this, this.#layers.referenceAreas);
    renderReferenceLines(this, this.#layers.referenceLines);
    this.#scrollbars.render();
    this.#showView(kind);
  }

  /** What panning changes, besides the place of the content. */
  #showView(kind: ViewportChangeKind = 'translate'): void {
    const viewport = this.getViewPort();
    const { viewStartTime, viewEndTime } = viewport;
    renderGridlines(this, this.#layers.gridlines, viewport);
    this.#databody.render(viewport, kind);
    this.#scrollbars.showViewport(viewport, this.#translateY);
    this.#axes.render(this.getContentLength(), this._canvasSize, {
      _viewStartTime: viewStartTime,
      _viewEndTime: viewEndTime,
      _throttle: kind === 'translate',
      _referenceObjects: {
        referenceObjects: this.Options.referenceObjects ?? [],
        defaultStyleClass: getStyleClass('referenceLine'),
      },
    });
  }

  #scrollTo(translateY: number): void {
    const start = this.getDatabodyStart();
    const lowest = Math.min(start, start + this.getDatabodyHeight() - this.#layout.getContentHeight());
    this.#translateY = Math.max(lowest, Math.min(start, translateY));
    this.#layers.setTranslateY(this.#translateY);
  }

  #toTranslateY({ y, rowIndex, offsetY = 0 }: NonNullable<GanttOptions['scrollPosition']>): number {
    const row = rowIndex === undefined ? undefined : this.#layout.getRowObjs()[rowIndex];
    return this.getDatabodyStart() - (y ?? (row ? row.y + offsetY : 0));
  }

  #tellScrollPosition(): void {
    const y = this.getDatabodyStart() - this.#translateY;
    const { minRowInd } = this.getViewPort();
    const offsetY = y - (this.#layout.getRowObjs()[minRowInd]?.y ?? 0);
    this.dispatchEvent(EventFactory.newGanttScrollPositionChangeEvent(y, minRowInd, offsetY));
  }
}

const toIso = (time: number) => new Date(time).toISOString();
