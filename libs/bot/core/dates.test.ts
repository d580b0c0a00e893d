/*
 * Checks `formatDate` with a mask, with options, without a pattern and with an invalid date.
 */
import { expect, it } from 'vitest';
import { formatDate, type TimestampFormat } from './dates.ts';

const afternoon = new Date(2026, 0, 5, 15, 7);

it.each<[Date | string, TimestampFormat['pattern'], string]>([
  [afternoon, undefined, 'Mon Jan 5, 3:07 PM'],
  [`${afternoon}`, 'dd.mm.yyyy HH:MM', '05.01.2026 15:07'],
  [afternoon, { hour: 'numeric' }, '3 PM'],
  ['no date', 'dd.mm.yyyy', 'Invalid Date, Invalid Date'],
])('formats %s with %j', (date, pattern, text) => {
  // Some locale data puts a narrow no-break space before PM.
  expect(formatDate(date, { pattern, locale: 'en-US' }).replaceAll('\u202f', ' ')).toBe(text);
});
