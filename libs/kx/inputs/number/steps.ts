/** Limits and step size of a number. */
export interface Steps {
  readonly min?: number | null;
  readonly max?: number | null;
  readonly step?: number | null;
}

/** Removes rounding errors. For example, 0.1 * 3 is 0.30000000000000004. */
const removeRoundingError = (value: number) => Number(value.toPrecision(15));

const getStepSize = ({ step }: Steps) => (step && Number.isFinite(step) ? Math.abs(step) : 1);

function clamp(value: number, { min, max }: Steps): number {
  return Math.max(min ?? Number.NEGATIVE_INFINITY, Math.min(max ?? Number.POSITIVE_INFINITY, value));
}

/** Changes a value by a number of steps, within the limits. */
export function moveBySteps(value: number, count: number, steps: Steps): number {
  return clamp(removeRoundingError(value + count * getStepSize(steps)), steps);
}

/** Returns the nearest step, counted from the minimum. Halfway between two steps, it returns the higher one. */
export function alignToSteps(value: number, steps: Steps): number {
  const size = getStepSize(steps);
  const start = steps.min ?? 0;
  return clamp(removeRoundingError(start + Math.round(removeRoundingError((value - start) / size)) * size), steps);
}
