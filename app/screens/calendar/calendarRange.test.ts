/*
 * Checks how the loaded days grow when an answer is complete or cut off, and which rows are passed
 * on. Each test starts a request that never leaves, then puts a handmade answer into the store
 * under the visit's key, which the range follows. An answer must settle one request before the
 * next starts, because a range ignores calls to load more while it is fetching.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { toDayKey } from './appointmentRows.ts';
import { CalendarRange } from './calendarRange.ts';

const [key, objectName] = ['calendar-1', 'appointments'];
useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  visit = new ScreenVisit(key);
  // Ignores requests, since the test sends the answers itself.
  const dispatch = state.store.dispatch.bind(state.store);
  // Only functions are dropped. Plain actions still reach the real store through the `dispatch`
  // bound above, as calling the spied method here would recurse.
  vi.spyOn(state.store, 'dispatch').mockImplementation((action: unknown) =>
    typeof action === 'function' ? undefined : Reflect.apply(dispatch, undefined, [action]),
  );
});
afterEach(() => visit.end());

async function answer(days: readonly string[], hasMore: boolean): Promise<void> {
  const rows = await Promise.all(
    days.map((day, ActivityId) => sampleRecord(objectName, { ActivityId, ActivityStartDate: `${day}T12:00:00` })),
  );
  const page = Object.assign(new model.CollectionOfRows(), { rows, hasMore, querySuccessful: true });
  state.store.dispatch(Object.assign(actions.fetchObjectsSuccess(key, page, { objectName }), { stage: 'final' }));
}

it.each([
  // Loads 30 days after March 10, and then 30 more.
  ['all appointments', false, '2026-04-09', '2026-05-09'],
  // The last appointment in the answer is on March 20, so the next 30 days start there.
  ['only some appointments', true, '2026-03-20', '2026-04-19'],
])('continues after the last complete day when an answer contains %s', async (_, hasMore, end, next) => {
  const range = new CalendarRange(visit, objectName, true, () => {});
  range._fetchObjects(new Date(2026, 2, 10));
  await answer(['2026-03-02', '2026-03-20'], hasMore);
  expect([range.status.value, toDayKey(range.endDate)]).toEqual(['loaded', end]);
  range.fetchNextAppts();
  // This answer is complete, so the end moves by a full 30 days from wherever it was: April 9
  // becomes May 9, and March 20 becomes April 19.
  await answer(['2026-03-02', '2026-03-20', '2026-04-08'], false);
  expect(toDayKey(range.endDate)).toBe(next);
});

it('continues backwards from the earliest complete day', async () => {
  const range = new CalendarRange(visit, objectName, true, () => {});
  range._fetchObjects(new Date(2026, 2, 10));
  await answer(['2026-03-02'], false);
  expect(toDayKey(range.startDate)).toBe('2026-02-23');
  range.fetchPreviousAppts();
  // For earlier days, the latest appointments come first.
  await answer(['2026-02-22', '2026-02-19', '2026-03-02'], true);
  // February 19 is where the answer was cut off, so it may lack appointments. The start is
  // inclusive, so it becomes the day after.
  expect(toDayKey(range.startDate)).toBe('2026-02-20');
  range.fetchPreviousAppts();
  await answer(['2026-02-19', '2026-02-22', '2026-03-02'], false);
  expect(toDayKey(range.startDate)).toBe('2026-02-05');
});

it("shows an appointment that was just sent, even if the device's answer is older", async () => {
  const shown: unknown[] = [];
  const range = new CalendarRange(visit, objectName, true, (rows) => {
    shown.push(rows.map((row) => row.get('ActivityId')));
  });
  range._fetchObjects(new Date(2026, 2, 10));
  const [known, sent] = await Promise.all([1, 2].map((ActivityId) => sampleRecord(objectName, { ActivityId })));
  // One row is needed here: before the final stage, an answer without rows doesn't count, and
  // nothing would be passed on.
  const page = Object.assign(new model.CollectionOfRows(), { rows: [known], createdSince: [sent] });
  state.store.dispatch(Object.assign(actions.fetchObjectsSuccess(key, page, { objectName }), { stage: 'device' }));
  expect(shown).toEqual([[2, 1]]);
});
