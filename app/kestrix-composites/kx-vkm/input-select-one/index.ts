/*
 * Registers the `kx-vkm-input-select-one` element, whose view model prepares the options for the
 * imported single-select control; importing this module is what defines the tag.
 */
import { Composite } from 'kxs/kxcomposite';
import { type ChoiceProperties, choiceMetadata, wrapInInputFrame } from '../shared/field/index.ts';
import view from './view.html?raw';
import { InputChoiceListViewModel } from './viewModel.ts';
import 'kxs/kxselectsingle';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-select-one': HTMLElement & ChoiceProperties;
  }
}

Composite.register('kx-vkm-input-select-one', {
  view: wrapInInputFrame(view),
  viewModel: InputChoiceListViewModel,
  metadata: choiceMetadata,
});
