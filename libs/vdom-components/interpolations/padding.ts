import { coerceArray } from '../utils/coerceArray.ts';
import { type Size, sizeToCSS } from '../utils/size.ts';
import { sizeOf, styleOf } from './interpolation.ts';

/** As in CSS: all sides, or block and inline, or top, inline and bottom, or clockwise from the top. */
export type Padding =
  Size | readonly [Size] | readonly [Size, Size] | readonly [Size, Size, Size] | readonly [Size, Size, Size, Size];

function writePadding(padding: Padding): string {
  const [top, right = top, bottom = top, left = right] = coerceArray<Size>(padding);
  return [top, right, bottom, left].map(sizeToCSS).join(' ');
}

export const paddingInterpolations = {
  padding: styleOf('padding', writePadding),
  paddingBlockStart: sizeOf('paddingBlockStart'),
  paddingBlockEnd: sizeOf('paddingBlockEnd'),
  paddingInlineStart: sizeOf('paddingInlineStart'),
  paddingInlineEnd: sizeOf('paddingInlineEnd'),
};
