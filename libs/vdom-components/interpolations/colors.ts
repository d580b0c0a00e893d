/*
 * Copies both colors unchanged, so null reaches the style and clears it.
 */
import { styleOf } from './interpolation.ts';

export const colorInterpolations = { color: styleOf('color'), backgroundColor: styleOf('backgroundColor') };
