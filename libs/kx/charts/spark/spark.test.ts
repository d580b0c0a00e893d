/*
 * Checks which items get a color of their own, and when dates become the groups of the axis.
 */
import { expect, it } from 'vitest';
import { toChartOptions } from './sparkOptions.ts';

it('marks the first, last, highest and lowest item of a line', () => {
  const items = [3, null, { value: 9 }, 1, 5];
  const colors = { firstColor: 'a', lastColor: 'b', highColor: 'c', lowColor: 'd' };
  const drawn = toChartOptions({ items, ...colors }).series?.[0]?.items ?? [];
  // The highest value, 9, is at index 2 and the lowest, 1, at index 3. The gap stays in the list
  // without a color.
  expect(drawn.map((item) => typeof item === 'object' && item?.color)).toEqual(['a', undefined, 'c', 'd', 'b']);
});

it('uses a time axis if each item has a date', () => {
  const items = ['2026-01-01', '2026-01-05'].map((date) => ({ date, value: 1 }));
  // Local midnight, not midnight in UTC.
  const days = [1, 5].map((day) => new Date(2026, 0, day).getTime());
  expect(toChartOptions({ items })).toMatchObject({ timeAxisType: 'enabled', groups: days });
  // One item without a date is enough to fall back to indexes.
  expect(toChartOptions({ items: [...items, 1] })).toMatchObject({ timeAxisType: 'disabled', groups: [0, 1, 2] });
});
