import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputAddressProperties, InputAddressViewModel } from './viewModel.ts';
import '../input-select-one/index.ts';
import '../input-text/index.ts';
import './styles.css';

export type { AddressItemValueChangeDetail } from './viewModel.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-address': HTMLElement & InputAddressProperties;
  }
}

/**
 * Address form with the fields that its country uses. The host must load `kx-vkm-input-form`, which this element
 * contains.
 */
Composite.register('kx-vkm-input-address', { view, viewModel: InputAddressViewModel, metadata });
