import type { Row, RowExport } from './row.ts';

/** A page of records, and where it came from. */
export class CollectionOfRows {
  rows: Row[] = [];
  hasMore = false;
  offset = 0;
  /** The place after the last one that it covers. It has fewer records where the server leaves some out. */
  end: number | undefined;
  querySuccessful = false;
  /** `DATA_FETCH_SOURCE_LOCAL`, `DATA_FETCH_SOURCE_REMOTE` or `DATA_FETCH_SOURCE_ELASTIC`. */
  source: string | undefined;
  /** The device has what the server once answered to the same request, and not all that it happens to have. */
  isKeptAnswer = false;
  /** When the device kept that answer, in milliseconds since 1970. */
  keptAt: number | undefined;
  /** Records created since then, which the server may list with these. Only a screen that shows one already knows where. */
  createdSince: readonly Row[] = [];
  /** The server's id of the answer. */
  ecid: string | undefined;
  totalResults: number | undefined;
  sort: unknown;
  aggregations: unknown;
  /** Unique keys of the records that the user wrote while they were held: the server may no longer list them. */
  written: readonly string[] = [];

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

  /** Whether it holds a row of the same record. */
  hasRow(row: Row): boolean {
    const key = row.getUniqueKey();
    return this.rows.some((own) => own.getUniqueKey() === key);
  }

  /** A page of its own with the same rows. */
  clone(): CollectionOfRows {
    return Object.assign(new CollectionOfRows(), this, { rows: [...this.rows] });
  }

  export(): CollectionOfRowsExport {
    const { rows, written: _, isKeptAnswer: __, keptAt: ___, createdSince: ____, end: _____, ...facts } = this;
    return { ...facts, rowsExport: rows.map((row) => row.export()) };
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

  getSort(): unknown {
    return this.sort;
  }

  setSort(sort: unknown): void {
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
