/*
 * Shows collapsible sections alone and inside an accordion. Each call of show adds a heading and a
 * container to the host, in the order of the calls.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxaccordion';

/**
 * The attributes go into the tag as they are, so one argument can carry several, such as
 * expand-area="disclosureIcon" expanded. The default leaves a closed, enabled section.
 */
const section = (title: string, text: string, attributes = '') => `<kx-collapsible ${attributes}>
  <span slot="header">${title}</span><p>${text}</p></kx-collapsible>`;

const mail = 'Aoife wants the night shift to keep running during the swap. Can we bring the second unit first?';

export const piece: Piece = {
  title: 'Collapsing sections',
  render(host) {
    const show = (title: string, markup: string) => {
      const container = make('div', {});
      container.innerHTML = markup;
      host.append(make('h3', {}, title), container);
    };
    show(
      'Closed, open, disabled',
      section('Freezer retrofit', mail) +
        section('Re: Freezer retrofit, Mallow plant, and what it means for the night shift', mail, 'expanded') +
        section('Freezer retrofit', mail, 'disabled'),
    );
    // Both emails are in one accordion, and only the first starts expanded.
    show(
      'An email thread with one open email',
      `<kx-accordion>${section('Quote', mail, 'expand-area="disclosureIcon" expanded')}
      ${section('Re: Quote', mail, 'expand-area="disclosureIcon"')}</kx-accordion>`,
    );
  },
};
