/** Returns the positions of a longest increasing subsequence of distinct numbers. */
export function longestIncreasingSubsequence(numbers: readonly number[]): ReadonlySet<number> {
  /** Entry n contains the position of the smallest number that ends a subsequence of length n + 1. */
  const ends: number[] = [];
  const previous: (number | undefined)[] = [];
  const valueAt = (index: number | undefined) => numbers[index ?? -1] ?? Number.POSITIVE_INFINITY;
  for (const [index, value] of numbers.entries()) {
    let [low, high] = [0, ends.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (valueAt(ends[middle]) < value) low = middle + 1;
      else high = middle;
    }
    previous.push(ends[low - 1]);
    ends[low] = index;
  }
  const positions = new Set<number>();
  for (let position = ends.at(-1); position !== undefined; position = previous[position]) positions.add(position);
  return positions;
}
