/*
 * Defines the contract between a grid and a provider that serves cells and headers by position. A
 * request names a window of rows and columns and the regions wanted; the result states its own
 * window, the total counts and the items of the regions it delivers. A result may lead to another
 * through next, so a consumer has to follow that chain to its end to have everything. Changes
 * travel the other way, as events: index ranges for add and remove, blocks of cells for update.
 */
import { GenericEvent, type ProviderListener } from '../../providers/events.ts';
import type { GridAxis } from '../../providers/gridContract.ts';

/**
 * In a request, 'all' asks for the whole set at once. The templates expand per axis, to names such
 * as rowHeader or columnEndHeaderLabel.
 */
export type GridRegion =
  | 'all'
  | 'databody'
  | `${GridAxis}Header`
  | `${GridAxis}EndHeader`
  | `${GridAxis}HeaderLabel`
  | `${GridAxis}EndHeaderLabel`;

/** A cell, which may span several rows and columns. */
export interface GridProviderCell {
  readonly rowIndex: number;
  readonly rowExtent?: number;
  readonly columnIndex: number;
  readonly columnExtent?: number;
  readonly data: unknown;
  readonly metadata?: object;
}

/** A header, which may span several indexes and levels. */
export interface GridProviderHeader {
  readonly index: number;
  readonly extent?: number;
  /**
   * Levels count from 0, the outermost; a missing level is read as 0 and a missing depth as 1.
   */
  readonly level?: number;
  readonly depth?: number;
  readonly data: unknown;
  readonly metadata?: object;
}

/**
 * Has neither rowIndex nor index, and that absence is what tells a label from a cell or a header.
 */
export interface GridProviderLabel {
  readonly level: number;
  readonly data: unknown;
  readonly metadata?: object;
}

export type GridProviderItems = Readonly<
  Partial<Record<GridRegion, readonly (GridProviderCell | GridProviderHeader | GridProviderLabel)[]>>
>;

export interface GridProviderResult {
  readonly rowOffset: number;
  readonly rowCount: number;
  readonly columnOffset: number;
  readonly columnCount: number;
  /** -1 if unknown. */
  readonly totalRowCount: number;
  readonly totalColumnCount: number;
  /**
   * A region may be absent here, which differs from one that is present with an empty list.
   */
  readonly results: GridProviderItems;
  /** Regions that arrive later. */
  readonly next?: Promise<GridProviderResult> | null;
}

export interface GridProviderRequest {
  readonly rowOffset: number;
  readonly columnOffset: number;
  readonly rowCount: number;
  readonly columnCount: number;
  readonly fetchRegions: ReadonlySet<GridRegion>;
}

interface IndexRange {
  readonly offset: number;
  readonly count: number;
}

export interface AxisChange {
  readonly axis: GridAxis;
  readonly ranges: readonly IndexRange[];
}

export interface CellsChange {
  readonly ranges: readonly {
    readonly rowOffset: number;
    readonly columnOffset: number;
    /** -1 extends to the last row or column. */
    readonly rowCount: number;
    readonly columnCount: number;
  }[];
}

export class DataGridProviderAddEvent extends GenericEvent<AxisChange> {
  constructor(detail: AxisChange) {
    super('add', { detail });
  }
}

export class DataGridProviderRemoveEvent extends GenericEvent<AxisChange> {
  constructor(detail: AxisChange) {
    super('remove', { detail });
  }
}

export class DataGridProviderUpdateEvent extends GenericEvent<CellsChange> {
  constructor(detail: CellsChange) {
    super('update', { detail });
  }
}

export class DataGridProviderRefreshEvent extends GenericEvent<object> {
  constructor(detail: object = {}) {
    super('refresh', { detail });
  }
}

/**
 * Maps each event name to its class, so that addEventListener can infer the listener's event type
 * from the name.
 */
export interface GridProviderEvents {
  readonly add: DataGridProviderAddEvent;
  readonly remove: DataGridProviderRemoveEvent;
  readonly update: DataGridProviderUpdateEvent;
  readonly refresh: DataGridProviderRefreshEvent;
}

/** Provider of cells and headers in two dimensions, which are fetched by their position. */
export interface DataGridProvider {
  fetchByOffset(request: GridProviderRequest): Promise<GridProviderResult>;
  addEventListener<Type extends keyof GridProviderEvents>(
    type: Type,
    listener: ProviderListener<GridProviderEvents[Type]>,
  ): void;
  removeEventListener<Type extends keyof GridProviderEvents>(
    type: Type,
    listener: ProviderListener<GridProviderEvents[Type]>,
  ): void;
}
