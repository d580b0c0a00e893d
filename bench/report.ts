/** Median durations of the work and the baseline in milliseconds, and the accepted values. */
export interface Outcome {
  readonly name: string;
  readonly median: number;
  readonly baseline: number;
  /** Median of the ratio of work to baseline in all rounds. */
  readonly ratio: number;
  readonly goal: number | undefined;
  /**
   * Compared with the median of the work alone, whereas `goal` is compared with the ratio to the
   * baseline.
   */
  readonly limit: number | undefined;
  /** Unit of the values, if they aren't milliseconds. */
  readonly unit?: string | undefined;
}

interface Failure {
  readonly name: string;
  readonly error: string;
}

type Verdict = 'met' | 'missed' | 'no goal';

export type Finding = (Outcome & { readonly verdict: Verdict }) | (Failure & { readonly verdict: 'failed' });

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = sorted.length / 2;
  // For three values `middle` is 1.5 and both indexes are 1; for four it is 2 and the indexes are
  // 1 and 2. For an empty list they are -1 and 0, so both values are undefined and the next line
  // throws.
  const [low, high] = [sorted[Math.ceil(middle) - 1], sorted[Math.floor(middle)]];
  if (low === undefined || high === undefined) throw new Error('Nothing was measured');
  return (low + high) / 2;
}

export function judge(result: Outcome | Failure): Finding {
  if ('error' in result) return { ...result, verdict: 'failed' };
  const { goal, limit } = result;
  // The comparisons are negated instead of using `>`, because every comparison with NaN is false:
  // a ratio of NaN thus misses its goal. Missing either the goal or the limit is enough.
  const isMissed =
    (goal !== undefined && !(result.ratio <= goal)) || (limit !== undefined && !(result.median <= limit));
  const hasGoal = goal !== undefined || limit !== undefined;
  return { ...result, verdict: isMissed ? 'missed' : hasGoal ? 'met' : 'no goal' };
}

/**
 * Keeps roughly three significant digits: 0.123 becomes 0.12 ms, 30 becomes 30.0 ms and 1234.5
 * becomes 1235 ms.
 */
const inMilliseconds = (time: number) => `${time.toFixed(time < 10 ? 2 : time < 100 ? 1 : 0)} ms`;

function cellsOf(finding: Finding): readonly string[] {
  if ('error' in finding) return [finding.name, '', '', '', '', `failed: ${finding.error}`];
  const { name, median, baseline, ratio, goal, limit, unit, verdict } = finding;
  const goals = [goal?.toFixed(2), limit && inMilliseconds(limit)].filter(Boolean).join(', ');
  // Suggests a goal 25 % above the measured ratio, to leave room for noise: 1.5 gives 1.88.
  const advice = verdict === 'no goal' ? `, set goal: ${(ratio * 1.25).toFixed(2)}` : '';
  const amounts = [median, baseline].map((amount) => (unit ? `${amount} ${unit}` : inMilliseconds(amount)));
  return [name, ...amounts, ratio.toFixed(2), goals, verdict + advice];
}

export function table(findings: readonly Finding[]): string {
  const rows = [['name', 'median', 'baseline', 'ratio', 'goal', ''], ...findings.map(cellsOf)];
  // The header is always the first row, so it fixes the number of columns, and its titles set the
  // minimum widths.
  const widths = rows[0]?.map((_, column) => Math.max(...rows.map((row) => row[column]?.length ?? 0))) ?? [];
  const line = (row: readonly string[]) =>
    row.map((cell, column) => {
      const width = widths[column] ?? 0;
      return column > 0 && column < row.length - 1 ? cell.padStart(width) : cell.padEnd(width);
    });
  return rows.map((row) => line(row).join('  ').trimEnd()).join('\n');
}
