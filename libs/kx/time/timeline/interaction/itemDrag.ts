/*
 * Tracks a drag that moves items or resizes them, and builds the event that reports it. Each
 * movement is a function from old to new time, applied to the items' own times and not to the
 * previous result, so movements don't add up. The items carry the temporary times until the drag
 * ends, and the last shift is kept to be applied again when the data changes.
 */
import type { Point } from '../../../plx/geom/point.ts';
import { EventFactory } from '../../../plx/input/eventFactory.ts';
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import { getDraggedItems, type TimeDrag } from '../../interaction/timeDrag.ts';
import { getDragContext } from '../items/itemTexts.ts';
import type { ItemTimes, TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import { MIN_DURATION_EVENT } from '../timelineStyles.ts';

const toIso = (time: number) => new Date(time).toISOString();

/** Returns the new times of a dragged item. A drag never makes it shorter than `minDuration`, in milliseconds. */
export function getDraggedTimes(
  { start, end }: ItemTimes,
  kind: DragKind,
  shift: TimeShift,
  minDuration: number,
): ItemTimes {
  // An item without an end has nothing to resize, so each kind of drag moves it.
  if (kind === 'move' || end === undefined) return { start: shift(start), end: end === undefined ? end : shift(end) };
  // An item that is already shorter than the minimum may keep its length. For one from 0 to 100
  // with a minimum of 30, dragging the start to 90 stops at 70; if it only lasts 20, the start
  // can't go past 0.
  const shortest = Math.min(minDuration, end - start);
  if (kind === 'start') return { start: Math.min(shift(start), end - shortest), end };
  return { start, end: Math.max(shift(end), start + shortest) };
}

/** Items that are moved to another time, or an item whose start or end is dragged. */
export class ItemDrag implements TimeDrag {
  readonly kind: DragKind;
  readonly #timeline: Timeline;
  readonly #items: readonly [TimelineItem, ...TimelineItem[]];
  #shift: TimeShift = (time) => time;
  #isShowingOriginalTimes = false;

  constructor(timeline: Timeline, item: TimelineItem, kind: DragKind) {
    this.#timeline = timeline;
    this.kind = kind;
    const [first, ...others] = getDraggedItems(item, timeline.getSelectedItems());
    // When resizing, other selected items take part only if they are spans. The first item stays
    // in any case, so the list is never empty.
    this.#items = [first, ...others.filter((other) => kind === 'move' || other.isSpan())];
    // The initial shift changes nothing, but gives the items drag times from the beginning.
    this.moveBy(this.#shift);
  }

  getItem(): TimelineItem {
    return this.#items[0];
  }

  getCount(): number {
    return this.#items.length;
  }

  getTimes(): { readonly start: number; readonly end: number } {
    const { start, end = start } = this.getItem().getShownTimes();
    return { start, end };
  }

  /** A shorter item would be invisible. */
  getLeastDuration(): number {
    const timeline = this.#timeline;
    // Converts a minimum in pixels to time. If 1000 pixels show 10,000,000 milliseconds, each
    // pixel counts for 10,000.
    return (MIN_DURATION_EVENT * (timeline.getEndTime() - timeline.getStartTime())) / timeline.getContentLength();
  }

  getText(): string {
    return this.getItem().getLabel();
  }

  getTooltipPlace(): Point {
    return this.getItem().getKeyboardTooltipLocation();
  }

  /** Shows the items at their original times, changed by `shift`. */
  moveBy(shift: TimeShift): void {
    this.#shift = shift;
    this.#isShowingOriginalTimes = false;
    const minDuration = this.getLeastDuration();
    for (const item of this.#items) item.setDragTimes(getDraggedTimes(item.getTimes(), this.kind, shift, minDuration));
  }

  showOriginalTimes(): void {
    // The flag avoids clearing the times again on repeated calls, and keeps followData from
    // bringing the shift back. The next moveBy resets it.
    if (!this.#isShowingOriginalTimes) for (const item of this.#items) item.setDragTimes(undefined);
    this.#isShowingOriginalTimes = true;
  }

  /**
   * Returns false if any dragged item is gone from the timeline, so the drag can't continue.
   * Otherwise the last shift is applied to the items' current times.
   */
  followData(): boolean {
    const items = new Set(this.#timeline.getItems());
    if (!this.#items.every((item) => items.has(item))) return false;
    if (!this.#isShowingOriginalTimes) this.moveBy(this.#shift);
    return true;
  }

  end(): void {
    for (const item of this.#items) item.setDragTimes(undefined);
  }

  createEvent(time?: number) {
    const times = this.getItem().getShownTimes();
    const [start, end] = [toIso(times.start), toIso(times.end ?? times.start)];
    const contexts = this.#items.map((item) => getDragContext(this.#timeline, item));
    // Without a given time, the value is the edge being dragged: the end for an end drag,
    // otherwise the start. An item without an end reports its start for both.
    const value = time === undefined ? (this.kind === 'end' ? end : start) : toIso(time);
    return this.kind === 'move'
      ? EventFactory.newTimelineMoveEvent(contexts, value, start, end)
      : EventFactory.newTimelineResizeEvent(contexts, value, start, end, this.kind);
  }
}
