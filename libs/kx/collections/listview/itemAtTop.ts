/**
 * Returns the last item that begins at or above a horizontal line, or the first card of its row. Items must be sorted
 * by `topOf`, because this is a binary search.
 */
export function findItemAt<Item>(
  items: readonly Item[],
  topOf: (item: Item) => number,
  line: number,
): Item | undefined {
  const isAbove = (index: number) => {
    const item = items[index];
    return item !== undefined && topOf(item) < line + 1;
  };
  let [start, end] = [0, items.length];
  while (end - start > 1) {
    const middle = (start + end) >> 1;
    if (isAbove(middle)) start = middle;
    else end = middle;
  }
  const found = items[start];
  if (!found) return undefined;
  const top = topOf(found);
  const first = items.findLastIndex((item, index) => index < start && topOf(item) !== top) + 1;
  return items[first];
}
