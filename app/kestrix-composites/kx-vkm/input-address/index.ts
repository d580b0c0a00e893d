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

/** An address, whose fields are those that its country's letters have. The page has to load the form inside. */
Composite.register('kx-vkm-input-address', { view, viewModel: InputAddressViewModel, metadata });
