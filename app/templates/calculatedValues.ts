import { type model, offline, type Runtime, util } from 'vkcore';
import { isCutOff, itemsOf, type Values } from './record.ts';
import { showLastContact } from './values/pendingContacts.ts';

/** With products, the revenue of a deal is their total. */
function calculateRevenue(deal: Values, before: Values): Values {
  const products = itemsOf(deal, 'ChildRevenue');
  const isNew = util.Utility.isLocalPrimaryKey(deal.OptyId);
  // Deals that the device knows only from lists may have more products.
  const hasAllProducts = isNew || ('ChildRevenue' in before && !isCutOff(before, 'ChildRevenue'));
  if (!hasAllProducts) return {};
  if (products.length === 0) return { ProductTotal: null };
  const total = products.reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0);
  const ProductTotal = Math.round(total * 100) / 100;
  return { ProductTotal, Revenue: ProductTotal };
}

/** Products that close with their deal move with its closing date. */
function moveProducts({ ChildRevenue, EffectiveDate }: Values, before: Values): Values {
  const products = itemsOf({ ChildRevenue }, 'ChildRevenue');
  const isMoved = (product: Values) => product.EffectiveDate === before.EffectiveDate;
  if (!EffectiveDate || !before.EffectiveDate || EffectiveDate === before.EffectiveDate || !products.some(isMoved))
    return {};
  const items = products.map((product) => (isMoved(product) ? { ...product, EffectiveDate } : product));
  return { ChildRevenue: { ...Object(ChildRevenue), items } };
}

type Calculate = (record: Values, before: Values, type: Pick<model.TypeDefinition, 'attributes'>) => Values;

/** Return the values that the server calculates, by object type. */
const calculations: Readonly<Record<string, Calculate | undefined>> = {
  // In other companies, the revenue doesn't depend on the products.
  opportunities: (deal, before, { attributes }) =>
    attributes.has('ProductTotal') ? { ...calculateRevenue(deal, before), ...moveProducts(deal, before) } : {},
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
