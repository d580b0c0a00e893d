import { shiftSpan } from '../drawing/spans.ts';
import type { AxisWindow } from './axisWindow.ts';

/** Remembers the first visible row or column, to keep it in place when others are inserted or removed. */
export class Anchor {
  readonly #isAtStart: boolean;
  #index: number;
  #offset: number;

  constructor(
    private readonly window: AxisWindow,
    index: number,
  ) {
    this.#isAtStart = index <= 0;
    this.#index = window.indexAt(index);
    this.#offset = index - window.placeOf(this.#index);
  }

  /** Scroll position that keeps it in place. Users at the very start see what is inserted there. */
  get place(): number {
    return this.#isAtStart ? 0 : this.window.placeOf(this.#index) + this.#offset;
  }

  shift(at: number, by: number): void {
    const left = shiftSpan(this.#index, 1, at, by);
    this.#index = left?.index ?? at;
    if (!left) this.#offset = 0;
  }
}
