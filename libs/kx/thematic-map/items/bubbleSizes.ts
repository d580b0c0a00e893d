import { LayoutUtils } from '../../plx/util/layoutUtils.ts';

const SMALLEST = 8;
/** Maximum diameter, as a fraction of the available height. */
const LARGEST_SHARE = 0.15;
/**
 * Aspect ratio below which the width determines the diameter. Maps are wide, and don't fill the height of a narrow
 * space.
 */
const NARROWEST = 1.3;

const canBeShown = (value: number | null | undefined): value is number =>
  typeof value === 'number' && value > 0 && Number.isFinite(value);

/**
 * Returns the diameters of markers whose size represents a value: 0 for a value that can't be shown, undefined for
 * markers without a value. `compared` contains the values of other markers that use the same scale.
 */
export function calcBubbleSizes(
  values: readonly (number | null | undefined)[],
  { width, height }: { readonly width: number; readonly height: number },
  compared: readonly (number | null | undefined)[] = [],
): readonly (number | undefined)[] {
  const shown = [...values, ...compared].filter(canBeShown);
  if (shown.length === 0) return values.map(() => undefined);
  const [min, max] = shown.reduce(
    ([least, most], value) => [Math.min(least, value), Math.max(most, value)],
    [Number.POSITIVE_INFINITY, 0],
  );
  const side = width / height < NARROWEST ? (width * 2) / 3 : height;
  const largest = Math.max(SMALLEST, LARGEST_SHARE * side);
  return values.map((value) => {
    if (value === undefined || value === null) return undefined;
    return canBeShown(value) ? LayoutUtils.getBubbleSize(value, min, max, SMALLEST, largest) : 0;
  });
}
