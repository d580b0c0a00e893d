/*
 * Presents one page of another grid source's rows as if that page were the whole grid. `setPage`
 * moves the page, loads its rows once to learn where it ends, and then announces the result with
 * events. Header and cell fetches add the page's first row to row indexes on the way to the source
 * and subtract it from the answers, while column indexes stay as they are. Until a page has
 * loaded, fetches are answered with empty results without asking the source. Changes in the source
 * become events in terms of the page or of its paging state.
 */
import { LatestRequest } from '../../kernel/latestRequest.ts';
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
} from '../gridContract.ts';
import type { PagingModel, SetPageOptions } from '../paging/pagingModel.ts';

interface PagingEvents extends GridEvents {
  readonly beforePage: { readonly page: number; readonly previousPage: number };
  readonly page: { readonly page: number; readonly previousPage: number };
  readonly pageCount: { readonly pageCount: number; readonly previousPageCount: number };
  /**
   * Index in the source, not on the page. It is -1 if the change names no row.
   */
  readonly add: { readonly index: number };
  readonly remove: undefined;
  readonly reset: undefined;
  readonly refresh: undefined;
  readonly sort: undefined;
  /**
   * The length of `data` tells how many rows arrived. Its items are placeholders, because the
   * cells go to the caller of `fetchCells` instead.
   */
  readonly sync: { readonly data: readonly undefined[]; readonly startIndex: number } | undefined;
}

/** Headers whose indexes start at the first row of the page. */
class PagingHeaderSet implements HeaderSet {
  constructor(
    readonly set: HeaderSet,
    readonly start: number,
  ) {}

  /**
   * If the page starts at row 20 and the wrapped set at source row 24, this returns 4. Asking for
   * index 4 then reads source row 24 again, so both directions have to use the same `start`.
   */
  getStart = () => this.set.getStart() - this.start;
  getCount = () => this.set.getCount();
  getLevelCount = () => this.set.getLevelCount();
  getData = (index: number, level?: number) => this.set.getData(index + this.start, level);
  getMetadata = (index: number, level?: number) => this.set.getMetadata(index + this.start, level);
  getExtent = (index: number, level?: number) => this.set.getExtent(index + this.start, level);
  getDepth = (index: number, level?: number) => this.set.getDepth(index + this.start, level);
}

class PagingCellSet implements CellSet {
  constructor(
    readonly set: CellSet,
    readonly start: number,
  ) {}

  /**
   * Only the row is shifted, since a page contains all columns.
   */
  #toSourcePosition = ({ row, column }: GridPlace<number>) => ({ row: row + this.start, column });
  getStart = (axis: GridAxis) => this.set.getStart(axis) - (axis === 'row' ? this.start : 0);
  getCount = (axis: GridAxis) => this.set.getCount(axis);
  getData = (place: GridPlace<number>) => this.set.getData(this.#toSourcePosition(place));
  getMetadata = (place: GridPlace<number>) => this.set.getMetadata(this.#toSourcePosition(place));
}

const emptyCells: CellSet = { getStart: () => 0, getCount: () => 0, getData: () => null, getMetadata: () => null };

/**
 * A change has either one place or a list of places. Of a list, the first one counts, and an empty
 * list gives -1.
 */
const firstRow = ({ indexes }: GridChange) => [indexes].flat()[0]?.row ?? -1;

/** Provides one page of another grid source's rows. */
export class PagingDataGridDataSource extends GridDataSource<PagingEvents> implements PagingModel {
  /**
   * Moves as soon as a page is requested, before its rows have arrived. `#loadedPage` follows only
   * after success.
   */
  #page = 0;
  #pageSize = 0;
  /**
   * Source index of the last row known to be on the page, inclusive. It is -1 as long as no rows
   * have arrived.
   */
  #endIndex = -1;
  /** Most recently loaded page. A failed page change returns to it. */
  #loadedPage: { readonly page: number; readonly pageSize: number; readonly pageCount: number } | undefined;
  /**
   * Headers, cells and page changes are tracked separately, so that a new request of one kind
   * doesn't discard the pending answer of another kind.
   */
  readonly #latestHeaders = new LatestRequest();
  readonly #latestCells = new LatestRequest();
  readonly #latestPage = new LatestRequest();

  constructor(readonly dataSource: GridDataSource) {
    super();
    dataSource.on('change', (change) => this.#handleChange(change));
  }

  get #pageStart(): number {
    return this.#page * this.#pageSize;
  }

  getPage = () => this.#page;
  getStartItemIndex = () => this.#pageStart;
  totalSize = () => this.dataSource.getCount('row');
  /**
   * An estimated count is reported as unknown, not as an estimate.
   */
  totalSizeConfidence = () => (this.dataSource.getCountPrecision('row') === 'exact' ? 'actual' : 'unknown');

  getEndItemIndex(): number {
    const total = this.totalSize();
    // The total limits the index when rows have disappeared since the page was loaded. With an end
    // index of 24 and 23 remaining rows, the result is 22.
    return total < 0 ? this.#endIndex : Math.min(this.#endIndex, total - 1);
  }

  getPageCount(): number {
    const total = this.totalSize();
    // 25 rows in pages of 10 make 3 pages. The result is -1 if the total is unknown or no page
    // size has been set yet, which also avoids a division by zero.
    return total < 0 || this.#pageSize <= 0 ? -1 : Math.ceil(total / this.#pageSize);
  }

  /** A listener of "beforePage" can prevent the page change by throwing an error. */
  async setPage(requestedPage: number | string, { pageSize = this.#pageSize }: SetPageOptions = {}): Promise<null> {
    const page = Number.parseInt(String(requestedPage), 10);
    // Comes before any field changes, so an error thrown by a listener leaves the current page and
    // pending requests as they were.
    this.handleEvent('beforePage', { page, previousPage: this.#page });
    const isLatest = this.#latestPage.start();
    // Both fields must be set before the fetch, because `#fetchPage` derives its range from them.
    this.#page = page;
    this.#pageSize = pageSize;
    // Taken from the loaded page, since `#page` may already have been moved by another call that
    // is still pending.
    const { page: previousPage = 0, pageCount: previousPageCount = -1 } = this.#loadedPage ?? {};
    try {
      const endIndex = await this.#fetchPage();
      if (!isLatest()) return null;
      this.#endIndex = endIndex;
    } catch (error) {
      // A call that was overtaken must not restore its old page over the newer request. Its caller
      // still gets the error.
      if (isLatest()) {
        this.#page = previousPage;
        this.#pageSize = this.#loadedPage?.pageSize ?? 0;
      }
      throw error;
    }
    // Calculated after the fetch, when the source may know a total that it didn't know before.
    const pageCount = this.getPageCount();
    // Loading the same page again is a refresh, which keeps the user's row in place when others are added or removed.
    const isSame = this.#loadedPage?.page === page && this.#loadedPage.pageSize === pageSize;
    // Has to precede the events: a listener that fetches in response would otherwise get the empty
    // answer meant for the time before the first page.
    this.#loadedPage = { page, pageSize, pageCount };
    this.handleEvent('change', { source: this, operation: isSame ? 'refresh' : 'sync', pageSize });
    if (page !== previousPage) this.handleEvent('page', { page, previousPage });
    if (pageCount !== previousPageCount) this.handleEvent('pageCount', { pageCount, previousPageCount });
    return null;
  }

  /** Returns the index of the page's last row. */
  #fetchPage(): Promise<number> {
    const start = this.#pageStart;
    const rows: GridRange = { axis: 'row', start, count: this.#pageSize };
    // Asks for all columns without having to know their number.
    const columns: GridRange = { axis: 'column', start: 0, count: Number.MAX_SAFE_INTEGER };
    return new Promise((resolve, reject) => {
      // Only the row count is used. If the page starts at 20 and 5 rows arrive, the last index is
      // 24. With no rows, it is one less than the start.
      const success = (cells: CellSet) => resolve(start + cells.getCount('row') - 1);
      this.dataSource.fetchCells([rows, columns], { success, error: reject });
    });
  }

  #toSource(range: GridRange): GridRange {
    if (range.axis !== 'row') return range;
    // Cuts the range off at the end of the page. With rows 20 to 29 on the page, a request for 20
    // rows from index 4 becomes 6 rows from source row 24.
    const start = range.start + this.#pageStart;
    return { ...range, start, count: Math.min(range.count, this.#pageStart + this.#pageSize - start) };
  }

  /**
   * Converts a range of the source to a range of the page. The count is one more than the number of rows, so that the
   * grid stops fetching: it does so when an answer has fewer rows than its range.
   */
  #toPage(range: GridRange): GridRange {
    return range.axis === 'row' ? { ...range, start: range.start - this.#pageStart, count: range.count + 1 } : range;
  }

  fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, callbackThis?: GridCallbackThis): void {
    if (!this.#loadedPage) {
      succeed(callbacks, callbackThis, null, range, null);
      return;
    }
    if (range.axis === 'column') {
      this.dataSource.fetchHeaders(range, callbacks, callbackThis);
      return;
    }
    // Starts only for row headers, so fetching column headers doesn't make a pending row request
    // outdated.
    const isLatest = this.#latestHeaders.start();
    const wrap = (set: HeaderSet | null) => set && new PagingHeaderSet(set, this.#pageStart);
    this.dataSource.fetchHeaders(this.#toSource(range), {
      success: (headers, fetchedRange, endHeaders) => {
        // An outdated answer is dropped without a callback, because its rows may belong to a page
        // that is no longer shown.
        if (!isLatest()) return;
        succeed(callbacks, callbackThis, wrap(headers), this.#toPage(fetchedRange), wrap(endHeaders));
      },
      error: (reason) => fail(callbacks, callbackThis, reason),
    });
  }

  fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void {
    if (!this.#loadedPage) {
      succeed(callbacks, callbackThis, emptyCells, ranges);
      return;
    }
    const isLatest = this.#latestCells.start();
    this.dataSource.fetchCells(
      ranges.map((range) => this.#toSource(range)),
      {
        success: (cells, fetchedRanges) => {
          if (!isLatest()) return;
          const count = cells.getCount('row');
          // A part with 5 rows from source row 10 ends at 14. If the answer names no row range,
          // the part is taken to start with the page.
          const lastIndex = (rangeOf(fetchedRanges, 'row')?.start ?? this.#pageStart) + count - 1;
          // Grids fetch a page in parts while the user scrolls, so the last row of a part may not be the last row of
          // the page.
          if (lastIndex < this.#pageStart + this.#pageSize) this.#endIndex = Math.max(this.#endIndex, lastIndex);
          this.handleEvent('sync', {
            data: Array.from({ length: count }, () => undefined),
            startIndex: this.#pageStart,
          });
          succeed(
            callbacks,
            callbackThis,
            new PagingCellSet(cells, this.#pageStart),
            fetchedRanges.map((range) => this.#toPage(range)),
          );
        },
        error: (reason) => fail(callbacks, callbackThis, reason),
      },
    );
  }

  #handleChange(change: GridChange): void {
    switch (change.operation) {
      case 'refresh':
        this.#page = 0;
        this.#endIndex = -1;
        // Keeps the page size, so that a following `setPage(0)` with that size counts as a reload
        // of the same page. Without a loaded page, nothing is created.
        this.#loadedPage &&= { ...this.#loadedPage, page: 0 };
        this.handleEvent('change', { source: this, operation: 'sync', pageSize: this.#pageSize });
        this.handleEvent('refresh', undefined);
        break;
      case 'reset':
        this.handleEvent('reset', undefined);
        break;
      case 'insert':
        // Insertions and deletions aren't passed on as a "change", since they can shift rows
        // across page boundaries. Listeners only learn that they happened.
        this.handleEvent('add', { index: firstRow(change) });
        break;
      case 'delete':
        this.handleEvent('remove', undefined);
        break;
      case 'update': {
        // On a page that starts at 10, source row 13 becomes 3. Source row 4 would become -6 and
        // is reported as -1, which stands for no row.
        const row = firstRow(change) - this.#pageStart;
        const result = change.result && new PagingCellSet(change.result, this.#pageStart);
        const indexes = { row: row < 0 ? -1 : row, column: -1 };
        this.handleEvent('change', { ...change, source: this, indexes, ...(result && { result }) });
        break;
      }
      default:
        this.handleEvent('change', change);
        this.handleEvent('sync', undefined);
    }
  }

  getCount(axis: GridAxis): number {
    const count = this.dataSource.getCount(axis);
    if (axis === 'column' || count < 0) return count;
    // With 25 rows, the page that starts at 20 has 5 rows of a possible 10. The lower limit of 0
    // covers a page that starts after the last row.
    return this.#loadedPage ? Math.max(0, Math.min(this.#pageSize, count - this.#pageStart)) : 0;
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.dataSource.getCountPrecision(axis);
  }

  /** Only finds rows on the page. */
  override async indexes(keys: GridPlace<unknown>): Promise<GridPlace<number>> {
    // A source without `indexes` is treated like one that doesn't find the keys.
    const { row = -1, column = -1 } = (await this.dataSource.indexes?.(keys)) ?? {};
    // Source row 23 is index 3 on a page that starts at 20. Source row 12 gives -8 there and
    // counts as not found.
    const index = row - this.#pageStart;
    return { row: row >= 0 && index >= 0 && index < this.getCount('row') ? index : -1, column };
  }

  sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void {
    // Sorts the whole source, so rows can move to other pages.
    this.dataSource.sort(criteria, callbacks, callbackThis);
  }

  override get canMove(): boolean {
    return this.dataSource.canMove;
  }

  move(...request: Parameters<GridDataSource['move']>): void {
    this.dataSource.move(...request);
  }
}
