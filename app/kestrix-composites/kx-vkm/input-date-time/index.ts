import { Composite } from 'kxs/kxcomposite';
import { inFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputDateTimeProperties, InputDateTimeViewModel } from './viewModel.ts';
import 'kxs/kxdatetimepicker';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-date-time': HTMLElement & InputDateTimeProperties;
  }
}

Composite.register('kx-vkm-input-date-time', { view: inFrame(view), viewModel: InputDateTimeViewModel, metadata });
