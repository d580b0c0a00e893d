/*
 * Tests the home list and the child list with sample records in an offline app. Answers are put
 * directly into the store or come from a mocked data manager. The lists update asynchronously, so
 * the tests poll for the expected keys before they check details such as headings.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { toLocalIso } from '../../shell/formatting/moments.ts';
import { openChildItems } from './childItems.ts';
import { openHomeList } from './homeList.ts';
import type { ShownList } from './shownList.ts';

useOfflineApp();
let visit: ScreenVisit;

// The sample user gets all privileges that the app definition lists. The visit's ID is also the
// key under which the tests put later answers into the store.
beforeEach(async () => {
  const { privileges } = (await services.MetadataProviderFactory.getInstance()).getAppDefinition().connections ?? {};
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: privileges ?? [] });
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  visit = new ScreenVisit('childList-1');
});

// Stops the followers of the visit, so that they don't react to what the next test puts into the
// store.
afterEach(() => visit.end());

const keysIn = ({ records }: ShownList) => records.cards.items.value.map(({ itemKey }) => itemKey?.value?.value);
/**
 * Gives the local date as the first ten characters, such as 2026-03-05. Negative numbers give past
 * days.
 */
const dateInDays = (days: number) => toLocalIso(new Date(Date.now() + days * 86_400_000)).slice(0, 10);

it.for([
  // Only the first task of each group has a heading. Tasks without a due date aren't listed.
  [{ renderDuePast: 0 }, ['today', 'later', 'last'], ['Due today', 'Due later', '']],
  [{}, ['today', 'late', 'later', 'last'], ['Due today', 'Overdue', 'Due later', '']],
] as const)(
  'for a home page card with %j, lists the tasks %j with the headings %j',
  async ([flags, keys, headings]) => {
    // The order differs from the expected one on purpose. The tasks due in 3 and in 9 days are
    // both in the group of later ones, so the second of them has an empty heading.
    const due = { later: dateInDays(3), late: dateInDays(-1), today: dateInDays(0), never: null, last: dateInDays(9) };
    const rows = await Promise.all(
      Object.entries(due).map(([ActivityId, DueDate]) => sampleRecord('tasks', { ActivityId, DueDate })),
    );
    const page = Object.assign(new model.CollectionOfRows(), { rows });
    state.store.dispatch(actions.fetchHomePageCardDataSuccess('tasks', page));
    const homecard = { resource: 'tasks', ...flags };
    const list = await openHomeList(visit, { name: 'tasks', homecard }, () => {});
    list.start();
    // Waits for the cards, so that the headings below are read from the final list.
    await expect.poll(() => keysIn(list)).toEqual(keys);
    expect(list.records.cards.items.value.map(({ bucketTitle }) => bucketTitle.value)).toEqual(headings);
  },
);

it('keeps completed tasks in place, so that the next tap hits the task that the user sees there', async () => {
  const tasks = await Promise.all(
    ['first', 'second', 'third'].map((ActivityId) => sampleRecord('tasks', { ActivityId, DueDate: dateInDays(0) })),
  );
  const answer = (rows: model.Row[]) => Object.assign(new model.CollectionOfRows(), { rows });
  state.store.dispatch(actions.fetchHomePageCardDataSuccess('tasks', answer(tasks)));
  const list = await openHomeList(visit, { name: 'tasks', homecard: undefined }, () => {});
  list.start();
  await expect.poll(() => keysIn(list)).toEqual(['first', 'second', 'third']);
  // Takes the row from the list itself, so that the change is made to the object that the list
  // shows.
  const completed = list.records.findRow(list.records.cards.items.value[1]?.itemKey);
  if (completed) {
    completed.set('StatusCode', 'COMPLETE');
    await list.records.keepInPlace(completed, Promise.resolve());
  }
  // The answer after the completion no longer has the second task, as if the server listed open
  // tasks only.
  const openTasks = tasks.filter((task) => task.get('ActivityId') !== 'second');
  state.store.dispatch(actions.fetchObjectsSuccess('childList-1', answer(openTasks), { objectName: 'tasks' }));
  // Two rows show that the new answer has arrived. Without this wait, the check of the three cards
  // could pass before the answer had any effect.
  await expect.poll(() => list.records.collection?.rows.length).toBe(2);
  expect(keysIn(list)).toEqual(['first', 'second', 'third']);
});

it('searches the decoded text of notes, and offers no new items for read-only records', async () => {
  // The search below uses lower case, so it also shows that case doesn't matter.
  const NoteTxt = FormattingService.getInstance().encodeBase64('Ask about CABLES');
  const items = [
    { NoteId: 1, NoteTxt },
    { NoteId: 2, NoteTxt: 'Nothing' },
  ];
  // isParentEdit keeps the list from reading the record again, so the given parent row is the one
  // that is tested.
  const open = async (UpdateFlag: boolean) => {
    const parentRow = await sampleRecord('accounts', { PartyId: 7, UpdateFlag, Note: { items } });
    const parameters = { objectName: 'accounts', childObject: { name: 'Note', isParentEdit: true }, parentRow };
    const list = await openChildItems(visit, parameters, () => {});
    list.start();
    return list;
  };
  const list = await open(true);
  // Needs no polling, because the items and the right to create are expected as soon as start
  // returns.
  expect([keysIn(list), list.canCreate?.value]).toEqual([[1, 2], true]);
  list.search?.('cables');
  await expect.poll(() => keysIn(list)).toEqual([1]);
  expect((await open(false)).canCreate?.value).toBe(false);

  // The spy has to be in place before create is called. The navigation is recognized by the action
  // that gets logged for it.
  const log = vi.spyOn(services.UserActionStatisticsProvider.getInstance(), 'logUserAction').mockReturnValue();
  createNavigationTracker();
  list.create?.();
  expect(log.mock.calls).toMatchObject([[{ type: 'child_list_create_child', objectName: 'accounts' }]]);
});

it('lists products by month, with one heading per month', async () => {
  // The position serves as the key: 0 is March 5, 1 is January 20, 2 has no date and 3 is March 1.
  // Sorted by date this gives 2, 1, 3, 0, and item 0 has no heading because item 3 already opens
  // March.
  const items = ['2026-03-05', '2026-01-20', null, '2026-03-01'].map((EffectiveDate, RevnId) => ({
    RevnId,
    EffectiveDate,
  }));
  const parentRow = await sampleRecord('opportunities', { OptyId: 7, ChildRevenue: { items } });
  const parameters = { objectName: 'opportunities', childObject: { name: 'ChildRevenue' }, parentRow };
  const list = await openChildItems(visit, parameters, () => {});
  list.start();
  await expect.poll(() => keysIn(list)).toEqual([2, 1, 3, 0]);
  const headings = list.records.cards.items.value.map(({ bucketTitle }) => bucketTitle.value);
  expect(headings).toEqual(['', 'January 2026', 'March 2026', '']);
});

it('loads the missing items of a record, and ignores later answers that contain only its first items', async () => {
  const notes = [1, 2, 3, 4, 5].map((NoteId) => ({ NoteId }));
  // Makes a new row for each use, because loading merges items into the row it is given.
  const toRecord = () => {
    const Note = { items: notes.slice(0, 2), hasMore: true, offset: 0, limit: 2 };
    return sampleRecord('accounts', { PartyId: 7, Note });
  };
  const fetchItems = vi.spyOn(services.DataManager.prototype, 'fetchSortedChildObects');
  // The record starts with items 1 and 2. The first call has offset 2 and adds 3 and 4, and the
  // second has offset 4, adds 5 and reports that there are no more.
  fetchItems.mockImplementation(async (childName, row, _sort, _source, offset) => {
    row.mergeChildren(childName, { items: notes.slice(offset, offset + 2), hasMore: offset < 4, offset, limit: 2 });
    return true;
  });
  const parentRow = await toRecord();
  const childObject = { name: 'Note', isParentEdit: true };
  const list = await openChildItems(visit, { objectName: 'accounts', childObject, parentRow }, () => {});
  list.start();
  await expect.poll(() => keysIn(list)).toEqual([1, 2, 3, 4, 5]);

  // Collects the length of each list that is published. Polling alone could miss a list that is
  // short for just a moment.
  const lengths = new Set<number>();
  list.records.cards.items.subscribe((items) => lengths.add(items.length));
  const answer = (row: model.Row) => {
    const page = Object.assign(new model.CollectionOfRows(), { rows: [row] });
    state.store.dispatch(actions.fetchDetailSuccess('childList-1', page));
  };
  // This answer has two items and is cut off, so it must be ignored. The next one has four and is
  // complete, so it must replace the five that are shown.
  answer(await toRecord());
  answer(await sampleRecord('accounts', { PartyId: 7, Note: { items: notes.slice(0, 4) } }));
  await expect.poll(() => keysIn(list)).toEqual([1, 2, 3, 4]);
  expect(lengths).not.toContain(2);
});
