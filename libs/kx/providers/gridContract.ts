import type { Item } from './contract.ts';
import { DataGridDataSource } from './older/otherDataSources.ts';

export type GridAxis = 'row' | 'column';

export interface GridRange {
  readonly axis: GridAxis;
  readonly start: number;
  readonly count: number;
}

/** One value for the row of a cell and one for its column, such as their indexes or keys. */
export interface GridPlace<Value> {
  readonly row: Value;
  readonly column: Value;
}

export interface HeaderMetadata {
  readonly key: unknown;
  readonly sortDirection?: string | undefined;
}

/** Headers of one axis, starting at an index. */
export interface HeaderSet {
  getStart(): number;
  getCount(): number;
  getLevelCount(): number;
  getData(index: number, level?: number): unknown;
  getMetadata(index: number, level?: number): HeaderMetadata | null;
  /** Number of indexes that a header spans. */
  getExtent(index: number, level?: number): number;
  /** Number of levels that a header spans. */
  getDepth(index: number, level?: number): number;
  getLabel?(level: number): unknown;
}

export interface CellSet {
  getStart(axis: GridAxis): number;
  getCount(axis: GridAxis): number;
  getData(place: GridPlace<number>): unknown;
  getMetadata(place: GridPlace<number>): { readonly keys: GridPlace<unknown> } | null;
  /** Returns the record that a row shows. */
  getRecord?(row: number): unknown;
}

export interface GridCallbacks<Answer extends readonly unknown[]> {
  readonly success?: ((...answer: Answer) => void) | null | undefined;
  readonly error?: ((reason?: unknown) => void) | null | undefined;
}

/** Values of `this` for the callbacks. */
export interface GridCallbackThis {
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
  /** Cells of added or changed rows. */
  readonly result?: CellSet | undefined;
  readonly header?: HeaderSet | undefined;
  /** True if other rows replace the deleted ones. */
  readonly silent?: boolean | undefined;
  /** True if the deleted rows still exist, for example on another page, so that they can stay selected. */
  readonly transient?: boolean | undefined;
  /** True if a refresh shows another page of the rows, which begins at its top. */
  readonly isOtherPage?: boolean | undefined;
  readonly pageSize?: number | undefined;
}

export interface GridEvents {
  readonly change: GridChange;
  /** The rows below this one were shown (`expand`) or hidden (`collapse`). */
  readonly expand: { readonly rowKey: unknown };
  readonly collapse: { readonly rowKey: unknown };
}

/** Source of rows and columns, from which a grid fetches the visible part. */
export abstract class GridDataSource<Events extends GridEvents = GridEvents> extends DataGridDataSource<Events> {
  abstract fetchHeaders(
    range: GridRange,
    callbacks: GridCallbacks<HeaderAnswer>,
    callbackThis?: GridCallbackThis,
  ): void;
  abstract fetchCells(
    ranges: readonly GridRange[],
    callbacks: GridCallbacks<CellAnswer>,
    callbackThis?: GridCallbackThis,
  ): void;
  /** -1 if unknown. */
  abstract getCount(axis: GridAxis): number;
  abstract getCountPrecision(axis: GridAxis): 'exact' | 'estimate';
  /** Discards fetched data. Called when the application requests that a grid is drawn again. */
  restart?(): void;
  /** Returns the positions of the row and the column with these keys. -1 if there is none. */
  indexes?(keys: GridPlace<unknown>): Promise<GridPlace<number>>;
  abstract sort(criteria: GridSort | null, callbacks?: GridCallbacks<[]>, callbackThis?: GridCallbackThis): void;
  /** False if `move` always fails, because the source can't change the order of its rows. */
  get canMove(): boolean {
    return true;
  }
  abstract move(
    rowKey: unknown,
    referenceRowKey: unknown,
    position: unknown,
    callbacks?: GridCallbacks<[]>,
    callbackThis?: GridCallbackThis,
  ): void;
}

export function succeed<Answer extends readonly unknown[]>(
  callbacks: GridCallbacks<Answer> | null | undefined,
  callbackThis: GridCallbackThis | null | undefined,
  ...answer: Answer
): void {
  if (callbacks?.success) Reflect.apply(callbacks.success, callbackThis?.success ?? {}, answer);
}

export function fail(
  callbacks: GridCallbacks<never> | null | undefined,
  callbackThis: GridCallbackThis | null | undefined,
  ...reason: [reason?: unknown]
): void {
  if (callbacks?.error) Reflect.apply(callbacks.error, callbackThis?.error ?? {}, reason);
}

export const rangeOf = (ranges: readonly GridRange[], axis: GridAxis): GridRange | undefined =>
  ranges.find((range) => range.axis === axis);

/** Headers with a single level, each spanning one index. */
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

/** Block of cells whose values are read one by one. */
export class FlatCellSet implements CellSet {
  constructor(
    readonly rows: GridRange,
    readonly columns: GridRange,
    readonly read: (place: GridPlace<number>) => unknown,
    readonly keysOf: (place: GridPlace<number>) => GridPlace<unknown>,
    /** Returns the item of a data provider that a row shows. */
    readonly itemAt: (row: number) => Partial<Item> | undefined = () => undefined,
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
    return { ...this.itemAt(place.row)?.metadata, keys: this.keysOf(place) };
  }

  getRecord(row: number): unknown {
    return this.itemAt(row)?.data;
  }

  getExtent() {
    const one = { extent: 1, more: { before: false, after: false } };
    return { row: one, column: one };
  }
}
