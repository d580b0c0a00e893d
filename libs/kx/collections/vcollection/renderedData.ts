import type { FetchListResult, ItemMetadata } from '../../providers/contract.ts';

export type RowsAndMetadata<Key = unknown, Row = unknown> = Pick<FetchListResult<Key, Row>, 'data' | 'metadata'>;

/** The rows that a collection shows. */
export interface RenderedData<Key = unknown, Row = unknown> {
  /** Index of the first row among all rows of the provider. Default: 0. */
  readonly startIndex?: number;
  readonly value: RowsAndMetadata<Key, Row>;
  /** Whether there are no more rows. */
  readonly done: boolean;
  /** Whether the maximum number of rows is shown. */
  readonly maxCountLimit?: boolean;
  /** The reason why these rows, or the ones after them, couldn't be loaded. */
  readonly error?: unknown;
}

/** Metadata of rows in a tree. */
export interface TreeMetadata<Key = unknown> extends ItemMetadata<Key> {
  /** Null at the top level. */
  readonly parentKey: Key | null;
  /** 0 at the top level. */
  readonly treeDepth: number;
  readonly isLeaf: boolean;
}

export function isTreeMetadata(metadata: ItemMetadata): metadata is TreeMetadata {
  return 'treeDepth' in metadata;
}

/** An element that shows one row. */
export type KeyedElement = HTMLElement;
