import { Composite } from 'kxs/kxcomposite';
import type { PersonaliseView } from './personaliseView.ts';
import view from './view.html?raw';
import { ArrangedCardsViewModel } from './viewModel.ts';
import '../home-card/cardList.css';
import '../slim-header/index.ts';
import './styles.css';

export interface ArrangedCardsProperties {
  arranging: PersonaliseView;
}

/**
 * The page on which the user hides and orders their cards. A template in the slot "card" draws those that are ready; a
 * notice stands for the others.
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
