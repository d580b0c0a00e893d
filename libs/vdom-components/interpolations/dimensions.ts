/*
 * Converts sizes to CSS text, so the number 0 becomes "0".
 */
import { sizeOf } from './interpolation.ts';

export const dimensionInterpolations = {
  width: sizeOf('width'),
  height: sizeOf('height'),
  minWidth: sizeOf('minWidth'),
  maxWidth: sizeOf('maxWidth'),
};
