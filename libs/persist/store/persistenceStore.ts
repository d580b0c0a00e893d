import type { Selector } from './selectors.ts';
import type { SortCriterion } from './sorting.ts';

export type StoreKey = string | number;

/** Where a value came from. */
export interface RecordMetadata {
  readonly url?: string;
  /** The URL without its query. */
  readonly baseUrl?: string;
  readonly method?: string;
  /** Sorts as text in the order of creation, and is unique. */
  readonly created?: string;
  readonly versionIdentifier?: string;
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
  /** Every record without it. */
  readonly selector?: Selector | undefined;
  /** Paths such as "metadata.url". Without them `find` returns the values alone. */
  readonly fields?: readonly string[] | undefined;
  readonly sort?: readonly SortCriterion[] | undefined;
}

export interface StoreOptions {
  /** A store has other records under each version. */
  readonly version?: string | undefined;
  /** Paths that searches use. A record that lacks one of them is not found by the others. */
  readonly index?: readonly string[] | undefined;
  readonly adapter?: { readonly name: string; readonly plugin?: unknown } | undefined;
  readonly skipMetadata?: boolean | undefined;
  readonly [option: string]: unknown;
}

/** The record has changed since the caller read it. */
export const versionConflict = { status: 409 } as const;

/** Records with a key each, in a place that outlives the page or not. */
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

  /** With an expected version it rejects with `versionConflict` when the stored record has another one. */
  abstract upsert(
    key: StoreKey,
    metadata: RecordMetadata | undefined,
    value: unknown,
    expectedVersionIdentifier?: string,
  ): Promise<void>;
  abstract upsertAll(rows: readonly UpsertRow[] | undefined): Promise<void>;
  abstract find(expression?: FindExpression): Promise<unknown[]>;
  /** Undefined when there is none. */
  abstract findByKey(key: StoreKey): Promise<unknown>;
  /** Whether there was one. */
  abstract removeByKey(key: StoreKey): Promise<boolean>;
  /** Without an expression it removes every record. */
  abstract delete(expression?: FindExpression): Promise<void>;
  abstract keys(): Promise<StoreKey[]>;
  abstract updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void>;
}
