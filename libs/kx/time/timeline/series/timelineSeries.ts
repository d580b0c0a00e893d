import type { Id } from '../../../plx/component/contract.ts';
import type { PathCommands } from '../../../plx/geom/pathCommands.ts';
import { ClipPath } from '../../../plx/scene/clipPath.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Context } from '../../../plx/scene/context.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { sanitizeData } from '../../component/sanitizeData.ts';
import { TimelineItem } from '../items/timelineItem.ts';
import { type Band, toRectangle } from '../layout/band.ts';
import { stack } from '../layout/stacking.ts';
import type { Timeline } from '../timeline.ts';
import type { TimelineSeriesRecord } from '../timelineOptions.ts';
import { AXIS_SPACING, BUBBLE_GAP, BUBBLE_SPACING, DURATION_LEVEL_SIZE, RING_MARGIN } from '../timelineStyles.ts';
import { DurationBars } from './durationBars.ts';

/** Section of the time axis, in pixels from the start of the content. */
export interface ShownRange {
  readonly from: number;
  readonly to: number;
}

const emptyBand: Band = { isVertical: false, isMirrored: false, isBefore: true, contentLength: 0, size: 0 };

/** Items on one side of the axis. They're stacked away from it, and the user can scroll to those that don't fit. */
export class TimelineSeries {
  readonly node: Container;
  readonly #timeline: Timeline;
  readonly #background: Rect;
  /** Contains the gridlines, which stay in place while the items scroll. */
  readonly grid: Container;
  readonly #content: Container;
  readonly #bars: DurationBars;
  /** Lines from the bubbles to the axis. Those of active items are highlighted. */
  readonly #feelers: Path;
  readonly #activeFeelers: Path;
  readonly #bubbles: Container;
  #record: TimelineSeriesRecord = {};
  #index = 0;
  /** In the application's order. */
  #items: readonly TimelineItem[] = [];
  /** Items in the range of the timeline, sorted by start. */
  #orderedItems: readonly TimelineItem[] = [];
  #randomShares = new WeakMap<TimelineItem, number>();
  #band = emptyBand;
  #extent = 0;
  #scroll = 0;

  constructor(context: Context, timeline: Timeline) {
    this.#timeline = timeline;
    this.node = new Container(context);
    this.#background = new Rect(context);
    this.#background.setClassName('kx-timeline-series');
    this.grid = new Container(context);
    this.#content = new Container(context);
    this.#bars = new DurationBars(timeline, new Container(context));
    [this.#feelers, this.#activeFeelers] = [new Path(context), new Path(context)];
    this.#feelers.setClassName('kx-timeline-feeler');
    this.#activeFeelers.setClassName('kx-timeline-feeler kx-active');
    for (const feelers of [this.#feelers, this.#activeFeelers]) feelers.setMouseEnabled(false);
    this.#bubbles = new Container(context);
    for (const part of [this.#background, this.grid, this.#content]) this.node.addChild(part);
    const parts = [this.#feelers, this.#activeFeelers, this.#bars.node, this.#bubbles];
    for (const part of parts) this.#content.addChild(part);
  }

  /** Returns the items in the application's order, including those outside the range of the timeline. */
  getItems(): readonly TimelineItem[] {
    return this.#items;
  }

  /** Returns the items in the range of the timeline, sorted by start. */
  getOrderedItems(): readonly TimelineItem[] {
    return this.#orderedItems;
  }

  getBand(): Band {
    return this.#band;
  }

  /** Returns the label, or the number of the series if it has none. */
  getLabel(): string {
    return this.#record.label || `${this.#index + 1}`;
  }

  /** Returns the data that applications get about the series. */
  getData(): Readonly<Record<string, unknown>> {
    const { emptyText, id, itemLayout, label, svgStyle, items } = this.#record;
    return sanitizeData({ emptyText, id, itemLayout, label, svgStyle, items }, 'series');
  }

  /** Style of the background. Undefined if the application defines none. */
  getStyle() {
    const { svgStyle } = this.#record;
    const fill = this.#timeline.getOptions().styleDefaults?.series?.backgroundColor;
    const ownStyle = typeof svgStyle === 'string' ? CSSStyle.cssStringToObject(svgStyle) : svgStyle;
    return fill || ownStyle ? { ...(fill && { fill }), ...ownStyle } : undefined;
  }

  /** Color that distinguishes the item's bar from others. */
  getBarColor(item: TimelineItem): string {
    return this.#bars.getColor(item);
  }

  /** Maximum width of bubbles. If the axis is vertical, the width of the series limits it. */
  getMaxBubbleWidth(): number {
    if (!this.#timeline.isVertical()) return Number.POSITIVE_INFINITY;
    return Math.max(0, this.#timeline.getSeriesSize() - this.#getLeastDistance() - BUBBLE_SPACING);
  }

  /** Distance from the axis to the farthest item, or the size of the series if that's larger. */
  getExtent(): number {
    return this.#extent;
  }

  getScroll(): number {
    return this.#scroll;
  }

  getId(): Id {
    return this.#record.id;
  }

  /** Applies new data. Items whose ids still exist stay the same objects, since the user may have selected them. */
  setRecord(record: TimelineSeriesRecord, index: number): void {
    this.#record = record;
    this.#index = index;
    const oldItems = new KeyMap<Id, TimelineItem>(this.#items.map((item) => [item.getId(), item]));
    this.#items = (record.items ?? []).map((itemRecord, at) => {
      const id = itemRecord.id ?? `${index}:${at}`;
      const item = oldItems.get(id) ?? new TimelineItem(this.#timeline, this);
      // If two items have the same id, the second one is a new object.
      oldItems.delete(id);
      item.setRecord(itemRecord, id);
      return item;
    });
    const animations = this.#timeline.getAnimationManager();
    for (const item of oldItems.values()) {
      const node = item.getNode();
      if (node) animations.fadeOut(node, () => item.destroy());
      else item.destroy();
    }
    this.#orderedItems = this.#items
      .filter((item) => item.isInRange())
      .toSorted((one, other) => one.getTimes().start - other.getTimes().start);
    for (const item of this.#items) if (!item.isInRange()) item.remove();
    this.#bars.setItems(this.#orderedItems);
    this.#measureContents();
    this.#background.setStyle(this.getStyle());
    this.node.setAriaRole('group');
    const { labelAndValue, labelSeries } = this.#timeline.getOptions().translations ?? {};
    this.node.setAriaProperty(
      'label',
      labelAndValue?.replace('{0}', labelSeries ?? '').replace('{1}', this.getLabel()),
    );
  }

  /**
   * Determines the position of each item. `offset` is the distance from the start of the canvas, across the time axis.
   */
  layOut(band: Band, offset: number): void {
    this.#band = band;
    const { contentLength, size, isVertical } = band;
    const [x, y, w, h] = isVertical ? [offset, 0, size, contentLength] : [0, offset, contentLength, size];
    const clip = new ClipPath();
    clip.addRect(x, y, w, h);
    this.node.setClipPath(clip);
    this.node.setTranslate(x, y);
    this.#background.setRect(0, 0, w, h);
    // The application's content can depend on the length of its bubble.
    if (this.#timeline.getOptions().itemBubbleContentRenderer) this.#measureContents();
    for (const item of this.#orderedItems) item.measurePlace();
    this.#stack();
    this.scrollTo(this.#scroll);
  }

  /** Draws the items in this range, and removes the others. */
  showRange(range: ShownRange): void {
    const [near, far] = [this.#scroll - RING_MARGIN, this.#scroll + this.#band.size + RING_MARGIN];
    let index = 0;
    for (const item of this.#getDrawOrder()) {
      const { along, length, near: from, depth } = item.getBox();
      const isInView = along <= range.to && along + length >= range.from && from <= far && from + depth >= near;
      if (isInView) item.render(this.#bubbles, index++, this.#band);
      else if (item.isDrawn()) item.remove();
    }
    this.#bars.render(this.#band, range);
    this.#drawFeelers(
      this.#feelers,
      this.#items.filter((item) => item.isDrawn()),
    );
    this.renderActiveFeelers();
  }

  /** Redraws an item while it's dragged. */
  renderItem(item: TimelineItem): void {
    const node = item.getNode();
    if (node) item.render(this.#bubbles, this.#bubbles.getChildIndex(node), this.#band);
    this.renderActiveFeelers();
  }

  /** Brings the item to the front while the user interacts with it. */
  raiseItem(item: TimelineItem): void {
    const node = item.getNode();
    if (node && this.#isOverlapping() && this.#bubbles.getChildAt(this.#bubbles.getNumChildren() - 1) !== node) {
      this.#bubbles.addChild(node);
    }
  }

  /** Puts the item back among the others, unless it's selected or the user still interacts with it. */
  lowerItem(item: TimelineItem): void {
    const node = item.getNode();
    if (!node || !this.#isOverlapping() || item.isActive()) return;
    const drawn = this.#getDrawOrder().filter((one) => one.isDrawn());
    this.#bubbles.addChildAt(node, drawn.indexOf(item));
  }

  /** Limits the scroll distance, so that it ends at the last items. */
  limitScroll(scroll: number): number {
    return Math.max(0, Math.min(this.#extent - this.#band.size, scroll));
  }

  /** Returns whether anything has moved. */
  scrollTo(scroll: number): boolean {
    const before = this.#scroll;
    this.#scroll = this.limitScroll(scroll);
    const shift = this.#band.isBefore ? this.#scroll : -this.#scroll;
    if (this.#band.isVertical) this.#content.setTranslate(shift, 0);
    else this.#content.setTranslate(0, shift);
    return this.#scroll !== before;
  }

  /** Draws the lines of selected items, and of those that the user interacts with. */
  renderActiveFeelers(): void {
    const active = this.#items.filter((item) => item.isDrawn() && item.isActive());
    this.#drawFeelers(this.#activeFeelers, active);
  }

  destroy(): void {
    for (const item of this.#items) item.destroy();
    this.node.removeFromParent();
    this.node.destroy();
  }

  /** Whether bubbles can cover each other, because they aren't stacked. */
  #isOverlapping(): boolean {
    return this.#band.isVertical || this.#timeline.isRandomLayout();
  }

  /** If bubbles can cover each other, active ones are drawn last. */
  #getDrawOrder(): readonly TimelineItem[] {
    return this.#isOverlapping()
      ? this.#orderedItems.toSorted((one, other) => Number(one.isActive()) - Number(other.isActive()))
      : this.#orderedItems;
  }

  #drawFeelers(path: Path, items: readonly TimelineItem[]): void {
    const isEnabled = !this.#band.isVertical && this.#timeline.isFeelerEnabled();
    const commands: PathCommands = (isEnabled ? items : []).flatMap((item) => {
      if (item.isSpan()) return [];
      const near = this.#bars.getThickness(item);
      const length = item.getAxisDistance() - near;
      const { x, y, h } = toRectangle(this.#band, { along: item.getPlace().location, length: 0, near, depth: length });
      return ['M', x, y, 'L', x, y + h];
    });
    path.setVisible(commands.length > 0);
    if (commands.length > 0) path.setCommandsArray(commands);
  }

  /** Distance from the axis to the first bubbles. */
  #getLeastDistance(): number {
    const levels = this.#bars.getLevelCount();
    const hasSpacing = levels > 0 || !this.#timeline.isVertical();
    return (hasSpacing ? AXIS_SPACING : 0) + BUBBLE_SPACING + DURATION_LEVEL_SIZE * levels;
  }

  #stack(): void {
    const { isVertical, size } = this.#band;
    const nearest = this.#getLeastDistance();
    const items = this.#orderedItems.toSorted((one, other) => one.getPlace().along - other.getPlace().along);
    const boxes = items.map((item) => {
      const { along, length } = item.getPlace();
      return { from: along, to: along + length + BUBBLE_GAP, size: item.getDepth() };
    });
    const isRandom = this.#timeline.isRandomLayout();
    // Next to a vertical axis, there's only room for one bubble.
    const distances = isVertical || isRandom ? boxes.map(() => nearest) : stack(boxes, nearest, BUBBLE_SPACING);
    const getFarEdge = (index: number) => (distances[index] ?? 0) + (boxes[index]?.size ?? 0);
    const farthest = items.reduce((most, _, index) => Math.max(most, getFarEdge(index)), 0);
    this.#extent = Math.max(size, items.length > 0 ? farthest + BUBBLE_SPACING : 0);
    const isTowardsAxis = !isVertical && this.#isTowardsAxis();
    for (const [index, item] of items.entries()) {
      const near = distances[index] ?? nearest;
      if (isRandom) item.setAxisDistance(nearest + this.#getRandomShare(item) * Math.max(0, size - getFarEdge(index)));
      else
        item.setAxisDistance(isTowardsAxis ? this.#extent - (near - nearest) - BUBBLE_SPACING - item.getDepth() : near);
    }
  }

  /**
   * Whether bubbles are stacked toward the axis. This is only possible if the application requests a direction, which
   * then applies on both sides of the axis.
   */
  #isTowardsAxis(): boolean {
    const { itemLayout = 'auto' } = this.#record;
    return itemLayout !== 'auto' && (itemLayout === 'topToBottom') === this.#band.isBefore;
  }

  /** Returns a random number from 0 to 1 that stays the same for each item. */
  #getRandomShare(item: TimelineItem): number {
    const share = this.#randomShares.get(item) ?? Math.random();
    this.#randomShares.set(item, share);
    return share;
  }

  /** Measures all contents together, so that the browser only has to lay out the page once. */
  #measureContents(): void {
    const contents = this.#orderedItems.flatMap((item) => {
      const content = item.prepareContent();
      return content ? [{ item, content }] : [];
    });
    if (contents.length === 0) return;
    const probe = new Container(this.#timeline.getCtx());
    probe.setClassName('kx-timeline-item-bubble');
    // Browsers only measure elements on the page.
    this.#timeline.addChild(probe);
    for (const { content } of contents) probe.addChild(content);
    const boxes = contents.map(({ content }) => content.getDimensions());
    for (const [index, { item }] of contents.entries()) {
      const { x = 0, y = 0, w = 0, h = 0 } = boxes[index] ?? {};
      item.setContentSize({ width: Math.max(0, x + w), height: Math.max(0, y + h) });
    }
    probe.removeChildren();
    probe.removeFromParent();
  }
}
