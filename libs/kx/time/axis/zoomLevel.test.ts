/*
 * Checks the calculations behind the axis that need no drawing: sampling and measuring zoom
 * levels, placing labels, dashing borders, and converting between times and positions. Spies count
 * the calls where the amount of work matters, and the other tests compare results with numbers
 * that can be worked out by hand.
 */
import { expect, test, vi } from 'vitest';
import { getBorderDashes } from './borderDashes.ts';
import { placeLabel } from './labelPlaces.ts';
import { TimeAxisCalendar } from './timeAxisCalendar.ts';
import { TimeAxisUtils } from './timeAxisUtils.ts';
import { measureZoomLevel, sampleIntervals } from './zoomLevel.ts';

const DAY = 86_400_000;

test('measures a year of seconds by a small sample, on vertical axes as well', () => {
  const calendar = new TimeAxisCalendar();
  const range = { start: new Date(2024, 0, 1).getTime(), end: new Date(2025, 0, 1).getTime() };
  // Wraps the real calendar, so the intervals are genuine and the number of steps can still be
  // counted.
  const getNextDate = vi.fn<(time: number) => Date>((time) => calendar.getAdjacentStart(time, 'seconds', 'next'));
  const sample = sampleIntervals(
    { adjustDate: (time) => calendar.adjustDate(time, 'seconds'), getNextDate },
    'seconds',
    range,
  );
  // Four sections of the range, with at most 11 intervals each.
  expect(getNextDate.mock.calls.length).toBeLessThanOrEqual(44);
  const getWidth = vi.fn<() => number>(() => 80);
  const sizes = { getWidth, height: 20, minWidth: 50 };
  // 2024 is a leap year, hence 366 days.
  const count = 366 * 86_400;
  // On a vertical axis, the height of 20 counts: 1000 ms / 20 px is 50 ms per pixel, which makes
  // 20 pixels for each second. On a horizontal axis, the label width of 80 takes its place.
  expect(measureZoomLevel(range, sample, sizes, true)).toEqual({ length: 20 * count, count, width: 80 });
  expect(measureZoomLevel(range, sample, sizes, false)).toEqual({ length: 80 * count, count, width: 80 });
  // Two measurements of at most 44 intervals, with one width for each interval.
  expect(getWidth.mock.calls.length).toBeLessThanOrEqual(88);
});

test('leaves room for the label of the shortest interval', () => {
  // The widest label belongs to an interval of 31 days, not to the shortest. 29 days / 58 px is
  // half a day per pixel, so 290 days need 580 pixels.
  const sample = [31, 29, 31].map((days, index) => ({ start: index * 40 * DAY, end: (index * 40 + days) * DAY }));
  const sizes = { getWidth: (start: number) => (start === 0 ? 58 : 40), height: 20, minWidth: 50 };
  // The label of 58 px has to fit into the shortest interval of 29 days.
  expect(measureZoomLevel({ start: 0, end: 290 * DAY }, sample, sizes, false).length).toBe(580);
});

// The labels are 40 wide with a padding of 4, so they need 48 pixels. At the end of its interval,
// a label stops at 200 - 4 - 40 = 156.
test.each([
  ['is at the start of its interval', [100, 200], [0, 400], 'start', 104],
  ['is in the middle of its interval', [100, 200], [0, 400], 'center', 130],
  ['stays in view', [100, 200], [120, 400], 'start', 124],
  ['leaves the view with the end of its interval', [100, 200], [190, 400], 'start', 156],
  ['is in the middle of the visible part', [100, 200], [0, 150], 'center', 105],
  ['is omitted without enough room', [100, 140], [0, 400], 'start', undefined],
  ['disappears with its interval', [100, 200], [200, 400], 'start', undefined],
] as const)('a label %s', (_, interval, view, position, expected) => {
  expect(placeLabel({ interval, size: 40, position }, view, 4)).toBe(expected);
});

test('draws only visible borders', () => {
  const dashes = (...visible: readonly boolean[]) =>
    getBorderDashes([500, 30, 500, 30].map((length, index) => ({ length, isVisible: visible[index] === true })));
  // A dash list starts with a visible part, so hidden sides at the beginning need a dash of 0. The
  // gap of 530 covers the first two sides.
  expect(dashes(false, false, true, false)).toBe('0,530,500,30');
  expect(dashes(true, true, true, true)).toBe('1060');
});

test('converts between times and positions, even without a length or a duration', () => {
  const { getDatePosition, getPositionDate } = TimeAxisUtils;
  // 1500 is a quarter of the way from 1000 to 3000, and 100 is a quarter of 400.
  expect(getDatePosition(1000, 3000, 1500, 400)).toBe(100);
  expect(getPositionDate(1000, 3000, 100, 400)).toBe(1500);
  expect([getDatePosition(1000, 1000, 1500, 400), getPositionDate(1000, 3000, 100, 0)]).toEqual([0, 1000]);
});
