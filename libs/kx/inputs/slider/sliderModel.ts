import { alignToSteps, type Steps } from '../number/steps.ts';

export interface Scale extends Steps {
  readonly min: number;
  readonly max: number;
}

/** How far a value is from the minimum to the maximum, from 0 to 1. */
export function fractionOf(value: number, { min, max }: Scale): number {
  return min === max ? 0 : Math.min(1, Math.max(0, (value - min) / (max - min)));
}

/** The value that a key leads to; undefined for keys that mean nothing to a slider. */
export function valueForKey(key: string, value: number, scale: Scale, isMirrored: boolean): number | undefined {
  const { min, max, step } = scale;
  const size = step || 1;
  const page = Math.max(size, (max - min) / 10);
  const moves: Readonly<Record<string, number>> = {
    ArrowUp: size,
    ArrowDown: -size,
    ArrowRight: isMirrored ? -size : size,
    ArrowLeft: isMirrored ? size : -size,
    PageUp: page,
    PageDown: -page,
  };
  if (key === 'Home') return min;
  if (key === 'End') return max;
  const move = moves[key];
  if (move === undefined) return undefined;
  // The maximum may lie between two steps.
  return (move > 0 ? value >= max : value <= min) ? value : alignToSteps(value + move, scale);
}

/** The thumb that a press on the bar moves. At equal distance it is the one moved last, or one that could go no lower. */
export function closestThumb(values: readonly number[], pressed: number, last: number, { min }: Scale): number {
  let closest = 0;
  values.forEach((value, index) => {
    const gain = Math.abs((values[closest] ?? min) - pressed) - Math.abs(value - pressed);
    if (gain > 0 || (gain === 0 && (index === last || value === min))) closest = index;
  });
  return closest;
}
