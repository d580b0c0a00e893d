/*
 * Answers a grid's requests for headers, cells, counts, sorting and row moves from the models of a
 * collection. A fetch first has the collection load a range in `#load`, then builds a header or
 * cell set that reads the models by index. Column names that weren't given are taken from the
 * first model loaded, so the first fetch can change what the counts report. Events of the
 * collection are passed on as change events, and the outcome of requests goes to the callbacks.
 */
import type { Collection } from '../../model/collection.ts';
import type { Model } from '../../model/model.ts';
import {
  type CellAnswer,
  FlatCellSet,
  FlatHeaderSet,
  fail,
  type GridAxis,
  type GridCallbacks,
  type GridCallbackThis,
  GridDataSource,
  type GridPlace,
  type GridRange,
  type GridSort,
  type HeaderAnswer,
  rangeOf,
  succeed,
} from '../gridContract.ts';
import { compareNaturally } from './sourceSorting.ts';

export interface CollectionGridOptions {
  readonly columns?: readonly string[] | undefined;
  readonly rowHeader?: string | undefined;
}

/** Provides the models of a collection to a grid. */
export class CollectionDataGridDataSource extends GridDataSource {
  columns: readonly string[] | undefined;
  readonly rowHeader: string | undefined;
  sortCriteria: GridSort | null = null;
  /** Models in their order before the first sorting. */
  #unsorted: readonly Model[] | undefined;
  /**
   * Set by the first successful `#load`. From then on, a total of 0 means that there are no rows.
   */
  #isLoaded = false;

  constructor(
    readonly collection: Collection,
    options: CollectionGridOptions = {},
  ) {
    super();
    this.columns = options.columns;
    this.rowHeader = options.rowHeader;
    const emitChange =
      (operation: 'insert' | 'update' | 'delete') => (model: Model, _?: unknown, change?: { index?: number }) => {
        // An index passed with the event takes precedence over the model's own one.
        const index = change?.index ?? model.index;
        const keys = { row: model.id, column: null };
        // Only an update carries cells: those of the one row, in all known columns.
        const result = operation === 'update' ? this.#cellsOf({ axis: 'row', start: index, count: 1 }) : undefined;
        const indexes = { row: index, column: -1 };
        this.handleEvent('change', { source: this, operation, keys, indexes, ...(result && { result }) });
      };
    collection.on({
      add: emitChange('insert'),
      remove: emitChange('delete'),
      // Passes on the model alone, so the index is read from the model and not from other
      // arguments of the event.
      change: (model: Model) => emitChange('update')(model),
      refresh: () => this.handleEvent('change', { source: this, operation: 'refresh' }),
      reset: () => this.handleEvent('change', { source: this, operation: 'reset' }),
    });
  }

  #modelAt(index: number): Model | undefined {
    return this.collection.models[index];
  }

  /** The number of rows is unknown until the first cells have been fetched. */
  getCount(axis: GridAxis): number {
    if (axis === 'column') return this.columns?.length ?? -1;
    const { collection } = this;
    const total = collection.IsVirtual() ? (collection.totalResults ?? -1) : collection.length;
    // Before the first load, a total of 0 is reported as -1, and afterwards as 0. A total of 12 is
    // reported at once.
    return total > 0 || this.#isLoaded ? total : -1;
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.getCount(axis) < 0 ? 'estimate' : 'exact';
  }

  async #load({ start, count }: GridRange): Promise<number> {
    const range = await this.collection.setRangeLocal(start, count);
    this.#isLoaded = true;
    const [first] = range.models;
    // Names are set once and then kept. An empty range leaves them undefined, so a later load can
    // still supply them. The row header's attribute is left out because its values are the
    // headers.
    this.columns ??= first && Object.keys(first.attributes).filter((name) => name !== this.rowHeader);
    return range.count;
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    const { axis, start, count } = range;
    const sendHeaders = (headers: FlatHeaderSet | null) => succeed(callbacks, callbackThis, headers, range, null);
    // Without an attribute for row headers, the answer is null, and nothing is loaded.
    if (axis === 'row' && this.rowHeader === undefined) {
      sendHeaders(null);
      return;
    }
    // Column headers need no rows of their own. One model is enough to derive the names.
    this.#load(axis === 'row' ? range : { axis, start: 0, count: 1 }).then(
      (loadedCount) => {
        // The end follows the rows that were loaded, not those requested: if 5 of 25 rows from 20
        // on exist, it is 25. Column headers end at the last column in the same way.
        if (axis === 'row') sendHeaders(this.#rowHeaders(start, start + loadedCount));
        else
          sendHeaders(this.columns ? this.#columnHeaders(start, Math.min(this.columns.length, start + count)) : null);
      },
      (error: unknown) => fail(callbacks, callbackThis, error),
    );
  }

  #rowHeaders(start: number, end: number): FlatHeaderSet {
    const describe = (index: number) => {
      const model = this.#modelAt(index);
      return model ? { key: model.id } : null;
    };
    return new FlatHeaderSet(start, end, (index) => this.#modelAt(index)?.get(this.rowHeader ?? ''), describe);
  }

  #columnHeaders(start: number, end: number): FlatHeaderSet {
    const { key: sortedKey, direction } = this.sortCriteria ?? {};
    const describe = (index: number) => {
      const key = this.columns?.[index];
      return { key, ...(sortedKey === key && { sortDirection: direction }) };
    };
    return new FlatHeaderSet(start, end, (index) => this.columns?.[index], describe);
  }

  #cellsOf(rows: GridRange, columns?: GridRange): FlatCellSet {
    const width = this.columns?.length ?? 0;
    const { start, count } = columns ?? { start: 0, count: width };
    const keysOf = ({ row, column }: GridPlace<number>) => ({
      row: this.#modelAt(row)?.id,
      column: this.columns?.[column],
    });
    const read = ({ row, column }: GridPlace<number>) => this.#modelAt(row)?.get(this.columns?.[column] ?? '');
    // Cuts the columns at the known width: of 4 columns, a start of 3 and a count of 10 leave one.
    return new FlatCellSet(rows, { axis: 'column', start, count: Math.min(count, width - start) }, read, keysOf);
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    // A request must contain a row range. The column range may be missing, and `#cellsOf` then
    // takes all columns.
    const rows = rangeOf(ranges, 'row');
    if (!rows) {
      fail(callbacks, callbackThis);
      return;
    }
    this.#load(rows).then(
      (count) => succeed(callbacks, callbackThis, this.#cellsOf({ ...rows, count }, rangeOf(ranges, 'column')), ranges),
      (error: unknown) => fail(callbacks, callbackThis, error),
    );
  }

  /** -1 if there is no such row or column. */
  override async indexes({ row, column }: GridPlace<unknown>): Promise<GridPlace<number>> {
    const index = await this.collection.indexOf(row, { deferred: true });
    // The column names may still be unknown. Loading the row that was found supplies them, so that
    // the column can be looked up.
    if (index >= 0 && !this.columns) await this.#load({ axis: 'row', start: index, count: 1 });
    return { row: index, column: this.columns?.indexOf(String(column)) ?? -1 };
  }

  /** Null restores the unsorted order. */
  sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    if (criteria && criteria.axis !== 'column') {
      fail(callbacks, callbackThis, 'Axis value not supported');
      return;
    }
    this.sortCriteria = criteria;
    const work = criteria ? this.#sortBy(String(criteria.key), criteria.direction) : this.#endSorting();
    // `Promise.resolve` also takes the null that both methods can return, so the callback is
    // called in that case too, and not before this method has returned.
    Promise.resolve(work).then(
      () => succeed(callbacks, callbackThis),
      (error: unknown) => fail(callbacks, callbackThis, error),
    );
  }

  /**
   * A virtual collection keeps the attribute name as its comparator. For others, a function that
   * compares the values of two models takes its place.
   */
  #sortBy(name: string, direction: GridSort['direction']): Promise<unknown> | null {
    const { collection } = this;
    collection.sortDirection = direction === 'ascending' ? 1 : -1;
    collection.comparator = name;
    if (!collection.IsVirtual()) {
      // Only the first sorting stores the order. Sorting by one column and then by another still
      // leads back to the order before both.
      this.#unsorted ??= collection.models.filter((model) => model !== undefined);
      collection.comparator = (one: Model, other: Model) => compareNaturally(one.get(name), other.get(name), direction);
    }
    return collection.sort();
  }

  #endSorting(): Promise<unknown> | null {
    const { collection } = this;
    if (collection.IsVirtual()) {
      collection.comparator = null;
      return collection.refresh();
    }
    const positions = new Map(this.#unsorted?.map((model, position) => [model, position]));
    // Models added since the first sorting have no stored position and count as coming after the
    // others: with 3 stored models, at positions 0 to 2, a new one gets 3.
    const positionOf = (model: Model) => positions.get(model) ?? positions.size;
    collection.comparator = (one: Model, other: Model) => positionOf(one) - positionOf(other);
    const sorted = this.#unsorted ? collection.sort() : null;
    // If it stayed, it would go on comparing models by the positions stored above.
    collection.comparator = null;
    this.#unsorted = undefined;
    return sorted;
  }

  /** Finds both rows first, so that no row is lost if one of them doesn't exist. */
  move(
    rowKey: unknown,
    referenceRowKey: unknown,
    _position?: unknown,
    callbacks?: GridCallbacks<[]>,
    callbackThis?: GridCallbackThis,
  ): void {
    const { collection } = this;
    const moveRow = async () => {
      const model = await collection.get(rowKey, { deferred: true });
      const reference = referenceRowKey === null ? -1 : await collection.indexOf(referenceRowKey, { deferred: true });
      if (!model || (reference < 0 && referenceRowKey !== null)) throw new Error('There is no such row');
      // Without a reference, the row goes to the end. Of 5 rows, 4 remain after the removal, so
      // index 4 is behind the last one.
      const to = referenceRowKey === null ? collection.length - 1 : reference;
      // Removing a row above the reference moves the reference up by one. To put row 1 before row
      // 4, it is added at 3. Putting row 4 before row 1 needs no correction.
      const movesDown = to > model.index && referenceRowKey !== null && rowKey !== referenceRowKey;
      collection.remove(model);
      await collection.add(model, { at: movesDown ? to - 1 : to });
    };
    moveRow().then(
      () => succeed(callbacks, callbackThis),
      (error: unknown) => fail(callbacks, callbackThis, error),
    );
  }
}
