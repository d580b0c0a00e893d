import type { EventCallback } from '../../plx/component/contract.ts';
import { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TimeAxis } from '../axis/timeAxis.ts';
import { TimeAxisUtils } from '../axis/timeAxisUtils.ts';
import { TimeChart } from '../component/timeChart.ts';
import { TimeComponent } from '../component/timeComponent.ts';
import type { WheelStep } from '../component/wheelStep.ts';
import { GanttAxes } from './frame/ganttAxes.ts';
import type { GanttOptions, ScrollPosition } from './ganttOptions.ts';
import type { GanttProperties } from './ganttParser.ts';
import { AUTO_PAN_EDGE_THRESHOLD, CHART_STROKE_WIDTH } from './ganttStyles.ts';
import { GanttDataLayoutManager, type GanttViewport } from './layout/dataLayoutManager.ts';
import type { RowLayoutObject, TaskLayoutObject } from './layout/layoutObjects.ts';

const isZooming = ({ ctrlKey }: ToolkitMouseEvent) => ctrlKey || Agent.isTouchDevice();

const getPanOfWheel = ({ wheelDelta = 0 }: ToolkitMouseEvent, { wheelDeltaX = 0 }: WheelStep) =>
  [-wheelDeltaX * TimeComponent.SCROLL_LINE_HEIGHT, -wheelDelta * TimeComponent.SCROLL_LINE_HEIGHT] as const;

type Stretch = readonly [from: number, to: number];

/**
 * Returns how far the view has to move to show a section. If the section doesn't fit, one end of it is shown, unless it
 * already fills the view.
 */
function getStepIntoView([from, to]: Stretch, [viewFrom, viewTo]: Stretch, isBeginningFirst: boolean): number {
  const [before, after] = [from - viewFrom, to - viewTo];
  if (before <= 0 && after >= 0) return 0;
  if (to - from > viewTo - viewFrom) return isBeginningFirst ? before : after;
  return before < 0 ? before : Math.max(0, after);
}

const isPartOf = (position: ScrollPosition, whole: ScrollPosition): boolean =>
  (['y', 'rowIndex', 'offsetY'] as const).every((key) => position[key] === undefined || position[key] === whole[key]);

/** Tracks the positions of rows and times, and which of them are visible. */
export abstract class GanttPane extends TimeChart<GanttOptions, GanttProperties> {
  protected override readonly axes: GanttAxes;
  protected readonly layout = new GanttDataLayoutManager();
  /** Position of the first row, from the top of the canvas. */
  #translateY = 0;
  #reportedPosition: ScrollPosition = {};

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.axes = new GanttAxes(context);
  }

  /** Returns the space that the scrollbars and row labels need. */
  protected abstract getMargins(): { readonly bottom: number; readonly left: number; readonly right: number };
  protected abstract moveRowsTo(translateY: number): void;

  getMinorAxis(): TimeAxis {
    return this.axes.minor;
  }

  getDataLayoutManager(): GanttDataLayoutManager {
    return this.layout;
  }

  override applyStyleValues(): void {
    const border = this.getBorderWidth();
    const { bottom, left, right } = this.getMargins();
    this.setStartXOffset(left + border);
    this.setStartYOffset(border);
    this._canvasLength = Math.max(0, this.Width - left - right - 2 * border);
    this._canvasSize = Math.max(0, this.Height - bottom - 2 * border);
  }

  override createViewportChangeEvent() {
    const { major, minor } = this.axes;
    return EventFactory.newGanttViewportChangeEvent(...this.getViewTexts(), major?.getScale(), minor.getScale() ?? '');
  }

  /** Returns the position of a time on the content, from the left. */
  getX(time: number): number {
    const length = this.getContentLength();
    const position = TimeAxisUtils.getDatePosition(this._start, this._end, time, length);
    return this.isRTL() ? length - position : position;
  }

  /** Returns the time at a position on the content. */
  getTime(x: number): number {
    const length = this.getContentLength();
    return TimeAxisUtils.getPositionDate(this._start, this._end, this.isRTL() ? length - x : x, length);
  }

  /** Converts stage coordinates to those of the rows. */
  getRowsPoint({ x, y }: Point): Point {
    return new Point(
      x - this.getStartXOffset() - this.getAbsoluteStartPos(),
      y - this.getStartYOffset() - this.#translateY,
    );
  }

  getStagePoint({ x, y }: Point): Point {
    return new Point(
      x + this.getStartXOffset() + this.getAbsoluteStartPos(),
      y + this.getStartYOffset() + this.#translateY,
    );
  }

  findRowAt(y: number): RowLayoutObject | undefined {
    const { minRowInd, maxRowInd } = this.layout.findRowIndRange(y, y + 1);
    return minRowInd <= maxRowInd ? this.layout.getRowObjs()[minRowInd] : undefined;
  }

  /** Whether the user can navigate to the task. Tasks outside the time range of the chart are never shown. */
  isReachable({ barStartTime, barEndTime }: TaskLayoutObject): boolean {
    return barStartTime <= this._end && barEndTime >= this._start;
  }

  getReachableTaskObjs({ taskObjs }: RowLayoutObject): readonly TaskLayoutObject[] {
    return taskObjs.filter((taskObj) => this.isReachable(taskObj));
  }

  /** Returns the first visible task. If there is none, returns the first task in the visible rows or below them. */
  findFirstTaskObj(): TaskLayoutObject | undefined {
    const { minRowInd, maxRowInd, viewStartTime, viewEndTime } = this.getViewPort();
    const rows = this.layout.getRowObjs();
    const isInView = ({ barStartTime, barEndTime }: TaskLayoutObject) =>
      barStartTime < viewEndTime && barEndTime >= viewStartTime;
    for (const { taskObjs } of rows.slice(minRowInd, maxRowInd + 1)) {
      const taskObj = taskObjs.find(isInView);
      if (taskObj) return taskObj;
    }
    const row = rows.find((each) => each.index >= minRowInd && this.getReachableTaskObjs(each).length > 0);
    return row && this.getReachableTaskObjs(row)[0];
  }

  /** Top of the area for the rows, from the top of the canvas. */
  getDatabodyStart(): number {
    return this.axes.isAtTop() ? this.axes.getHeight() : 0;
  }

  /** Height of the area for the rows. */
  getDatabodyHeight(): number {
    return Math.max(0, this._canvasSize - this.axes.getHeight());
  }

  getRowsTranslateY(): number {
    return this.#translateY;
  }

  getViewPort(): GanttViewport {
    const top = this.getDatabodyStart() - this.#translateY;
    const rows = this.layout.findRowIndRange(top, top + this.getDatabodyHeight());
    return { ...rows, viewStartTime: this._viewStartTime ?? this._start, viewEndTime: this._viewEndTime ?? this._end };
  }

  /** Visible area, in the coordinates of the rows. */
  getViewportDimensions(): Rectangle {
    const top = this.getDatabodyStart() - this.#translateY;
    return new Rectangle(-this.getAbsoluteStartPos(), top, this._canvasLength, this.getDatabodyHeight());
  }

  /** The wheel pans. With the Ctrl key, or on touch devices, it zooms. */
  protected override zoomByWheel(event: ToolkitMouseEvent, step: WheelStep): void {
    if (isZooming(event)) {
      super.zoomByWheel(event, step);
      return;
    }
    this.panBy(...getPanOfWheel(event, step));
    if (step.wheelDeltaX) this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** Some themes only pan in the main direction of the movement, unless `canPanDiagonally` is true. */
  override panBy(
    deltaX: number,
    deltaY: number,
    canPanDiagonally = this.getCtx().getThemeBehavior() !== 'mirel',
  ): void {
    if (!this.isDrawn()) return;
    const pansTime = deltaX !== 0 && (canPanDiagonally || Math.abs(deltaX) > Math.abs(deltaY));
    const pansRows = deltaY !== 0 && (canPanDiagonally || Math.abs(deltaY) > Math.abs(deltaX));
    if (pansTime) super.panBy(deltaX, 0);
    const hasScrolled = pansRows && this.scrollTo(this.#translateY - deltaY);
    if (pansTime || hasScrolled) this.showView('translate');
    if (hasScrolled) this.reportScrollPosition();
  }

  /**
   * Scrolls no farther than necessary to show the box, which is in the coordinates of the rows. If a task doesn't fit,
   * its end is shown.
   */
  scrollIntoView({ x, y, w, h }: Rectangle, margin = 0): void {
    const view = this.getViewportDimensions();
    const stepX = getStepIntoView([x - margin, x + w + margin], [view.x, view.x + view.w], this.isRTL());
    const stepY = getStepIntoView([y - margin, y + h + margin], [view.y, view.y + view.h], true);
    this.panBy(stepX, stepY, true);
  }

  /** Pans while something is dragged near an edge. The point is in the coordinates of the rows. */
  autoPanOnEdgeDrag({ x, y }: Point, isVerticalAllowed = true): void {
    const view = this.getViewportDimensions();
    const getStep = (at: number, start: number, size: number) => {
      const [before, after] = [Math.max(0, at - start), Math.max(0, start + size - at)];
      if (before < AUTO_PAN_EDGE_THRESHOLD) return before - AUTO_PAN_EDGE_THRESHOLD;
      return after < AUTO_PAN_EDGE_THRESHOLD ? AUTO_PAN_EDGE_THRESHOLD - after : 0;
    };
    this.panBy(getStep(x, view.x, view.w), isVerticalAllowed ? getStep(y, view.y, view.h) : 0, true);
  }

  /** Applies a new value of the option `scrollPosition`. */
  override scroll(position: ScrollPosition): void {
    if (!this.isDrawn()) return;
    if (this.scrollToPosition(position)) this.showView('translate');
    this.reportScrollPosition();
  }

  /** Restores the previous view after a canceled drag. */
  restoreView(viewStart: number | undefined, translateY: number): void {
    const { viewStart: start, viewEnd: end, contentLength } = this.getViewport();
    if (viewStart !== undefined) this.setViewport({ viewStart, viewEnd: viewStart + end - start, contentLength });
    this.applyTimeZoomCanvasPosition();
    const hasScrolled = this.scrollTo(translateY);
    this.showView('translate');
    if (hasScrolled) this.reportScrollPosition();
  }

  override processScrollbarEvent(...[event, scrollbar]: Parameters<TimeComponent['processScrollbarEvent']>): void {
    super.processScrollbarEvent(event, scrollbar);
    const hasScrolled = scrollbar === this.getContentDirScrollbar() && this.scrollTo(event.newMax);
    this.showView('translate');
    if (hasScrolled) this.reportScrollPosition();
  }

  protected override canHandleWheel(event: ToolkitMouseEvent, step: WheelStep): boolean {
    return isZooming(event) ? super.canHandleWheel(event, step) : this.canPanBy(...getPanOfWheel(event, step));
  }

  protected override canPanAcross(delta: number): boolean {
    return this.isDrawn() && this.#limitTranslateY(this.#translateY - delta) !== this.#translateY;
  }

  protected getBorderWidth(): number {
    return this.getCtx().getThemeBehavior() === 'mirel' ? 0 : CHART_STROKE_WIDTH;
  }

  /** Scrolls within the limits of the rows. Returns whether anything has moved. */
  protected scrollTo(translateY: number): boolean {
    const before = this.#translateY;
    this.#translateY = this.#limitTranslateY(translateY);
    this.moveRowsTo(this.#translateY);
    return this.#translateY !== before;
  }

  #limitTranslateY(translateY: number): number {
    const start = this.getDatabodyStart();
    const minTranslateY = Math.min(start, start + this.getDatabodyHeight() - this.layout.getContentHeight());
    return Math.max(minTranslateY, Math.min(start, translateY));
  }

  /** Scrolls to the position that the application requests. Returns whether anything has moved. */
  protected scrollToPosition(position: ScrollPosition): boolean {
    const { y, rowIndex, offsetY = 0 } = position;
    const row = rowIndex === undefined ? undefined : this.layout.getRowObjs()[rowIndex];
    // The application may return only a part of the last reported position. If the same position were reported again, a
    // chart and a table that follow each other would never stop scrolling.
    const isReported = (y ?? rowIndex) !== undefined && isPartOf(position, this.#reportedPosition);
    if (!isReported) this.#reportedPosition = position;
    return this.scrollTo(this.getDatabodyStart() - (y ?? (row ? row.y + offsetY : 0)));
  }

  /** Reports the scroll position, unless the application already knows it. */
  protected reportScrollPosition(): void {
    const y = this.getDatabodyStart() - this.#translateY;
    const { minRowInd: rowIndex } = this.getViewPort();
    const offsetY = y - (this.layout.getRowObjs()[rowIndex]?.y ?? 0);
    const reported = this.#reportedPosition;
    if ((reported.y ?? 0) === y && (reported.rowIndex ?? 0) === rowIndex && (reported.offsetY ?? 0) === offsetY) return;
    this.#reportedPosition = { y, rowIndex, offsetY };
    this.dispatchEvent(EventFactory.newGanttScrollPositionChangeEvent(y, rowIndex, offsetY));
  }
}
