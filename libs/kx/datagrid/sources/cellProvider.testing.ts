/*
 * Serves made-up cells by offset, so that a test can predict the text at a place from a row's name
 * and a column's index. The list of names is the only data: a fetch derives cells, headers and
 * totals from it. Changes to rows replace the list first and dispatch their event afterwards, so a
 * listener that fetches at once gets the new rows. Tests shape the responses through public fields
 * and can inspect the recorded requests.
 */
import {
  type DataGridProvider,
  DataGridProviderAddEvent,
  DataGridProviderRemoveEvent,
  DataGridProviderUpdateEvent,
  type GridProviderCell,
  type GridProviderEvents,
  type GridProviderRequest,
  type GridProviderResult,
} from 'kxs/kxdatagridprovider';
import { ProviderEventTarget } from '../../providers/eventTarget.ts';

const columnCount = 30;

/**
 * A negative count gives an empty list, which happens when a request starts behind the last row:
 * offset 12 with 10 names leaves -2.
 */
const indexesFrom = (first: number, count: number) =>
  Array.from({ length: Math.max(0, count) }, (_each, at) => first + at);

/**
 * Provider of cells that contain the name of their row and the index of their column. It knows positions, but no keys.
 */
export class CellProvider extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  readonly requests: GridProviderRequest[] = [];
  /** Sends the cells first, then the row headers, then the column headers. */
  isInParts = false;
  /** Merged cells, which replace all other cells in their place. */
  merged: readonly Required<Omit<GridProviderCell, 'metadata'>>[] = [];
  /** Delays responses. Tests replace it. */
  wait: () => Promise<void> = async () => {};

  constructor(public names: readonly string[]) {
    super();
  }

  async fetchByOffset(request: GridProviderRequest): Promise<GridProviderResult> {
    // Recorded before the wait, so that a test can see a request while its response is held back.
    this.requests.push(request);
    await this.wait();
    // Read after the wait: the response describes the rows at the time it is sent, even if some
    // were inserted since the request.
    const { names } = this;
    const { rowOffset, columnOffset } = request;
    // With 10 names, a request for 5 rows from offset 8 gets min(5, 2), so rows 8 and 9.
    const rows = indexesFrom(rowOffset, Math.min(request.rowCount, names.length - rowOffset));
    const columns = indexesFrom(columnOffset, Math.min(request.columnCount, columnCount - columnOffset));
    const place = {
      rowOffset,
      rowCount: rows.length,
      columnOffset,
      columnCount: columns.length,
      totalRowCount: names.length,
      totalColumnCount: columnCount,
    };
    const isHidden = (row: number, column: number) =>
      this.merged.some(
        ({ rowIndex, rowExtent, columnIndex, columnExtent }) =>
          row >= rowIndex && row < rowIndex + rowExtent && column >= columnIndex && column < columnIndex + columnExtent,
      );
    const databody = rows.flatMap((rowIndex) =>
      columns.flatMap((columnIndex) =>
        isHidden(rowIndex, columnIndex) ? [] : [{ rowIndex, columnIndex, data: `${names[rowIndex]}/${columnIndex}` }],
      ),
    );
    const body = { databody: [...this.merged, ...databody] };
    const rowRegions = {
      rowHeader: rows.map((index) => ({ index, data: names[index] })),
      rowHeaderLabel: [{ level: 0, data: 'Name' }],
      rowEndHeaderLabel: [],
    };
    const columnRegions = { columnHeader: columns.map((index) => ({ index, data: `C${index}` })) };
    if (!this.isInParts) return { ...place, results: { ...body, ...rowRegions, ...columnRegions } };
    // The parts are built from last to first, since an earlier part holds a promise of the next
    // one.
    const last = Promise.resolve({ ...place, results: columnRegions });
    return { ...place, results: body, next: Promise.resolve({ ...place, results: rowRegions, next: last }) };
  }

  insert(offset: number, names: readonly string[]): void {
    this.names = this.names.toSpliced(offset, 0, ...names);
    this.dispatchEvent(new DataGridProviderAddEvent({ axis: 'row', ranges: [{ offset, count: names.length }] }));
  }

  remove(offset: number, count: number): void {
    this.names = this.names.toSpliced(offset, count);
    this.dispatchEvent(new DataGridProviderRemoveEvent({ axis: 'row', ranges: [{ offset, count }] }));
  }

  rename(row: number, name: string): void {
    this.names = this.names.with(row, name);
    const range = { rowOffset: row, rowCount: 1, columnOffset: 0, columnCount: -1 };
    this.dispatchEvent(new DataGridProviderUpdateEvent({ ranges: [range] }));
  }
}
