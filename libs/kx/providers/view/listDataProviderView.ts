/*
 * Passes the rows of a provider through a mapping, both when they are fetched and when they arrive
 * in mutation events. A mapped row can have another key, so mapping it also records the pair of
 * keys. Keys from consumers are translated to the provider's before a lookup, and keys in events
 * to the view's. Only rows mapped so far can be translated, which is why a lookup by key may have
 * to search all rows. Without a mapping, rows and keys stay as they are.
 */
import { equals } from '../../kernel/keyUtils.ts';
import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  FetchListResult,
  Item,
} from '../contract.ts';
import type { AdditionPart, MutationDetail, RefreshDetail } from '../events.ts';
import { findByKeys, itemsOf } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { KeyTranslation } from './keyTranslation.ts';

export interface DataMapping<Row> {
  /** Returns the row to show instead of the given one. It can have another key. */
  mapFields(item: Item<unknown, Row>): Item<unknown, Row>;
}

export interface ListDataProviderViewOptions<Row> {
  readonly dataMapping?: DataMapping<Row> | undefined;
}

/** Provides the rows of another provider, changed by a mapping. */
export class ListDataProviderView<Row = unknown> extends ProviderWrapper<unknown, Row> {
  protected readonly viewOptions: ListDataProviderViewOptions<Row>;
  protected readonly keys: KeyTranslation;

  /** Views of the levels of a tree share one key translation. */
  constructor(
    provider: DataProvider<unknown, Row>,
    options: ListDataProviderViewOptions<Row> = {},
    keys = new KeyTranslation(),
  ) {
    super(provider);
    this.viewOptions = options;
    this.keys = keys;
  }

  override fetchFirst(parameters?: FetchListParameters): FetchListIterable<unknown, Row> {
    const blocks = super.fetchFirst(parameters);
    if (!this.viewOptions.dataMapping) return blocks;
    return {
      [Symbol.asyncIterator]: () => {
        const iterator = blocks[Symbol.asyncIterator]();
        return {
          next: async () => {
            const { value, done } = await iterator.next();
            // Rows are mapped even if done is true, because the last block can contain some. Other
            // fields of the block are kept.
            return { value: { ...value, ...this.#mapRows(value) }, done };
          },
        };
      },
    };
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    const found = await super.fetchByOffset(parameters);
    return { ...found, results: found.results.map((item) => this.#mapItem(item)) };
  }

  override async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    if (!this.viewOptions.dataMapping) return super.fetchByKeys(parameters);
    const keys = [...parameters.keys];
    const providerResults = await super.fetchByKeys({
      ...parameters,
      keys: setOfKeys(keys.map((key) => this.keys.toProviderKey(key))),
    });
    const entries = keys.flatMap((key) => {
      const item = providerResults.results.get(this.keys.toProviderKey(key));
      const mapped = item && this.#mapItem(item);
      // A key without a recorded pair is looked up as it is and can hit another row. If provider
      // row 1 is shown as a, and provider row a as b, a first request for a finds the latter. Its
      // mapped key is b, so it is left out, and the search below finds row 1.
      return mapped && equals(mapped.metadata.key, key) ? [[key, mapped] as const] : [];
    });
    const results = mapOfKeys(entries);
    const missingKeys = keys.filter((key) => !results.has(key));
    if (missingKeys.length === 0 || !(await this.#changesKeys())) return { fetchParameters: parameters, results };
    // Only the mapping determines which rows have these keys, so all rows are searched.
    const others = await findByKeys(this, { ...parameters, keys: setOfKeys(missingKeys) });
    return { fetchParameters: parameters, results: mapOfKeys([...results, ...others.results]) };
  }

  override async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    if (!this.viewOptions.dataMapping) return super.containsKeys(parameters);
    // Only mapping the rows tells which keys they have in this view, so the rows themselves are
    // fetched.
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  protected override onMutation({ remove, add, update }: MutationDetail<unknown, Row>): void {
    super.onMutation({
      remove: remove && this.#mapPart(remove),
      add: add && this.#mapPart(add),
      update: update && this.#mapPart(update),
    });
  }

  protected override onRefresh(detail: RefreshDetail | undefined): void {
    // Nothing tells which rows have changed, so all pairs are dropped. This comes before the base
    // class handles the refresh, so that pairs from new fetches aren't lost.
    if (!detail) this.keys.clear();
    super.onRefresh(detail);
  }

  async #changesKeys(): Promise<boolean> {
    // Keys are only compared when rows are read, so this reads one.
    if (!this.keys.hasDifferentKeys) await this.fetchFirst({ size: 1 })[Symbol.asyncIterator]().next();
    return this.keys.hasDifferentKeys;
  }

  #mapItem(item: Item<unknown, Row>): Item<unknown, Row> {
    const mapped = this.viewOptions.dataMapping?.mapFields(item) ?? item;
    // This is the only place that records pairs, so rows have to pass through here before their
    // keys can be translated. Equal keys take no entry.
    this.keys.add(item.metadata.key, mapped.metadata.key);
    return mapped;
  }

  #mapRows(rows: Pick<FetchListResult<unknown, Row>, 'data' | 'metadata'>) {
    const items = itemsOf(rows).map((item) => this.#mapItem(item));
    return { data: items.map((item) => item.data), metadata: items.map((item) => item.metadata) };
  }

  #mapPart<Part extends AdditionPart<unknown, Row>>(part: Part): Part {
    if (!this.viewOptions.dataMapping) return part;
    const { data, metadata, addBeforeKeys, afterKeys, parentKeys } = part;
    // Mapped before any key is translated, so that the keys below can also refer to rows of this
    // same part.
    const rows = data && metadata && this.#mapRows({ data, metadata });
    const toViewKeys = (keys: Iterable<unknown>) => Array.from(keys, (key) => this.keys.toViewKey(key));
    // With data, the keys are those of the mapped rows. Without it, they come from recorded pairs,
    // and a key without a pair stays unchanged. Neighbours and parents are given by key alone, so
    // they are always translated this way.
    return {
      ...part,
      ...rows,
      keys: setOfKeys(rows ? rows.metadata.map(({ key }) => key) : toViewKeys(part.keys)),
      ...(addBeforeKeys && { addBeforeKeys: toViewKeys(addBeforeKeys) }),
      ...(afterKeys && { afterKeys: toViewKeys(afterKeys) }),
      ...(parentKeys && { parentKeys: toViewKeys(parentKeys) }),
    };
  }
}
