import { PRESS_HOLD_THRESHOLD } from '../../kernel/dom/recentInput.ts';
import { goes, isFlick, isStill, type Stroke, strokeBetween, type Way } from './stroke.ts';

/** What to recognise. */
export interface GestureOptions {
  readonly tap?: boolean;
  /** How long a pointer stays down until it is a press, in milliseconds. */
  readonly press?: number;
  readonly swipe?: Way;
  readonly pan?: Way;
}

/** Every "panstart" is followed by a "panend", whatever ends the pan. */
export type GestureType = 'tap' | 'press' | 'swipe' | 'panstart' | 'panmove' | 'panend';

export interface Gesture extends Stroke {
  readonly type: GestureType;
  /** "mouse", "touch" or "pen". */
  readonly pointerType: string;
  /** Where the pointer came down. */
  readonly target: EventTarget | null;
  readonly originalEvent: PointerEvent;
}

/** Follows one pointer from when it comes down until it goes, and tells what gestures it makes. */
export class PointerTrack {
  readonly #target: EventTarget | null;
  readonly #ended = new AbortController();
  readonly #pressTimer: ReturnType<typeof setTimeout> | undefined;
  #last: PointerEvent;
  #state: 'still' | 'pressed' | 'moving' | 'panning' = 'still';

  constructor(
    private readonly start: PointerEvent,
    private readonly options: GestureOptions,
    private readonly tell: (gesture: Gesture) => void,
  ) {
    this.#target = start.target;
    this.#last = start;
    const { signal } = this.#ended;
    document.addEventListener('pointermove', (event) => this.#move(event), { capture: true, signal });
    document.addEventListener('pointerup', (event) => this.#release(event), { capture: true, signal });
    document.addEventListener('pointercancel', () => this.cancel(), { capture: true, signal });
    if (options.press !== undefined) this.#pressTimer = setTimeout(() => this.#press(), options.press);
  }

  /** The pointer makes no gesture, or no further one. */
  cancel(): void {
    if (this.#ended.signal.aborted) return;
    this.#end();
    if (this.#state === 'panning') this.#tell('panend');
  }

  get #stroke(): Stroke {
    return strokeBetween(this.start, this.#last);
  }

  #tell(type: GestureType): void {
    const { pointerType } = this.start;
    this.tell({ ...this.#stroke, type, pointerType, target: this.#target, originalEvent: this.#last });
  }

  #end(): void {
    clearTimeout(this.#pressTimer);
    this.#ended.abort();
  }

  #press(): void {
    this.#state = 'pressed';
    // A finger never stays quite still, and its first event is the one that listeners can prevent for sure.
    this.#last = this.start;
    this.#tell('press');
  }

  #move(event: PointerEvent): void {
    if (event.pointerId !== this.start.pointerId) return;
    this.#last = event;
    if (this.#state === 'panning') {
      this.#tell('panmove');
    } else if (this.#state === 'still' && !isStill(this.#stroke)) {
      clearTimeout(this.#pressTimer);
      const { pan } = this.options;
      this.#state = pan && goes(this.#stroke, pan) ? 'panning' : 'moving';
      if (this.#state === 'panning') this.#tell('panstart');
    }
  }

  #release(event: PointerEvent): void {
    if (event.pointerId !== this.start.pointerId) return;
    // A quick finger may have come up without a move before.
    if (this.#state === 'still') this.#move(event);
    this.#last = event;
    this.#end();
    const { tap, swipe } = this.options;
    const state = this.#state;
    if (state === 'panning') this.#tell('panend');
    if (state === 'still') {
      if (tap && this.#stroke.time < PRESS_HOLD_THRESHOLD) this.#tell('tap');
    } else if (state !== 'pressed' && swipe && goes(this.#stroke, swipe) && isFlick(this.#stroke)) {
      this.#tell('swipe');
    }
  }
}
