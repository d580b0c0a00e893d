import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type SelectorCardProperties, SelectorCardViewModel } from './viewModel.ts';
import '../bind-text/index.ts';
import './styles.css';

export type { SelectorCardDetail, SelectorCardProperties } from './viewModel.ts';

/** A record in one row, for pickers and search results. The host decides whether it's selected. */
export interface SelectorCardElement extends HTMLElement, SelectorCardProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-selector-card': SelectorCardElement;
  }
}

Composite.register('kx-vkm-selector-card', { view, viewModel: SelectorCardViewModel, metadata });
