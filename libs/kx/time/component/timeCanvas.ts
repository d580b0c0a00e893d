import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TimeAxis } from '../axis/timeAxis.ts';
import { LONGEST_CONTENT } from '../axis/timeAxisStyles.ts';
import type { TimeComponentOptions, TimeProperties, TimeResources, ViewportChangeEvent } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import { prepareViewport, type TimeRange, type Viewport, zoomViewport } from './viewport.ts';

type ShownTimes = readonly [start: number | undefined, end: number | undefined];

/** Knows the whole range of a component along the time, the part on show, and how both lie on the canvas. */
export abstract class TimeCanvas<
  Options extends TimeComponentOptions = TimeComponentOptions,
  Properties extends TimeProperties = TimeProperties,
> extends BaseComponent<Options> {
  protected _start = 0;
  protected _end = 0;
  protected _viewStartTime: number | undefined;
  protected _viewEndTime: number | undefined;
  /** Of what can be seen, along the time and across it. */
  protected _canvasLength = 0;
  protected _canvasSize = 0;
  protected _isVertical = false;
  protected _resources: TimeResources = {};
  #startX = 0;
  #startY = 0;
  #backgroundX = 0;
  #contentLength = 0;
  /** Where the content begins along the time, from the start of the canvas: 0, or less. */
  #relativeStart = 0;
  #timeZoomCanvas: Container | undefined;
  /** The times on show as long as they follow from the size, and those among them that were chosen. */
  #fitted: { readonly shown: ShownTimes; readonly chosen: ShownTimes } | undefined;

  protected abstract Parse(options: Options): Properties;
  /** The one by which the user zooms. */
  abstract getTimeAxis(): TimeAxis | undefined;
  abstract createViewportChangeEvent(): ViewportChangeEvent;
  /** Whether there is anything to draw. */
  abstract hasValidOptions(): boolean;
  /** Sets length and size of the canvas, and where it starts. */
  abstract applyStyleValues(): void;

  /** A part on show that lies outside the range is dropped, so that it follows from the range. */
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

  /** What the whole range takes, in pixels. */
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

  /** Where the content begins along the time, from the start of the canvas: 0, or less. */
  getRelativeStartPos(): number {
    return this.#relativeStart;
  }

  setRelativeStartPos(position: number): void {
    this.#relativeStart = position;
  }

  /** The same from the left or the top. */
  getAbsoluteStartPos(): number {
    return this.#turn(this.#relativeStart);
  }

  setAbsoluteStartPos(position: number): void {
    this.#relativeStart = this.#turn(position);
  }

  /** Where the content is drawn, on the stage. Drags, pinches and zooming by the wheel begin only there. */
  getGraphicalAreaBounds(): Rectangle {
    return this.ConvertCoordSpaceRect(this.getCanvasBounds(), this.getCtx().getStage());
  }

  /** To be called once the length of the content is known, and before anything is drawn in it. */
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

  /** Puts what is drawn against time into the container, which shows no more than the canvas. */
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
   * To be called for another size. Where neither page nor user have chosen what is on show, it follows from the size again. Then returns
   * true, and the length of the content does too.
   */
  protected releaseView(): boolean {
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

  /** Along the time, from the left or the top of the canvas. */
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
    const level = axis?.getZoomLevelLengths()[axis.getZoomLevelOrder()] || this._canvasLength;
    const given = {
      ...(this._viewStartTime === undefined ? {} : { viewStart: this._viewStartTime }),
      ...(this._viewEndTime === undefined ? {} : { viewEnd: this._viewEndTime }),
      contentLength: this.#contentLength,
    };
    this.setViewport(prepareViewport(this.getRange(), given, this._canvasLength, level));
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    if (contentLength <= LONGEST_CONTENT) return;
    const middle = { time: (viewStart + viewEnd) / 2, offset: this._canvasLength / 2 };
    this.setViewport(zoomViewport(this.getRange(), this.getViewport(), LONGEST_CONTENT, middle, this.isMirrored()));
  }

  /** From the start of the canvas to its left, or back. */
  #turn(position: number): number {
    return this.isMirrored() ? this._canvasLength - this.#contentLength - position : position;
  }
}
