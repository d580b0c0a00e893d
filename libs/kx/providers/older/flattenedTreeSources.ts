/*
 * Presents the visible rows of a flattened tree as a table source and as a grid source. Neither
 * class keeps rows of its own: fetches go through view.fetchRows, and lookups read view.rows, so
 * they see only what the view holds. Their constructors turn the view's events into the event
 * shapes of their base class. Sorting goes the other way: it reaches the source behind the view,
 * and the view is refreshed before success is reported.
 */
import { equals } from '../../kernel/keyUtils.ts';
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
import type { FlatRow, FlattenedTreeDataSource } from './flattenedTree.ts';
import {
  TableDataSource,
  type TableFetchOptions,
  type TableRow,
  type TableRows,
  type TableSort,
} from './tableDataSource.ts';

const hasAccessors = (data: unknown): data is { get(name: string): unknown; set(name: string, value: unknown): void } =>
  typeof data === 'object' && data !== null && 'get' in data && typeof data.get === 'function';

/**
 * Gives null when there is no row, no field name or no object to read from. A field that a plain
 * record lacks comes out as undefined instead.
 */
const readField = (row: FlatRow | undefined, name: string | undefined): unknown => {
  const data = row?.data;
  if (name === undefined || typeof data !== 'object' || data === null) return null;
  return hasAccessors(data) ? data.get(name) : Reflect.get(data, name);
};

/**
 * Ignores the cases in which readField gives null. Reflect.set returns false for a frozen record,
 * so such a write changes nothing and doesn't throw.
 */
function writeField(row: FlatRow | undefined, name: string | undefined, value: unknown): void {
  const data = row?.data;
  if (name === undefined || typeof data !== 'object' || data === null) return;
  if (hasAccessors(data)) data.set(name, value);
  else Reflect.set(data, name, value);
}

/**
 * Wraps the callbacks of the source in a promise. It sorts the source, not the view, so both
 * callers refresh the view once the promise resolves.
 */
function sortTree(view: FlattenedTreeDataSource, criteria: TableSort): Promise<undefined> {
  return new Promise((resolve, reject) =>
    view.source.sort({ ...criteria, axis: 'column' }, { success: resolve, error: reject }),
  );
}

/** Provides the visible nodes of a tree to a table. */
export class FlattenedTreeTableDataSource extends TableDataSource {
  /**
   * An arrow function, so that rows.map can take it without losing `this`. The state is worked out
   * at each call: a leaf is 'leaf' without asking the view, other rows depend on isExpanded at
   * that moment.
   */
  readonly #describe = ({ key, leaf, depth, index, parent }: FlatRow) => ({
    key,
    leaf,
    depth,
    index,
    parentKey: parent,
    state: leaf ? 'leaf' : this.view.isExpanded(key) ? 'expanded' : 'collapsed',
  });
  /**
   * Start of the latest fetch, which a fetch without a startIndex repeats.
   */
  #startIndex = 0;

  constructor(readonly view: FlattenedTreeDataSource) {
    super(view);
    // The event gives one index for the whole block, and each row gets its own: two rows inserted
    // at 4 have the indexes 4 and 5.
    view.on('insertRows', ({ index, rows }) =>
      this.handleEvent('add', {
        data: rows.map(({ data }) => data),
        keys: rows.map(({ key }) => key),
        metadata: rows.map(this.#describe),
        indexes: rows.map((_, position) => index + position),
      }),
    );
    // The data list is filled with undefined to keep it as long as keys and indexes.
    view.on('removeRows', (rows) =>
      this.handleEvent('remove', {
        data: rows.map(() => undefined),
        keys: rows.map(({ key }) => key),
        indexes: rows.map(({ index }) => index),
        // The rows are only hidden, because their group was closed.
        transient: true,
      }),
    );
    view.on('truncate', () => this.handleEvent('refresh', undefined));
    view.on('expand', (event) => this.handleEvent('expand', event));
    view.on('collapse', (event) => this.handleEvent('collapse', event));
  }

  getWrappedDataSource = () => this.view;
  expand = (key: unknown) => this.view.expand(key);
  collapse = (key: unknown) => this.view.collapse(key);
  getAncestors = (key: unknown) => this.view.getAncestors(key);

  /** Returns the data for the cell that expands and collapses a row. */
  _getMetadata(index: number) {
    const row = this.view.rows[index];
    return row ? this.#describe(row) : null;
  }

  /**
   * Without a positive pageSize, asks for view.maxCount rows. The start is stored before waiting,
   * so a call made meanwhile without a startIndex uses it too. A silent fetch sends no sync event.
   */
  async fetch({ startIndex = this.#startIndex, pageSize = -1, silent }: TableFetchOptions = {}): Promise<TableRows> {
    this.#startIndex = startIndex;
    const rows = await this.view.fetchRows(startIndex, pageSize > 0 ? pageSize : this.view.maxCount);
    const found = {
      data: rows.map(({ data }) => data),
      keys: rows.map(({ key }) => key),
      metadata: rows.map(this.#describe),
      startIndex,
    };
    if (!silent) this.handleEvent('sync', found);
    return found;
  }

  /**
   * Searches only the rows the view already holds. With no match, findIndex gives -1, rows[-1] is
   * undefined and the answer is null.
   */
  async get(key: unknown): Promise<TableRow | null> {
    const index = this.view.rows.findIndex((row) => row.key === key);
    const row = this.view.rows[index];
    return row ? { data: row.data, key, index, metadata: this.#describe(row) } : null;
  }

  /**
   * Without criteria, repeats the stored ones. The source has to be sorted before the view is
   * refreshed, and the reset event comes last, so that listeners react to the new order.
   */
  async sort(criteria: TableSort | null) {
    this.sortCriteria = criteria ?? this.sortCriteria;
    const { key: header = '', direction = 'ascending' } = this.sortCriteria ?? {};
    await sortTree(this.view, { key: header, direction });
    this.view.refresh();
    this.handleEvent('reset', undefined);
    return { header, direction };
  }

  totalSize(): number {
    return this.view.isComplete ? this.view.rows.length : -1;
  }

  totalSizeConfidence(): 'actual' | 'unknown' {
    return this.view.isComplete ? 'actual' : 'unknown';
  }
}

export interface TreeGridOptions {
  readonly columns: readonly string[];
  readonly rowHeader?: string | undefined;
}

/** Provides the visible nodes of a tree to a grid. Writing to a cell changes the node. */
export class FlattenedTreeDataGridDataSource extends GridDataSource {
  constructor(
    readonly view: FlattenedTreeDataSource,
    readonly options: TreeGridOptions,
  ) {
    super(view);
    view.on('expand', (event) => this.handleEvent('expand', event));
    view.on('collapse', (event) => this.handleEvent('collapse', event));
    // Cells and headers look up view.rows by index instead of using the rows of the event, so the
    // view must hold the new rows there when they are read. A null column key and a column index
    // of -1 make each entry refer to a whole row.
    view.on('insertRows', ({ index, rows }) => {
      const range: GridRange = { axis: 'row', start: index, count: rows.length };
      this.handleEvent('change', {
        source: this,
        operation: 'insert',
        result: this.#cellsOf(range),
        ...(options.rowHeader && { header: this.#rowHeaders(range) }),
        keys: rows.map(({ key }) => ({ row: key, column: null })),
        indexes: rows.map((_, position) => ({ row: index + position, column: -1 })),
      });
    });
    view.on('removeRows', (rows) =>
      this.handleEvent('change', {
        source: this,
        operation: 'delete',
        keys: rows.map(({ key }) => ({ row: key, column: null })),
        indexes: rows.map(({ index }) => ({ row: index, column: -1 })),
      }),
    );
    view.on('truncate', () => this.handleEvent('change', { source: this, operation: 'refresh' }));
  }

  expand = (key: unknown) => this.view.expand(key);
  collapse = (key: unknown) => this.view.collapse(key);
  getAncestors = (key: unknown) => this.view.getAncestors(key);
  getExpandedKeys = () => this.view.getExpandedKeys();
  override restart = () => this.view.refresh();

  /**
   * The column count is known from the start. The row count is -1 until the view is complete, and
   * getCountPrecision takes that negative number as an estimate.
   */
  getCount(axis: GridAxis): number {
    if (axis === 'column') return this.options.columns.length;
    return this.view.isComplete ? this.view.rows.length : -1;
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.getCount(axis) < 0 ? 'estimate' : 'exact';
  }

  /** Only finds rows that have been fetched. */
  override async indexes({ row: key, column }: GridPlace<unknown>): Promise<GridPlace<number>> {
    // Each axis is searched separately and gives -1 when nothing matches.
    return {
      row: this.view.rows.findIndex((row) => equals(row.key, key)),
      column: this.options.columns.findIndex((name) => name === column),
    };
  }

  #rowHeaders({ start, count }: GridRange): FlatHeaderSet {
    const { rows } = this.view;
    return new FlatHeaderSet(
      start,
      start + count,
      (index) => readField(rows[index], this.options.rowHeader),
      (index) => ({ key: rows[index]?.key }),
    );
  }

  /** Returns cells that are objects, whose `data` reads from and writes to the node. */
  #cellsOf(rows: GridRange, columns: GridRange = { axis: 'column', start: 0, count: this.options.columns.length }) {
    // The row is looked up when the cell is made, so the cell stays with that node even if rows
    // above it come or go later. Its value is read at each access.
    const cell = ({ row: index, column }: GridPlace<number>) => {
      const [row, name] = [this.view.rows[index], this.options.columns[column]];
      if (!row) return null;
      return {
        get data() {
          return readField(row, name);
        },
        set data(value) {
          writeField(row, name, value);
        },
      };
    };
    // Cuts the range at the last column: with 3 columns, start 2 and count 9 leave a count of 1.
    const count = Math.min(columns.count, this.options.columns.length - columns.start);
    return new FlatCellSet(rows, { ...columns, count }, cell, ({ row, column }) => ({
      row: this.view.rows[row]?.key,
      column: this.options.columns[column],
    }));
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    const { axis, start, count } = range;
    const { columns, rowHeader } = this.options;
    if (axis === 'column') {
      const end = Math.min(columns.length, start + count);
      const headers = new FlatHeaderSet(
        start,
        end,
        (index) => columns[index],
        (index) => ({ key: columns[index] }),
      );
      succeed(callbacks, callbackThis, headers, range, null);
    } else if (rowHeader === undefined) succeed(callbacks, callbackThis, null, range, null);
    else {
      // The error handler is the second argument of `then`, so it gets failures of fetchRows, but
      // not an exception thrown by the success callback.
      this.view.fetchRows(start, count).then(
        (rows) => succeed(callbacks, callbackThis, this.#rowHeaders({ axis, start, count: rows.length }), range, null),
        (error: unknown) => fail(callbacks, callbackThis, error),
      );
    }
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    // Rows are required, columns aren't: without a column range, the cells cover all columns.
    const range = rangeOf(ranges, 'row');
    if (!range) {
      fail(callbacks, callbackThis);
      return;
    }
    // Fewer rows than requested can arrive, so the cells cover rows.length, while the answer
    // repeats the requested ranges. Asking for 20 rows and getting 7 gives a set of 7.
    this.view.fetchRows(range.start, range.count).then(
      (rows) =>
        succeed(
          callbacks,
          callbackThis,
          this.#cellsOf({ ...range, count: rows.length }, rangeOf(ranges, 'column')),
          ranges,
        ),
      (error: unknown) => fail(callbacks, callbackThis, error),
    );
  }

  /**
   * Without criteria, the tree is sorted by the key 'none', ascending. The refresh comes before
   * the success callback, so a callback that reads cells goes to the refreshed view.
   */
  sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    const { key = 'none', direction = 'ascending' } = criteria ?? {};
    sortTree(this.view, { key: String(key), direction }).then(
      () => {
        this.view.refresh();
        succeed(callbacks, callbackThis);
      },
      (error: unknown) => fail(callbacks, callbackThis, error),
    );
  }

  override get canMove(): boolean {
    return false;
  }

  move(
    _row: unknown,
    _reference: unknown,
    _position: unknown,
    callbacks?: GridCallbacks<[]>,
    callbackThis?: GridCallbackThis,
  ) {
    fail(callbacks, callbackThis, 'Rows of a tree can only be moved in the tree source');
  }
}
