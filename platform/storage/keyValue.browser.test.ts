/*
 * Runs the shared key-value cases against the page's `sessionStorage`, which is emptied before and
 * after each case.
 */
import { afterEach, expect, test } from 'vitest';
import { keyValueCases } from './keyValue.cases.ts';
import { BrowserKeyValueStore } from './keyValue.ts';

afterEach(() => sessionStorage.clear());

test.each(keyValueCases)('a browser key-value store $title', ({ act, result }) => {
  sessionStorage.clear();
  expect(act(new BrowserKeyValueStore(sessionStorage))).toEqual(result);
});
