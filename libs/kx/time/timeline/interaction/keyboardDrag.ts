import type { ToolkitKeyboardEvent } from '../../../plx/input/keyboardEvent.ts';
import type { DragKind, TimeShift } from '../../interaction/dragKind.ts';
import { DragStep } from '../../interaction/dragStep.ts';
import type { TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import { ItemDrag } from './itemDrag.ts';

/** A drag by the arrows. */
export class KeyboardDrag {
  readonly drag: ItemDrag;
  /** What was on show when it began. */
  readonly viewStart: number | undefined;
  readonly #timeline: Timeline;
  readonly #step: DragStep;
  #shift: TimeShift = (time) => time;

  constructor(timeline: Timeline, item: TimelineItem, kind: DragKind) {
    this.#timeline = timeline;
    this.viewStart = timeline.getViewportStartTime();
    this.drag = new ItemDrag(timeline, item, kind);
    this.#step = new DragStep(timeline.getTimeAxis().getScale());
  }

  /** Returns whether the key means anything to it. */
  handleKey(event: ToolkitKeyboardEvent): boolean {
    const direction = this.#timeline.getNavigation().getDirection(event.keyCode);
    if (direction === 0) return this.#step.handleKey(event);
    this.#stepTime(direction === 1 ? 'next' : 'previous');
    return true;
  }

  /** As far as the item stays in the range, and doesn't end before it starts. */
  #stepTime(direction: 'next' | 'previous'): void {
    const timeline = this.#timeline;
    const { kind } = this.drag;
    const item = this.drag.getItem();
    const { start, end = start } = item.getShownTimes();
    const scale = this.#step.getScale();
    const step: TimeShift = (time) => timeline.getTimeAxis().getAdjacentDate(time, scale, direction).getTime();
    const [nextStart, nextEnd] = [kind === 'end' ? start : step(start), kind === 'start' ? end : step(end)];
    if (nextStart >= nextEnd || nextStart < timeline.getStartTime() || nextEnd > timeline.getEndTime()) return;
    const before = this.#shift;
    this.#shift = (time) => step(before(time));
    this.drag.moveBy(this.#shift);
    timeline.scrollItemIntoView(item);
  }
}
