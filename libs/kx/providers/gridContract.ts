import { DataGridDataSource } from './older/otherDataSources.ts';

export type GridAxis = 'row' | 'column';

export interface GridRange {
  readonly axis: GridAxis;
  readonly start: number;
  readonly count: number;
}

export interface GridPlace<Value> {
  readonly row: Value;
  readonly column: Value;
}

export interface HeaderMetadata {
  readonly key: unknown;
  readonly sortDirection?: string | undefined;
}

/** The headers of one axis from a first index on. */
export interface HeaderSet {
  getStart(): number;
  getCount(): number;
  getLevelCount(): number;
  getData(index: number, level?: number): unknown;
  getMetadata(index: number, level?: number): HeaderMetadata | null;
  /** How many indexes a header spans. */
  getExtent(index: number, level?: number): number;
  /** How many levels it spans. */
  getDepth(index: number, level?: number): number;
  getLabel?(level: number): unknown;
}

export interface CellSet {
  getStart(axis: GridAxis): number;
  getCount(axis: GridAxis): number;
  getData(place: GridPlace<number>): unknown;
  getMetadata(place: GridPlace<number>): { readonly keys: GridPlace<unknown> } | null;
}

export interface GridCallbacks<Answer extends readonly unknown[]> {
  readonly success?: ((...answer: Answer) => void) | null | undefined;
  readonly error?: ((reason?: unknown) => void) | null | undefined;
}

/** The objects on which the callbacks are called. */
export interface GridReceivers {
  readonly success?: unknown;
  readonly error?: unknown;
}

export type HeaderAnswer = [headers: HeaderSet | null, range: GridRange, endHeaders: HeaderSet | null];
export type CellAnswer = [cells: CellSet, ranges: readonly GridRange[]];

export interface GridSort {
  readonly axis: GridAxis;
  readonly key: unknown;
  readonly direction: 'ascending' | 'descending';
}

type OneOrMore<Value> = Value | readonly Value[];

export interface GridChange {
  readonly source: unknown;
  readonly operation: 'insert' | 'update' | 'delete' | 'refresh' | 'reset' | 'sync';
  readonly keys?: OneOrMore<GridPlace<unknown>> | undefined;
  readonly indexes?: OneOrMore<GridPlace<number>> | undefined;
  /** The cells of new or changed rows. */
  readonly result?: CellSet | undefined;
  readonly header?: HeaderSet | undefined;
  /** Rows come in the place of those that go. */
  readonly silent?: boolean | undefined;
  readonly pageSize?: number | undefined;
}

export interface GridEvents {
  readonly change: GridChange;
  /** Rows below a row have come into sight, or have left it. */
  readonly expand: { readonly rowKey: unknown };
  readonly collapse: { readonly rowKey: unknown };
}

/** Rows and columns, of which a grid fetches the part that it shows. */
export abstract class GridDataSource<Events extends GridEvents = GridEvents> extends DataGridDataSource<Events> {
  abstract fetchHeaders(range: GridRange, callbacks: GridCallbacks<HeaderAnswer>, receivers?: GridReceivers): void;
  abstract fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    receivers?: GridReceivers,
  ): void;
  /** -1 when it is not known. */
  abstract getCount(axis: GridAxis): number;
  abstract getCountPrecision(axis: GridAxis): 'exact' | 'estimate';
  /** Forgets what was read, when the page has a grid redrawn. */
  restart?(): void;
  /** Where the row and the column with these keys are; -1 for what is not found. */
  indexes?(keys: GridPlace<unknown>): Promise<GridPlace<number>>;
  abstract sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, receivers?: GridReceivers): void;
  /** False where `move` always fails, since the source has no say in the order of its rows. */
  get canMove(): boolean {
    return true;
  }
  abstract move(
    rowKey: unknown,
    referenceRowKey: unknown,
    position: unknown,
    callbacks?: GridCallbacks<[]>,
    receivers?: GridReceivers,
  ): void;
}

export function succeed<Answer extends readonly unknown[]>(
  callbacks: GridCallbacks<Answer> | null | undefined,
  receivers: GridReceivers | null | undefined,
  ...answer: Answer
): void {
  if (callbacks?.success) Reflect.apply(callbacks.success, receivers?.success ?? {}, answer);
}

export function fail(
  callbacks: GridCallbacks<never> | null | undefined,
  receivers: GridReceivers | null | undefined,
  ...reason: [reason?: unknown]
): void {
  if (callbacks?.error) Reflect.apply(callbacks.error, receivers?.error ?? {}, reason);
}

export const rangeOf = (ranges: readonly GridRange[], axis: GridAxis): GridRange | undefined =>
  ranges.find((range) => range.axis === axis);

/** One level of headers, each over one index. */
export class FlatHeaderSet implements HeaderSet {
  constructor(
    readonly start: number,
    readonly end: number,
    readonly read: (index: number) => unknown,
    readonly describe: (index: number) => HeaderMetadata | null,
  ) {}

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return Math.max(0, this.end - this.start);
  }

  getLevelCount(): number {
    return this.getCount() > 0 ? 1 : 0;
  }

  #check(index: number, level = 0): void {
    if (index < this.start || index >= this.end) throw new RangeError('index out of bounds');
    if (level !== 0) throw new RangeError('level out of bounds');
  }

  getData(index: number, level?: number): unknown {
    this.#check(index, level);
    return this.read(index);
  }

  getMetadata(index: number, level?: number): HeaderMetadata | null {
    this.#check(index, level);
    return this.describe(index);
  }

  getExtent(): number {
    return 1;
  }

  getDepth(): number {
    return 1;
  }
}

/** A block of cells over rows that are read one by one. */
export class FlatCellSet implements CellSet {
  constructor(
    readonly rows: GridRange,
    readonly columns: GridRange,
    readonly read: (place: GridPlace<number>) => unknown,
    readonly keysOf: (place: GridPlace<number>) => GridPlace<unknown>,
  ) {}

  getStart(axis: GridAxis): number {
    return axis === 'row' ? this.rows.start : this.columns.start;
  }

  getCount(axis: GridAxis): number {
    return Math.max(0, axis === 'row' ? this.rows.count : this.columns.count);
  }

  getData(place: GridPlace<number>): unknown {
    return this.read(place);
  }

  getMetadata(place: GridPlace<number>) {
    return { keys: this.keysOf(place) };
  }

  getExtent() {
    const one = { extent: 1, more: { before: false, after: false } };
    return { row: one, column: one };
  }
}
