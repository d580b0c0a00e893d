/*
 * Registers the date and time field as a custom element, with its view wrapped in the shared input
 * frame, and loads the picker components for it.
 */
import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputDateTimeProperties, InputDateTimeViewModel } from './viewModel.ts';
import 'kxs/kxdatetimepicker';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-date-time': HTMLElement & InputDateTimeProperties;
  }
}

Composite.register('kx-vkm-input-date-time', {
  view: wrapInInputFrame(view),
  viewModel: InputDateTimeViewModel,
  metadata,
});
