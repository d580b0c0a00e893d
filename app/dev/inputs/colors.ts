/*
 * Shows the color spectrum and the color palette in several states. The two helper functions
 * create an element and set its properties from objects, because values such as Color instances
 * and swatch lists are not plain text. The palettes share one list of swatches, which is built
 * once when the module loads.
 */
import { Color } from 'kxs/kxcolor';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxcolorpalette';
import 'kxs/kxcolorspectrum';
import './textFields.css';

const spectrum = (properties: Partial<HTMLElementTagNameMap['kx-color-spectrum']>) => {
  const element = make('kx-color-spectrum');
  element.setProperties(properties);
  return element;
};

/**
 * The last two entries are edge cases: a color with an empty label, and full transparency.
 */
const colours: readonly (readonly [label: string, color: string])[] = [
  ['Ruby', '#9b1b30'],
  ['Amber', '#f2a900'],
  ['Moss green', '#4a6b3a'],
  ['Sky', '#7fb2e5'],
  ['Night', '#191a25'],
  ['', '#d05d7e'],
  ['None', 'transparent'],
];

const swatches = colours.map(([label, color]) => ({ label, color: new Color(color) }));

/**
 * The caller's properties are spread last, so they win over the defaults: palette({ palette: [] })
 * replaces the swatches but keeps the label and the chosen value, which is the Amber swatch.
 */
const palette = (properties: Partial<HTMLElementTagNameMap['kx-color-palette']>) => {
  const element = make('kx-color-palette');
  element.setProperties({ labelHint: 'Label', palette: swatches, value: new Color('#f2a900'), ...properties });
  return element;
};

export const piece: Piece = {
  title: 'Colors',
  render(host) {
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));
    // The last two hex digits are the opacity: 80 is 128 of 255, so about half transparent.
    const value = new Color('#3a7bd580');
    show(
      'Any color: editable, disabled, read only',
      spectrum({ labelHint: 'Marker', value }),
      spectrum({ labelHint: 'Marker', value, disabled: true }),
      spectrum({ labelHint: 'Marker', value, readonly: true }),
    );
    show(
      'A few colors: large, small, tiny, as a list, disabled, empty',
      palette({}),
      palette({ swatchSize: 'sm' }),
      palette({ swatchSize: 'xs' }),
      palette({ swatchSize: 'sm', layout: 'list' }),
      palette({ disabled: true }),
      palette({ palette: [] }),
    );
    return undefined;
  },
};
