import { alignToSteps, type Steps } from '../number/steps.ts';

export interface Scale extends Steps {
  readonly min: number;
  readonly max: number;
}

/** Returns the position of a value between the minimum and the maximum, from 0 to 1. */
export function fractionOf(value: number, { min, max }: Scale): number {
  return min === max ? 0 : Math.min(1, Math.max(0, (value - min) / (max - min)));
}

/** Returns the value that a key changes the slider to. Undefined for other keys. */
export function valueForKey(key: string, value: number, scale: Scale, isMirrored: boolean): number | undefined {
  const { min, max, step } = scale;
  const size = step || 1;
  const pageSize = Math.max(size, (max - min) / 10);
  const moves: Readonly<Record<string, number>> = {
    ArrowUp: size,
    ArrowDown: -size,
    ArrowRight: isMirrored ? -size : size,
    ArrowLeft: isMirrored ? size : -size,
    PageUp: pageSize,
    PageDown: -pageSize,
  };
  if (key === 'Home') return min;
  if (key === 'End') return max;
  const move = moves[key];
  if (move === undefined) return undefined;
  // A value at a limit stays as it is, because the maximum may be between two steps.
  return (move > 0 ? value >= max : value <= min) ? value : alignToSteps(value + move, scale);
}

/**
 * Returns the index of the thumb that a press on the bar moves: the closest one. At equal distance, it's the last moved
 * thumb, or the upper one if both are at the minimum.
 */
export function closestThumb(
  values: readonly number[],
  pressedValue: number,
  lastMovedThumb: number,
  { min }: Scale,
): number {
  let closest = 0;
  values.forEach((value, index) => {
    const gain = Math.abs((values[closest] ?? min) - pressedValue) - Math.abs(value - pressedValue);
    if (gain > 0 || (gain === 0 && (index === lastMovedThumb || value === min))) closest = index;
  });
  return closest;
}
