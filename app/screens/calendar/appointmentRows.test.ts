import { afterEach, beforeEach, expect, test } from 'vitest';
import { arrangeByDay, removeDuplicateInstance, removeDuplicatePtqAndSort } from './appointmentRows.ts';

const row = (Subject: string, ActivityStartDate: string, ActivityEndDate?: string, others = {}) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate, ...others },
});
const subjects = (rows: readonly ReturnType<typeof row>[]) => rows.map(({ currentValues }) => currentValues.Subject);

const [nine, ten] = ['2026-03-10T09:00:00+00:00', '2026-03-10T10:00:00+00:00'];
const occurrence = row('Round', nine, ten, { RecurRecType: 'I' });
const master = row('Round', nine, ten, { RecurRecType: 'S' });
const otherMaster = row('Round', nine, '2026-03-10T11:00:00+00:00', { RecurRecType: 'S' });
const openMaster = row('Talk', nine, undefined, { RecurRecType: 'S' });

test.for([
  { of: 'equal to an occurrence goes', rows: [master, occurrence, otherMaster], left: [occurrence, otherMaster] },
  { of: 'stays where one has no end', rows: [master, occurrence, openMaster], left: [master, occurrence, openMaster] },
])('the master of a series that is $of', ({ rows, left }) => {
  expect(removeDuplicateInstance(rows)).toEqual(left);
});

test('what waits for the server shows once, and where its time belongs', () => {
  const waiting = (time: string) =>
    row(`New at ${time}`, `2026-03-10T${time}:00+00:00`, '', { ActivityId: `((${time}` });
  const rows = [
    row('Nine', nine),
    row('Ten', ten),
    waiting('09:30'),
    waiting('09:30'),
    waiting('12:00'),
    waiting('10:00'),
  ];
  const sorted = removeDuplicatePtqAndSort(rows);
  expect(subjects(sorted)).toEqual(['Nine', 'New at 09:30', 'Ten', 'New at 10:00', 'New at 12:00']);
});

const zone = process.env.TZ;
beforeEach(() => {
  process.env.TZ = 'Europe/Dublin';
});
afterEach(() => {
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
});

test.for([
  { of: 'on one day', from: nine, to: ten, days: ['2026-03-10'] },
  { of: 'over midnight', from: '2026-03-10T22:00Z', to: '2026-03-11T02:00Z', days: ['2026-03-10', '2026-03-11'] },
  { of: 'until midnight', from: '2026-03-10T22:00Z', to: '2026-03-11T00:00Z', days: ['2026-03-10'] },
  // Clocks go forward on 29 March, and midnight is an hour earlier in Greenwich from then on.
  {
    of: 'over a change of the clocks',
    from: '2026-03-28T23:30Z',
    to: '2026-03-29T22:59Z',
    days: ['2026-03-28', '2026-03-29'],
  },
  { of: 'written in another zone', from: '2026-03-10T20:00-0700', to: '2026-03-10T21:00-0700', days: ['2026-03-11'] },
  { of: 'for a whole day', from: '2026-07-01T00:00:00+00:00', to: '2026-07-01T23:59:59+00:00', days: ['2026-07-01'] },
  {
    of: 'past the loaded days',
    from: '2026-08-30T10:00Z',
    to: '2026-09-09T10:00Z',
    days: ['2026-08-30', '2026-08-31'],
  },
])('an appointment $of stands on its days', ({ from, to, days }) => {
  const entries = arrangeByDay([row('Visit', from, to)], '2026-09-01', days.slice(0, 1));
  expect(entries.map(({ day }) => day)).toEqual(days);
});
