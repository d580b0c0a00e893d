import { shiftSpan } from '../drawing/spans.ts';
import type { AxisWindow } from './axisWindow.ts';

/** Remembers what the user sees first along an axis, so that it stays in sight when others come and go around it. */
export class Anchor {
  readonly #isAtStart: boolean;
  #index: number;
  #offset: number;

  constructor(
    private readonly window: AxisWindow,
    place: number,
  ) {
    this.#isAtStart = place <= 0;
    this.#index = window.indexAt(place);
    this.#offset = place - window.placeOf(this.#index);
  }

  /** Where to scroll for it. Users who are at the beginning see what comes there. */
  get place(): number {
    return this.#isAtStart ? 0 : this.window.placeOf(this.#index) + this.#offset;
  }

  shift(at: number, by: number): void {
    const left = shiftSpan(this.#index, 1, at, by);
    this.#index = left?.index ?? at;
    if (!left) this.#offset = 0;
  }
}
