import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardButtonStripProperties, cardButtonStripViewModel } from './viewModel.ts';
import '../card-button/index.ts';
import './styles.css';

/** The faces of some actions in a row. It only shows them. */
export interface CardButtonStripElement extends HTMLElement, CardButtonStripProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card-button-strip': CardButtonStripElement;
  }
}

Composite.register('kx-vkm-card-button-strip', { view, viewModel: cardButtonStripViewModel, metadata });
