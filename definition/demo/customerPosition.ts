import type { Customer } from './customer.ts';
import { positions, positionsAbroad } from './world/positions.ts';

/** Maximum distance of customers from the center of their town, in kilometers. */
const maxDistance = 10;
const kilometresPerDegree = 111;
/** Golden angle, in degrees. Multiples of it are evenly spread. */
const goldenAngle = 137.5;

/**
 * Returns the position of a customer in the format of the search service. Customers in the same town are spread out to
 * the north of it, because many towns have the sea to the south.
 */
export function positionOf({ place, staff, health }: Customer): string {
  const [latitude, longitude] = positions[place.town] ?? [52, -8.5];
  const distance = (maxDistance * Math.sqrt(((staff * 7 + health) % 100) / 100)) / kilometresPerDegree;
  const angle = (((staff * goldenAngle) % 180) * Math.PI) / 180;
  const east = (distance * Math.cos(angle)) / Math.cos((latitude * Math.PI) / 180);
  return `${(latitude + distance * Math.sin(angle)).toFixed(4)},${(longitude + east).toFixed(4)}`;
}

/** Undefined for towns that users have typed instead of choosing them from the list. */
export const findTownPosition = (town: string): string | undefined => {
  const all = { ...positions, ...positionsAbroad };
  return Object.hasOwn(all, town) ? all[town]?.join() : undefined;
};
