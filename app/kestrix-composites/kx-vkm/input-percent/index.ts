import { Composite } from 'kxs/kxcomposite';
import { type FieldProperties, wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputPercentViewModel } from './viewModel.ts';
import 'kxs/kxslider';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-percent': HTMLElement & FieldProperties;
  }
}

/** Slider for a percentage. A value that the record stores as a fraction stays a fraction. */
Composite.register('kx-vkm-input-percent', {
  view: wrapInInputFrame(view),
  viewModel: InputPercentViewModel,
  metadata,
});
