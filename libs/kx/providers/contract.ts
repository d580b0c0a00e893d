import type { DataProviderEvents, ProviderEvent, ProviderListener } from './events.ts';
import type { FilterCriterion } from './filter/definition.ts';

/**
 * Interface through which lists, tables, selects and charts read their rows. Keys can be arrays or objects. They are
 * equal if their contents are: use `KeyAwareSet` and `KeyMap` for sets and maps of them.
 */
export interface DataProvider<Key = unknown, Row = unknown> {
  /** Each call starts a new iteration at the first row. */
  fetchFirst(parameters?: FetchListParameters): FetchListIterable<Key, Row>;
  fetchByKeys(parameters: FetchByKeysParameters<Key>): Promise<FetchByKeysResults<Key, Row>>;
  containsKeys(parameters: FetchByKeysParameters<Key>): Promise<ContainsKeysResults<Key>>;
  fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>>;
  /** -1 if unknown. */
  getTotalSize(): Promise<number>;
  isEmpty(): 'yes' | 'no' | 'unknown';
  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null;

  /** Listeners are called with the provider as `this`. */
  addEventListener<Type extends keyof DataProviderEvents<Key, Row>>(
    type: Type,
    listener: ProviderListener<DataProviderEvents<Key, Row>[Type]>,
  ): void;
  removeEventListener<Type extends keyof DataProviderEvents<Key, Row>>(
    type: Type,
    listener: ProviderListener<DataProviderEvents<Key, Row>[Type]>,
  ): void;
  dispatchEvent(event: ProviderEvent): boolean;

  /** Create collections that suit the keys. Without these methods, consumers use their own. */
  createOptimizedKeySet?(initialKeys?: Iterable<Key>): Set<Key>;
  createOptimizedKeyMap?<Value>(initialEntries?: Iterable<readonly [Key, Value]>): Map<Key, Value>;

  readonly options?: ProviderOptions;
}

export interface TreeDataProvider<Key = unknown, Row = unknown> extends DataProvider<Key, Row> {
  /** Returns the rows below a row, or null if it can't have any. */
  getChildDataProvider(parentKey: Key): DataProvider<Key, Row> | null;
}

export interface ProviderOptions {
  /** Order of the rows if the consumer doesn't sort them. */
  readonly implicitSort?: readonly SortCriterion[] | undefined;
}

/** In a list of criteria, the most significant one comes first. `attribute` can be a path, such as "address.city". */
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
  /** Number of rows per block. -1 for all rows. */
  readonly size?: number | undefined;
  readonly sortCriteria?: readonly SortCriterion[] | null | undefined;
  readonly filterCriterion?: FilterCriterion | null | undefined;
  /** Fields that the consumer needs. */
  readonly attributes?: readonly unknown[] | undefined;
  /** Identifies the consumer in all its calls. */
  readonly clientId?: unknown;
}

/** `data` and `metadata` are in the same order. */
export interface FetchListResult<Key = unknown, Row = unknown> {
  readonly fetchParameters: FetchListParameters;
  readonly data: readonly Row[];
  readonly metadata: readonly ItemMetadata<Key>[];
}

/**
 * The last block has `done: true` and can still contain rows, which `for await` would skip. Other blocks can be empty.
 */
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
  /** "global" searches all underlying rows, not only the provider's current page or view. */
  readonly scope?: 'global' | undefined;
}

/** Keys that weren't found are missing. */
export interface FetchByKeysResults<Key = unknown, Row = unknown> {
  readonly fetchParameters: FetchByKeysParameters<Key>;
  readonly results: ReadonlyMap<Key, Item<Key, Row>>;
}

export interface ContainsKeysResults<Key = unknown> {
  readonly containsParameters: FetchByKeysParameters<Key>;
  readonly results: ReadonlySet<Key>;
}

export interface FetchByOffsetParameters extends FetchListParameters {
  /** Negative values count as 0. */
  readonly offset: number;
}

export interface FetchByOffsetResults<Key = unknown, Row = unknown> {
  readonly fetchParameters: FetchByOffsetParameters;
  readonly results: readonly Item<Key, Row>[];
  /** True if no more rows follow. */
  readonly done: boolean;
}

export interface Capabilities {
  /** With "iteration", keys are found by going through the rows. */
  readonly fetchByKeys: { readonly implementation: 'lookup' | 'batchLookup' | 'iteration' };
  readonly fetchByOffset: { readonly implementation: 'randomAccess' | 'iteration' };
  readonly fetchFirst: {
    readonly iterationSpeed?: 'immediate' | 'delayed';
    readonly caching?: 'none' | 'visitedByCurrentIterator' | 'all';
    /** Whether an iterator can continue after `done`, to return rows that were added later. */
    readonly iterateAfterDone?: 'allowed' | 'notAllowed';
  };
  readonly sort: { readonly attributes?: 'single' | 'multiple' };
  readonly filter: {
    readonly operators?: readonly string[];
    /** Present if text filters are supported. */
    readonly textFilter?: object;
  };
  readonly eventFiltering: { readonly type: 'iterator' };
  readonly fetchCapability: unknown;
}
