export type Pair = readonly [x: number, y: number];

/** Returns the points of a flat list x0, y0, x1, y1 and so on. Ignores a single number at the end. */
export function pairsOf(numbers: readonly number[]): readonly Pair[] {
  const pairs: Pair[] = [];
  for (let at = 0; at + 1 < numbers.length; at += 2) pairs.push([numbers[at] ?? 0, numbers[at + 1] ?? 0]);
  return pairs;
}
