/*
 * Checks how a spoken day of the month moves to a record's month, with the clock fixed because the
 * outcome depends on today. Both rows use the same dates, so only `isFromToday` decides the
 * result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isObject } from '../../runtime/isObject.ts';
import { valuesOf } from './entities.ts';
import { moveToRecord } from './recordDays.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 0, 2, 15) }));
afterEach(() => void vi.useRealTimers());

const toDay = (value: unknown) => new Date(Number(value)).toDateString();

test.each([
  ['a task', true, 'Mon Jan 11 2027'],
  ['an appointment, whose day stays near the present one', false, undefined],
])('on January 2, "the 11th" for %s of January 27 is: %s', (_, isFromToday, expected) => {
  const [startDate, endDate] = [new Date(2027, 0, 11), new Date(2027, 0, 11, 23, 59)].map(Number);
  const values = { DATE: [{ startDate, endDate, repeats: 'month' }], fullEntityMatches: {} };
  // January 27 is 16 days after January 11 but 15 before February 11, so the nearer-day rule gives
  // no answer.
  const moved = moveToRecord(values, Number(new Date(2027, 0, 27)), isFromToday);
  const [day] = moved ? valuesOf(moved, 'DATE') : [];
  expect(isObject(day) ? toDay(day.startDate) : undefined).toBe(expected);
});
