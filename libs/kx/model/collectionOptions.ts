import type { Model, ModelKind, RequestOptions } from './model.ts';
import type { PageInfo, PageOptions } from './paging.ts';
import type { Attributes, CustomUrl, SyncFunction, SyncTarget, TokenSource } from './persistence.ts';
import type { ModelComparator, SortDirection } from './sorting.ts';

/** What a kind of collections can define, and each one when it is made. */
export interface CollectionMembers {
  /** What the records become. */
  readonly model?: ModelKind | undefined;
  readonly url?: SyncTarget['url'];
  readonly customURL?: CustomUrl | undefined;
  readonly comparator?: ModelComparator | null | undefined;
  readonly sortDirection?: SortDirection | undefined;
  /** -1 fetches everything at once, any other number a page of that size. */
  readonly fetchSize?: number | undefined;
  /** How many models a collection with pages keeps. */
  readonly modelLimit?: number | undefined;
  /** Reads the paging values of a server that names them otherwise. */
  readonly customPagingOptions?: ((response: unknown) => PageInfo) | undefined;
  readonly oauth?: TokenSource | undefined;
  readonly sync?: SyncFunction | undefined;
  /** Reads the records out of a response. */
  parse?(response: never): unknown;
  initialize?(models: unknown, options: CollectionOptions): void;
}

export interface CollectionOptions extends Omit<CollectionMembers, 'parse'> {
  /** How responses are read. True for a collection that is made of one, which its kind can read. */
  readonly parse?: CollectionMembers['parse'] | true;
}

export interface ChangeOptions {
  readonly silent?: boolean | undefined;
  /** Asks for a promise also where the answer is here. */
  readonly deferred?: boolean | undefined;
  readonly at?: number | undefined;
  /** A model that is there takes over what another one with its id has. */
  readonly merge?: boolean | undefined;
  /** What is given is a response of the server. */
  readonly parse?: boolean | undefined;
}

export interface TakeOverOptions extends ChangeOptions {
  readonly add?: boolean | undefined;
  readonly remove?: boolean | undefined;
}

export interface FetchOptions extends PageOptions, Omit<RequestOptions, 'patch' | 'wait'> {
  /** Keeps what is there. */
  readonly add?: boolean | undefined;
  /** Changes what differs instead of starting over. */
  readonly set?: boolean | undefined;
}

export interface ModelRange {
  readonly start: number;
  readonly count: number;
  readonly models: readonly Model[];
}

export type RangeOfPlaces = Pick<ModelRange, 'start' | 'count'>;
export type Found<Value> = Value | Promise<Value>;
export type Records = Model | Attributes | readonly (Model | Attributes)[];

const isList = (records: Records): records is readonly (Model | Attributes)[] => Array.isArray(records);
export const listOf = (records: Records) => (isList(records) ? records : [records]);
