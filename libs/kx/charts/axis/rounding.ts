/** The k with 10^k <= |x| < 10^(k+1), exact also for powers of ten. What is as good as zero counts as 1. */
export function powerOfTen(x: number): number {
  if (Number.isNaN(x) || Math.abs(x) < 1e-15) return 0;
  if (!Number.isFinite(x)) return Number.MAX_VALUE;
  return exponentOf(x);
}

export function exponentOf(x: number): number {
  return Number(x.toExponential().split('e')[1]);
}

/** The smallest k with x <= 10^k, for x above 0. */
export function exponentAbove(x: number): number {
  const text = x.toExponential();
  return exponentOf(x) + (text.startsWith('1e') ? 0 : 1);
}

/** Takes away what the arithmetic of a computer adds: 0.1 + 0.2 is 0.3. */
export function tidy(x: number): number {
  return Number(x.toPrecision(14));
}

/** How many steps there are in a distance. 4.999999999 are five. */
export function countSteps(distance: number, step: number): number {
  const count = distance / step;
  const whole = Math.round(count);
  return Math.abs(count - whole) < 1e-9 * Math.max(1, Math.abs(whole)) ? whole : count;
}

/** For sums of multiples of a step: -0.3 + 3 * 0.1 is 0. */
export function tidyFor(x: number, step: number): number {
  if (!Number.isFinite(x) || !(step > 0)) return x;
  const digits = Math.min(100, Math.max(0, 10 - exponentOf(step)));
  // A sum can leave -0, which would be written so.
  return Number(x.toFixed(digits)) + 0;
}
