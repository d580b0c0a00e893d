/**
 * Returns the index of the last row that begins at least a pixel above `line`, or 0 if no row does. Undefined without
 * rows. Rows must be sorted by `topOf`, because this is a binary search.
 */
export function findRowAtTop(count: number, topOf: (index: number) => number, line: number): number | undefined {
  if (count === 0) return undefined;
  let [start, end] = [0, count];
  while (end - start > 1) {
    const middle = (start + end) >> 1;
    if (topOf(middle) <= line - 1) start = middle;
    else end = middle;
  }
  return start;
}

/** Returns the rows that may be visible in the window. Includes one screen above, where high cards can begin. */
export function findRowsInWindow<Row>(rows: readonly Row[], elementOf: (row: Row) => Element): readonly Row[] {
  const topOf = (index: number) => {
    const row = rows[index];
    return row ? elementOf(row).getBoundingClientRect().top : 0;
  };
  const [first = 0, last = 0] = [-innerHeight, innerHeight].map((line) => findRowAtTop(rows.length, topOf, line));
  return rows.slice(first, last + 1);
}
