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
