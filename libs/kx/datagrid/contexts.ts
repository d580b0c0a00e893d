import type { GridAxis, GridPlace } from '../providers/gridContract.ts';

/** The four sides on which headers stand. The ends share the indexes of their axis. */
export type HeaderAxis = GridAxis | 'rowEnd' | 'columnEnd';

interface DrawingContext {
  readonly componentElement?: HTMLElement;
  readonly datasource: unknown;
  readonly parentElement: HTMLElement;
}

/** What functions that draw a cell are told, with all that the metadata of the cell say. */
export interface CellContext extends DrawingContext {
  readonly indexes: GridPlace<number>;
  readonly keys: GridPlace<unknown>;
  readonly cell: unknown;
  readonly data: unknown;
  readonly mode: 'navigation' | 'edit';
  /** How many rows and columns the cell spans. */
  readonly extents: GridPlace<number>;
  readonly [metadata: string]: unknown;
}

/** What functions that draw a header are told, with all that its metadata say. */
export interface HeaderContext extends DrawingContext {
  readonly axis: HeaderAxis;
  readonly index: number;
  /** The outermost one is 0. */
  readonly level: number;
  readonly extent: number;
  readonly depth: number;
  readonly key: unknown;
  readonly data: unknown;
  readonly [metadata: string]: unknown;
}

/** Labels name the levels of the headers, in the corners. */
export interface LabelContext extends DrawingContext {
  readonly axis: HeaderAxis;
  readonly level: number;
  readonly data: unknown;
}
