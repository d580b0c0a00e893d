import { expect, test } from 'vitest';
import { findAgain } from './shownEntries.ts';

/** "10 b" is appointment b on the tenth. */
const read = (entries: string) =>
  entries.split(', ').map((entry) => {
    const [day = '', key] = entry.split(' ');
    return { day, row: key ? { getPrimaryKeyValue: () => key } : undefined };
  });

test.for([
  { what: 'days before and after it', after: '08 x, 10 b, 10 c, 11 d, 12 y', shown: '10 b, 10 c' },
  { what: 'an earlier hour of its first day', after: '10 a, 10 b, 10 c, 11 d', shown: '10 a, 10 b, 10 c' },
  { what: 'its last appointment gone', after: '10 b, 11 d', shown: '10 b' },
  { what: 'all later ones gone', after: '09 x', shown: '09 x' },
])('what the user sees stays with $what', ({ after, shown }) => {
  const { first, end } = findAgain({ first: 0, end: 2 }, read('10 b, 10 c, 11 d'), read(after));
  expect(after.split(', ').slice(first, end).join(', ')).toBe(shown);
});

test('a list that begins within a day does not move back to its morning', () => {
  const entries = read('10 a, 10 b, 10 c');
  expect(findAgain({ first: 1, end: 2 }, read('10 b, 10 c'), entries)).toEqual({ first: 2, end: 3 });
});
