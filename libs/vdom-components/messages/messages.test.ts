/*
 * Checks the helpers behind the messages without rendering anything: validating and formatting
 * values, choosing templates and severities, playing sounds, and merging items that are still
 * leaving into a new list.
 */
import { expect, test, vi } from 'vitest';
import { mergeLeavingItems } from './mergeLeavingItems.ts';
import { mostSevere } from './severity.ts';
import { formatTimestamp, getRenderer, isValidValueForProp, playSound } from './values.ts';

// A year of four digits may start with 0, a longer one may not. Hours end at 23, "Z" is the only
// zone accepted, and fractions need a dot.
test.each([
  ['2024-02-29T23:59:59.5Z', true],
  ['12024-01-01T00:00:00', true],
  ['-0044-03-15T12:00:00', true],
  ['02024-01-01T00:00:00', false],
  ['2024-1-01T00:00:00', false],
  ['2024-01-01T24:00:00', false],
  ['2024-01-01T10:00:00+02:00', false],
  ['2024-01-01T10:00:00,5', false],
])('%s is a valid timestamp: %s', (text, expected) => {
  expect(isValidValueForProp(text, 'timestamp')).toBe(expected);
});

test('formatTimestamp includes the date unless it is today', () => {
  // The clock is fixed because formatTimestamp compares the text with the current day, in UTC. The
  // patterns accept any digits, since the formatted hour depends on the local time zone.
  vi.useFakeTimers({ now: new Date('2026-03-04T12:00:00Z') });
  try {
    expect(formatTimestamp('2026-03-04T11:05:00Z')).toMatch(/^\d\d:\d\d\s[AP]M$/);
    // The day of the month is the same as today's, so only the month tells the two dates apart.
    expect(formatTimestamp('2026-02-04T11:05:00Z')).toMatch(/^\d\d\/\d\d\/26, \d\d:\d\d\s[AP]M$/);
  } finally {
    vi.useRealTimers();
  }
});

test('getRenderer throws an error with the name of a missing template', () => {
  const bold = () => 'bold';
  expect(getRenderer({ key: 7 }, () => 'bold', { bold })).toBe(bold);
  expect(getRenderer({ key: 7 }, undefined, { bold })).toBeUndefined();
  expect(() => getRenderer({ key: 7 }, 'loud', { bold }, 'Banner')).toThrow(
    'Kestrix Message(Banner) - loud is not a valid template name for the message with key=7',
  );
});

test('playSound only logs a warning if a sound cannot be played', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  await playSound('none');
  expect(warn).not.toHaveBeenCalled();
  await playSound('default');
  expect(warn).toHaveBeenCalledWith(expect.stringMatching(/^Kestrix Message\(common\): Failed to play the default/));
  warn.mockRestore();
});

// An entry without a severity counts as an error and therefore outranks "info".
test.each([
  [undefined, undefined],
  [[], 'none'],
  [[{ severity: 'info' }, { severity: 'warning' }], 'warning'],
  [[{ severity: 'info' }, {}], 'error'],
] as const)('mostSevere finds the highest severity in %j: %s', (messages, expected) => {
  expect(mostSevere(messages)).toBe(expected);
});

// Every removed item counts as leaving here. From "abc" to "ca", b is inserted right after a, its
// predecessor, which gives "cab".
test.each([
  ['abc', 'ac', 'abc'],
  ['abc', 'dc', 'abdc'],
  ['abc', '', 'abc'],
  ['ab', 'ba', 'ba'],
  ['abc', 'ca', 'cab'],
])('when %s is replaced by %s, the items shown during the animation are %s', (before, present, expected) => {
  const itemsOf = (keys: string) => [...keys].map((key) => ({ key }));
  expect(mergeLeavingItems(itemsOf(before), itemsOf(present), () => true)).toEqual(itemsOf(expected));
});
