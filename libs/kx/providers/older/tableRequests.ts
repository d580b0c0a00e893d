import {
  PagingTableDataSource,
  type TableDataSource,
  type TableFetchOptions,
  type TableRows,
} from './tableDataSource.ts';

export interface TableAnswer<Key, Row> {
  readonly rows: Partial<TableRows<Key, Row>>;
  /** As many rows as were asked for, if there are so many. Rows that the source sent by itself may be fewer. */
  readonly isFull: boolean;
}

interface Waiting<Key, Row> {
  resolve(answer: TableAnswer<Key, Row> | Promise<TableAnswer<Key, Row>>): void;
  reject(reason: unknown): void;
  readonly options: TableFetchOptions;
  /** Not so for those that came while the source fetched by itself. */
  readonly isSent: boolean;
  /** What a "sync" event brought before the source has answered. */
  rows?: Partial<TableRows<Key, Row>>;
}

/**
 * By source the requests that have no rows yet, each with its sender. Every view of a source hears of rows that come for
 * another one: if they took those for news, they would have each other fetch without end.
 */
const openRequests = new WeakMap<object, Map<object, object>>();

/**
 * Asks a table source for rows, which may come as the answer or with a "sync" event, and tells such events from those that
 * bring news.
 */
export class TableRequests<Key, Row> {
  readonly isPaging: boolean;
  readonly #source: TableDataSource<Key, Row>;
  /** For the next "sync" event. */
  readonly #waiting = new Set<Waiting<Key, Row>>();
  /** Those whose own "sync" event may come before their answer. */
  readonly #running = new Set<Waiting<Key, Row>>();
  readonly #open: Map<object, object>;
  /** The source fetches by itself, and will tell when it has the rows. */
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
      // When somebody turns the page meanwhile, the rows of the new one are wanted.
      if (!isSent || this.isPaging) this.#waiting.add(waiting);
      if (!isSent) return;
      this.#open.set(request, this);
      this.#send(waiting).catch(reject);
    });
    // Only after all views have heard of the rows.
    const close = () => this.#open.delete(request);
    answer.then(close, close);
    return answer;
  }

  noteRequest(): void {
    if (this.#open.size === 0) this.#isSourceFetching = true;
  }

  /** What a "sync" event is: the echo of a request, rows that somebody waits for, or news. */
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
      // What the source fetched by itself may be rows that were read before.
      const isWanted = isSent || !options.startIndex || options.startIndex === rows.startIndex;
      // Without rows, it tells only that they can be fetched now.
      resolve(rows.keys && isWanted ? { rows, isFull: false } : this.fetch(options));
    }
    return 'awaited';
  }

  fail(reason: unknown): void {
    this.#isSourceFetching = false;
    for (const { reject } of this.#takeWaiting()) reject(reason);
  }

  /** Callers that still wait learn that there are no more rows. */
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
      // Some sources answer nothing when they have no rows.
      resolve({ rows: rows ?? {}, isFull: true });
    } catch (reason) {
      this.#waiting.delete(waiting);
      throw reason;
    } finally {
      this.#running.delete(waiting);
    }
  }
}
