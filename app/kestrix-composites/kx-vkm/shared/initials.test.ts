/*
 * Checks the initials for each separator, for swapped names, skipped punctuation and whole emoji,
 * and for input without any text.
 */
import { expect, it } from 'vitest';
import { getInitials } from './initials.ts';

it.each([
  ['Smith,John', 'JS'],
  ['Smith, John', 'SJ'],
  ['mary ann lee', 'MA'],
  ['anna', 'AN'],
  ['a_b-c_d', 'AB'],
  ['jean-luc', 'JL'],
  ['  anna', 'A'],
  ['🐦 Crow', '🐦C'],
  ['Gasket "Blue" & Co', 'GB'],
  ['Rook & Sons', 'RS'],
  ['', ''],
  [42, ''],
])('the initials of %j are %j', (name, initials) => expect(getInitials(name)).toBe(initials));
