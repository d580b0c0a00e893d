import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Runtime, state } from 'vkcore';
import { removeDuplicateInstance, removeSeries } from './occurrences.ts';

beforeEach(async () => void new Runtime(await new SimulatedPhone().start()).start());
afterEach(() => Runtime.current.end());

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
