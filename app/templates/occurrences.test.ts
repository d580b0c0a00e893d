import { expect, test } from 'vitest';
import { state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { removeDuplicateInstance, removeSeries, showSeriesChanges } from './occurrences.ts';

useOfflineApp();

const row = (Subject: string, ActivityStartDate: string, ActivityEndDate?: string, others = {}) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate, ...others },
});

const [nine, ten] = ['2026-03-10T09:00:00+00:00', '2026-03-10T10:00:00+00:00'];
const occurrence = row('Round', nine, ten, { RecurRecType: 'I' });
const movedOccurrence = row('Late round', ten, ten, { RecurRecType: 'I', RecurSeriesId: 'Round' });
const master = row('Round', nine, ten, { RecurRecType: 'S' });
const otherMaster = row('Round', nine, '2026-03-10T11:00:00+00:00', { RecurRecType: 'S' });
const oldMaster = row('Rent', nine, ten, { RecurRecType: 'S', CreationDate: '2026-03-01T09:00:00+00:00' });
const newMaster = row('Rent', nine, ten, { RecurRecType: 'S', CreationDate: new Date().toISOString() });
const pendingMaster = { ...oldMaster, snapshots: [{ ...oldMaster.currentValues, RecurRecType: null }] };
const openMaster = row('Talk', nine, undefined, { RecurRecType: 'S' });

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

test('removes a new series once its first appointment was listed, even if the user has deleted that', () => {
  const first = row('Rent', nine, ten, { ActivityId: 'Rent 1', RecurRecType: 'I', RecurSeriesId: 'Rent' });
  expect(removeDuplicateInstance([newMaster])).toEqual([newMaster]);
  expect(removeDuplicateInstance([newMaster, first])).toEqual([first]);
  expect(removeDuplicateInstance([newMaster])).toEqual([]);
});

test('removes every series from the calls to log, even if its own occurrence is gone', () => {
  expect(removeSeries([master, otherMaster, occurrence])).toEqual([occurrence]);
});

test('removes the occurrences of a series that the user has deleted, until the server has done so', () => {
  const write = { seqNo: 1, type: 'd', objectType: 'appointments', primaryKey: 'Round', row: null };
  const queue = (transactionStatus: 'pending' | 'failed') =>
    state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...write, transactionStatus }] });
  queue('pending');
  expect(removeDuplicateInstance([movedOccurrence, occurrence])).toEqual([occurrence]);
  expect(removeSeries([movedOccurrence, occurrence])).toEqual([occurrence]);
  queue('failed');
  expect(removeSeries([movedOccurrence, occurrence])).toEqual([movedOccurrence, occurrence]);
});

test("shows a series' new place in its appointments until the server has copied it", async () => {
  const values = { ActivityId: 2, RecurSeriesId: 1, Location: 'Limerick', ActivityStartDate: nine };
  const appointment = await sampleRecord('appointments', values);
  const modifiedPayload = {
    Location: { change: 'updated', value: 'Cork' },
    ActivityStartDate: { change: 'updated', value: ten },
  };
  const write = { seqNo: 1, type: 'u', objectType: 'appointments', primaryKey: 1, row: null, modifiedPayload };
  const showAt = (transactionStatus: 'pending' | 'failed') => {
    state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...write, transactionStatus }] });
    return showSeriesChanges([appointment])[0];
  };
  const shown = showAt('pending');
  expect([shown?.currentValues, shown?.getChanges()]).toEqual([{ ...values, Location: 'Cork' }, {}]);
  expect(showAt('failed')).toBe(appointment);
});
