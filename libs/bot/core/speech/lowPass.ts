interface FilterDesign {
  /** Number of coefficients. */
  readonly taps: number;
  /** In hertz, like `cutoff`. */
  readonly rate: number;
  readonly cutoff: number;
  /** Shape of the Kaiser window. Higher values dampen the ends more. */
  readonly beta: number;
  /** Predefined coefficients of the first half, by index. */
  readonly fixed: Readonly<Record<number, number>>;
}

/** The modified Bessel function of the first kind, of order zero. */
function bessel(x: number): number {
  let [sum, term] = [1, 1];
  for (let k = 1; term > sum * 1e-17; k++) {
    term *= (x / (2 * k)) ** 2;
    sum += term;
  }
  return sum;
}

/**
 * Returns the coefficients of a symmetric low-pass filter that preserves the volume: a sinc function in a Kaiser
 * window.
 */
function lowPass({ taps, rate, cutoff, beta, fixed }: FilterDesign): Float64Array {
  const middle = (taps - 1) / 2;
  const computed = Array.from({ length: taps / 2 }, (_, index) => {
    if (index in fixed) return 0;
    const x = index - middle;
    const window = bessel(beta * Math.sqrt(1 - (x / middle) ** 2));
    return (Math.sin((2 * Math.PI * cutoff * x) / rate) / x) * window;
  });
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const scale = (0.5 - sum(Object.values(fixed))) / sum(computed);
  const firstHalf = computed.map((value, index) => fixed[index] ?? value * scale);
  return Float64Array.from([...firstHalf, ...firstHalf.toReversed()]);
}

/** Filter for 48,000 samples per second. Removes frequencies that are too high for 16,000 samples per second. */
export const FIR_48K_TAPS = lowPass({
  taps: 180,
  rate: 48_000,
  cutoff: 7426.7,
  beta: 6.6,
  fixed: { 0: -2.50338383e-5, 1: -3.64515611e-5, 2: -1.14899938e-5, 85: -6.62307815e-2, 89: 0.297382971 },
});

/** The same filter for 44,100 samples per second. */
export const FIR_44K_TAPS = lowPass({
  taps: 198,
  rate: 44_100,
  cutoff: 7428.5,
  beta: 7.8,
  fixed: { 0: -5.04426707e-6, 1: 5.73874025e-6, 2: 1.61119556e-5, 94: -7.01121838e-2, 98: 0.321353265 },
});
