import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { IntlConverterUtils } from 'kxs/kxconverterutils-i18n';
import { expect, it, vi } from 'vitest';
import { createLocaleHelpers } from './localeHelpers.ts';
import { getFirstBracketedString, getIndexPath, getStringFromIndexPath } from './subIds.ts';

const helpers = createLocaleHelpers({ IntlNumberConverter }, IntlConverterUtils);

it.each([
  [-570, '+09:30'],
  [480, '-08:00'],
  [0, '+00:00'],
])('A date is written with its distance from UTC: %i minutes', (offset, expected) => {
  const date = new Date(2026, 5, 1, 9, 30);
  vi.spyOn(date, 'getTimezoneOffset').mockReturnValue(offset);
  expect(helpers.dateToIsoWithTimeZoneConverter?.(date)).toBe(`2026-06-01T09:30:00${expected}`);
});

it('Texts become dates as the clock of the user shows them, and other values stay', () => {
  const noon = new Date(Date.UTC(2026, 5, 1, 12));
  expect(helpers.isoToDateConverter?.('2026-06-01T14:00:00+02:00')).toEqual(noon);
  expect(helpers.isoToDateConverter?.('2026-06-01')).toEqual(new Date(2026, 5, 1));
  expect([helpers.isoToDateConverter?.(5), helpers.dateToIsoWithTimeZoneConverter?.('x')]).toEqual([5, 'x']);
});

it('Parts are found by the places in their names', () => {
  expect([getIndexPath('item[1][0]'), getStringFromIndexPath([1, 0])]).toEqual([[1, 0], '[1][0]']);
  expect([getFirstBracketedString('group[Q1][2]'), getFirstBracketedString('tooltip')]).toEqual(['Q1', undefined]);
});
