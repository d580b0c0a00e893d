/*
 * Checks how calculateValues changes a deal. Each test builds a record with sampleRecord, passes
 * it along with the values from before the change, and reads the result from the same record,
 * since calculateValues writes into it. Where Revenue starts at 25, an expected 25 means that the
 * calculation left it alone.
 */
import { expect, test, vi } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { calculateValues } from './calculatedValues.ts';

useOfflineApp();

const productsOf = (...amounts: readonly number[]) => ({ items: amounts.map((RevnAmount) => ({ RevnAmount })) });

// After the title come the deal's key, the values before the change, the current amounts of its
// products and the expected revenue. In the first case, 0.1 + 0.2 gives 0.30000000000000004, which
// toBe would reject if the total weren't rounded to two decimals.
test.each([
  ['the total of its products', 7, { ChildRevenue: productsOf(0.3) }, [0.1, 0.2], 0.3],
  ['the total of its products, also before the server knows it', 'local_7_key', {}, [40], 40],
  ['the last one after its products were deleted', 7, { ChildRevenue: productsOf(25) }, [], 25],
  [
    'unknown while the device has only some products',
    7,
    { ChildRevenue: { ...productsOf(5), hasMore: true } },
    [5, 6],
    25,
  ],
  ['unknown while the device has only new products', 7, {}, [6], 25],
])('offline, the revenue of a deal is %s', async (_, OptyId, before, amounts, expected) => {
  const deal = await sampleRecord('opportunities', { OptyId, Revenue: 25, ChildRevenue: productsOf(...amounts) });
  calculateValues(deal, before);
  expect(deal.get('Revenue')).toBe(expected);
});

test('offline, the revenue of a deal whose products are only on the server is the total in its form', async () => {
  // The earlier values hold no ChildRevenue, so the single product of 6 isn't summed and
  // ProductTotal is used.
  const changes = { ProductTotal: 31, ChildRevenue: productsOf(6) };
  const deal = await sampleRecord('opportunities', { OptyId: 7, Revenue: 25, ...changes });
  calculateValues(deal, { ProductTotal: 25 });
  expect(deal.get('Revenue')).toBe(31);
});

test("the revenue of other companies' deals doesn't follow their products", async () => {
  const deal = await sampleRecord('opportunities', { OptyId: 7, Revenue: 25, ChildRevenue: productsOf(5) });
  // Without ProductTotal among the type's attributes nothing is calculated. Otherwise the revenue
  // would become 5.
  const hasAttribute = vi.spyOn(deal.getDefinition().typeDefinition.attributes, 'has').mockReturnValue(false);
  calculateValues(deal, { ChildRevenue: productsOf(4) });
  hasAttribute.mockRestore();
  expect(deal.get('Revenue')).toBe(25);
});

test('offline, products that close with their deal move with it', async () => {
  const products = (...dates: readonly string[]) => ({ items: dates.map((EffectiveDate) => ({ EffectiveDate })) });
  // Only the first product shares the deal's old date, so the second one has to stay on
  // 2027-05-01.
  const before = { EffectiveDate: '2027-03-18', ChildRevenue: products('2027-03-18', '2027-05-01') };
  const deal = await sampleRecord('opportunities', { ...before, EffectiveDate: '2027-01-29' });
  calculateValues(deal, before);
  expect(deal.get('ChildRevenue')).toMatchObject(products('2027-01-29', '2027-05-01'));
});

test("while a product waits for a decision, its amount has the user's quantity and the colleague's price", async () => {
  const before = { ChildRevenue: { items: [{ Quantity: 2, UnitPrice: 216, RevnAmount: 432 }] } };
  // The amount becomes 3 × 216 = 648 instead of 708, and the revenue is summed after that
  // correction.
  const ChildRevenue = { items: [{ Quantity: 3, UnitPrice: 216, RevnAmount: 708 }] };
  const deal = await sampleRecord('opportunities', { OptyId: 7, Revenue: 708, ChildRevenue });
  calculateValues(deal, before);
  expect([deal.get('ChildRevenue'), deal.get('Revenue')]).toMatchObject([{ items: [{ RevnAmount: 648 }] }, 648]);
});
