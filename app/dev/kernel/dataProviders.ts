/*
 * Shows a list of customers fed by a data provider over an observable array. The buttons change
 * the array, and the rows, which are bound to the provider, follow. Two further buttons query the
 * provider and return the matches as text, without changing the rows. The composite for the rows
 * has to be registered before its element is created.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Composite } from 'kxs/kxcomposite';
import type { FetchListParameters } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const names = ['Lough Derg Distillers', 'Bäckerei Sommer', 'Kim & Sons', 'Nordlicht Optik', 'Ulmer Werkzeuge'];
const cities = ['Killaloe', 'Bern', 'Cork', 'Kiel', 'Ulm'];
/**
 * Makes a customer from a running index. For index 4 the name is "Ulmer Werkzeuge 5" and the city
 * is at (4 * 3) % 5 = 2, so Cork. The number at the end keeps names distinct when they repeat
 * after five, which matters because the provider uses the name as its key.
 */
const customerAt = (index: number) => ({
  name: `${names[index % 5]} ${index + 1}`,
  city: cities[(index * 3) % 5] ?? '',
});

function registerRows(): void {
  Composite.register('workbench-rows', {
    view: `<kx-bind-for-each data="[[$properties.rows]]"><template data-kx-as="row">
      <p><strong><kx-bind-text value="[[row.data.name]]"></kx-bind-text></strong>
      <kx-bind-text value="[[row.data.city]]"></kx-bind-text></p>
    </template></kx-bind-for-each>`,
    metadata: { properties: { rows: { type: 'object' } } },
  });
}

export const piece: Piece = {
  title: 'Data providers',
  render(host) {
    registerRows();
    const customers = observableArray([0, 1, 2].map(customerAt));
    const provider = new ArrayDataProvider(customers, { keyAttributes: 'name' });
    // Continues after the three customers above and only goes up, so a key is not used again even
    // after a removal.
    let next = 3;
    // Fetches from the start unless the parameters name another offset. An empty result joins to
    // an empty string and is reported as "None". Sorted by city, the first three customers come
    // out as Bern, Kiel, Killaloe.
    const find = async (parameters: FetchListParameters) => {
      const { results } = await provider.fetchByOffset({ offset: 0, ...parameters });
      return results.map(({ data }) => `${data.name}, ${data.city}`).join('\n') || 'None';
    };
    // The provider is an object, so it is assigned as a property and not written as an attribute.
    const rows = Object.assign(document.createElement('workbench-rows'), { rows: provider });
    host.append(
      make('div', { className: 'workbench-tile' }, rows),
      actionsWithLog({
        'Add at the top': () => customers.unshift(customerAt(next++)),
        'Remove the last': () => void customers.pop(),
        'Reverse the order': () => {
          // Replaces the array by a reversed copy, so that the observable notifies the provider.
          customers.value = customers.value.toReversed();
        },
        'Find "ki"': () => find({ filterCriterion: { text: 'ki' } }),
        'Sort by city': () => find({ sortCriteria: [{ attribute: 'city', direction: 'ascending' }] }),
      }),
    );
    return undefined;
  },
};
