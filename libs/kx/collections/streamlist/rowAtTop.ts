/**
 * The place of the row at a line across the list: the last one that begins at least a pixel above, or else the first one.
 * Undefined without rows. `topOf` tells where a row begins; they stand in that order, so that few have to be asked.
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
