/*
 * Checks that requested locales are tried in order, each shortened from the right before the next
 * one, and that case matters.
 */
import { expect, test } from 'vitest';
import { matchTranslationBundle } from './match.ts';

test.each([
  [['sr-Latn-RS'], ['sr', 'sr-Latn'], 'sr-Latn'],
  [['de-DE'], ['de'], 'de'],
  [['fr-CA', 'de'], ['de', 'fr'], 'fr'],
  [['xx', 'de'], ['de'], 'de'],
  [['DE'], ['de'], null],
  [[], ['de'], null],
])('finds the bundle for %j among %j: %s', (requested, supported, found) => {
  expect(matchTranslationBundle(requested, new Set(supported))).toBe(found);
});
