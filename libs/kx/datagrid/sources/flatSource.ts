import type { DataProvider, FetchListIterator, Item, SortCriterion } from '../../providers/contract.ts';
import type { MutationDetail, MutationPart, ProviderEvent } from '../../providers/events.ts';
import { itemsOf } from '../../providers/iteration.ts';
import {
  type CellAnswer,
  FlatCellSet,
  FlatHeaderSet,
  fail,
  type GridAxis,
  type GridCallbacks,
  type GridChange,
  GridDataSource,
  type GridRange,
  type GridReceivers,
  type GridSort,
  type HeaderAnswer,
  rangeOf,
  succeed,
} from '../../providers/older/gridContract.ts';
import { isRecord } from '../../providers/values.ts';

interface HeaderRequest {
  readonly range: GridRange;
  readonly callbacks: GridCallbacks<HeaderAnswer>;
  readonly receivers: GridReceivers | undefined;
}

const read = (row: unknown, column: unknown): unknown => (isRecord(row) ? row[String(column)] : undefined);

/** Shows the rows of a data provider as the rows of a grid, with a column for each of their attributes. */
export class DataProviderDataGridDataSource extends GridDataSource {
  readonly #clientId = Symbol('data grid');
  readonly #isRandom: boolean;
  /** Headers come with the next cells. */
  readonly #waiting: Partial<Record<GridAxis, HeaderRequest>> = {};
  #sort: readonly SortCriterion[] | undefined;
  #columns: readonly string[] = [];
  #count = -1;
  /** What was read so far of a provider that can only go on. */
  #read: Item[] = [];
  #iterator: FetchListIterator | undefined;
  #isOver = false;

  constructor(readonly dataprovider: DataProvider) {
    super();
    this.#isRandom = dataprovider.getCapability('fetchByOffset')?.implementation === 'randomAccess';
    this.#sort = dataprovider.options?.implicitSort;
    dataprovider.addEventListener('mutate', this.#handleMutation);
    dataprovider.addEventListener('refresh', this.#handleRefresh);
  }

  /** Whether any row can be fetched without those before it. */
  get fetchByOffset(): boolean {
    return this.#isRandom;
  }

  destroy(): void {
    this.dataprovider.removeEventListener('mutate', this.#handleMutation);
    this.dataprovider.removeEventListener('refresh', this.#handleRefresh);
  }

  getCount(axis: GridAxis): number {
    if (axis === 'column') return this.#columns.length === 0 && this.#count !== 0 ? -1 : this.#columns.length;
    return this.#isOver ? this.#read.length : this.#count;
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.getCount(axis) < 0 ? 'estimate' : 'exact';
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, receivers?: GridReceivers): void {
    this.#waiting[range.axis] = { range, callbacks, receivers };
  }

  fetchCells(ranges: readonly GridRange[], callbacks: GridCallbacks<CellAnswer>, receivers?: GridReceivers): void {
    const [rows, columns] = [rangeOf(ranges, 'row'), rangeOf(ranges, 'column')];
    const headers = Object.values(this.#waiting);
    delete this.#waiting.row;
    delete this.#waiting.column;
    const answer = async () => {
      if (!rows || !columns) throw new RangeError('A range of rows and one of columns are needed');
      const [items, count] = await Promise.all([
        this.#fetch(rows),
        this.#count < 0 ? this.dataprovider.getTotalSize() : this.#count,
      ]);
      this.#count = count;
      this.#findColumns(items);
      for (const request of headers) this.#answer(request, rows, items);
      const width = Math.max(0, Math.min(columns.count, this.#columns.length - columns.start));
      const cells = new FlatCellSet(
        { ...rows, count: items.length },
        { ...columns, count: width },
        ({ row, column }) => read(items[row - rows.start]?.data, this.#columns[column]),
        ({ row, column }) => ({ row: items[row - rows.start]?.metadata.key, column: this.#columns[column] }),
      );
      succeed(callbacks, receivers, cells, ranges);
    };
    answer().catch((reason) => {
      for (const request of headers) fail(request.callbacks, request.receivers, reason);
      fail(callbacks, receivers, reason);
    });
  }

  /** Only by a column, whose key is the attribute. */
  sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, receivers?: GridReceivers): void {
    if (criteria && criteria.axis !== 'column') {
      fail(callbacks, receivers, 'Invalid axis value');
      return;
    }
    this.#sort = criteria
      ? [{ attribute: String(criteria.key), direction: criteria.direction }]
      : this.dataprovider.options?.implicitSort;
    this.#readAnew();
    succeed(callbacks, receivers);
  }

  move(_row: unknown, _reference: unknown, _place: unknown, callbacks?: GridCallbacks<[]>, receivers?: GridReceivers) {
    fail(callbacks, receivers, 'The rows of a data provider stand in its own order');
  }

  async #fetch({ start, count }: GridRange): Promise<readonly Item[]> {
    const { dataprovider } = this;
    const sortCriteria = this.#sort;
    if (this.#isRandom) {
      const { results } = await dataprovider.fetchByOffset({ offset: start, size: count, sortCriteria });
      return results;
    }
    this.#iterator ??= dataprovider
      .fetchFirst({ clientId: this.#clientId, size: count, sortCriteria })
      [Symbol.asyncIterator]();
    const iterator = this.#iterator;
    while (!this.#isOver && this.#read.length < start + count) {
      const { value, done } = await iterator.next();
      // It was sorted or refreshed in the meantime.
      if (iterator !== this.#iterator) return this.#fetch({ axis: 'row', start, count });
      this.#read.push(...itemsOf(value));
      this.#isOver = done;
    }
    return this.#read.slice(start, start + count);
  }

  #findColumns(items: readonly Item[]): void {
    const [first] = items;
    if (this.#columns.length === 0 && first && isRecord(first.data)) this.#columns = Object.keys(first.data);
  }

  #answer({ range, callbacks, receivers }: HeaderRequest, rows: GridRange, items: readonly Item[]): void {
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
    succeed(callbacks, receivers, headers, range, null);
  }

  #describeColumn(index: number) {
    const key = this.#columns[index];
    const [sorted] = this.#sort ?? [];
    return { key, ...(sorted && sorted.attribute === key && { sortDirection: sorted.direction }) };
  }

  #readAnew(): void {
    this.#read = [];
    this.#iterator = undefined;
    this.#isOver = false;
  }

  readonly #handleRefresh = (): void => {
    this.#readAnew();
    this.#count = -1;
    this.handleEvent('change', { source: this, operation: 'refresh' });
  };

  readonly #handleMutation = ({ detail }: ProviderEvent<MutationDetail>): void => {
    const { remove, add, update } = detail ?? {};
    if (remove) this.#tellRemoved(remove);
    if (add) this.#tellAdded(add);
    if (update) this.#tellUpdated(update);
  };

  #tellRemoved(part: MutationPart): void {
    const indexes = part.indexes ?? [];
    for (const index of [...indexes].sort((first, second) => second - first)) this.#read.splice(index, 1);
    if (this.#count >= 0) this.#count -= part.keys.size;
    this.#tell('delete', [...part.keys], indexes);
  }

  #tellAdded(part: MutationPart): void {
    const indexes = part.indexes ?? [];
    const rows = [...part.keys].map((key, at) => ({
      key,
      index: indexes[at] ?? this.#read.length,
      item: { data: part.data?.[at], metadata: part.metadata?.[at] ?? { key } },
    }));
    rows.sort((first, second) => first.index - second.index);
    if (this.#count >= 0) this.#count += rows.length;
    for (const { index, item } of rows) if (index <= this.#read.length) this.#read.splice(index, 0, item);
    // Rows that stand together come together.
    for (let from = 0; from < rows.length; ) {
      let to = from + 1;
      while (rows[to]?.index === (rows[from]?.index ?? 0) + to - from) to++;
      const run = rows.slice(from, to);
      this.#tell(
        'insert',
        run.map(({ key }) => key),
        run.map(({ index }) => index),
        run.map(({ item }) => item),
      );
      from = to;
    }
  }

  #tellUpdated(part: MutationPart): void {
    [...part.keys].forEach((key, at) => {
      const index = part.indexes?.[at] ?? -1;
      const item = { data: part.data?.[at], metadata: part.metadata?.[at] ?? { key } };
      if (index >= 0 && index < this.#read.length) this.#read[index] = item;
      this.#tell('update', [key], [index], [item]);
    });
  }

  #tell(
    operation: GridChange['operation'],
    keys: readonly unknown[],
    indexes: readonly number[],
    items?: readonly Item[],
  ) {
    const start = indexes[0] ?? 0;
    const columns = this.#columns;
    const result =
      items &&
      new FlatCellSet(
        { axis: 'row', start, count: items.length },
        { axis: 'column', start: 0, count: columns.length },
        ({ row, column }) => read(items[row - start]?.data, columns[column]),
        ({ row, column }) => ({ row: items[row - start]?.metadata.key, column: columns[column] }),
      );
    this.handleEvent('change', {
      source: this,
      operation,
      keys: keys.map((row) => ({ row, column: null })),
      indexes: indexes.map((row) => ({ row, column: -1 })),
      result,
    });
  }
}
