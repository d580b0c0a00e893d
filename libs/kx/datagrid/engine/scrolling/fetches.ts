import type { CellSet, GridAxis, GridDataSource, GridRange, HeaderSet } from '../../../providers/gridContract.ts';

/** What stands in some rows and columns, with the headers of those that are new. */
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
  /** The axes whose headers are wanted too. */
  readonly headers: readonly GridAxis[];
}

/** Asks a source for a block. The headers are asked for first, since some sources answer them only together with cells. */
export async function fetchBlock(source: GridDataSource, { rows, columns, headers }: BlockRequest): Promise<Block> {
  const answers: Partial<Record<GridAxis, Headers>> = {};
  const awaited = headers.map(
    (axis) =>
      new Promise<void>((resolve, reject) => {
        source.fetchHeaders(axis === 'row' ? rows : columns, {
          // Sources that get their data in parts answer several times, each time with more.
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
