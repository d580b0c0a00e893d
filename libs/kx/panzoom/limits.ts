/** How far something may go. Without a number there is no limit on that side. */
export interface Limits {
  readonly min?: number | undefined;
  readonly max?: number | undefined;
}

/** How much of the way beyond a limit is shown. */
const GIVE = 0.55;

/** The way beyond a limit as the user sees it: the further, the harder it gets, and never as far as the extent. */
export function dampen(overshoot: number, extent: number): number {
  const given = overshoot * GIVE;
  return extent > 0 && Number.isFinite(extent) ? (given * extent) / (extent + given) : 0;
}

/** The nearest value that is allowed. With an extent, values beyond a limit give way elastically. */
export function constrain(value: number, { min, max }: Limits, extent?: number): number {
  const beyond = (overshoot: number) => (extent === undefined ? 0 : dampen(overshoot, extent));
  if (min !== undefined && value < min) return min - beyond(min - value);
  if (max !== undefined && value > max) return max + beyond(value - max);
  return value;
}

/** Numbers that differ by no more than what calculating with fractions leaves. */
export const isSame = (one: number, other: number): boolean => Math.abs(one - other) < 1e-6;
