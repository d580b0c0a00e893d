import { EventSourceBase } from '../../kernel/eventSource.ts';

/** A source changes these options when it fetches: afterwards, they contain the actual range. */
export interface TableFetchOptions {
  startIndex?: number | undefined;
  /** Number of rows to fetch. All rows if it's undefined, 0 or negative. */
  pageSize?: number | undefined;
  readonly silent?: boolean | undefined;
  readonly fetchType?: string | undefined;
  refresh?: boolean | undefined;
}

export function writeFetchedRange(options: TableFetchOptions, startIndex: number, pageSize: number): void {
  options.startIndex = startIndex;
  options.pageSize = pageSize > 0 ? pageSize : -1;
  options.refresh = true;
}

export interface TableRows<Key = unknown, Row = unknown> {
  readonly data: readonly Row[];
  readonly keys: readonly Key[];
  /** Additional data about the rows, such as their positions in a tree. */
  readonly metadata?: readonly object[];
  readonly startIndex: number;
}

export interface TableRow<Key = unknown, Row = unknown> {
  readonly data: Row;
  readonly key: Key;
  readonly index: number;
  readonly metadata?: object;
}

/** All lists are in the same order. */
export interface TableRowChange<Key = unknown, Row = unknown> {
  readonly data: readonly Row[];
  readonly keys: readonly Key[];
  readonly metadata?: readonly object[];
  readonly indexes: readonly number[];
  /** True if removed rows still exist, so that they can stay selected. */
  readonly transient?: boolean;
}

export interface TableSort {
  readonly key: string;
  readonly direction: 'ascending' | 'descending';
}

export interface TableSourceEvents<Key = unknown, Row = unknown> {
  readonly add: TableRowChange<Key, Row>;
  readonly remove: TableRowChange<Key, Row>;
  readonly change: TableRowChange<Key, Row>;
  /** Fetched rows, if the source includes them. */
  readonly sync: Partial<TableRows<Key, Row>> | undefined;
  readonly sort: { readonly header: string; readonly direction: TableSort['direction'] } | undefined;
  readonly reset: unknown;
  readonly refresh: unknown;
  readonly request: unknown;
  readonly error: unknown;
  readonly page: unknown;
  /** Rows of a tree that were expanded or collapsed. */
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

/** Base class of table sources, which are an older interface than data providers. Lists and tables accept them too. */
export abstract class TableDataSource<Key = unknown, Row = unknown> extends EventSourceBase<
  TableSourceEvents<Key, Row>
> {
  static readonly EventType = EventType;

  /** Last requested sort criteria. */
  sortCriteria: TableSort | null = null;

  constructor(public data?: unknown) {
    super();
  }

  /** Returns null if the rows will arrive later, with a "sync" event. */
  abstract fetch(options?: TableFetchOptions): Promise<TableRows<Key, Row> | null>;
  abstract get(key: Key): Promise<TableRow<Key, Row> | null>;
  abstract sort(criteria: TableSort | null): Promise<unknown>;
  /** Negative if unknown. */
  abstract totalSize(): number;
  abstract totalSizeConfidence(): 'actual' | 'estimate' | 'atLeast' | 'unknown';
}

/**
 * Base class of table sources that show one page of another source at a time. Subclasses also implement `PagingModel`.
 */
export abstract class PagingTableDataSource<Key = unknown, Row = unknown> extends TableDataSource<Key, Row> {
  abstract getWrappedDataSource(): unknown;
}
