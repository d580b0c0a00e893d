import type { GridPlace } from '../../providers/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';
import type { Look } from './drawing/sizeStore.ts';

/** A drawn cell. If it spans several rows or columns, only the drawn ones count. */
export interface GridCell {
  readonly element: HTMLElement;
  row: number;
  column: number;
  rowExtent: number;
  columnExtent: number;
  keys: GridPlace<unknown>;
  data: unknown;
  /** The record that the row shows. Undefined if the source doesn't provide it. */
  record: unknown;
  metadata: object;
  /** True while changed content is being fetched. */
  isOutdated?: boolean;
  /**
   * Width of the text in pixels. Undefined until it's measured. Infinite if the application has drawn or styled the
   * cell.
   */
  textWidth: number | undefined;
}

/** A drawn header. As in cells, only drawn rows or columns count. */
export interface GridHeader {
  readonly element: HTMLElement;
  readonly axis: HeaderAxis;
  index: number;
  extent: number;
  /** 0 for the outermost one. */
  readonly level: number;
  readonly depth: number;
  readonly key: unknown;
  readonly data: unknown;
  readonly metadata: object;
  /** Look of the header when it was drawn, before it was selected or positioned. */
  readonly look: Look;
}

export const headerAxes = ['row', 'column', 'rowEnd', 'columnEnd'] as const;

/** Names of the headers at the end of the rows and columns, opposite those at the start. */
export const endOf = { row: 'rowEnd', column: 'columnEnd' } as const;

export const indexAxisOf = (axis: HeaderAxis): 'row' | 'column' => (axis.startsWith('row') ? 'row' : 'column');
