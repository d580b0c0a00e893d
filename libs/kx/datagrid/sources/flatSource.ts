import { ProviderEvents } from '../../collections/common/providerEvents.ts';
import { compareValues } from '../../kernel/equality.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { changesBetween, mutationsOf } from '../../providers/array/changes.ts';
import type { DataProvider, Item, SortCriterion } from '../../providers/contract.ts';
import type { MutationDetail, MutationPart } from '../../providers/events.ts';
import {
  type CellAnswer,
  FlatCellSet,
  FlatHeaderSet,
  fail,
  type GridAxis,
  type GridCallbacks,
  type GridCallbackThis,
  type GridChange,
  GridDataSource,
  type GridPlace,
  type GridRange,
  type GridSort,
  type HeaderAnswer,
  rangeOf,
  succeed,
} from '../../providers/gridContract.ts';
import { blocksOf, itemsOf } from '../../providers/iteration.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { isRecord } from '../../providers/values.ts';
import { SequentialRows } from './sequentialRows.ts';

interface HeaderRequest {
  readonly range: GridRange;
  readonly callbacks: GridCallbacks<HeaderAnswer>;
  readonly callbackThis: GridCallbackThis | undefined;
}

interface PlacedItem {
  readonly index: number;
  readonly item: Item;
}

/**
 * Maximum number of rows to read again after each change, to find out where the user's sort order puts changed rows.
 */
const maxSortedRows = 1000;

/** Minimum time between two refreshes of more rows, in milliseconds. */
const timeBetweenRefreshes = 1000;

const read = (row: unknown, column: unknown): unknown => (isRecord(row) ? row[String(column)] : undefined);

function placedItemsOf({ keys, indexes = [], data, metadata }: MutationPart): readonly PlacedItem[] {
  return [...keys].map((key, at) => ({
    index: indexes[at] ?? -1,
    item: { data: data?.[at], metadata: metadata?.[at] ?? { key } },
  }));
}

/** Returns runs of rows with consecutive indexes. */
export function runsOf(items: readonly PlacedItem[]): readonly (readonly PlacedItem[])[] {
  const runs: PlacedItem[][] = [];
  for (const each of items.toSorted((one, other) => one.index - other.index)) {
    const run = runs.at(-1);
    if (run?.at(-1)?.index === each.index - 1) run.push(each);
    else runs.push([each]);
  }
  return runs;
}

/** Shows the rows of a data provider in a grid, with a column for each of their attributes. */
export class DataProviderDataGridDataSource extends GridDataSource {
  /** Whether any row can be fetched without the ones before it. */
  readonly fetchByOffset: boolean;
  readonly #clientId = Symbol('data grid');
  /** Whether the provider shows one page of its rows. It only sorts them in `fetchFirst`. */
  readonly #isPage: boolean;
  /** Number of the page from which rows were last returned. */
  #shownPage: unknown;
  readonly #events: ProviderEvents;
  /** Pending requests for headers, which are answered together with the next cells. */
  readonly #headerRequests: Partial<Record<GridAxis, HeaderRequest>> = {};
  /** Rows that are read in order. Undefined if the grid fetches any row directly from the provider. */
  #rows: SequentialRows | undefined;
  #sort: readonly SortCriterion[] | undefined;
  /** Whether the user has chosen the sort order. */
  #isSorted = false;
  /**
   * Whether only the rows themselves tell where changed ones belong: the user has sorted them, so that the provider's
   * indexes refer to another order, or the provider reports changes without indexes.
   */
  #isReordered = false;
  /** Whether there were few enough rows to read all of them when they were last counted. */
  #hasFewRows = false;
  /** Rows that were just added. The grid requests them next, and must not show a gap until the provider responds. */
  #addedRows: readonly PlacedItem[] = [];
  /** Whether rows have changed since the user's order was last read. */
  #isOrderOutdated = false;
  #isReadingOrder = false;
  /** Rows that have left the data, but still exist, for example on another page. Only noted in the user's order. */
  readonly #hiddenRows = new KeyAwareSet<unknown>();
  /** For each fetch in progress, the rows that were updated in the meantime. The response may be older. */
  readonly #updatedRows = new Set<KeyMap<unknown, Item>>();
  /** Settles when the last request was answered. */
  #lastAnswer: Promise<void> | undefined;
  #columns: readonly string[] = [];
  /** Columns before the current refresh. The grid shows them until the first rows have arrived. */
  #formerColumns: readonly string[] = [];
  /** Number of columns that the grid knows about. */
  #reportedColumns = 0;
  #count = -1;
  /** True if the provider has to be asked for the count, for example after rows were inserted or removed. */
  #isCountOutdated = true;

  constructor(readonly dataprovider: DataProvider) {
    super();
    this.fetchByOffset = dataprovider.getCapability('fetchByOffset')?.implementation === 'randomAccess';
    this.#isPage = 'getPageCount' in dataprovider;
    this.#sort = dataprovider.options?.implicitSort;
    this.#reload();
    this.#events = new ProviderEvents(dataprovider, {
      apply: (detail) => this.#apply(detail),
      refresh: () => this.#refresh(),
    });
  }

  destroy(): void {
    this.#events.destroy();
  }

  getCount(axis: GridAxis): number {
    if (axis === 'column') return this.#columns.length === 0 && this.#count !== 0 ? -1 : this.#columns.length;
    return this.#rows?.all?.length ?? this.#count;
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.getCount(axis) < 0 ? 'estimate' : 'exact';
  }

  /** Reads the rows in order until the key is found. */
  override async indexes({ row, column }: GridPlace<unknown>): Promise<GridPlace<number>> {
    const columnIndex = () => this.#columns.indexOf(String(column));
    if (row === undefined || row === null) return { row: -1, column: columnIndex() };
    let start = 0;
    for await (const block of blocksOf(this.dataprovider, { sortCriteria: this.#requestedSort })) {
      const items = itemsOf(block);
      // Finds the columns in the rows, since they may still be unknown.
      this.#findColumns(items);
      const at = items.findIndex(({ metadata }) => equals(metadata.key, row));
      if (at >= 0) return { row: start + at, column: columnIndex() };
      start += items.length;
    }
    return { row: -1, column: columnIndex() };
  }

  /** Whether the provider still has a row that isn't among its current rows, for example on another page. */
  async hasRow(key: unknown): Promise<boolean> {
    const { dataprovider } = this;
    if (dataprovider.getCapability('fetchByKeys')?.implementation !== 'lookup') return 'getPageCount' in dataprovider;
    const { results } = await dataprovider.containsKeys({ keys: setOfKeys([key]), scope: 'global' });
    return results.has(key);
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    this.#headerRequests[range.axis] = { range, callbacks, callbackThis };
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    const headers = Object.values(this.#headerRequests);
    delete this.#headerRequests.row;
    delete this.#headerRequests.column;
    this.#lastAnswer = this.#answer(ranges, headers, callbacks, callbackThis).catch((reason) => {
      for (const request of headers) fail(request.callbacks, request.callbackThis, reason);
      fail(callbacks, callbackThis, reason);
    });
  }

  /** Supports only sorting by a column, whose key is the attribute. */
  sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    if (criteria && criteria.axis !== 'column') {
      fail(callbacks, callbackThis, 'Invalid axis value');
      return;
    }
    this.#sort = criteria
      ? [{ attribute: String(criteria.key), direction: criteria.direction }]
      : this.dataprovider.options?.implicitSort;
    this.#isSorted = criteria !== null;
    this.#isReordered = this.#isSorted;
    this.#reload();
    succeed(callbacks, callbackThis);
  }

  override get canMove(): boolean {
    return false;
  }

  move(
    _row: unknown,
    _reference: unknown,
    _place: unknown,
    callbacks?: GridCallbacks<[]>,
    callbackThis?: GridCallbackThis,
  ) {
    fail(callbacks, callbackThis, "Rows of a data provider can't be moved");
  }

  async #answer(
    ranges: readonly GridRange[],
    headers: readonly HeaderRequest[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis: GridCallbackThis | undefined,
  ): Promise<void> {
    const [rows, columns] = [rangeOf(ranges, 'row'), rangeOf(ranges, 'column')];
    if (!rows || !columns) throw new RangeError('A range of rows and a range of columns are required');
    const items = this.#takeAddedRows(rows) ?? (await this.#withUpdates(() => this.#fetchAndCount(rows)));
    this.#shownPage = this.#currentPage;
    this.#findColumns(items);
    for (const request of headers) this.#answerHeaders(request, rows, items);
    const width = Math.max(0, Math.min(columns.count, this.#columns.length - columns.start));
    succeed(callbacks, callbackThis, this.#cellsOf(rows.start, items, { ...columns, count: width }), ranges);
  }

  /** Returns the requested rows if all of them were just added. */
  #takeAddedRows({ start, count }: GridRange): readonly Item[] | undefined {
    const items = this.#addedRows
      .filter(({ index }) => index >= start && index < start + count)
      .toSorted((one, other) => one.index - other.index)
      .map(({ item }) => item);
    this.#addedRows = [];
    return items.length === count && count > 0 ? items : undefined;
  }

  async #fetchAndCount(rows: GridRange): Promise<readonly Item[]> {
    const [fetched] = await Promise.all([this.#fetch(rows), this.#findCount()]);
    return fetched;
  }

  async #withUpdates(fetch: () => Promise<readonly Item[]>): Promise<readonly Item[]> {
    const updated = new KeyMap<unknown, Item>();
    this.#updatedRows.add(updated);
    try {
      const items = await fetch();
      return updated.size === 0 ? items : items.map((item) => updated.get(item.metadata.key) ?? item);
    } finally {
      this.#updatedRows.delete(updated);
    }
  }

  async #fetch(range: GridRange): Promise<readonly Item[]> {
    const { start, count } = range;
    const rows = this.#rows;
    if (!rows) {
      const parameters = { offset: start, size: count, sortCriteria: this.#sort };
      const { results } = await this.dataprovider.fetchByOffset(parameters);
      return results;
    }
    // Changes to rows that are still being read can only be applied once they have arrived.
    const release = this.#events.hold();
    try {
      // Sorting returns to the first page, which may have more rows than the previous one.
      const items = await rows.fetch(start, count, this.#isPage);
      // The rows may have been sorted or refreshed in the meantime.
      return rows === this.#rows ? items : await this.#fetch(range);
    } finally {
      release();
    }
  }

  async #findCount(): Promise<void> {
    if (!this.#isCountOutdated) return;
    this.#isCountOutdated = false;
    try {
      const count = await this.dataprovider.getTotalSize();
      // If rows were inserted or removed during the count, the next fetch asks again.
      if (!this.#isCountOutdated) this.#count = count;
    } catch (reason) {
      this.#isCountOutdated = true;
      throw reason;
    }
  }

  /** Adds columns for attributes that the previous rows don't have, after the existing ones. */
  #findColumns(items: readonly Item[]): void {
    const known = new Set(this.#columns);
    const found = new Set(items.flatMap(({ data }) => (isRecord(data) ? Object.keys(data) : [])));
    const added = [...found].filter((name) => !known.has(name));
    if (added.length === 0) return;
    this.#columns = [...this.#columns, ...added];
    // Reports new columns later, since the grid first needs the cells that are being fetched.
    if (known.size === 0) this.#reportedColumns = added.length;
    else queueMicrotask(() => this.#reportColumns());
  }

  /** Ignores changes before any columns are known: the first rows that are fetched will determine the columns. */
  #findColumnsOfChange(rows: readonly PlacedItem[]): void {
    if (this.#columns.length > 0) this.#findColumns(rows.map(({ item }) => item));
  }

  #reportColumns(): void {
    const added = this.#columns.slice(this.#reportedColumns);
    if (added.length === 0) return;
    const first = this.#reportedColumns;
    this.#reportedColumns = this.#columns.length;
    this.handleEvent('change', {
      source: this,
      operation: 'insert',
      keys: added.map((column) => ({ row: null, column })),
      indexes: added.map((_name, at) => ({ row: -1, column: first + at })),
      result: this.#resultOf([]),
    });
  }

  /** A new sort order would return to the first page, so pages only get the one that the user has chosen. */
  get #requestedSort(): readonly SortCriterion[] | undefined {
    return this.#isPage && !this.#isSorted ? undefined : this.#sort;
  }

  get #currentPage(): unknown {
    const { dataprovider } = this;
    return 'getPage' in dataprovider && typeof dataprovider.getPage === 'function' ? dataprovider.getPage() : undefined;
  }

  get #shownColumns(): readonly string[] {
    return this.#columns.length > 0 ? this.#columns : this.#formerColumns;
  }

  #cellsOf(start: number, items: readonly Item[], columns: GridRange): FlatCellSet {
    const names = this.#shownColumns;
    return new FlatCellSet(
      { axis: 'row', start, count: items.length },
      columns,
      ({ row, column }) => read(items[row - start]?.data, names[column]),
      ({ row, column }) => ({ row: items[row - start]?.metadata.key, column: names[column] }),
      (row) => items[row - start],
    );
  }

  #answerHeaders({ range, callbacks, callbackThis }: HeaderRequest, rows: GridRange, items: readonly Item[]): void {
    const keyAt = (index: number) => items[index - rows.start]?.metadata.key;
    const isRow = range.axis === 'row';
    const end = isRow ? rows.start + items.length : Math.min(range.start + range.count, this.#columns.length);
    const headers = isRow
      ? new FlatHeaderSet(range.start, end, keyAt, (index) => ({ key: keyAt(index) }))
      : new FlatHeaderSet(
          range.start,
          end,
          (index) => this.#columns[index],
          (index) => this.#describeColumn(index),
        );
    succeed(callbacks, callbackThis, headers, range, null);
  }

  #describeColumn(index: number) {
    const key = this.#columns[index];
    const [sorted] = this.#sort ?? [];
    return { key, ...(sorted && sorted.attribute === key && { sortDirection: sorted.direction }) };
  }

  #reload(): void {
    this.#addedRows = [];
    this.#isOrderOutdated = false;
    const count = this.getCount('row');
    // After two refreshes in a row, the count is unknown.
    if (count >= 0) this.#hasFewRows = count <= maxSortedRows;
    const readsAll = this.#isReordered && (this.#hasFewRows || this.#isPage);
    this.#rows = this.fetchByOffset && !readsAll ? undefined : this.#newRows(readsAll);
  }

  #newRows(readsAll: boolean): SequentialRows {
    const { dataprovider } = this;
    const [clientId, sortCriteria] = [this.#clientId, this.#requestedSort];
    return new SequentialRows((size) =>
      dataprovider.fetchFirst({ clientId, size: readsAll ? -1 : size, sortCriteria })[Symbol.asyncIterator](),
    );
  }

  override restart(): void {
    this.#events.dropPending();
    this.#reload();
    this.#formerColumns = this.#shownColumns;
    this.#columns = [];
    this.#reportedColumns = 0;
    this.#count = -1;
    this.#isCountOutdated = true;
  }

  #refresh(): void {
    this.restart();
    const isOtherPage = this.#isPage && this.#shownPage !== this.#currentPage;
    this.handleEvent('change', { source: this, operation: 'refresh', isOtherPage });
  }

  #apply(detail: MutationDetail): void {
    const isPlaced = [detail.remove, detail.add, detail.update].every((part) => !part || part.indexes);
    if (this.#isReordered) this.#applyInOrder(detail);
    else if (isPlaced) this.#applyPlaced(detail);
    else {
      this.#isReordered = true;
      this.#refresh();
    }
  }

  #applyPlaced({ remove, add, update }: MutationDetail): void {
    if (remove || add) {
      this.#isCountOutdated = true;
      this.#addedRows = add ? placedItemsOf(add) : [];
    }
    if (remove) this.#remove(placedItemsOf(remove), { silent: Boolean(add), transient: remove.transient });
    if (add) this.#add(placedItemsOf(add));
    if (update) this.#update(placedItemsOf(update));
  }

  /**
   * Shows updated rows immediately. Then reads the rows in the user's order again, once for all changes that arrive in
   * the meantime.
   */
  #applyInOrder({ remove, update }: MutationDetail): void {
    for (const key of remove?.keys ?? []) {
      if (remove?.transient) this.#hiddenRows.add(key);
      else this.#hiddenRows.delete(key);
    }
    if (update) this.#update(placedItemsOf(update));
    // The same change follows when the rows that are being fetched have arrived.
    if (this.#events.isHeld) return;
    this.#isOrderOutdated = true;
    if (!this.#isReadingOrder) void this.#updateOrder();
  }

  async #updateOrder(): Promise<void> {
    this.#isReadingOrder = true;
    while (this.#isOrderOutdated) {
      this.#isOrderOutdated = false;
      if (await this.#applyOrder()) continue;
      this.#refresh();
      await new Promise((resolve) => setTimeout(resolve, timeBetweenRefreshes));
      await this.#lastAnswer;
    }
    this.#isReadingOrder = false;
  }

  /** Applies the differences between the cached rows and the current ones. Returns false if that isn't possible. */
  async #applyOrder(): Promise<boolean> {
    const rows = this.#rows;
    // The grid is about to read the current rows.
    if (rows?.isUnread) return true;
    const before = rows?.all;
    if (!before || before.length > maxSortedRows) return false;
    try {
      const items = await this.#withUpdates(() => this.#newRows(true).fetch(0, Number.POSITIVE_INFINITY));
      // The rows may have been sorted or refreshed in the meantime.
      if (rows !== this.#rows) return true;
      const isUpdated = (row: Item, next: Item) => !compareValues(row.data, next.data);
      const details = mutationsOf(changesBetween(before, items, isUpdated), (key) => this.#hiddenRows.has(key));
      for (const detail of details ?? []) this.#applyPlaced(detail);
      return details !== undefined;
    } catch {
      return rows !== this.#rows;
    }
  }

  #remove(rows: readonly PlacedItem[], details: Pick<GridChange, 'silent' | 'transient'>): void {
    this.#rows?.remove(rows.map(({ index }) => index));
    if (this.#count >= 0) this.#count -= rows.length;
    this.#emitChange('delete', rows, details);
  }

  #add(rows: readonly PlacedItem[]): void {
    this.#findColumnsOfChange(rows);
    if (this.#count >= 0) this.#count += rows.length;
    for (const run of runsOf(rows)) {
      for (const { index, item } of run) this.#rows?.insert(index, item);
      this.#emitChange('insert', run, { result: this.#resultOf(run) });
    }
  }

  #update(rows: readonly PlacedItem[]): void {
    this.#findColumnsOfChange(rows);
    for (const row of rows) {
      const { index, item } = row;
      const { key } = item.metadata;
      this.#addedRows = this.#addedRows.map((each) => (equals(each.item.metadata.key, key) ? { ...each, item } : each));
      for (const updated of this.#updatedRows) updated.set(key, item);
      this.#rows?.update(item);
      this.handleEvent('change', {
        source: this,
        operation: 'update',
        keys: { row: key, column: null },
        indexes: { row: index, column: -1 },
        result: this.#resultOf([row]),
      });
    }
  }

  #resultOf(run: readonly PlacedItem[]): FlatCellSet {
    const columns: GridRange = { axis: 'column', start: 0, count: this.#shownColumns.length };
    const items = run.map(({ item }) => item);
    return this.#cellsOf(run[0]?.index ?? 0, items, columns);
  }

  #emitChange(
    operation: 'insert' | 'delete',
    rows: readonly PlacedItem[],
    details: Pick<GridChange, 'result' | 'silent' | 'transient'>,
  ): void {
    this.handleEvent('change', {
      source: this,
      operation,
      keys: rows.map(({ item }) => ({ row: item.metadata.key, column: null })),
      indexes: rows.map(({ index }) => ({ row: index, column: -1 })),
      ...details,
    });
  }
}
