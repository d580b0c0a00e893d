/*
 * Checks which texts count as date tokens and what they become, relative to a fixed local time.
 */
import { expect, test } from 'vitest';
import { calculateDateReplacement, replaceDates } from './dates.ts';

const now = new Date(2026, 11, 30, 15, 4, 5);

// In "-1D0H-1M30", the day before is 29 December; its midnight minus one minute plus 30 seconds
// gives 23:59:30 on the 28th.
test.for([
  ['', ''],
  ['[$sysdate]', '2026-12-30'],
  ['[$sysdate+2]', '2027-01-01'],
  ['[$sysdate-30]', '2026-11-30'],
  ['[$sysdatetime+0D9H30M0S]', '2026-12-30T09:30:00'],
  ['[$sysdatetime-1D0H-1M30]', '2026-12-28T23:59:30'],
  ['[$sysdatetime+x]', '2026-12-30T15:04:05'],
  ['[$SYSDATE+1]', undefined],
  ['[$user]', undefined],
  ['2026-12-30', undefined],
] as const)('converts "%s" to %s', ([token, date]) => {
  expect(calculateDateReplacement(token, undefined, now)).toBe(date);
});

test('keeps text that only looks like a date token', () => {
  expect(replaceDates('[$user]::x')).toBe('[$user]::x');
});
