import { Stroke } from '../scene/stroke.ts';
import { ColorUtils } from '../style/colorUtils.ts';

/** Returns a slightly lighter color than the item's. */
const getHoverBorderColor = (color: string): string => ColorUtils.adjustHSL(color, 0, 0, 0.15);

/** Appearance of items that can be selected. */
export const SelectionEffectUtils = {
  getHoverBorderColor,
  createSelectingStroke: (color: string): Stroke =>
    new Stroke(getHoverBorderColor(color), 1, 2, false, undefined, { miterLimit: 1 }),
  getSelectingCursor: () => 'pointer',
} as const;
