import { util } from 'vkcore';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import type { Values } from '../record.ts';
import { readPendingRecords } from './pendingRecords.ts';

/**
 * Returns the conversion rate to the corporate currency, or 0 if it's unknown. Only the server knows it, and new deals
 * don't have it yet.
 */
export function findConversionRate({ CurrencyCode, CrmConversionRate }: Values, corporateCurrency: unknown): number {
  if (CurrencyCode === corporateCurrency) return 1;
  const rate = Number(CrmConversionRate) || 0;
  // With another currency, a rate of 1 is outdated: the user has changed the currency offline.
  return CurrencyCode && rate === 1 ? 0 : rate;
}

/** Return the amount that an open deal adds to a total of its account, by the attribute with this total. */
const totals: Readonly<Record<string, ((deal: Values) => number) | undefined>> = {
  NumberOfOpenOpportunities: () => 1,
  SumOfOpenOpportunitiesRevenue: (deal) =>
    Number(deal.Revenue) * findConversionRate(deal, getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY')) || 0,
};

/**
 * Returns the value of an account's attribute. If it's a total of open deals, adds pending changes that the server
 * doesn't know yet.
 */
export function addPendingDeals(name: string, value: unknown, account: unknown): unknown {
  const amountOf = totals[name];
  if (!amountOf) return value;
  const count = (deal: Values | undefined) =>
    deal?.StatusCode === 'OPEN' && util.isSameKey(deal.TargetPartyId, account) ? amountOf(deal) : 0;
  const deals = readPendingRecords().filter(({ objectType }) => objectType === 'opportunities');
  const difference = deals.reduce((sum, { before, after }) => sum + count(after) - count(before), 0);
  return difference === 0 ? value : Math.max(0, (Number(value) || 0) + difference);
}
