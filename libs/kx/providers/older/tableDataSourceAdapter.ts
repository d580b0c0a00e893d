import { equals } from '../../kernel/keyUtils.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import type {
  Capabilities,
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListBlock,
  FetchListIterable,
  FetchListParameters,
  ItemMetadata,
  SortCriterion,
} from '../contract.ts';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../events.ts';
import { itemsOf } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { ReaderPositions } from '../readerPositions.ts';
import { DataSourceAdapter } from './dataSourceAdapter.ts';
import type { TableDataSource, TableRowChange, TableRows, TableSourceEvents } from './tableDataSource.ts';
import { TableRequests } from './tableRequests.ts';

/** Parameters with additional options for the source. */
export interface TableListParameters extends FetchListParameters {
  /**
   * Index of the first row. By default, a source with pages starts at its current page, and any other source at its
   * first row.
   */
  readonly offset?: number | undefined;
  readonly silent?: boolean | undefined;
  readonly fetchType?: string | undefined;
}

const capabilities: Partial<Capabilities> = {
  fetchByKeys: { implementation: 'lookup' },
  fetchByOffset: { implementation: 'randomAccess' },
  fetchFirst: { iterationSpeed: 'delayed', caching: 'none', iterateAfterDone: 'allowed' },
  sort: { attributes: 'single' },
};

const metadataOf = <Key>(keys: readonly Key[], otherMetadata: readonly object[] = []): readonly ItemMetadata<Key>[] =>
  keys.map((key, index) => ({ ...otherMetadata[index], key }));

function partOf<Key, Row>({ keys, data, indexes, metadata }: TableRowChange<Key, Row>) {
  return { keys: setOfKeys(keys), metadata: metadataOf(keys, metadata), data, indexes };
}

/** Provides the rows of a table source as a data provider. */
export class TableDataSourceAdapter<Key = unknown, Row = unknown>
  extends DataSourceAdapter<TableSourceEvents<Key, Row>, Key, Row>
  implements DataProvider<Key, Row>
{
  /** Start index of the rows that the source has sent most recently. Above 0 on later pages. */
  offset = 0;
  readonly #requests: TableRequests<Key, Row>;
  readonly #positions = new ReaderPositions();
  /** Number of pending sorts that this adapter has requested. Their events must not cause a refresh. */
  #pendingSorts = 0;
  /** Sort criterion of the most recently fetched rows. */
  #lastSortCriterion: SortCriterion | undefined;
  /** True if another caller has sorted the source since this adapter last fetched rows. */
  #isReordered = false;

  constructor(readonly tableDataSource: TableDataSource<Key, Row>) {
    super(tableDataSource);
    this.#requests = new TableRequests(tableDataSource);
    this.listen('sync', (rows) => this.#receive(rows ?? {}));
    this.listen('request', () => this.#requests.noteRequest());
    this.listen('error', (reason) => this.#requests.fail(reason));
    this.listen('add', (change) => {
      this.dispatchEvent(new DataProviderMutationEvent({ add: partOf(change) }));
      this.#positions.adjust([], change.indexes);
    });
    this.listen('remove', (change) => {
      const remove = { ...partOf(change), ...(change.transient && { transient: true }) };
      this.dispatchEvent(new DataProviderMutationEvent({ remove }));
      this.#positions.adjust(change.indexes, []);
    });
    this.listen('change', (change) => this.dispatchEvent(new DataProviderMutationEvent({ update: partOf(change) })));
    this.listen('refresh', () => this.#refresh());
    // After sorting, some sources trigger "sort", and others only "reset".
    const handleOrderChange = (isSort: boolean) => () => {
      if (this.#pendingSorts > 0) return;
      this.#isReordered ||= isSort;
      this.#refresh();
    };
    this.listen('sort', handleOrderChange(true));
    this.listen('reset', handleOrderChange(false));
    // Page changes need no listener: the new rows arrive with a "sync" event.
  }

  override destroy(): void {
    super.destroy();
    this.#requests.end();
  }

  fetchFirst(parameters: TableListParameters = {}): FetchListIterable<Key, Row> {
    return {
      [Symbol.asyncIterator]: () => {
        const reader = this.#positions.begin(Symbol('iteration'), 0);
        let isFirst = true;
        let fetchParameters = parameters;
        return {
          next: async () => {
            if (isFirst) {
              fetchParameters = this.#withoutOldOrder(parameters);
              await this.#sort(fetchParameters.sortCriteria);
            }
            const current = this.#requests.isPaging ? this.offset || undefined : 0;
            const { position } = reader;
            const start = isFirst ? (parameters.offset ?? current) : position.offset;
            if (isFirst) position.offset = start ?? 0;
            const { block, end } = await this.#fetchBlock(fetchParameters, start);
            // Adjusts the offset instead of replacing it, since rows may have been added or removed in the meantime.
            position.offset += end - (start ?? 0);
            isFirst = false;
            return block;
          },
        };
      },
    };
  }

  async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>> {
    await this.#sort(parameters.sortCriteria);
    const start = Math.max(0, parameters.offset || 0);
    const { block, end } = await this.#fetchBlock(parameters, start);
    // Without a page size, some sources return all rows, starting at the first one.
    const items = itemsOf(block.value).slice(Math.max(0, start - (end - block.value.data.length)));
    return { fetchParameters: parameters, results: items, done: block.done };
  }

  async fetchByKeys(parameters: FetchByKeysParameters<Key>): Promise<FetchByKeysResults<Key, Row>> {
    const rows = await Promise.all([...parameters.keys].map((key) => this.tableDataSource.get(key)));
    const found = rows.flatMap((row) =>
      row ? [[row.key, { data: row.data, metadata: { ...row.metadata, key: row.key } }] as const] : [],
    );
    return { fetchParameters: parameters, results: mapOfKeys(found) };
  }

  async containsKeys(parameters: FetchByKeysParameters<Key>): Promise<ContainsKeysResults<Key>> {
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  async getTotalSize(): Promise<number> {
    return this.#exactSize() ?? -1;
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    const size = this.#exactSize();
    if (size === undefined) return 'unknown';
    return size === 0 ? 'yes' : 'no';
  }

  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return capabilities[name] ?? null;
  }

  #exactSize(): number | undefined {
    const size = this.tableDataSource.totalSize();
    return this.tableDataSource.totalSizeConfidence() === 'actual' && size >= 0 ? size : undefined;
  }

  /**
   * Removes the sort criteria if another caller has sorted the source since they were used. Tables request their old
   * criteria again when they are refreshed, so two tables with the same source would undo each other's order in an
   * endless loop.
   */
  #withoutOldOrder(parameters: TableListParameters): TableListParameters {
    const isOld = this.#isReordered && equals(parameters.sortCriteria?.[0], this.#lastSortCriterion);
    this.#isReordered = false;
    return isOld ? { ...parameters, sortCriteria: undefined } : parameters;
  }

  /** Only uses the first criterion, since the source can't sort by several fields. */
  async #sort(criteria: readonly SortCriterion[] | null | undefined): Promise<void> {
    const [criterion] = criteria ?? [];
    if (!criterion) return;
    this.#pendingSorts++;
    try {
      await this.tableDataSource.sort({ key: criterion.attribute, direction: criterion.direction });
      this.offset = 0;
    } finally {
      this.#pendingSorts--;
    }
  }

  async #fetchBlock(
    parameters: TableListParameters,
    start: number | undefined,
  ): Promise<{ readonly block: FetchListBlock<Key, Row>; readonly end: number }> {
    const { size = -1, silent, fetchType, sortCriteria } = parameters;
    const pageSize = size > 0 ? size : undefined;
    const { rows, isFull } = await this.#requests.fetch({
      startIndex: start,
      pageSize,
      silent: this.#requests.isPaging ? undefined : silent,
      fetchType,
    });
    const { data = [], keys = [], metadata, startIndex = start ?? 0 } = rows;
    const end = startIndex + keys.length;
    const total = this.#exactSize() ?? 0;
    const isShort = isFull && pageSize !== undefined && keys.length < pageSize;
    const sourceSort = this.tableDataSource.sortCriteria;
    const sourceOrder = sourceSort ? [{ attribute: sourceSort.key, direction: sourceSort.direction }] : undefined;
    const order = sortCriteria?.length ? sortCriteria : sourceOrder;
    this.#lastSortCriterion = order?.[0];
    return {
      block: {
        value: {
          fetchParameters: { ...parameters, sortCriteria: order },
          data,
          metadata: metadataOf(keys, metadata),
        },
        done: keys.length === 0 || isShort || (total > 0 && end >= total),
      },
      end,
    };
  }

  #receive(rows: Partial<TableRows<Key, Row>>): void {
    const kind = this.#requests.receive(rows);
    if (kind === 'echo') return;
    this.offset = Math.max(0, rows.startIndex ?? 0);
    if (kind === 'news') this.#refresh();
  }

  #refresh(): void {
    this.dispatchEvent(new DataProviderRefreshEvent());
  }
}

_registerLegacyNamespaceProp('TableDataSourceAdapter', TableDataSourceAdapter);
