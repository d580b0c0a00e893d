import { PRESS_HOLD_THRESHOLD } from '../../kernel/dom/recentInput.ts';
import { followPointer } from './followPointer.ts';
import { type DirectionFilter, isFlick, isStill, matchesDirection, type Stroke, strokeBetween } from './stroke.ts';

/** Gestures to recognize. */
export interface GestureOptions {
  readonly tap?: boolean;
  /** Minimum duration of a press, in milliseconds. */
  readonly press?: number;
  readonly swipe?: DirectionFilter;
  readonly pan?: DirectionFilter;
}

/** Every "panstart" is followed by a "panend", no matter how the pan ends. */
export type GestureType = 'tap' | 'press' | 'swipe' | 'panstart' | 'panmove' | 'panend';

export interface Gesture extends Stroke {
  readonly type: GestureType;
  /** "mouse", "touch" or "pen". */
  readonly pointerType: string;
  /** Element on which the pointer was pressed. */
  readonly target: EventTarget | null;
  readonly originalEvent: PointerEvent;
}

/** Follows a pointer from the moment it is pressed until it is released, and reports its gestures. */
export class PointerTrack {
  readonly #target: EventTarget | null;
  readonly #stopFollowing: () => void;
  readonly #pressTimer: ReturnType<typeof setTimeout> | undefined;
  #lastEvent: PointerEvent;
  #state: 'still' | 'pressed' | 'moving' | 'panning' = 'still';

  constructor(
    private readonly start: PointerEvent,
    private readonly options: GestureOptions,
    private readonly callback: (gesture: Gesture) => void,
  ) {
    this.#target = start.target;
    this.#lastEvent = start;
    const move = (event: PointerEvent) => this.#move(event);
    this.#stopFollowing = followPointer(start, { move, end: (last) => this.#end(last) });
    if (options.press !== undefined) this.#pressTimer = setTimeout(() => this.#press(), options.press);
  }

  /** Ends the recognition. A pan in progress is reported as ended. */
  cancel(): void {
    this.#stopFollowing();
  }

  get #stroke(): Stroke {
    return strokeBetween(this.start, this.#lastEvent);
  }

  #report(type: GestureType): void {
    const { pointerType } = this.start;
    this.callback({ ...this.#stroke, type, pointerType, target: this.#target, originalEvent: this.#lastEvent });
  }

  #press(): void {
    this.#state = 'pressed';
    // Uses the first event, because a finger never stays completely still, and only the default of the first event can
    // reliably be prevented.
    this.#lastEvent = this.start;
    this.#report('press');
  }

  #move(event: PointerEvent): void {
    this.#lastEvent = event;
    if (this.#state === 'panning') {
      this.#report('panmove');
    } else if (this.#state === 'still' && !isStill(this.#stroke)) {
      clearTimeout(this.#pressTimer);
      const { pan } = this.options;
      this.#state = pan && matchesDirection(this.#stroke, pan) ? 'panning' : 'moving';
      if (this.#state === 'panning') this.#report('panstart');
    }
  }

  /** Without an event, the pointer was canceled, so the gesture can't be a tap or a swipe. */
  #end(last?: PointerEvent): void {
    // A quick finger may be lifted without a previous move event.
    if (last && this.#state === 'still') this.#move(last);
    clearTimeout(this.#pressTimer);
    this.#lastEvent = last ?? this.#lastEvent;
    const { tap, swipe } = this.options;
    const state = this.#state;
    if (state === 'panning') this.#report('panend');
    if (!last) return;
    if (state === 'still') {
      if (tap && this.#stroke.time < PRESS_HOLD_THRESHOLD) this.#report('tap');
    } else if (state !== 'pressed' && swipe && matchesDirection(this.#stroke, swipe) && isFlick(this.#stroke)) {
      this.#report('swipe');
    }
  }
}
