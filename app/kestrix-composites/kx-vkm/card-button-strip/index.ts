import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardButtonStripProperties, cardButtonStripViewModel } from './viewModel.ts';
import '../card-button/index.ts';
import './styles.css';

/** Row of buttons for some actions. It only displays them and ignores taps. */
export interface CardButtonStripElement extends HTMLElement, CardButtonStripProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card-button-strip': CardButtonStripElement;
  }
}

Composite.register('kx-vkm-card-button-strip', { view, viewModel: cardButtonStripViewModel, metadata });
