/** Rows that fill a phone's screen, and some more to scroll into. */
export const pageSize = 15;

/**
 * The rows of a list that are worth a card: those down to `count` below the first one on the screen. Cards cost time, so
 * the others get theirs when the user comes near them.
 */
export function getRowsToRender<Row>(rows: readonly Row[], topIndex = 0, count = pageSize): Row[] {
  return rows.slice(0, topIndex + (count || pageSize));
}

/** Only the rows on the screen, for lists that also take away the cards above. */
export function getVirtualRowsToRender<Row>(rows: readonly Row[], topIndex = 0): Row[] {
  return rows.slice(topIndex, topIndex + pageSize);
}
