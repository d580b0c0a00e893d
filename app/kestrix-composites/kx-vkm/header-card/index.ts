import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type HeaderCardProperties, headerViewModel } from './viewModel.ts';
import '../bind-text/index.ts';
import '../card-strip/index.ts';
import './styles.css';

export type { HeaderAction, PrimaryActionSelectionDetail } from './headerActions.ts';

/**
 * Header of a record's page, with the sky background of the record's type. Changes no data, and reports taps by events
 * that don't bubble.
 */
export interface HeaderCardElement extends HTMLElement, HeaderCardProperties {
  /** Shows only the toolbar, which then contains the title. */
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
