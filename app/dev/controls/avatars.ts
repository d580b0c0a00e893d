/*
 * Renders avatars in rows, one row for each aspect that varies: background, content, shape and
 * size. Small functions build markup strings, which are joined and written to the host in one
 * assignment, replacing what it held.
 */
import 'kxs/kxavatar';
import type { Piece } from '../piece.ts';

/**
 * Encoding turns the double quotes of the SVG into %22, so the URL can stand inside a
 * double-quoted src attribute. It also escapes characters such as # that would end the data part
 * of a URL.
 */
const photo = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><path fill="plum" d="M0 0h2v2H0z"/><path fill="navy" d="M0 2 1 .6 2 2z"/></svg>',
)}`;
const backgrounds = 'neutral orange green teal blue slate mauve pink purple lilac gray red forest'.split(' ');
const sizes = ['2xs', 'xs', 'sm', 'md', 'lg', 'xl', '2xl'];

const row = (title: string, avatars: readonly string[]) =>
  `<h3>${title}</h3><div class="workbench-row">${avatars.join('')}</div>`;
const avatar = (attributes: string) => `<kx-avatar ${attributes}></kx-avatar>`;

export const piece: Piece = {
  title: 'Avatars of the framework',
  render(host) {
    host.innerHTML = [
      row(
        'Initials',
        backgrounds.map((name) => avatar(`initials="NB" background="${name}"`)),
      ),
      row('Picture, icon, neither', [
        avatar(`src="${photo}"`),
        avatar('icon-class="workbench-sample-icon"'),
        avatar(''),
      ]),
      row('Round', [avatar(`shape="circle" src="${photo}"`), avatar('shape="circle" initials="NB"')]),
      row(
        'Sizes',
        sizes.map((size) => avatar(`size="${size}" initials="NB" background="pink"`)),
      ),
    ].join('');
    return undefined;
  },
};
