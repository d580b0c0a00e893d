import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TimeAxis } from '../axis/timeAxis.ts';
import { MAX_CONTENT_LENGTH } from '../axis/timeAxisStyles.ts';
import type { TimeComponentOptions, TimeProperties, TimeResources, ViewportChangeEvent } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import { prepareViewport, type TimeRange, type Viewport, zoomViewport } from './viewport.ts';

type ShownTimes = readonly [start: number | undefined, end: number | undefined];

/** Tracks the time range of a component, the visible part of it, and their position on the canvas. */
export abstract class TimeCanvas<
  Options extends TimeComponentOptions = TimeComponentOptions,
  Properties extends TimeProperties = TimeProperties,
> extends BaseComponent<Options> {
  protected _start = 0;
  protected _end = 0;
  protected _viewStartTime: number | undefined;
  protected _viewEndTime: number | undefined;
  /** Size of the visible area, along and across the time axis. */
  protected _canvasLength = 0;
  protected _canvasSize = 0;
  protected _isVertical = false;
  protected _resources: TimeResources = {};
  #startX = 0;
  #startY = 0;
  #backgroundX = 0;
  #contentLength = 0;
  /** Where the content starts along the time axis, relative to the start of the canvas: 0 or less. */
  #relativeStart = 0;
  #timeZoomCanvas: Container | undefined;
  /** Set while the visible times depend on the canvas size. `chosen` contains the ones that were set explicitly. */
  #fitted: { readonly shown: ShownTimes; readonly chosen: ShownTimes } | undefined;

  protected abstract Parse(options: Options): Properties;
  /** Axis whose scales determine the zoom levels. */
  abstract getTimeAxis(): TimeAxis | undefined;
  abstract createViewportChangeEvent(): ViewportChangeEvent;
  /** Whether there's anything to draw. */
  abstract hasValidOptions(): boolean;
  /** Sets the size and the offset of the canvas. */
  abstract applyStyleValues(): void;

  /** Drops viewport times outside the range. They're then derived from the range. */
  override SetOptions(options?: Options): void {
    super.SetOptions(options);
    if (!options) return;
    const merged: TimeComponentOptions = this.Options;
    const [start, end] = [toTime(options.start), toTime(options.end)];
    const [from, to] = [toTime(options.viewportStart), toTime(options.viewportEnd)];
    const isRange = start !== undefined && end !== undefined;
    if (!isRange || from === undefined || from < start || from >= end) {
      this._viewStartTime = undefined;
      merged.viewportStart = '';
    }
    if (!isRange || to === undefined || to <= start || to > end) {
      this._viewEndTime = undefined;
      merged.viewportEnd = '';
    }
    if (Agent.isEnvironmentTest()) {
      Object.assign(merged, { animationOnDisplay: 'none', animationOnDataChange: 'none' });
    }
  }

  getStartTime(): number {
    return this._start;
  }

  getEndTime(): number {
    return this._end;
  }

  getViewportStartTime(): number | undefined {
    return this._viewStartTime;
  }

  setViewportStartTime(time: number | undefined): void {
    this._viewStartTime = time;
  }

  getViewportEndTime(): number | undefined {
    return this._viewEndTime;
  }

  setViewportEndTime(time: number | undefined): void {
    this._viewEndTime = time;
  }

  /** Length of the whole range, in pixels. */
  getContentLength(): number {
    return this.#contentLength;
  }

  setContentLength(length: number): void {
    this.#contentLength = length;
  }

  getCanvasLength(): number {
    return this._canvasLength;
  }

  getCanvasSize(): number {
    return this._canvasSize;
  }

  getStartXOffset(): number {
    return this.#startX;
  }

  setStartXOffset(offset: number): void {
    this.#startX = offset;
  }

  getStartYOffset(): number {
    return this.#startY;
  }

  setStartYOffset(offset: number): void {
    this.#startY = offset;
  }

  getBackgroundXOffset(): number {
    return this.#backgroundX;
  }

  setBackgroundXOffset(offset: number): void {
    this.#backgroundX = offset;
  }

  isVertical(): boolean {
    return this._isVertical;
  }

  isRTL(): boolean {
    return Agent.isRightToLeft(this.getCtx());
  }

  /** Where the content starts along the time axis, relative to the start of the canvas: 0 or less. */
  getRelativeStartPos(): number {
    return this.#relativeStart;
  }

  setRelativeStartPos(position: number): void {
    this.#relativeStart = position;
  }

  /** Left or top edge of the content, from the left or top of the canvas. */
  getAbsoluteStartPos(): number {
    return this.#mirrorPosition(this.#relativeStart);
  }

  setAbsoluteStartPos(position: number): void {
    this.#relativeStart = this.#mirrorPosition(position);
  }

  /** Area of the content, in stage coordinates. Drags, pinches and wheel zooming only start there. */
  getGraphicalAreaBounds(): Rectangle {
    return this.ConvertCoordSpaceRect(this.getCanvasBounds(), this.getCtx().getStage());
  }

  /** Call this when the length of the content is known, and before drawing the content. */
  prepareViewportLength(): void {
    const chosen: ShownTimes = [this._viewStartTime, this._viewEndTime];
    const hasRoom = this._canvasLength > 0;
    if (hasRoom) this.#fitView();
    const isChosen = hasRoom && !chosen.includes(undefined);
    this.#fitted = isChosen ? undefined : { shown: [this._viewStartTime, this._viewEndTime], chosen };
  }

  getTimeZoomCanvas(): Container | undefined {
    return this.#timeZoomCanvas;
  }

  /** Adds the zoom canvas, which moves when the user pans, and clips it to the visible area. */
  renderTimeZoomCanvas(container: Container): void {
    this.#timeZoomCanvas ??= new Container(this.getCtx(), 'g', 'iCanvas');
    const { x, y, w, h } = this.getCanvasBounds();
    const clip = new ClipPath();
    clip.addRect(x, y, w, h);
    container.setClipPath(clip);
    this.applyTimeZoomCanvasPosition();
    if (!container.contains(this.#timeZoomCanvas)) container.addChild(this.#timeZoomCanvas);
  }

  applyTimeZoomCanvasPosition(): void {
    const start = this.getAbsoluteStartPos();
    const [x, y] = this._isVertical ? [0, start] : [start, 0];
    this.#timeZoomCanvas?.setTranslate(this.#startX + x, this.#startY + y);
  }

  /**
   * Call this when the size changes. Returns true if neither the application nor the user has chosen the visible times.
   * They then depend on the new size, and so does the length of the content.
   */
  protected resetFittedView(): boolean {
    const { shown, chosen } = this.#fitted ?? {};
    if (!shown || !chosen || shown[0] !== this._viewStartTime || shown[1] !== this._viewEndTime) return false;
    [this._viewStartTime, this._viewEndTime] = chosen;
    return true;
  }

  protected _applyParsedProperties({ start, end }: Properties): void {
    this._start = start ?? 0;
    this._end = end ?? 0;
  }

  protected isMirrored(): boolean {
    return !this._isVertical && this.isRTL();
  }

  protected getRange(): TimeRange {
    return { start: this._start, end: this._end };
  }

  protected getViewport(): Viewport {
    const { _viewStartTime: viewStart = this._start, _viewEndTime: viewEnd = this._end } = this;
    return { viewStart, viewEnd, contentLength: this.#contentLength };
  }

  protected setViewport({ viewStart, viewEnd, contentLength }: Viewport): void {
    [this._viewStartTime, this._viewEndTime, this.#contentLength] = [viewStart, viewEnd, contentLength];
    const span = this._end - this._start;
    this.#relativeStart = span > 0 ? (contentLength * (this._start - viewStart)) / span : 0;
  }

  protected getCanvasBounds(): Rectangle {
    const [length, size] = [this._canvasLength, this._canvasSize];
    return new Rectangle(this.#startX, this.#startY, ...(this._isVertical ? [size, length] : [length, size]));
  }

  /** Distance along the time axis, from the left or top of the canvas. */
  protected getOffset(point: Point): number {
    return this._isVertical ? point.y - this.#startY : point.x - this.#startX;
  }

  protected getTimeAt(offset: number): number {
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    const time = (offset * (this._end - this._start)) / contentLength;
    return this.isMirrored() ? viewEnd - time : viewStart + time;
  }

  #fitView(): void {
    const axis = this.getTimeAxis();
    const levelLength = axis?.getZoomLevelLengths()[axis.getZoomLevelOrder()] || this._canvasLength;
    const knownViewport = {
      ...(this._viewStartTime === undefined ? {} : { viewStart: this._viewStartTime }),
      ...(this._viewEndTime === undefined ? {} : { viewEnd: this._viewEndTime }),
      contentLength: this.#contentLength,
    };
    this.setViewport(prepareViewport(this.getRange(), knownViewport, this._canvasLength, levelLength));
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    if (contentLength <= MAX_CONTENT_LENGTH) return;
    const middle = { time: (viewStart + viewEnd) / 2, offset: this._canvasLength / 2 };
    this.setViewport(zoomViewport(this.getRange(), this.getViewport(), MAX_CONTENT_LENGTH, middle, this.isMirrored()));
  }

  /** Converts a position from the start of the canvas to one from its left edge, or back. */
  #mirrorPosition(position: number): number {
    return this.isMirrored() ? this._canvasLength - this.#contentLength - position : position;
  }
}
