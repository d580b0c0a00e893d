/*
 * Checks the best match and its minimum score. For "my top accounts", 13 pairs are shared out of
 * 16 and 13, so the score is 26/29, about 0.9.
 */
import { expect, test } from 'vitest';
import { findBestMatch } from './fuzzyMatch.ts';

test.for([
  ['my top accounts', ['Lost deals', 'Top Accounts', 'Accounts'], 'top accounts', 0.8],
  ['accounts top', ['Top accounts'], 'top accounts', 1],
  ['straßen', ['Strassen', 'Straßen'], 'straßen', 1],
  ['', ['Top accounts'], 'top accounts', 0],
] as const)('finds the best name for "%s"', ([phrase, names, name, minimumScore]) => {
  const [[score, best] = [-1, '']] = findBestMatch(phrase, names);
  expect(best).toBe(name);
  expect(score).toBeGreaterThanOrEqual(minimumScore);
});
