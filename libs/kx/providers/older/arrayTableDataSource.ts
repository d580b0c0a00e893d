/*
 * Serves a copy of an array, made by `#load` on first use, as a table source with keys, sorting
 * and row changes. Reads and edits work on that copy, so the caller's array isn't reordered or
 * resized. If the data is an observable array, loading also subscribes to it, and `#applyChanges`
 * passes its changes through the same steps that callers use to change, remove and add rows.
 * `reset` ends the subscription and drops the copy, so that the next read loads again.
 */
import { Logger } from '../../kernel/logger.ts';
import { type ArrayChange, ObservableArray } from '../../observable/observableArray.ts';
import { type SourceComparator, sortRowsBy } from './sourceSorting.ts';
import {
  TableDataSource,
  type TableFetchOptions,
  type TableRow,
  type TableRowChange,
  type TableRows,
  type TableSort,
  writeFetchedRange,
} from './tableDataSource.ts';

export interface ArrayTableOptions {
  /** Attribute that contains the key, or several attributes that form the key together. */
  readonly idAttribute?: string | readonly string[] | undefined;
}

export interface RowChangeOptions {
  /** Positions of the rows. */
  readonly at?: readonly number[] | undefined;
  readonly silent?: boolean | undefined;
}

const invalidData = 'The data has the wrong type\nA table source takes an array, an observable array or a collection';

const listOf = <Row>(rows: Row | readonly Row[]): readonly Row[] =>
  (Array.isArray(rows) ? rows : [rows]).filter((row) => row !== null && row !== undefined);

/** Converts keys that consist of several attributes to text, so that they can be compared. */
const toId = (key: unknown) => (Array.isArray(key) ? JSON.stringify(key) : key);

/** Provides the rows of an array as a table source. */
export class ArrayTableDataSource<Row extends object = Record<string, unknown>> extends TableDataSource<unknown, Row> {
  comparator: SourceComparator<Row> = null;
  #rows: Row[] | undefined;
  /**
   * Positions in `#rows` by key, built by `#indexOf` when needed. Undefined means that it has to
   * be built again.
   */
  #indexesByKey: Map<unknown, number> | undefined;
  #isSorted = false;
  /**
   * Start of the last fetch, which a fetch without a `startIndex` uses again.
   */
  #startIndex = 0;
  #stopFollowing = () => {};

  constructor(
    data: readonly Row[] | ObservableArray<Row>,
    readonly options: ArrayTableOptions = {},
  ) {
    if (!Array.isArray(data) && !(data instanceof ObservableArray)) throw new Error(invalidData);
    super(data);
    if (!options.idAttribute) Logger.info('An ArrayTableDataSource without idAttribute uses "id"');
  }

  #load(): Row[] {
    if (this.#rows) return this.#rows;
    const data: unknown = this.data;
    this.#rows = data instanceof ObservableArray ? [...data.peek()] : Array.isArray(data) ? [...data] : [];
    if (data instanceof ObservableArray)
      this.#stopFollowing = data.subscribeChanges((changes) => this.#applyChanges(changes));
    return this.#rows;
  }

  /**
   * Used when rows move, appear or disappear. The key index is dropped with the old list, because
   * its positions would lead to the wrong rows.
   */
  #setRows(rows: Row[]): void {
    this.#rows = rows;
    this.#indexesByKey = undefined;
  }

  /**
   * With the attributes `a` and `b`, the row { a: 1, b: 2 } has the key [1, 2]. A missing
   * attribute throws, so that rows without it don't all share the key undefined.
   */
  getKey(row: Row): unknown {
    const { idAttribute = 'id' } = this.options;
    const read = (name: string) => {
      if (!(name in row)) throw new Error(`A row has no attribute ${name}, which is a part of its key`);
      return Reflect.get(row, name);
    };
    return typeof idAttribute === 'string' ? read(idAttribute) : idAttribute.map(read);
  }

  #indexOf(key: unknown): number {
    // The entries are reversed because a later entry of a `Map` overwrites an earlier one. If
    // positions 0 and 3 have the same key, 0 is written last and remains.
    const rows = this.#load();
    // If rows have the same key, the first one is found.
    this.#indexesByKey ??= new Map(rows.map((row, index) => [toId(this.getKey(row)), index] as const).reverse());
    return this.#indexesByKey.get(toId(key)) ?? -1;
  }

  async fetch(options: TableFetchOptions = {}): Promise<TableRows<unknown, Row>> {
    const { startIndex = this.#startIndex, pageSize = -1 } = options;
    const rows = this.#load();
    // A start beyond the end gives an empty page: with 10 rows, 30 becomes 10, and this is also
    // the start that is remembered.
    const start = Math.min(startIndex, rows.length);
    this.#startIndex = start;
    // A page size of 0 or less reads up to the last row.
    const data = rows.slice(start, pageSize > 0 ? start + pageSize : undefined);
    const found = { data, keys: data.map((row) => this.getKey(row)), startIndex: start };
    writeFetchedRange(options, start, pageSize);
    if (!options.silent) this.handleEvent('sync', found);
    return found;
  }

  async at(index: number): Promise<TableRow<unknown, Row> | null> {
    const data = this.#load()[index];
    return data ? { data, index, key: this.getKey(data) } : null;
  }

  async get(key: unknown): Promise<TableRow<unknown, Row> | null> {
    const index = this.#indexOf(key);
    const data = this.#load()[index];
    return data ? { data, key, index } : null;
  }

  /**
   * Returns the change even if it is silent or empty, but triggers no event in these cases.
   */
  #emitChange(type: 'add' | 'remove' | 'change', rows: readonly TableRow<unknown, Row>[], silent?: boolean) {
    const change: TableRowChange<unknown, Row> = {
      data: rows.map(({ data }) => data),
      keys: rows.map(({ key }) => key),
      indexes: rows.map(({ index }) => index),
    };
    if (!silent && rows.length > 0) this.handleEvent(type, change);
    return change;
  }

  async change(rows: Row | readonly Row[], { silent }: RowChangeOptions = {}) {
    const changed = listOf(rows).flatMap((data) => {
      const key = this.getKey(data);
      const index = this.#indexOf(key);
      // Rows with an unknown key are skipped, not added.
      if (index < 0) return [];
      // The new row has the same key at the same position, so the key index remains valid.
      this.#load()[index] = data;
      return [{ data, key, index }];
    });
    return this.#emitChange('change', changed, silent);
  }

  /** If the source has been sorted, inserts new rows at their sorted positions. */
  async add(rows: Row | readonly Row[], { at, silent }: RowChangeOptions = {}) {
    const added = listOf(rows).map((data, position) => {
      const key = this.getKey(data);
      const current = this.#load();
      // Each row is inserted into the list that already contains the ones before it, so `at` [1,
      // 2] puts two rows side by side from position 1 on. Rows without a position, or with one
      // beyond the end, go to the end.
      const index = this.#isSorted
        ? this.#findSortedIndex(data, current)
        : Math.min(at?.[position] ?? current.length, current.length);
      this.#setRows(current.toSpliced(index, 0, data));
      return { data, key, index };
    });
    return this.#emitChange('add', added, silent);
  }

  /** Sorting is stable, so the row is placed after equal ones. */
  #findSortedIndex(row: Row, rows: readonly Row[]): number {
    // Sorts a copy with the new row at its end, then looks up where the row came out. For the
    // ascending values 1, 3, 3 and a new 3, this is position 3.
    return this.#sortRows([...rows, row]).indexOf(row);
  }

  async remove(rows: Row | readonly Row[], { silent }: RowChangeOptions = {}) {
    const current = this.#load();
    // The `Set` makes sure that a row passed twice is removed and reported once.
    const removed = [...new Set(listOf(rows).map((row) => this.#indexOf(this.getKey(row))))]
      .sort((one, other) => one - other)
      .flatMap((index) => {
        // An unknown key has the index -1, where there is no row, so it is left out.
        const data = current[index];
        return data ? [{ data, key: this.getKey(data), index }] : [];
      });
    const removedItems = new Set(removed.map(({ index }) => index));
    // All rows are removed in one pass, so the reported positions refer to the list before the
    // removal.
    this.#setRows(current.filter((_, index) => !removedItems.has(index)));
    return this.#emitChange('remove', removed, silent);
  }

  async reset(data?: readonly Row[] | ObservableArray<Row>, { silent }: RowChangeOptions = {}): Promise<void> {
    // Has to happen before the copy is dropped. Otherwise, the old observable array would still
    // change the new rows, and the next `#load` would add a second subscription.
    this.#stopFollowing();
    this.#stopFollowing = () => {};
    if (data) this.data = data;
    this.#rows = undefined;
    this.#indexesByKey = undefined;
    if (!silent) this.handleEvent('reset', undefined);
  }

  #sortRows(rows: readonly Row[]): Row[] {
    const { key = '', direction = 'ascending' } = this.sortCriteria ?? {};
    return sortRowsBy(rows, this.comparator ?? key, direction, (row, name) => Reflect.get(row, name), this);
  }

  /** Null uses the last criteria again. */
  async sort(criteria: TableSort | null) {
    this.sortCriteria = criteria ?? this.sortCriteria;
    // A `comparator` takes precedence over the key of the criteria, while the event below still
    // names that key.
    this.#setRows(this.#sortRows(this.#load()));
    this.#isSorted = true;
    const { key: header = '', direction = 'ascending' } = this.sortCriteria ?? {};
    this.handleEvent('sort', { header, direction });
    return { header, direction };
  }

  totalSize(): number {
    return this.#load().length;
  }

  totalSizeConfidence(): 'actual' {
    return 'actual';
  }

  /** Reports a row that replaces another one as a change, instead of a removed and an added row. */
  #applyChanges(changes: readonly ArrayChange<Row>[]): void {
    for (const { index, removed, added } of changes) {
      // Pairs removed and added rows as far as both exist. If one row at index 4 is replaced with
      // three, the first is a change, and the others are added at 5 and 6.
      const count = Math.min(removed.length, added.length);
      const replaced = removed.slice(0, count).flatMap((row, offset) => {
        const data = added[offset];
        // The row is found by its key and not by `index`, because sorting may have moved it in the
        // copy.
        const position = this.#indexOf(this.getKey(row));
        if (!data || position < 0) return [];
        this.#load()[position] = data;
        // The new row may have another key than the one it replaces, unlike in `change`.
        this.#indexesByKey = undefined;
        return [{ data, key: this.getKey(data), index: position }];
      });
      this.#emitChange('change', replaced);
      // Neither `remove` nor `add` contains an `await`, so the rows are gone when this call
      // returns, and the next one inserts into the shortened list.
      void this.remove(removed.slice(count));
      const rows = added.slice(count);
      void this.add(rows, { at: rows.map((_, offset) => index + count + offset) });
    }
  }
}
