/*
 * Checks which differences between a stored and a sent value count as mere reformatting by the
 * server.
 */
import { expect, test } from 'vitest';
import { isSameServerValue } from './values.ts';

// The long keys exceed the safe integer range, so they're compared as text; as numbers they could
// round to the same value.
test.for<[stored: unknown, sent: unknown, isSame: boolean]>([
  ['Acme Ltd.', ' ACME Ltd', true],
  ['+353 21 555', '35321555', true],
  ['+353 87 123 4567', '087 123-4567', true],
  ['+353 87 123 4567', '087 123-4568', false],
  ['https://acme.test/', 'acme.test', true],
  ['12.50', 12.5, true],
  ['300000012345678901', '300000012345678902', false],
  ['\u0915\u0940', '\u0915\u093e', false],
  [0, 500, false],
])('treats "%s" and "%s" as the same value: %s', ([stored, sent, isSame]) => {
  expect(isSameServerValue(stored, sent)).toBe(isSame);
});
