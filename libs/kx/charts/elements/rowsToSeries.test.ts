/*
 * Checks how flat rows become series and groups, and how rows are sorted for a time axis. Both
 * tests build their rows with the same helper, which uses the position of a row as its ID. The
 * expected orders can therefore be written as lists of original positions.
 */
import { expect, it } from 'vitest';
import { orderByTime, toSeries } from './rowsToSeries.ts';

type Row = readonly [value: number, groupId?: unknown, seriesId?: unknown];

const itemsOf = (rows: readonly Row[]) =>
  rows.map(([value, groupId, seriesId], index) => ({ id: index, _itemData: undefined, value, groupId, seriesId }));

// Values follow the order of the groups, not of the rows. With nested groups, N contains a and b
// and comes before S, so the values 1, 2, 3 are expected as 1, 3, 2.
it.each([
  {
    what: 'series with gaps',
    rows: [
      [1, ['Web'], 'Hot'],
      [2, ['Fair'], 'Hot'],
      [3, ['Fair'], 'Warm'],
    ],
    groups: [{ id: 'Web' }, { id: 'Fair' }],
    series: { Hot: [1, 2], Warm: [null, 3] },
  },
  {
    what: 'nested groups',
    rows: [
      [1, ['N', 'a'], 's'],
      [2, ['S', 'a'], 's'],
      [3, ['N', 'b'], 's'],
    ],
    groups: [
      { id: 'N', groups: [{ id: 'a' }, { id: 'b' }] },
      { id: 'S', groups: [{ id: 'a' }] },
    ],
    series: { s: [1, 3, 2] },
  },
  {
    what: 'two rows with the same series and group',
    rows: [
      [1, 'Web', 's'],
      [2, 'Web', 's'],
      [3, 'Fair', 's'],
    ],
    groups: [{ id: 'Web' }, { id: 'Web' }, { id: 'Fair' }],
    series: { s: [1, 2, 3] },
  },
  {
    what: 'groups at different depths',
    rows: [
      [1, ['N'], 's'],
      [2, ['N', 'a'], 's'],
    ],
    groups: [{ id: 'N' }, { id: 'N', groups: [{ id: 'a' }] }],
    series: { s: [1, 2] },
  },
  {
    what: 'rows without series and group',
    rows: [[1], [2]],
    groups: [{ id: 1 }, { id: 2 }],
    series: { undefined: [1, 2] },
  },
  {
    what: 'slices',
    rows: [
      [1, ['Q1'], 'Hot'],
      [2, ['Q2'], 'Warm'],
      [3, ['Q3']],
    ],
    isOfSlices: true,
    groups: [{ id: 'Q1' }],
    series: { Hot: [1], Warm: [2], Q3: [3] },
  },
  { what: 'an empty list', rows: [], groups: [], series: {} },
] as const)('converts $what to series and groups', ({ rows, groups, series, ...options }) => {
  // The presence of the key counts here, not its value.
  const result = toSeries(itemsOf(rows), 'isOfSlices' in options);
  // Ignores the name that each group has besides its ID, but still compares the length of the
  // lists.
  expect(result.groups).toMatchObject(groups);
  // A series without an ID gets the key "undefined", as in the table.
  const values = result.series.map(({ id, items }) => [String(id), items.map((item) => item?.value ?? null)]);
  expect(Object.fromEntries(values)).toEqual(series);
});

// In the first case, rows 1 and 3 have no valid date and are dropped, and row 2 is earlier than
// row 0. With "auto", a single invalid date is enough to keep the given order.
it.each([
  { type: 'enabled', dates: ['2026-03-02', 'soon', '2026-03-01', undefined], order: [2, 0] },
  { type: 'auto', dates: ['2026-03-02', '2026-03-01'], order: [1, 0] },
  { type: 'auto', dates: ['2026-03-02', 'soon'], order: [0, 1] },
  { type: 'enabled', dates: ['soon', 'later'], order: [0, 1] },
  { type: 'disabled', dates: ['2026-03-02', '2026-03-01'], order: [0, 1] },
])('orders rows with the dates $dates for the time axis type "$type"', ({ type, dates, order }) => {
  // The date is passed as the group ID, because that is where the time is read from for these axis
  // types.
  const rows = itemsOf(dates.map((date, index) => [index, date]));
  expect(orderByTime(rows, type).map((row) => row?.id)).toEqual(order);
});
