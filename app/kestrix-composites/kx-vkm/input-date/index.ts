/*
 * Registers the date field as a custom element, with its view wrapped in the shared input frame,
 * and loads the date picker for it.
 */
import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputDateProperties, InputDateViewModel } from './viewModel.ts';
import 'kxs/kxdatetimepicker';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-date': HTMLElement & InputDateProperties;
  }
}

Composite.register('kx-vkm-input-date', { view: wrapInInputFrame(view), viewModel: InputDateViewModel, metadata });
