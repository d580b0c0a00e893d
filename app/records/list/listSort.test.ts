/*
 * Checks how `ListSort` turns the sort order of an answer into a selection and a choice, and how
 * sort orders are kept in the preferences. The list of contacts offers just ContactName at first,
 * so added choices are easy to see. The last test needs no `ListSort`: it writes and reads the
 * preferences, with two keys for a scope.
 */
import { expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { getTypeDefinition } from '../../userAccess/entityDetails.ts';
import { byRelevance, ListSort } from './listSort.ts';
import { readRememberedSort, rememberSort } from './rememberedSort.ts';

useOfflineApp();

const sortOfContacts = async () =>
  new ListSort(await getTypeDefinition('contacts'), [{ name: 'ContactName', label: 'Who' }]);

// For contacts, PartyName is read as ContactName, which is already offered. JobTitle is added with
// the label from the type definition. Unheard has no definition, so its name becomes the label,
// and its empty direction counts as ascending.
it.for([
  [{ attribute: 'PartyName', direction: 'descending' }, 'descending', ['Who']],
  [{ name: 'JobTitle' }, 'ascending', ['Who', 'Job title']],
  [{ attribute: 'Unheard', direction: '' }, 'ascending', ['Who', 'Unheard']],
] as const)(
  'selects the sort order %j of an answer, and adds it to the choices',
  async ([answer, direction, labels]) => {
    const sort = await sortOfContacts();
    sort.select(sort.read([answer]));
    expect(sort.selectedSortDetails.value).toMatchObject({ label: labels.at(-1), direction });
    expect(sort.sortAttributes.value.map(({ label }) => label)).toEqual(labels);
  },
);

// Relevance is put in front of the offered choices without being stored among them, so it
// disappears with the selection.
it("offers relevance only while it's selected", async () => {
  const sort = await sortOfContacts();
  const offered = [byRelevance, undefined].map((order) => {
    sort.select(order);
    return sort.sortAttributes.value.map(({ name }) => name);
  });
  expect(offered).toEqual([['_score', 'ContactName'], ['ContactName']]);
});

it('remembers a sort order for each scope, and ignores a stored "undefined"', () => {
  const preferences = services.LocalStoreUserPreferencesProvider.getInstance();
  preferences.updatePreferences({ old_attr: 'undefined', half_attr: 'City', half_dir: '' });
  rememberSort('mine', { attribute: 'Name', direction: 'descending' });
  expect(preferences.getPreferences()).toMatchObject({ mine_attr: 'Name', mine_dir: 'descending' });
  expect(['mine', 'half', 'old', 'other'].map(readRememberedSort)).toEqual([
    { attribute: 'Name', direction: 'descending' },
    { attribute: 'City', direction: 'ascending' },
    undefined,
    undefined,
  ]);
});
