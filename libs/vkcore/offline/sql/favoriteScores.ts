import { Constants } from '../../constants/index.ts';

export interface Use {
  readonly count: number;
  /** Milliseconds since 1970, 0 for never. */
  readonly lastAccessed: number;
  readonly isMarked: boolean;
}

/**
 * The records that the user most likely wants, best first, each with its score. A record's rank by its number of uses is
 * multiplied by e to the power of its place by last use, and a mark adds to that. The scores are the logarithms: those
 * powers soon exceed all numbers.
 */
export function scoreFavorites<Record extends Use>(
  records: readonly Record[],
): readonly (readonly [record: Record, score: number])[] {
  const byCount = [...records].sort((a, b) => b.count - a.count);
  const byUse = [...byCount].sort((a, b) => b.lastAccessed - a.lastAccessed);
  const places = new Map(byUse.map((record, index) => [record, records.length - index]));
  let rank = records.length;
  const scores = byCount.map((record, index) => {
    const before = byCount[index - 1];
    if (before && before.count !== record.count) rank--;
    const score = Math.log(rank) + (places.get(record) ?? 0);
    return [record, record.isMarked ? addLogarithms(score, Math.log(Constants.MARKED_FAV_SCORE)) : score] as const;
  });
  return scores.sort(([, a], [, b]) => b - a);
}

/** The logarithm of the sum of two numbers whose logarithms are given. */
function addLogarithms(a: number, b: number): number {
  return Math.max(a, b) + Math.log1p(Math.exp(-Math.abs(a - b)));
}
