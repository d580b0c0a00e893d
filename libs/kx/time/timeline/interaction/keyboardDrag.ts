/*
 * Lets the keyboard drag a timeline item: the timeline's navigation decides whether a key leads
 * forwards or backwards in time, and each step redraws the item before scrolling to it.
 */
import type { DragKind } from '../../interaction/dragKind.ts';
import { KeyboardDrag } from '../../interaction/keyboardDrag.ts';
import type { TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import { ItemDrag } from './itemDrag.ts';

export class ItemKeyboardDrag extends KeyboardDrag<Timeline, ItemDrag> {
  constructor(timeline: Timeline, item: TimelineItem, kind: DragKind) {
    super(timeline, new ItemDrag(timeline, item, kind));
  }

  protected override getDirection(keyCode: number): 'next' | 'previous' | undefined {
    const direction = this.component.getNavigation().getDirection(keyCode);
    // Keys across the time axis give 0, which isn't a step.
    if (direction === 0) return undefined;
    return direction === 1 ? 'next' : 'previous';
  }

  protected override show(): void {
    this.drag.moveBy(this.shift);
    this.component.scrollItemIntoView(this.drag.getItem());
  }
}
