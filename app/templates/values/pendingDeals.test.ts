/*
 * Checks how a queued change of one deal alters the number and the revenue of open deals for
 * account 1. The stored totals are 3 and 1000, and a table row lists the deal's values, the values
 * before the change and the two expected totals.
 */
import { expect, test } from 'vitest';
import { services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import type { Values } from '../record.ts';
import { addPendingDeals } from './pendingDeals.ts';

useOfflineApp();

// A total changes by the new contribution minus the old one. With another amount, the count stays
// 3 + 1 - 1 = 3 and the revenue becomes 1000 + 50 - 20 = 1030. The deal in USD has no conversion
// rate, so it raises the count but not the revenue.
test.each<[string, string, Values & { before?: Values }, readonly number[]]>([
  ['a new deal', 'c', {}, [4, 1050]],
  ['a new deal in another currency', 'c', { CurrencyCode: 'USD' }, [4, 1000]],
  ['another amount', 'u', { before: { Revenue: 20 } }, [3, 1030]],
  ['a won deal', 'u', { StatusCode: 'WON', before: { StatusCode: 'OPEN' } }, [2, 950]],
  ['a deal that has moved here', 'u', { before: { TargetPartyId: 2 } }, [4, 1050]],
  ['a deleted deal', 'd', {}, [2, 950]],
  ['a deal of another account', 'c', { TargetPartyId: 2 }, [3, 1000]],
])("adds %s to the account's totals until the server knows it", async (_, type, { before, ...values }, expected) => {
  // A deal in the corporate currency has the rate 1, so its 50 EUR count in full.
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    ProfileOptions: 'QHT_COMMON_CORPORATE_CURRENCY:EUR',
  });
  const deal = { OptyId: 7, TargetPartyId: 1, StatusCode: 'OPEN', Revenue: 50, CurrencyCode: 'EUR', ...values };
  const write = { objectType: 'opportunities', primaryKey: 7, type, transactionStatus: 'pending' } as const;
  const row = await sampleRecord('opportunities', deal);
  // A second write of the same deal must not count it twice: a new deal still gives 4, not 5.
  const laterWrite = { ...write, seqNo: 2, type: 'u', row };
  const data = [{ ...write, seqNo: 1, row, ...(before && { base: [before] }) }, ...(type === 'd' ? [] : [laterWrite])];
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  const totals = [
    addPendingDeals('NumberOfOpenOpportunities', 3, 1),
    addPendingDeals('SumOfOpenOpportunitiesRevenue', 1000, 1),
  ];
  expect(totals).toEqual(expected);
});
