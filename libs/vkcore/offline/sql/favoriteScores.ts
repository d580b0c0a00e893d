import { Constants } from '../../constants/index.ts';

export interface Use {
  readonly count: number;
  /** Milliseconds since 1970, 0 for never. */
  readonly lastAccessed: number;
  /** True if the user marked the record as a favorite. */
  readonly isMarked: boolean;
}

/**
 * Returns the records that the user most likely wants, best first, each with its score. It's based on a product: the
 * record's rank by number of uses, times e to the power of its position by last use. A favorite mark adds to that. The
 * scores are logarithms, because the products would exceed the largest number.
 */
export function scoreFavorites<Record extends Use>(
  records: readonly Record[],
): readonly (readonly [record: Record, score: number])[] {
  const byCount = [...records].sort((a, b) => b.count - a.count);
  const byLastUse = [...byCount].sort((a, b) => b.lastAccessed - a.lastAccessed);
  const positions = new Map(byLastUse.map((record, index) => [record, records.length - index]));
  let countRank = records.length;
  const scores = byCount.map((record, index) => {
    const before = byCount[index - 1];
    if (before && before.count !== record.count) countRank--;
    const score = Math.log(countRank) + (positions.get(record) ?? 0);
    return [record, record.isMarked ? addLogarithms(score, Math.log(Constants.MARKED_FAV_SCORE)) : score] as const;
  });
  return scores.sort(([, a], [, b]) => b - a);
}

/** Returns the logarithm of a sum. The arguments are the logarithms of the two numbers. */
function addLogarithms(a: number, b: number): number {
  return Math.max(a, b) + Math.log1p(Math.exp(-Math.abs(a - b)));
}
