/*
 * Checks that keys stay with their rows when ranges are inserted or removed, that levels get
 * separate places, and that neighboring headers never share a key.
 */
import { expect, it } from 'vitest';
import { DataGridProviderKeyMap } from './keyMap.ts';

it('keeps the keys of existing rows when others are inserted or removed', () => {
  const map = new DataGridProviderKeyMap();
  const keys = Array.from({ length: 6 }, (_each, index) => map.get(index));
  const quarter = map.get(3, 0, 2, 3);
  map.handleChange([{ offset: 2, count: 2 }], false);
  expect([map.get(1), map.get(4), map.get(7), map.get(5, 0, 2)]).toEqual([keys[1], keys[2], keys[5], quarter]);
  // Indexes 2 to 4 disappear, so the key at 5 moves to 2 and the one at 7 to 4.
  map.handleChange([{ offset: 2, count: 3 }], true);
  expect([map.get(1), map.get(2), map.get(4)]).toEqual([keys[1], keys[3], keys[5]]);
});

it('distinguishes places by their level, except at the innermost level', () => {
  const map = new DataGridProviderKeyMap();
  expect([map.pairIndexLevel(7, 2, 3), map.pairIndexLevel(7, 0, 3), map.pairIndexLevel(7)]).toEqual(['7', '7,0', '7']);
});

it('gives different keys to adjacent headers that were a single header before', () => {
  const map = new DataGridProviderKeyMap();
  const whole = map.get(4, 0, 2, 6);
  // The first call sees its key again at index 6 and takes a new one, so the second keeps the old
  // key.
  const parts = [map.get(4, 0, 2, 2), map.get(6, 0, 2, 4)];
  expect(new Set(parts).size).toBe(2);
  expect(parts).toContain(whole);
  expect([map.get(4, 0, 2, 2), map.get(6, 0, 2, 4)]).toEqual(parts);
});
