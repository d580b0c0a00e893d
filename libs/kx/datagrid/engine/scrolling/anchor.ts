import { shiftSpan } from '../drawing/spans.ts';
import type { AxisWindow } from './axisWindow.ts';

/** Remembers the first visible row or column, to keep it in place when others are inserted or removed. */
export class Anchor {
  readonly #isAtStart: boolean;
  #index: number;
  #offset: number;

  constructor(
    private readonly window: AxisWindow,
    position: number,
  ) {
    this.#isAtStart = position <= 0;
    this.#index = window.indexAt(position);
    this.#offset = position - window.positionOf(this.#index);
  }

  /**
   * Scroll position at which the remembered row or column hasn't moved on the screen. Stays 0 at the very start of the
   * data, so that users see what is inserted there.
   */
  get scrollPosition(): number {
    return this.#isAtStart ? 0 : this.window.positionOf(this.#index) + this.#offset;
  }

  shift(at: number, by: number): void {
    const left = shiftSpan(this.#index, 1, at, by);
    this.#index = left?.index ?? at;
    if (!left) this.#offset = 0;
  }
}
