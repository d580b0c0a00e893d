/*
 * Checks the ranking and the exact scores of scoreFavorites with short tuples instead of whole
 * records. The helper uses turns the tuples into records, and order keeps only the names, so a
 * case reads as facts and an expected order.
 */
import { expect, it } from 'vitest';
import { scoreFavorites, type Use } from './favoriteScores.ts';

type Facts = readonly [name: string, count: number, lastAccessed: number, isMarked?: boolean];

const uses = (facts: readonly Facts[]): readonly (Use & { readonly name: string })[] =>
  facts.map(([name, count, lastAccessed, isMarked = false]) => ({ name, count, lastAccessed, isMarked }));

const order = (facts: readonly Facts[]) => scoreFavorites(uses(facts)).map(([{ name }]) => name);

// In the second case, "used" has count rank 3 and position 2, so ln 3 + 2 = 3.10 just beats
// "later" with ln 1 + 3 = 3.
it.each<[string, readonly Facts[], readonly string[]]>([
  [
    'the latest use',
    [
      ['old', 9, 1],
      ['new', 9, 2],
    ],
    ['new', 'old'],
  ],
  [
    'many uses',
    [
      ['used', 9, 2],
      ['later', 1, 3],
      ['rest', 5, 1],
    ],
    ['used', 'later', 'rest'],
  ],
  [
    'a favorite mark',
    [
      ['used', 99, 9],
      ['marked', 0, 0, true],
    ],
    ['marked', 'used'],
  ],
])('ranks the record with %s first', (_, facts, expected) => {
  expect(order(facts)).toEqual(expected);
});

it('returns logarithms as scores, so that thousands of records have distinct ones', () => {
  const scores = scoreFavorites(
    uses([
      ['a', 3, 1],
      ['b', 3, 2],
      ['c', 1, 3],
    ]),
  ).map(([{ name }, score]) => [name, Math.round(Math.exp(score) * 100) / 100]);
  // 2e³, 3e² and 3e: the rank by number of uses, times e to the power of the position by last use.
  expect(scores).toEqual([
    ['c', 40.17],
    ['b', 22.17],
    ['a', 8.15],
  ]);
  // Here e to the power of 2000 exceeds the largest number, so plain products would tie at
  // infinity.
  const many = Array.from({ length: 2000 }, (_, index): Facts => [String(index), 1, index]);
  expect(order(many).slice(0, 2)).toEqual(['1999', '1998']);
});
