/*
 * Checks which of two names the include and exclude options rule out together.
 */
import { expect, test } from 'vitest';
import { isExcluded } from '../ids/kxcss.ts';

// The expected text joins the excluded names with a space.
test.each([
  [{}, ''],
  [{ include: ['kxs/', 'app/'] }, 'libs/x'],
  [{ include: '^app/' }, 'libs/x'],
  [{ include: [] }, ''],
  [{ include: ['app/'], exclude: /y/ }, 'libs/x app/y'],
  [{ exclude: ['app/'] }, 'app/y'],
])('with %o, excludes "%s"', (options, expected) => {
  expect(['libs/x', 'app/y'].filter((name) => isExcluded(name, options)).join(' ')).toBe(expected);
});
