/** The numbers that a control offers. */
export interface Steps {
  readonly min?: number | null;
  readonly max?: number | null;
  readonly step?: number | null;
}

/** A tenth has no exact form in a computer: three of them make 0.30000000000000004. */
const withoutNoise = (value: number) => Number(value.toPrecision(15));

const sizeOf = ({ step }: Steps) => (step && Number.isFinite(step) ? Math.abs(step) : 1);

function keepWithin(value: number, { min, max }: Steps): number {
  return Math.max(min ?? Number.NEGATIVE_INFINITY, Math.min(max ?? Number.POSITIVE_INFINITY, value));
}

/** The value some steps further, as far as the limits allow. */
export function moveBySteps(value: number, count: number, steps: Steps): number {
  return keepWithin(withoutNoise(value + count * sizeOf(steps)), steps);
}

/** The nearest number that is a whole count of steps away from the lower limit; in the middle, the higher one. */
export function alignToSteps(value: number, steps: Steps): number {
  const size = sizeOf(steps);
  const start = steps.min ?? 0;
  return keepWithin(withoutNoise(start + Math.round(withoutNoise((value - start) / size)) * size), steps);
}
