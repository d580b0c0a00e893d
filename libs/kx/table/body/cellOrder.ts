/** Pages write whole rows in the order of their own columns, of which the user may have moved some. */
export function orderCells(row: HTMLTableRowElement, order: readonly number[] | undefined): void {
  const cells = [...row.cells];
  if (order) row.append(...order.flatMap((index) => cells[index] ?? []));
}
