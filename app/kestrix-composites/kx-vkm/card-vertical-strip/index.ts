import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type CardVerticalStripProperties, CardVerticalStripViewModel } from './viewModel.ts';
import '../shared/strip/index.ts';
import './styles.css';

export type * from '../shared/strip/stripTypes.ts';

/** The first items of a child collection, one below the other. Some layouts group them by month. */
export interface CardVerticalStripElement extends HTMLElement, CardVerticalStripProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-card-vertical-strip': CardVerticalStripElement;
  }
}

Composite.register('kx-vkm-card-vertical-strip', { view, viewModel: CardVerticalStripViewModel, metadata });
