import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type HeaderCardProperties, headerViewModel } from './viewModel.ts';
import '../bind-text/index.ts';
import '../card-strip/index.ts';
import './styles.css';

export type { HeaderAction, PrimaryActionSelectionDetail } from './headerActions.ts';

/** The head of a record's page, on the sky of its type. It changes nothing, and tells of taps by events that don't bubble. */
export interface HeaderCardElement extends HTMLElement, HeaderCardProperties {
  /** Leaves the row of tools, with the title in it. */
  collapse(): void;
  expand(): void;
  isCollapsed(): boolean;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-header-card': HeaderCardElement;
  }
}

Composite.register('kx-vkm-header-card', { view, viewModel: headerViewModel, metadata });
