import {
  DataCache,
  type DataProvider,
  type FetchListIterator,
  type FetchListParameters,
  type Item,
} from 'kxs/kxdataprovider';

/** Rows of the range that the list requested last, starting at `offset`. */
export interface ListRange {
  readonly offset: number;
  readonly data: readonly Item[];
  /** Number of rows that the provider has delivered so far. If `sizePrecision` is "exact", there are no more rows. */
  readonly totalSize: number;
  readonly sizePrecision: 'exact' | 'atLeast';
}

export type ListState =
  | { readonly status: 'loading'; readonly data: null }
  | { readonly status: 'success'; readonly data: ListRange }
  | { readonly status: 'error'; readonly error: unknown };

export interface RowRange {
  readonly offset: number;
  readonly count: number;
}

export const loading: ListState = { status: 'loading', data: null };

/** Number of rows in a block. */
const DEFAULT_FETCH_SIZE = 25;

/** Range until the list requests one: the rows of the first block. */
const firstRows: RowRange = { offset: 0, count: DEFAULT_FETCH_SIZE };

/** A pass over the provider's rows. Reading them again from the start is a new pass. */
interface Reading {
  readonly iterator: FetchListIterator;
  /** Rows read so far. */
  readonly rows: DataCache;
  /** Minimum number of rows to read, even if the list requests fewer. */
  readonly minRows: number;
  isComplete: boolean;
  /** True while a block is being fetched. */
  isBusy: boolean;
  /** True if rows were added, removed or changed during the pass. */
  isStale?: boolean;
}

/**
 * Reads a provider's rows block by block, as far as a list needs them, and reports those in the range that the list
 * requests.
 */
export class ListReader {
  #reading: Reading | undefined;
  #requestedRange = firstRows;
  /** Identifies the latest request for a range. Responses to earlier ones are ignored. */
  #latestFetch: object | undefined;

  constructor(
    private readonly provider: DataProvider,
    private readonly query: Omit<FetchListParameters, 'size'>,
    private readonly report: (state: ListState) => void,
  ) {}

  get hasStarted(): boolean {
    return this.#reading !== undefined;
  }

  /** Starts reading at the first row. */
  async start(): Promise<void> {
    this.report(loading);
    this.#requestedRange = firstRows;
    await this.#startReading(1);
  }

  /**
   * Reads all loaded rows again, because some were added, removed or changed. The list keeps the old ones until the new
   * ones arrive.
   */
  async reload(): Promise<void> {
    const before = this.#reading;
    // The list hasn't requested any rows yet.
    if (!before) return;
    if (before.isBusy || this.#latestFetch) before.isStale = true;
    else await this.#startReading(Math.max(before.minRows, before.rows.size));
  }

  /** Reads and reports the rows that a list needs. */
  readonly loadRange = async (range: RowRange): Promise<void> => {
    const reading = this.#reading;
    if (!reading) return this.start();
    this.#requestedRange = range;
    return this.#loadRequestedRange(reading);
  };

  /** Discards all rows. Responses that are still pending will be ignored. */
  stop(): void {
    this.#reading = undefined;
    this.#latestFetch = undefined;
  }

  async #startReading(minRows: number): Promise<void> {
    try {
      const blocks = this.provider.fetchFirst({ ...this.query, size: DEFAULT_FETCH_SIZE });
      const iterator = blocks[Symbol.asyncIterator]();
      this.#reading = { iterator, rows: new DataCache(), minRows, isComplete: false, isBusy: false };
    } catch (error) {
      this.report({ status: 'error', error });
      return;
    }
    await this.#loadRequestedRange(this.#reading);
  }

  #isEnough({ rows, minRows, isComplete }: Reading): boolean {
    const { offset, count } = this.#requestedRange;
    const end = this.#requestedRange === firstRows ? 0 : offset + count;
    return isComplete || rows.size >= Math.max(minRows, end);
  }

  /**
   * Reads as far as the list needs, then fetches the range that the list requested last, which may have changed while
   * reading.
   */
  async #loadRequestedRange(reading: Reading): Promise<void> {
    if (!this.#isEnough(reading)) {
      if (reading.isBusy) return;
      reading.isBusy = true;
      try {
        while (reading === this.#reading && !this.#isEnough(reading)) {
          const block = await reading.iterator.next();
          reading.rows.add(block);
          reading.isComplete = block.done;
        }
      } catch (error) {
        if (reading !== this.#reading) return;
        if (reading.minRows === 1 && reading.rows.size === 0) this.#reading = undefined;
        this.report({ status: 'error', error });
        return;
      } finally {
        reading.isBusy = false;
      }
    }
    if (reading === this.#reading) void this.#fetch(reading);
  }

  async #fetch(reading: Reading): Promise<void> {
    const { offset, count } = this.#requestedRange;
    const totalSize = reading.rows.size;
    // Only includes rows that were read. For unread rows, the provider would send another request.
    const size = Math.max(0, Math.min(count, totalSize - offset));
    const fetching = {};
    this.#latestFetch = fetching;
    try {
      // Some providers take a size of 0 as a request for all rows.
      const rows = size > 0 && (await this.provider.fetchByOffset({ ...this.query, offset, size }));
      if (fetching !== this.#latestFetch) return;
      const { results, done } = rows || { results: [], done: false };
      const sizePrecision = done || reading.isComplete ? 'exact' : 'atLeast';
      this.#latestFetch = undefined;
      this.report({ status: 'success', data: { offset, data: results, totalSize, sizePrecision } });
      if (reading.isStale) void this.reload();
    } catch (error) {
      if (fetching !== this.#latestFetch) return;
      this.#latestFetch = undefined;
      this.report({ status: 'error', error });
    }
  }
}
