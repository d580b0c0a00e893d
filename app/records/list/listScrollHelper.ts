/** Number of rows that fill a phone's screen, plus some more to scroll to. */
export const pageSize = 15;

/**
 * Returns the rows that need cards: all rows down to `count` below the first visible one. Creating cards takes time, so
 * the other rows get theirs when the user scrolls near them.
 */
export function getRowsToRender<Row>(rows: readonly Row[], topIndex = 0, count = pageSize): Row[] {
  return rows.slice(0, topIndex + (count || pageSize));
}

/** Returns only the visible rows, for lists that also remove the cards above them. */
export function getVirtualRowsToRender<Row>(rows: readonly Row[], topIndex = 0): Row[] {
  return rows.slice(topIndex, topIndex + pageSize);
}
