import {
  PagingTableDataSource,
  type TableDataSource,
  type TableFetchOptions,
  type TableRows,
} from './tableDataSource.ts';

export interface TableAnswer<Key, Row> {
  readonly rows: Partial<TableRows<Key, Row>>;
  /**
   * True if no rows are missing: these are as many as requested, or all that exist. Rows that the source sent by itself
   * may be fewer.
   */
  readonly isFull: boolean;
}

interface Waiting<Key, Row> {
  resolve(answer: TableAnswer<Key, Row> | Promise<TableAnswer<Key, Row>>): void;
  reject(reason: unknown): void;
  readonly options: TableFetchOptions;
  /** False if the source was already fetching by itself. */
  readonly isSent: boolean;
  /** Rows from a "sync" event that arrived before the response. */
  rows?: Partial<TableRows<Key, Row>>;
}

/**
 * Unanswered requests of each source, with the adapter that sent them. All adapters of a source receive the rows that
 * one of them has requested. If these counted as new data, the adapters would refresh each other in an endless loop.
 */
const openRequests = new WeakMap<object, Map<object, object>>();

/**
 * Requests rows from a table source. The rows arrive in the response or with a "sync" event. Distinguishes such events
 * from those with new data.
 */
export class TableRequests<Key, Row> {
  readonly isPaging: boolean;
  readonly #source: TableDataSource<Key, Row>;
  /** Requests that wait for the next "sync" event. */
  readonly #waiting = new Set<Waiting<Key, Row>>();
  /** Requests whose own "sync" event may arrive before their response. */
  readonly #running = new Set<Waiting<Key, Row>>();
  readonly #open: Map<object, object>;
  /** True while the source fetches by itself. It sends a "sync" event when it has the rows. */
  #isSourceFetching = false;

  constructor(source: TableDataSource<Key, Row>) {
    this.#source = source;
    this.isPaging = source instanceof PagingTableDataSource;
    this.#open = openRequests.get(source) ?? new Map();
    openRequests.set(source, this.#open);
  }

  fetch(options: TableFetchOptions): Promise<TableAnswer<Key, Row>> {
    const isSent = !this.#isSourceFetching;
    const request = {};
    const answer = new Promise<TableAnswer<Key, Row>>((resolve, reject) => {
      const waiting = { resolve, reject, options, isSent };
      // If the page changes in the meantime, the rows of the new page are needed.
      if (!isSent || this.isPaging) this.#waiting.add(waiting);
      if (!isSent) return;
      this.#open.set(request, this);
      this.#send(waiting).catch(reject);
    });
    // Only called after all adapters have received the rows.
    const close = () => this.#open.delete(request);
    answer.then(close, close);
    return answer;
  }

  noteRequest(): void {
    if (this.#open.size === 0) this.#isSourceFetching = true;
  }

  /** Classifies a "sync" event: the echo of a request, rows that a request is waiting for, or new data. */
  receive(rows: Partial<TableRows<Key, Row>>): 'echo' | 'awaited' | 'news' {
    const waiting = this.#takeWaiting();
    const isAwaited = this.#isSourceFetching || waiting.length > 0;
    this.#isSourceFetching = false;
    if (!isAwaited) {
      for (const each of this.#running) each.rows = rows;
      const isOfOthers = [...this.#open.values()].some((sender) => sender !== this);
      return this.#running.size > 0 || isOfOthers ? 'echo' : 'news';
    }
    for (const { resolve, options, isSent } of waiting) {
      // The source may have fetched rows that were already read.
      const isWanted = isSent || !options.startIndex || options.startIndex === rows.startIndex;
      // An event without rows only means that they can be fetched now.
      resolve(rows.keys && isWanted ? { rows, isFull: false } : this.fetch(options));
    }
    return 'awaited';
  }

  fail(reason: unknown): void {
    this.#isSourceFetching = false;
    for (const { reject } of this.#takeWaiting()) reject(reason);
  }

  /** Answers waiting requests without rows, which means that there are no more. */
  end(): void {
    for (const { resolve } of this.#takeWaiting()) resolve({ rows: {}, isFull: true });
    for (const [request, sender] of this.#open) if (sender === this) this.#open.delete(request);
  }

  #takeWaiting(): readonly Waiting<Key, Row>[] {
    const waiting = [...this.#waiting];
    this.#waiting.clear();
    return waiting;
  }

  async #send(waiting: Waiting<Key, Row>): Promise<void> {
    const { options, resolve } = waiting;
    if (!this.isPaging && !options.silent) this.#running.add(waiting);
    try {
      const rows = await this.#source.fetch({ ...options });
      if (rows === null) {
        if (waiting.rows?.keys) resolve({ rows: waiting.rows, isFull: false });
        else if (!this.isPaging) this.#waiting.add(waiting);
        return;
      }
      this.#waiting.delete(waiting);
      // Some sources return nothing if they have no rows.
      resolve({ rows: rows ?? {}, isFull: true });
    } catch (reason) {
      this.#waiting.delete(waiting);
      throw reason;
    } finally {
      this.#running.delete(waiting);
    }
  }
}
