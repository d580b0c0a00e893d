/*
 * Fills a text pattern with a value and passes typed markup through cleanMarkup, and does both
 * again on each input. A single listener on the host serves the three fields, because input events
 * bubble.
 */
import { cleanMarkup } from 'kxs/kxcleanmarkup';
import { Translations } from 'kxs/kxtranslation';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Texts and markup',
  render(host) {
    const pattern = labelledInput('Pattern', 'Hello {0}, that is $$5');
    const value = labelledInput('Value', 'World');
    const markup = labelledInput('Markup', '<b>Bold</b> <a href="javascript:alert(1)">no link</a>');
    const text = make('output', { className: 'workbench-tile' });
    const cleaned = make('div', { className: 'workbench-tile' });
    const show = () => {
      // The array's index matches the placeholder, so {0} becomes "World" at first.
      text.value = Translations.applyParameters(pattern.input.value, [value.input.value]);
      cleaned.replaceChildren(...cleanMarkup(markup.input.value));
    };
    host.addEventListener('input', show);
    show();
    host.append(
      make('h3', {}, 'A pattern with its value'),
      make('div', { className: 'workbench-form' }, pattern.field, value.field),
      text,
      make('h3', {}, 'Sanitized markup'),
      make('div', { className: 'workbench-form' }, markup.field),
      cleaned,
    );
    // Needs the same function that was added, otherwise the host would keep updating these
    // detached outputs.
    return () => host.removeEventListener('input', show);
  },
};
