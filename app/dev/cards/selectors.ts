/*
 * Shows selector cards as search results, as selectable rows, as groups with items and as places
 * nearby. Each card comes from one helper that fills the two main slots and takes the rest as
 * properties. The groups of rows are then placed on shelves, and the shared frame prints their
 * events.
 */
import type { SelectorCardElement } from '../../kestrix-composites/kx-vkm/selector-card/index.ts';
import { iconMapping } from '../../vocabulary/iconMapping.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleAvatar, sampleField } from './samples/sampleItems.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/selector-card/index.ts';

/**
 * The properties come last in the spread, so they can replace the title or the second line as well
 * as add slots.
 */
function row(title: string, second: string, properties: Partial<SelectorCardElement> = {}): SelectorCardElement {
  const fields = { primaryItem: sampleField(title), secondaryItem: sampleField(second) };
  const card = make('kx-vkm-selector-card', { ...fields, ...properties });
  // The row flips its own selection and leaves the others alone, so several rows can be selected
  // at once.
  card.addEventListener('itemSelection', () => {
    card.selected = !card.selected;
  });
  return card;
}

/**
 * These properties are meant to be spread into a row. The name of the object also picks the icon
 * from the mapping, so a name without an entry there gives an undefined icon.
 */
const searchResult = (objectName: string, cssTheme: SelectorCardElement['cssTheme'] = 'askCorvane') => ({
  objectName,
  iconItem: iconMapping.entities[objectName],
  cssTheme,
  disableSelection: true,
});

/**
 * The extra element puts all rows of a shelf on one shared surface instead of making each a direct
 * child of the shelf.
 */
const paper = (title: string, ...rows: readonly Node[]) =>
  shelf(title, make('div', { className: 'sample-paper' }, ...rows));

const long = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its branches in the south and the west';

/**
 * Nothing is awaited here; the function is async because the frame expects a promise. In the last
 * shelf the index also gives the distance: index 0 reads 1 km and index 1 reads 2 km.
 */
async function makeShelves(): Promise<readonly Node[]> {
  const footers = { footer1Item: sampleField('Customer'), footer2Item: sampleField('Dairy') };
  return [
    paper(
      'Search results',
      row('Ballymore Creamery', 'Plant gate 2, Mallow, Co. Cork', searchResult('accounts')),
      row('Aoife Brennan', 'Plant manager', { ...searchResult('contacts'), tertiaryItem: sampleField('Mallow') }),
      row(long, long, { ...searchResult('opportunities'), tertiaryItem: sampleField(long) }),
      row('Send Mallow site drawings', '', searchResult('tasks')),
    ),
    paper(
      'Rows to select',
      row('Aoife Brennan', 'Plant manager', { avatarItem: sampleAvatar('Aoife Brennan'), selected: true }),
      row('Freezer retrofit', 'Ballymore Creamery', { widgetItem: sampleField(70), ...footers }),
      row(long, long, { avatarItem: sampleAvatar(long), quaternaryItem: sampleField('Fourth line') }),
    ),
    paper(
      'Groups and their items',
      row('Cold rooms', '6 products', { mode: 'hierarchical', groupItem: true }),
      row('Blast freezer BF-40', '€18,400', { mode: 'hierarchical', selected: true }),
    ),
    paper(
      'Nearby',
      ...['Mallow Grain and Feed', 'Ballymore Creamery'].map((name, index) =>
        row(name, 'Mallow', {
          ...searchResult('accounts', 'aroundMe'),
          index,
          footer1Item: sampleField(`${index + 1} km`),
        }),
      ),
    ),
  ];
}

export const piece: Piece = {
  title: 'Rows of pickers and search results',
  render: (host) => showShelves(host, makeShelves),
};
