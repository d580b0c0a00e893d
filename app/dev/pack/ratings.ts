/*
 * Shows rating gauges with whole and half stars, read only, disabled and in three sizes, each in a
 * wrapper of its own.
 */
import 'kx-c/rating-gauge';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * The index is the rating, so 3 gives "Warm".
 */
const words = ['Nothing yet', 'Cold', 'Cool', 'Warm', 'Hot', 'Signs today'];
/**
 * `properties` comes last, so a caller can replace the value 3.
 */
const rating = (label: string, properties: Partial<HTMLElementTagNameMap['kx-c-rating-gauge']> = {}) =>
  make('div', {}, make('kx-c-rating-gauge', { ariaLabel: label, value: 3, ...properties }));

export const piece: Piece = {
  title: 'Ratings',
  render(host) {
    const show = (title: string, ...ratings: readonly HTMLElement[]) => host.append(make('h3', {}, title), ...ratings);
    // No rating counts as 0, and a value without a word gives an empty tip.
    show('Whole stars', rating('Interest', { datatip: ({ value }) => words[value ?? 0] ?? '' }));
    show('Half stars', rating('Interest', { step: 0.5, value: 2.5 }));
    show('Read only', rating('Interest', { readonly: true, value: 3.7, tooltip: '3.7 of 12 visits' }));
    show('Disabled', rating('Interest', { disabled: true }));
    show('Sizes', ...(['sm', 'md', 'lg'] as const).map((size) => rating('Interest', { size })));
    return undefined;
  },
};
