/*
 * Shows progress bars and rings for the same five values, and one bar on the edge of a card, as
 * one HTML string.
 */
import 'kx-c/progress-bar';
import 'kx-c/progress-circle';
import type { Piece } from '../piece.ts';

/**
 * The values 0 to 3 cover each state of a bar with `max="3"`, and -1 lies below that range.
 */
const values = [0, 1, 2, 3, -1];
const bars = values.map((value) => `<kx-c-progress-bar value="${value}" max="3"></kx-c-progress-bar><br>`);
const circles = (size: string) =>
  values.map((value) => `<kx-c-progress-circle size="${size}" value="${value}" max="3"></kx-c-progress-circle>`);

export const piece: Piece = {
  title: 'Progress',
  render(host) {
    host.innerHTML = `
      <h3>Bars with three steps</h3>${bars.join('')}
      <h3>On the edge of a card</h3>
      <div class="workbench-tile workbench-edge">
        <kx-c-progress-bar edge="top" value="40"></kx-c-progress-bar><p>Uploading photos</p>
      </div>
      <h3>Rings</h3>
      ${['sm', 'md', 'lg'].map((size) => `<div class="workbench-row">${circles(size).join('')}</div>`).join('')}`;
    return undefined;
  },
};
