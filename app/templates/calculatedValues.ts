import { type model, offline, type Runtime, util } from 'vkcore';
import { isCutOff, isEmpty, itemsOf, type Values } from './record.ts';
import { showLastContact } from './values/pendingContacts.ts';

/** With products, the revenue of a deal is their total. */
function calculateRevenue(deal: Values, before: Values): Values {
  const products = itemsOf(deal, 'ChildRevenue');
  const isNew = util.Utility.isLocalPrimaryKey(deal.OptyId);
  // Deals that the device knows only from lists may have more products. Then the user's changes contain the new total.
  const hasAllProducts = isNew || ('ChildRevenue' in before && !isCutOff(before, 'ChildRevenue'));
  if (!hasAllProducts) return isEmpty(deal.ProductTotal) ? {} : { Revenue: deal.ProductTotal };
  if (products.length === 0) return { ProductTotal: null };
  const total = products.reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0);
  const ProductTotal = Math.round(total * 100) / 100;
  return { ProductTotal, Revenue: ProductTotal };
}

/**
 * Updates the amounts of products, since another user may have changed a price while the user has changed the quantity.
 * Products that close with their deal move with its closing date.
 */
function updateProducts({ ChildRevenue, EffectiveDate }: Values, before: Values): Values {
  const isMoved = Boolean(EffectiveDate && before.EffectiveDate) && EffectiveDate !== before.EffectiveDate;
  const updatesOf = (product: Values): Values => {
    const { Quantity, UnitPrice, RevnAmount } = product;
    const amount = Math.round(Number(Quantity) * Number(UnitPrice) * 100) / 100;
    const hasAmount = !isEmpty(Quantity) && !isEmpty(UnitPrice) && Number.isFinite(amount);
    return {
      ...(hasAmount && amount !== RevnAmount && { RevnAmount: amount }),
      ...(isMoved && product.EffectiveDate === before.EffectiveDate && { EffectiveDate }),
    };
  };
  const products = itemsOf({ ChildRevenue }, 'ChildRevenue');
  const items = products.map((product) => ({ ...product, ...updatesOf(product) }));
  const isChanged = products.some((product) => Object.keys(updatesOf(product)).length > 0);
  return isChanged ? { ChildRevenue: { ...Object(ChildRevenue), items } } : {};
}

type Calculate = (record: Values, before: Values, type: Pick<model.TypeDefinition, 'attributes'>) => Values;

/** Return the values that the server calculates, by object type. */
const calculations: Readonly<Record<string, Calculate | undefined>> = {
  // In other companies, the revenue doesn't depend on the products.
  opportunities: (deal, before, { attributes }) => {
    if (!attributes.has('ProductTotal')) return {};
    const products = updateProducts(deal, before);
    return { ...products, ...calculateRevenue({ ...deal, ...products }, before) };
  },
  accounts: ({ LastContactDate, PartyId }) => ({ LastContactDate: showLastContact(LastContactDate, PartyId) }),
};

/** Updates the values that the server will calculate from pending changes. Returns whether any have changed. */
export function calculateValues(row: model.Row, before: Values): boolean {
  const calculated =
    calculations[row._getResourceName()]?.(row.currentValues, before, row.getDefinition().typeDefinition) ?? {};
  const changes = Object.entries(calculated).filter(([name, value]) => (value ?? null) !== (row.get(name) ?? null));
  for (const [name, value] of changes) row.put(name, value);
  return changes.length > 0;
}

export const calculatePendingValues = (runtime: Runtime): void =>
  runtime.provide(offline.updateCalculated, calculateValues);
