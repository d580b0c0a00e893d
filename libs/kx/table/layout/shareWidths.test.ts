import { expect, it } from 'vitest';
import { type SharedColumn, shareWidths } from './shareWidths.ts';

const column = (given: Partial<SharedColumn> = {}): SharedColumn => ({
  weight: 1,
  minWidth: 1,
  maxWidth: Number.POSITIVE_INFINITY,
  isHidden: false,
  ...given,
});

it.each<[string, readonly Partial<SharedColumn>[], number, readonly number[]]>([
  ['by weights, the rest to the last', [{ weight: 1 }, { weight: 2 }], 301, [100, 201]],
  ['what fixed columns leave', [{ width: 100 }, {}, {}], 300, [100, 100, 100]],
  ['around one that needs more', [{ minWidth: 200 }, {}, {}], 300, [200, 50, 50]],
  ['around one that takes less', [{ maxWidth: 20 }, {}, {}], 300, [20, 140, 140]],
  ['nothing to hidden columns', [{ isHidden: true }, {}, {}], 300, [0, 150, 150]],
  ['the least widths where nothing is left', [{ width: 400 }, { minWidth: 80 }, {}], 300, [400, 80, 1]],
])('Shares out %s', (_name, columns, available, widths) => {
  expect(shareWidths(columns.map(column), available)).toEqual(widths);
});
