import { expect, test } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { calculateValues } from './calculatedValues.ts';

useOfflineApp();

const productsOf = (...amounts: readonly number[]) => ({ items: amounts.map((RevnAmount) => ({ RevnAmount })) });

test.each([
  [
    'follows the total of its products',
    { Revenue: 0.3, amounts: [0.1, 0.2] },
    { Revenue: 0.3, amounts: [0.1, 2] },
    2.1,
  ],
  ['returns to its estimate', { Revenue: 30, EstimatedRevenue: 20, amounts: [30] }, { Revenue: 30, amounts: [] }, 20],
  ['stays as the user has typed it', { Revenue: 30, amounts: [30] }, { Revenue: 25, amounts: [40] }, 25],
  ['stays if only the server can tell', { Revenue: 25, amounts: [30] }, { Revenue: 25, amounts: [40] }, 25],
])('the revenue of a deal %s', async (_, { amounts, ...before }, after, expected) => {
  const deal = await sampleRecord('opportunities', {
    Revenue: after.Revenue,
    ChildRevenue: productsOf(...after.amounts),
  });
  calculateValues(deal, { ...before, ChildRevenue: productsOf(...amounts) });
  expect(deal.get('Revenue')).toBe(expected);
});
