import { Composite } from 'kxs/kxcomposite';
import type { NavigationItem } from '../../../userAccess/navigatorItems.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { navigationStripViewModel } from './viewModel.ts';
import 'kxs/kxprogress-bar';
import './styles.css';

export type { ItemSelection } from './viewModel.ts';

/** Entries of the menu. Emits "itemSelection" with the chosen entry, but opens web links itself. */
export interface NavigationStripElement extends HTMLElement {
  items: readonly NavigationItem[] | undefined;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-navigation-strip': NavigationStripElement;
  }
}

Composite.register('kx-vkm-navigation-strip', { view, viewModel: navigationStripViewModel, metadata });
