/*
 * Checks the calculations behind the time wheels without a DOM: reading a pattern, building the
 * lines of a wheel, finding an enabled line and parsing a step size. Cases for wheel lines
 * override parts of shared settings and compare the result as compact text.
 */
import { expect, test } from 'vitest';
import { parseTimeIncrement } from './timeIncrement.ts';
import {
  _getTimePositioning,
  nearestEnabled,
  type TimeSettings,
  type WheelName,
  wheelItems,
} from './timeWheelsModel.ts';

// Quoted text must be dropped before letters are read: the "h" in 'Uhr' would otherwise make two
// hour letters, and the hours would count as padded. For "ar-EG", "hma" becomes "mha".
test.each([
  ['h:mm a', 'en', { wheelOrder: 'hma', hours: 'h', areHoursPadded: false }],
  ['HH:mm', 'de', { wheelOrder: 'hm', hours: 'H', areHoursPadded: true }],
  ["a h 'Uhr' mm", 'ko', { wheelOrder: 'ahm', hours: 'h', areHoursPadded: false }],
  ['h:mm a', 'ar-EG', { wheelOrder: 'mha', hours: 'h', areHoursPadded: false }],
])('finds the wheels for %s in %s', (pattern, locale, expected) => {
  expect(_getTimePositioning(pattern, locale)).toEqual(expected);
});

/**
 * Without limits the whole day is allowed. The initial 10:07 lies between two steps of 15 minutes,
 * so the minute wheel gets an extra line, 07.
 */
const makeSettings = (changes: Partial<TimeSettings> = {}): TimeSettings => ({
  wheelOrder: 'hma',
  hours: 'h',
  areHoursPadded: false,
  increment: { hourIncr: 0, minuteIncr: 15 },
  initial: 10 * 60 + 7,
  dayPeriods: { am: 'AM', pm: 'PM' },
  writeNumber: (value, digits) => String(value).padStart(digits, '0'),
  ...changes,
});

/**
 * Writes "-" before disabled lines and brackets around the current one.
 */
function describeItems(wheel: WheelName, time: number, timeSettings: TimeSettings): string {
  return wheelItems(wheel, time, timeSettings)
    .map(({ text, isDisabled, isCurrent }) => `${isDisabled ? '-' : ''}${isCurrent ? `[${text}]` : text}`)
    .join(' ');
}

// In the linked case a step is 5 * 60 + 30 = 330 minutes, so the day has lines at 0, 330, 660, 990
// and 1320. None is current, because 90 isn't among them.
test.each<[string, WheelName, number, Partial<TimeSettings>, string]>([
  ['the initial time is included even if it is between two steps', 'm', 607, {}, '00 [07] 15 30 45'],
  ['the initial time stays when the wheel is turned', 'm', 615, {}, '00 07 [15] 30 45'],
  ['noon', 'h', 720, {}, '[12] 1 2 3 4 5 6 7 8 9 10 11'],
  ['24 hours', 'h', 780, { hours: 'H', increment: { hourIncr: 6, minuteIncr: 0 }, initial: 780 }, '0 6 12 [13] 18'],
  ['AM and PM', 'a', 780, { max: 800 }, 'AM [PM]'],
  ['AM is disabled if the minimum is after noon', 'a', 780, { min: 725 }, '-AM [PM]'],
  ['times outside the limits are disabled', 'm', 607, { min: 610 }, '-00 -[07] 15 30 45'],
  ['linked hours and minutes', 'm', 90, { increment: { hourIncr: 5, minuteIncr: 30 }, initial: 330 }, '00 30 00 30 00'],
  [
    'an invalid step counts as one minute',
    'm',
    3,
    { increment: { hourIncr: 0, minuteIncr: Number.NaN }, initial: 3 },
    '00 01 02 [03]',
  ],
])('wheel items: %s', (_, wheel, time, changes, expected) => {
  // Compares only the beginning, so that long wheels can be given by their first lines.
  expect(describeItems(wheel, time, makeSettings(changes)).slice(0, expected.length)).toBe(expected);
});

test('an hour that is only partly allowed moves the minutes into the limits', () => {
  const timeSettings = makeSettings({ min: 9 * 60 + 30 });
  const items = wheelItems('h', 10 * 60 + 7, timeSettings);
  // Hour 9 covers 540 to 599 and reaches the minimum of 570, so 9:07 moves to 9:30. Hour 8 ends at
  // 539.
  expect([items[9]?.time, items[9]?.isDisabled, items[8]?.isDisabled]).toEqual([570, false, true]);
  expect([nearestEnabled(items, 3, -1), nearestEnabled(items, 11, 1)]).toEqual([9, 11]);
});

test('parses time increments, and rejects invalid ones', () => {
  expect(parseTimeIncrement('00:30:00:000')).toEqual({
    hourIncr: 0,
    minuteIncr: 30,
    secondIncr: 0,
    millisecondIncr: 0,
  });
  expect(() => parseTimeIncrement('00:00:00:000')).toThrow('timeIncrement must have a non 00:00:00:000 value');
  expect(() => parseTimeIncrement('00:30')).toThrow('timeIncrement value should be in the format of hh:mm:ss:SSS');
});
