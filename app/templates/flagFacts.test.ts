/*
 * Checks the answer shown for a flag and whether the flag counts as off.
 */
import { unwrap } from 'kxs/kxobservable';
import { expect, test } from 'vitest';
import { sampleField } from '../dev/cards/samples/sampleItems.ts';
import { answerFlag, isOff } from './flagFacts.ts';

// 'N' means off only in a boolean field, and null is neither answered nor off.
test.each([
  ['boolean', true, 'Yes', false],
  ['boolean', 'N', 'No', true],
  ['boolean', false, 'No', true],
  ['boolean', null, null, false],
  ['text', 'N', 'N', false],
])('a %s that holds %j reads %j', (rawDisplayType, value, answer, off) => {
  const field = sampleField(value, { rawDisplayType });
  expect([unwrap(answerFlag(field).value), isOff(field)]).toEqual([answer, off]);
});
