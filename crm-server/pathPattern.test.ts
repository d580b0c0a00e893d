/*
 * Checks which paths a compiled pattern accepts, what it captures, and how patterns sort.
 */
import { expect, test } from 'vitest';
import { comparePaths, compilePath } from './pathPattern.ts';

// Decoding follows matching, so "c%2Fd" stays one segment; "%ff" matches too, but can't be
// decoded.
test.each([
  ['/records/:type/:key', '/records/a.b/c%2Fd', { type: 'a.b', key: 'c/d' }],
  ['/records/:type/:key', '/records/a', undefined],
  ['/records/:type', '/records/a/b', undefined],
  ['/records/:type', '/records/%ff', undefined],
  ['/a.b', '/axb', undefined],
  ['/files/:name/*', '/files/a/b/c', { name: 'a' }],
])('compares the pattern %s with %s', (pattern, path, params) => {
  expect(compilePath(pattern)(path)).toEqual(params);
});

// Ranks compare from the left: "/a/:b" gives "/0/1", a prefix of "/0/1/0" for "/a/:b/c", so it
// precedes it.
test('paths with more literal segments come first', () => {
  const paths = ['/*', '/a/*', '/a/:b/c', '/a/:b', '/a/b', '/a/b/:c'];
  expect(paths.toSorted(comparePaths)).toEqual(['/a/b', '/a/b/:c', '/a/:b', '/a/:b/c', '/a/*', '/*']);
});
