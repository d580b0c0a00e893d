import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { askCorvaneViewModel } from './viewModel.ts';
import 'kxs/kxbutton';
import 'kxs/kxinputtext';
import '../error-info/index.ts';
import '../navigation-strip/index.ts';
import '../selector-card/index.ts';
import '../../../shell/pageParts.css';
import './styles.css';
import './search.css';

/** Dock below the screens, with the menu and the global search. */
export interface AskCorvaneElement extends HTMLElement {
  show(): void;
  /** Call this for screens that need the whole window. */
  hide(): void;
  /** Call this when the core has started for a user. The search doesn't work before that. Never rejects. */
  populateNavigationItems(): Promise<void>;
  hideSearchAndNavigation(): void;
  /** Opens or closes the menu. */
  toggleDrawer(): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-ask-corvane': AskCorvaneElement;
  }
}

Composite.register('kx-vkm-ask-corvane', { view, viewModel: askCorvaneViewModel, metadata });
