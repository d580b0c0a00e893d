import type { GridPlace } from '../../providers/older/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';

/** A cell on show. One that spans several rows or columns is cut to those that are drawn. */
export interface GridCell {
  readonly element: HTMLElement;
  row: number;
  column: number;
  rowExtent: number;
  columnExtent: number;
  readonly keys: GridPlace<unknown>;
  data: unknown;
  metadata: object;
}

/** A header on show, cut in the same way. */
export interface GridHeader {
  readonly element: HTMLElement;
  readonly axis: HeaderAxis;
  index: number;
  extent: number;
  /** The outermost one is 0. */
  readonly level: number;
  readonly depth: number;
  readonly key: unknown;
  readonly data: unknown;
  readonly metadata: object;
}

/** Which end headers stand beside which headers. */
export const endOf = { row: 'rowEnd', column: 'columnEnd' } as const;

export const indexAxisOf = (axis: HeaderAxis): 'row' | 'column' => (axis.startsWith('row') ? 'row' : 'column');
