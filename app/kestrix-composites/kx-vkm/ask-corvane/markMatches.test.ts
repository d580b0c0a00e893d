/*
 * Checks `findMatch` by cutting the returned range out of the original text, where “ß” counts as
 * two searched letters.
 */
import { expect, it } from 'vitest';
import { findMatch } from './markMatches.ts';

it.for([
  ['Ann O’Sullivan', "o'sull", 'O’Sull'],
  ['Sinéad Ní Áine', 'aine', 'Áine'],
  ['Am Straßenrand', 'strasse', 'Straße'],
  ['Ann', 'anne', ''],
] as const)('in “%s”, finds %s as “%s”', ([text, searchText, match]) => {
  expect(text.slice(...(findMatch(text, searchText) ?? [0, 0]))).toBe(match);
});
