/*
 * Checks on which days appointments appear, which times their cards show, how they are sorted and
 * whether they are ahead or over, in several time zones. Each test sets the zone of the browser
 * first, since the tested functions work with local dates.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { isAhead, isOver } from '../../templates/values/activityTimes.ts';
import { readTimes } from './appointmentCard.ts';
import { arrangeByDay, daysOf, removeDuplicatePtqAndSort } from './appointmentRows.ts';

useOfflineApp();

// Runs in Chromium, since the worker threads of Node tests can't change their time zone.
const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
// Keeps the zone of one test from carrying over to the next.
afterEach(() => travelTo(''));

const [dublin, sydney, apia] = ['Europe/Dublin', 'Australia/Sydney', 'Pacific/Apia'];
const losAngeles = 'America/Los_Angeles';

const row = (Subject: string, ActivityStartDate: string, ActivityEndDate: string) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate },
});
/**
 * An all-day appointment runs from midnight to the last second of the day in UTC, whatever the
 * user's zone. Read as plain moments, it would last from 10:00 on July 1 to 9:59 on July 2 in
 * Sydney, and so take up two days.
 */
const fair = row('Fair', '2026-07-01T00:00:00+00:00', '2026-07-01T23:59:59+00:00').currentValues;

// An end at midnight doesn't add a day: the last day is that of the millisecond before. At the
// clock change, 23:30 UTC on March 29 is 0:30 on March 30 in Dublin, hence the third day. With the
// offset of -0700, 20:00 on March 10 is 3:00 on March 11.
test.for([
  { zone: dublin, of: 'over midnight', from: '2026-03-10T22:00Z', to: '2026-03-11T02:00Z', days: '10 11' },
  { zone: dublin, of: 'until midnight', from: '2026-03-10T22:00Z', to: '2026-03-11T00:00Z', days: '10' },
  // Summer time begins on March 29. From then on, midnight in Dublin is an hour earlier in UTC.
  { zone: dublin, of: 'over the clock change', from: '2026-03-28T23:30Z', to: '2026-03-29T23:30Z', days: '28 29 30' },
  {
    zone: dublin,
    of: 'with another UTC offset',
    from: '2026-03-10T20:00-0700',
    to: '2026-03-10T21:00-0700',
    days: '11',
  },
  { zone: dublin, of: 'beyond the loaded days', from: '2026-08-30T10:00Z', to: '2026-09-09T10:00Z', days: '30 31' },
  { zone: sydney, of: 'in the morning', from: '2026-03-10T22:00Z', to: '2026-03-11T02:00Z', days: '11' },
  { zone: sydney, of: 'all day', from: fair.ActivityStartDate, to: fair.ActivityEndDate, days: '01' },
  { zone: apia, of: 'all day', from: fair.ActivityStartDate, to: fair.ActivityEndDate, days: '01' },
])('shows an appointment ($of) on the right days in $zone', async ({ zone, from, to, days }) => {
  await travelTo(zone);
  const visit = row('Visit', from, to);
  // September 1 is the first day that isn't loaded, so an appointment until September 9 stops at
  // August 31.
  const entries = arrangeByDay([visit], '2026-09-01');
  expect(entries.map(({ day }) => day.slice(8)).join(' ')).toBe(days);
  // Without an end, `daysOf` returns only the first day, which the month view marks.
  expect(daysOf(visit, '')).toEqual(entries.slice(0, 1).map(({ day }) => day));
});

test.for([
  { from: '2026-03-10T22:00Z', to: '2026-03-11T00:00Z', times: ['10:00 PM 12:00 AM'] },
  { from: '2026-03-10T22:00Z', to: '2026-03-11T02:00Z', times: ['10:00 PM', 'Until 2:00 AM'] },
  { from: '2026-03-10T10:00Z', to: '2026-03-12T00:00Z', times: ['10:00 AM', 'All day'] },
  { from: '2026-03-10T00:00Z', to: '2026-03-11T00:00Z', times: ['All day'] },
])('an appointment from $from to $to shows $times', async ({ from, to, times }) => {
  await travelTo(dublin);
  const visit = row('Visit', from, to);
  // An all-day card has an empty second line, which `trim` removes. Formatted times may contain a
  // special space before "PM", so each kind of space is replaced by a plain one.
  const shown = arrangeByDay([visit], '2026-09-01').map(({ day }) =>
    readTimes(visit, day).join(' ').trim().replaceAll(/\s/g, ' '),
  );
  expect(shown).toEqual(times);
});

test('sorts an all-day appointment before the others of its day', async () => {
  await travelTo(sydney);
  // Begins at 7:00 on July 1 in Sydney. Midnight UTC is 10:00 there, so breakfast would come first
  // if the fair weren't moved to local midnight.
  const breakfast = row('Breakfast', '2026-06-30T21:00Z', '2026-06-30T22:00Z');
  const sorted = removeDuplicatePtqAndSort([breakfast, { currentValues: fair }]);
  expect(sorted.map(({ currentValues }) => currentValues.Subject)).toEqual(['Fair', 'Breakfast']);
});

// In Los Angeles, 2:00 UTC on July 1 is still 19:00 on June 30, so the fair is ahead although its
// day has begun in UTC.
test.for([
  { zone: losAngeles, time: 'the evening before', now: '2026-07-01T02:00Z', expected: 'ahead' },
  { zone: losAngeles, time: 'the evening of its day', now: '2026-07-02T02:00Z', expected: 'now' },
  { zone: losAngeles, time: 'the next morning', now: '2026-07-02T14:00Z', expected: 'over' },
  { zone: sydney, time: 'the morning of its day', now: '2026-06-30T21:00Z', expected: 'now' },
  { zone: sydney, time: 'the next morning', now: '2026-07-01T21:00Z', expected: 'over' },
])('in $zone, an all-day appointment is "$expected" on $time', async ({ zone, now, expected }) => {
  await travelTo(zone);
  const moment = new Date(now);
  // What is neither ahead nor over is taking place now.
  expect(isAhead(fair, moment) ? 'ahead' : isOver(fair, moment) ? 'over' : 'now').toBe(expected);
});
