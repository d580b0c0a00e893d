/*
 * Checks when an `ObjectList` shows the phone's own records and when it goes back to the server.
 * The app starts offline, and a change of its network reaches the list, which then picks its
 * source and sort order itself.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { getTypeDefinition } from '../../userAccess/entityDetails.ts';
import { ListSort } from './listSort.ts';
import { ObjectList } from './objectList.ts';
import { PageRequests } from './pageRequests.ts';

const objectName = 'accounts';
const name = { name: 'OrganizationName', label: 'Name' };
const primaryItem = { ...name, rawDisplayType: 'text', showLabel: false, hidden: false };

const app = useOfflineApp();
const handleRestart = vi.fn();
let list: ObjectList;

beforeEach(async () => {
  const plan = { stateId: 'list-1', objectName, template: { primaryItem, itemKey: { name: 'PartyId' } } };
  list = new ObjectList(plan, new ListSort(await getTypeDefinition(objectName), [name]), handleRestart);
});

afterEach(() => {
  list.end();
  vi.restoreAllMocks();
});

// The offline search has no order by relevance. After the reconnect, `_score` replaces the default
// order, but not one that the user has chosen.
it.each([true, false])(
  'searches on the server after a reconnect (sort order chosen by the user: %s)',
  (isSortChosen) => {
    list.search('creamery');
    if (isSortChosen) list.toggleSortAttribute(name);
    expect(list.showsStored.value).toBe(true);
    // The search and the change of the sort order have already called this. The reconnect must
    // not, or the user would lose their place.
    handleRestart.mockClear();
    const requestFirstPage = vi.spyOn(PageRequests.prototype, 'fetch');
    app.phone.network.goOnline();
    expect(list.showsStored.value).toBe(false);
    expect(list.place?.choice.sort?.attribute).toBe(isSortChosen ? name.name : '_score');
    expect(requestFirstPage).toHaveBeenCalledOnce();
    expect(handleRestart).not.toHaveBeenCalled();
  },
);

// `showStored` is the user's own choice here, so moving from one network to another must not undo
// it as a reconnect would.
it("keeps showing the phone's records when the phone changes to another network", () => {
  app.phone.network.goOnline();
  list.search('creamery');
  list.showStored();
  app.phone.network.goOnline('cellular');
  expect(list.showsStored.value).toBe(true);
});

// Without a search text, a known saved search keeps its stored results. Without a query ID there
// are none to show.
it.each([
  { queryId: 'my-accounts', showsStored: false },
  { queryId: undefined, showsStored: true },
])("offline, the saved search $queryId is replaced by the phone's own records: $showsStored", (expected) => {
  list.start({ choice: { queryId: expected.queryId }, reach: { topIndex: 0 } });
  expect(list.showsStored.value).toBe(expected.showsStored);
});
