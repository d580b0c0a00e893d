/*
 * Presents the models of a collection as rows of a table. `fetch` has the collection load a range
 * and remembers its start for the next call, and also where the rows end if a page shows it. The
 * constructor passes the collection's events on as table events. Rows from `fetch`, `get` and row
 * events are proxies, so that assigning to an attribute goes through the model.
 */
import { Collection } from '../../model/collection.ts';
import type { Model } from '../../model/model.ts';
import {
  TableDataSource,
  type TableFetchOptions,
  type TableRow,
  type TableRows,
  type TableSort,
  writeFetchedRange,
} from './tableDataSource.ts';

type Row = Record<string, unknown>;

/** Number of rows to request if the caller sets no page size. */
const DEFAULT_COUNT = 25;

/** Returns a row whose attributes are read from the model, and written with its `set` method. */
export const toWritableRow = (model: Model): Row =>
  new Proxy(model.attributes, {
    // The result tells the engine whether the assignment succeeded. In strict code, such as
    // modules, false makes the assignment throw a TypeError.
    set: (_, name, value) => Boolean(model.set(String(name), value)),
  });

/** Provides the models of a collection as a table source. */
export class CollectionTableDataSource extends TableDataSource<unknown, Row> {
  comparator: Collection['comparator'];
  #startIndex = 0;
  /** Number of rows, known after a page that wasn't full. Only used if the collection has no total. */
  #size: number | undefined;

  constructor(readonly collection: Collection) {
    if (!(collection instanceof Collection)) throw new Error('A table source takes a collection of models');
    super({});
    const emitChange =
      (type: 'add' | 'remove' | 'change') => (model: Model, _: unknown, options?: { index?: number }) => {
        const index = options?.index ?? model.index;
        this.handleEvent(type, { data: [toWritableRow(model)], keys: [model.id], indexes: [index] });
      };
    collection.on({
      add: emitChange('add'),
      remove: emitChange('remove'),
      // Without options, the index is read from the model.
      change: (model: Model) => emitChange('change')(model, undefined),
      reset: () => this.handleEvent('reset', undefined),
      refresh: () => this.handleEvent('refresh', undefined),
      error: (_: unknown, error: unknown) => this.handleEvent('error', error),
    });
  }

  async fetch(options: TableFetchOptions = {}): Promise<TableRows<unknown, Row>> {
    const { startIndex = this.#startIndex, pageSize = -1 } = options;
    this.#startIndex = startIndex;
    writeFetchedRange(options, startIndex, pageSize);
    const isPaged = pageSize > 0;
    const range = await this.collection.setRangeLocal(startIndex, isPaged ? pageSize : DEFAULT_COUNT);
    // Without a page size, a collection that isn't virtual returns all its models, and the start
    // is 0 whatever was requested. A virtual one returns `DEFAULT_COUNT` rows at most from the
    // requested start on.
    const isAll = !isPaged && !this.collection.IsVirtual();
    const models = isAll ? this.collection.models.flatMap((model) => model ?? []) : range.models;
    // A page that isn't full shows the end: 10 models for a page of 25 from 50 on give 60. Any
    // other fetch discards the number again.
    this.#size = isPaged && models.length < pageSize ? startIndex + models.length : undefined;
    const found = {
      data: models.map(toWritableRow),
      keys: models.map(({ id }) => id),
      startIndex: isAll ? 0 : startIndex,
    };
    if (!options.silent) this.handleEvent('sync', found);
    return found;
  }

  async at(index: number): Promise<TableRow<unknown, Row> | null> {
    const model = await this.collection.at(index, { deferred: true });
    return model ? { data: model.attributes, index, key: model.id } : null;
  }

  async get(key: unknown): Promise<TableRow<unknown, Row> | null> {
    const model = await this.collection.get(key, { deferred: true });
    return model ? { data: toWritableRow(model), index: model.index, key: model.id } : null;
  }

  async sort(criteria: TableSort | null) {
    this.sortCriteria = criteria ?? this.sortCriteria;
    const { key: header = '', direction = 'ascending' } = this.sortCriteria ?? {};
    // An own `comparator` takes precedence over the sort key.
    this.collection.comparator = this.comparator ?? header;
    this.collection.sortDirection = direction === 'ascending' ? 1 : -1;
    // The event has to wait for this, so that its listeners find the new order.
    await this.collection.sort();
    this.handleEvent('sort', { header, direction });
    return { header, direction };
  }

  totalSize(): number {
    // A virtual collection's own total comes first, then the end found by `fetch`. -1 means that
    // neither is known.
    return this.collection.IsVirtual() ? (this.collection.totalResults ?? this.#size ?? -1) : this.collection.length;
  }

  totalSizeConfidence(): 'actual' | 'unknown' {
    return this.totalSize() < 0 ? 'unknown' : 'actual';
  }
}
