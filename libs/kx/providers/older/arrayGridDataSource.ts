/*
 * Serves a plain or observable array to a grid as counts, headers and cells by index. Requests
 * read a copy of the rows in grid order; sorting replaces that copy or the column list and leaves
 * the source array alone. String keys identify rows across changes and are stored on the record or
 * in a weak map. When an observable array changes, keys are assigned first, then the copy is
 * rebuilt and sorted, and then change events go out. Moving a row updates the copy before the
 * source, so that the handler can recognize a change it already has.
 */
import { type ArrayChange, ObservableArray } from '../../observable/observableArray.ts';
import { changesBetween } from '../array/changes.ts';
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
import { sortNaturally } from './sourceSorting.ts';

export interface ArrayGridOptions {
  readonly columns?: readonly string[] | undefined;
  /** Attribute that the row headers show. */
  readonly rowHeader?: string | undefined;
  readonly initialSort?: GridSort | undefined;
}

/**
 * A missing row reads as undefined, since `Reflect.get` throws if its target isn't an object.
 */
const readField = (row: object | undefined, column: unknown): unknown =>
  row === undefined ? undefined : Reflect.get(row, String(column));

/**
 * Provides the rows of an array to a grid. Each row is a record or an array. The column names of an array are its
 * indexes.
 */
export class ArrayDataGridDataSource<Row extends object = object> extends GridDataSource {
  columns: readonly string[];
  readonly rowHeaderKey: string | undefined;
  sortCriteria: GridSort | null;
  /**
   * Undefined means that the next read of `rows` copies the source again.
   */
  #rows: readonly Row[] | undefined;
  /**
   * Column order before the first sort, saved once so that sorting by nothing can restore it.
   */
  #unsortedColumns: readonly string[] | undefined;
  /** Keys of records that can't store a `kxKey`, or whose `kxKey` is the key of another record. */
  readonly #keys = new WeakMap<object, string>();
  #lastKey = 0;

  constructor(data: readonly Row[] | ObservableArray<Row>, options: ArrayGridOptions = {}) {
    if (!Array.isArray(data) && !(data instanceof ObservableArray)) {
      throw new Error('_ERR_DATA_INVALID_TYPE_SUMMARY\n_ERR_DATA_INVALID_TYPE_DETAIL');
    }
    super(data);
    this.columns = options.columns ?? [];
    this.rowHeaderKey = options.rowHeader;
    // The rows aren't sorted here. The criteria mark the column header, and later sorts without
    // criteria of their own use them.
    this.sortCriteria = options.initialSort ?? null;
    // Runs while `#rows` is still undefined, so all rows count as added.
    this.#assignKeys();
    if (!(data instanceof ObservableArray)) return;
    // This copy is the state before the next change. The handler compares the source with it to
    // find out what is new.
    this.#rows = [...data.peek()];
    data.subscribeChanges((changes) => this.#handleChanges(changes));
  }

  /** Assigns a new key to added records that have none, or that have the key of another record. */
  #assignKeys(): void {
    const previousRows = new Set(this.#rows);
    const usedKeys = new Set<string | undefined>();
    const rowsWithoutKey = new Set<Row>();
    // Rows that stay claim their keys first, so an added copy of one gets a new key even if it
    // comes earlier in the array. Removed rows claim nothing, so a replacement can take over the
    // key of its predecessor.
    for (const row of this.#sourceRows) if (previousRows.has(row)) usedKeys.add(this.#findKey(row));
    for (const row of this.#sourceRows) {
      const key = this.#findKey(row);
      if (previousRows.has(row) || rowsWithoutKey.has(row)) continue;
      if (key === undefined || usedKeys.has(key)) rowsWithoutKey.add(row);
      else usedKeys.add(key);
    }
    for (const row of rowsWithoutKey) {
      // Skips keys that records brought along. With the keys '0', '1' and again '0' at the start,
      // the counter goes from 0 to 2, and the third row gets '2'.
      while (usedKeys.has(String(this.#lastKey))) this.#lastKey++;
      this.#assignKey(row);
    }
  }

  #assignKey(row: Row): string {
    const key = String(this.#lastKey++);
    // The property isn't enumerable, so copies and requests don't include it.
    if (!('kxKey' in row)) Reflect.defineProperty(row, 'kxKey', { value: key, configurable: true, writable: true });
    // `Reflect.defineProperty` returns false for a frozen record instead of throwing, and an
    // existing `kxKey` isn't overwritten. Reading the property back detects both cases.
    if (readField(row, 'kxKey') !== key) this.#keys.set(row, key);
    return key;
  }

  /** Rows in the order of the array. */
  get #sourceRows(): readonly Row[] {
    const { data } = this;
    return data instanceof ObservableArray ? data.peek() : Array.isArray(data) ? data : [];
  }

  /** Rows in the order of the grid. */
  get rows(): readonly Row[] {
    this.#rows ??= [...this.#sourceRows];
    return this.#rows;
  }

  getRowKey(row: Row): string {
    // A plain array can gain rows without any notice, so a row may get its key only here.
    return this.#findKey(row) ?? this.#assignKey(row);
  }

  #findKey(row: Row): string | undefined {
    const storedKey = readField(row, 'kxKey');
    // The weak map comes first, because the `kxKey` of a row listed there can belong to another
    // record. A `kxKey` that isn't a string is ignored.
    return this.#keys.get(row) ?? (typeof storedKey === 'string' ? storedKey : undefined);
  }

  #findRow(key: unknown): number {
    // Keys are strings, so the number 3 finds the row with the key '3'.
    return this.rows.findIndex((row) => this.getRowKey(row) === String(key));
  }

  #readColumns(): readonly string[] {
    const [first] = this.#sourceRows;
    // Derives the columns from the first row. While there are no rows, the list stays empty and
    // the next call tries again. For the row [10, 20], the columns are '0' and '1'.
    if (this.columns.length === 0 && first) {
      this.columns = Object.keys(first).filter((name) => name !== 'kxKey' && name !== this.rowHeaderKey);
    }
    return this.columns;
  }

  getCount(axis: GridAxis): number {
    return axis === 'row' ? this.rows.length : this.#readColumns().length;
  }

  getCountPrecision(): 'exact' {
    return 'exact';
  }

  /** Doesn't create missing keys, since callers can't know them yet. */
  override async indexes({ row: key, column }: GridPlace<unknown>): Promise<GridPlace<number>> {
    // An unknown key or column gives the index -1.
    return {
      row: this.rows.findIndex((row) => this.#findKey(row) === key),
      column: this.#readColumns().findIndex((name) => name === column),
    };
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    const start = Math.max(0, range.start);
    const { rowHeaderKey } = this;
    // Without an attribute for row headers there is nothing to show, so the range ends where it
    // starts.
    const isEmpty = range.axis === 'row' && rowHeaderKey === undefined;
    // With 10 rows, a start of 8 and a count of 5, the end is 10. For columns, `getCount` also
    // fills in `this.columns`, which the functions below read directly.
    const end = isEmpty ? start : Math.min(this.getCount(range.axis), start + range.count);
    const rowAt = (index: number) => this.rows[index];
    const headers =
      range.axis === 'column'
        ? new FlatHeaderSet(
            start,
            end,
            (index) => this.columns[index],
            (index) => this.#describeColumn(index),
          )
        : new FlatHeaderSet(
            start,
            end,
            (index) => readField(rowAt(index), rowHeaderKey),
            (index) => {
              // Rows are looked up when this function is called, not when the header set is
              // created, so the index may no longer have a row.
              const row = rowAt(index);
              return row ? { key: this.getRowKey(row) } : null;
            },
          );
    succeed(callbacks, callbackThis, headers, range, null);
  }

  #describeColumn(index: number) {
    const key = this.columns[index];
    const { axis, key: sortedKey, direction } = this.sortCriteria ?? {};
    // Spreading false adds nothing, so only the sorted column gets a `sortDirection`.
    return { key, ...(axis === 'column' && sortedKey === key && { sortDirection: direction }) };
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    const [rows, columns] = [rangeOf(ranges, 'row'), rangeOf(ranges, 'column')];
    // Cells need a range on both axes.
    if (!rows || !columns) {
      fail(callbacks, callbackThis);
      return;
    }
    succeed(callbacks, callbackThis, this.#cellsOf(this.#limitToCount(rows), this.#limitToCount(columns)), ranges);
  }

  #limitToCount({ axis, start, count }: GridRange): GridRange {
    // With 10 rows, a start of 8 and a count of 5, 2 rows remain.
    return { axis, start, count: Math.min(count, this.getCount(axis) - start) };
  }

  #cellsOf(rows: GridRange, columns: GridRange): FlatCellSet {
    const keysOf = ({ row, column }: GridPlace<number>) => {
      const dataRow = this.rows[row];
      return { row: dataRow && this.getRowKey(dataRow), column: this.columns[column] };
    };
    return new FlatCellSet(rows, columns, ({ row, column }) => readField(this.rows[row], this.columns[column]), keysOf);
  }

  /**
   * Sorts the rows by a column, or the columns by a row. Null uses the last criteria or, if there are none, the order
   * of the array.
   */
  sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    this.sortCriteria = criteria ?? this.sortCriteria;
    const { axis, key, direction = 'ascending' } = this.sortCriteria ?? {};
    // Must come before the branches below, which can replace `columns` with a sorted list.
    this.#unsortedColumns ??= this.#readColumns();
    if (axis === undefined) {
      // Drops the sorted copy, so the next read starts from the order of the array.
      this.#rows = undefined;
      this.columns = this.#unsortedColumns;
    } else if (axis === 'column') {
      this.#rows = sortNaturally(this.rows, (row) => readField(row, key), direction);
    } else if (axis === 'row') {
      // The values in this row decide the order of the columns.
      const row = this.rows[this.#findRow(key)];
      this.columns = sortNaturally(this.#readColumns(), (column) => readField(row, column), direction);
    } else {
      fail(callbacks, callbackThis, 'Invalid axis value');
      return;
    }
    succeed(callbacks, callbackThis);
  }

  /**
   * Moves a row in front of another one, or to the end. If one of the rows doesn't exist, changes nothing and calls
   * `error`.
   */
  move(
    rowKey: unknown,
    referenceRowKey: unknown,
    _position?: unknown,
    callbacks?: GridCallbacks<[]>,
    callbackThis?: GridCallbackThis,
  ): void {
    const from = this.#findRow(rowKey);
    const row = this.rows[from];
    const reference = referenceRowKey === null ? this.rows.length : this.#findRow(referenceRowKey);
    if (!row || reference < 0) {
      fail(callbacks, callbackThis, 'There is no such row');
      return;
    }
    // Taking the row out shifts later rows down by one. Moving a in front of d in [a, b, c, d] has
    // from 0 and reference 3, so a is inserted at 2, giving [b, c, a, d].
    const to = reference > from && rowKey !== referenceRowKey ? reference - 1 : reference;
    const moved = this.rows.toSpliced(from, 1).toSpliced(to, 0, row);
    // Must be set before the observable changes. Otherwise that change would be reported as well, and all rows fetched
    // again.
    this.#rows = moved;
    if (this.data instanceof ObservableArray) this.data.value = moved;
    else this.data = moved;
    const key = this.getRowKey(row);
    // A move is reported as a deletion at the old index and an insertion at the new one. The first
    // is marked as silent because the second follows.
    this.#emitChange('delete', [{ key, index: from }], true);
    this.#emitChange('insert', [{ key, index: to }]);
    succeed(callbacks, callbackThis);
  }

  #emitChange(
    operation: 'insert' | 'delete' | 'update',
    rows: readonly { readonly key: string; readonly index: number }[],
    silent = false,
  ) {
    if (rows.length === 0) return;
    this.handleEvent('change', {
      source: this,
      operation,
      keys: rows.map(({ key }) => ({ row: key, column: null })),
      indexes: rows.map(({ index }) => ({ row: index, column: -1 })),
      ...(silent && { silent }),
    });
  }

  /** Reports added, removed, moved and replaced rows at their positions in the sorted order. */
  #reportSorted(previousRows: readonly Row[]): void {
    // Items are matched by key, so all rows must have their keys by now.
    const toItem = (row: Row) => ({ data: row, metadata: { key: this.getRowKey(row) } });
    const { removed, added, updated } = changesBetween(previousRows.map(toItem), this.rows.map(toItem));
    const describe = ({ item, position }: (typeof added)[number]) => ({ key: item.metadata.key, index: position });
    // Silent only if insertions follow; otherwise this may be the last event of the change.
    this.#emitChange('delete', removed.map(describe), added.length > 0);
    for (const row of added.map(describe)) this.#emitChange('insert', [row]);
    for (const row of updated.map(describe)) this.#emitChange('update', [row]);
  }

  #handleChanges(changes: readonly ArrayChange<Row>[]): void {
    // True after `move`, which has already stored the new order and emits its own events.
    const isAlreadyApplied =
      this.#rows?.length === this.#sourceRows.length &&
      this.#sourceRows.every((row, index) => row === this.#rows?.[index]);
    if (isAlreadyApplied) return;
    // Must run before `#rows` is replaced, since it tells old rows from added ones by the previous
    // copy.
    this.#assignKeys();
    const isSorted = this.sortCriteria !== null;
    const previousRows = this.rows;
    this.#rows = [...this.#sourceRows];
    if (this.sortCriteria?.axis === 'column') {
      // Null applies the remembered criteria to the fresh copy. Indexes in the array don't match
      // the grid here, so positions are found by comparing the sorted lists.
      this.sort(null);
      this.#reportSorted(previousRows);
      return;
    }
    // A record that was both removed and added has only changed its place. The grid is then told
    // to refresh instead of getting single events.
    const isMoved = changes.some(({ removed, added }) => added.some((row) => removed.includes(row)));
    if (isMoved || isSorted) {
      if (isSorted) this.sort(null);
      this.handleEvent('change', { source: this, operation: 'refresh' });
      return;
    }
    for (const { index, removed, added } of changes) {
      // Without sorting, array and grid indexes are the same. Two rows added at index 3 are
      // reported at 3 and 4.
      const describe = (row: Row, position: number) => ({ key: this.getRowKey(row), index: index + position });
      this.#emitChange('delete', removed.map(describe), added.length > 0);
      for (const row of added.map(describe)) this.#emitChange('insert', [row]);
    }
  }
}
