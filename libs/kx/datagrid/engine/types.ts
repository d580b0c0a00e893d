import type { GridPlace } from '../../providers/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';
import type { Look } from './drawing/sizeBook.ts';

/** A cell on show. One that spans several rows or columns is cut to those that are drawn. */
export interface GridCell {
  readonly element: HTMLElement;
  row: number;
  column: number;
  rowExtent: number;
  columnExtent: number;
  keys: GridPlace<unknown>;
  data: unknown;
  metadata: object;
  /** Undefined until it is measured. Infinite where the page has drawn something, or has a look of its own for the cell. */
  textWidth: number | undefined;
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
  /** As it was drawn, before it was selected or placed. */
  readonly look: Look;
}

export const headerAxes = ['row', 'column', 'rowEnd', 'columnEnd'] as const;

/** Which end headers stand beside which headers. */
export const endOf = { row: 'rowEnd', column: 'columnEnd' } as const;

export const indexAxisOf = (axis: HeaderAxis): 'row' | 'column' => (axis.startsWith('row') ? 'row' : 'column');
