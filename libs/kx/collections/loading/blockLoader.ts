import { equals } from '../../kernel/keyUtils.ts';
import type { FetchListBlock, FetchListIterator, FetchListResult } from '../../providers/contract.ts';
import type { AdditionPart, MutationDetail, MutationPart } from '../../providers/events.ts';

/** Without a value, nothing was fetched: all rows that may be loaded are there. */
export interface LoadedBlock<Key = unknown, Row = unknown> {
  readonly value?: FetchListResult<Key, Row>;
  readonly done?: boolean;
  /** Both are there when no more rows may be loaded. */
  readonly maxCount?: number;
  readonly maxCountLimit?: true;
}

export interface BlockLoaderOptions<Key, Row> {
  readonly iterator: FetchListIterator<Key, Row> | undefined;
  readonly maxCount: number;
  /** Rows that are there already. */
  readonly rowCount: number;
  /** Whether a row is among those loaded. */
  readonly isLoaded: (key: Key) => boolean;
}

/** Loads the rows of a provider block by block, one at a time, up to a highest number of rows. */
export class BlockLoader<Key = unknown, Row = unknown> {
  readonly #maxCount: number;
  readonly #isLoaded: (key: Key) => boolean;
  #rowCount: number;
  /** Undefined once there is nothing more to load. */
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

  /** Goes on with another iterator, also after the end. */
  continueWith(iterator: FetchListIterator<Key, Row> | undefined): void {
    this.#iterator = iterator;
  }

  /** Callers that come while a block is on its way get that one. After a failure, the next call tries again. */
  load(): Promise<LoadedBlock<Key, Row>> {
    if (this.#pending) return this.#pending;
    if (!this.#iterator || this.#rowCount >= this.#maxCount) {
      this.#iterator = undefined;
      return Promise.resolve({ maxCount: this.#maxCount, maxCountLimit: true });
    }
    this.#pending = this.#fetch(this.#iterator);
    return this.#pending;
  }

  /** Keeps the number of rows in step with the provider. */
  count({ remove, add }: MutationDetail<Key, Row>): void {
    if (!this.#iterator) return;
    if (remove) this.#rowCount -= this.#countRemoved(remove);
    if (add) this.#rowCount += this.#countAdded(add);
  }

  async #fetch(iterator: FetchListIterator<Key, Row>): Promise<LoadedBlock<Key, Row>> {
    try {
      const block = this.#fit(await iterator.next());
      if ((block.done || block.maxCountLimit) && this.#iterator === iterator) this.#iterator = undefined;
      return block;
    } finally {
      this.#pending = undefined;
    }
  }

  /** Leaves out rows for which there is no room. */
  #fit(block: FetchListBlock<Key, Row>): LoadedBlock<Key, Row> {
    const { value } = block;
    const count = value?.data.length ?? 0;
    const room = Math.max(this.#maxCount - this.#rowCount, 0);
    this.#rowCount += Math.min(count, room);
    if (count === 0 || count < room) return block;
    const limit = { maxCount: this.#maxCount, maxCountLimit: true } as const;
    if (count === room) return { ...block, ...limit };
    const { data, metadata, fetchParameters } = value;
    const fitting = {
      ...value,
      data: data.slice(0, room),
      metadata: metadata.slice(0, room),
      fetchParameters: fetchParameters && { ...fetchParameters, size: room },
    };
    return { ...block, value: fitting, ...limit };
  }

  #countRemoved({ keys, indexes }: MutationPart<Key, Row>): number {
    if (indexes) return indexes.filter((index) => index < this.#rowCount).length;
    return [...keys].filter(this.#isLoaded).length;
  }

  /** Rows behind the loaded ones come with their block. */
  #countAdded({ keys, indexes, addBeforeKeys, afterKeys }: AdditionPart<Key, Row>): number {
    if (indexes) {
      const inOrder = indexes.toSorted((first, second) => first - second);
      return inOrder.reduce((count, index) => (index < this.#rowCount + count ? count + 1 : count), 0);
    }
    const neighbours = addBeforeKeys ?? afterKeys ?? [];
    const added = [...keys];
    // Rows that are added together may name each other.
    const isInside = (neighbour: Key | null, depth = 0): boolean => {
      if (neighbour === null || depth > added.length) return false;
      const at = added.findIndex((key) => equals(key, neighbour));
      return at < 0 ? this.#isLoaded(neighbour) : isInside(neighbours[at] ?? null, depth + 1);
    };
    return neighbours.filter((neighbour) => isInside(neighbour)).length;
  }
}
