/*
 * Registers the `kx-vkm-input-select-ordered` element, pairing its framed view with this folder's
 * own `InputChoiceListViewModel`, a different class from the one of that name for
 * `input-select-one`.
 */
import { Composite } from 'kxs/kxcomposite';
import { type ChoiceProperties, choiceMetadata, wrapInInputFrame } from '../shared/field/index.ts';
import view from './view.html?raw';
import { InputChoiceListViewModel } from './viewModel.ts';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-select-ordered': HTMLElement & ChoiceProperties;
  }
}

Composite.register('kx-vkm-input-select-ordered', {
  view: wrapInInputFrame(view),
  viewModel: InputChoiceListViewModel,
  metadata: choiceMetadata,
});
