/*
 * Checks the order that newestFirst gives to a dated and an undated collection.
 */
import { expect, test } from 'vitest';
import { newestFirst } from './newestFirst.ts';

test('sorts notes by date, with those that are still pending first, and leaves other items as they are', () => {
  // The empty item has no date and counts as Number.MAX_VALUE, so index 2 leads.
  const items = [{ CreationDate: '2026-12-02T10:00:00+00:00' }, { CreationDate: '2026-12-30T10:00:00+00:00' }, {}];
  const shown = items.map((currentValues) => ({ currentValues }));
  const sort = (childName: string) => newestFirst(childName, shown).map((item) => shown.indexOf(item));
  expect([sort('Note'), sort('Address')]).toEqual([
    [2, 1, 0],
    [0, 1, 2],
  ]);
});
