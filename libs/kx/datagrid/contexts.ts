import type { GridAxis, GridPlace } from '../providers/gridContract.ts';

/**
 * Sides of the grid that can have headers. "rowEnd" headers have the indexes of rows, "columnEnd" headers those of
 * columns.
 */
export type HeaderAxis = GridAxis | 'rowEnd' | 'columnEnd';

interface DrawingContext {
  readonly componentElement?: HTMLElement;
  readonly datasource: unknown;
  readonly parentElement: HTMLElement;
}

/** Argument of the application's callbacks that draw or style a cell. Includes the metadata of the cell. */
export interface CellContext extends DrawingContext {
  readonly indexes: GridPlace<number>;
  readonly keys: GridPlace<unknown>;
  readonly cell: unknown;
  readonly data: unknown;
  readonly mode: 'navigation' | 'edit';
  /** Number of rows and columns that the cell spans. */
  readonly extents: GridPlace<number>;
  readonly [metadata: string]: unknown;
}

/** Argument of the application's callbacks that draw or style a header. Includes the metadata of the header. */
export interface HeaderContext extends DrawingContext {
  readonly axis: HeaderAxis;
  readonly index: number;
  /** 0 for the outermost level. */
  readonly level: number;
  readonly extent: number;
  readonly depth: number;
  readonly key: unknown;
  readonly data: unknown;
  readonly [metadata: string]: unknown;
}

/**
 * Argument of the application's callbacks for a label. Labels are in the corners and name the levels of the headers.
 */
export interface LabelContext extends DrawingContext {
  readonly axis: HeaderAxis;
  readonly level: number;
  readonly data: unknown;
}
