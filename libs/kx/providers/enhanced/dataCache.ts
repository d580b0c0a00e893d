import type { FetchByOffsetResults, FetchListBlock } from '../contract.ts';
import { ReadRows } from '../iteration.ts';

/** Rows that an iteration has returned, in order. */
export class DataCache<Key = unknown, Row = unknown> {
  readonly #rows = new ReadRows<Key, Row>();
  #isComplete = false;

  get size(): number {
    return this.#rows.items.length;
  }

  add({ value, done }: FetchListBlock<Key, Row>): void {
    this.#rows.add(value);
    this.#isComplete = done;
  }

  /** Returns undefined if the cache doesn't contain the whole range. */
  find(offset: number, size = -1): Pick<FetchByOffsetResults<Key, Row>, 'results' | 'done'> | undefined {
    const { items } = this.#rows;
    const start = Math.max(0, offset);
    const end = size > 0 ? start + size : Number.POSITIVE_INFINITY;
    if (!this.#isComplete && end > items.length) return undefined;
    return { results: items.slice(start, end), done: this.#isComplete && end >= items.length };
  }
}
