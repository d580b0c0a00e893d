/*
 * Checks which related values a form must take notice of when a colleague has changed the same
 * record. Each example starts from one seen record and lays two independent sets of changes over
 * it, the user's edits and the colleague's. The type definition comes from a sample record, and
 * the names found are compared with the expected ones.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { findRelatedChanges } from './relatedValues.ts';

useOfflineApp();

/**
 * Keys follow the position of the price: against products(100, 200), products(100, 250) reprices
 * item 2, and a third price adds item 3.
 */
const products = (...prices: readonly number[]) => ({
  ChildRevenue: { items: prices.map((UnitPrice, index) => ({ RevnId: index + 1, UnitPrice, links: ['old'] })) },
});
const deal = { Name: 'Cold room', Revenue: 100, CurrencyCode: 'EUR', ...products(100, 200) };
const weekly = { Subject: 'Round', RecurTypeCode: 'WEEKLY', RecurFrequency: 1, RecurEndDate: '2027-03-01' };
/** Every write changes the links of all items. */
const withLinks = ({ ChildRevenue: { items } }: ReturnType<typeof products>) => ({
  ChildRevenue: { items: items.map((item) => ({ ...item, links: ['new'] })) },
});
const inDollars = { CurrencyCode: 'USD' };

// In the second example, the edited products lead to the changed currency, and only that currency
// leads on to Revenue.
test.for([
  ['opportunities', { Revenue: 125 }, deal, { CurrencyCode: 'GBP', Name: 'Freezer' }, ['CurrencyCode']],
  ['opportunities', products(100, 250), deal, { CurrencyCode: 'GBP', Revenue: 90 }, ['CurrencyCode', 'Revenue']],
  ['opportunities', inDollars, deal, { Revenue: 90, ...products(90, 200) }, ['Revenue', 'ChildRevenue']],
  ['opportunities', inDollars, deal, withLinks(deal), []],
  ['opportunities', { ...inDollars, ...products(100, 250) }, deal, products(100, 200, 50), ['ChildRevenue']],
  ['opportunities', { ...inDollars, ...products(100, 250) }, deal, products(90, 200), ['ChildRevenue']],
  // The save reports that both have changed the same product.
  ['opportunities', { ...inDollars, ...products(100, 250) }, deal, products(100, 190), []],
  ['opportunities', { Name: 'Freezer' }, deal, { CurrencyCode: 'GBP' }, []],
  ['appointments', { RecurFrequency: 2 }, weekly, { RecurTypeCode: 'MONTHLY', Subject: 'Tour' }, ['RecurTypeCode']],
  ['appointments', { Subject: 'Tour' }, weekly, { RecurTypeCode: 'MONTHLY' }, []],
] as const)('in %s, the edits %j depend on what a colleague has changed: %#', async (example) => {
  const [objectType, edits, seen, changes, expected] = example;
  const { typeDefinition } = (await sampleRecord(objectType, {})).getDefinition();
  // The spread is shallow, so a changed ChildRevenue replaces the whole list.
  const versions = { seen, edited: { ...seen, ...edits }, newer: { ...seen, ...changes } };
  // Order matters here: directly related names precede those found through them.
  expect(findRelatedChanges(typeDefinition, Object.keys(edits), versions)).toEqual(expected);
});
