/** Range of allowed values. An undefined side has no limit. */
export interface Limits {
  readonly min?: number | undefined;
  readonly max?: number | undefined;
}

/** How far content follows a small drag beyond a limit, as a share of the drag. */
const ELASTICITY = 0.55;

/**
 * Returns how far content visibly moves beyond a limit when the user drags it there. The further the drag, the less the
 * content follows. It never moves as far as `extent`, the size of the visible area.
 */
export function dampen(overshoot: number, extent: number): number {
  const damped = overshoot * ELASTICITY;
  return extent > 0 && Number.isFinite(extent) ? (damped * extent) / (extent + damped) : 0;
}

/** Returns the nearest allowed value. With an extent, the limits are elastic. */
export function constrain(value: number, { min, max }: Limits, extent?: number): number {
  const getElasticOvershoot = (overshoot: number) => (extent === undefined ? 0 : dampen(overshoot, extent));
  if (min !== undefined && value < min) return min - getElasticOvershoot(min - value);
  if (max !== undefined && value > max) return max + getElasticOvershoot(value - max);
  return value;
}

/** Whether two numbers are equal except for rounding errors. */
export const isAlmostEqual = (one: number, other: number): boolean => Math.abs(one - other) < 1e-6;
