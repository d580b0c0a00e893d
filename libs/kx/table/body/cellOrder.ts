import type { Cell } from '../frame.ts';
import type { TableSlots } from '../slots.ts';

/**
 * Sorts the cells of a row that the application has rendered. Its template doesn't know that the user has moved
 * columns.
 */
export function orderCells(row: HTMLTableRowElement, order: readonly number[] | undefined): void {
  const cells = [...row.cells];
  if (order) row.append(...order.flatMap((index) => cells[index] ?? []));
}

/** Column for which each cell was rendered. The user may have moved it since. */
const columnsByCell = new WeakMap<Cell, string>();

export function setCellColumn(cell: Cell, column: string): Cell {
  columnsByCell.set(cell, column);
  return cell;
}

export const cellsByColumn = (row: HTMLTableRowElement): ReadonlyMap<string | undefined, Cell> =>
  new Map([...row.cells].map((cell) => [columnsByCell.get(cell), cell]));

/** Gives a row exactly these cells. Moves as few as possible, because the user may be typing in one. */
export function arrangeCells(row: HTMLTableRowElement, cells: readonly Cell[], slots: TableSlots): void {
  const { activeElement } = document;
  for (const removed of [...row.cells].filter((cell) => !cells.includes(cell))) {
    slots.clean(removed);
    removed.remove();
  }
  for (const [index, cell] of cells.entries()) {
    if (row.cells[index] !== cell) row.insertBefore(cell, row.cells[index] ?? null);
  }
  if (activeElement instanceof HTMLElement && row.contains(activeElement)) activeElement.focus({ preventScroll: true });
}
