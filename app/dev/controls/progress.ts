/*
 * Renders progress bars, progress rings and a text with highlighted matches as one string of
 * markup. Every value appears as one bar and as a ring in each of three sizes, so the five values
 * make 5 bars and 15 rings.
 */
import 'kxs/kxhighlighttext';
import 'kxs/kxprogress';
import type { Piece } from '../piece.ts';

const values = [0, 30, 67, 100, -1];
const circles = (size: string) =>
  values.map((value) => `<kx-progress-circle size="${size}" value="${value}" aria-label="Sync"></kx-progress-circle>`);
const bars = values.map((value) => `<kx-progress-bar value="${value}" aria-label="Sync"></kx-progress-bar><br>`);

export const piece: Piece = {
  title: 'Progress and matches',
  render(host) {
    host.innerHTML = `
      <h3>Lines</h3>${bars.join('')}
      <h3>Rings</h3>
      ${['sm', 'md', 'lg'].map((size) => `<div class="workbench-row">${circles(size).join('')}</div>`).join('')}
      <h3>Matches</h3>
      <kx-highlight-text text="Ballymore Creamery, Mallow" match-text="re"></kx-highlight-text>`;
    return undefined;
  },
};
