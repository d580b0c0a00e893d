/*
 * Checks the natural comparators of `SortUtils`, first with lists of single values in both
 * directions, then with rows whose fields must be resolved before they can be compared.
 */
import { SortUtils } from 'kxs/kxdataprovider';
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';

it.each([
  [
    ['item10', null, 'Item1', 'item2'],
    ['Item1', 'item2', 'item10', null],
  ],
  [
    [-3, 10, 1.5, 9, 1.25, -5, undefined],
    [-5, -3, 1.25, 1.5, 9, 10, undefined],
  ],
  [
    [new Date(2026, 5, 1), new Date(2025, 11, 2)],
    [new Date(2025, 11, 2), new Date(2026, 5, 1)],
  ],
])('sorts values naturally: %j', (values, sorted) => {
  const rows = values.map((value) => ({ value }));
  const compare = SortUtils.getNaturalSortCriterionComparator({ attribute: 'value', direction: 'ascending' });
  expect(rows.toSorted(compare).map(({ value }) => value)).toEqual(sorted);
  const compareDown = SortUtils.getNaturalSortCriterionComparator({ attribute: 'value', direction: 'descending' });
  // Missing values come first here. An exact reversal requires that no two values of a list
  // compare as equal, since ties keep their order.
  expect(rows.toSorted(compareDown).map(({ value }) => value)).toEqual(sorted.toReversed());
});

it('sorts rows by several fields, including nested ones, functions and observables', () => {
  const rows = [
    { id: 1, owner: { name: 'b' }, size: 2 },
    { id: 2, owner: null, size: 1 },
    { id: 3, owner: { name: () => 'B' }, size: observable(1) },
    { id: 4, 'owner.name': 'a' },
  ];
  const compare = SortUtils.getNaturalSortCriteriaComparator([
    { attribute: 'owner.name', direction: 'ascending' },
    { attribute: 'size', direction: 'ascending' },
  ]);
  // Row 4 has its dotted name as one field. 'b' and 'B' tie, so size 1 puts row 3 before row 1.
  // Row 2 has no owner name.
  expect(rows.toSorted(compare).map(({ id }) => id)).toEqual([4, 3, 1, 2]);
});
