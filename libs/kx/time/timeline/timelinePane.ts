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

/** After a pan across the time. */
const getScrollAfter = (series: TimelineSeries, pixels: number) =>
  series.getScroll() + (series.getBand().isBefore ? -pixels : pixels);

/** Knows where series and times lie, and which part of them is on show. */
export abstract class TimelinePane extends TimeChart<TimelineOptions, TimelineProperties> {
  protected override readonly axes: TimelineAxes;
  protected series: readonly TimelineSeries[] = [];
  protected hasOverview = false;
  protected isDiscrete = false;
  #referenceDates: readonly number[] = [];
  #pages: Pages | undefined;
  /** For the names of the series, above them or, for one below a horizontal axis, under it. */
  protected labelRoom = 0;
  /** Moves across the time as well while the user drags. */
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

  /** Whether the user turns pages, and doesn't zoom. */
  isDiscreteNavigationMode(): boolean {
    return this.isDiscrete;
  }

  override isZoomingEnabled(): boolean {
    return !this.isDiscrete;
  }

  /** What the overview takes across the time. */
  getOverviewSize(): number {
    if (!this.hasOverview) return 0;
    const { style, svgStyle = style } = this.Options.overview ?? {};
    const own = new CSSStyle(svgStyle);
    return CSSStyle.toNumber(this._isVertical ? own.getWidth() : own.getHeight()) || OVERVIEW_SIZE;
  }

  /** The overview takes the place of a scrollbar along the time. */
  override isTimeDirScrollbarOn(): boolean {
    return !this.hasOverview && super.isTimeDirScrollbarOn();
  }

  override applyStyleValues(): void {
    const room = (isOn: boolean) => (isOn ? this.getScrollbarRoom() : 0);
    const [along, across] = [room(this.isContentDirScrollbarOn()), room(this.isTimeDirScrollbarOn())];
    const pages = this.isDiscrete ? NAV_BUTTON_WIDTH : 0;
    const [length, size] = this._isVertical ? [this.Height, this.Width] : [this.Width, this.Height];
    const overview = this.getOverviewSize();
    const names = this._isVertical ? this.labelRoom : 0;
    this._canvasLength = Math.max(0, length - along - names - 2 * (BORDER_WIDTH + pages));
    this._canvasSize = Math.max(0, size - across - overview - 2 * BORDER_WIDTH);
    const isMirrored = this.isRTL();
    // What stands beside the series stands at the end of the line.
    const left = isMirrored ? (this._isVertical ? across + overview : along) : 0;
    this.setBackgroundXOffset(left);
    this.setStartXOffset(left + BORDER_WIDTH + pages);
    this.setStartYOffset(BORDER_WIDTH + names);
  }

  getScrollbarRoom(): number {
    return 3 * this.getScrollbarPadding() + (CSSStyle.toNumber(this.getTimeDirScrollbarStyle().getHeight()) ?? 0);
  }

  /** Where a time lies, from the start of the content in the direction of the time. */
  getOffsetOf(time: number): number {
    return TimeAxisUtils.getDatePosition(this._start, this._end, time, this.getContentLength());
  }

  /** Where a time lies on the content, from the left or the top. */
  getDatePos(time: number): number {
    return this.isMirrored() ? this.getContentLength() - this.getOffsetOf(time) : this.getOffsetOf(time);
  }

  /** The time that lies at a point of the stage. */
  getPosDate(point: Point): number {
    return this.getTimeAt(this.getOffset(point));
  }

  override createViewportChangeEvent() {
    return EventFactory.newTimelineViewportChangeEvent(...this.getViewTexts(), this.axes.minor.getScale() ?? '');
  }

  /** Begins with the page that is on show. */
  protected preparePages(): void {
    const { viewStart: start, viewEnd: end } = this.getViewport();
    const axis = this.axes.minor;
    const getNeighbours = (time: number) => {
      const before = axis.adjustDate(time).getTime();
      return [before, axis.getNextDate(before).getTime()] as const;
    };
    this.#pages = this.isDiscrete ? new Pages(this.getRange(), { start, end }, getNeighbours) : undefined;
  }

  startPanAllowed(): boolean {
    return this.#pages?.canGoBack() ?? false;
  }

  endPanAllowed(): boolean {
    return this.#pages?.canGoOn() ?? false;
  }

  turnPage(direction: 'next' | 'previous'): void {
    if (direction === 'next') this.#pages?.goOn();
    else this.#pages?.goBack();
    this.#showPage();
  }

  /** Turns to the page that holds the item. */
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

  /** What can be seen of a series, on the component. */
  abstract getSeriesBox(index: number): Rectangle;

  /** Pages are only turned as a whole. */
  override panBy(deltaX: number, deltaY: number, series = this.#dragPanSeries ?? this.getFocusedSeries()): void {
    if (!this.isDrawn()) return;
    const [along, across] = this._isVertical ? [deltaY, deltaX] : [deltaX, deltaY];
    const isPanned = along !== 0 && !this.isDiscrete;
    if (isPanned) this.panZoomCanvasBy(along);
    const isScrolled = across !== 0 && series?.scrollTo(getScrollAfter(series, across));
    if (isPanned || isScrolled) this.showView('translate');
  }

  /** That of the item with the keyboard. */
  protected abstract getFocusedSeries(): TimelineSeries | undefined;

  override processScrollbarEvent(...[event, scrollbar]: Parameters<TimeComponent['processScrollbarEvent']>): void {
    super.processScrollbarEvent(event, scrollbar);
    for (const [index, series] of this.series.entries()) {
      if (scrollbar && scrollbar === this.getContentDirScrollbar(index)) series.scrollTo(event.newMin);
    }
    this.showView('translate');
  }

  /** Shows the times that the user has chosen in the overview. */
  showTimes(viewStart: number, viewEnd: number): void {
    const before = this.getContentLength();
    const length = ((this._end - this._start) * this._canvasLength) / (viewEnd - viewStart);
    const hasNewScale = Math.abs(length - before) > 0.5;
    this.setViewport({ viewStart, viewEnd, contentLength: hasNewScale ? length : before });
    this.applyTimeZoomCanvasPosition();
    if (hasNewScale) {
      this.limitContentLength(length);
      this.axes.followContentLength(length, length > before);
    }
    this.showView(hasNewScale ? 'scale' : 'translate');
  }

  /** Shows the beginning of the item in the middle. */
  updateScrollForItemSelection(item: TimelineItem): void {
    if (this.isDiscrete) {
      this.discreteScrollIntoViewport(item);
      return;
    }
    const { viewStart, viewEnd } = this.getViewport();
    const middle = this.getOffsetOf(item.getShownTimes().start) - this.getOffsetOf((viewStart + viewEnd) / 2);
    this.#panAlong(middle);
    this.showView('translate');
    // It can still be out of view across the time.
    this.scrollItemIntoView(item);
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** Moves by no more than it takes to see the item. */
  scrollItemIntoView(item: TimelineItem, isTold = false): void {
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
    const beyond = near + depth + RING_MARGIN - series.getBand().size;
    if (near - RING_MARGIN < scroll) series.scrollTo(near - RING_MARGIN);
    else if (beyond > scroll) series.scrollTo(beyond);
    if (before !== this._viewStartTime || scroll !== series.getScroll() || !item.isDrawn()) this.showView('translate');
    if (isTold && before !== this._viewStartTime) this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** For an item that the user has reached by keys. */
  updateScrollForItemNavigation(item: TimelineItem): void {
    this.scrollItemIntoView(item);
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** Back to what was on show, after a drag that was called off. */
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

  /** For a finger on one of the series. */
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

  /** Where the user turns pages, the neighbouring ones can be seen at both ends. */
  protected override getCanvasBounds(): Rectangle {
    const { x, y, w, h } = super.getCanvasBounds();
    return this.isDiscrete
      ? new Rectangle(x - NAV_BUTTON_WIDTH, y, w + 2 * NAV_BUTTON_WIDTH, h)
      : new Rectangle(x, y, w, h);
  }

  /** Towards later times for positive pixels. */
  #panAlong(pixels: number): void {
    if (!this.isDiscrete) this.panZoomCanvasBy(this.isMirrored() ? -pixels : pixels);
  }

  #showPage(): void {
    const { viewStart, viewEnd, contentLength } = this.getViewport();
    const start = this.#pages?.getStart() ?? viewStart;
    if (start === viewStart) return;
    this.setViewport({ viewStart: start, viewEnd: start + viewEnd - viewStart, contentLength });
    this.applyTimeZoomCanvasPosition();
    // Texts stand where they can be seen on this page.
    this.showView('scale');
    this.dispatchEvent(this.createViewportChangeEvent());
  }
}
