/*
 * Registers the strip of choices as a custom element, with its view wrapped in the shared input
 * frame. The bare import of card-button is needed for its side effects, although no name from it
 * is used.
 */
import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputCardButtonStripProperties, InputCardButtonStripViewModel } from './viewModel.ts';
import '../card-button/index.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-card-button-strip': HTMLElement & InputCardButtonStripProperties;
  }
}

Composite.register('kx-vkm-input-card-button-strip', {
  view: wrapInInputFrame(view),
  viewModel: InputCardButtonStripViewModel,
  metadata,
});
