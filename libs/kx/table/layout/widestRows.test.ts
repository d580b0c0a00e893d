/*
 * Checks which row indexes findWidestRows picks, using a simple text measure in place of real
 * rendering.
 */
import { expect, it } from 'vitest';
import { findWidestRows } from './widestRows.ts';

/** Measures text as if an "i" were half as wide as other letters. */
const widthOf = (text: string) => text.length - (text.match(/i/g)?.length ?? 0) / 2;

// In the first case, "iii" measures 1.5 and loses to "aa" with 2, although it has more letters.
it.each<[string, readonly (readonly string[])[], readonly number[]]>([
  [
    'the widest text of each column',
    [
      ['a', 'aaa'],
      ['aa', 'a'],
      ['iii', 'a'],
    ],
    [0, 1],
  ],
  ['a longer word in a shorter text', [['a a a a'], ['aaa'], ['a']], [0, 1]],
  ['words that end at hyphens or at Asian characters', [['aa-aa-aa'], ['東京東京'], ['aaa'], ['a']], [0, 2]],
  ['only one of several empty rows', [[''], ['']], [0]],
])('finds %s', (_name, rows, indexes) => {
  expect([...findWidestRows(rows, widthOf)].toSorted()).toEqual(indexes);
});
