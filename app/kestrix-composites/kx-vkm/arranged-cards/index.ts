import { Composite } from 'kxs/kxcomposite';
import type { PersonaliseView } from './personaliseView.ts';
import view from './view.html?raw';
import { ArrangedCardsViewModel } from './viewModel.ts';
import '../home-card/cardList.css';
import '../form-footer/index.ts';
import '../slim-header/index.ts';
import './styles.css';

export interface ArrangedCardsProperties {
  arranging: PersonaliseView;
}

/**
 * Page on which users hide and reorder their cards. The template in the slot "card" renders cards that are ready. A
 * notice replaces cards that aren't.
 */
export interface ArrangedCardsElement extends HTMLElement, ArrangedCardsProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-arranged-cards': ArrangedCardsElement;
  }
}

Composite.register('kx-vkm-arranged-cards', {
  view,
  viewModel: ArrangedCardsViewModel,
  metadata: { properties: { arranging: { type: 'object' } }, slots: { card: {} } },
});
