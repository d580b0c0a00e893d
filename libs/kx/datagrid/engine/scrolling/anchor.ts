import { findCommonDistance } from 'vdom-components/utils';
import { shiftSpan } from '../drawing/spans.ts';
import type { AxisWindow } from './axisWindow.ts';

interface VisibleLine {
  readonly index: number;
  /** Distance from the start of this row or column to the scroll position, in pixels. */
  readonly offset: number;
}

/**
 * Remembers the visible rows or columns, to keep most of them in place when others are inserted, removed or moved.
 */
export class Anchor {
  readonly #isAtStart: boolean;
  #lines: readonly VisibleLine[];
  /** Index of the row or column that takes the place of the visible ones if all of them are removed. */
  #next: number;

  constructor(
    private readonly window: AxisWindow,
    private readonly position: number,
    length: number,
  ) {
    this.#isAtStart = position <= 0;
    const first = window.indexAt(position);
    const count = window.has(first) ? Math.min(window.end - 1, window.indexAt(position + length)) - first + 1 : 1;
    this.#next = first;
    this.#lines = Array.from({ length: count }, (_each, at) => ({
      index: first + at,
      offset: position - window.positionOf(first + at),
    }));
  }

  /**
   * Scroll position at which the remembered rows or columns haven't moved on the screen. Stays 0 at the very start of
   * the data, so that users see what is inserted there.
   */
  get scrollPosition(): number {
    if (this.#isAtStart) return 0;
    const positions = this.#lines.map(({ index, offset }) => this.window.positionOf(index) + offset);
    if (positions.length === 0) return this.window.positionOf(this.#next);
    return Math.max(0, this.position + findCommonDistance(positions.map((each) => each - this.position)));
  }

  shift(at: number, by: number): void {
    this.#lines = this.#lines.flatMap(({ index, offset }) => {
      const left = shiftSpan(index, 1, at, by);
      return left ? { index: left.index, offset } : [];
    });
    const [first] = this.#lines;
    // Rows that are inserted where all visible ones were removed take their place.
    if (first) this.#next = first.index;
    else if (by < 0) this.#next = shiftSpan(this.#next, 1, at, by)?.index ?? at;
    else if (at < this.#next) this.#next += by;
  }
}
