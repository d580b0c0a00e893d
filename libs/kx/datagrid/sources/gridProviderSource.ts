/*
 * Adapts a provider that delivers cells and headers together to a grid source that is asked for
 * them separately. Header requests are parked until the next fetchCells, which turns them and the
 * cell ranges into one provider request and answers them as the parts of the result arrive. The
 * answers are sets that read from the combined result and take their keys from two key maps, one
 * per axis, which the source shares with them. Added and removed ranges update these maps and the
 * known counts before the change is passed on.
 */
import {
  type CellAnswer,
  type CellSet,
  fail,
  type GridAxis,
  type GridCallbacks,
  type GridCallbackThis,
  type GridChange,
  GridDataSource,
  type GridEvents,
  type GridPlace,
  type GridRange,
  type GridSort,
  type HeaderAnswer,
  type HeaderSet,
  rangeOf,
  succeed,
} from '../../providers/gridContract.ts';
import type {
  AxisChange,
  CellsChange,
  DataGridProvider,
  GridProviderCell,
  GridProviderHeader,
  GridProviderLabel,
  GridProviderResult,
  GridRegion,
} from './gridProvider.ts';
import { DataGridProviderKeyMap } from './keyMap.ts';

interface HeaderRequest {
  readonly range: GridRange;
  readonly callbacks: GridCallbacks<HeaderAnswer>;
  readonly callbackThis: GridCallbackThis | undefined;
}

/** Change in a provider of cells, described by ranges. */
export interface GridRangeChange extends GridChange {
  readonly detail?: AxisChange | CellsChange | object | undefined;
}

interface Events extends GridEvents {
  readonly change: GridRangeChange;
}

type Item = GridProviderCell | GridProviderHeader | GridProviderLabel;

/**
 * Items carry no type tag, so the presence of a property decides: rowIndex marks a cell, index a
 * header.
 */
const isCell = (item: Item): item is GridProviderCell => 'rowIndex' in item;
const isHeader = (item: Item): item is GridProviderHeader => 'index' in item;

const regionsOf = (axis: GridAxis): readonly GridRegion[] => [
  `${axis}Header`,
  `${axis}EndHeader`,
  `${axis}HeaderLabel`,
  `${axis}EndHeaderLabel`,
];

/** Returns the extent inside a window, and whether there is more before and after it. */
function clip(index: number, extent: number, first: number, end: number) {
  // Rows 8 to 12 in a window with first 10 and end 20 give min(13, 20) - max(8, 10) = 3, with more
  // before and none after. The end is exclusive, so an item that stops exactly there has nothing
  // after it.
  const before = index < first;
  const after = index + extent > end;
  return { extent: Math.min(index + extent, end) - Math.max(index, first), more: { before, after } };
}

export class DataGridProviderCellSet implements CellSet {
  /**
   * Keyed by absolute "row,column", not by the position within the window.
   */
  readonly #items = new Map<string, GridProviderCell>();

  constructor(
    readonly result: GridProviderResult,
    readonly rowKeys: DataGridProviderKeyMap,
    readonly columnKeys: DataGridProviderKeyMap,
  ) {
    for (const item of result.results.databody ?? []) {
      if (!isCell(item)) continue;
      // A merged cell is entered under every position it covers, so a cell of 5 rows and 4 columns
      // takes 20 entries that share one item, and any of them finds it.
      for (let row = 0; row < (item.rowExtent ?? 1); row++) {
        for (let column = 0; column < (item.columnExtent ?? 1); column++) {
          this.#items.set(`${item.rowIndex + row},${item.columnIndex + column}`, item);
        }
      }
    }
  }

  getStart(axis: GridAxis): number {
    return axis === 'row' ? this.result.rowOffset : this.result.columnOffset;
  }

  getCount(axis: GridAxis): number {
    return axis === 'row' ? this.result.rowCount : this.result.columnCount;
  }

  /**
   * Returns the whole item rather than its data field, or undefined where the provider delivered
   * none.
   */
  getData(place: GridPlace<number>): unknown {
    return this.#at(place);
  }

  getMetadata({ row, column }: GridPlace<number>) {
    const metadata = this.#at({ row, column })?.metadata;
    // The keys come after the spread, so they win over a keys property in the provider's own
    // metadata.
    return { ...metadata, keys: { row: this.rowKeys.get(row), column: this.columnKeys.get(column) } };
  }

  getExtent(place: GridPlace<number>) {
    const item = this.#at(place);
    const { rowOffset, rowCount, columnOffset, columnCount } = this.result;
    // A position without an item counts as a single cell that starts at that place.
    const { rowIndex = place.row, rowExtent = 1, columnIndex = place.column, columnExtent = 1 } = item ?? {};
    return {
      row: clip(rowIndex, rowExtent, rowOffset, rowOffset + rowCount),
      column: clip(columnIndex, columnExtent, columnOffset, columnOffset + columnCount),
    };
  }

  #at({ row, column }: GridPlace<number>): GridProviderCell | undefined {
    return this.#items.get(`${row},${column}`);
  }
}

export class DataGridProviderHeaderSet implements HeaderSet {
  readonly #headers: readonly GridProviderHeader[];
  readonly #labels: readonly GridProviderLabel[];
  readonly #levelCount: number;

  constructor(
    readonly result: GridProviderResult,
    readonly axis: 'row' | 'column' | 'rowEnd' | 'columnEnd',
    readonly keys: DataGridProviderKeyMap,
  ) {
    this.#headers = (result.results[`${axis}Header`] ?? []).filter(isHeader);
    this.#labels = (result.results[`${axis}HeaderLabel`] ?? []).filter(
      (item): item is GridProviderLabel => !isCell(item) && !isHeader(item),
    );
    // Number of levels that the headers reach: level 1 with depth 1 and level 0 with depth 2 both
    // give 2. The leading 0 keeps the result at 0 when there are no headers, where Math.max would
    // return -Infinity.
    this.#levelCount = Math.max(0, ...this.#headers.map(({ level = 0, depth = 1 }) => level + depth));
  }

  getStart(): number {
    // The prefix test puts 'rowEnd' with 'row'; the other two values belong to columns.
    return this.axis.startsWith('row') ? this.result.rowOffset : this.result.columnOffset;
  }

  getCount(): number {
    return this.axis.startsWith('row') ? this.result.rowCount : this.result.columnCount;
  }

  getLevelCount(): number {
    return this.#levelCount;
  }

  getData(index: number, level = 0): unknown {
    return this.#at(index, level);
  }

  getMetadata(index: number, level = 0) {
    // The key is taken from the header's first index, so all indexes under a spanning header get
    // the same key. With 2 levels, a header at level 0 with depth 2 is looked up at level 0 + 2 -
    // 1 = 1, the innermost.
    const { index: start = index, extent = 1, depth = 1, metadata } = this.#at(index, level) ?? {};
    // A header that extends down to the innermost level shares its key with its cells.
    return { ...metadata, key: this.keys.get(start, level + depth - 1, this.getLevelCount(), extent) };
  }

  getExtent(index: number, level = 0): number {
    const { index: start = index, extent = 1 } = this.#at(index, level) ?? {};
    return clip(start, extent, this.getStart(), this.getStart() + this.getCount()).extent;
  }

  getDepth(index: number, level = 0): number {
    return this.#at(index, level)?.depth ?? 1;
  }

  /**
   * Unlike getData, this returns the bare data of the label, or undefined if the level has none.
   */
  getLabel(level: number): unknown {
    return this.#labels.find((label) => label.level === level)?.data;
  }

  /**
   * A header at index 2 with extent 2 is found for 2 and 3 but not for 4. One with a depth above 1
   * is found only at its own level, not at the deeper ones it covers.
   */
  #at(index: number, level: number): GridProviderHeader | undefined {
    return this.#headers.find(
      (header) => (header.level ?? 0) === level && index >= header.index && index < header.index + (header.extent ?? 1),
    );
  }
}

/** Makes a provider of cells available as a grid source. */
export class DataGridProviderDataGridDataSource extends GridDataSource<Events> {
  readonly #headerRequests: Partial<Record<GridAxis, HeaderRequest>> = {};
  readonly #keys = { row: new DataGridProviderKeyMap(), column: new DataGridProviderKeyMap() };
  /**
   * Totals as last reported by the provider; negative means unknown, as it is before the first
   * result.
   */
  readonly #counts = { row: -1, column: -1 };

  constructor(readonly datagridprovider: DataGridProvider) {
    super();
    // Field initializers run as soon as super() returns, so the handlers exist here although they
    // are declared further down.
    datagridprovider.addEventListener('add', this.#handleAdd);
    datagridprovider.addEventListener('remove', this.#handleRemove);
    datagridprovider.addEventListener('update', this.#handleUpdate);
    datagridprovider.addEventListener('refresh', this.#handleRefresh);
  }

  destroy(): void {
    const { datagridprovider } = this;
    // Removal works because the handlers are fields that keep the same function objects that the
    // constructor registered.
    datagridprovider.removeEventListener('add', this.#handleAdd);
    datagridprovider.removeEventListener('remove', this.#handleRemove);
    datagridprovider.removeEventListener('update', this.#handleUpdate);
    datagridprovider.removeEventListener('refresh', this.#handleRefresh);
  }

  getCount(axis: GridAxis): number {
    return this.#counts[axis];
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.#counts[axis] < 0 ? 'estimate' : 'exact';
  }

  override async indexes({ row, column }: GridPlace<unknown>): Promise<GridPlace<number>> {
    // Reverse lookup from keys to current positions: after two rows are inserted at index 2, the
    // key of the former row 5 yields 7.
    return { row: this.#keys.row.find(row), column: this.#keys.column.find(column) };
  }

  /** Waits for the next request for cells, so that the provider is asked only once. */
  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    this.#headerRequests[range.axis] = { range, callbacks, callbackThis };
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    const [rows, columns] = [rangeOf(ranges, 'row'), rangeOf(ranges, 'column')];
    // Copied and cleared before anything is awaited, so a header request that comes in during this
    // fetch waits for the next one instead of being lost or answered twice over.
    const headerRequests = { ...this.#headerRequests };
    delete this.#headerRequests.row;
    delete this.#headerRequests.column;
    const load = async () => {
      // Thrown inside the async function, this becomes a rejection and reaches the callbacks
      // through the catch below.
      if (!rows || !columns) throw new RangeError('A range of rows and a range of columns are required');
      let result: GridProviderResult | undefined = await this.datagridprovider.fetchByOffset({
        rowOffset: rows.start,
        columnOffset: columns.start,
        rowCount: rows.count,
        columnCount: columns.count,
        fetchRegions: new Set(
          headerRequests.row && headerRequests.column
            ? (['all'] as const)
            : [
                'databody',
                ...(headerRequests.row ? regionsOf('row') : []),
                ...(headerRequests.column ? regionsOf('column') : []),
              ],
        ),
      });
      const first = result;
      // Set before any callback runs, so that a caller that asks for the count while handling its
      // answer gets the new one.
      this.#counts.row = first.totalRowCount;
      this.#counts.column = first.totalColumnCount;
      let combined = first;
      while (result) {
        // Window and totals stay those of the first part; later parts add only regions. A region
        // that arrives again replaces the earlier list as a whole.
        combined = { ...first, results: { ...combined.results, ...result.results } };
        const isLast: boolean = !result.next;
        // Headers need not wait for the last part, whereas the cells are answered after the loop,
        // once every part has been merged.
        for (const axis of ['row', 'column'] as const) this.#answer(headerRequests[axis], combined, axis, isLast);
        result = isLast ? undefined : ((await result.next) ?? undefined);
      }
      succeed(
        callbacks,
        callbackThis,
        new DataGridProviderCellSet(combined, this.#keys.row, this.#keys.column),
        ranges,
      );
    };
    load().catch((reason) => {
      // The parked header requests depend on this fetch alone, so they have to be told of its
      // failure along with the cells.
      for (const request of Object.values(headerRequests)) fail(request.callbacks, request.callbackThis, reason);
      fail(callbacks, callbackThis, reason);
    });
  }

  sort(_criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    fail(callbacks, callbackThis, 'Only the application can sort this data');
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
    fail(callbacks, callbackThis, 'Only the application can move rows of this data');
  }

  #answer(request: HeaderRequest | undefined, result: GridProviderResult, axis: GridAxis, isLast: boolean): void {
    // Before the last part, an answer needs all four regions of the axis to be present. With the
    // last part it goes out regardless, since a region the provider does not deliver would
    // otherwise hold it back for good.
    if (!request || !(isLast || regionsOf(axis).every((region) => region in result.results))) return;
    const setOf = (side: 'row' | 'column' | 'rowEnd' | 'columnEnd') =>
      result.results[`${side}Header`] ? new DataGridProviderHeaderSet(result, side, this.#keys[axis]) : null;
    // Both sides use the key map of the same axis, so start and end headers of a row agree on its
    // key. A side without a header region is passed as null.
    succeed(request.callbacks, request.callbackThis, setOf(axis), request.range, setOf(`${axis}End`));
  }

  /**
   * Arrow functions keep this bound when the provider calls them as listeners.
   */
  readonly #handleAdd = ({ detail }: { readonly detail?: AxisChange | undefined }) => this.#change('insert', detail);
  readonly #handleRemove = ({ detail }: { readonly detail?: AxisChange | undefined }) => this.#change('delete', detail);

  readonly #handleUpdate = ({ detail }: { readonly detail?: CellsChange | undefined }): void => {
    this.handleEvent('change', { source: this, operation: 'update', detail });
  };

  readonly #handleRefresh = ({ detail }: { readonly detail?: object | undefined }): void => {
    // Done before the event goes out, so that whoever reacts to the refresh no longer meets the
    // old groups.
    this.#keys.row.forgetGroups();
    this.#keys.column.forgetGroups();
    this.handleEvent('change', { source: this, operation: 'refresh', detail });
  };

  #change(operation: 'insert' | 'delete', detail: AxisChange | undefined): void {
    if (!detail) return;
    const { axis, ranges } = detail;
    // Keys and count must be adjusted before the event, because a listener may look up positions
    // or counts while handling it.
    this.#keys[axis].handleChange(ranges, operation === 'delete');
    const count = ranges.reduce((sum, range) => sum + range.count, 0);
    // An unknown count stays at -1 rather than drifting to a false total; a known 50 with two rows
    // added becomes 52.
    if (this.#counts[axis] >= 0) this.#counts[axis] += operation === 'delete' ? -count : count;
    this.handleEvent('change', { source: this, operation, detail });
  }
}
