import { BaseEvent } from '../baseEvent.ts';
import { ToolkitTouch } from './touch.ts';

/** What follows the fingers of a component. */
export interface TouchFollower {
  /** Forgets the fingers that the event has lifted. */
  postEventBubble(event: ToolkitTouchEvent): void;
}

/** Events during which no finger can begin to be held, for all handlers. */
const holdBlocked = new WeakSet<Event>();

const wrapTouches = (touches: TouchList): readonly ToolkitTouch[] => [...touches].map((one) => new ToolkitTouch(one));

/** Input by fingers. Those that the system takes away count as lifted. Published as `TouchEvent`. */
export class ToolkitTouchEvent extends BaseEvent<TouchEvent> {
  static readonly TOUCHSTART = 'touchstart';
  static readonly TOUCHMOVE = 'touchmove';
  static readonly TOUCHEND = 'touchend';
  static readonly TOUCHCANCEL = 'touchcancel';

  readonly touches: readonly ToolkitTouch[];
  readonly targetTouches: readonly ToolkitTouch[];
  readonly changedTouches: readonly ToolkitTouch[];
  #follower: TouchFollower | undefined;

  constructor(native: TouchEvent) {
    super(native, native.type === ToolkitTouchEvent.TOUCHCANCEL ? ToolkitTouchEvent.TOUCHEND : native.type);
    this.touches = wrapTouches(native.touches);
    this.targetTouches = wrapTouches(native.targetTouches);
    this.changedTouches = wrapTouches(native.changedTouches);
  }

  blockTouchHold(): void {
    holdBlocked.add(this.getNativeEvent());
  }

  isTouchHoldBlocked(): boolean {
    return holdBlocked.has(this.getNativeEvent());
  }

  /** Whether no finger was down before. */
  isInitialTouch(): boolean {
    return this.touches.length === this.changedTouches.length;
  }

  setTouchManager(follower: TouchFollower): void {
    this.#follower = follower;
  }

  /** Listeners further out, which would forget the lifted fingers, don't get the event any more. */
  override stopPropagation(): void {
    super.stopPropagation();
    this.#follower?.postEventBubble(this);
  }
}
