import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardButtonVerticalStripProperties, cardButtonVerticalStripViewModel } from './viewModel.ts';
import '../card-button/index.ts';
import './styles.css';

/**
 * Vertical list of actions. A tap emits "tapAction" with the action. If the action offers choices, the event is emitted
 * after the user has chosen, and includes the choice.
 */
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
