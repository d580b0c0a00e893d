/*
 * Shows the sample home cards of a chosen group and prints the actions that they raise. Samples
 * are loaded first, so the host stays empty until they arrive. Each choice draws new cards with
 * their own listeners.
 */
import type { HomeCardProperties } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { choice } from '../choice.ts';
import { homeSamples } from '../homeSamples.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { replaceContent } from '../replaceContent.ts';
import '../../kestrix-composites/kx-vkm/home-card/index.ts';
import './cards.css';

export const piece: Piece = {
  title: 'Home cards',
  async render(host) {
    // A tab index of -1 lets a script focus the container, which the dismissal below relies on,
    // and keeps it out of the tab order.
    const page = make('div', { className: 'workbench-home-cards', tabIndex: -1 });
    const output = make('output');
    const draw = (properties: HomeCardProperties) => {
      const card = make('kx-vkm-home-card', properties);
      for (const type of ['cardAction', 'cardButtonAction']) {
        card.addEventListener(type, (event) => {
          if (!(event instanceof CustomEvent)) return;
          const id = event.detail.action?.id;
          output.textContent = `${type}: ${id ?? event.detail.type}`;
          // The pressed button disappears. On the home page, the next suggestion gets the focus.
          if (id === 'dismissSuggestion') page.focus();
        });
      }
      return card;
    };
    const samples = await homeSamples();
    // The default covers an empty list of samples, where names[0] is undefined; the page is then
    // left without cards.
    const show = (name = '') => replaceContent(page, ...(samples[name] ?? []).map(draw));
    const names = Object.keys(samples);
    host.append(choice(names, show), page, output);
    show(names[0]);
  },
};
