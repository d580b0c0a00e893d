import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardButtonVerticalStripProperties, cardButtonVerticalStripViewModel } from './viewModel.ts';
import '../card-button/index.ts';
import './styles.css';

/** Actions below each other. A tap raises "tapAction" with the action, and with the choice where it asks back. */
export interface CardButtonVerticalStripElement extends HTMLElement, CardButtonVerticalStripProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card-button-vertical-strip': CardButtonVerticalStripElement;
  }
}

Composite.register('kx-vkm-card-button-vertical-strip', {
  view,
  viewModel: cardButtonVerticalStripViewModel,
  metadata,
});
