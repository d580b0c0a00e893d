import { applyMutationToRead } from '../applyMutation.ts';
import { offsetAfterChange } from '../array/changes.ts';
import type { FetchListBlock, FetchListIterator, FetchListParameters, Item } from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import type { FilterOptions } from '../filter/definition.ts';
import { itemsOf } from '../iteration.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import type { EditBuffer } from './editBuffer.ts';
import { MergedRows } from './mergedRows.ts';

/** Goes through the rows of a provider as the edits leave them, also while these change. */
export class BufferedIteration<Row> implements FetchListIterator<unknown, Row> {
  readonly #blocks: FetchListIterator<unknown, Row>;
  readonly #edits: EditBuffer<Row>;
  readonly #options: FilterOptions;
  #parameters: FetchListParameters;
  /** As the provider gave them. */
  #rows: Item<unknown, Row>[] = [];
  /** Those among them that came or changed by events. Where rows are sorted, a later block may bring them again. */
  #changed = new KeyAwareSet<unknown>();
  #isOver = false;
  #merged: MergedRows<Row>;
  /** Of the edits that are merged. */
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
    this.#merged = new MergedRows(edits, parameters, options);
  }

  /** All rows so far. The array grows, and is another one after each change. */
  get items(): readonly Item<unknown, Row>[] {
    if (this.#version !== this.#edits.version) this.#merge();
    return this.#merged.items;
  }

  /** How many rows more there are than the provider gave. */
  get surplus(): number {
    return this.items.length - this.#rows.length;
  }

  async next(): Promise<FetchListBlock<unknown, Row>> {
    const { size = -1 } = this.#parameters;
    const wanted = Math.max(1, size);
    for (let isStuck = false; !isStuck && !this.#isOver && this.items.length - this.#offset < wanted; ) {
      isStuck = !(await this.#readOn());
    }
    const rows = this.items.slice(this.#offset, size > 0 ? this.#offset + size : undefined);
    this.#offset += rows.length;
    const [data, metadata] = [rows.map((item) => item.data), rows.map((item) => item.metadata)];
    const done = this.#isOver && this.#offset === this.items.length;
    return { value: { fetchParameters: this.#parameters, data, metadata }, done };
  }

  /** False when the event does not tell enough. */
  follow(detail: MutationDetail<unknown, Row>): boolean {
    const rows = applyMutationToRead(this.#rows, detail, this.#isOver);
    if (!rows) return false;
    this.#rows = [...rows];
    const changed = new KeyAwareSet([...this.#changed, ...(detail.add?.keys ?? []), ...(detail.update?.keys ?? [])]);
    this.#changed = new KeyAwareSet(rows.map(({ metadata }) => metadata.key).filter((key) => changed.has(key)));
    this.#merge();
    return true;
  }

  /** False when nothing came. */
  async #readOn(): Promise<boolean> {
    const { value, done } = await this.#blocks.next();
    const rows = itemsOf(value).filter(({ metadata }) => !this.#changed.has(metadata.key));
    // Some providers sort by criteria of their own too.
    const { sortCriteria = this.#parameters.sortCriteria } = value.fetchParameters;
    const isSortedAnew = sortCriteria !== this.#parameters.sortCriteria;
    if (isSortedAnew) this.#parameters = { ...this.#parameters, sortCriteria };
    if (isSortedAnew || this.#version !== this.#edits.version) this.#merge();
    this.#isOver = done;
    for (const row of rows) this.#rows.push(row);
    this.#merged.append(rows, done);
    return value.data.length > 0;
  }

  #merge(): void {
    const before = this.#merged.items;
    this.#version = this.#edits.version;
    this.#merged = new MergedRows(this.#edits, this.#parameters, this.#options);
    this.#merged.append(this.#rows, this.#isOver);
    this.#offset = offsetAfterChange(this.#offset, before, this.#merged.items);
  }
}
