import {
  DataCache,
  type DataProvider,
  type FetchListIterator,
  type FetchListParameters,
  type Item,
} from 'kxs/kxdataprovider';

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

/** Rows in a block. */
const DEFAULT_FETCH_SIZE = 25;

/** What a list gets that has not asked yet: as many of these as come first. */
const firstRows: RowRange = { offset: 0, count: DEFAULT_FETCH_SIZE };

/** What goes on until other rows are asked for from the start. */
interface Reading {
  readonly iterator: FetchListIterator;
  /** Those that came so far. */
  readonly rows: DataCache;
  /** So many are read whatever the list asks for. */
  readonly least: number;
  isOver: boolean;
  /** A block is on its way. */
  isBusy: boolean;
  /** Rows came, went or changed in the meantime. */
  isStale?: boolean;
}

/** Reads the rows of a provider block by block, as far as a list needs them, and tells it of the range that it asks for. */
export class ListReader {
  #reading: Reading | undefined;
  #wanted = firstRows;
  /** Stands for the latest range that is on its way. Others come too late. */
  #fetching: object | undefined;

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
    this.#wanted = firstRows;
    await this.#begin(1);
  }

  /**
   * Reads the rows again as far as the list has them, since some came, went or changed. Until they are there, the list keeps
   * those that it shows.
   */
  async readAgain(): Promise<void> {
    const before = this.#reading;
    // Nobody has looked at them yet.
    if (!before) return;
    if (before.isBusy || this.#fetching) before.isStale = true;
    else await this.#begin(Math.max(before.least, before.rows.size));
  }

  /** Has the rows told that a list needs. */
  readonly loadRange = async (range: RowRange): Promise<void> => {
    const reading = this.#reading;
    if (!reading) return this.start();
    this.#wanted = range;
    return this.#answer(reading);
  };

  /** Forgets what was read. What is still on its way counts no more. */
  stop(): void {
    this.#reading = undefined;
    this.#fetching = undefined;
  }

  async #begin(least: number): Promise<void> {
    try {
      const blocks = this.provider.fetchFirst({ ...this.query, size: DEFAULT_FETCH_SIZE });
      const iterator = blocks[Symbol.asyncIterator]();
      this.#reading = { iterator, rows: new DataCache(), least, isOver: false, isBusy: false };
    } catch (error) {
      this.tell({ status: 'error', error });
      return;
    }
    await this.#answer(this.#reading);
  }

  #isEnough({ rows, least, isOver }: Reading): boolean {
    const { offset, count } = this.#wanted;
    const end = this.#wanted === firstRows ? 0 : offset + count;
    return isOver || rows.size >= Math.max(least, end);
  }

  /** Reads as far as the list needs, which may ask for other rows meanwhile, and then fetches what it asked for last. */
  async #answer(reading: Reading): Promise<void> {
    if (!this.#isEnough(reading)) {
      if (reading.isBusy) return;
      reading.isBusy = true;
      try {
        while (reading === this.#reading && !this.#isEnough(reading)) {
          const block = await reading.iterator.next();
          reading.rows.add(block);
          reading.isOver = block.done;
        }
      } catch (error) {
        if (reading !== this.#reading) return;
        if (reading.least === 1 && reading.rows.size === 0) this.#reading = undefined;
        this.tell({ status: 'error', error });
        return;
      } finally {
        reading.isBusy = false;
      }
    }
    if (reading === this.#reading) void this.#fetch(reading);
  }

  async #fetch(reading: Reading): Promise<void> {
    const { offset, count } = this.#wanted;
    const totalSize = reading.rows.size;
    // The provider would be asked again for rows that nobody has read yet.
    const size = Math.max(0, Math.min(count, totalSize - offset));
    const fetching = {};
    this.#fetching = fetching;
    try {
      // A size of 0 would be that of all rows for some providers.
      const rows = size > 0 && (await this.provider.fetchByOffset({ ...this.query, offset, size }));
      if (fetching !== this.#fetching) return;
      const { results, done } = rows || { results: [], done: false };
      const sizePrecision = done || reading.isOver ? 'exact' : 'atLeast';
      this.#fetching = undefined;
      this.tell({ status: 'success', data: { offset, data: results, totalSize, sizePrecision } });
      if (reading.isStale) void this.readAgain();
    } catch (error) {
      if (fetching !== this.#fetching) return;
      this.#fetching = undefined;
      this.tell({ status: 'error', error });
    }
  }
}
