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
            return { value: { ...value, ...this.#showRows(value) }, done };
          },
        };
      },
    };
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    const found = await super.fetchByOffset(parameters);
    return { ...found, results: found.results.map((item) => this.#show(item)) };
  }

  override async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    if (!this.viewOptions.dataMapping) return super.fetchByKeys(parameters);
    const keys = [...parameters.keys];
    const own = await super.fetchByKeys({ ...parameters, keys: setOfKeys(keys.map((key) => this.keys.toOwn(key))) });
    const found = keys.flatMap((key) => {
      const item = own.results.get(this.keys.toOwn(key));
      const shown = item && this.#show(item);
      return shown && equals(shown.metadata.key, key) ? [[key, shown] as const] : [];
    });
    const results = mapOfKeys(found);
    const missing = keys.filter((key) => !results.has(key));
    if (missing.length === 0 || !(await this.#changesKeys())) return { fetchParameters: parameters, results };
    // Only the mapping determines which rows have these keys, so all rows are searched.
    const others = await findByKeys(this, { ...parameters, keys: setOfKeys(missing) });
    return { fetchParameters: parameters, results: mapOfKeys([...results, ...others.results]) };
  }

  override async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    if (!this.viewOptions.dataMapping) return super.containsKeys(parameters);
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  protected override onMutation({ remove, add, update }: MutationDetail<unknown, Row>): void {
    super.onMutation({
      remove: remove && this.#showPart(remove),
      add: add && this.#showPart(add),
      update: update && this.#showPart(update),
    });
  }

  protected override onRefresh(detail: RefreshDetail | undefined): void {
    if (!detail) this.keys.clear();
    super.onRefresh(detail);
  }

  async #changesKeys(): Promise<boolean> {
    if (!this.keys.isNeeded) await this.fetchFirst({ size: 1 })[Symbol.asyncIterator]().next();
    return this.keys.isNeeded;
  }

  #show(item: Item<unknown, Row>): Item<unknown, Row> {
    const shown = this.viewOptions.dataMapping?.mapFields(item) ?? item;
    this.keys.learn(item.metadata.key, shown.metadata.key);
    return shown;
  }

  #showRows(rows: Pick<FetchListResult<unknown, Row>, 'data' | 'metadata'>) {
    const items = itemsOf(rows).map((item) => this.#show(item));
    return { data: items.map((item) => item.data), metadata: items.map((item) => item.metadata) };
  }

  #showPart<Part extends AdditionPart<unknown, Row>>(part: Part): Part {
    if (!this.viewOptions.dataMapping) return part;
    const { data, metadata, addBeforeKeys, afterKeys, parentKeys } = part;
    const rows = data && metadata && this.#showRows({ data, metadata });
    const showKeys = (keys: Iterable<unknown>) => Array.from(keys, (key) => this.keys.toShown(key));
    return {
      ...part,
      ...rows,
      keys: setOfKeys(rows ? rows.metadata.map(({ key }) => key) : showKeys(part.keys)),
      ...(addBeforeKeys && { addBeforeKeys: showKeys(addBeforeKeys) }),
      ...(afterKeys && { afterKeys: showKeys(afterKeys) }),
      ...(parentKeys && { parentKeys: showKeys(parentKeys) }),
    };
  }
}
