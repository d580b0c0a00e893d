/*
 * Registers the custom element for a plain text field from its framed view, view model and
 * metadata. Importing the module is enough, since registration runs on load.
 */
import { Composite } from 'kxs/kxcomposite';
import { type FieldProperties, wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputTextViewModel } from './viewModel.ts';
import 'kxs/kxinputtext';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-text': HTMLElement & FieldProperties;
  }
}

/** Input for a single line of text. */
Composite.register('kx-vkm-input-text', { view: wrapInInputFrame(view), viewModel: InputTextViewModel, metadata });
