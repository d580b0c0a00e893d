/*
 * Runs both series filters on small rows that share one start time, so that only the subject, the
 * end and RecurRecType decide which rows stay.
 */
import { expect, test } from 'vitest';
import { removeDuplicateInstance, removeSeries } from './occurrences.ts';

const row = (Subject: string, ActivityStartDate: string, ActivityEndDate?: string, others = {}) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate, ...others },
});

const [nine, ten] = ['2026-03-10T09:00:00+00:00', '2026-03-10T10:00:00+00:00'];
const occurrence = row('Round', nine, ten, { RecurRecType: 'I' });
const master = row('Round', nine, ten, { RecurRecType: 'S' });
/**
 * Ends at 11:00 instead of 10:00, so its subject, start and end together match no occurrence, and
 * it stays.
 */
const otherMaster = row('Round', nine, '2026-03-10T11:00:00+00:00', { RecurRecType: 'S' });
/**
 * Without an end, this one row makes removeDuplicateInstance return all rows unchanged, even the
 * master that equals the occurrence.
 */
const openMaster = row('Talk', nine, undefined, { RecurRecType: 'S' });

test.for([
  { of: 'equal to an occurrence goes', rows: [master, occurrence, otherMaster], left: [occurrence, otherMaster] },
  { of: 'stays where one has no end', rows: [master, occurrence, openMaster], left: [master, occurrence, openMaster] },
])('the master of a series that is $of', ({ rows, left }) => {
  expect(removeDuplicateInstance(rows)).toEqual(left);
});

test('no series is left among calls, also when its own occurrence has gone', () => {
  expect(removeSeries([master, otherMaster, occurrence])).toEqual([occurrence]);
});
