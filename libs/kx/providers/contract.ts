import type { DataProviderEvents, ProviderEvent, ProviderListener } from './events.ts';
import type { FilterCriterion } from './filter/definition.ts';

/**
 * What every list, table, select and chart reads its rows through. Keys may be lists or records, which are the same when
 * they hold the same; sets and maps of them are `KeyAwareSet` and `KeyMap`.
 */
export interface DataProvider<Key = unknown, Row = unknown> {
  /** Each call starts a new iteration at the first row. */
  fetchFirst(parameters?: FetchListParameters): FetchListIterable<Key, Row>;
  fetchByKeys(parameters: FetchByKeysParameters<Key>): Promise<FetchByKeysResults<Key, Row>>;
  containsKeys(parameters: FetchByKeysParameters<Key>): Promise<ContainsKeysResults<Key>>;
  fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>>;
  /** -1 when it is not known. */
  getTotalSize(): Promise<number>;
  isEmpty(): 'yes' | 'no' | 'unknown';
  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null;

  /** Listeners are called with the provider as their receiver. */
  addEventListener<Type extends keyof DataProviderEvents<Key, Row>>(
    type: Type,
    listener: ProviderListener<DataProviderEvents<Key, Row>[Type]>,
  ): void;
  removeEventListener<Type extends keyof DataProviderEvents<Key, Row>>(
    type: Type,
    listener: ProviderListener<DataProviderEvents<Key, Row>[Type]>,
  ): void;
  dispatchEvent(event: ProviderEvent): boolean;

  /** Collections that suit the keys. Where they are missing, consumers take their own. */
  createOptimizedKeySet?(initialKeys?: Iterable<Key>): Set<Key>;
  createOptimizedKeyMap?<Value>(initialEntries?: Iterable<readonly [Key, Value]>): Map<Key, Value>;

  readonly options?: ProviderOptions;
}

export interface TreeDataProvider<Key = unknown, Row = unknown> extends DataProvider<Key, Row> {
  /** The rows below that one; null when it can have none. */
  getChildDataProvider(parentKey: Key): DataProvider<Key, Row> | null;
}

export interface ProviderOptions {
  /** The order that the rows have by themselves. */
  readonly implicitSort?: readonly SortCriterion[] | undefined;
}

/** The most significant one first. The attribute may be a path, such as "address.city". */
export interface SortCriterion {
  readonly attribute: string;
  readonly direction: 'ascending' | 'descending';
}

export interface ItemMetadata<Key = unknown> {
  readonly key: Key;
  readonly [field: string]: unknown;
}

export interface Item<Key = unknown, Row = unknown> {
  readonly data: Row;
  readonly metadata: ItemMetadata<Key>;
}

export interface FetchListParameters {
  /** Rows in a block; -1 for all of them. */
  readonly size?: number | undefined;
  readonly sortCriteria?: readonly SortCriterion[] | null | undefined;
  readonly filterCriterion?: FilterCriterion | null | undefined;
  /** The fields that the consumer needs. */
  readonly attributes?: readonly unknown[] | undefined;
  /** Stands for one consumer in all its calls. */
  readonly clientId?: unknown;
}

/** `data` and `metadata` are parallel. */
export interface FetchListResult<Key = unknown, Row = unknown> {
  readonly fetchParameters: FetchListParameters;
  readonly data: readonly Row[];
  readonly metadata: readonly ItemMetadata<Key>[];
}

/** The last block, which is `done`, may still hold rows; one that is not may be empty. `for await` loses the last one. */
export interface FetchListBlock<Key = unknown, Row = unknown> {
  readonly value: FetchListResult<Key, Row>;
  readonly done: boolean;
}

export interface FetchListIterator<Key = unknown, Row = unknown> {
  next(): Promise<FetchListBlock<Key, Row>>;
}

export interface FetchListIterable<Key = unknown, Row = unknown> {
  [Symbol.asyncIterator](): FetchListIterator<Key, Row>;
}

export interface FetchByKeysParameters<Key = unknown> {
  readonly keys: ReadonlySet<Key>;
  readonly attributes?: readonly unknown[] | undefined;
  /** "global": all rows of the underlying data, whatever page or view the provider shows. */
  readonly scope?: 'global' | undefined;
}

/** Keys that were not found are missing. */
export interface FetchByKeysResults<Key = unknown, Row = unknown> {
  readonly fetchParameters: FetchByKeysParameters<Key>;
  readonly results: ReadonlyMap<Key, Item<Key, Row>>;
}

export interface ContainsKeysResults<Key = unknown> {
  readonly containsParameters: FetchByKeysParameters<Key>;
  readonly results: ReadonlySet<Key>;
}

export interface FetchByOffsetParameters extends FetchListParameters {
  /** Below 0 counts as 0. */
  readonly offset: number;
}

export interface FetchByOffsetResults<Key = unknown, Row = unknown> {
  readonly fetchParameters: FetchByOffsetParameters;
  readonly results: readonly Item<Key, Row>[];
  /** Whether no row follows. */
  readonly done: boolean;
}

export interface Capabilities {
  /** With anything but "lookup" and "batchLookup", keys are found by going through the rows. */
  readonly fetchByKeys: { readonly implementation: 'lookup' | 'batchLookup' | 'iteration' };
  readonly fetchByOffset: { readonly implementation: 'randomAccess' | 'iteration' };
  readonly fetchFirst: {
    readonly iterationSpeed?: 'immediate' | 'delayed';
    readonly caching?: 'none' | 'visitedByCurrentIterator' | 'all';
    /** Whether an iterator that was `done` may be asked again, for rows that came since. */
    readonly iterateAfterDone?: 'allowed' | 'notAllowed';
  };
  readonly sort: { readonly attributes?: 'single' | 'multiple' };
  readonly filter: {
    readonly operators?: readonly string[];
    /** Present when text filters are applied. */
    readonly textFilter?: object;
  };
  readonly eventFiltering: { readonly type: 'iterator' };
  readonly fetchCapability: unknown;
}
