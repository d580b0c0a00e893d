/*
 * Hands out the entries of one level of the tree in blocks, and asks the shared reading for more
 * rows when it runs out. Iterations over the same level share its array, but each has its own
 * offset. The iteration catches up with the current tree before and after it waits, because events
 * may have replaced that array.
 */
import { offsetAfterChange } from '../array/changes.ts';
import type { FetchListBlock, FetchListIterator, FetchListParameters, Item } from '../contract.ts';
import type { SectionReading } from './sectionReading.ts';
import type { SectionKey } from './sectionTree.ts';

/** Iterates over a section or the top level, and reads more rows if necessary. */
export class SectionIteration<Row, Section> implements FetchListIterator<unknown, Row | Section> {
  readonly #reading: SectionReading<Row, Section>;
  readonly #key: SectionKey | null;
  readonly #parameters: FetchListParameters;
  #items: readonly Item<unknown, Row | Section>[] = [];
  #offset = 0;

  constructor(reading: SectionReading<Row, Section>, key: SectionKey | null, parameters: FetchListParameters) {
    this.#reading = reading;
    this.#key = key;
    this.#parameters = parameters;
  }

  async next(): Promise<FetchListBlock<unknown, Row | Section>> {
    this.#catchUp();
    let outcome = 'read';
    // A block may contain only rows of other sections, so reading goes on until this level grows
    // or is complete. After 'nothing', the caller gets an empty block and can ask again.
    while (outcome === 'read' && this.#offset === this.#items.length && !this.#reading.isComplete(this.#key)) {
      outcome = await this.#reading.readMore();
      this.#catchUp();
    }
    const { size = -1 } = this.#parameters;
    // Doesn't wait to fill up `size`: with size 2 and three unread items, one call returns two and
    // the next returns one.
    const items = this.#items.slice(this.#offset, size > 0 ? this.#offset + size : undefined);
    this.#offset += items.length;
    const [data, metadata] = [items.map((item) => item.data), items.map((item) => item.metadata)];
    const isAtEnd = this.#offset === this.#items.length && this.#reading.isComplete(this.#key);
    return { value: { fetchParameters: this.#parameters, data, metadata }, done: isAtEnd || outcome === 'abandoned' };
  }

  /** Reading appends to the array, but other changes replace it. The offset then has to be adjusted. */
  #catchUp(): void {
    const items = this.#reading.tree.levels.get(this.#key)?.items ?? [];
    if (items === this.#items) return;
    this.#offset = offsetAfterChange(this.#offset, this.#items, items);
    this.#items = items;
  }
}
