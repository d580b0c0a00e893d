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
 * Added, removed or changed rows. All lists are in the order of `keys`. Our own providers always include `data`,
 * `metadata` and `indexes`. Only other providers may leave them out.
 */
export interface MutationPart<Key = unknown, Row = unknown> {
  readonly keys: ReadonlySet<Key>;
  readonly data?: readonly Row[];
  readonly metadata?: readonly ItemMetadata<Key>[];
  /**
   * Positions in the whole list. For removed rows, these are the positions before the event, and for others those after
   * it.
   */
  readonly indexes?: readonly number[];
  /** Keys of the parent rows in a tree. Null at the top. */
  readonly parentKeys?: readonly (Key | null)[];
}

export interface AdditionPart<Key = unknown, Row = unknown> extends MutationPart<Key, Row> {
  /** For each row, the key of the next row, which can be new too. Null at the end. */
  readonly addBeforeKeys?: readonly (Key | null)[];
  /** Older alternative to `addBeforeKeys`: for each row, the key of the previous row. */
  readonly afterKeys?: readonly (Key | null)[];
}

export interface RemovalPart<Key = unknown, Row = unknown> extends MutationPart<Key, Row> {
  /** True if the rows will be added again, so that they can stay selected. */
  readonly transient?: boolean;
}

/** The changes have to be applied in this order. A row in both `remove` and `add` has moved. */
export interface MutationDetail<Key = unknown, Row = unknown> {
  readonly remove?: RemovalPart<Key, Row> | null | undefined;
  readonly add?: AdditionPart<Key, Row> | null | undefined;
  readonly update?: MutationPart<Key, Row> | null | undefined;
}

export interface RefreshDetail<Key = unknown> {
  /** Only these rows have changed or, in a tree, the rows below them. */
  readonly keys?: ReadonlySet<Key>;
  /** Only the rows after this one have changed. */
  readonly disregardAfterKey?: Key | null;
}

/** Event of a provider, with any type of detail. */
export class GenericEvent<Detail = unknown> implements ProviderEvent<Detail> {
  readonly type: string;
  readonly detail: Detail | undefined;
  /** Some listeners read the detail from here. */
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

/** Without a detail, any row may have changed. */
export class DataProviderRefreshEvent<Key = unknown> extends GenericEvent<RefreshDetail<Key>> {
  constructor(detail?: RefreshDetail<Key>) {
    super('refresh', detail && { detail });
  }
}
