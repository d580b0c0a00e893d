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
}

/**
 * Asks a table source for rows, which may come as the answer or with a later "sync" event, and tells such events from
 * those that bring news.
 */
export class TableRequests<Key, Row> {
  readonly isPaging: boolean;
  readonly #source: TableDataSource<Key, Row>;
  /** For the next "sync" event. */
  readonly #waiting = new Set<Waiting<Key, Row>>();
  #running = 0;
  /** Requests whose own "sync" event is to come. */
  #echoes = 0;
  /** The source fetches by itself, and will tell when it has the rows. */
  #isSourceFetching = false;

  constructor(source: TableDataSource<Key, Row>) {
    this.#source = source;
    this.isPaging = source instanceof PagingTableDataSource;
  }

  fetch(options: TableFetchOptions): Promise<TableAnswer<Key, Row>> {
    return new Promise((resolve, reject) => {
      const waiting = { resolve, reject, options };
      // When somebody turns the page meanwhile, the rows of the new one are wanted.
      if (this.#isSourceFetching || this.isPaging) this.#waiting.add(waiting);
      if (this.#isSourceFetching) return;
      this.#send(options).then(
        (rows) => {
          if (rows === null) {
            if (!this.isPaging) this.#waiting.add(waiting);
            return;
          }
          this.#waiting.delete(waiting);
          // Some sources answer nothing when they have no rows.
          resolve({ rows: rows ?? {}, isFull: true });
        },
        (reason: unknown) => {
          this.#waiting.delete(waiting);
          reject(reason);
        },
      );
    });
  }

  noteRequest(): void {
    if (this.#running === 0) this.#isSourceFetching = true;
  }

  /** What a "sync" event is: the echo of a request, rows that somebody waits for, or news. */
  receive(rows: Partial<TableRows<Key, Row>>): 'echo' | 'awaited' | 'news' {
    const waiting = this.#takeWaiting();
    if (this.#echoes > 0 && waiting.length === 0) return 'echo';
    const isAwaited = this.#isSourceFetching || waiting.length > 0;
    this.#isSourceFetching = false;
    for (const { resolve, options } of waiting) {
      // Without rows, it tells only that they can be fetched now.
      resolve(rows.keys ? { rows, isFull: false } : this.fetch(options));
    }
    return isAwaited ? 'awaited' : 'news';
  }

  fail(reason: unknown): void {
    this.#isSourceFetching = false;
    for (const { reject } of this.#takeWaiting()) reject(reason);
  }

  /** Callers that still wait learn that there are no more rows. */
  end(): void {
    for (const { resolve } of this.#takeWaiting()) resolve({ rows: {}, isFull: true });
  }

  #takeWaiting(): readonly Waiting<Key, Row>[] {
    const waiting = [...this.#waiting];
    this.#waiting.clear();
    return waiting;
  }

  async #send(options: TableFetchOptions): Promise<TableRows<Key, Row> | null> {
    const echoes = this.isPaging || options.silent ? 0 : 1;
    this.#running++;
    this.#echoes += echoes;
    try {
      return await this.#source.fetch({ ...options });
    } finally {
      this.#running--;
      this.#echoes -= echoes;
    }
  }
}
