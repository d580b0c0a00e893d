/*
 * Checks how lists cope with a repeating appointment appearing both as a series row and as rows
 * for its occurrences. Plain rows go through the list filters, while sample records go through the
 * functions that plan times from a rule. Changes still waiting to be sent are simulated by
 * dispatching a queue into the shared store, which the filters read on their next call. Some tests
 * depend on the order of their calls, because listed series are remembered in the runtime, and
 * because later steps alter or restore the same records.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { findDroppedAppointments } from './droppedAppointments.ts';
import { keepOneOfSeries, removeDuplicateInstance, removeSeries, showSeriesChanges } from './occurrences.ts';
import { showTimesOn } from './plannedSeries.ts';

useOfflineApp();

/**
 * The subject doubles as ActivityId unless `others` overrides it, so `master` and `otherMaster`
 * share the id "Round".
 */
const row = (Subject: string, ActivityStartDate: string, ActivityEndDate?: string, others = {}) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate, ...others },
});

const [nine, ten] = ['2026-03-10T09:00:00+00:00', '2026-03-10T10:00:00+00:00'];
/**
 * Without a RecurSeriesId, only its subject and times can link this occurrence to a series.
 */
const occurrence = row('Round', nine, ten, { RecurRecType: 'I' });
/**
 * Differs from `master` in subject and start, so only RecurSeriesId, equal to the ActivityId of
 * `master`, links the two.
 */
const movedOccurrence = row('Late round', ten, ten, { RecurRecType: 'I', RecurSeriesId: 'Round' });
const master = row('Round', nine, ten, { RecurRecType: 'S' });
const otherMaster = row('Round', nine, '2026-03-10T11:00:00+00:00', { RecurRecType: 'S' });
/**
 * Counts as old only if the real clock is at least two minutes past this creation date.
 * `newMaster` is the opposite: it stays new for two minutes after this module has loaded.
 */
const oldMaster = row('Rent', nine, ten, { RecurRecType: 'S', CreationDate: '2026-03-01T09:00:00+00:00' });
const newMaster = row('Rent', nine, ten, { RecurRecType: 'S', CreationDate: new Date().toISOString() });
/**
 * `isNew` prefers the first snapshot to the current values. Its type there isn't "S", so the
 * series counts as pending despite the old creation date.
 */
const pendingMaster = { ...oldMaster, snapshots: [{ ...oldMaster.currentValues, RecurRecType: null }] };
/**
 * A series without an end makes `removeDuplicateInstance` return before it compares subjects and
 * times.
 */
const openMaster = row('Talk', nine, undefined, { RecurRecType: 'S' });

// The second case lists "Round" as a series id, yet the third expects `master` to stay, so
// remembered ids must not carry over between cases. `master` has no creation date, which `isNew`
// treats as new.
test.for([
  {
    of: 'removes a series that looks like an occurrence',
    rows: [master, occurrence, otherMaster],
    remaining: [occurrence, otherMaster],
  },
  {
    of: 'removes a series whose first occurrence was moved',
    rows: [master, movedOccurrence, openMaster],
    remaining: [movedOccurrence, openMaster],
  },
  {
    of: 'keeps a series without occurrences only while it is new or pending',
    rows: [oldMaster, newMaster, pendingMaster, master],
    remaining: [newMaster, pendingMaster, master],
  },
  {
    of: 'keeps all series if one has no end',
    rows: [master, occurrence, openMaster],
    remaining: [master, occurrence, openMaster],
  },
])('removeDuplicateInstance $of', ({ rows, remaining }) => {
  expect(removeDuplicateInstance(rows)).toEqual(remaining);
});

test('removes a new series as soon as its first appointment has been listed, even if the user deletes that appointment later', () => {
  const first = row('Rent', nine, ten, { ActivityId: 'Rent 1', RecurRecType: 'I', RecurSeriesId: 'Rent' });
  // The order matters: the second call remembers "Rent" as listed, so the third drops the series
  // although no occurrence is passed any more.
  expect(removeDuplicateInstance([newMaster])).toEqual([newMaster]);
  expect(removeDuplicateInstance([newMaster, first])).toEqual([first]);
  expect(removeDuplicateInstance([newMaster])).toEqual([]);
});

test('removes every series from the calls to log, even if none of its occurrences is listed', () => {
  expect(removeSeries([master, otherMaster, occurrence])).toEqual([occurrence]);
});

test('keeps only the next appointment of each series, or the last one if the series is over', () => {
  const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();
  // An end 0.1 days after the start makes each appointment 2.4 hours long.
  const ofSeries = (RecurSeriesId: string, day: number) =>
    row(`${RecurSeriesId} ${day}`, inDays(day), inDays(day + 0.1), { RecurRecType: 'I', RecurSeriesId });
  const next = ofSeries('Tour', 3);
  const last = ofSeries('Course', -2);
  const rows = [ofSeries('Tour', 10), last, ofSeries('Tour', -4), next, occurrence, ofSeries('Course', -9), master];
  // Sorted by start, a later row replaces the chosen one only while that one is over: Tour goes
  // from day -4 to 3 and stops before 10, Course from -9 to -2. Rows without a series id all stay,
  // and the result keeps the input order.
  expect(keepOneOfSeries(rows)).toEqual([last, next, occurrence, master]);
});

test("a series' page shows the times of the opened appointment, or of the first one", async () => {
  const series = await sampleRecord('appointments', {
    ...{ ActivityStartDate: '2027-01-05T08:00:00+00:00', ActivityEndDate: '2027-01-05T09:00:00+00:00' },
    ...{ RecurRecType: 'S', RecurTypeCode: 'WEEKLY', RecurFrequency: 1, RecurThuFlag: true, RecurNumberOfInstances: 3 },
  });
  const datesOn = (day?: string) => {
    const { ActivityStartDate, ActivityEndDate } = showTimesOn(series, day).currentValues;
    return [ActivityStartDate, ActivityEndDate];
  };
  // The series starts on Tuesday the 5th but repeats on Thursdays, so its first appointment is on
  // the 7th.
  expect(datesOn()).toEqual(['2027-01-07T08:00:00+00:00', '2027-01-07T09:00:00+00:00']);
  expect(datesOn('2027-01-14')).toEqual(['2027-01-14T08:00:00+00:00', '2027-01-14T09:00:00+00:00']);
  // With Tuesday added, the first appointment coincides with the start, so the same row comes back
  // instead of a copy. This changes `series`, so it has to come last.
  series.put('RecurTueFlag', true);
  expect(showTimesOn(series, undefined)).toBe(series);
});

test('finds the upcoming appointments that a new rule leaves out', async () => {
  // Only `Date` is faked, so real timers keep working for the awaited calls.
  vi.useFakeTimers({ now: new Date('2027-01-05T12:00'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  // Times without an offset are parsed as local, which matches the local `getDate` below. The hour
  // isn't padded, so it needs two digits.
  const toTimes = (day: string, hour: number) => ({
    ActivityStartDate: new Date(`${day}T${hour}:00`).toISOString(),
    ActivityEndDate: new Date(`${day}T${hour + 1}:00`).toISOString(),
  });
  const series = await sampleRecord('appointments', {
    ...{ RecurRecType: 'S', RecurTypeCode: 'WEEKLY', RecurFrequency: 1, RecurFriFlag: true, RecurNumberOfInstances: 4 },
    ...toTimes('2027-01-01', 10),
  });
  series.createSnapshot(true);
  const findWith = (changes: object, stored?: Parameters<typeof findDroppedAppointments>[1]) => {
    // Works on a copy, so that the changes of one case don't leak into the next.
    const changed = series.copy();
    for (const [name, value] of Object.entries(changes)) changed.put(name, value);
    const { firstStart, areLast } = findDroppedAppointments(changed, stored) ?? {};
    return firstStart && `${firstStart.getDate()}${areLast ? ' and all later ones' : ''}`;
  };
  const saturdays = { ...toTimes('2027-01-02', 15), RecurFriFlag: false, RecurSatFlag: true };
  // The old rule gives Fridays 1, 8, 15 and 22, and the 1st is over. Every second week leaves out
  // the 8th but keeps the 15th, so not all later ones go. Three appointments end on the 15th,
  // which drops the 22nd and everything after it.
  for (const [changes, dropped] of [
    [{ Subject: 'Order round' }, undefined],
    [toTimes('2027-01-01', 15), undefined],
    [saturdays, undefined],
    [toTimes('2027-01-15', 10), '8'],
    [{ RecurNumberOfInstances: 6 }, undefined],
    [{ RecurFrequency: 2 }, '8'],
    [{ RecurNumberOfInstances: 3 }, '22 and all later ones'],
    [{ RecurEndDate: '2027-01-15' }, '22 and all later ones'],
    [{ RecurTypeCode: '(none)' }, '8 and all later ones'],
  ] as const)
    expect(findWith(changes), JSON.stringify(changes)).toBe(dropped);
  // The user moved the appointment of the 8th to the 7th, so it no longer counts as dropped. The
  // 15th fits the two-week rule, which leaves the 22nd as the first one to go.
  const movedByUser = [toTimes('2027-01-07', 14), toTimes('2027-01-15', 10)];
  expect(findWith({ RecurFrequency: 2 }, movedByUser), 'keeps an appointment that was moved').toBe(
    '22 and all later ones',
  );
});

test('removes the occurrences of a series while its deletion is pending', () => {
  const write = { seqNo: 1, type: 'd', objectType: 'appointments', primaryKey: 'Round', row: null };
  const queue = (transactionStatus: 'pending' | 'failed') =>
    state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...write, transactionStatus }] });
  queue('pending');
  expect(removeDuplicateInstance([movedOccurrence, occurrence])).toEqual([occurrence]);
  expect(removeSeries([movedOccurrence, occurrence])).toEqual([occurrence]);
  // A failed deletion is neither pending nor in progress, so the occurrence shows again.
  queue('failed');
  expect(removeSeries([movedOccurrence, occurrence])).toEqual([movedOccurrence, occurrence]);
});

test("shows a series' pending changes in its appointments until the server has copied them", async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T12:00'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const toTimes = (day: number, from: string, to: string) => ({
    ActivityStartDate: new Date(`2026-03-${day}T${from}`).toISOString(),
    ActivityEndDate: new Date(`2026-03-${day}T${to}`).toISOString(),
  });
  const rule = { RecurRecType: 'S', RecurTypeCode: 'WEEKLY', RecurFrequency: 1, RecurNumberOfInstances: 3 };
  const series = await sampleRecord('appointments', {
    ActivityId: 1,
    ...rule,
    RecurTueFlag: true,
    Location: 'Limerick',
    ...toTimes(10, '09:00', '10:00'),
  });
  series.createSnapshot(true);
  const appointments = await Promise.all(
    [10, 17, 24].map((day) =>
      sampleRecord('appointments', {
        ActivityId: day,
        RecurSeriesId: 1,
        Location: 'Limerick',
        ...toTimes(day, '09:00', '10:00'),
      }),
    ),
  );
  // `findSeriesChanges` takes the old rule from the first snapshot of the queued row and the new
  // rule from its current values. Other fields, such as Location, reach the appointments only
  // through the `value` entries of the payload.
  const showWith = (changes: object, transactionStatus: 'pending' | 'failed' = 'pending') => {
    const row = series.copy();
    Object.assign(row.currentValues, changes);
    const modifiedPayload = Object.fromEntries(
      Object.entries(changes).map(([name, value]) => [name, { change: 'updated', value }]),
    );
    const write = { seqNo: 1, type: 'u', objectType: 'appointments', primaryKey: 1, row, modifiedPayload };
    state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...write, transactionStatus }] });
    return showSeriesChanges(appointments);
  };
  const describe = (rows: ReturnType<typeof showWith>) =>
    rows.map(({ currentValues: { Location, ActivityStartDate: start, ActivityEndDate: end } }) => {
      const [from, to] = [new Date(String(start)), new Date(String(end))];
      return `${from.getDate()} ${from.getHours()}-${to.getHours()} ${Location}`;
    });

  const moved = showWith({ Location: 'Cork' });
  expect(describe(moved)).toEqual(['10 9-10 Cork', '17 9-10 Cork', '24 9-10 Cork']);
  // Values taken over from the series must not look like edits of the appointment, or its next
  // save would send them.
  expect(moved.map((row) => 'getChanges' in row && row.getChanges())).toEqual([{}, {}, {}]);
  // One weekday per week is the same rhythm as before, so the nth appointment stays the nth: the
  // 17th becomes the 18th.
  const wednesdays = { ...toTimes(11, '14:00', '16:00'), RecurTueFlag: false, RecurWedFlag: true };
  expect(describe(showWith(wednesdays))).toEqual(['11 14-16 Limerick', '18 14-16 Limerick', '25 14-16 Limerick']);
  // Another rhythm is matched by day instead: the 17th isn't a date of the new rule and
  // disappears.
  expect(describe(showWith({ RecurFrequency: 2, RecurNumberOfInstances: 2 }))).toEqual([
    '10 9-10 Limerick',
    '24 9-10 Limerick',
  ]);
  const single = showWith({ RecurTypeCode: null });
  expect(describe(single)).toEqual(['10 9-10 Limerick']);
  expect(single[0]?.currentValues.RecurRecType, 'offers no choice between appointment and series').toBeNull();
  expect(showWith({ Location: 'Cork' }, 'failed')).toEqual(appointments);

  // The first appointment is over, and the user has moved the second one.
  vi.setSystemTime(new Date('2026-03-12T12:00'));
  // The record is changed in place, since `showWith` reads the same array. `original` allows
  // restoring it below.
  const [, second] = appointments;
  const original = { ...second?.currentValues };
  Object.assign(second?.currentValues ?? {}, { Location: 'Tralee', ...toTimes(18, '11:00', '12:00') });
  const all = { ...wednesdays, Location: 'Cork' };
  // The first appointment is over and stays as it was. The second differs from the old series in
  // place and time, so both of the user's values win.
  expect(describe(showWith(all))).toEqual(['10 9-10 Limerick', '18 11-12 Tralee', '25 14-16 Cork']);
  // Once the series no longer repeats, even the moved appointment goes, because the 18th lies
  // after the only remaining date.
  expect(describe(showWith({ RecurTypeCode: null }))).toEqual(['10 9-10 Limerick']);
  // The next appointment becomes the first one of the new rule.
  const later = { ...toTimes(25, '14:00', '16:00'), RecurTueFlag: false, RecurWedFlag: true };
  // One old appointment is over but none of the new rule, so positions shift by one: the third
  // takes the second new date, 1 April.
  expect(describe(showWith(later))).toEqual(['10 9-10 Limerick', '18 11-12 Tralee', '1 14-16 Limerick']);
  // Restores the second appointment and the clock, so that all three are unmoved and ahead again.
  Object.assign(second?.currentValues ?? {}, original);
  vi.setSystemTime(new Date('2026-03-01T12:00'));

  // If the device knows the series only from a list, its rule is missing.
  for (const values of [series.currentValues, series.getSnapshot(0)]) delete values?.RecurTypeCode;
  // Without a rule, appointments keep their day and take only the new time. The 10th would then
  // begin before the new start on the 11th, so it is left out.
  expect(describe(showWith(toTimes(11, '14:00', '15:00')))).toEqual(['17 14-15 Limerick', '24 14-15 Limerick']);
});
