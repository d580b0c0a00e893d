import { Container } from '../../../plx/scene/container.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { TimelineItem } from '../items/timelineItem.ts';
import { type Band, toRectangle } from '../layout/band.ts';
import { getDurationLevels } from '../layout/durationLevels.ts';
import type { Timeline } from '../timeline.ts';
import { DURATION_COLORS, DURATION_LEVEL_SIZE, DURATION_RADIUS, DURATION_SIZE } from '../timelineStyles.ts';
import type { ShownRange } from './timelineSeries.ts';

/** In pixels. Only the border of a shorter bar would be visible. */
const LEAST_LENGTH = 3;

/** Bars at the axis that show the duration of items. */
export class DurationBars {
  readonly node: Container;
  readonly #timeline: Timeline;
  /** Levels of the items that have a bar. */
  #levels: ReadonlyMap<TimelineItem, number> = new Map();
  /**
   * Default colors of all items with a duration. Includes items without a bar here, because the overview shows bars for
   * them too.
   */
  #colors: ReadonlyMap<TimelineItem, string> = new Map();
  readonly #shapes = new Map<TimelineItem, Rect>();
  #levelCount = 0;

  constructor(timeline: Timeline, node: Container) {
    this.#timeline = timeline;
    this.node = node;
  }

  /** Expects the items sorted by start. */
  setItems(items: readonly TimelineItem[]): void {
    const colors = this.#timeline.getOptions().styleDefaults?.series?.colors ?? DURATION_COLORS;
    const itemsWithBar = items.filter((item) => item.hasBar());
    const levels = getDurationLevels(
      itemsWithBar.map((item) => {
        const { start, end = start } = item.getTimes();
        return { start, end };
      }),
    );
    const uncolored = items.filter((item) => item.hasDuration() && !item.record.durationFillColor);
    this.#colors = new Map(uncolored.map((item, index) => [item, colors[index % colors.length] ?? '']));
    this.#levels = new Map(itemsWithBar.map((item, index) => [item, levels[index] ?? 1]));
    this.#levelCount = Math.max(0, ...levels);
    while (this.node.getNumChildren() < this.#levelCount) this.node.addChild(new Container(this.node.getCtx()));
    for (const item of [...this.#shapes.keys()]) this.#remove(item);
  }

  getLevelCount(): number {
    return this.#levelCount;
  }

  /** Returns how far the item's bar extends from the axis. 0 if it has none. */
  getThickness(item: TimelineItem): number {
    const level = this.#levels.get(item);
    return level ? DURATION_SIZE + DURATION_LEVEL_SIZE * level : 0;
  }

  getColor(item: TimelineItem): string {
    return item.record.durationFillColor ?? this.#colors.get(item) ?? '';
  }

  render(band: Band, range: ShownRange): void {
    for (const [item, level] of this.#levels) {
      const { start, end = start } = item.getTimes();
      const [from, to] = [this.#timeline.getOffsetOf(start), this.#timeline.getOffsetOf(end)];
      if (from > range.to || to < range.from) {
        this.#remove(item);
        continue;
      }
      const shape = this.#shapes.get(item) ?? this.#create(item, level);
      // The corners at the axis aren't visible.
      const depth = this.getThickness(item) + DURATION_RADIUS;
      shape.setRect(
        toRectangle(band, { along: from, length: Math.max(LEAST_LENGTH, to - from), near: -DURATION_RADIUS, depth }),
      );
    }
  }

  /** Puts bars of higher levels behind the others. */
  #create(item: TimelineItem, level: number): Rect {
    const shape = new Rect(this.node.getCtx(), 0, 0, 0, 0, `_duration_${item.getId()}`);
    shape.setClassName('kx-timeline-duration').setCornerRadius(DURATION_RADIUS);
    shape.setStyle({ fill: this.getColor(item) });
    this.#timeline.getEventManager().associate(shape, item);
    const layer = this.node.getChildAt(this.#levelCount - level);
    if (layer instanceof Container) layer.addChild(shape);
    this.#shapes.set(item, shape);
    return shape;
  }

  #remove(item: TimelineItem): void {
    const shape = this.#shapes.get(item);
    this.#shapes.delete(item);
    shape?.removeFromParent();
    shape?.destroy();
  }
}
