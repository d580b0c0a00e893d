import { applyMutationToRead } from '../applyMutation.ts';
import { offsetAfterChange } from '../array/changes.ts';
import type { FetchListBlock, FetchListIterator, FetchListParameters, Item } from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import type { FilterOptions } from '../filter/definition.ts';
import { itemsOf } from '../iteration.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import type { EditBuffer } from './editBuffer.ts';
import { MergedRows } from './mergedRows.ts';

/** Iterates over a provider's rows with the edits applied, even if rows or edits change in the meantime. */
export class BufferedIteration<Row> implements FetchListIterator<unknown, Row> {
  readonly #blocks: FetchListIterator<unknown, Row>;
  readonly #edits: EditBuffer<Row>;
  readonly #options: FilterOptions;
  #parameters: FetchListParameters;
  /** Rows without edits, as returned by the provider. */
  #rows: Item<unknown, Row>[] = [];
  /** Rows that were added or changed by events. If rows are sorted, a later block can contain them again. */
  #changedKeys = new KeyAwareSet<unknown>();
  #isOver = false;
  #mergedRows: MergedRows<Row>;
  /** Version of the edits in `#mergedRows`. */
  #version: number;
  #offset = 0;

  constructor(
    blocks: FetchListIterator<unknown, Row>,
    edits: EditBuffer<Row>,
    parameters: FetchListParameters,
    options: FilterOptions,
  ) {
    this.#blocks = blocks;
    this.#edits = edits;
    this.#parameters = parameters;
    this.#options = options;
    this.#version = edits.version;
    this.#mergedRows = new MergedRows(edits, parameters, options);
  }

  /** All rows so far. Fetching more rows appends to the array, and other changes replace it. */
  get items(): readonly Item<unknown, Row>[] {
    if (this.#version !== this.#edits.version) this.#merge();
    return this.#mergedRows.items;
  }

  /** Number of rows with edits applied, minus the number of rows from the provider. */
  get surplus(): number {
    return this.items.length - this.#rows.length;
  }

  async next(): Promise<FetchListBlock<unknown, Row>> {
    const { size = -1 } = this.#parameters;
    const minCount = Math.max(1, size);
    for (let isBlockEmpty = false; !isBlockEmpty && !this.#isOver && this.items.length - this.#offset < minCount; ) {
      isBlockEmpty = !(await this.#readMore());
    }
    const rows = this.items.slice(this.#offset, size > 0 ? this.#offset + size : undefined);
    this.#offset += rows.length;
    const [data, metadata] = [rows.map((item) => item.data), rows.map((item) => item.metadata)];
    const done = this.#isOver && this.#offset === this.items.length;
    return { value: { fetchParameters: this.#parameters, data, metadata }, done };
  }

  /** Updates the rows that have been read so far. Returns false if the event doesn't contain enough data. */
  applyEvent(detail: MutationDetail<unknown, Row>): boolean {
    const rows = applyMutationToRead(this.#rows, detail, this.#isOver);
    if (!rows) return false;
    this.#rows = [...rows];
    const changed = new KeyAwareSet([
      ...this.#changedKeys,
      ...(detail.add?.keys ?? []),
      ...(detail.update?.keys ?? []),
    ]);
    this.#changedKeys = new KeyAwareSet(rows.map(({ metadata }) => metadata.key).filter((key) => changed.has(key)));
    this.#merge();
    return true;
  }

  /** Returns false if no rows have arrived. */
  async #readMore(): Promise<boolean> {
    const { value, done } = await this.#blocks.next();
    const rows = itemsOf(value).filter(({ metadata }) => !this.#changedKeys.has(metadata.key));
    // Some providers also sort by their own criteria.
    const { sortCriteria = this.#parameters.sortCriteria } = value.fetchParameters;
    const hasNewOrder = sortCriteria !== this.#parameters.sortCriteria;
    if (hasNewOrder) this.#parameters = { ...this.#parameters, sortCriteria };
    if (hasNewOrder || this.#version !== this.#edits.version) this.#merge();
    this.#isOver = done;
    for (const row of rows) this.#rows.push(row);
    this.#mergedRows.append(rows, done);
    return value.data.length > 0;
  }

  #merge(): void {
    const itemsBefore = this.#mergedRows.items;
    this.#version = this.#edits.version;
    this.#mergedRows = new MergedRows(this.#edits, this.#parameters, this.#options);
    this.#mergedRows.append(this.#rows, this.#isOver);
    this.#offset = offsetAfterChange(this.#offset, itemsBefore, this.#mergedRows.items);
  }
}
