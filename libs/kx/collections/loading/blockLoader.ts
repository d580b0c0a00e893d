import { equals } from '../../kernel/keyUtils.ts';
import type { FetchListBlock, FetchListIterator, FetchListResult } from '../../providers/contract.ts';
import type { AdditionPart, MutationDetail, MutationPart } from '../../providers/events.ts';

/** `value` is undefined if no more rows may be loaded. */
export interface LoadedBlock<Key = unknown, Row = unknown> {
  readonly value?: FetchListResult<Key, Row>;
  readonly done?: boolean;
  /** `maxCount` and `maxCountLimit` are set when no more rows may be loaded. */
  readonly maxCount?: number;
  readonly maxCountLimit?: true;
}

export interface BlockLoaderOptions<Key, Row> {
  readonly iterator: FetchListIterator<Key, Row> | undefined;
  readonly maxCount: number;
  /** Number of rows that are already loaded. */
  readonly rowCount: number;
  /** Whether the row with this key is loaded. */
  readonly isLoaded: (key: Key) => boolean;
}

/** Loads the rows of a provider in blocks, one block at a time, up to a maximum number of rows. */
export class BlockLoader<Key = unknown, Row = unknown> {
  readonly #maxCount: number;
  readonly #isLoaded: (key: Key) => boolean;
  #rowCount: number;
  /** Undefined when there is nothing more to load. */
  #iterator: FetchListIterator<Key, Row> | undefined;
  #pending: Promise<LoadedBlock<Key, Row>> | undefined;

  constructor({ iterator, maxCount, rowCount, isLoaded }: BlockLoaderOptions<Key, Row>) {
    this.#iterator = iterator;
    this.#maxCount = maxCount;
    this.#rowCount = rowCount;
    this.#isLoaded = isLoaded;
  }

  get hasMore(): boolean {
    return this.#iterator !== undefined;
  }

  get isLoading(): boolean {
    return this.#pending !== undefined;
  }

  /** Continues with another iterator, even after the end. */
  continueWith(iterator: FetchListIterator<Key, Row> | undefined): void {
    this.#iterator = iterator;
  }

  /** Returns the block that is being fetched, or fetches the next one. After a failure, the next call tries again. */
  load(): Promise<LoadedBlock<Key, Row>> {
    if (this.#pending) return this.#pending;
    if (!this.#iterator || this.#rowCount >= this.#maxCount) {
      this.#iterator = undefined;
      return Promise.resolve({ maxCount: this.#maxCount, maxCountLimit: true });
    }
    this.#pending = this.#fetch(this.#iterator);
    return this.#pending;
  }

  /** Updates the number of loaded rows after a mutation. */
  updateRowCount({ remove, add }: MutationDetail<Key, Row>): void {
    if (!this.#iterator) return;
    if (remove) this.#rowCount -= this.#countRemoved(remove);
    if (add) this.#rowCount += this.#countAdded(add);
  }

  async #fetch(iterator: FetchListIterator<Key, Row>): Promise<LoadedBlock<Key, Row>> {
    try {
      const block = this.#trim(await iterator.next());
      if ((block.done || block.maxCountLimit) && this.#iterator === iterator) this.#iterator = undefined;
      return block;
    } finally {
      this.#pending = undefined;
    }
  }

  /** Drops rows that exceed the maximum. */
  #trim(block: FetchListBlock<Key, Row>): LoadedBlock<Key, Row> {
    const { value } = block;
    const count = value?.data.length ?? 0;
    const remainingCount = Math.max(this.#maxCount - this.#rowCount, 0);
    this.#rowCount += Math.min(count, remainingCount);
    if (count === 0 || count < remainingCount) return block;
    const limit = { maxCount: this.#maxCount, maxCountLimit: true } as const;
    if (count === remainingCount) return { ...block, ...limit };
    const { data, metadata, fetchParameters } = value;
    const fitting = {
      ...value,
      data: data.slice(0, remainingCount),
      metadata: metadata.slice(0, remainingCount),
      fetchParameters: fetchParameters && { ...fetchParameters, size: remainingCount },
    };
    return { ...block, value: fitting, ...limit };
  }

  #countRemoved({ keys, indexes }: MutationPart<Key, Row>): number {
    if (indexes) return indexes.filter((index) => index < this.#rowCount).length;
    return [...keys].filter(this.#isLoaded).length;
  }

  /** Counts only rows that were added among the loaded ones. Later rows arrive with their block. */
  #countAdded({ keys, indexes, addBeforeKeys, afterKeys }: AdditionPart<Key, Row>): number {
    if (indexes) {
      const inOrder = indexes.toSorted((first, second) => first - second);
      return inOrder.reduce((count, index) => (index < this.#rowCount + count ? count + 1 : count), 0);
    }
    const neighbours = addBeforeKeys ?? afterKeys ?? [];
    const added = [...keys];
    // Rows that are added together can be each other's neighbors.
    const isAmongLoaded = (neighbour: Key | null, depth = 0): boolean => {
      if (neighbour === null || depth > added.length) return false;
      const at = added.findIndex((key) => equals(key, neighbour));
      return at < 0 ? this.#isLoaded(neighbour) : isAmongLoaded(neighbours[at] ?? null, depth + 1);
    };
    return neighbours.filter((neighbour) => isAmongLoaded(neighbour)).length;
  }
}
