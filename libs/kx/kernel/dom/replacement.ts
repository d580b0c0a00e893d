import { isClickedBy } from './press.ts';

/** Time that users need to notice that something else has taken the place of their target, in milliseconds. */
const reactionTime = 400;

/** Remembers when the current row was removed, and another one took its place. */
export class Replacement {
  #time = Number.NEGATIVE_INFINITY;

  /** Whether keys may still be meant for the removed row. */
  get isUnexpected(): boolean {
    return performance.now() - this.#time < reactionTime;
  }

  note(): void {
    this.#time = performance.now();
  }

  /** Call this when the user has chosen the current row. */
  forget(): void {
    this.#time = Number.NEGATIVE_INFINITY;
  }
}

/**
 * Focuses the control that takes the place of a removed one. At first, it ignores keys that were meant for that one.
 */
export function focusReplacement(control: HTMLElement): void {
  const ignore = (event: KeyboardEvent) => {
    if (!isClickedBy(control, event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  control.addEventListener('keydown', ignore, { capture: true, signal: AbortSignal.timeout(reactionTime) });
  control.focus({ preventScroll: true });
}
