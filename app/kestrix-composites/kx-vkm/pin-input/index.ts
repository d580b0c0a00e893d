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

/**
 * Input for a PIN, with one box for each digit. Emits the PIN as the detail of "pinCollection". The host decides
 * whether it's correct.
 */
Composite.register('kx-vkm-pin-input', { view, viewModel: PinViewModel, metadata });
