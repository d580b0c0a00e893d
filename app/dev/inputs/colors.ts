import { Color } from 'kxs/kxcolor';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxcolorspectrum';
import './textFields.css';

const spectrum = (properties: Partial<HTMLElementTagNameMap['kx-color-spectrum']>) => {
  const element = make('kx-color-spectrum');
  element.setProperties(properties);
  return element;
};

export const piece: Piece = {
  title: 'Colours',
  render(host) {
    host.dataset.kxBindingProvider = 'none';
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));
    const value = new Color('#3a7bd580');
    show(
      'Any colour: free, disabled, read only',
      spectrum({ labelHint: 'Marker', value }),
      spectrum({ labelHint: 'Marker', value, disabled: true }),
      spectrum({ labelHint: 'Marker', value, readonly: true }),
    );
    return undefined;
  },
};
