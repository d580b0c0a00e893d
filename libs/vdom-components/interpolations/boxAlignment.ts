/*
 * Turns alignments into classes from the style sheet, but gaps into an inline style, since sizes
 * have no fixed list.
 */
import { coerceArray } from '../utils/coerceArray.ts';
import { type Size, sizeToCSS } from '../utils/size.ts';
import { classOf, classTable, styleOf } from './interpolation.ts';
import './boxAlignment.css';

export const aligns = ['baseline', 'center', 'end', 'start', 'inherit', 'initial', 'stretch'] as const;
export const justifies = ['center', 'end', 'start', 'inherit', 'initial', 'around', 'between', 'evenly'] as const;

/** Gap between rows, and between columns if that differs. */
export type Gap = Size | readonly [Size] | readonly [Size, Size];

function writeGap(gap: Gap): string {
  // A single size counts for both: "2x" gives two equal gaps, while ["1x", 0] gives one spacing
  // unit between rows and 0 between columns.
  const [row, column = row] = coerceArray<Size>(gap);
  return `${sizeToCSS(row)} ${sizeToCSS(column)}`;
}

export const boxAlignmentInterpolations = {
  align: classOf('align', classTable('kx-align', aligns)),
  justify: classOf('justify', classTable('kx-justify', justifies)),
  gap: styleOf('gap', writeGap),
};
