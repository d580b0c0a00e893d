/*
 * Fills the host with avatars in different colors, contents, shapes and sizes, built as one HTML
 * string from small template functions.
 */
import 'kx-c/avatar';
import type { Piece } from '../piece.ts';

const backgrounds = ['neutral', 'orange', 'green', 'teal', 'blue', 'slate', 'pink', 'purple', 'lilac', 'gray'];
const sizes = ['2xs', 'xs', 'sm', 'md', 'lg', 'xl', '2xl'];
/**
 * The SVG contains double quotes, which would end the `src` attribute if they were not encoded.
 */
const photo = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><path fill="plum" d="M0 0h2v2H0z"/><path fill="navy" d="M0 2 1 .6 2 2z"/></svg>',
)}`;

/**
 * `join` is needed because an array in a template string would put commas between the avatars.
 */
const row = (title: string, avatars: readonly string[]) =>
  `<h3>${title}</h3><div class="workbench-row">${avatars.join('')}</div>`;
/**
 * The attributes go into the markup as they are, so callers have to quote the values.
 */
const avatar = (attributes: string) => `<kx-c-avatar ${attributes} aria-label="Ann Bell"></kx-c-avatar>`;

export const piece: Piece = {
  title: 'Avatars',
  render(host) {
    host.innerHTML = [
      row(
        'Initials',
        backgrounds.map((name) => avatar(`initials="AB" background="${name}"`)),
      ),
      row('Image, icon, neither', [avatar(`src="${photo}"`), avatar('icon-class="workbench-sample-icon"'), avatar('')]),
      row('Round', [avatar(`shape="circle" src="${photo}"`), avatar('shape="circle" initials="AB"')]),
      row(
        'Sizes',
        sizes.map((size) => avatar(`size="${size}" initials="AB" background="pink"`)),
      ),
      row(
        'Sizes of the default icon',
        sizes.map((size) => avatar(`size="${size}"`)),
      ),
    ].join('');
    return undefined;
  },
};
