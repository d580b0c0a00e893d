import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputTextSelectViewModel, type TextSelectProperties } from './viewModel.ts';
import '../../../shell/pageParts.css';
import './styles.css';

export type { SearchDetail } from './viewModel.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-text-select': HTMLElement & TextSelectProperties;
  }
}

/**
 * Input for a place. Countries have a flag and are chosen from a list. Other places are looked up while the user types,
 * or entered freely.
 */
Composite.register('kx-vkm-input-text-select', {
  view: wrapInInputFrame(view),
  viewModel: InputTextSelectViewModel,
  metadata,
});
