import { type model, offline, type Runtime } from 'vkcore';
import { isCutOff, itemsOf, type Values } from './record.ts';

const products = 'ChildRevenue';

/** Rounded to cents. */
const sumProducts = (deal: Values): number =>
  Math.round(itemsOf(deal, products).reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0) * 100) / 100;

/**
 * Updates a deal's revenue if it's the total of the products, and the user has changed these. Otherwise, only the server
 * knows how the products affect it.
 */
export function updateRevenue(deal: model.Row, before: Values): void {
  const { Revenue, EstimatedRevenue } = before;
  if (deal._getResourceName() !== 'opportunities' || deal.get('Revenue') !== Revenue || isCutOff(before, products))
    return;
  const [oldSum, newSum] = [sumProducts(before), sumProducts(deal.currentValues)];
  if (newSum !== oldSum && Number(Revenue) === oldSum)
    deal.put('Revenue', Math.max(newSum, Number(EstimatedRevenue) || 0));
}

export const calculatePendingRevenue = (runtime: Runtime): void =>
  runtime.provide(offline.updateCalculated, updateRevenue);
