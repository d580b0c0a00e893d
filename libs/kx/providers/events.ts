import type { ItemMetadata } from './contract.ts';

export interface ProviderEvent<Detail = unknown> {
  readonly type: string;
  readonly detail?: Detail | undefined;
}

export type ProviderListener<Event> = (event: Event) => void;

export interface DataProviderEvents<Key = unknown, Row = unknown> {
  readonly mutate: DataProviderMutationEvent<Key, Row>;
  readonly refresh: DataProviderRefreshEvent<Key>;
}

/**
 * Rows that came, went or changed. The lists are parallel to `keys`. Each of our providers fills `data`, `metadata` and
 * `indexes` always; only those made elsewhere may leave them out.
 */
export interface MutationPart<Key = unknown, Row = unknown> {
  readonly keys: ReadonlySet<Key>;
  readonly data?: readonly Row[];
  readonly metadata?: readonly ItemMetadata<Key>[];
  /** Places in the whole sequence: of removed rows before the event, of others after it. */
  readonly indexes?: readonly number[];
  /** Of providers of trees; null at the top. */
  readonly parentKeys?: readonly (Key | null)[];
}

export interface AdditionPart<Key = unknown, Row = unknown> extends MutationPart<Key, Row> {
  /** For each row the key of the one that now follows it, which may be new too; null at the end. */
  readonly addBeforeKeys?: readonly (Key | null)[];
  /** Older, in place of the other: for each row the key of the one that it now follows. */
  readonly afterKeys?: readonly (Key | null)[];
}

export interface RemovalPart<Key = unknown, Row = unknown> extends MutationPart<Key, Row> {
  /** The rows will come back, so that users who selected them need not do it again. */
  readonly transient?: boolean;
}

/** To be applied in this order. A row that is in both `remove` and `add` has moved. */
export interface MutationDetail<Key = unknown, Row = unknown> {
  readonly remove?: RemovalPart<Key, Row> | null | undefined;
  readonly add?: AdditionPart<Key, Row> | null | undefined;
  readonly update?: MutationPart<Key, Row> | null | undefined;
}

export interface RefreshDetail<Key = unknown> {
  /** Only these rows have changed; in a tree, the rows below these. */
  readonly keys?: ReadonlySet<Key>;
  /** Only the rows behind this one have changed. */
  readonly disregardAfterKey?: Key | null;
}

/** Any event of a provider. */
export class GenericEvent<Detail = unknown> implements ProviderEvent<Detail> {
  readonly type: string;
  readonly detail: Detail | undefined;
  /** Where some listeners look for the detail. */
  readonly options: { readonly detail?: Detail };

  constructor(type: string, options: { readonly detail?: Detail } = {}) {
    this.type = type;
    this.detail = options.detail;
    this.options = options;
  }
}

export class DataProviderMutationEvent<Key = unknown, Row = unknown> extends GenericEvent<MutationDetail<Key, Row>> {
  constructor(detail: MutationDetail<Key, Row>) {
    super('mutate', { detail });
  }
}

/** Without a detail, every row may have changed. */
export class DataProviderRefreshEvent<Key = unknown> extends GenericEvent<RefreshDetail<Key>> {
  constructor(detail?: RefreshDetail<Key>) {
    super('refresh', detail && { detail });
  }
}
