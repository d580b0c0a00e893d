/*
 * Copies the tracks of a grid and the column of an item unchanged to the style.
 */
import { styleOf } from './interpolation.ts';

export const gridInterpolations = {
  gridTemplateColumns: styleOf('gridTemplateColumns'),
  gridTemplateRows: styleOf('gridTemplateRows'),
};

export const gridItemInterpolations = { gridColumn: styleOf('gridColumn') };
