import type { Customer } from './customer.ts';
import { positions } from './world/positions.ts';

/** Kilometres from the middle of a town to the farthest of its customers. */
const reach = 10;
const kilometresPerDegree = 111;
/** Never comes round to the same direction. */
const turn = 137.5;

/**
 * Where a customer is, as the search service writes it. Those of one town lie apart, and north of it: many towns have the
 * sea in the south.
 */
export function positionOf({ place, staff, health }: Customer): string {
  const [latitude, longitude] = positions[place.town] ?? [52, -8.5];
  const distance = (reach * Math.sqrt(((staff * 7 + health) % 100) / 100)) / kilometresPerDegree;
  const angle = (((staff * turn) % 180) * Math.PI) / 180;
  const east = (distance * Math.cos(angle)) / Math.cos((latitude * Math.PI) / 180);
  return `${(latitude + distance * Math.sin(angle)).toFixed(4)},${(longitude + east).toFixed(4)}`;
}
