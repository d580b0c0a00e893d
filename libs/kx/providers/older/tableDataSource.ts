import { EventSourceBase } from '../../kernel/eventSource.ts';

/** A source also answers in here: afterwards, callers find the window that they got. */
export interface TableFetchOptions {
  startIndex?: number | undefined;
  /** All rows when it is not above 0. */
  pageSize?: number | undefined;
  readonly silent?: boolean | undefined;
  readonly fetchType?: string | undefined;
  refresh?: boolean | undefined;
}

export function noteWindow(options: TableFetchOptions, startIndex: number, pageSize: number): void {
  options.startIndex = startIndex;
  options.pageSize = pageSize > 0 ? pageSize : -1;
  options.refresh = true;
}

export interface TableRows<Key = unknown, Row = unknown> {
  readonly data: readonly Row[];
  readonly keys: readonly Key[];
  /** What is known of the rows besides, such as their places in a tree. */
  readonly metadata?: readonly object[];
  readonly startIndex: number;
}

export interface TableRow<Key = unknown, Row = unknown> {
  readonly data: Row;
  readonly key: Key;
  readonly index: number;
  readonly metadata?: object;
}

/** Parallel lists. */
export interface TableRowChange<Key = unknown, Row = unknown> {
  readonly data: readonly Row[];
  readonly keys: readonly Key[];
  readonly metadata?: readonly object[];
  readonly indexes: readonly number[];
}

export interface TableSort {
  readonly key: string;
  readonly direction: 'ascending' | 'descending';
}

export interface TableSourceEvents<Key = unknown, Row = unknown> {
  readonly add: TableRowChange<Key, Row>;
  readonly remove: TableRowChange<Key, Row>;
  readonly change: TableRowChange<Key, Row>;
  /** Rows that were fetched, where the source tells which. */
  readonly sync: Partial<TableRows<Key, Row>> | undefined;
  readonly sort: { readonly header: string; readonly direction: TableSort['direction'] } | undefined;
  readonly reset: unknown;
  readonly refresh: unknown;
  readonly request: unknown;
  readonly error: unknown;
  readonly page: unknown;
  /** Rows of a tree that have opened or closed. */
  readonly expand: { readonly rowKey: unknown };
  readonly collapse: { readonly rowKey: unknown };
}

const EventType = {
  ADD: 'add',
  REMOVE: 'remove',
  CHANGE: 'change',
  RESET: 'reset',
  SORT: 'sort',
  REFRESH: 'refresh',
  SYNC: 'sync',
  ERROR: 'error',
  REQUEST: 'request',
  PAGE: 'page',
} as const;

/** The base of sources of rows that are older than data providers. Lists and tables take them too. */
export abstract class TableDataSource<Key = unknown, Row = unknown> extends EventSourceBase<
  TableSourceEvents<Key, Row>
> {
  static readonly EventType = EventType;

  /** The last sort that was asked for. */
  sortCriteria: TableSort | null = null;

  constructor(public data?: unknown) {
    super();
  }

  /** Null when the rows come later, with a "sync" event. */
  abstract fetch(options?: TableFetchOptions): Promise<TableRows<Key, Row> | null>;
  abstract get(key: Key): Promise<TableRow<Key, Row> | null>;
  abstract sort(criteria: TableSort | null): Promise<unknown>;
  /** Below 0 when it is not known. */
  abstract totalSize(): number;
  abstract totalSizeConfidence(): 'actual' | 'estimate' | 'atLeast' | 'unknown';
}

/** The base of those that show one page of another source at a time, and are paging models too. */
export abstract class PagingTableDataSource<Key = unknown, Row = unknown> extends TableDataSource<Key, Row> {
  abstract getWrappedDataSource(): unknown;
}
