/*
 * Checks which entries stay in view when the list changes around them, using short strings in
 * place of real appointments.
 */
import { expect, test } from 'vitest';
import { findSameRange } from './shownEntries.ts';

/** "10 b" means appointment b on the 10th. */
const read = (entries: string) =>
  entries.split(', ').map((entry) => {
    const [day = '', key] = entry.split(' ');
    return { day, row: key ? { getPrimaryKeyValue: () => key } : undefined };
  });

// With "10 a" added, b still starts its day, so the range begins at index 0, and c at index 2
// makes the end 3.
test.for([
  { what: 'new days before and after them', after: '08 x, 10 b, 10 c, 11 d, 12 y', shown: '10 b, 10 c' },
  { what: 'a new appointment earlier on the first day', after: '10 a, 10 b, 10 c, 11 d', shown: '10 a, 10 b, 10 c' },
  { what: 'the last visible appointment removed', after: '10 b, 11 d', shown: '10 b' },
  { what: 'all later days removed', after: '09 x', shown: '09 x' },
])('keeps the visible entries in view after a change: $what', ({ after, shown }) => {
  const { first, end } = findSameRange({ first: 0, end: 2 }, read('10 b, 10 c, 11 d'), read(after));
  expect(after.split(', ').slice(first, end).join(', ')).toBe(shown);
});

test("a list that starts in the middle of a day doesn't jump to the start of that day", () => {
  const entries = read('10 a, 10 b, 10 c');
  // Entry c follows b on the same day, so c itself is looked up and found at index 2.
  expect(findSameRange({ first: 1, end: 2 }, read('10 b, 10 c'), entries)).toEqual({ first: 2, end: 3 });
});
