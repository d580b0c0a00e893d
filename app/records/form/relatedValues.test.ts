import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { findRelatedChanges } from './relatedValues.ts';

useOfflineApp();

const product = (UnitPrice: number, link = '') => ({ items: [{ RevnId: 1, UnitPrice, links: link }] });
const deal = { Name: 'Cold room', Revenue: 100, CurrencyCode: 'EUR', ChildRevenue: product(100) };
const weekly = { Subject: 'Round', RecurTypeCode: 'WEEKLY', RecurFrequency: 1, RecurEndDate: '2027-03-01' };

test.for([
  ['opportunities', ['Revenue'], deal, { CurrencyCode: 'GBP', Name: 'Freezer' }, ['CurrencyCode']],
  ['opportunities', ['ChildRevenue'], deal, { CurrencyCode: 'GBP', Revenue: 90 }, ['CurrencyCode']],
  ['opportunities', ['CurrencyCode'], deal, { Revenue: 90, ChildRevenue: product(90) }, ['Revenue', 'ChildRevenue']],
  ['opportunities', ['CurrencyCode'], deal, { ChildRevenue: product(100, 'new') }, []],
  [
    'opportunities',
    ['CurrencyCode', 'ChildRevenue'],
    deal,
    { ChildRevenue: { items: [...product(100).items, { RevnId: 2, UnitPrice: 50 }] } },
    ['ChildRevenue'],
  ],
  ['opportunities', ['CurrencyCode', 'ChildRevenue'], deal, { ChildRevenue: product(90) }, []],
  ['opportunities', ['Name'], deal, { CurrencyCode: 'GBP' }, []],
  ['appointments', ['RecurFrequency'], weekly, { RecurTypeCode: 'MONTHLY', Subject: 'Tour' }, ['RecurTypeCode']],
  ['appointments', ['Subject'], weekly, { RecurTypeCode: 'MONTHLY' }, []],
] as const)('in %s, a change of %j depends on what a colleague has changed: %#', async (example) => {
  const [objectType, changedNames, seen, changes, expected] = example;
  const { typeDefinition } = (await sampleRecord(objectType, {})).getDefinition();
  expect(findRelatedChanges(typeDefinition, changedNames, seen, { ...seen, ...changes })).toEqual(expected);
});
