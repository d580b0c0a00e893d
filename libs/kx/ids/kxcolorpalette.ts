import './kxeditablevalue.ts';

export { ColorPalette, type ColorPaletteOptions } from '../selects/colorpalette/colorPalette.ts';
export type { Swatch } from '../selects/colorpalette/swatch.ts';
