/*
 * Shows card buttons one by one, in a row and in a column, including more buttons than a column
 * has room for. Single faces are wrapped in a native button that handles the click, while the
 * strips receive plain action lists and build their own buttons.
 */
import type { CardButtonElement } from '../../kestrix-composites/kx-vkm/card-button/index.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleActions } from './samples/sampleItems.ts';
import { longText, sampleSeriesActions } from './samples/sampleRows.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/card-button-strip/index.ts';
import '../../kestrix-composites/kx-vkm/card-button-vertical-strip/index.ts';

/**
 * The properties are spread after the text, so they can override it. A click flips selected on
 * every face, whether or not it was created with hasState.
 */
function button(text: string, properties: Partial<CardButtonElement> = {}): HTMLElement {
  const face = make('kx-vkm-card-button', { text, ...properties });
  const onclick = () => {
    face.selected = !face.selected;
  };
  return make('button', { type: 'button', className: 'vkm-button-holder', ariaLabel: text, onclick }, face);
}

async function makeShelves(): Promise<readonly Node[]> {
  const photo = [
    { label: 'Take a photo', icon: 'camera' },
    { label: 'Choose from the gallery', icon: 'library_image' },
  ];
  // Two sample actions come first, then the series actions without their first entry, then the two
  // photo actions, so the photo actions stay last.
  const many = [...sampleActions, ...sampleSeriesActions.slice(1), ...photo];
  const faces = [
    button('Plain'),
    button('With an icon', { icon: 'camera' }),
    button('Inverted colors', { invertColor: true }),
    button('Selected', { hasState: true, selected: true }),
    button('Not selected', { hasState: true }),
    button('Objective', { hasState: true, selected: true, mode: 'objective' }),
    button('Add', { icon: 'plus', mode: 'add' }),
    button(longText),
  ];
  return [
    shelf('Single buttons', make('div', { className: 'workbench-row' }, ...faces)),
    shelf('In a row', make('kx-vkm-card-button-strip', { items: many })),
    shelf('In a column', make('kx-vkm-card-button-vertical-strip', { items: photo })),
    shelf(
      'More buttons than fit, and one that asks for confirmation',
      make('kx-vkm-card-button-vertical-strip', { items: many }),
    ),
  ];
}

export const piece: Piece = { title: 'Buttons of cards', render: (host) => showShelves(host, makeShelves) };
