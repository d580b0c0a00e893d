/*
 * Shows the record header in its main states: full, overlong, pending, failed to sync, two-column,
 * recurring and loading. Two builders stack defaults, with general header settings first, then
 * account details, then the properties of the single sample. The application definition has to be
 * loaded before the headers are created, because the favorite star depends on it.
 */
import { observable } from 'kxs/kxobservable';
import type { HeaderCardElement } from '../../kestrix-composites/kx-vkm/header-card/index.ts';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { loadSampleDefinition, sampleActions, sampleAvatar, sampleField } from './samples/sampleItems.ts';
import { longText, sampleRows, sampleSeriesActions } from './samples/sampleRows.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/header-card/index.ts';
import './samples/samplePage.css';

/**
 * Later properties win, so a sample can replace any default here, as the two-column one does by
 * setting cardType to 'mstyle100'.
 */
const header = (title: string, properties: Partial<HeaderCardElement>) =>
  make('kx-vkm-header-card', {
    className: 'sample-wide',
    showBack: true,
    cardType: 'mstyle102',
    primaryItem: sampleField(title),
    ...properties,
  });

/**
 * Overrides replace whole properties and are not merged into them. An explicit undefined counts as
 * an override too: widgetItem: undefined removes the default score of 78, whereas leaving the
 * property out would keep it.
 */
const account = (name: string, properties: Partial<HeaderCardElement> = {}) =>
  header(name, {
    objectTitle: { name: 'accounts', label: 'Account', icon: 'building' },
    avatarItem: sampleAvatar(name),
    secondaryItem: sampleField('Dairy processing, 240 staff'),
    tertiaryItem: sampleField('Plant gate 2, Mallow, Co. Cork'),
    widgetItem: sampleField(78, { label: 'Account health' }),
    phoneItem: sampleField('021 555 0142', { rawDisplayType: 'phone' }),
    mobileItem: sampleField('087 555 0199', { rawDisplayType: 'mobile' }),
    emailItem: sampleField('office@ballymore.example', { rawDisplayType: 'email' }),
    primaryActions: sampleActions,
    ...properties,
  });

/**
 * Returns the card together with its button as siblings, to be spread into a shelf. The button
 * asks the card for its current state on each click, so it stays right even if the card was
 * collapsed in another way.
 */
const collapsible = (card: HeaderCardElement): readonly Node[] => [
  card,
  button('Collapse or expand', () => (card.isCollapsed() ? card.expand() : card.collapse())),
];

async function makeShelves(): Promise<readonly Node[]> {
  // Rendering waits for this, and a failed load rejects before any shelf is built.
  await loadSampleDefinition();
  // One field object serves as both the secondary item and the footer of the long sample, so a
  // change to it would show in both places.
  const long = sampleField(longText);
  // The numbers only set how many hints there are; each of the four is a separate object with the
  // same text.
  const hints = [1, 2, 3, 4].map(() => ({
    primaryItem: 'Schedule a follow-up',
    secondaryItem: 'No contact for 45 days',
  }));
  return [
    shelf('With all fields', ...collapsible(account('Ballymore Creamery', { isFavorite: true }))),
    shelf(
      'Long texts, and a pending change',
      ...collapsible(
        account(longText, {
          syncStatus: 'pending',
          secondaryItem: long,
          quaternaryItem: sampleField(longText, { rawDisplayType: 'address' }),
          footerItem: long,
          widgetItem: sampleField(null, { label: 'Außendienstgebietsbewertung' }),
        }),
      ),
    ),
    shelf(
      'A picture, a person who must not be called, a change that failed to sync',
      account('Aoife Brennan', {
        objectTitle: { name: 'contacts', label: 'Contact', icon: 'person' },
        syncStatus: 'failed',
        avatarItem: Object.assign(sampleAvatar('Aoife Brennan'), { type: 'img', imgValue: observable('/icon.svg') }),
        widgetItem: undefined,
        phoneItem: sampleField('021 555 0142', { rawDisplayType: 'phone', dncFlag: observable(true) }),
      }),
    ),
    shelf(
      'Two columns, with cards below',
      header('Freezer retrofit, Mallow plant', {
        objectTitle: { name: 'opportunities', label: 'Opportunity', icon: 'pipeline' },
        cardType: 'mstyle100',
        secondaryItem: sampleField('Ballymore Creamery', { rawDisplayType: 'selector', label: 'Account' }),
        tertiaryItem: sampleField(118_000, { rawDisplayType: 'currency' }),
        tertiarySubItem: sampleField('Closes 27 March'),
        quaternaryItem: sampleField(true, { rawDisplayType: 'boolean', label: 'Key deal' }),
        headerCards: { items: observable(sampleRows('mstyle136', hints)), metadata: { templateType: 'mstyle136' } },
      }),
    ),
    shelf(
      'A recurring appointment',
      header('Weekly check of the cold rooms', {
        objectTitle: { name: 'appointments', label: 'Appointment', icon: 'calendar' },
        showBack: false,
        showFavorite: false,
        primaryActions: sampleSeriesActions,
      }),
    ),
    shelf('While the record is loading', header('', { showFavorite: false })),
  ];
}

export const piece: Piece = { title: 'Header of a record', render: (host) => showShelves(host, makeShelves) };
