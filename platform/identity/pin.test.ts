/*
 * Checks delayAfter as pure arithmetic, from the free attempts through doubling to the cap.
 */
import { expect, test } from 'vitest';
import { delayAfter } from './pin.ts';

test('each wrong PIN delays the next check longer, up to five minutes', () => {
  expect([0, 1, 2, 3, 4, 5, 20].map((failures) => delayAfter(failures) / 1000)).toEqual([0, 0, 0, 2, 4, 8, 300]);
});
