import type { Model, ModelClass, RequestOptions } from './model.ts';
import type { PageInfo, PageOptions } from './paging.ts';
import type { Attributes, CustomUrl, SyncFunction, SyncTarget, TokenSource } from './persistence.ts';
import type { ModelComparator, SortDirection } from './sorting.ts';

/** Members that a subclass of `Collection` can define. They are also options of a single collection. */
export interface CollectionMembers {
  /** Class of the models. */
  readonly model?: ModelClass | undefined;
  readonly url?: SyncTarget['url'];
  readonly customURL?: CustomUrl | undefined;
  readonly comparator?: ModelComparator | null | undefined;
  readonly sortDirection?: SortDirection | undefined;
  /** Number of records per page. -1 fetches everything at once. */
  readonly fetchSize?: number | undefined;
  /** Maximum number of models that a collection with pages keeps. -1 for no limit. */
  readonly modelLimit?: number | undefined;
  /** Reads the paging values from responses that use other names for them. */
  readonly customPagingOptions?: ((response: unknown) => PageInfo) | undefined;
  readonly oauth?: TokenSource | undefined;
  readonly sync?: SyncFunction | undefined;
  /** Returns the records in a response. */
  parse?(response: never): unknown;
  initialize?(models: unknown, options: CollectionOptions): void;
}

export interface CollectionOptions extends Omit<CollectionMembers, 'parse'> {
  /**
   * Function that reads responses. `true` if the models passed to the constructor are a response, which the class's own
   * `parse` reads.
   */
  readonly parse?: CollectionMembers['parse'] | true;
}

export interface ChangeOptions {
  readonly silent?: boolean | undefined;
  /** Returns a promise even if the result is available immediately. */
  readonly deferred?: boolean | undefined;
  readonly at?: number | undefined;
  /** If a given record has the id of an existing model, updates that model. */
  readonly merge?: boolean | undefined;
  /** True if the given records are a server response, which has to be parsed. */
  readonly parse?: boolean | undefined;
}

export interface MergeOptions extends ChangeOptions {
  readonly add?: boolean | undefined;
  readonly remove?: boolean | undefined;
}

export interface FetchOptions extends PageOptions, Omit<RequestOptions, 'patch' | 'wait'> {
  /** Keeps the existing models. */
  readonly add?: boolean | undefined;
  /** Updates existing models instead of replacing them. */
  readonly set?: boolean | undefined;
}

export interface ModelRange {
  readonly start: number;
  readonly count: number;
  readonly models: readonly Model[];
}

export type IndexRange = Pick<ModelRange, 'start' | 'count'>;
export type MaybePromise<Value> = Value | Promise<Value>;
export type Records = Model | Attributes | readonly (Model | Attributes)[];

const isList = (records: Records): records is readonly (Model | Attributes)[] => Array.isArray(records);
export const listOf = (records: Records) => (isList(records) ? records : [records]);
