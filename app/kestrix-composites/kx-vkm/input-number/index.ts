import { Composite } from 'kxs/kxcomposite';
import { inFrame } from '../shared/field/index.ts';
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

/** A number as people type it. It travels as text; the owner of the record makes a number of it. */
Composite.register('kx-vkm-input-number', { view: inFrame(view), viewModel: InputNumberViewModel, metadata });
