export { Color, type HslColor } from '../locale/color/color.ts';
