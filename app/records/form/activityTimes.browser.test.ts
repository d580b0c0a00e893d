/*
 * Checks in Dublin's time zone that moves and series follow the clock on the wall, not elapsed
 * hours, when summer time begins or ends. The zone is set before the first test, as the dates are
 * converted with whatever zone the browser has at that moment.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { findNth, readRule, toTimes } from '../../templates/plannedSeries.ts';
import { handleEditEvents } from './activityTimes.ts';

// Runs in Chromium, since the worker threads of Node tests can't change their time zone.
const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
beforeAll(() => travelTo('Europe/Dublin'));
afterAll(() => travelTo(''));

// The clocks change at 1:00 on March 28 and at 2:00 on October 31.
test.each([
  ['into the night when summer time begins', ['2027-03-26T22:00Z', '2027-03-27T06:00Z'], '2027-03-27T22:00Z', '05:00'],
  ['out of this night', ['2027-03-27T22:00Z', '2027-03-28T05:00Z'], '2027-03-28T21:00Z', '05:00'],
  ['out of the night when it ends', ['2027-10-30T21:00Z', '2027-10-31T06:00Z'], '2027-10-31T22:00Z', '06:00'],
])('an appointment until 6:00 still ends at 6:00 when it moves %s', (_case, times, newStart, end) => {
  const [ActivityStartDate, ActivityEndDate] = times;
  const values = { ActivityStartDate, ActivityEndDate };
  const changes = handleEditEvents('appointments', 'ActivityStartDate', newStart, values);
  // The slice reads the UTC hour: 6:00 in Dublin is 05:00Z in summer and 06:00Z in winter. The
  // first move thus shortens the night from eight real hours to seven.
  expect({ ...values, ...changes }.ActivityEndDate?.slice(11, 16)).toBe(end);
});

test('a series of whole days keeps them whole if it begins when the clocks change', () => {
  const day = (date: string) => ({
    ActivityStartDate: `${date}T00:00:00+00:00`,
    ActivityEndDate: `${date}T23:59:59+00:00`,
  });
  const rule = readRule({ ...day('2027-03-28'), RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true });
  const second = findNth(rule, 2);
  // Occurrences count from 1, so the second is the day after the first. If none were found, the
  // comparison with undefined would fail.
  expect(second && toTimes(rule, second)).toEqual(day('2027-03-29'));
});
