/*
 * Checks that quotes, backslashes and line feeds become hex escapes ended by a space, while
 * parentheses and semicolons stay.
 */
import { expect, it } from 'vitest';
import { cssUrl } from './cssUrl.ts';

it.each([
  ['https://example.com/a (1).png?b=c', 'url("https://example.com/a (1).png?b=c")'],
  ['x"); color: red; ("', String.raw`url("x\22 ); color: red; (\22 ")`],
  ['a\\\nb', String.raw`url("a\5c \a b")`],
])('escapes the address %s', (address, url) => {
  expect(cssUrl(address)).toBe(url);
});
