/** Values that can be chosen: all multiples of the step from 0 to the maximum, and the maximum itself. */
export interface Scale {
  readonly max: number;
  readonly step: number;
}

/** Removes rounding errors. Steps of 0.1, for example, would add up to 0.30000000000000004. */
const round = (value: number) => Number(value.toPrecision(12));

function toValue(steps: number, { max, step }: Scale): number {
  return Math.min(Math.max(0, round(steps * step)), max);
}

/** Returns the value at a share of the width, rounded up to the next step. */
export function valueAt(share: number, scale: Scale): number {
  return toValue(Math.ceil(round((share * scale.max) / scale.step)), scale);
}

/** Returns the next value in a direction. A value between two steps moves to the nearest step in that direction. */
export function valueBeside(value: number, direction: 1 | -1, scale: Scale): number {
  const steps = round(value / scale.step);
  return toValue(direction > 0 ? Math.floor(steps) + 1 : Math.ceil(steps) - 1, scale);
}
