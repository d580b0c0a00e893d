/*
 * Shows one card for each style code, with the slots filled that suit the style. A table maps the
 * code to its slots; the loop turns each entry into an item, adds a footer action and, for the
 * lower codes, a menu. The code is the heading of the shelf, so a card can be matched to its
 * entry.
 */
import { observable } from 'kxs/kxobservable';
import type { Piece } from '../piece.ts';
import { type SampleSlots, sampleActions, sampleAvatar, sampleField, sampleItem } from './samples/sampleItems.ts';
import { sampleCard, shelf, showShelves } from './samples/sampleShelf.ts';

/**
 * Covers the first three slots. Without a third text, tertiaryItem is still present as undefined.
 */
const lines = (primaryItem: string, secondaryItem: string, tertiaryItem?: string): SampleSlots => ({
  primaryItem,
  secondaryItem,
  tertiaryItem,
});

/**
 * Long enough to wrap, and used both as a footer and as a second line.
 */
const news = 'Ballymore Creamery opens a second drying plant in Mallow and plans to double its cold storage by spring';
/**
 * Contains bold text, a list and a link, so the display of rich text has several kinds of markup
 * to handle. It must stay within Latin-1, because btoa throws on characters above U+00FF.
 */
const note =
  '<p>They want the <b>blast freezer</b> by June.</p><ul><li>See <a href="https://example.com">plans</a></li></ul>';
/**
 * Shared by three styles, which makes their treatment of the same visit easy to compare. Those
 * that need more slots spread it into a new object, so this one stays unchanged.
 */
const visit = { ...lines('Site walk at Mallow', 'Ballymore Creamery', 'Today'), tertiarySubItem: '9:30 to 10:30' };

/**
 * A function and not a constant, so the fields and avatars are made anew each time the page is
 * rendered. The entry without slots shows what its style draws when it gets no content.
 */
const makeSamples = (): Readonly<Record<string, SampleSlots>> => ({
  mstyle100: { ...lines('Freezer retrofit, Mallow plant', 'Ballymore Creamery'), widgetItem: 70 },
  mstyle101: {
    avatarItem: sampleAvatar('Aoife Brennan'),
    ...lines('Aoife Brennan', 'Plant manager'),
    primaryIndicator: 'Main contact',
    activeIndicatorItem: 'Active',
  },
  mstyle105: lines('Site drawings', 'mallow-plant.pdf', 'Ground floor with both cold rooms and the new loading bay'),
  mstyle107: { ...lines('Service plan', 'Two visits a year'), footerItem: news },
  mstyle108: { primaryItem: 'Delivery', addressItem: '#12 Navigation Road, Mallow, Co. Cork, P51 X2Y3' },
  mstyle110: { ...lines('Send site drawings', 'Ballymore Creamery', 'Due today'), tertiarySubItem: 'COMPLETE' },
  mstyle111: {
    ...lines('Blast freezer BF-40', 'Kerrigan Cold Storage'),
    custom1Item: sampleField(true, { type: 'boolean', label: 'Under warranty' }),
    custom2Item: sampleField('https://example.com', { rawDisplayType: 'url' }),
  },
  mstyle112: { avatarItem: sampleAvatar('Cold room'), ...lines('Cold room CR-200', 'Cold rooms') },
  mstyle114: {
    primaryItem: sampleField(btoa(note), { rawDisplayType: 'attachment' }),
    secondaryItem: 'Niamh Doyle',
    typeItem: 'General',
  },
  mstyle119: { ...visit, footerItem: 'Plant gate 2' },
  mstyle120: visit,
  mstyle123: { ...visit, footerItem: 'Not reported', footerSubItem: '2 days ago', functionItem: 'APPOINTMENT' },
  mstyle124: { ...lines('Farming news', news), footerItem: '3 days ago' },
  mstyle125: { ...lines('Your quote for the retrofit', 'To Aoife Brennan'), footerItem: 'Yesterday' },
  mstyle127: { ...lines('Compressor trips at night', 'SR-10442'), primaryIndicator: 'Critical', typeItem: 'Open' },
  mstyle129: lines('First response', 'Due within four hours of the request', 'Today, 14:00'),
  mstyle131: { ...lines('Call with Aoife Brennan', 'Outbound, 12 minutes'), quaternaryItem: 'Resolved' },
  mstyle132: { ...lines('Report', 'Pipeline by stage, this quarter'), footerItem: 'Open the report' },
  mstyle133: {},
  mstyle134: { ...lines('Quote Q-2207', 'Version 3', '€118,000'), typeItem: 'Sent' },
  mstyle136: { ...lines('Call Dunmore Bakery Group', 'No contact for 45 days'), typeItem: 'Recommended' },
  mstyle137: { ...lines('Ballymore Creamery', news), scoreItem: 78, tierItem: 'A' },
});

async function makeShelves(): Promise<readonly Node[]> {
  // The keys are not whole numbers, so Object.entries keeps the order of the table and the shelves
  // appear in that order.
  return Object.entries(makeSamples()).map(([code, slots]) => {
    // The footer action is added to each item, including those whose slots have no footer.
    const item = { ...sampleItem(code, slots), footerAction: observable({ id: 'open' }) };
    // This compares text, not numbers, and works because all codes have three digits. 'mstyle119'
    // sorts before 'mstyle120' and gets the menu, 'mstyle120' does not. A code with two digits
    // such as 'mstyle99' would sort after both.
    if (code < 'mstyle120') item.contextualActions.value = sampleActions;
    return shelf(code, sampleCard(item, { showFavorite: false }));
  });
}

export const piece: Piece = { title: 'Styles of cards', render: (host) => showShelves(host, makeShelves) };
