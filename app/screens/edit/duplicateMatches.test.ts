/*
 * Checks how matches are ranked, limited and filtered, and which country codes are left out of the
 * comparison.
 */
import { expect, it } from 'vitest';
import { chooseMatches, withoutUnusedCountryCodes } from './duplicateMatches.ts';

/**
 * The scores are unsorted, so the expected order proves the sorting. Each key is ten times the
 * score: picking '900' and 700 removes the scores 90 and 70, whether the key is text or a number.
 */
const matches = [30, 90, 50, 70, 40, 80, 60].map((MatchScore) => ({ PartyId: MatchScore * 10, MatchScore }));

it.each([
  ['the five best matches', { data: { result: matches } }, undefined, [90, 80, 70, 60, 50]],
  ['no record that was picked before', { data: { result: matches } }, ['900', 700], [80, 60, 50, 40, 30]],
  ['nothing without an answer', undefined, undefined, []],
  ['nothing if the answer has no matches', { data: { result: null } }, undefined, []],
])('offers %s', (_case, answer, pickedKeys, scores) => {
  expect(chooseMatches(answer, pickedKeys).map(({ MatchScore }) => MatchScore)).toEqual(scores);
});

it('ignores a country code without a phone number', () => {
  const values = { MobileCountryCode: '49', MobileNumber: '', WorkPhoneCountryCode: '49', WorkPhoneNumber: '30 123' };
  expect(withoutUnusedCountryCodes(values)).toEqual({
    MobileNumber: '',
    WorkPhoneCountryCode: '49',
    WorkPhoneNumber: '30 123',
  });
});
