/*
 * Shows messages inside the page as cards, as bars and on their own, with a button that brings
 * back the ones that were closed. The function showSamples decides on titles and markup and passes
 * them to a callback from render, which creates the elements.
 */
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxmessages';
import './messages.css';

const severities = ['fatal', 'error', 'warning', 'info', 'confirmation'];

/**
 * Holds markup instead of elements, so the same messages can be used in several samples and parsed
 * again.
 */
const messages = severities.map(
  (severity) => `<kx-message message.severity="${severity}" message.summary="The visit was planned"
  message.detail="Kerrigan Cold Storage, Little Island" message.close-affordance="none"></kx-message>`,
);

export const piece: Piece = {
  title: 'Messages in the page',
  render(host) {
    const samples = make('div');
    const show = (title: string, markup: string) => {
      const container = make('div');
      // Inserts the markup without escaping it, so values placed in it must already be valid
      // markup.
      container.innerHTML = markup;
      samples.append(make('h3', {}, title), container);
    };
    const showAll = () => {
      // Without this, each press would add another set below the existing one.
      samples.replaceChildren();
      showSamples(show);
    };
    host.append(button('Show all again', showAll), samples);
    showAll();
  },
};

function showSamples(show: (title: string, markup: string) => void): void {
  show('As cards', `<kx-messages display="notification">${messages.join('')}</kx-messages>`);
  // Takes the entries at index 1 and 2, which are the error and the warning.
  show('As bars', `<kx-messages>${messages.slice(1, 3).join('')}</kx-messages>`);
  show(
    'With its own category, icon, time and content',
    `<kx-message message.category="Price list" message.icon="/images/crow.svg" message.severity="info"
        message.timestamp="${new Date().toISOString()}">
        <span slot="detail">It ends on <b>31 December</b>. <button type="button" class="vkm-button vkm-button-small">Review</button></span>
      </kx-message>`,
  );
  show(
    'Without a category',
    '<kx-message message.summary="Saved" message.severity="confirmation" display-options.category="none"></kx-message>',
  );
}
