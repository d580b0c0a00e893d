/*
 * Computes where a movement key leads, from the current target and a description of the table. The
 * functions change nothing: they return a target, or undefined if there is nowhere to go, and
 * leave activating it to the caller. Vertically the order is header, add row, rows or `noData`,
 * footer; moveUp and moveDown follow it in opposite directions and skip what the shape lacks.
 */
import type { ActiveElement } from '../parts.ts';

/** Parts of a table through which the user can move with keys. */
export interface TableShape {
  readonly rowCount: number;
  readonly hasHeader: boolean;
  readonly hasFooter: boolean;
  readonly hasAddRow: boolean;
  readonly firstColumn: number;
  readonly lastColumn: number;
  /** Returns the next visible column, or the same one at the end. */
  nextColumn(from: number, direction: 1 | -1): number;
}

/**
 * A row has only its index here, not the key that an active row also carries, so a neighbour can
 * be computed without looking up its record.
 */
export type Target =
  { readonly type: 'row'; readonly index: number } | Exclude<ActiveElement, { readonly type: 'row' }>;

/** Returns the target above the first row: the row for a new record, or the header. */
function above({ hasAddRow, hasHeader, firstColumn }: TableShape, isPastAddRow = false): Target | undefined {
  // Moving up from the add row has to pass over it, or the same target would come back each time.
  if (hasAddRow && !isPastAddRow) return { type: 'addRow' };
  return hasHeader ? { type: 'header', index: firstColumn } : undefined;
}

/**
 * Clamps the index to the existing rows: with 3 rows, 5 becomes 2 and -1 becomes 0. The count is
 * checked first because an empty table has no valid index.
 */
const rowOrEmpty = (shape: TableShape, index: number): Target =>
  shape.rowCount > 0 ? { type: 'row', index: Math.max(0, Math.min(index, shape.rowCount - 1)) } : { type: 'noData' };

const below = ({ hasFooter, firstColumn }: TableShape): Target | undefined =>
  hasFooter ? { type: 'footer', index: firstColumn } : undefined;

export function moveUp(from: Target, shape: TableShape): Target | undefined {
  switch (from.type) {
    case 'row':
      return from.index > 0 ? { type: 'row', index: from.index - 1 } : above(shape);
    case 'footer':
      return rowOrEmpty(shape, shape.rowCount - 1);
    case 'noData':
      return above(shape);
    case 'addRow':
      return above(shape, true);
    case 'header':
      return undefined;
  }
}

export function moveDown(from: Target, shape: TableShape): Target | undefined {
  switch (from.type) {
    case 'row':
      return from.index < shape.rowCount - 1 ? { type: 'row', index: from.index + 1 } : below(shape);
    case 'header':
      return shape.hasAddRow ? { type: 'addRow' } : rowOrEmpty(shape, 0);
    case 'addRow':
      return rowOrEmpty(shape, 0);
    case 'noData':
      return below(shape);
    case 'footer':
      return undefined;
  }
}

/** Only headers and footers have columns to move through. */
export function moveSideways(from: Target, direction: 1 | -1, shape: TableShape): Target | undefined {
  if (from.type !== 'header' && from.type !== 'footer') return undefined;
  // At the last column `nextColumn` returns the same index, so the result equals `from` and isn't
  // undefined.
  return { ...from, index: shape.nextColumn(from.index, direction) };
}

export function moveToEnd(from: Target, end: 'first' | 'last', shape: TableShape): Target | undefined {
  const isFirst = end === 'first';
  if (from.type === 'header' || from.type === 'footer') {
    return { ...from, index: isFirst ? shape.firstColumn : shape.lastColumn };
  }
  return from.type === 'row' ? rowOrEmpty(shape, isFirst ? 0 : shape.rowCount - 1) : undefined;
}
