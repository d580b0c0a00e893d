/*
 * Checks that matches land at odd indexes, which is why a match at the start or end leaves an
 * empty part there.
 */
import { expect, test } from 'vitest';
import { splitByMatch } from './splitByMatch.ts';

test.each([
  ['Ballymore Creamery', 're', ['Ballymo', 're', ' C', 're', 'amery']],
  ['Größe', 'GRÖ', ['', 'Grö', 'ße']],
  ['Cost (net)', '(NET)', ['Cost ', '(net)', '']],
  ['Anything', '', ['Anything']],
])('splits "%s" at "%s"', (text, match, expected) => {
  expect(splitByMatch(text, match)).toEqual(expected);
});
