import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardButtonProperties, cardActionViewModel } from './viewModel.ts';
import './styles.css';

/**
 * Shows a button, but doesn't act as one. The element around it, such as a `<button class="vkm-button-holder">`,
 * provides taps, role and keyboard support.
 */
export interface CardButtonElement extends HTMLElement, CardButtonProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card-button': CardButtonElement;
  }
}

Composite.register('kx-vkm-card-button', { view, viewModel: cardActionViewModel, metadata });
