import { Composite } from 'kxs/kxcomposite';
import { inFrame } from '../shared/field/index.ts';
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

/** Another record that this one refers to. Its owner opens the picker and writes what was picked. */
Composite.register('kx-vkm-input-selector', { view: inFrame(view), viewModel: InputSelectorViewModel, metadata });
