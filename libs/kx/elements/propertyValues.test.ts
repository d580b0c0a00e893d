/*
 * Compares pairs of sets, maps and arrays for a property with `writeback` and for one without.
 */
import { expect, it } from 'vitest';
import { comparePropertyValues } from './propertyValues.ts';

it.each([
  ['the same keys', new Set(['A', 'B']), new Set(['A', 'B']), true],
  ['another order', new Set(['A', 'B']), new Set(['B', 'A']), false],
  ['equal rows', new Map([['A', { label: 'Cork' }]]), new Map([['A', { label: 'Cork' }]]), true],
  ['another row', new Map([['A', { label: 'Cork' }]]), new Map([['A', { label: 'Mallow' }]]), false],
  ['an array with the same keys', new Set(['A']), ['A'], false],
])(
  'compares the contents of sets and maps in properties that are written back: %s',
  (_case, first, second, areEqual) => {
    expect(comparePropertyValues({ writeback: true }, first, second)).toBe(areEqual);
    // Without `writeback` the values are compared by identity, so even pairs with equal content
    // differ, because both values are separate objects.
    expect(comparePropertyValues({}, first, second)).toBe(false);
  },
);
