/*
 * Checks that a deal's converted amount reaches three places that add up revenue separately for
 * the client: the account record, the pipeline report and the search service. The totals are read
 * before and after one deal is created and changed, and their differences are compared.
 */
import { expect, onTestFinished, test } from 'vitest';
import { sampleSeed } from './sampleSeed.ts';
import { recordsPath, startForTest } from './server.testing.ts';

test('a deal in another currency counts with its converted amount everywhere', async () => {
  const { call } = await startForTest(onTestFinished, { seed: sampleSeed });
  const accountKey = 300100000000001;
  // Returns the three totals in a fixed order, so that the lists can be compared item by item. The
  // report needs a session token first.
  const readTotals = async () => {
    const session = (await call('GET', '/reportApi/wykSession/logon')).body.token;
    const report = { reportPath: '/shared/Sales/Pipeline by stage' };
    const { Rows } = (await call('POST', '/reportApi/xmlquery', { sessionId: session, report })).body;
    const sum = { attribute: 'Revenue', metric: 'sum' };
    const q = { attribute: 'StatusCode', op: '$eq', value: 'OPEN' };
    const found = await call('POST', '/searchApi/search', { entity: 'Opportunity', q, aggregations: { sum } });
    return [
      (await call('GET', `${recordsPath}/accounts/${accountKey}`)).body.SumOfOpenOpportunitiesRevenue,
      Rows.reduce((total: number, { Column1 }: { Column1: string }) => total + Number(Column1), 0),
      found.body.aggregations[0].sum,
    ];
  };
  const before = await readTotals();
  const values = { Name: 'Cold store', TargetPartyId: accountKey, StatusCode: 'OPEN', Revenue: 1000 };
  const deal = (await call('POST', `${recordsPath}/opportunities`, { ...values, CurrencyCode: 'EUR' })).body;
  const path = `${recordsPath}/opportunities/${deal.OptyId}`;
  const changed = await call('PATCH', path, { Revenue: 1_000_000, CurrencyCode: 'USD' });
  expect([deal.CrmConversionRate, changed.body.CrmConversionRate]).toEqual([1, 0.86]);
  // The change replaces the first 1000 EUR, so just 1,000,000 × 0.86 = 860,000 is added to each
  // total.
  expect(await readTotals()).toEqual(before.map((total) => total + 860_000));
});
