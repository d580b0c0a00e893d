import { EventFactory } from '../../../plx/input/eventFactory.ts';
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import { getDragContext } from '../items/itemTexts.ts';
import type { ItemTimes, TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import { MIN_DURATION_EVENT } from '../timelineStyles.ts';

const toIso = (time: number) => new Date(time).toISOString();

/** The times of an item once it has been dragged. It never becomes shorter than `least`, in milliseconds. */
export function getDraggedTimes({ start, end }: ItemTimes, kind: DragKind, shift: TimeShift, least: number): ItemTimes {
  if (kind === 'move' || end === undefined) return { start: shift(start), end: end === undefined ? end : shift(end) };
  const shortest = Math.min(least, end - start);
  if (kind === 'start') return { start: Math.min(shift(start), end - shortest), end };
  return { start, end: Math.max(shift(end), start + shortest) };
}

/** Items on their way to another time, or an item of which the user drags an end. Ends with `end`. */
export class ItemDrag {
  readonly kind: DragKind;
  readonly #timeline: Timeline;
  readonly #items: readonly [TimelineItem, ...TimelineItem[]];

  /** The other selected items go along with a selected one. */
  constructor(timeline: Timeline, item: TimelineItem, kind: DragKind) {
    this.#timeline = timeline;
    this.kind = kind;
    const others = item.isSelected() ? timeline.getSelectedItems().filter((other) => other !== item) : [];
    this.#items = [item, ...others.filter((other) => kind === 'move' || other.isSpan())];
    this.moveBy((time) => time);
  }

  /** The one under the pointer. */
  getItem(): TimelineItem {
    return this.#items[0];
  }

  /** Whether the data still have all of them. */
  isPossible(): boolean {
    const items = new Set(this.#timeline.getItems());
    return this.#items.every((item) => items.has(item));
  }

  getCount(): number {
    return this.#items.length;
  }

  /** From where the items were. */
  moveBy(shift: TimeShift): void {
    const timeline = this.#timeline;
    const range = timeline.getEndTime() - timeline.getStartTime();
    const least = (MIN_DURATION_EVENT * range) / timeline.getContentLength();
    for (const item of this.#items) item.setDragTimes(getDraggedTimes(item.getTimes(), this.kind, shift, least));
  }

  end(): void {
    for (const item of this.#items) item.setDragTimes(undefined);
  }

  /** What applications hear when the user drops the items. `time` is that of the pointer. */
  createEvent(time?: number) {
    const times = this.getItem().getShownTimes();
    const [start, end] = [toIso(times.start), toIso(times.end ?? times.start)];
    const contexts = this.#items.map((item) => getDragContext(this.#timeline, item));
    const value = time === undefined ? (this.kind === 'end' ? end : start) : toIso(time);
    return this.kind === 'move'
      ? EventFactory.newTimelineMoveEvent(contexts, value, start, end)
      : EventFactory.newTimelineResizeEvent(contexts, value, start, end, this.kind);
  }
}
