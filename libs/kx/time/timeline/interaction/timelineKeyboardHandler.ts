/*
 * Finds where the keyboard focus goes from an item or from a button that turns pages. A key code
 * first becomes a direction in time, which takes vertical timelines and right-to-left pages into
 * account. Keys along the axis step through the ordered items of one series, and keys across it
 * pick the item of the other series with the nearest start. An item without a neighbour keeps the
 * focus, unless a page button comes before it.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import { TimeComponentKeyboardHandler } from '../../component/timeComponentKeyboardHandler.ts';
import type { TimelineNavButton } from '../frame/navButton.ts';
import type { TimelineItem } from '../items/timelineItem.ts';
import type { Timeline } from '../timeline.ts';
import type { TimelineEventManager } from './timelineEventManager.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW } = ToolkitKeyboardEvent;

/** Arrow keys along the time axis lead from item to item, and those across it to the other series. */
export class TimelineKeyboardHandler extends TimeComponentKeyboardHandler<TimelineEventManager> {
  readonly #timeline: Timeline;

  constructor(eventManager: TimelineEventManager, timeline: Timeline) {
    super(eventManager);
    this.#timeline = timeline;
  }

  getNextOfItem(item: TimelineItem, event: BaseEvent): Peer {
    if (!(event instanceof ToolkitKeyboardEvent) || this.isMultiSelectEvent(event)) return item;
    const next = this.#getNeighbour(item, event.keyCode);
    // From the first item, the keyboard leads back to the buttons that turn pages.
    const isAtStart = !next && this.getDirection(event.keyCode) === -1;
    // The "next" button is the last one before the items, so going back reaches it first. Without
    // such a button, the item keeps the focus.
    if (!next) return (isAtStart && this.#timeline.getNavButton('next')) || item;
    this.#timeline.updateScrollForItemNavigation(next);
    return next;
  }

  /** The buttons that turn pages come before the items. */
  getNextOfButton(button: TimelineNavButton, event: BaseEvent): Peer | undefined {
    if (!(event instanceof ToolkitKeyboardEvent) || this.isMultiSelectEvent(event)) return button;
    const direction = this.getDirection(event.keyCode);
    if (direction === -1) return this.#timeline.getNavButton('previous');
    if (direction === 0) return undefined;
    // Going forwards, the order is "previous" button, "next" button, first item in view.
    return button.direction === 'previous' ? this.#timeline.getNavButton('next') : this.#timeline.getFirstItemInView();
  }

  /** Returns 1 for keys that lead to later times, -1 for earlier ones, and 0 for other keys. */
  getDirection(keyCode: number): -1 | 0 | 1 {
    const timeline = this.#timeline;
    if (timeline.isVertical()) return keyCode === DOWN_ARROW ? 1 : keyCode === UP_ARROW ? -1 : 0;
    // In right-to-left pages time runs to the left, so the left arrow leads to later items.
    const [earlierKey, laterKey] = timeline.isRTL() ? [RIGHT_ARROW, LEFT_ARROW] : [LEFT_ARROW, RIGHT_ARROW];
    return keyCode === laterKey ? 1 : keyCode === earlierKey ? -1 : 0;
  }

  #getNeighbour(item: TimelineItem, keyCode: number): TimelineItem | undefined {
    const direction = this.getDirection(keyCode);
    const items = item.series.getOrderedItems();
    // Past either end the index matches nothing: from the first item, 0 - 1 is -1, which gives
    // undefined. The item must be in the list, or else a step forwards would return the first
    // item.
    if (direction !== 0) return items[items.indexOf(item) + direction];
    const series = this.#timeline.getSeries();
    const isSecondSeries = series.indexOf(item.series) === 1;
    const [backKey, forwardKey] = this.#timeline.isVertical() ? [LEFT_ARROW, RIGHT_ARROW] : [UP_ARROW, DOWN_ARROW];
    const isMirrored = this.#timeline.isVertical() && this.#timeline.isRTL();
    // The first series is left with the forward key and the second with the back key. Mirroring
    // swaps them: in a vertical right-to-left timeline, the left arrow leads from the first series
    // to the second.
    if (keyCode !== (isSecondSeries !== isMirrored ? backKey : forwardKey)) return undefined;
    return getNearest(series[isSecondSeries ? 0 : 1]?.getOrderedItems() ?? [], item.getTimes().start);
  }
}

function getNearest(items: readonly TimelineItem[], time: number): TimelineItem | undefined {
  const getDistance = (item: TimelineItem | undefined) =>
    item ? Math.abs(item.getTimes().start - time) : Number.POSITIVE_INFINITY;
  // The comparison is strict, so the earlier item in the list wins a tie: for time 15 and starts
  // 10 and 20, it's the one at 10. An empty list gives undefined.
  return items.reduce<TimelineItem | undefined>(
    (nearest, item) => (getDistance(item) < getDistance(nearest) ? item : nearest),
    undefined,
  );
}
