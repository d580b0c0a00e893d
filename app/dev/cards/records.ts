/*
 * Shows demo records, and then child items of some of them, as cards in the layouts of the
 * application definition.
 */
import type { Piece } from '../piece.ts';
import { sampleCards } from './samples/sampleItems.ts';
import { sampleCard, shelf, showShelves } from './samples/sampleShelf.ts';

const types = ['accounts', 'contacts', 'opportunities', 'leads', 'tasks', 'appointments', 'callReports', 'assets'];
const children = [
  ['accounts', 'Address'],
  ['accounts', 'Note'],
  ['opportunities', 'OpportunityContact'],
  ['opportunities', 'ChildRevenue'],
] as const;

async function makeShelves(): Promise<readonly Node[]> {
  const shelves = [];
  // Each type is awaited before the next one starts, because calls of sampleCards must not
  // overlap. Running them with Promise.all would break that rule.
  for (const type of types) shelves.push(shelf(type, ...(await sampleCards(type)).map((item) => sampleCard(item))));
  for (const [type, childName] of children) {
    const items = await sampleCards(type, { childName, count: 2 });
    shelves.push(shelf(childName, ...items.map((item) => sampleCard(item, { isChild: true }))));
  }
  return shelves;
}

export const piece: Piece = {
  title: 'Cards in the app’s own layouts',
  render: (host) => showShelves(host, makeShelves),
};
