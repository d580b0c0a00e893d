import type { FocusRing } from 'vdom-components/utils';
import { isClickedBy } from './press.ts';
import { getKeyTime, hasTypedSince } from './recentInput.ts';

/** Time that users need to notice that something else has taken the place of their target, in milliseconds. */
export const reactionTime = 400;

/** Remembers when the current row was removed, and another one took its place. */
export class Replacement {
  #time = Number.NEGATIVE_INFINITY;

  /** Whether keys may still be meant for the removed row. */
  get isUnexpected(): boolean {
    const noticeTime = this.#time + reactionTime;
    return getKeyTime() < noticeTime || hasTypedSince(noticeTime);
  }

  /** Whether the current row is there only because another one was removed. */
  get isUnchosen(): boolean {
    return this.#time > Number.NEGATIVE_INFINITY;
  }

  note(): void {
    this.#time = performance.now();
  }

  /**
   * Call this before a key is handled. If the new current row isn't marked, as after a click, the user can't know it
   * yet. Marks it, and gives the user time to notice.
   */
  reveal(ring: FocusRing): void {
    if (!this.isUnchosen || ring.isShown) return;
    ring.reveal();
    this.note();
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
  const replacement = new Replacement();
  replacement.note();
  const ignore = (event: KeyboardEvent) => {
    if (!isClickedBy(control, event.key) || !replacement.isUnexpected) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const leaving = new AbortController();
  control.addEventListener('keydown', ignore, { capture: true, signal: leaving.signal });
  control.focus({ preventScroll: true });
  control.addEventListener('blur', () => leaving.abort(), { once: true });
}
