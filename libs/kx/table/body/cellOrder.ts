import { containsFocus } from '../../kernel/dom/logicalTree.ts';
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

/**
 * Gives a row exactly these cells. Moves as few as possible, and never the cell with the focus: its field would lose the
 * focus and unfinished input.
 */
export function arrangeCells(row: HTMLTableRowElement, cells: readonly Cell[], slots: TableSlots): void {
  for (const removed of [...row.cells].filter((cell) => !cells.includes(cell))) {
    slots.clean(removed);
    removed.remove();
  }
  const focused = cells.findIndex((cell) => cell.parentElement === row && containsFocus(cell));
  for (let index = focused; index > 0; index--) {
    const [previous, cell] = cells.slice(index - 1, index + 1);
    if (previous && cell?.previousElementSibling !== previous) cell?.before(previous);
  }
  if (focused < 0 && cells[0] && row.cells[0] !== cells[0]) row.prepend(cells[0]);
  for (const [at, previous] of cells.entries()) {
    const cell = cells[at + 1];
    if (cell && at >= focused && previous.nextElementSibling !== cell) previous.after(cell);
  }
}
