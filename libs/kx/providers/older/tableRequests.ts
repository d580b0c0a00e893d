import {
  PagingTableDataSource,
  type TableDataSource,
  type TableFetchOptions,
  type TableRows,
} from './tableDataSource.ts';

export interface TableAnswer<Key, Row> {
  readonly rows: Partial<TableRows<Key, Row>>;
  /**
   * True if these are as many rows as requested, or all that exist. False for rows from a "sync" event, which may be
   * fewer.
   */
  readonly isFull: boolean;
}

interface PendingRequest<Key, Row> {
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
  readonly #waitingRequests = new Set<PendingRequest<Key, Row>>();
  /** Requests whose own "sync" event may arrive before their response. */
  readonly #sentRequests = new Set<PendingRequest<Key, Row>>();
  readonly #unansweredRequests: Map<object, object>;
  /** True while the source fetches by itself. It sends a "sync" event when it has the rows. */
  #isSourceFetching = false;

  constructor(source: TableDataSource<Key, Row>) {
    this.#source = source;
    this.isPaging = source instanceof PagingTableDataSource;
    this.#unansweredRequests = openRequests.get(source) ?? new Map();
    openRequests.set(source, this.#unansweredRequests);
  }

  fetch(options: TableFetchOptions): Promise<TableAnswer<Key, Row>> {
    const isSent = !this.#isSourceFetching;
    const requestId = {};
    const answer = new Promise<TableAnswer<Key, Row>>((resolve, reject) => {
      const pendingRequest = { resolve, reject, options, isSent };
      // If the page changes in the meantime, the request is answered with the rows of the new page.
      if (!isSent || this.isPaging) this.#waitingRequests.add(pendingRequest);
      if (!isSent) return;
      this.#unansweredRequests.set(requestId, this);
      this.#send(pendingRequest).catch(reject);
    });
    // Only called after all adapters have received the rows.
    const close = () => this.#unansweredRequests.delete(requestId);
    answer.then(close, close);
    return answer;
  }

  noteRequest(): void {
    if (this.#unansweredRequests.size === 0) this.#isSourceFetching = true;
  }

  /** Classifies a "sync" event: the echo of a request, rows that a request is waiting for, or new data. */
  receive(rows: Partial<TableRows<Key, Row>>): 'echo' | 'awaited' | 'news' {
    const waitingRequests = this.#takeWaitingRequests();
    const isAwaited = this.#isSourceFetching || waitingRequests.length > 0;
    this.#isSourceFetching = false;
    if (!isAwaited) {
      for (const each of this.#sentRequests) each.rows = rows;
      const isFromOtherAdapter = [...this.#unansweredRequests.values()].some((sender) => sender !== this);
      return this.#sentRequests.size > 0 || isFromOtherAdapter ? 'echo' : 'news';
    }
    for (const { resolve, options, isSent } of waitingRequests) {
      // A source that fetches by itself may send rows that were already read.
      const isRequestedRange = isSent || !options.startIndex || options.startIndex === rows.startIndex;
      // An event without rows only means that they can be fetched now.
      resolve(rows.keys && isRequestedRange ? { rows, isFull: false } : this.fetch(options));
    }
    return 'awaited';
  }

  fail(reason: unknown): void {
    this.#isSourceFetching = false;
    for (const { reject } of this.#takeWaitingRequests()) reject(reason);
  }

  /** Answers waiting requests with an empty result, as if the source had no more rows. */
  end(): void {
    for (const { resolve } of this.#takeWaitingRequests()) resolve({ rows: {}, isFull: true });
    for (const [requestId, sender] of this.#unansweredRequests)
      if (sender === this) this.#unansweredRequests.delete(requestId);
  }

  #takeWaitingRequests(): readonly PendingRequest<Key, Row>[] {
    const waitingRequests = [...this.#waitingRequests];
    this.#waitingRequests.clear();
    return waitingRequests;
  }

  async #send(pendingRequest: PendingRequest<Key, Row>): Promise<void> {
    const { options, resolve } = pendingRequest;
    if (!this.isPaging && !options.silent) this.#sentRequests.add(pendingRequest);
    try {
      const rows = await this.#source.fetch({ ...options });
      if (rows === null) {
        if (pendingRequest.rows?.keys) resolve({ rows: pendingRequest.rows, isFull: false });
        else if (!this.isPaging) this.#waitingRequests.add(pendingRequest);
        return;
      }
      this.#waitingRequests.delete(pendingRequest);
      // Some sources return nothing if they have no rows.
      resolve({ rows: rows ?? {}, isFull: true });
    } catch (reason) {
      this.#waitingRequests.delete(pendingRequest);
      throw reason;
    } finally {
      this.#sentRequests.delete(pendingRequest);
    }
  }
}
