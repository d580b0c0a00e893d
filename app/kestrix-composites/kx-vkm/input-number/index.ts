import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputNumberProperties, InputNumberViewModel } from './viewModel.ts';
import 'kxs/kxinputnumber';
import 'kxs/kxinputtext';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-number': HTMLElement & InputNumberProperties;
  }
}

/** Input for numbers in the formats that people type. Typed values are reported as text, which the host converts. */
Composite.register('kx-vkm-input-number', { view: wrapInInputFrame(view), viewModel: InputNumberViewModel, metadata });
