import { Composite } from 'kxs/kxcomposite';
import { type FieldProperties, wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputTextAreaViewModel } from './viewModel.ts';
import 'kxs/kxinputtext';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-text-area': HTMLElement & FieldProperties;
  }
}

/** Input for several lines of text. The record can store them as plain text or as an encoded attachment. */
Composite.register('kx-vkm-input-text-area', {
  view: wrapInInputFrame(view),
  viewModel: InputTextAreaViewModel,
  metadata,
});
