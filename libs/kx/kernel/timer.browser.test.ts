/*
 * Checks what a timer's promise resolves to after it ended or was cleared.
 */
import { expect, test } from 'vitest';
import { TimerUtils } from '../ids/kxtimerutils.ts';

test('reports whether a timer has ended or was cleared', async () => {
  const ended = TimerUtils.getTimer(1);
  const cleared = TimerUtils.getTimer(60_000);
  cleared.clear();
  expect(await ended.getPromise()).toBe(true);
  // Too late to matter, because a promise settles only once.
  ended.clear();
  expect([await ended.getPromise(), await cleared.getPromise()]).toEqual([true, false]);
});
