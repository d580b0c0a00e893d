/*
 * Puts together a timeline from its series, axes, labels, scrollbars, overview and page arrows,
 * and keeps them consistent while data, size and view change. Rendering first measures and matches
 * the series with the new records, then draws the parts, and finally restores the focus and starts
 * an animation. When just the view changes, showView() updates the parts that depend on it. If the
 * options can't be shown, a message replaces the chart and the series are discarded. Events from
 * the overview come back through HandleEvent() and act on the same items as direct input.
 */
import './timeline.css';
import { getActionableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { ComponentEvent, EventCallback, Id } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import { type AnimationMode, TimeAnimationManager } from '../component/timeAnimationManager.ts';
import type { ViewportChangeKind } from '../component/timeChart.ts';
import {
  DEFAULT_ZOOM_CONTROL_DIAMETER as DIAMETER,
  DEFAULT_ZOOM_CONTROL_PADDING as PADDING,
  stackZoomControls,
} from '../component/zoomControls.ts';
import type { DragChange } from '../interaction/dnd.ts';
import type { PageDirection, TimelineNavButton } from './frame/navButton.ts';
import { NavigationArrows } from './frame/navigationArrows.ts';
import { renderSeriesGrid } from './frame/seriesGrid.ts';
import { SeriesLabels } from './frame/seriesLabels.ts';
import { TimelineScrollbars } from './frame/timelineScrollbars.ts';
import { TimelineEventManager } from './interaction/timelineEventManager.ts';
import { TimelineKeyboardHandler } from './interaction/timelineKeyboardHandler.ts';
import { ItemLooks } from './items/itemLooks.ts';
import { TimelineItem } from './items/timelineItem.ts';
import { OverviewStrip } from './overview/overviewStrip.ts';
import { TimelineSeries } from './series/timelineSeries.ts';
import { TimelineAutomation } from './timelineAutomation.ts';
import { TimelineDefaults } from './timelineDefaults.ts';
import type { TimelineOptions } from './timelineOptions.ts';
import { TimelinePane } from './timelinePane.ts';
import { hasValidSeriesItems, parseTimelineOptions, type TimelineProperties } from './timelineParser.ts';
import { BORDER_WIDTH, NAV_BUTTON_WIDTH, RING_MARGIN } from './timelineStyles.ts';

/**
 * Further series in the options are ignored: validation, matching and the division of the room are
 * all limited to this number.
 */
const MAX_SERIES = 2;

/** Dated items in one or two series next to a time axis. */
export class Timeline extends TimelinePane {
  protected override readonly Defaults: TimelineDefaults;
  protected override EventManager: TimelineEventManager;
  protected override readonly liveRegionId = '_plxTimelineAriaLiveRegion';
  readonly #navigation: TimelineKeyboardHandler;
  /** Receives pointer events where nothing else is drawn. */
  readonly #background: Rect;
  readonly #labels: SeriesLabels;
  readonly #scrollbars: TimelineScrollbars;
  readonly #overview: OverviewStrip;
  readonly #arrows: NavigationArrows;
  /**
   * Replaced twice in each rendering with new options: by one that collects the changes, and
   * afterwards by an idle one.
   */
  #animations: TimeAnimationManager;
  /**
   * Built on first use and dropped by #measure(), so it doesn't outlive the options it was made
   * from.
   */
  #looks: ItemLooks | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new TimelineDefaults(context);
    this.EventManager = new TimelineEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.#navigation = new TimelineKeyboardHandler(this.EventManager, this);
    this.EventManager.setKeyboardHandler(this.#navigation);
    this.#animations = new TimeAnimationManager(context);
    this.#background = new Rect(context, 0, 0, 0, 0, 'bg');
    this.#background.setClassName('kx-timeline-container').setPixelHinting(true);
    this._canvas = new Container(context);
    this.#labels = new SeriesLabels(this);
    this.#scrollbars = new TimelineScrollbars(this);
    this.#overview = new OverviewStrip(this);
    this.#arrows = new NavigationArrows(this);
    // Later children are painted over earlier ones. The background has to come first, or it would
    // cover the canvas and catch its pointer events.
    for (const part of [this.#background, this._canvas]) this.addChild(part);
    for (const { node } of [this.#arrows, this.#labels, this.#scrollbars, this.#overview]) this.addChild(node);
  }

  /**
   * Without options, the timeline keeps its data, selection and pages and adapts to the size. With
   * options, it also takes over the new records, selection and focus.
   */
  override render(options?: TimelineOptions, width = this.Width, height = this.Height): void {
    this.StopAnimation(true);
    // The focus is read before anything is redrawn, because moving or replacing elements can take
    // it away.
    const isFocused = this.getCtx().getContainer().matches(':focus-within');
    const control = document.activeElement;
    const isFocusMarked = this.EventManager.getFocus()?.isShowingKeyboardFocusEffect?.() ?? false;
    super.render(options, width, height);
    // At this point isChartShown still describes the previous rendering, since #measure() updates
    // it later. That tells a first display from a change of data.
    if (options) this.#animations = this.#createAnimations(this.isChartShown);
    this.#measure(options !== undefined);
    this.#draw(options !== undefined);
    if (options) this.EventManager.updateForNewData();
    // The focused item may be drawn by another node now.
    if (isFocused && this.isChartShown) this.EventManager.showFocus(isFocusMarked);
    // Browsers remove the focus from a control that is moved on the page.
    const hasLostFocus = isFocused && control !== document.activeElement;
    if (hasLostFocus && (control instanceof HTMLElement || control instanceof SVGElement)) control.focus();
    const animation = this.#animations.getAnimation();
    // The collected animation has been taken out by now. A fresh manager keeps later updates, such
    // as panning, from adding to it.
    this.#animations = new TimeAnimationManager(this.getCtx());
    // Input is paused while items are on their way, and the callback at the end resumes it.
    // Without an animation, there's no pause.
    if (animation) this.EventManager.setPaused(true);
    this.FinishRender(animation, () => this.EventManager.setPaused(false));
  }

  override getEventManager(): TimelineEventManager {
    return this.EventManager;
  }

  override getAutomation(): TimelineAutomation {
    return new TimelineAutomation(this);
  }

  getNavigation(): TimelineKeyboardHandler {
    return this.#navigation;
  }

  getAnimationManager(): TimeAnimationManager {
    return this.#animations;
  }

  /** Strip below the series, or next to them, that shows the whole range. */
  getOverview(): OverviewStrip {
    return this.#overview;
  }

  getItemLooks(): ItemLooks {
    this.#looks ??= new ItemLooks(this.getCtx(), this.Options);
    return this.#looks;
  }

  isFeelerEnabled(): boolean {
    return this.Options.itemDefaults?.feelers !== 'off';
  }

  /** Whether bubbles are scattered instead of stacked. */
  isRandomLayout(): boolean {
    return this.Options._ip === 'random';
  }

  /**
   * A change has to be enabled explicitly. Missing options count as disabled.
   */
  override isAbleTo(change: DragChange): boolean {
    return this.Options.dnd?.[change]?.items === 'enabled';
  }

  isDnDMoveEnabled(): boolean {
    return this.isAbleTo('move');
  }

  isDnDResizeEnabled(): boolean {
    return this.isAbleTo('resize');
  }

  /** Undefined if the timeline has no pages. */
  getNavButton(direction: PageDirection): TimelineNavButton | undefined {
    return this.#arrows.getButton(direction);
  }

  /** Returns the first item that starts after the start of the view, or the last item if there's none. */
  getFirstItemInView(): TimelineItem | undefined {
    const { viewStart } = this.getViewport();
    // Takes the first series that has items, so the second one matters only if the first is empty.
    const items = this.series.map((series) => series.getOrderedItems()).find(({ length }) => length > 0) ?? [];
    return items.find((item) => item.getTimes().start >= viewStart) ?? items.at(-1);
  }

  getItems(): readonly TimelineItem[] {
    return this.series.flatMap((series) => series.getItems());
  }

  getSelectedItems(): readonly TimelineItem[] {
    // The selection may hold other objects than items, and there may be no selection handler. The
    // result is then shorter or empty, but not undefined.
    return (this.getSelectionHandler()?.getSelection() ?? []).filter((peer) => peer instanceof TimelineItem);
  }

  /** Scrolls the item into view. */
  showItem(item: TimelineItem): TimelineItem {
    this.scrollItemIntoView(item);
    return item;
  }

  /** The overview reports which times the user selects, and which items they point at or click. */
  override HandleEvent(event: ComponentEvent, source?: Displayable): void {
    if (event.type === 'overview') this.#overview.handleWindowEvent(event);
    else if (event.type === 'timeline') this.#handleMarkerEvent(event);
    else super.HandleEvent(event, source);
  }

  /** Whether the application has drawn buttons or links in the element. */
  hasControls(element: Element): boolean {
    // The renderer is checked first, which saves searching the element when the application draws
    // no content of its own.
    return !!this.Options.itemBubbleContentRenderer && getActionableElementsInNode(element).length > 0;
  }

  override hasValidOptions(): boolean {
    const { series } = this.Options;
    // A time of 0 counts as missing.
    if (!this._start || !this._end || !series?.length) return false;
    return super.hasValidOptions() && hasValidSeriesItems(series.slice(0, MAX_SERIES));
  }

  override select(selection: readonly Id[]): void {
    this.getSelectionHandler()?.processInitialSelections(selection, this.getItems());
  }

  /**
   * Along the axis, the box is as long as the visible canvas, not as the scrollable content.
   * Across the axis, it leaves out the room for labels.
   */
  override getSeriesBox(index: number): Rectangle {
    const [along, across] = [this._canvasLength, this.#getSeriesOffset(index)];
    const [left, top] = [this.getStartXOffset(), this.getStartYOffset()];
    return this._isVertical
      ? new Rectangle(left + across, top, this.getSeriesSize(), along)
      : new Rectangle(left, top + across, along, this.getSeriesSize());
  }

  override destroy(): void {
    for (const series of this.series) series.destroy();
    super.destroy();
  }

  protected override Parse(options: TimelineOptions): TimelineProperties {
    return parseTimelineOptions(options);
  }

  /**
   * Dragging the overview's window counts as well, so new data doesn't interrupt it.
   */
  protected override isUserDragging(): boolean {
    return this.#overview.isDragged() || super.isUserDragging();
  }

  protected override getFocusedSeries(): TimelineSeries | undefined {
    const focus = this.EventManager.getFocus();
    return focus instanceof TimelineItem ? focus.series : undefined;
  }

  /**
   * Brings everything that depends on the view up to date. The series are laid out again only for
   * a new scale; otherwise their positions in the content still hold, and just the range to draw
   * changes.
   */
  protected override showView(kind: ViewportChangeKind): void {
    if (!this.isChartShown) return;
    if (kind === 'scale') this.#layOutSeries();
    const { viewStart, viewEnd } = this.getViewport();
    const { from, to } = this.getViewRange();
    // In a timeline with pages, parts of the neighboring pages are visible. Without pages, only the lines and rings of
    // items outside the view can reach into it.
    const margin = this.isDiscrete ? NAV_BUTTON_WIDTH : RING_MARGIN;
    // Converts the margin from pixels to time. With a view of 48 hours on 400 pixels, a margin of
    // 20 pixels is 2.4 hours.
    const timeMargin = ((viewEnd - viewStart) * margin) / this._canvasLength;
    const times = {
      from: Math.max(this._start, viewStart - timeMargin),
      to: Math.min(this._end, viewEnd + timeMargin),
    };
    for (const series of this.series) {
      // Items are chosen by pixels, but the grid by times. The times are limited to the range of
      // the timeline, while the pixels may go beyond it.
      series.showRange({ from: from - margin, to: to + margin });
      renderSeriesGrid(this, series, times);
    }
    const { referenceObjects = [] } = this.Options;
    this.axes.render(this.#getAxisOffset(), this.getContentLength(), {
      _viewStartTime: this.isDiscrete ? times.from : viewStart,
      _viewEndTime: this.isDiscrete ? times.to : viewEnd,
      _throttle: kind === 'translate',
      _referenceObjects: { referenceObjects, defaultStyleClass: 'kx-timeline-reference-line' },
    });
    this.#scrollbars.showViewport(viewStart, viewEnd);
    this.#overview.showViewport(viewStart, viewEnd);
    this.#arrows.checkDisabled();
    // Comes after the series have chosen what to draw, as the active item may just have lost or
    // regained its element.
    this.getCtx().updateActiveElement();
  }

  #handleMarkerEvent({ subtype, itemId, isMultiSelect = false }: Extract<ComponentEvent, { type: 'timeline' }>): void {
    // The overview knows items by their ids only. If the id is no longer found, for example after
    // new data, the event has no effect.
    const item = this.getItems().find((one) => equals(one.getId(), itemId));
    if (subtype === 'highlight') item?.showHoverEffect(true);
    else if (subtype === 'unhighlight') item?.hideHoverEffect(true);
    else if (item) {
      this.EventManager.ProcessSelectionEventHelper(item, isMultiSelect);
      this.updateScrollForItemSelection(item);
    }
  }

  /**
   * Runs before the series are laid out again, so their band still has the orientation of the last
   * drawing. Comparing it with the current one shows whether the axis has turned. Without a
   * series, the comparison fails, and a change of data isn't animated.
   */
  #createAnimations(wasDrawn: boolean): TimeAnimationManager {
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const duration = CSSStyle.getTimeMilliseconds(this.Defaults.getAnimationDuration(this.Options)) ?? 0;
    let mode: AnimationMode = 'none';
    if (!wasDrawn && animationOnDisplay === 'auto') mode = 'onDisplay';
    // Nothing is animated when the orientation changes, or while the user presses something.
    const isSameDirection = this.series[0]?.getBand().isVertical === this._isVertical;
    const isSuppressed = !isSameDirection || this.isPressed();
    if (wasDrawn && !isSuppressed && animationOnDataChange === 'auto') mode = 'dataChange';
    // The duration is read in milliseconds, but the manager takes seconds: 750 becomes 0.75. An
    // unreadable duration has become 0.
    return new TimeAnimationManager(this.getCtx(), mode, duration / 1000, true);
  }

  /** Determines the room for the time axis, and the length of the content. */
  #measure(shouldRemeasure: boolean): void {
    // The height of the labels is set before the time axis is measured, and the validity of the
    // options is decided before any series is filled.
    this.labelRoom = this.#labels.measureHeight();
    this.measureTime(shouldRemeasure);
    this.#looks = undefined;
    this.isChartShown = this.hasValidOptions();
    // If the axis is vertical, the width of bubbles depends on the series. The application's content is rebuilt for
    // each rendering.
    const needsNewBubbles = this._isVertical || !!this.Options.itemBubbleContentRenderer;
    if (this.isChartShown && (shouldRemeasure || needsNewBubbles)) this.#populateSeries();
  }

  #populateSeries(): void {
    const records = (this.Options.series ?? []).slice(0, MAX_SERIES);
    const old = new Set(this.series);
    // Hands out an old series at most once, by removing it from the set. What's left in the set at
    // the end has no record anymore and is destroyed.
    const take = (series: TimelineSeries | undefined) => (series && old.delete(series) ? series : undefined);
    // Series that have changed places keep their items, because the user may be dragging one.
    const sameSeries = records.map(({ id }) =>
      id === undefined ? undefined : take([...old].find((series) => equals(series.getId(), id))),
    );
    this.series = records.map(
      (_, index) => sameSeries[index] ?? take(this.series[index]) ?? new TimelineSeries(this.getCtx(), this),
    );
    for (const series of old) series.destroy();
    for (const [index, record] of records.entries()) this.series[index]?.setRecord(record, index);
  }

  #draw(hasNewOptions: boolean): void {
    const room = this.getScrollbarRoom();
    const [right, bottom] = [this.#scrollbars.hasBarAtSide() ? room : 0, this.#scrollbars.hasBarBelow() ? room : 0];
    const x = this.isRTL() ? right : 0;
    // The half pixel puts a line one pixel wide on whole pixels: at a width of 402, the rectangle
    // goes from 0.5 to 401.5. Very small sizes would turn negative without the limit of 0.
    this.#background.setRect(x + 0.5, 0.5, Math.max(0, this.Width - right - 1), Math.max(0, this.Height - bottom - 1));
    this.#background.setStyle(this.#getBorderStyle());
    this.removeEmptyText();
    if (!this.isChartShown || !this._canvas) {
      this.#drawEmptyText();
      return;
    }
    this.prepareViewportLength();
    if (hasNewOptions) this.preparePages();
    this.renderTimeZoomCanvas(this._canvas);
    const content = this.getTimeZoomCanvas();
    for (const { node } of this.series) content?.addChild(node);
    this.#linkToSeries();
    // Added after the series, so the axes are painted over them.
    for (const axis of [this.axes.major, this.axes.minor]) if (axis) content?.addChild(axis);
    this.#scrollbars.render();
    this.showView('scale');
    this.#labels.render(
      this.series,
      this.series.map((_, index) => this.getSeriesBox(index)),
    );
    this.#overview.render();
    this.#arrows.render(this.#getAxisOffset());
    // The selection is taken from the options only if these are new. A mere change of size would
    // otherwise undo what the user has selected since.
    if (hasNewOptions) {
      this.select(this.Options.selection ?? []);
      this.#replaceRemovedFocus();
    }
    this.#drawZoomControls();
  }

  /** On touch devices, makes screen readers go from the timeline directly to its items. */
  #linkToSeries(): void {
    const node = this.series[0]?.node;
    if (!node || !Agent.isTouchDevice()) return;
    // The id includes that of the stage, which tells apart several timelines on the same page.
    node.setId(`_plxTimelineSeries${this.getCtx().getStage().getId()}`, true);
    this.setAriaProperty('flowto', node.getId());
  }

  /**
   * The focused item may have been removed with the old data. Then the first visible item gets the focus as soon as the
   * timeline does.
   */
  #replaceRemovedFocus(): void {
    const focus = this.EventManager.getFocus();
    const isShown = (item: TimelineItem) => this.series.some((series) => series.getOrderedItems().includes(item));
    // Keeps a focus on something other than an item, such as a page button, and on an item that
    // still exists, even if it's outside the view.
    if (focus && (!(focus instanceof TimelineItem) || isShown(focus))) return;
    this.EventManager.setFocus(this.getFirstItemInView());
  }

  /** Places the zoom buttons in the top left corner of the first series (top right in right-to-left pages). */
  #drawZoomControls(): void {
    const { x, y, w } = this.getSeriesBox(0);
    // The position is the left edge of the buttons, so on the right their diameter has to be
    // subtracted along with the padding.
    const posX = this.isRTL() ? x + w - PADDING - DIAMETER : x + PADDING;
    this.renderZoomControls(stackZoomControls(posX, y + PADDING, this.Options._resources));
  }

  #drawEmptyText(): void {
    const { translations = {}, series } = this.Options;
    // If the first series has items, something must be wrong with the dates or the range.
    // Otherwise there's simply no data.
    const text = series?.[0]?.items?.length ? translations.labelInvalidData : translations.labelNoData;
    this.showEmptyText(text, new Rectangle(0, 0, this.Width, this.Height), 'kx-timeline-no-data-message');
    this.#labels.clear();
    this.#overview.clear();
    this.#arrows.node.setVisible(false);
    // The next valid rendering starts with new series, and until then getItems() is empty instead
    // of returning items that are no longer shown.
    for (const one of this.series) one.destroy();
    this.series = [];
  }

  /** Size across the time axis. */
  getSeriesSize(): number {
    return Math.max(0, this.#getSideSize() - (this._isVertical ? 0 : this.labelRoom));
  }

  /** Room on each side of the axis. */
  #getSideSize(): number {
    // An empty list counts as one series, which avoids dividing by zero. With a canvas of 300 and
    // an axis of 20 pixels, two series get 140 pixels each; horizontally, a label room of 16
    // leaves 124 for the items.
    const count = Math.min(MAX_SERIES, this.Options.series?.length ?? 1) || 1;
    return Math.max(0, (this._canvasSize - this.axes.getSize()) / count);
  }

  /** Whether the series is to the right of a vertical axis, or below a horizontal one. */
  isAfterAxis(index: number): boolean {
    return this._isVertical && this.isRTL() ? index === 0 : index === 1;
  }

  /** Position across the time axis, from the left or top of the canvas. */
  #getAxisOffset(): number {
    // A single series after the axis needs no room before it, so the axis moves to the edge. That
    // happens with a vertical axis in right-to-left pages.
    return this.series.length === 1 && this.isAfterAxis(0) ? 0 : this.#getSideSize();
  }

  #getSeriesOffset(index: number): number {
    // After the axis, the items start right next to it and the label room is left at the far side.
    // With sides of 140 and an axis of 20 pixels, that's position 160. Before a horizontal axis,
    // the label comes first.
    if (this.isAfterAxis(index)) return this.#getAxisOffset() + this.axes.getSize();
    return this._isVertical ? 0 : this.labelRoom;
  }

  #layOutSeries(): void {
    for (const [index, series] of this.series.entries()) {
      const band = {
        isVertical: this._isVertical,
        isMirrored: this.isMirrored(),
        isBefore: !this.isAfterAxis(index),
        contentLength: this.getContentLength(),
        size: this.getSeriesSize(),
      };
      series.layOut(band, this.#getSeriesOffset(index));
    }
  }

  #getBorderStyle() {
    const { style, svgStyle = style, styleDefaults } = this.Options;
    // A style given as text is turned into an object first, so that it can be merged below.
    const ownStyle = typeof svgStyle === 'string' ? CSSStyle.cssStringToObject(svgStyle) : svgStyle;
    const stroke = styleDefaults?.borderColor;
    // The application's own style comes last and overrides the border color of the defaults.
    // Undefined means that neither was set.
    return stroke || ownStyle ? { ...(stroke && { stroke, strokeWidth: BORDER_WIDTH }), ...ownStyle } : undefined;
  }
}
