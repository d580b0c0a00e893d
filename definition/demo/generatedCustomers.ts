/*
 * Generates companies from two sources: the position in the list determines name, industry and
 * town, and the random generator determines the rest. Names are therefore the same for each seed,
 * and their uniqueness doesn't depend on chance.
 */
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
  const nameAndRevenue = { name: `${random.pick(projects)}, ${town}`, revenue: random.integer(3, 240) * 500 };
  // One draw decides between three outcomes: below 0.2 is won, from 0.2 to below 0.35 is lost, and
  // the rest stays open without an outcome. A value of 0.3 gives a lost deal. Closed deals get a
  // negative closesIn, open ones a positive one.
  const randomValue = random.next();
  if (randomValue < 0.2)
    return { ...nameAndRevenue, outcome: 'WON', probability: 100, closesIn: -random.integer(10, 300) };
  if (randomValue < 0.35)
    return { ...nameAndRevenue, outcome: 'LOST', probability: 0, closesIn: -random.integer(10, 300) };
  return { ...nameAndRevenue, probability: random.pick(stages).probability, closesIn: random.integer(5, 180) };
}

/** Combines a town and a trade into a unique company name. Repeated combinations get a number. */
function nameOf(index: number): { readonly name: string; readonly industry: string; readonly place: Place } {
  const [placeIndex, placeCycle] = [index % places.length, Math.floor(index / places.length)];
  // The remainder keeps the index within the list, so the fallback mainly satisfies the type
  // checker.
  const place = places[placeIndex] ?? places[0];
  // Prevents neighbors in the list from having the same trade.
  const trade = trades[(placeCycle + placeIndex * 7) % trades.length] ?? trades[0];
  // The trade of a town moves on by one in each cycle, so a combination only returns after as many
  // cycles as there are trades. With 20 trades, cycles 0 to 19 have no number, and cycles 20 to 39
  // get a 2.
  const repetition = Math.floor(placeCycle / trades.length);
  const name = `${place.town} ${trade.name}${repetition > 0 ? ` ${repetition + 1}` : ''}`;
  return { name, industry: trade.industry, place };
}

/** Creates companies in the southwest of Ireland, with unique names. */
export function generateCustomers(count: number, random: Random): readonly Customer[] {
  // Properties are evaluated from top to bottom, and each draw advances the generator. Reordering
  // them changes the companies that a seed creates.
  return Array.from({ length: count }, (_, index) => {
    const { name, industry, place } = nameOf(index);
    return {
      name,
      industry,
      place,
      street: `${random.integer(1, 90)} ${random.pick(streets)}`,
      staff: random.integer(4, 300),
      health: random.integer(15, 98),
      daysSinceContact: random.integer(1, 200),
      credit: random.integer(4, 80) * 2500,
      people: [createPerson(random), ...Array.from({ length: random.integer(0, 2) }, () => createPerson(random))],
      deals: Array.from({ length: random.integer(0, 2) }, () => createDeal(random, place)),
    };
  });
}
