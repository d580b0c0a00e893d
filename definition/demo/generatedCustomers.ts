import type { Customer, Deal, Person } from './customer.ts';
import type { Random } from './random.ts';
import { projects, stages } from './world/catalogue.ts';
import { type Place, places } from './world/places.ts';
import { firstNames, jobs, lastNames, streets, trades } from './world/trades.ts';

const createPerson = (random: Random): Person => ({
  firstName: random.pick(firstNames),
  lastName: random.pick(lastNames),
  job: random.pick(jobs),
});

function createDeal(random: Random, { town }: Place): Deal {
  const facts = { name: `${random.pick(projects)}, ${town}`, revenue: random.whole(3, 240) * 500 };
  const fate = random.next();
  if (fate < 0.2) return { ...facts, outcome: 'WON', probability: 100, closesIn: -random.whole(10, 300) };
  if (fate < 0.35) return { ...facts, outcome: 'LOST', probability: 0, closesIn: -random.whole(10, 300) };
  return { ...facts, probability: random.pick(stages).probability, closesIn: random.whole(5, 180) };
}

/** Combines a town and a trade into a unique company name. Once all combinations are used, names get a number. */
function nameOf(index: number): { readonly name: string; readonly industry: string; readonly place: Place } {
  const [where, turn] = [index % places.length, Math.floor(index / places.length)];
  const place = places[where] ?? places[0];
  // Prevents neighbors in the list from having the same trade.
  const trade = trades[(turn + where * 7) % trades.length] ?? trades[0];
  const round = Math.floor(turn / trades.length);
  const name = `${place.town} ${trade.name}${round > 0 ? ` ${round + 1}` : ''}`;
  return { name, industry: trade.industry, place };
}

/** Creates companies in the southwest of Ireland, with unique names. */
export function generateCustomers(count: number, random: Random): readonly Customer[] {
  return Array.from({ length: count }, (_, index) => {
    const { name, industry, place } = nameOf(index);
    return {
      name,
      industry,
      place,
      street: `${random.whole(1, 90)} ${random.pick(streets)}`,
      staff: random.whole(4, 300),
      health: random.whole(15, 98),
      daysSinceContact: random.whole(1, 200),
      credit: random.whole(4, 80) * 2500,
      people: [createPerson(random), ...Array.from({ length: random.whole(0, 2) }, () => createPerson(random))],
      deals: Array.from({ length: random.whole(0, 2) }, () => createDeal(random, place)),
    };
  });
}
