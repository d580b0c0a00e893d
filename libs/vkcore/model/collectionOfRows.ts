import type { ChildSortCriterion } from './childSort.ts';
import type { Row, RowExport } from './row.ts';

/** A page of records, with information about its source. */
export class CollectionOfRows {
  rows: Row[] = [];
  hasMore = false;
  offset = 0;
  /** Position after the last record that the page covers. The page has fewer rows if the server omits some of them. */
  end: number | undefined;
  querySuccessful = false;
  /** `DATA_FETCH_SOURCE_LOCAL`, `DATA_FETCH_SOURCE_REMOTE` or `DATA_FETCH_SOURCE_ELASTIC`. */
  source: string | undefined;
  /**
   * True if this is the server's cached answer to the same request, not just a selection of the records on the device.
   */
  isCachedAnswer = false;
  /** Time when the answer was cached, in milliseconds since 1970. */
  cachedAt: number | undefined;
  /**
   * Records that were created after the answer was cached. The server may list them on this page too, but only screens
   * that already show them know their positions.
   */
  createdSince: readonly Row[] = [];
  /** In a search over several types, those whose hits are all on the page. */
  completeTypes: readonly string[] | undefined;
  /** The server's id of the response. */
  ecid: string | undefined;
  totalResults: number | undefined;
  /** Undefined if the order is unknown. */
  sort: readonly ChildSortCriterion[] | undefined;
  aggregations: unknown;
  /**
   * Unique keys of the page's records that the user has saved since it was read. The server may no longer list them.
   */
  savedKeys: readonly string[] = [];

  getRows(): Row[] {
    return this.rows;
  }

  setRows(rows: Row[]): void {
    this.rows = rows;
  }

  addRow(row: Row): void {
    this.rows.push(row);
  }

  getRowCount(): number {
    return this.rows.length;
  }

  /** Whether the page has a row of the same record. */
  hasRow(row: Row): boolean {
    const key = row.getUniqueKey();
    return this.rows.some((existing) => existing.getUniqueKey() === key);
  }

  /** Returns an independent page with the same rows. */
  clone(): CollectionOfRows {
    return Object.assign(new CollectionOfRows(), this, { rows: [...this.rows] });
  }

  export(): CollectionOfRowsExport {
    const {
      rows,
      savedKeys: _,
      isCachedAnswer: __,
      cachedAt: ___,
      createdSince: ____,
      end: _____,
      completeTypes: ______,
      ...exportedValues
    } = this;
    return { ...exportedValues, rowsExport: rows.map((row) => row.export()) };
  }

  getHasMore(): boolean {
    return this.hasMore;
  }

  setHasMore(hasMore: boolean): void {
    this.hasMore = hasMore;
  }

  getOffset(): number {
    return this.offset;
  }

  setOffset(offset: number): void {
    this.offset = offset;
  }

  getQuerySuccessful(): boolean {
    return this.querySuccessful;
  }

  setQuerySuccessful(querySuccessful: boolean): void {
    this.querySuccessful = querySuccessful;
  }

  getSource(): string | undefined {
    return this.source;
  }

  setSource(source: string | undefined): void {
    this.source = source;
  }

  getEcid(): string | undefined {
    return this.ecid;
  }

  setEcid(ecid: string | undefined): void {
    this.ecid = ecid;
  }

  getTotalResults(): number | undefined {
    return this.totalResults;
  }

  setTotalResults(totalResults: number | undefined): void {
    this.totalResults = totalResults;
  }

  getSort(): readonly ChildSortCriterion[] | undefined {
    return this.sort;
  }

  setSort(sort: readonly ChildSortCriterion[] | undefined): void {
    this.sort = sort;
  }

  getAggregations(): unknown {
    return this.aggregations;
  }

  setAggregations(aggregations: unknown): void {
    this.aggregations = aggregations;
  }
}

type PageFacts = Pick<
  CollectionOfRows,
  'hasMore' | 'offset' | 'querySuccessful' | 'source' | 'ecid' | 'totalResults' | 'sort' | 'aggregations'
>;

export interface CollectionOfRowsExport extends PageFacts {
  readonly rowsExport: readonly RowExport[];
}
