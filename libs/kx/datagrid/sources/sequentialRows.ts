import type { FetchListIterator, Item } from '../../providers/contract.ts';
import { itemsOf } from '../../providers/iteration.ts';

/** The rows of a provider that can only go on: what was read so far stays, and the rest is read when it is wanted. */
export class SequentialRows {
  #items: Item[] = [];
  #iterator: FetchListIterator | undefined;
  #reading: Promise<void> | undefined;
  #isOver = false;

  constructor(private readonly begin: (size: number) => FetchListIterator) {}

  /** Undefined while more may follow. */
  get count(): number | undefined {
    return this.#isOver ? this.#items.length : undefined;
  }

  async fetch(start: number, count: number): Promise<readonly Item[]> {
    while (!this.#isOver && this.#items.length < start + count) {
      // Callers that come while a block is on its way wait for the same one.
      this.#reading ??= this.#readBlock(count).finally(() => {
        this.#reading = undefined;
      });
      await this.#reading;
    }
    return this.#items.slice(start, start + count);
  }

  remove(indexes: readonly number[]): void {
    const gone = new Set(indexes);
    this.#items = this.#items.filter((_item, index) => !gone.has(index));
  }

  /** Rows behind the last one that was read come with the next block, as long as there is one. */
  insert(index: number, item: Item): void {
    const { length } = this.#items;
    if (index < length || (this.#isOver && index === length)) this.#items.splice(index, 0, item);
  }

  update(index: number, item: Item): void {
    if (index >= 0 && index < this.#items.length) this.#items[index] = item;
  }

  async #readBlock(size: number): Promise<void> {
    try {
      this.#iterator ??= this.begin(size);
      const { value, done } = await this.#iterator.next();
      this.#items.push(...itemsOf(value));
      this.#isOver = done;
    } catch (reason) {
      // An iterator that has failed says that it is over when it is asked again, so the next attempt starts over.
      this.#iterator = undefined;
      this.#items = [];
      throw reason;
    }
  }
}
