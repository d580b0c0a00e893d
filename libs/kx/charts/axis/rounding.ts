/**
 * Returns the k with 10^k <= |x| < 10^(k+1), which is exact for powers of ten too. Values that are almost zero count as
 * 1.
 */
export function powerOfTen(x: number): number {
  if (Number.isNaN(x) || Math.abs(x) < 1e-15) return 0;
  if (!Number.isFinite(x)) return Number.MAX_VALUE;
  return exponentOf(x);
}

export function exponentOf(x: number): number {
  return Number(x.toExponential().split('e')[1]);
}

/**
 * Returns the power of ten of the last digit that isn't zero: 2 for 1500, -1 for 2.5. Infinite for 0. Ignores
 * floating-point errors.
 */
export function powerOfLastDigit(x: number): number {
  if (!Number.isFinite(x) || Math.abs(x) < 1e-15) return Number.POSITIVE_INFINITY;
  const [digits = '', exponent] = removeFloatError(x).toExponential().split('e');
  return Number(exponent) - (digits.split('.')[1]?.length ?? 0);
}

/**
 * Returns the number of decimals for a share in percent. Up to two exact decimals are kept. Longer fractions are
 * rounded to whole percents, except close to 0% and 100%, which are written only for exact values.
 */
export function getPercentPlaces(share: number): number {
  const percent = removeFloatError(100 * share);
  const exactPlaces = Math.max(0, -powerOfLastDigit(percent));
  const distance = Math.min(Math.abs(percent), Math.abs(percent - 100));
  return exactPlaces <= 2 ? exactPlaces : Math.min(6, Math.max(0, -powerOfTen(distance)));
}

/** Returns the smallest k with x <= 10^k. `x` must be positive. */
export function exponentAbove(x: number): number {
  const text = x.toExponential();
  return exponentOf(x) + (text.startsWith('1e') ? 0 : 1);
}

/** Removes floating-point errors: 0.1 + 0.2 becomes 0.3. */
export function removeFloatError(x: number): number {
  return Number(x.toPrecision(14));
}

/** Returns the number of steps in a distance without floating-point errors: 4.999999999 becomes 5. */
export function countSteps(distance: number, step: number): number {
  const count = distance / step;
  const whole = Math.round(count);
  return Math.abs(count - whole) < 1e-9 * Math.max(1, Math.abs(whole)) ? whole : count;
}

/** Removes floating-point errors from a sum of multiples of a step: -0.3 + 3 * 0.1 becomes 0. */
export function removeStepError(x: number, step: number): number {
  if (!Number.isFinite(x) || !(step > 0)) return x;
  const digits = Math.min(100, Math.max(0, 10 - exponentOf(step)));
  // Adding 0 turns -0 into 0, because -0 would be displayed with its sign.
  return Number(x.toFixed(digits)) + 0;
}

/** Whether a value is a number that can be drawn. Sums of larger numbers would be infinite. */
export const isDrawable = (value: unknown): value is number => typeof value === 'number' && Math.abs(value) < 1e300;
