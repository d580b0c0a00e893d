import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type SelectorCardProperties, SelectorCardViewModel } from './viewModel.ts';
import '../bind-text/index.ts';
import './styles.css';

export type { SelectorCardDetail, SelectorCardProperties } from './viewModel.ts';

/** A record in one row, where it is picked or found. Whether it is selected, its host says. */
export interface SelectorCardElement extends HTMLElement, SelectorCardProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-selector-card': SelectorCardElement;
  }
}

Composite.register('kx-vkm-selector-card', { view, viewModel: SelectorCardViewModel, metadata });
