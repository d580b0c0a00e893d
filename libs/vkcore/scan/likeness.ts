/** How similar a text is to the one that is searched for. */
export interface Likeness {
  readonly text: string;
  /** From 0 to 1. */
  readonly rating: number;
}

function countPairs(text: string): Map<string, number> {
  const pairs = new Map<string, number>();
  for (let index = 0; index < text.length - 1; index++) {
    const pair = text.slice(index, index + 2);
    pairs.set(pair, (pairs.get(pair) ?? 0) + 1);
  }
  return pairs;
}

function countSharedPairs(one: string, other: string): number {
  const pairs = countPairs(one);
  let shared = 0;
  for (const [pair, count] of countPairs(other)) shared += Math.min(count, pairs.get(pair) ?? 0);
  return shared;
}

/** Returns the share of letter pairs that two texts have in common. Ignores spaces. */
export function rateSimilarity(one: string, other: string): number {
  const [left, right] = [one.replace(/\s+/g, ''), other.replace(/\s+/g, '')];
  if (left === right) return 1;
  if (left.length < 2 || right.length < 2) return 0;
  return (2 * countSharedPairs(left, right)) / (left.length + right.length - 2);
}

/** Returns how much of the shorter text is part of the other one, from 0 to 1: 1 for "john" and "johndoe". */
export function rateOverlap(one: string, other: string): number {
  const pairCount = Math.min(one.length, other.length) - 1;
  return pairCount > 0 ? countSharedPairs(one, other) / pairCount : 0;
}

/** Returns the most similar candidate, and the first one if there are several. Undefined without candidates. */
export function findMostSimilar(text: string, candidates: Iterable<string>): Likeness | undefined {
  let best: Likeness | undefined;
  for (const candidate of candidates) {
    const rating = rateSimilarity(text, candidate);
    if (!best || rating > best.rating) best = { text: candidate, rating };
  }
  return best;
}
