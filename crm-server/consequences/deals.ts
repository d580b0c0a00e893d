/*
 * Recomputes what depends on a written deal: the closing dates of its products, and the totals on
 * its account. Both updates read the stored records through `find`, not just the written values.
 */
import { toCompanyCurrency } from 'definition';
import type { UpdateOthers } from '../records.ts';
import { isJsonObject, type JsonObject } from '../route.ts';

const productsOf = (deal: JsonObject | undefined): readonly JsonObject[] =>
  Array.isArray(deal?.ChildRevenue) ? deal.ChildRevenue.filter(isJsonObject) : [];

/** Moves the products that close with their deal when the deal's closing date changes. */
export const moveProducts: UpdateOthers = ({ before, after }, find) => {
  const deals = find('opportunities');
  const deal = deals?.get(String(after?.OptyId));
  if (!before || !deal?.EffectiveDate || deal.EffectiveDate === before.EffectiveDate) return;
  const { EffectiveDate } = deal;
  // Products with a date of their own stay put: if the deal moves from 1 May to 1 June, a product
  // at 1 May follows, one at 10 May doesn't.
  const isMoved = (product: JsonObject) => product.EffectiveDate === before.EffectiveDate;
  const products = productsOf(deal).map((each) => (isMoved(each) ? { ...each, EffectiveDate } : each));
  deals?.storeDerived(deal, { ChildRevenue: products });
};

/** Updates the number of open deals of an account, and their total revenue in the company's currency. */
export const updateDealTotals: UpdateOthers = ({ before, after }, find) => {
  const [accounts, deals] = ['accounts', 'opportunities'].map(find);
  // A deal that changes hands affects both accounts; the set handles an unchanged one once.
  for (const key of new Set([before?.TargetPartyId, after?.TargetPartyId].filter(Boolean).map(String))) {
    const account = accounts?.get(key);
    const openDeals = (deals?.all ?? []).filter(
      (deal) => deal.StatusCode === 'OPEN' && String(deal.TargetPartyId) === key,
    );
    // Starts from 0, so an account without open deals gets 0.
    const SumOfOpenOpportunitiesRevenue = openDeals.reduce(
      (sum, { Revenue, CurrencyCode }) => sum + toCompanyCurrency(Revenue, CurrencyCode),
      0,
    );
    if (account)
      accounts?.storeDerived(account, { NumberOfOpenOpportunities: openDeals.length, SumOfOpenOpportunitiesRevenue });
  }
};
