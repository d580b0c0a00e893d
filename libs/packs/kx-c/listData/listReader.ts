import type { DataProvider, FetchListIterator, FetchListParameters, Item } from 'kxs/kxdataprovider';

/** The rows from `offset` on that a list asked for last. */
export interface ListRange {
  readonly offset: number;
  readonly data: readonly Item[];
  /** How many rows the provider has delivered so far; with "exact", there are no others. */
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

/** Rows in the first block. */
const DEFAULT_FETCH_SIZE = 25;

/** What goes on until other rows are asked for from the start. */
interface Reading {
  readonly iterator: FetchListIterator;
  /** How many rows came so far. */
  count: number;
  isOver: boolean;
  /** A block is on its way. */
  isBusy: boolean;
  /** Rows came, went or changed in the meantime. */
  isStale?: boolean;
}

/** Reads the rows of a provider block by block, as far as a list needs them, and tells it of each range that it asks for. */
export class ListReader {
  #reading: Reading | undefined;
  /** The latest request for rows. Answers to others come too late. */
  #latest: RowRange | undefined;

  constructor(
    private readonly provider: DataProvider,
    private readonly query: Omit<FetchListParameters, 'size'>,
    private readonly tell: (state: ListState) => void,
  ) {}

  get hasStarted(): boolean {
    return this.#reading !== undefined;
  }

  /** Reads from the first row on. */
  async start(): Promise<void> {
    this.tell(loading);
    let reading: Reading | undefined;
    try {
      reading = this.#begin();
      await this.#read(reading, 1);
      if (reading === this.#reading)
        void this.#fetch({ offset: 0, count: Math.min(reading.count, DEFAULT_FETCH_SIZE) });
    } catch (error) {
      if (reading !== this.#reading) return;
      this.#reading = undefined;
      this.tell({ status: 'error', error });
    }
  }

  /**
   * Reads the rows again as far as the list has them, since some came, went or changed. Until they are there, the list keeps
   * those that it shows.
   */
  async readAgain(): Promise<void> {
    const before = this.#reading;
    // Nobody has looked at them yet.
    if (!before) return;
    if (before.isBusy) {
      before.isStale = true;
      return;
    }
    const { offset, count } = this.#latest ?? { offset: 0, count: 0 };
    let reading: Reading | undefined;
    try {
      reading = this.#begin();
      await this.#read(reading, Math.max(1, before.count));
      if (reading !== this.#reading) return;
      const available = Math.max(0, reading.count - offset);
      void this.#fetch({ offset, count: Math.min(Math.max(count, DEFAULT_FETCH_SIZE), available) });
    } catch (error) {
      if (!reading || reading === this.#reading) this.tell({ status: 'error', error });
    }
  }

  /** Has the rows told that a list needs. While a block is on its way, the list asks again once that has come. */
  readonly loadRange = async ({ offset, count }: RowRange): Promise<void> => {
    const reading = this.#reading;
    if (!reading) return this.start();
    const end = offset + count;
    if (end > reading.count && !reading.isOver) {
      if (reading.isBusy) return;
      try {
        await this.#read(reading, end);
      } catch (error) {
        if (reading === this.#reading) this.tell({ status: 'error', error });
        return;
      }
    }
    // Rows that nobody has read yet would be asked of the provider anew.
    const available = Math.max(0, Math.min(count, reading.count - offset));
    if (reading === this.#reading) void this.#fetch({ offset, count: available });
  };

  /** Forgets what was read. What is still on its way counts no more. */
  stop(): void {
    this.#reading = undefined;
    this.#latest = undefined;
  }

  #begin(): Reading {
    const rows = this.provider.fetchFirst({ ...this.query, size: DEFAULT_FETCH_SIZE });
    this.#reading = { iterator: rows[Symbol.asyncIterator](), count: 0, isOver: false, isBusy: false };
    return this.#reading;
  }

  /** Reads until there are as many rows, or no more. */
  async #read(reading: Reading, wanted: number): Promise<void> {
    reading.isBusy = true;
    try {
      while (reading === this.#reading && reading.count < wanted && !reading.isOver) {
        const { value, done } = await reading.iterator.next();
        reading.count += value.data.length;
        reading.isOver = done;
      }
    } finally {
      reading.isBusy = false;
    }
  }

  async #fetch(range: RowRange): Promise<void> {
    const { offset, count } = range;
    this.#latest = range;
    try {
      // A size of 0 would be that of all rows for some providers.
      const rows = count > 0 && (await this.provider.fetchByOffset({ ...this.query, offset, size: count }));
      const reading = this.#reading;
      if (!reading || range !== this.#latest) return;
      const { results, done } = rows || { results: [], done: false };
      const sizePrecision = done || reading.isOver ? 'exact' : 'atLeast';
      this.tell({ status: 'success', data: { offset, data: results, totalSize: reading.count, sizePrecision } });
      if (reading.isStale) void this.readAgain();
    } catch (error) {
      if (range === this.#latest) this.tell({ status: 'error', error });
    }
  }
}
