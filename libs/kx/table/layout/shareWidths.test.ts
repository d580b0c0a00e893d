/*
 * Checks how `shareWidths` splits a width by weight, around fixed, limited and hidden columns.
 * Each case states only the properties that differ from a plain column.
 */
import { expect, it } from 'vitest';
import { type SharedColumn, shareWidths } from './shareWidths.ts';

const column = (given: Partial<SharedColumn> = {}): SharedColumn => ({
  weight: 1,
  minWidth: 1,
  maxWidth: Number.POSITIVE_INFINITY,
  isHidden: false,
  ...given,
});

// With a minimum of 200, the first share of 100 is too small, so that column is fixed at 200 and
// the other two split the remaining 100.
it.each<[string, readonly Partial<SharedColumn>[], number, readonly number[]]>([
  ['width by weight, and the remainder to the last column', [{ weight: 1 }, { weight: 2 }], 301, [100, 201]],
  ['the width that fixed columns leave', [{ width: 100 }, {}, {}], 300, [100, 100, 100]],
  ['width around a column with a minimum width', [{ minWidth: 200 }, {}, {}], 300, [200, 50, 50]],
  ['width around a column with a maximum width', [{ maxWidth: 20 }, {}, {}], 300, [20, 140, 140]],
  ['nothing to hidden columns', [{ isHidden: true }, {}, {}], 300, [0, 150, 150]],
  ['minimum widths if no width is left', [{ width: 400 }, { minWidth: 80 }, {}], 300, [400, 80, 1]],
])('distributes %s', (_name, columns, available, widths) => {
  expect(shareWidths(columns.map(column), available)).toEqual(widths);
});
