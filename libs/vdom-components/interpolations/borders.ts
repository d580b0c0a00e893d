/*
 * Copies border props unchanged to the style, where the block and inline sides follow the writing
 * direction.
 */
import { styleOf } from './interpolation.ts';

export const borderInterpolations = {
  border: styleOf('border'),
  borderBlockStart: styleOf('borderBlockStart'),
  borderBlockEnd: styleOf('borderBlockEnd'),
  borderInlineStart: styleOf('borderInlineStart'),
  borderInlineEnd: styleOf('borderInlineEnd'),
  borderRadius: styleOf('borderRadius'),
};
