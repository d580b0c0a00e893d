import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardStripProperties, cardStripViewModel } from './viewModel.ts';
import '../shared/strip/index.ts';
import './styles.css';

export type * from '../shared/strip/stripTypes.ts';

/** The first records of a list, side by side. Forwards the events of its cards. These events don't bubble. */
export interface CardStripElement extends HTMLElement, CardStripProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card-strip': CardStripElement;
  }
}

Composite.register('kx-vkm-card-strip', { view, viewModel: cardStripViewModel, metadata });
