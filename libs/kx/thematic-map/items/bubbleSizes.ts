import { LayoutUtils } from '../../plx/util/layoutUtils.ts';

const SMALLEST = 8;
/** Of the smaller side of the room. */
const LARGEST_SHARE = 0.15;
/** Maps are flat, and leave much of a narrow room free. */
const NARROWEST = 1.3;

/**
 * The diameters of markers whose areas show their values: 0 for a value that can't be shown so, undefined for markers without one.
 * `compared` are the values of markers elsewhere, which are to be drawn to the same scale.
 */
export function calcBubbleSizes(
  values: readonly (number | null | undefined)[],
  { width, height }: { readonly width: number; readonly height: number },
  compared: readonly (number | null | undefined)[] = [],
): readonly (number | undefined)[] {
  const shown = [...values, ...compared].filter((value) => typeof value === 'number' && value > 0).map(Number);
  if (shown.length === 0) return values.map(() => undefined);
  const [min, max] = shown.reduce(
    ([least, most], value) => [Math.min(least, value), Math.max(most, value)],
    [Number.POSITIVE_INFINITY, 0],
  );
  const side = width / height < NARROWEST ? (width * 2) / 3 : height;
  const largest = Math.max(SMALLEST, LARGEST_SHARE * side);
  return values.map((value) => {
    if (value === undefined || value === null) return undefined;
    return value > 0 ? LayoutUtils.getBubbleSize(value, min, max, SMALLEST, largest) : 0;
  });
}
