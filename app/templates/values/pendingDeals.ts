import { state, util } from 'vkcore';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import type { Values } from '../record.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = util.Constants;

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

type Write = NonNullable<NonNullable<state.State['ptq']['transactions']>['data']>[number];

/** Returns the pending changes of each deal, oldest first. */
function groupByDeal(): Iterable<readonly Write[]> {
  const groups = new Map<string, Write[]>();
  for (const write of state.store.getState().ptq.transactions?.data ?? []) {
    const key = String(write.primaryKey);
    if (write.objectType === 'opportunities') groups.set(key, [...(groups.get(key) ?? []), write]);
  }
  return groups.values();
}

/**
 * Returns the value of an account's attribute. If it's a total of open deals, adds pending changes that the server
 * doesn't know yet.
 */
export function addPendingDeals(name: string, value: unknown, account: unknown): unknown {
  const amountOf = totals[name];
  if (!amountOf) return value;
  const count = (deal: Values) =>
    deal.StatusCode === 'OPEN' && util.isSameKey(deal.TargetPartyId, account) ? amountOf(deal) : 0;
  let difference = 0;
  for (const writes of groupByDeal()) {
    // The row contains all pending changes of the deal.
    const after = writes[0]?.row?.currentValues ?? {};
    const before = Object.assign({}, after, ...writes.map(({ base }) => base?.[0]).reverse());
    if (!writes.some(({ type }) => type === deletion)) difference += count(after);
    if (writes[0]?.type !== create) difference -= count(before);
  }
  return difference === 0 ? value : Math.max(0, (Number(value) || 0) + difference);
}
