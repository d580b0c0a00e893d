/*
 * Runs one continuous scenario on a single store. Taking a value also forgets it, so each
 * expectation depends on the calls before it.
 */
import { expect, it } from 'vitest';
import { UndrawnValues } from './undrawnValues.ts';

it('returns the last value of each row a single time, even if the row has moved', () => {
  const lines = new UndrawnValues<string>();
  lines.set({ index: 10, extent: Number.POSITIVE_INFINITY }, 'high');
  lines.set({ index: 20, extent: 5 }, 'low');
  const take = (...indexes: readonly number[]) => indexes.map((index) => lines.take(index));
  expect(take(9, 10, 10, 19, 20, 24, 25)).toEqual([undefined, 'high', undefined, 'high', 'low', 'low', 'high']);
  lines.shift(0, 3);
  expect(take(13, 14, 24, 25)).toEqual([undefined, 'high', 'low', 'low']);
  // Removes rows 16 to 25: the low value left at 26 moves to 16, and the endless high one from 29
  // to 19.
  lines.shift(16, -10);
  expect(take(15, 16, 17, 18, 1_000_000)).toEqual(['high', 'low', undefined, undefined, 'high']);
  lines.set({ index: 4, extent: 2 }, 'low');
  lines.reorder();
  expect(take(4, 900)).toEqual(['high', 'high']);
});
