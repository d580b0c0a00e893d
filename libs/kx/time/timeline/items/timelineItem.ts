import { Logger } from '../../../kernel/logger.ts';
import type { Id, Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Container } from '../../../plx/scene/container.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { DragKind } from '../../interaction/dragKind.ts';
import { toTime } from '../../times.ts';
import { type Band, type BandBox, toRectangle } from '../layout/band.ts';
import { type ItemPlace, keepContentInView, placeItem } from '../layout/itemPlaces.ts';
import type { TimelineSeries } from '../series/timelineSeries.ts';
import type { Timeline } from '../timeline.ts';
import type { TimelineItemRecord } from '../timelineOptions.ts';
import { isValidItem } from '../timelineParser.ts';
import { MIN_DURATION_EVENT } from '../timelineStyles.ts';
import { Bubble, type ItemEffect } from './bubble.ts';
import { BubbleContent } from './bubbleContent.ts';
import type { Size } from './itemLooks.ts';
import { renderItemText } from './itemText.ts';
import { getItemContext, getItemText, getItemTooltip } from './itemTexts.ts';

export interface ItemTimes {
  readonly start: number;
  readonly end: number | undefined;
}

type ItemState = Readonly<Record<'focused' | 'hovered' | 'selected', boolean>>;

const nowhere: ItemPlace = { location: 0, along: 0, length: 0, cardAt: 0, cardLength: 0, contentAt: 0 };

/**
 * An item that users can interact with. It's only drawn while it's near the view, but stays selected and focused when
 * it isn't.
 */
export class TimelineItem implements Peer {
  readonly series: TimelineSeries;
  readonly #timeline: Timeline;
  readonly #effects = new Set<ItemEffect>();
  #record: TimelineItemRecord = {};
  #id: Id;
  #times: ItemTimes = { start: 0, end: undefined };
  #hasValidTimes = true;
  #dragTimes: ItemTimes | undefined;
  #size: Size = { width: 0, height: 0 };
  /** Content that the application draws. Undefined if there's none. */
  #custom: { readonly content: BubbleContent; readonly durationWidth: number | undefined } | undefined;
  /** State in which the application last drew the content. */
  #drawnState: ItemState = { focused: false, hovered: false, selected: false };
  #place = nowhere;
  #axisDistance = 0;
  #bubble: Bubble | undefined;
  #isContentStale = false;
  #isPositionStale = false;

  constructor(timeline: Timeline, series: TimelineSeries) {
    this.#timeline = timeline;
    this.series = series;
  }

  get record(): TimelineItemRecord {
    return this.#record;
  }

  /** Applies new data. */
  setRecord(record: TimelineItemRecord, id: Id): void {
    this.#record = record;
    this.#id = id;
    this.#times = { start: toTime(record.start) ?? 0, end: toTime(record.end) };
    this.#dragTimes = undefined;
    const hadValidTimes = this.#hasValidTimes;
    this.#hasValidTimes = isValidItem(record);
    if (hadValidTimes && !this.#hasValidTimes) {
      Logger.error('Skipped a timeline item without a valid start, or with an end before it: %o', id);
    }
    const content = this.#custom?.content;
    if (content?.isInUse()) content.redrawSoon(() => this.#drawContent(content));
    else this.#dropContent();
    this.#isContentStale = true;
    // The item may have moved away from the pointer.
    for (const effect of ['hover', 'dragged'] as const) {
      this.#effects.delete(effect);
      this.#bubble?.showEffect(effect, false);
    }
  }

  getId(): Id {
    return this.#id;
  }

  getTimes(): ItemTimes {
    return this.#times;
  }

  /** Times at which the item is drawn. They differ from its own while it's dragged. */
  getShownTimes(): ItemTimes {
    return this.#dragTimes ?? this.#times;
  }

  hasDuration(): boolean {
    const { start, end } = this.getShownTimes();
    return end !== undefined && end !== start;
  }

  /** Whether the bubble itself shows the duration. Only such items can be dragged. */
  isSpan(): boolean {
    return this.#record.itemType === 'duration-event' && this.hasDuration();
  }

  /** Whether a bar at the axis shows the duration. */
  hasBar(): boolean {
    const { itemType = 'auto' } = this.#record;
    return (itemType === 'duration-bar' || itemType === 'auto') && this.hasDuration();
  }

  /** Whether any part of the item is in the range of the timeline. Otherwise it's never visible. */
  isInRange(): boolean {
    if (!this.#hasValidTimes) return false;
    const { start, end = start } = this.#times;
    const last = this.hasBar() || this.isSpan() ? end : start;
    return start <= this.#timeline.getEndTime() && last >= this.#timeline.getStartTime();
  }

  /** Position of the bubble. Call `measurePlace` first. */
  getPlace(): ItemPlace {
    return this.#place;
  }

  /** Size of the bubble across the time axis. */
  getDepth(): number {
    return this.#timeline.isVertical() ? this.#size.width : this.#size.height;
  }

  getBox(): BandBox {
    return { along: this.#place.along, length: this.#place.length, near: this.#axisDistance, depth: this.getDepth() };
  }

  /** Draws the application's content without showing it yet. Returns the content if it has to be measured. */
  prepareContent(): BubbleContent | undefined {
    const { itemBubbleContentRenderer: renderer } = this.#timeline.getOptions();
    if (!renderer) {
      this.#dropContent();
      this.#size = this.#timeline.getItemLooks().measure(this.#record, this.series.getMaxBubbleWidth());
      return undefined;
    }
    const durationWidth = this.#getDurationWidth();
    if (this.#custom && (this.#custom.durationWidth === durationWidth || this.#custom.content.isInUse()))
      return undefined;
    this.#dropContent();
    const content = new BubbleContent(this.#timeline.getCtx());
    this.#custom = { content, durationWidth };
    this.#isContentStale = true;
    if (this.#drawContent(content)) return content;
    this.#custom = undefined;
    this.#size = this.#timeline.getItemLooks().measure(this.#record, this.series.getMaxBubbleWidth());
    return undefined;
  }

  setContentSize(size: Size): void {
    this.#size = size;
  }

  /** Determines the position along the time axis. */
  measurePlace(): void {
    const { start, end = start } = this.getShownTimes();
    const [from, to] = [this.#timeline.getOffsetOf(start), this.#timeline.getOffsetOf(end)];
    const extent = { from, to, isSpan: this.isSpan(), ...this.#size };
    const timeline = this.#timeline;
    // The application's content covers the whole duration. It stays in place even if the page shows only a part of it.
    const view = { ...timeline.getViewRange(), isPage: timeline.isDiscreteNavigationMode() && !this.#custom };
    this.#place = placeItem(extent, timeline.getContentLength(), timeline.isVertical(), view);
    this.#isPositionStale = true;
  }

  /** Sets the distance from the axis. */
  setAxisDistance(near: number): void {
    this.#axisDistance = near;
  }

  getAxisDistance(): number {
    return this.#axisDistance;
  }

  isDrawn(): boolean {
    return this.#bubble !== undefined;
  }

  getNode(): Container | undefined {
    return this.#bubble?.node;
  }

  /** Draws the item as the child at this index, or updates it. */
  render(parent: Container, index: number, band: Band): void {
    const isNew = !this.#bubble;
    const bubble = this.#bubble ?? this.#createBubble();
    if (parent.getChildAt(index) !== bubble.node) parent.addChildAt(bubble.node, index);
    if (isNew || this.#isContentStale) this.#renderContent(bubble);
    const hasMovingText = this.isSpan() && !this.#custom && !band.isVertical;
    if (!isNew && !this.#isPositionStale && !hasMovingText) return;
    this.#isPositionStale = false;
    const animations = this.#timeline.getAnimationManager();
    const { width } = this.#size;
    const place = hasMovingText
      ? keepContentInView(this.#place, this.#timeline.getViewRange().from, width)
      : this.#place;
    const { node } = bubble;
    const oldPosition = [node.getTranslateX(), node.getTranslateY()];
    bubble.place(toRectangle(band, this.getBox()), place, width, band.isVertical);
    const newPosition = [node.getTranslateX(), node.getTranslateY()];
    const getPosition = () => [node.getTranslateX(), node.getTranslateY()];
    const setPosition = ([x = 0, y = 0]: readonly number[]) => node.setTranslate(x, y);
    if (isNew) animations.fadeIn(node);
    else animations.animate(node, getPosition, setPosition, newPosition, oldPosition);
  }

  /** Removes everything drawn for the item. */
  remove(): void {
    // A removed node gets no event when the pointer leaves it.
    if (this.#effects.has('hover')) this.hideHoverEffect();
    this.#bubble?.node.removeFromParent();
    // The content is used again when the item comes back into view.
    this.#custom?.content.removeFromParent();
    this.#bubble?.node.destroy();
    this.#bubble = undefined;
  }

  destroy(): void {
    this.remove();
    this.#dropContent();
  }

  /** Returns the change that a drag makes if it starts on this element. */
  getHandleAt(target: Element): DragKind | undefined {
    return this.isSpan() ? this.#bubble?.getHandleAt(target) : undefined;
  }

  /** Shows the item at other times. Undefined restores its own. */
  setDragTimes(times: ItemTimes | undefined): void {
    this.#dragTimes = times;
    this.#setEffect('dragged', times !== undefined);
    this.measurePlace();
    this.series.renderItem(this);
  }

  isSelectable(): boolean {
    return this.#timeline.isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#effects.has('selected');
  }

  setSelected(isSelected: boolean): void {
    this.#setEffect('selected', isSelected);
    this.#updateAriaLabel();
    this.#timeline.getOverview().showSelected(this.#id, isSelected);
  }

  /** With `isByOverview`, the overview caused the effect, and doesn't have to be notified. */
  showHoverEffect(isByOverview = false): void {
    this.#setEffect('hover', true);
    if (!isByOverview) this.#timeline.getOverview().showHighlighted(this.#id, true);
    this.series.raiseItem(this);
  }

  hideHoverEffect(isByOverview = false): void {
    this.#setEffect('hover', false);
    if (!isByOverview) this.#timeline.getOverview().showHighlighted(this.#id, false);
    this.series.lowerItem(this);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#effects.has('focus');
  }

  /** Also scrolls the item into view. */
  showKeyboardFocusEffect(): void {
    this.#setEffect('focus', true);
    this.#timeline.scrollItemIntoView(this, true);
    this.series.raiseItem(this);
  }

  hideKeyboardFocusEffect(): void {
    this.#setEffect('focus', false);
    this.series.lowerItem(this);
  }

  /** Whether its line to the axis is highlighted. */
  isActive(): boolean {
    return this.#effects.size > 0;
  }

  getDisplayables(): readonly Displayable[] {
    return this.#bubble ? [this.#bubble.node] : [];
  }

  getTargetElem(): Element | undefined {
    return this.#bubble?.node.getElem();
  }

  getKeyboardBoundingBox(space: Displayable = this.#timeline.getCtx().getStage()): Rectangle {
    const { w, h } = toRectangle(this.series.getBand(), this.getBox());
    return this.#bubble?.node.ConvertCoordSpaceRect(new Rectangle(0, 0, w, h), space) ?? new Rectangle();
  }

  getKeyboardTooltipLocation(): Point {
    const { x, y, w } = this.getKeyboardBoundingBox();
    const view = this.#timeline.getGraphicalAreaBounds();
    const [from, to] = [Math.max(x, view.x), Math.min(x + w, view.x + view.w)];
    return new Point((from + to) / 2, Math.max(y, view.y));
  }

  getDatatip(): TooltipContent | undefined {
    return getItemTooltip(this.#timeline, this);
  }

  /** Describes the item and its times in sentences. */
  getLabel(): string {
    return getItemText(this.#timeline, this);
  }

  getAriaLabel(): string {
    const { translations = {} } = this.#timeline.getOptions();
    const { stateSelected = '', stateUnselected = '', accessibleContainsControls = '' } = translations;
    const states = [
      ...(this.isSelectable() ? [this.isSelected() ? stateSelected : stateUnselected] : []),
      ...(this.#hasControls() ? [accessibleContainsControls] : []),
    ];
    // `generateAriaLabel` adds its own period before the states.
    return Displayable.generateAriaLabel(this.getLabel().replace(/\.$/, ''), states);
  }

  /** Returns the data that the application's renderer gets. */
  getRendererContext(): Record<string, unknown> {
    return {
      ...getItemContext(this.#timeline, this),
      previousState: this.#drawnState,
      state: this.#getState(),
      durationWidth: this.#getDurationWidth(),
    };
  }

  /** Nothing, because the timeline itself shows the dragged item. */
  getDragFeedback(): readonly Displayable[] {
    return [];
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    return this.#timeline.getNavigation().getNextOfItem(this, event);
  }

  #getState(): ItemState {
    const has = (effect: ItemEffect) => this.#effects.has(effect);
    return { focused: has('focus'), hovered: has('hover'), selected: has('selected') };
  }

  #getDurationWidth(): number | undefined {
    if (!this.isSpan()) return undefined;
    const { start, end = start } = this.getShownTimes();
    return Math.max(MIN_DURATION_EVENT, this.#timeline.getOffsetOf(end) - this.#timeline.getOffsetOf(start));
  }

  #createBubble(): Bubble {
    const context = this.#timeline.getCtx();
    const node = new Container(context);
    node.setClassName('kx-timeline-item');
    if (this.isSelectable()) node.setCursor(SelectionEffectUtils.getSelectingCursor());
    const bubble = new Bubble(context, node);
    for (const effect of this.#effects) bubble.showEffect(effect, true);
    this.#timeline.getEventManager().associate(node, this);
    this.#bubble = bubble;
    return bubble;
  }

  /** Returns false if the application draws nothing. */
  #drawContent(content: BubbleContent): boolean {
    const { itemBubbleContentRenderer: renderer } = this.#timeline.getOptions();
    const context = this.getRendererContext();
    this.#drawnState = this.#getState();
    return content.renderContent(renderer, context, new Rectangle());
  }

  #hasControls(): boolean {
    return this.#bubble !== undefined && this.#timeline.hasControls(this.#bubble.node.getElem());
  }

  #dropContent(): void {
    this.#custom?.content.destroy();
    this.#custom = undefined;
  }

  #renderContent(bubble: Bubble): void {
    this.#isContentStale = false;
    const isSpan = this.isSpan();
    bubble.setLook(this.#record, isSpan);
    // The application's content has its own handles.
    const hasHandles = isSpan && !this.#custom;
    bubble.setMovable(hasHandles && this.#timeline.isDnDMoveEnabled());
    bubble.setResizable(hasHandles && this.#timeline.isDnDResizeEnabled());
    const content = bubble.getContent();
    content.removeChildren();
    if (this.#custom) content.addChild(this.#custom.content);
    else renderItemText(content, this.#record, this.#timeline.getItemLooks(), this.#size);
    this.#updateAriaLabel();
  }

  /** Sets the label for screen readers. Except on touch devices, only the focused item gets one. */
  #updateAriaLabel(): void {
    const { node } = this.#bubble ?? {};
    if (!node) return;
    // Screen readers skip everything inside an image.
    const isFocused = this.isShowingKeyboardFocusEffect();
    node.setAriaRole(this.#hasControls() ? 'group' : 'img', isFocused);
    if (Agent.deferAriaCreation() && !isFocused) return;
    node.setAriaProperty('label', this.getAriaLabel(), true);
  }

  #setEffect(effect: ItemEffect, isOn: boolean): void {
    if (this.#effects.has(effect) === isOn) return;
    if (isOn) this.#effects.add(effect);
    else this.#effects.delete(effect);
    this.#bubble?.showEffect(effect, isOn);
    this.series.renderActiveFeelers();
    // The application's content can depend on the state.
    const content = effect === 'dragged' ? undefined : this.#custom?.content;
    content?.redrawSoon(() => this.#drawContent(content));
  }
}
