export { ColorConverter, type ColorConverterOptions } from '../locale/color/colorConverter.ts';
