/*
 * Checks conversions between dates and ISO texts, and helpers that read the bracketed parts of
 * IDs. The date tests share one helpers object. They build dates from local fields or compare
 * instants, so the time zone of the machine doesn't matter.
 */
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { IntlConverterUtils } from 'kxs/kxconverterutils-i18n';
import { expect, it, vi } from 'vitest';
import { createLocaleHelpers } from './localeHelpers.ts';
import { getFirstBracketedString, getIndexPath, getStringFromIndexPath } from './subIds.ts';

const helpers = createLocaleHelpers({ IntlNumberConverter }, IntlConverterUtils);

// The offset counts minutes behind UTC, so its sign flips: -570 is 9 hours 30 minutes ahead, or
// +09:30.
it.each([
  [-570, '+09:30'],
  [480, '-08:00'],
  [0, '+00:00'],
  [25.35, ''],
])('adds the UTC offset to dates, unless it has seconds: getTimezoneOffset() is %d', (offset, expected) => {
  const date = new Date(2026, 5, 1, 9, 30);
  vi.spyOn(date, 'getTimezoneOffset').mockReturnValue(offset);
  expect(helpers.dateToIsoWithTimeZoneConverter?.(date)).toBe(`2026-06-01T09:30:00${expected}`);
});

it('converts texts to dates in local time, and returns other values unchanged', () => {
  const noon = new Date(Date.UTC(2026, 5, 1, 12));
  expect(helpers.isoToDateConverter?.('2026-06-01T14:00:00+02:00')).toEqual(noon);
  // Without a time, the text means local midnight, whereas `new Date(text)` would read it as UTC.
  expect(helpers.isoToDateConverter?.('2026-06-01')).toEqual(new Date(2026, 5, 1));
  expect([helpers.isoToDateConverter?.(5), helpers.dateToIsoWithTimeZoneConverter?.('x')]).toEqual([5, 'x']);
});

it('reads indexes and names from the IDs of parts', () => {
  expect([getIndexPath('item[1][0]'), getStringFromIndexPath([1, 0])]).toEqual([[1, 0], '[1][0]']);
  expect([getFirstBracketedString('group[Q1][2]'), getFirstBracketedString('tooltip')]).toEqual(['Q1', undefined]);
});
