import { expect, test } from 'vitest';
import { removeDuplicateInstance, removeSeries } from './occurrences.ts';

const row = (Subject: string, ActivityStartDate: string, ActivityEndDate?: string, others = {}) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate, ...others },
});

const [nine, ten] = ['2026-03-10T09:00:00+00:00', '2026-03-10T10:00:00+00:00'];
const occurrence = row('Round', nine, ten, { RecurRecType: 'I' });
const movedOccurrence = row('Late round', ten, ten, { RecurRecType: 'I', RecurSeriesId: 'Round' });
const master = row('Round', nine, ten, { RecurRecType: 'S' });
const otherMaster = row('Round', nine, '2026-03-10T11:00:00+00:00', { RecurRecType: 'S' });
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
