import type { FetchListResult, ItemMetadata } from '../../providers/contract.ts';

export type RowsAndMetadata<Key = unknown, Row = unknown> = Pick<FetchListResult<Key, Row>, 'data' | 'metadata'>;

/** The rows that a collection shows. */
export interface RenderedData<Key = unknown, Row = unknown> {
  /** Where the first one stands among all rows of the provider: 0 unless it says otherwise. */
  readonly startIndex?: number;
  readonly value: RowsAndMetadata<Key, Row>;
  /** Whether no further rows exist. */
  readonly done: boolean;
  /** Whether there are as many rows as may be shown. */
  readonly maxCountLimit?: boolean;
  /** Why the rows, or those behind them, could not be loaded. */
  readonly error?: unknown;
}

/** What a tree adds to the metadata of its rows. */
export interface TreeMetadata<Key = unknown> extends ItemMetadata<Key> {
  /** Null at the top. */
  readonly parentKey: Key | null;
  /** 0 at the top. */
  readonly treeDepth: number;
  readonly isLeaf: boolean;
}

export function isTreeMetadata(metadata: ItemMetadata): metadata is TreeMetadata {
  return 'treeDepth' in metadata;
}

/** Shows one row. */
export type KeyedElement = HTMLElement;
