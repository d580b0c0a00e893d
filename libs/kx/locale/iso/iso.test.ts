/*
 * Checks the helpers for ISO texts: splitting them into parts, finding their moment, converting
 * between formats, and reading or replacing fields. The clock is faked because a text without a
 * full date is completed from the current one. Expected moments of local texts are computed with
 * `Date`, so that they hold in any time zone of the machine.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CrvI18nUtils, IntlConverterUtils } from '../../ids/kxconverterutils-i18n.ts';

beforeEach(() => {
  // "T10:30" takes its whole date from this clock. The 31st is a deliberate edge case: "2023-02"
  // must not become February 31, and 28 is expected.
  vi.useFakeTimers({ now: new Date(2024, 0, 31, 9) });
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ['2024-02-29T10:20:30.5', [2024, 2, 29, 10, 20, 30, 500]],
  ['2024-02-29T10:20:30.123456+05:30', [2024, 2, 29, 10, 20, 30, 123]],
  ['T10:30', [2024, 1, 31, 10, 30, 0, 0]],
  ['2023-02', [2023, 2, 28, 0, 0, 0, 0]],
  ['-0044-03-15T24:00', [-44, 3, 15, 24, 0, 0, 0]],
])('%s is split into its parts', (text, parts) => {
  // A fraction is read by its digits' place, so ".5" is 500 milliseconds, and digits after the
  // third are dropped. Hour 24 stays 24 instead of moving to the next day.
  expect(CrvI18nUtils._IsoStrParts(text)).toEqual(parts);
});

test.each([
  ['2024-02-30T10:00:00', 'isoStringOutOfRange', { propertyName: 'day', value: 30, minValue: 1, maxValue: 29 }],
  ['2023-13-01', 'isoStringOutOfRange', { propertyName: 'month', value: 13, minValue: 1, maxValue: 12 }],
  ['T10:60', 'isoStringOutOfRange', { propertyName: 'minute', value: 60, minValue: 0, maxValue: 59 }],
  ['2024', 'invalidISOString', { isoStr: '2024' }],
  ['1/2/2024', 'invalidISOString', { isoStr: '1/2/2024' }],
])('%s throws %s', (text, errorCode, parameterMap) => {
  // `objectContaining` allows parameters beyond those in the row.
  const expected = { errorInfo: { errorCode, parameterMap: expect.objectContaining(parameterMap) } };
  expect(() => CrvI18nUtils._IsoStrParts(text)).toThrow(expect.objectContaining(expected));
  // `isoToDate` catches errors that carry error info, so the same text gives an invalid date
  // instead. `toEqual` treats two invalid dates as equal.
  expect(IntlConverterUtils.isoToDate(text)).toEqual(new Date(Number.NaN));
});

test.each([
  ['2024-01-05T10:00:00+05:30', 'offset', '+05:30', '2024-01-05T04:30:00.000Z'],
  ['2024-01-05T10:00:00-03:30', 'offset', '-03:30', '2024-01-05T13:30:00.000Z'],
  ['2024-01-05T10:00:00+0000', 'offset', '+0000', '2024-01-05T10:00:00.000Z'],
  ['2024-01-05T10:00:00Z', 'zulu', 'Z', '2024-01-05T10:00:00.000Z'],
  ['2024-01-05T10:00:00', 'local', '', new Date(2024, 0, 5, 10).toISOString()],
])('%s has the format %s, and the right moment', (text, format, timeZone, moment) => {
  const dateTime = '2024-01-05T10:00:00';
  expect(CrvI18nUtils.getISOStrFormatInfo(text)).toMatchObject({ format, timeZone, dateTime });
  expect(IntlConverterUtils.isoToDate(text).toISOString()).toBe(moment);
  // `isoToLocalDate` ignores the offset, so every row gives back the same clock time.
  expect(IntlConverterUtils.dateToLocalIso(IntlConverterUtils.isoToLocalDate(text))).toBe(dateTime);
});

test('a local date is written with milliseconds only if it has any', () => {
  // Zeros at the end of the fraction are dropped: 120 milliseconds are written as ".12", but 5 as
  // ".005". Seconds are written even if they are 0.
  const texts = [0, 5, 120, 500].map((ms) => IntlConverterUtils.dateToLocalIso(new Date(2024, 0, 1, 0, 0, 0, ms)));
  expect(texts.map((text) => text.slice('2024-01-01T00:00'.length))).toEqual([':00', ':00.005', ':00.12', ':00.5']);
});

test('a local text keeps its moment when it is converted to UTC, or gets an offset', () => {
  const text = '2024-07-01T10:00:00.5';
  const [zulu, offset] = [CrvI18nUtils.convertISOString(text, 'zulu'), CrvI18nUtils.convertISOString(text, 'offset')];
  expect(zulu).toMatch(/\.5Z$/);
  expect(offset).toMatch(/^2024-07-01T10:00:00\.5[+-]\d\d:\d\d$/);
  // `Date.parse` reads a date and time without an offset as local time, so all three texts must
  // stand for the same moment on any machine.
  expect([zulu, offset].map((converted) => Date.parse(converted))).toEqual(Array(2).fill(Date.parse(text)));
  expect(CrvI18nUtils.convertISOString('T10:00:00', 'zulu')).toBe('T10:00:00');
  // The numbers count minutes west of UTC, so -330 becomes "+05:30". Minutes that aren't 0 are
  // written even though the last argument doesn't ask for them.
  expect([-330, 0, 210].map((minutes) => CrvI18nUtils.getTimeStringFromOffset('GMT', minutes, true, false))).toEqual([
    'GMT+05:30',
    'GMT+00',
    'GMT-03:30',
  ]);
});

test('fields are read as numbers or texts, and can be replaced', () => {
  const text = '2024-01-05T10:00:00+02:00';
  const { _dateTime } = IntlConverterUtils;
  expect(_dateTime(text, ['fullYear', 'month', 'date'], true)).toEqual({ fullYear: 2024, month: 0, date: 5 });
  expect(_dateTime(text, ['month', 'timeZone'])).toEqual({ month: '01', timeZone: '+02:00' });
  // A numeric 11 means December, and the offset stays as it was.
  expect(_dateTime(text, { month: 11, date: 24, hours: 9 })).toBe('2024-12-24T09:00:00+02:00');
  // Setting a time field on a plain date adds a time that starts from midnight.
  expect(_dateTime('2024-01-05', { milliseconds: 5 })).toBe('2024-01-05T00:00:00.005');
  expect(() => _dateTime('soon', ['month'])).toThrow('Unable to capture anything');
  // The copied time gets seconds and the offset of the target, while `_minMaxIsoString` below adds
  // only the date to the time.
  expect(IntlConverterUtils._copyTimeOver('T08:15', text)).toBe('2024-01-05T08:15:00+02:00');
  expect(IntlConverterUtils._minMaxIsoString('T08:00', text)).toBe('2024-01-05T08:00');
});
