import { type model, offline, type Runtime } from 'vkcore';
import { isCutOff, itemsOf, type Values } from './record.ts';
import { showLastContact } from './values/pendingContacts.ts';

const products = 'ChildRevenue';

/** Rounded to cents. */
const sumProducts = (deal: Values): number =>
  Math.round(itemsOf(deal, products).reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0) * 100) / 100;

/**
 * Returns a deal's revenue. If it's the total of the products, it follows their changes. Otherwise, only the server
 * knows how the products affect it.
 */
function findRevenue(deal: Values, before: Values): unknown {
  const { Revenue, EstimatedRevenue } = before;
  if (deal.Revenue !== Revenue || isCutOff(before, products)) return deal.Revenue;
  const [oldSum, newSum] = [sumProducts(before), sumProducts(deal)];
  const isTotal = newSum !== oldSum && Number(Revenue) === oldSum;
  return isTotal ? Math.max(newSum, Number(EstimatedRevenue) || 0) : Revenue;
}

/** Return the values that the server calculates, by object type and attribute. */
const calculations: Readonly<
  Record<string, readonly [name: string, calculate: (record: Values, before: Values) => unknown] | undefined>
> = {
  opportunities: ['Revenue', findRevenue],
  accounts: ['LastContactDate', ({ LastContactDate, PartyId }) => showLastContact(LastContactDate, PartyId)],
};

/** Updates the value that the server will calculate from pending changes. Returns whether it has changed. */
export function calculateValues(row: model.Row, before: Values): boolean {
  const [name, calculate] = calculations[row._getResourceName()] ?? [];
  const value = name && calculate?.(row.currentValues, before);
  if (!name || value === row.get(name)) return false;
  row.put(name, value);
  return true;
}

export const calculatePendingValues = (runtime: Runtime): void =>
  runtime.provide(offline.updateCalculated, calculateValues);
