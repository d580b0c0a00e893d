/*
 * Shows one style of card in the states it can be in: waiting to sync, failed, synced, selectable,
 * with too much or too little text, and as a child. A helper builds an account with full default
 * slots, and each sample changes just the slots or the status it is about. Two helpers add
 * behaviour, since the star and the selection change only when a listener here writes the new
 * value.
 */
import { observable } from 'kxs/kxobservable';
import type { SyncStatus } from '../../templates/templateItem.ts';
import type { Piece } from '../piece.ts';
import {
  loadSampleDefinition,
  type SampleSlots,
  sampleActions,
  sampleAvatar,
  sampleField,
  sampleItem,
} from './samples/sampleItems.ts';
import { sampleCard, shelf, showShelves } from './samples/sampleShelf.ts';

/**
 * The given slots are spread last and replace the defaults. That includes slots set to undefined,
 * because a spread copies those too; this is how the child card loses its tertiary lines.
 */
function account(name: string, slots: SampleSlots = {}, syncStatus: SyncStatus = '') {
  const item = sampleItem('mstyle101', {
    avatarItem: sampleAvatar(name),
    primaryItem: name,
    primaryItemAlternative: 'C-20417',
    secondaryItem: 'Little Island, Cork',
    tertiaryItem: sampleField(96_500, { rawDisplayType: 'currency' }),
    tertiarySubItem: 'in 2 opportunities',
    phoneItem: '021 555 0142',
    mobileItem: '087 555 0199',
    emailItem: 'office@kerrigan.example',
    ...slots,
  });
  item.contextualActions.value = sampleActions;
  item.syncStatus.value = syncStatus;
  return item;
}

/** Creates a card whose star can be toggled. */
function starred(item: ReturnType<typeof account>) {
  // Object.assign adds the observable to the item itself, so the card and the listener below share
  // it and a toggle needs no new item.
  const isFavorite = observable(true);
  const card = sampleCard(Object.assign(item, { isFavorite }));
  card.addEventListener('cardToggleFavorite', () => {
    isFavorite.value = !isFavorite.value;
  });
  return card;
}

function choices() {
  const deal = { primaryItem: 'Freezer retrofit, Mallow plant', secondaryItem: 'Ballymore Creamery', widgetItem: 70 };
  // The first card starts as the selected one. The two cards have different styles, so selection
  // can be compared between them.
  const cards = [sampleItem('mstyle100', deal), account('Kerrigan Freight')].map((item, index) =>
    sampleCard(item, { isSelectable: true, selected: index === 0, index, showFavorite: false }),
  );
  for (const card of cards) {
    card.addEventListener('cardSelection', () => {
      // One pass selects the clicked card and clears the rest, so exactly one card stays selected.
      // Clicking the selected card again changes nothing.
      for (const other of cards) other.selected = other === card;
    });
  }
  return cards;
}

const long = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its branches in the south and the west';

async function makeShelves(): Promise<readonly Node[]> {
  // The items are built only after the definition has loaded; if loading fails, the promise
  // rejects and no shelf appears.
  await loadSampleDefinition();
  // Turns a freshly made avatar into one of type img with its own image value. The other avatars
  // are separate objects and keep their form.
  const picture = Object.assign(sampleAvatar('Corvane'), { type: 'img', imgValue: observable('/icon.svg') });
  // A slot takes a whole field as well as a plain value. The field is needed here because the flag
  // that forbids calls belongs to it and not to the text.
  const doNotCallField = sampleField('021 555 0142', { dncFlag: observable(true) });
  return [
    shelf(
      'Pending changes, failed to sync, synced',
      starred(account('Kerrigan Cold Storage', {}, 'pending')),
      sampleCard(account('Atlantic Shellfish Co-op', { mobileItem: '' }, 'failed')),
      sampleCard(account('Shannon Valley Meats', { avatarItem: picture })),
    ),
    shelf('Selectable cards', ...choices()),
    shelf(
      'Long texts, empty values, a number that must not be called',
      sampleCard(account(long, { secondaryItem: long, tertiarySubItem: long })),
      sampleCard(account('', { secondaryItem: '', tertiaryItem: '', emailItem: '' })),
      sampleCard(account('ألبان الوادي', { secondaryItem: 'دبي', phoneItem: doNotCallField })),
    ),
    shelf(
      'A child item',
      sampleCard(account('Aoife Brennan', { tertiaryItem: undefined, tertiarySubItem: undefined }), { isChild: true }),
    ),
  ];
}

export const piece: Piece = { title: 'States of a card', render: (host) => showShelves(host, makeShelves) };
