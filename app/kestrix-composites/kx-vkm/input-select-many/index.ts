/*
 * Registers the `kx-vkm-input-select-many` element by joining its framed view, its view model and
 * the shared choice metadata, so importing this module for its side effect is enough.
 */
import { Composite } from 'kxs/kxcomposite';
import { type ChoiceProperties, choiceMetadata, wrapInInputFrame } from '../shared/field/index.ts';
import view from './view.html?raw';
import { InputSelectManyViewModel } from './viewModel.ts';
import 'kx-c/select-multiple';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-select-many': HTMLElement & ChoiceProperties;
  }
}

Composite.register('kx-vkm-input-select-many', {
  view: wrapInInputFrame(view),
  viewModel: InputSelectManyViewModel,
  metadata: choiceMetadata,
});
