import { expect, test } from 'vitest';
import { parseTimeIncrement } from './timeIncrement.ts';
import {
  _getTimePositioning,
  nearestEnabled,
  type TimeSettings,
  type WheelName,
  wheelItems,
} from './timeWheelsModel.ts';

test.each([
  ['h:mm a', 'en', { wheelOrder: 'hma', hours: 'h', areHoursPadded: false }],
  ['HH:mm', 'de', { wheelOrder: 'hm', hours: 'H', areHoursPadded: true }],
  ["a h 'Uhr' mm", 'ko', { wheelOrder: 'ahm', hours: 'h', areHoursPadded: false }],
  ['h:mm a', 'ar-EG', { wheelOrder: 'mha', hours: 'h', areHoursPadded: false }],
])('the wheels for %s in %s', (pattern, locale, expected) => {
  expect(_getTimePositioning(pattern, locale)).toEqual(expected);
});

const settings = (changes: Partial<TimeSettings> = {}): TimeSettings => ({
  wheelOrder: 'hma',
  hours: 'h',
  areHoursPadded: false,
  increment: { hourIncr: 0, minuteIncr: 15 },
  initial: 10 * 60 + 7,
  dayPeriods: { am: 'AM', pm: 'PM' },
  writeNumber: (value, digits) => String(value).padStart(digits, '0'),
  ...changes,
});

function show(wheel: WheelName, time: number, of: TimeSettings): string {
  return wheelItems(wheel, time, of)
    .map(({ text, isDisabled, isCurrent }) => `${isDisabled ? '-' : ''}${isCurrent ? `[${text}]` : text}`)
    .join(' ');
}

test.each<[string, WheelName, number, Partial<TimeSettings>, string]>([
  ['a time between the steps stays', 'm', 607, {}, '00 [07] 15 30 45'],
  ['it can be turned back to', 'm', 615, {}, '00 07 [15] 30 45'],
  ['noon', 'h', 720, {}, '[12] 1 2 3 4 5 6 7 8 9 10 11'],
  ['24 hours', 'h', 780, { hours: 'H', increment: { hourIncr: 6, minuteIncr: 0 }, initial: 780 }, '0 6 12 [13] 18'],
  ['the half of the day', 'a', 780, { max: 800 }, 'AM [PM]'],
  ['a half that is over', 'a', 780, { min: 725 }, '-AM [PM]'],
  ['limits', 'm', 607, { min: 610 }, '-00 -[07] 15 30 45'],
  [
    'hours and minutes together',
    'm',
    90,
    { increment: { hourIncr: 5, minuteIncr: 30 }, initial: 330 },
    '00 30 00 30 00',
  ],
  ['no step at all', 'm', 3, { increment: { hourIncr: 0, minuteIncr: Number.NaN }, initial: 3 }, '00 01 02 [03]'],
])('%s', (_, wheel, time, changes, expected) => {
  expect(show(wheel, time, settings(changes)).slice(0, expected.length)).toBe(expected);
});

test('an hour that is allowed in part moves the minutes into the limits', () => {
  const of = settings({ min: 9 * 60 + 30 });
  const items = wheelItems('h', 10 * 60 + 7, of);
  expect([items[9]?.time, items[9]?.isDisabled, items[8]?.isDisabled]).toEqual([570, false, true]);
  expect([nearestEnabled(items, 3, -1), nearestEnabled(items, 11, 1)]).toEqual([9, 11]);
});

test('steps of time', () => {
  expect(parseTimeIncrement('00:30:00:000')).toEqual({
    hourIncr: 0,
    minuteIncr: 30,
    secondIncr: 0,
    millisecondIncr: 0,
  });
  expect(() => parseTimeIncrement('00:00:00:000')).toThrow('timeIncrement must have a non 00:00:00:000 value');
  expect(() => parseTimeIncrement('00:30')).toThrow('timeIncrement value should be in the format of hh:mm:ss:SSS');
});
