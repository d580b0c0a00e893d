import type { Selector } from './selectors.ts';
import type { SortCriterion } from './sorting.ts';

export type StoreKey = string | number;

/** Describes where a value came from. */
export interface RecordMetadata {
  readonly url?: string;
  /** The URL without its query. */
  readonly baseUrl?: string;
  readonly method?: string;
  /** A unique text that sorts in the order of creation. */
  readonly created?: string;
  readonly versionIdentifier?: string;
  /** Describes the requests that a stored resource may answer. Undefined if that doesn't depend on their headers. */
  readonly variant?: unknown;
  /** Keys of the rows that a queued request has changed, by the names of their stores. */
  readonly changedKeys?: Readonly<Record<string, readonly string[]>>;
}

export interface StoredRecord {
  readonly key: StoreKey;
  readonly metadata?: RecordMetadata | undefined;
  readonly value: unknown;
}

export interface UpsertRow extends StoredRecord {
  readonly expectedVersionIndentifier?: string | undefined;
}

export interface FindExpression {
  /** Without a selector, all records match. */
  readonly selector?: Selector | undefined;
  /** Paths such as "metadata.url". Without them, `find` returns only the values. */
  readonly fields?: readonly string[] | undefined;
  readonly sort?: readonly SortCriterion[] | undefined;
}

export interface StoreOptions {
  /** Each version of a store has its own records. */
  readonly version?: string | undefined;
  /** Paths that searches use. Searches by one of these paths find only records that have all of them. */
  readonly index?: readonly string[] | undefined;
  readonly adapter?: { readonly name: string; readonly plugin?: unknown } | undefined;
  readonly skipMetadata?: boolean | undefined;
  readonly [option: string]: unknown;
}

/** Thrown if the record has changed since the caller read it. */
export const versionConflict = { status: 409 } as const;

/** Stores records by key. Some kinds of stores keep them after the page is closed. */
export abstract class PersistenceStore {
  #version: string | undefined;

  constructor(readonly name: string) {}

  getName(): string {
    return this.name;
  }

  /** Undefined before `Init`. */
  getVersion(): string | undefined {
    return this.#version;
  }

  async Init(options?: StoreOptions): Promise<void> {
    this.#version = options?.version || '0';
  }

  /** If a version is expected and the stored record has another one, rejects with `versionConflict`. */
  abstract upsert(
    key: StoreKey,
    metadata: RecordMetadata | undefined,
    value: unknown,
    expectedVersionIdentifier?: string,
  ): Promise<void>;
  abstract upsertAll(rows: readonly UpsertRow[] | undefined): Promise<void>;
  abstract find(expression?: FindExpression): Promise<unknown[]>;
  /** Undefined if there is no such record. */
  abstract findByKey(key: StoreKey): Promise<unknown>;
  /** Returns whether there was such a record. */
  abstract removeByKey(key: StoreKey): Promise<boolean>;
  /** Without an expression, removes all records. */
  abstract delete(expression?: FindExpression): Promise<void>;
  abstract keys(): Promise<StoreKey[]>;
  abstract updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void>;
}
