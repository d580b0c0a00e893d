/*
 * Checks the arithmetic of chart axes, the search for weekends and the names and order of the time
 * zones. The expected values are worked out by hand for a few fixed dates. The weekend test
 * changes the locale, which is shared by all tests here, so the hook below resets it after each
 * one.
 */
import { afterEach, expect, test } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import { TimeUtils } from '../../ids/kxtimeutils.ts';
import { getAvailableTimeZones } from '../../ids/kxtimezoneutils.ts';

/**
 * Resolves when the locale has called back, so that a test doesn't read the weekend days of the
 * previous locale.
 */
const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

afterEach(() => switchTo('en'));

test('a time is converted to a position on an axis, and back', () => {
  const [start, end] = ['2024-01-01T00:00:00Z', '2024-01-02T00:00:00Z'];
  const noon = Date.parse('2024-01-01T12:00:00Z');
  expect([noon, start].map((time) => TimeUtils.getPosition(time, start, end, 200))).toEqual([100, 0]);
  // An empty span gives 0 instead of a division by zero.
  expect(TimeUtils.getPosition(noon, start, start, 200)).toBe(0);
  expect(TimeUtils.getLength(noon, end, start, end, 200)).toBe(100);
  expect([100, 0].map((position) => TimeUtils.getDate(position, start, end, 200))).toEqual([noon, Date.parse(start)]);
  expect(TimeUtils.getDate(100, start, end, 0)).toBe(Date.parse(start));
});

// January 6, 2024 is a Saturday. In the second row the span starts on the Sunday after it, so that
// weekend has already begun and only the one of the 13th counts. In "fa" the weekend is the Friday
// alone, hence 1 day.
test.each([
  // Starts and ends on a Saturday, so it includes the starts of two weekends.
  ['en', new Date(2024, 0, 6), new Date(2024, 0, 13), [new Date(2024, 0, 6), new Date(2024, 0, 13)], 2],
  ['en', new Date(2024, 0, 7, 9), new Date(2024, 0, 14), [new Date(2024, 0, 13)], 2],
  ['ar-EG', new Date(2024, 0, 1), new Date(2024, 0, 8), [new Date(2024, 0, 5)], 2],
  ['fa', new Date(2024, 0, 1), new Date(2024, 0, 8), [new Date(2024, 0, 5)], 1],
  ['en', new Date(2024, 0, 7), new Date(2024, 0, 6), [], 2],
])('in the locale %s, finds the weekends between %s and %s', async (locale, start, end, weekends, days) => {
  await switchTo(locale);
  expect(TimeUtils.getWeekendReferenceObjects(start, end)).toEqual(
    weekends.map((from) => ({
      type: 'area',
      start: from.toISOString(),
      end: new Date(from.getTime() + days * 86_400_000 - 1).toISOString(),
    })),
  );
});

test('time zones are sorted by city', () => {
  const names = new Map(getAvailableTimeZones().map(({ id, displayName }) => [id, displayName]));
  expect(['UTC', 'America/New_York', 'America/Argentina/San_Juan'].map((id) => names.get(id))).toEqual([
    'UTC',
    'New York (America)',
    'San Juan (America/Argentina)',
  ]);
  // A map keeps the order of insertion, so its keys are in the order of the returned list.
  expect([...names.keys()].indexOf('America/New_York')).toBeLessThan([...names.keys()].indexOf('Asia/Tokyo'));
});
