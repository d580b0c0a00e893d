/*
 * Serves the rows of an array and records what callers ask for. Each `fetch` stores its options in
 * `fetches`, cuts its page with `window` and triggers `sync`. `sort` stores the criteria in
 * `sorts` and triggers its event but leaves the rows in their order, so tests can check requests
 * apart from sorted data.
 */
import {
  TableDataSource,
  type TableFetchOptions,
  type TableRow,
  type TableRows,
  type TableSort,
} from 'kxs/kxdatasource-common';

/** Table source with the rows of an array, for tests. It triggers an event for each fetch, as table sources do. */
export class ArrayTable<Row> extends TableDataSource<unknown, Row> {
  readonly fetches: TableFetchOptions[] = [];
  readonly sorts: TableSort[] = [];

  constructor(
    readonly rows: readonly Row[],
    readonly keyOf: (row: Row) => unknown,
    /** Whether the source knows its number of rows. */
    public isExact = true,
  ) {
    super(rows);
  }

  window({ startIndex = 0, pageSize = this.rows.length }: TableFetchOptions): TableRows<unknown, Row> {
    // `slice` stops at the end of the array: with 5 rows, a start of 4 and a page size of 3 give
    // one row.
    const data = this.rows.slice(startIndex, startIndex + pageSize);
    return { data, keys: data.map(this.keyOf), startIndex };
  }

  async fetch(options: TableFetchOptions = {}): Promise<TableRows<unknown, Row> | null> {
    this.fetches.push(options);
    const rows = this.window(options);
    this.handleEvent('sync', rows);
    return rows;
  }

  async get(key: unknown): Promise<TableRow<unknown, Row> | null> {
    const index = this.rows.findIndex((row) => this.keyOf(row) === key);
    // For an unknown key the index is -1, which reads undefined and leads to null.
    const data = this.rows[index];
    return data === undefined ? null : { data, key, index };
  }

  async sort(criteria: TableSort): Promise<void> {
    this.sorts.push(criteria);
    this.sortCriteria = criteria;
    this.handleEvent('sort', { header: criteria.key, direction: criteria.direction });
  }

  totalSize(): number {
    return this.rows.length;
  }

  totalSizeConfidence(): 'actual' | 'unknown' {
    return this.isExact ? 'actual' : 'unknown';
  }
}
