/*
 * Runs `PickerList` and the filter planning inside an offline app, with sample records instead of
 * a server. `open` builds and starts a list, `answer` dispatches a page of records under the state
 * ID that all these lists share, and `names` reads the texts of the resulting cards. `tap` changes
 * the selection that the list was built with, which is how picked records get into its "Selected"
 * filter. Cards follow an answer asynchronously, so the tests poll for them, whereas filters,
 * labels and flags are mostly read at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, services, state, webstore } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ListSort } from '../../records/list/listSort.ts';
import { RecordSelection } from '../../records/list/recordSelection.ts';
import { findFixedFilters, planFilters } from './filters.ts';
import { PickerList, type PickerPlan } from './pickerList.ts';

const [stateId, objectName] = ['picker-1', 'accounts'];
const primaryItem = {
  name: 'OrganizationName',
  rawDisplayType: 'text',
  showLabel: false,
  hidden: false,
  readonly: true,
};

const app = useOfflineApp();
/**
 * New for each test, but shared by all lists that one test opens.
 */
let selection: RecordSelection;
let list: PickerList | undefined;

beforeEach(async () => {
  selection = new RecordSelection('multi');
  await sampleRecord(objectName, {});
});
afterEach(() => list?.end());

/**
 * Ends the previous list first, because both use the same state ID. `changes` replaces whole
 * properties of the plan: `filters` without a `preference` means no saved searches, so the list
 * starts at once with its first filter. With the default plan, no filter is current until the
 * saved searches report back or the test chooses one.
 */
async function open(changes: Partial<PickerPlan> = {}): Promise<PickerList> {
  list?.end();
  const purpose = { row: undefined, field: {}, childObject: undefined };
  const filters = await planFilters(objectName, purpose);
  const template = { primaryItem, itemKey: { name: 'PartyId' } };
  const plan = {
    stateId,
    objectName,
    template,
    mode: 'multi',
    selection,
    purpose,
    filters,
    existing: undefined,
  } as const;
  // There is no scroller to move back to the top, so the restart callback does nothing.
  list = new PickerList(
    { ...plan, ...changes },
    new ListSort({ resource: objectName, getAttribute: () => undefined }, []),
    () => {},
  );
  list.start();
  return list;
}

/**
 * Keys count up from 5 in the order of the names, and start at 5 again with each call: four names
 * get the keys 5 to 8.
 */
async function answer(...names: readonly string[]): Promise<void> {
  const rows = await Promise.all(
    names.map((OrganizationName, index) => sampleRecord(objectName, { PartyId: index + 5, OrganizationName })),
  );
  // `_setSortDetails` ignores pages that aren't a `CollectionOfRows`, so a plain object wouldn't
  // do here.
  const page = Object.assign(new model.CollectionOfRows(), { rows, querySuccessful: true });
  state.store.dispatch(Object.assign(actions.fetchObjectsSuccess(stateId, page, { objectName }), { stage: 'final' }));
}

const names = () => list?.records.cards.items.value.map((card) => card.primaryItem?.value?.value);

/**
 * Does nothing if no card shows the name, so a tap on a record that was left out doesn't change
 * the selection.
 */
function tap(name: string): void {
  const card = list?.records.cards.items.peek().find((each) => each.primaryItem?.value?.peek() === name);
  const record = list?.records.findRecord(card?.itemKey);
  if (card && record) selection.toggle(card, record);
}

it('leaves out records that are already assigned, and returns the picked ones in the order of picking', async () => {
  const filters = { builtIn: findFixedFilters('partners', undefined) ?? [] };
  const picker = await open({ filters, existing: { key: 'PartyId', values: ['7'] } });
  // The third record gets the key 7.
  await answer('Adare', 'Bantry', 'Held', 'Cáshel');
  await expect.poll(names).toEqual(['Adare', 'Bantry', 'Cáshel']);
  expect(picker.isAllAssigned.value).toBe(false);
  // The second tap on Adare deselects it, which leaves Bantry and Cáshel.
  for (const name of ['Bantry', 'Adare', 'Cáshel', 'Adare']) tap(name);
  expect(selection.rows.map((row) => row.get('OrganizationName'))).toEqual(['Bantry', 'Cáshel']);
  const selected = picker.filterItems.value.find(({ kind }) => kind === 'selected');
  picker.toggleFilterItem(selected ?? null);
  // The selected records come from memory, so an answer to the earlier request must not show up
  // among them.
  await answer('Late');
  await expect.poll(names).toEqual(['Bantry', 'Cáshel']);
  // Search text and card texts are both folded, so neither case nor accent matters.
  picker.search('CASH');
  await expect.poll(names).toEqual(['Cáshel']);

  const others = await open({ filters, existing: { key: 'PartyId', values: ['5'] } });
  await answer('Adare');
  // Offline, the server may have more records.
  await expect.poll(() => others.records.status.value).toBe('unknown');
  expect(others.isAllAssigned.value).toBe(false);
  // Once the phone is online, the same answer is conclusive: its only record has the key 5, which
  // is assigned.
  app.phone.network.goOnline();
  await answer('Adare');
  await expect.poll(() => others.isAllAssigned.value).toBe(true);
});

it('opens with the default search, and later with the one that was chosen last', async () => {
  const searches = ['Mine', 'Near me'].map((name, index) => ({ id: `search-${index}`, name, default: index === 0 }));
  const receiveSearches = () => {
    const answer = { type: 'FETCH_SAVED_SEARCHES_SUCCESS', key: stateId, isLoading: false, data: searches } as const;
    state.store.dispatch(Object.assign(answer, { stage: 'final' }));
  };
  const picker = await open();
  receiveSearches();
  expect(picker.filterLabel.value).toBe('Mine');
  // Loaded searches take the place of "All", so the items are Mine and Near me, and index 1 is the
  // latter.
  picker.toggleFilterItem(picker.filterItems.value[1] ?? null);
  // A repeated answer must not bring back the default search once the user has chosen a filter.
  receiveSearches();
  expect(picker.filterLabel.value).toBe('Near me');
  // The new list has no chosen filter of its own, so it can know the last search only from what
  // was stored.
  const later = await open();
  receiveSearches();
  expect(later.filterLabel.value).toBe('Near me');
});

it('searches everything on the phone when offline, not only the results of the saved search', async () => {
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  const rows = [await sampleRecord(objectName, { PartyId: 9, OrganizationName: 'Kerrigan' })];
  const found = Object.assign(new model.CollectionOfRows(), { rows, querySuccessful: true });
  const search = vi.spyOn(services.DataManager.prototype, 'searchStoredRecords').mockResolvedValue(found);
  const picker = await open();
  picker.toggleFilterItem({ kind: 'savedSearch', id: 'mine', name: 'Mine', label: 'Mine' });
  await answer('Adare');
  await expect.poll(names).toEqual(['Adare']);
  // Adare doesn't contain this text, so Kerrigan can only come from the mocked search of the
  // phone's records.
  picker.search('kerr');
  await expect.poll(names).toEqual(['Kerrigan']);
  expect(search.mock.lastCall?.[0]).toMatchObject({ searchText: 'kerr', resources: [objectName] });
});

it("shows the phone's records if the server doesn't answer, until the phone is back online", async () => {
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  const rows = [await sampleRecord(objectName, { PartyId: 9, OrganizationName: 'Kerrigan' })];
  const found = Object.assign(new model.CollectionOfRows(), { rows, querySuccessful: true });
  vi.spyOn(services.DataManager.prototype, 'searchStoredRecords').mockResolvedValue(found);
  app.phone.network.goOnline();
  const picker = await open();
  expect(picker.canShowStored.value).toBe(false);
  picker.toggleFilterItem({ kind: 'savedSearch', id: 'mine', name: 'Mine', label: 'Mine' });
  picker.search('kerr');
  // No answer was dispatched, so the list is still empty while the saved search waits for the
  // server.
  expect([picker.canShowStored.value, names()]).toEqual([true, []]);
  picker.showStored();
  await expect.poll(names).toEqual(['Kerrigan']);
  expect([picker.canShowStored.value, picker.showsStored.value]).toEqual([false, true]);
  // The phone is already online, so it has to lose the connection before it can come back.
  app.phone.network.goOffline();
  app.phone.network.goOnline();
  expect(picker.showsStored.value).toBe(false);
});

it('requires a search text if the choices depend on the record, unless the field shows them all', async () => {
  // A `filterExpression` makes `planFilters` return a single filter of the kind "choices" and no
  // preference, so the list starts with it immediately.
  const purposeOf = (showUnsearchedResults: boolean) => ({
    row: undefined,
    childObject: undefined,
    field: { filterExpression: 'Country = :Country', showUnsearchedResults },
  });
  const openFor = async (purpose: PickerPlan['purpose']) =>
    open({ purpose, filters: await planFilters(objectName, purpose) });
  const picker = await openFor(purposeOf(false));
  expect(picker.isWaitingForText.value).toBe(true);
  picker.search('ad');
  expect(picker.isWaitingForText.value).toBe(false);
  expect((await openFor(purposeOf(true))).isWaitingForText.value).toBe(false);
});

// Filters are written as name and query. Favorites have no query, so only the name remains. The
// last row expects undefined because contacts support saved searches.
it.each([
  ['resources', undefined, ['My picker_my', 'All picker_all', 'Favorites']],
  ['products', 'opportunities', ['All default']],
  ['products', 'assets', ['My picker_my', 'All picker_all']],
  ['queues', undefined, ['All picker_all']],
  ['contacts', undefined, undefined],
])('returns the filters for picking %s for %s', (type, caller, filters) => {
  const fixedFilters = findFixedFilters(type, caller);
  expect(
    fixedFilters?.map((filter) => [filter.name, filter.kind === 'query' ? filter.query : ''].join(' ').trim()),
  ).toEqual(filters);
});
