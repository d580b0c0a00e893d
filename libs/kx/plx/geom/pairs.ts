export type Pair = readonly [x: number, y: number];

/** Returns the points of a flat list x0, y0, x1, y1 and so on. Ignores a single number at the end. */
export function pairsOf(numbers: readonly number[]): readonly Pair[] {
  const pairs: Pair[] = [];
  for (let index = 0; index + 1 < numbers.length; index += 2)
    pairs.push([numbers[index] ?? 0, numbers[index + 1] ?? 0]);
  return pairs;
}
