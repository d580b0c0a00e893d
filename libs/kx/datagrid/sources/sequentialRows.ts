import { equals } from '../../kernel/keyUtils.ts';
import type { FetchListIterator, Item } from '../../providers/contract.ts';
import { itemsOf } from '../../providers/iteration.ts';

/**
 * Rows of a provider that can only be read in order. Caches the rows that were read, and reads more when they are
 * needed.
 */
export class SequentialRows {
  #items: Item[] = [];
  #iterator: FetchListIterator | undefined;
  #pendingRead: Promise<void> | undefined;
  #isUnread = true;
  #isComplete = false;

  constructor(private readonly createIterator: (size: number) => FetchListIterator) {}

  /** Undefined until all rows have been read. */
  get all(): readonly Item[] | undefined {
    return this.#isComplete ? this.#items : undefined;
  }

  /** True until the first rows are requested. */
  get isUnread(): boolean {
    return this.#isUnread;
  }

  /** With `readsAll`, reads the other rows, too, so that their number is known. */
  async fetch(start: number, count: number, readsAll = false): Promise<readonly Item[]> {
    while (!this.#isComplete && (readsAll || this.#items.length < start + count)) {
      // If a block is already being read, other callers wait for the same one.
      this.#pendingRead ??= this.#readBlock(count).finally(() => {
        this.#pendingRead = undefined;
      });
      await this.#pendingRead;
    }
    return this.#items.slice(start, start + count);
  }

  remove(indexes: readonly number[]): void {
    const removed = new Set(indexes);
    this.#items = this.#items.filter((_item, index) => !removed.has(index));
  }

  /** Rows that are inserted after the cached ones arrive with the next block, if there is one. */
  insert(index: number, item: Item): void {
    const { length } = this.#items;
    if (index < length || (this.#isComplete && index === length)) this.#items.splice(index, 0, item);
  }

  /** Replaces a cached row, wherever it is. The provider's indexes may include changes that aren't applied yet. */
  update(item: Item): void {
    const index = this.#items.findIndex(({ metadata }) => equals(metadata.key, item.metadata.key));
    if (index >= 0) this.#items[index] = item;
  }

  async #readBlock(size: number): Promise<void> {
    this.#isUnread = false;
    try {
      this.#iterator ??= this.createIterator(size);
      const { value, done } = await this.#iterator.next();
      this.#items.push(...itemsOf(value));
      this.#isComplete = done;
    } catch (reason) {
      // After an error, an iterator claims to be done, so the next attempt starts over.
      this.#iterator = undefined;
      this.#items = [];
      throw reason;
    }
  }
}
