import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputSelectorProperties, InputSelectorViewModel } from './viewModel.ts';
import 'kxs/kxinputtext';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-selector': HTMLElement & InputSelectorProperties;
  }
}

/** Field that refers to another record. The host opens the picker and stores the chosen record. */
Composite.register('kx-vkm-input-selector', {
  view: wrapInInputFrame(view),
  viewModel: InputSelectorViewModel,
  metadata,
});
