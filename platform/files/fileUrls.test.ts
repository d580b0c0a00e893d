/*
 * Checks that a place and its file URL convert into each other, and that other URLs give undefined
 * instead of an error.
 */
import { expect, it } from 'vitest';
import { fileUrlOf, placeOf } from './fileUrls.ts';
import type { FilePlace } from './index.ts';

it.each<[FilePlace, string]>([
  [{ root: 'data', path: '' }, 'file:///data/'],
  [{ root: 'documents', path: 'reports/a b#1?.pdf' }, 'file:///documents/reports/a%20b%231%3F.pdf'],
])('converts %o to %s and back', (place, url) => {
  expect(fileUrlOf(place)).toBe(url);
  expect(placeOf(url)).toEqual(place);
});

// "%2F" would decode to a "/" inside one name, and "%E0%A4" is a cut-off UTF-8 sequence on which
// `decodeURIComponent` throws.
it.each(['file:///etc/passwd', 'https://crm.test/data/a', 'file:///data/a%2F..%2Fb', 'file:///data/%E0%A4'])(
  'does not convert %s, which is outside of the app’s folders or wrongly encoded',
  (url) => expect(placeOf(url)).toBeUndefined(),
);

it('accepts a duplicate "/" between a folder and a name', () => {
  expect(placeOf('file:///temp//a.txt')).toEqual({ root: 'temp', path: 'a.txt' });
});
