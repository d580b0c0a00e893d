export { getColorValuesFromPalette } from '../kernel/palette.ts';
