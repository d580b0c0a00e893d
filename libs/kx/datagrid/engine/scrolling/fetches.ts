import type { CellSet, GridAxis, GridDataSource, GridRange, HeaderSet } from '../../../providers/gridContract.ts';

/** Cells in a range of rows and columns, with the headers of the rows and columns that are new. */
export interface Block {
  readonly rows: GridRange;
  readonly columns: GridRange;
  readonly cells: CellSet;
  readonly headers: Readonly<Partial<Record<GridAxis, Headers>>>;
}

export interface Headers {
  readonly start: HeaderSet | null;
  readonly end: HeaderSet | null;
}

export interface BlockRequest {
  readonly rows: GridRange;
  readonly columns: GridRange;
  /** Axes whose headers have to be fetched, too. */
  readonly headers: readonly GridAxis[];
}

/**
 * Fetches a block from a source. Requests the headers first, since some sources only return them together with cells.
 */
export async function fetchBlock(source: GridDataSource, { rows, columns, headers }: BlockRequest): Promise<Block> {
  const answers: Partial<Record<GridAxis, Headers>> = {};
  const awaited = headers.map(
    (axis) =>
      new Promise<void>((resolve, reject) => {
        source.fetchHeaders(axis === 'row' ? rows : columns, {
          // Sources that load their data in parts call this several times, each time with more data.
          success: (start, _range, end) => {
            answers[axis] = { start, end };
            resolve();
          },
          error: reject,
        });
      }),
  );
  const cells = new Promise<CellSet>((resolve, reject) => {
    source.fetchCells([rows, columns], { success: resolve, error: reject });
  });
  const [set] = await Promise.all([cells, ...awaited]);
  return { rows, columns, cells: set, headers: answers };
}
