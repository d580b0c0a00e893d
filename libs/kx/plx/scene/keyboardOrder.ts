import type { Displayable } from './displayable.ts';

/**
 * Components of a drawing between which the Tab key moves, usually a chart and its legend, and the one that has the
 * keyboard focus.
 */
export class KeyboardOrder {
  #order: readonly Displayable[] = [];
  #currentIndex = 0;

  set(order: readonly Displayable[]): void {
    this.#order = order;
    this.#currentIndex = 0;
  }

  get current(): Displayable | undefined {
    return this.#order[this.#currentIndex];
  }

  /** Returns false if the node isn't in the order. */
  moveTo(node: Displayable | undefined): boolean {
    const index = node ? this.#order.indexOf(node) : -1;
    if (index < 0) return false;
    this.#currentIndex = index;
    return true;
  }

  /** Moves to the next or previous component. If there is none, returns undefined and doesn't move. */
  moveBy(step: 1 | -1): Displayable | undefined {
    const next = this.#order[this.#currentIndex + step];
    if (next) this.#currentIndex += step;
    return next;
  }

  /** Tab enters at the first component, Shift+Tab at the last. */
  enterWithKey({ key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>): void {
    if (key === 'Tab') this.#currentIndex = shiftKey ? Math.max(0, this.#order.length - 1) : 0;
  }
}
