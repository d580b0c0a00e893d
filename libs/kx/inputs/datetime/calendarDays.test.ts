/*
 * Checks the calendar's logic without rendering anything: day arithmetic, week numbers, the choice
 * of displayed months, year ranges and keyboard commands. Days are written as ISO strings, read
 * with readDay and, where a day is the result, compared as strings again, which keeps the tables
 * readable.
 */
import { describe, expect, it, test } from 'vitest';
import { type CalendarCommand, type CalendarView, commandOf } from './calendarKeys.ts';
import { _getYearRange, _isInRange, chooseMonths } from './calendarRange.ts';
import { monthNumber, moveDay, type Period, readDay, toIsoDate, weekNumber } from './day.ts';

// A day that the target month lacks becomes its last day, so January 31 moves to February 29 in
// 2024 but to February 28 in 2026. Moves end at 9999-12-31, and years below 100 are taken
// literally.
test.each<[string, number, Period, string]>([
  ['2024-01-31', 1, 'M', '2024-02-29'],
  ['2026-01-31', 1, 'M', '2026-02-28'],
  ['2024-02-29', 1, 'Y', '2025-02-28'],
  ['2024-02-28', 1, 'D', '2024-02-29'],
  ['2026-12-31', 1, 'D', '2027-01-01'],
  ['2026-03-01', -1, 'D', '2026-02-28'],
  ['2026-01-15', -1, 'M', '2025-12-15'],
  ['0099-12-31', 1, 'D', '0100-01-01'],
  ['9999-12-31', 1, 'D', '9999-12-31'],
])('moves %s by %i %s to %s', (from, offset, period, to) => {
  expect(toIsoDate(moveDay(readDay(from), offset, period))).toBe(to);
});

// The numbers fit the Thursday of each week. The week from 2024-12-30 contains Thursday, January
// 2, 2025, so it is week 1. 2027-01-03 is a Sunday, so weeks needn't begin on Monday.
test.each([
  ['2026-12-28', 53],
  ['2027-01-03', 1],
  ['2024-12-30', 1],
  ['2026-03-09', 11],
])('the week that begins on %s has the number %i', (day, week) => {
  expect(weekNumber(readDay(day))).toBe(week);
});

describe('the displayed months', () => {
  const chooseFor = (
    day: string,
    request: { shown?: string; count?: number; position?: number; min?: string; max?: string },
  ) => {
    const { shown, count = 1, position = 0, min, max } = request;
    const displayed = chooseMonths(readDay(day), {
      firstShownMonth: shown ? monthNumber(readDay(shown)) : undefined,
      count,
      position,
      min: min ? readDay(min) : undefined,
      max: max ? readDay(max) : undefined,
    });
    // January 2026 is month 0 in the table below.
    return [displayed.firstMonth - monthNumber(readDay('2026-01-01')), toIsoDate(displayed.focusedDay)];
  };

  // Limits apply to whole months: with a maximum of February 10, the focus still lands on February
  // 28. With three months and a maximum in May, the first month is 4 - 3 + 1 = 2, which is March.
  // The position is ignored when the shown months already include the focused one.
  it.each<[string, Parameters<typeof chooseFor>[1], [number, string]]>([
    ['2026-05-31', {}, [4, '2026-05-31']],
    ['2026-05-31', { max: '2026-02-10' }, [1, '2026-02-28']],
    ['2026-01-10', { min: '2026-03-10' }, [2, '2026-03-10']],
    ['2026-05-10', { max: '9999-12-31', min: '0001-01-01' }, [4, '2026-05-10']],
    ['2026-05-10', { count: 3, position: 1 }, [3, '2026-05-10']],
    ['2026-05-10', { count: 3, position: 1, shown: '2026-03-01' }, [2, '2026-05-10']],
    ['2026-05-10', { count: 3, max: '2026-05-20' }, [2, '2026-05-10']],
  ])('are chosen for the focused day %s with %o', (day, request, expected) => {
    expect(chooseFor(day, request)).toEqual(expected);
  });
});

// The displayed year is 2024 and the current one 2026, so "c-10" gives 2014 but "-2" gives 2024.
// An empty side stands for the current year.
test('returns the years that can be chosen', () => {
  const limits = { min: readDay('2020-05-01'), max: readDay('2028-01-01') };
  expect([
    _getYearRange('c-10:c+10', 2024, 2026, {}),
    _getYearRange('c-10:c+10', 2024, 2026, limits),
    _getYearRange('-2:+1', 2024, 2026, {}),
    _getYearRange('1990:', 2024, 2026, {}),
  ]).toEqual([
    [2014, 2034],
    [2020, 2028],
    [2024, 2027],
    [1990, 2026],
  ]);
});

// Sides that start with "c" or are empty parse to NaN. Comparisons with NaN are false, so such
// sides exclude nothing. The limits themselves are still allowed days.
test.each([
  ['c-10:c+10', {}, true],
  ['+1:+5', {}, false],
  ['1990:', {}, true],
  ['1990:2025', {}, false],
  ['c-10:c+10', { max: readDay('2026-03-09') }, false],
  ['c-10:c+10', { min: readDay('2026-03-10'), max: readDay('2026-03-10') }, true],
])('with the years %s and the limits %o, today can be chosen: %s', (yearRange, limits, expected) => {
  expect(_isInRange(readDay('2026-03-10'), yearRange, limits)).toBe(expected);
});

const move = (offset: number, period: Period): CalendarCommand => ({ kind: 'move', offset, period });

// A normal step has 2 months here and a big one 12. 'none' differs from undefined: the calendar
// handles the key, but nothing moves.
test.each<[string, CalendarView, CalendarCommand | undefined]>([
  ['ArrowLeft', 'day', move(-1, 'D')],
  ['Alt ArrowLeft', 'day', move(-2, 'M')],
  ['Ctrl Alt ArrowRight', 'day', move(12, 'M')],
  ['ArrowDown', 'day', move(7, 'D')],
  ['PageUp', 'day', move(-2, 'M')],
  ['Alt PageDown', 'day', move(1, 'Y')],
  ['Ctrl Alt PageDown', 'month', move(12, 'M')],
  ['ArrowUp', 'month', move(-3, 'M')],
  ['ArrowDown', 'year', move(3, 'Y')],
  ['PageDown', 'year', { kind: 'none' }],
  ['Alt PageDown', 'year', move(1, 'Y')],
  ['Ctrl Alt t', 'year', { kind: 'today' }],
  ['t', 'day', undefined],
  ['Tab', 'day', undefined],
])('finds the command for %s in the %s view', (keys, view, expected) => {
  const key = keys.split(' ').at(-1) ?? '';
  const press = { key, altKey: keys.includes('Alt'), ctrlKey: keys.includes('Ctrl') };
  expect(commandOf(view, press, { isRtl: false, step: 2, bigStep: 12 })).toEqual(expected);
  // In right-to-left layouts the side arrows swap roles, so the right arrow must give the same
  // command there.
  if (key !== 'ArrowLeft') return;
  const mirrored = commandOf(view, { ...press, key: 'ArrowRight' }, { isRtl: true, step: 2, bigStep: 12 });
  expect(mirrored).toEqual(expected);
});
