import type { Displayable } from './displayable.ts';

/** The parts of a drawing between which the Tab key moves, usually a component and its legend, and the one that has the keyboard. */
export class KeyboardOrder {
  #order: readonly Displayable[] = [];
  #at = 0;

  set(order: readonly Displayable[]): void {
    this.#order = order;
    this.#at = 0;
  }

  get current(): Displayable | undefined {
    return this.#order[this.#at];
  }

  /** False for what is not in the order. */
  moveTo(node: Displayable | undefined): boolean {
    const at = node ? this.#order.indexOf(node) : -1;
    if (at < 0) return false;
    this.#at = at;
    return true;
  }

  /** Undefined, without any move, where there is none. */
  moveBy(step: 1 | -1): Displayable | undefined {
    const next = this.#order[this.#at + step];
    if (next) this.#at += step;
    return next;
  }

  /** Tab enters at the first part and, with Shift, at the last one. */
  enterBy({ key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>): void {
    if (key === 'Tab') this.#at = shiftKey ? Math.max(0, this.#order.length - 1) : 0;
  }
}
