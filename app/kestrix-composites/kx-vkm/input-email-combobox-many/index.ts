/*
 * Registers the element that edits a list of email addresses. It puts the view inside the shared
 * input frame and takes its metadata from the shared field code.
 */
import { Composite } from 'kxs/kxcomposite';
import { choiceMetadata, wrapInInputFrame } from '../shared/field/index.ts';
import view from './view.html?raw';
import { type InputEmailComboboxManyProperties, InputEmailComboboxManyViewModel } from './viewModel.ts';
import 'kxs/kxselectcombobox';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-email-combobox-many': HTMLElement & InputEmailComboboxManyProperties;
  }
}

Composite.register('kx-vkm-input-email-combobox-many', {
  view: wrapInInputFrame(view),
  viewModel: InputEmailComboboxManyViewModel,
  metadata: choiceMetadata,
});
