import { BaseEvent } from '../baseEvent.ts';
import { ToolkitTouch } from './touch.ts';

/** Tracks the fingers on a component. */
export interface TouchTracker {
  /** Removes the fingers that were lifted with this event. */
  postEventBubble(event: ToolkitTouchEvent): void;
}

/**
 * Events that can't start a long press. Stored here, because each handler of an event gets its own `ToolkitTouchEvent`.
 */
const eventsWithoutHold = new WeakSet<Event>();

const wrapTouches = (touches: TouchList): readonly ToolkitTouch[] => [...touches].map((one) => new ToolkitTouch(one));

/** Touch event. Touches that the system cancels count as lifted. Exported as `TouchEvent`. */
export class ToolkitTouchEvent extends BaseEvent<TouchEvent> {
  static readonly TOUCHSTART = 'touchstart';
  static readonly TOUCHMOVE = 'touchmove';
  static readonly TOUCHEND = 'touchend';
  static readonly TOUCHCANCEL = 'touchcancel';

  readonly touches: readonly ToolkitTouch[];
  readonly targetTouches: readonly ToolkitTouch[];
  readonly changedTouches: readonly ToolkitTouch[];
  #tracker: TouchTracker | undefined;

  constructor(native: TouchEvent) {
    super(native, native.type === ToolkitTouchEvent.TOUCHCANCEL ? ToolkitTouchEvent.TOUCHEND : native.type);
    this.touches = wrapTouches(native.touches);
    this.targetTouches = wrapTouches(native.targetTouches);
    this.changedTouches = wrapTouches(native.changedTouches);
  }

  blockTouchHold(): void {
    eventsWithoutHold.add(this.getNativeEvent());
  }

  isTouchHoldBlocked(): boolean {
    return eventsWithoutHold.has(this.getNativeEvent());
  }

  /** Whether no finger was down before. */
  isInitialTouch(): boolean {
    return this.touches.length === this.changedTouches.length;
  }

  setTouchManager(tracker: TouchTracker): void {
    this.#tracker = tracker;
  }

  /** Also removes the lifted fingers, because the listeners that would do so no longer get the event. */
  override stopPropagation(): void {
    super.stopPropagation();
    this.#tracker?.postEventBubble(this);
  }
}
