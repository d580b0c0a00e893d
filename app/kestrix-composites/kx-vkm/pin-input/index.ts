import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type PinProperties, PinViewModel } from './viewModel.ts';
import 'kxs/kxbutton';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-pin-input': HTMLElement & PinProperties;
  }
}

/** Takes a PIN, a digit a box, and hands it over as the detail of "pinCollection". Whether it is right, its host says. */
Composite.register('kx-vkm-pin-input', { view, viewModel: PinViewModel, metadata });
