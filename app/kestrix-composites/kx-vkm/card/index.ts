import { Composite } from 'kxs/kxcomposite';
import type { CardProperties } from './cardTypes.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { cardViewModel } from './viewModel.ts';
import '../../../shell/backgrounds.css';
import '../bind-text/index.ts';
import './styles.css';
import './variants.css';
import './selection.css';

export type * from './cardTypes.ts';

/**
 * Shows one record. Emits events for taps, which don't bubble. Updates when the item's values change, but reads the
 * item and its style only when it's added to the page: another item needs a new card.
 */
export interface CardElement extends HTMLElement, CardProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card': CardElement;
  }
}

Composite.register('kx-vkm-card', { view, viewModel: cardViewModel, metadata });
