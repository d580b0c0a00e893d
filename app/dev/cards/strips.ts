/*
 * Shows the three kinds of strip, side by side, below each other and as a timeline, each with many
 * items, with none and in special modes. The sample makers supply the items and titles, and a
 * small helper bundles the properties that strips of people share. Calls then add or replace
 * single properties through a spread.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { loadSampleDefinition } from './samples/sampleItems.ts';
import { longText, samplePeople, sampleRows, sampleTasks, sampleTitle, sampleVisits } from './samples/sampleRows.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import '../../kestrix-composites/kx-vkm/timeline-strip/index.ts';
import './samples/samplePage.css';

/**
 * Passed to each strip so that all of them share the same width rule.
 */
const className = 'sample-wide';

/**
 * The total is separate from the number of items, so a title can promise more than the strip
 * holds: 5 people with a total of 50 give five cards below a count of 50. Without a total, both
 * numbers agree.
 */
const people = (count: number, label: string, total = count) => ({
  className,
  items: samplePeople(count),
  stripTitle: sampleTitle(label, total),
  cardType: 'mstyle101',
  isChild: true,
});

function choices() {
  const strip = make('kx-vkm-card-strip', {
    ...people(2, 'Which one?'),
    mode: 'bot',
    hideCount: true,
    allowSelection: true,
  });
  // The page does the selecting itself: the strip reports the card, and this listener writes the
  // result into the items.
  strip.addEventListener('cardSelection', (event) => {
    const chosen = event instanceof CustomEvent ? event.detail.itemKey : undefined;
    // Keys are compared by identity, not by their value, so the event has to carry the key object
    // of the item itself. Each item has its own selected observable, and writing to all of them
    // clears the earlier choice. An event without a chosen key clears every item.
    for (const { selected, itemKey } of strip.items ?? []) selected.value = itemKey === chosen;
  });
  return strip;
}

async function makeShelves(): Promise<readonly Node[]> {
  // The definition is loaded before the first items are made, so a failure here leaves the page
  // without shelves.
  await loadSampleDefinition();
  const files = [longText, 'Floor plan'].map((primaryItem) => ({ primaryItem, secondaryItem: 'plan.pdf' }));
  const address = { primaryItem: 'Office', addressItem: 'Plant gate 2, Mallow, Co. Cork' };
  // Two of the four appointments fall in January and one each in February and March, which gives
  // one month with several cards and two with a single card. The strips with a lack are empty like
  // the plain empty one, so only the reason for the emptiness differs between them.
  return [
    shelf(
      'Side by side: the owner first, one card, none, long texts, in a form, selectable',
      make('kx-vkm-card-strip', { ...people(5, 'Sales team', 50), showCreate: true }),
      make('kx-vkm-card-strip', { ...people(1, 'Contacts'), showCreate: true }),
      make('kx-vkm-card-strip', people(0, 'Leads')),
      make('kx-vkm-card-strip', {
        className,
        items: sampleRows('mstyle105', files),
        stripTitle: sampleTitle(longText, 2),
      }),
      make('kx-vkm-card-strip', { ...people(1, 'Invitees'), showCreate: true, isEdit: true }),
      choices(),
    ),
    shelf(
      'Below each other: by month, none, failed to load, not stored on the phone, in a form',
      make('kx-vkm-card-vertical-strip', {
        className,
        items: sampleVisits('2026-01-12', '2026-01-27', '2026-02-03', '2026-03-05'),
        stripTitle: sampleTitle('Appointments', 4),
        cardType: 'mstyle119',
        showCreate: true,
      }),
      make('kx-vkm-card-vertical-strip', { ...people(0, longText), showCreate: true }),
      make('kx-vkm-card-vertical-strip', { ...people(0, 'Contacts'), showCreate: true, lack: 'failed' }),
      make('kx-vkm-card-vertical-strip', { ...people(0, 'Leads'), showCreate: true, lack: 'unknown' }),
      make('kx-vkm-card-vertical-strip', {
        className,
        items: sampleRows('mstyle108', [address]),
        stripTitle: sampleTitle('Address'),
        cardType: 'mstyle108',
        isEdit: true,
        showCreate: true,
        showUseAccountAddressCheckbox: true,
      }),
    ),
    shelf(
      'Timeline: many, none, without a title',
      make('kx-vkm-timeline-strip', {
        className,
        items: sampleTasks(5),
        timelineTitle: { label: 'Tasks' },
        showCreate: true,
      }),
      make('kx-vkm-timeline-strip', { className, items: [], timelineTitle: { label: 'Calls' }, showCreate: true }),
      make('kx-vkm-timeline-strip', { className, items: sampleVisits('2026-03-05') }),
    ),
  ];
}

export const piece: Piece = { title: 'Strips of cards', render: (host) => showShelves(host, makeShelves) };
