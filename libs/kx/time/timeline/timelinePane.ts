import type { EventCallback } from '../../plx/component/contract.ts';
import { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { TimeAxisUtils } from '../axis/timeAxisUtils.ts';
import { TimeChart } from '../component/timeChart.ts';
import type { TimeComponent } from '../component/timeComponent.ts';
import { TimelineAxes } from './frame/timelineAxes.ts';
import type { TimelineItem } from './items/timelineItem.ts';
import { Pages } from './layout/pages.ts';
import type { ShownRange, TimelineSeries } from './series/timelineSeries.ts';
import type { TimelineOptions } from './timelineOptions.ts';
import type { TimelineProperties } from './timelineParser.ts';
import { BORDER_WIDTH, NAV_BUTTON_WIDTH, OVERVIEW_SIZE, RING_MARGIN } from './timelineStyles.ts';

/** Returns the scroll position after a pan across the time axis. */
const getScrollAfter = (series: TimelineSeries, pixels: number) =>
  series.getScroll() + (series.getBand().isBefore ? -pixels : pixels);

/** Tracks the positions of series and times, and which part of them is visible. */
export abstract class TimelinePane extends TimeChart<TimelineOptions, TimelineProperties> {
  protected override readonly axes: TimelineAxes;
  protected series: readonly TimelineSeries[] = [];
  protected hasOverview = false;
  protected isDiscrete = false;
  #referenceDates: readonly number[] = [];
  #pages: Pages | undefined;
  /**
   * Room for the names of the series. The names are above the series, or below the second one of a horizontal timeline.
   */
  protected labelRoom = 0;
  /** Series that also scrolls across the time axis during the current drag. */
  #dragPanSeries: TimelineSeries | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.axes = new TimelineAxes(context);
  }

  getSeries(): readonly TimelineSeries[] {
    return this.series;
  }

  getReferenceDates(): readonly number[] {
    return this.#referenceDates;
  }

  /** Whether the user turns pages instead of panning and zooming. */
  isDiscreteNavigationMode(): boolean {
    return this.isDiscrete;
  }

  override isZoomingEnabled(): boolean {
    return !this.isDiscrete;
  }

  /** Size of the overview across the time axis. */
  getOverviewSize(): number {
    if (!this.hasOverview) return 0;
    const { style, svgStyle = style } = this.Options.overview ?? {};
    const ownStyle = new CSSStyle(svgStyle);
    return CSSStyle.toNumber(this._isVertical ? ownStyle.getWidth() : ownStyle.getHeight()) || OVERVIEW_SIZE;
  }

  /** The overview replaces the scrollbar along the time axis. */
  override isTimeDirScrollbarOn(): boolean {
    return !this.hasOverview && super.isTimeDirScrollbarOn();
  }

  override applyStyleValues(): void {
    const getRoom = (isOn: boolean) => (isOn ? this.getScrollbarRoom() : 0);
    const [along, across] = [getRoom(this.isContentDirScrollbarOn()), getRoom(this.isTimeDirScrollbarOn())];
    const buttonWidth = this.isDiscrete ? NAV_BUTTON_WIDTH : 0;
    const [length, size] = this._isVertical ? [this.Height, this.Width] : [this.Width, this.Height];
    const overviewSize = this.getOverviewSize();
    const labelHeight = this._isVertical ? this.labelRoom : 0;
    this._canvasLength = Math.max(0, length - along - labelHeight - 2 * (BORDER_WIDTH + buttonWidth));
    this._canvasSize = Math.max(0, size - across - overviewSize - 2 * BORDER_WIDTH);
    const isMirrored = this.isRTL();
    // Scrollbars and the overview are on the right (on the left in right-to-left pages).
    const left = isMirrored ? (this._isVertical ? across + overviewSize : along) : 0;
    this.setBackgroundXOffset(left);
    this.setStartXOffset(left + BORDER_WIDTH + buttonWidth);
    this.setStartYOffset(BORDER_WIDTH + labelHeight);
  }

  getScrollbarRoom(): number {
    return 3 * this.getScrollbarPadding() + (CSSStyle.toNumber(this.getTimeDirScrollbarStyle().getHeight()) ?? 0);
  }

  /** Returns the position of a time, from the start of the content in the direction of the time. */
  getOffsetOf(time: number): number {
    return TimeAxisUtils.getDatePosition(this._start, this._end, time, this.getContentLength());
  }

  /** Returns the position of a time on the content, from the left or top. */
  getDatePos(time: number): number {
    return this.isMirrored() ? this.getContentLength() - this.getOffsetOf(time) : this.getOffsetOf(time);
  }

  /** Returns the time at a point in stage coordinates. */
  getPosDate(point: Point): number {
    return this.getTimeAt(this.getOffset(point));
  }

  override createViewportChangeEvent() {
    return EventFactory.newTimelineViewportChangeEvent(...this.getViewTexts(), this.axes.minor.getScale() ?? '');
  }

  /** Divides the range into pages, starting from the visible one. */
  protected preparePages(): void {
    const { viewStart: start, viewEnd: end } = this.getViewport();
    const axis = this.axes.minor;
    const getInterval = (time: number) => {
      const before = axis.adjustDate(time).getTime();
      return [before, axis.getNextDate(before).getTime()] as const;
    };
    this.#pages = this.isDiscrete ? new Pages(this.getRange(), { start, end }, getInterval) : undefined;
  }

  startPanAllowed(): boolean {
    return this.#pages?.canGoBack() ?? false;
  }

  endPanAllowed(): boolean {
    return this.#pages?.canGoToNext() ?? false;
  }

  turnPage(direction: 'next' | 'previous'): void {
    if (direction === 'next') this.#pages?.goToNext();
    else this.#pages?.goBack();
    this.#showPage();
  }

  /** Turns to the page on which the item starts. */
  discreteScrollIntoViewport(item: TimelineItem): void {
    this.#pages?.goTo(item.getShownTimes().start);
    this.#showPage();
  }

  override beginDragPan(x: number, y: number): void {
    super.beginDragPan(x, y);
    const point = this.stageToLocal(new Point(x, y));
    this.#dragPanSeries = this.findSeriesAt(point);
  }

  override endDragPan(): void {
    super.endDragPan();
    this.#dragPanSeries = undefined;
  }

  findSeriesAt({ x, y }: { readonly x: number; readonly y: number }): TimelineSeries | undefined {
    return this.series.find((_, index) => this.getSeriesBox(index).containsPoint(x, y));
  }

  /** Visible area of a series, in the coordinates of the component. */
  abstract getSeriesBox(index: number): Rectangle;

  /** A timeline with pages doesn't pan along the time axis. */
  override panBy(deltaX: number, deltaY: number, series = this.#dragPanSeries ?? this.getFocusedSeries()): void {
    if (!this.isDrawn()) return;
    const [along, across] = this._isVertical ? [deltaY, deltaX] : [deltaX, deltaY];
    const isPanned = along !== 0 && !this.isDiscrete;
    if (isPanned) this.panZoomCanvasBy(along);
    const isScrolled = across !== 0 && series?.scrollTo(getScrollAfter(series, across));
    if (isPanned || isScrolled) this.showView('translate');
  }

  /** Series of the focused item. */
  protected abstract getFocusedSeries(): TimelineSeries | undefined;

  override processScrollbarEvent(...[event, scrollbar]: Parameters<TimeComponent['processScrollbarEvent']>): void {
    super.processScrollbarEvent(event, scrollbar);
    for (const [index, series] of this.series.entries()) {
      if (scrollbar && scrollbar === this.getContentDirScrollbar(index)) series.scrollTo(event.newMin);
    }
    this.showView('translate');
  }

  /** Shows the times that the user has selected in the overview. */
  showTimes(viewStart: number, viewEnd: number): void {
    const before = this.getContentLength();
    const length = ((this._end - this._start) * this._canvasLength) / (viewEnd - viewStart);
    const hasNewScale = Math.abs(length - before) > 0.5;
    this.setViewport({ viewStart, viewEnd, contentLength: hasNewScale ? length : before });
    this.applyTimeZoomCanvasPosition();
    if (hasNewScale) {
      this.limitContentLength(length);
      this.axes.fitScaleToLength(length, length > before);
    }
    this.showView(hasNewScale ? 'scale' : 'translate');
  }

  /** Scrolls the start of the item to the middle. */
  updateScrollForItemSelection(item: TimelineItem): void {
    if (this.isDiscrete) {
      this.discreteScrollIntoViewport(item);
      return;
    }
    const { viewStart, viewEnd } = this.getViewport();
    const distanceToMiddle = this.getOffsetOf(item.getShownTimes().start) - this.getOffsetOf((viewStart + viewEnd) / 2);
    this.#panAlong(distanceToMiddle);
    this.showView('translate');
    // The item may still be out of view across the time axis.
    this.scrollItemIntoView(item);
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** Scrolls no farther than necessary to show the item. */
  scrollItemIntoView(item: TimelineItem, shouldReport = false): void {
    const before = this._viewStartTime;
    if (this.isDiscrete) {
      const { start } = item.getShownTimes();
      const { viewStart, viewEnd } = this.getViewport();
      if (start < viewStart || start >= viewEnd) this.discreteScrollIntoViewport(item);
    }
    const { along, length, near, depth } = item.getBox();
    const view = this.getViewRange();
    const [from, to] = [along - RING_MARGIN, along + length + RING_MARGIN];
    if (from < view.from) this.#panAlong(from - view.from);
    else if (to > view.to) this.#panAlong(Math.min(to - view.to, from - view.from));
    const { series } = item;
    const scroll = series.getScroll();
    const scrollForFarEdge = near + depth + RING_MARGIN - series.getBand().size;
    if (near - RING_MARGIN < scroll) series.scrollTo(near - RING_MARGIN);
    else if (scrollForFarEdge > scroll) series.scrollTo(scrollForFarEdge);
    if (before !== this._viewStartTime || scroll !== series.getScroll() || !item.isDrawn()) this.showView('translate');
    if (shouldReport && before !== this._viewStartTime) this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** For an item that the user has reached by keyboard. */
  updateScrollForItemNavigation(item: TimelineItem): void {
    this.scrollItemIntoView(item);
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** Restores the previous view after a canceled drag. */
  restoreView(viewStart: number | undefined): void {
    const { viewStart: start, viewEnd: end, contentLength } = this.getViewport();
    if (viewStart === undefined || viewStart === start) return;
    this.setViewport({ viewStart, viewEnd: viewStart + end - start, contentLength });
    this.#pages?.goTo(viewStart);
    this.applyTimeZoomCanvasPosition();
    this.showView('translate');
  }

  /** In pixels from the start of the content. */
  getViewRange(): ShownRange {
    const { viewStart } = this.getViewport();
    const from = this.getOffsetOf(viewStart);
    return { from, to: from + this._canvasLength };
  }

  protected override canPanAlong(delta: number): boolean {
    return !this.isDiscrete && super.canPanAlong(delta);
  }

  /** Only true during a drag that started on a series. */
  protected override canPanAcross(delta: number): boolean {
    const series = this.#dragPanSeries;
    return !!series && series.limitScroll(getScrollAfter(series, delta)) !== series.getScroll();
  }

  protected override _applyParsedProperties(properties: TimelineProperties): void {
    super._applyParsedProperties(properties);
    this._isVertical = properties.isVertical;
    this.hasOverview = properties.hasOverview;
    this.isDiscrete = properties.isDiscrete;
    this.#referenceDates = properties.referenceObjects;
  }

  /** Includes the visible parts of the neighboring pages. */
  protected override getCanvasBounds(): Rectangle {
    const { x, y, w, h } = super.getCanvasBounds();
    return this.isDiscrete
      ? new Rectangle(x - NAV_BUTTON_WIDTH, y, w + 2 * NAV_BUTTON_WIDTH, h)
      : new Rectangle(x, y, w, h);
  }

  /** Positive pixels lead to later times. */
  #panAlong(pixels: number): void {
    if (!this.isDiscrete) this.panZoomCanvasBy(this.isMirrored() ? -pixels : pixels);
  }

  #showPage(): void {
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    const start = this.#pages?.getStart() ?? viewStart;
    if (start === viewStart) return;
    this.setViewport({ viewStart: start, viewEnd: start + viewEnd - viewStart, contentLength });
    this.applyTimeZoomCanvasPosition();
    // Texts move to where they are visible on this page.
    this.showView('scale');
    this.dispatchEvent(this.createViewportChangeEvent());
  }
}
