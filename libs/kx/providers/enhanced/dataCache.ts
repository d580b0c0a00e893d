import type { FetchByOffsetResults, FetchListBlock, Item } from '../contract.ts';
import { itemsOf } from '../iteration.ts';

/** The rows that an iteration has delivered, in their order. */
export class DataCache<Key = unknown, Row = unknown> {
  readonly #items: Item<Key, Row>[] = [];
  #isComplete = false;

  add({ value, done }: FetchListBlock<Key, Row>): void {
    for (const item of itemsOf(value)) this.#items.push(item);
    this.#isComplete = done;
  }

  /** Undefined when the range goes on behind the rows that were delivered. */
  find(offset: number, size = -1): Pick<FetchByOffsetResults<Key, Row>, 'results' | 'done'> | undefined {
    const start = Math.max(0, offset);
    const end = size > 0 ? start + size : Number.POSITIVE_INFINITY;
    if (!this.#isComplete && end > this.#items.length) return undefined;
    return { results: this.#items.slice(start, end), done: this.#isComplete && end >= this.#items.length };
  }
}
