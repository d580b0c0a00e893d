/*
 * Describes seven fixed companies as plain data, using small helpers to keep the entries short.
 * Other demo records look these companies up by name, so names have to be unique, and renaming one
 * affects more than its own entry. The number of days since the last contact also has an effect
 * elsewhere: above 30, createDemoData adds a suggestion to call, which currently applies to 33, 41
 * and 90. Moving a value across that limit changes the number of suggestions that a test expects.
 */
import type { Customer, Deal, Person } from './customer.ts';
import type { Place } from './world/places.ts';

/**
 * The dialling code is a text because a number would lose its leading zero, as in 022. All four
 * parameters are texts, so the compiler doesn't notice when two of them are swapped.
 */
const place = (town: string, county: string, area: string, dialling: string): Place => ({
  town,
  county,
  area,
  dialling,
});
/**
 * The order is first name, last name, job. As with places, only the position tells them apart.
 */
const person = (firstName: string, lastName: string, job: string): Person => ({ firstName, lastName, job });
/**
 * The numbers are revenue, probability in percent and closesIn, which is an offset and not a date,
 * so that the deals move along with the current day. A lost deal has a negative offset, such as
 * -20. Less common properties aren't parameters: entries spread the result and add an outcome or a
 * currency, as in the deals in GBP and USD.
 */
const deal = (name: string, revenue: number, probability: number, closesIn: number): Deal => ({
  name,
  revenue,
  probability,
  closesIn,
});

/**
 * Two companies refer to this same object, the creamery and the feed mill. A change here moves
 * both, and code that modified the place of one would also modify the other.
 */
const mallow = place('Mallow', 'Co. Cork', 'P51', '022');

/** Companies that are part of every demo. */
export const knownCustomers: readonly Customer[] = [
  {
    name: 'Ballymore Creamery',
    industry: 'DAIRY',
    staff: 240,
    street: 'Plant gate 2',
    place: mallow,
    health: 78,
    daysSinceContact: 5,
    nextStep: 'Send revised quote',
    credit: 250_000,
    isFavorite: true,
    people: [
      person('Aoife', 'Brennan', 'Plant manager'),
      person('Tomasz', 'Zieliński', 'Head of maintenance'),
      person('Ciara', 'Hurley', 'Quality manager'),
      person('Donal', 'O’Keeffe', 'Finance manager'),
    ],
    deals: [
      deal('Freezer retrofit, Mallow plant', 118_000, 70, 17),
      deal('Service plan, Mallow plant', 26_000, 40, 48),
      deal('Blast chiller for the butter line', 40_000, 20, 95),
    ],
  },
  {
    name: 'Kerrigan Cold Storage',
    industry: 'LOGISTICS',
    staff: 65,
    street: 'Unit 14, Euro Business Park',
    place: place('Little Island', 'Co. Cork', 'T45', '021'),
    health: 54,
    daysSinceContact: 41,
    nextStep: 'Call before the quote expires',
    credit: 120_000,
    isFavorite: true,
    people: [person('Ronan', 'Kerrigan', 'Managing director'), person('Lucia', 'Ferreira', 'Warehouse manager')],
    deals: [
      deal('Compressor exchange, store 3', 68_500, 60, 6),
      { ...deal('Temperature monitoring', 28_000, 40, 40), currency: 'GBP' },
    ],
  },
  {
    name: 'Dunmore Bakery Group',
    industry: 'BAKERY',
    staff: 180,
    street: 'Cork Road',
    place: place('Waterford', 'Co. Waterford', 'X91', '051'),
    health: 66,
    daysSinceContact: 12,
    credit: 90_000,
    people: [person('Seamus', 'Mallowney', 'Buyer'), person('Helen', 'Power', 'Bakery manager')],
    deals: [{ ...deal('Blast chiller, line 2', 41_000, 0, -20), outcome: 'LOST' }],
  },
  {
    name: 'Lough Derg Distillers',
    industry: 'DRINKS',
    staff: 95,
    street: 'Quay Lane',
    place: place('Killaloe', 'Co. Clare', 'V94', '061'),
    health: 83,
    daysSinceContact: 3,
    nextStep: 'Arrange a reference visit',
    credit: 300_000,
    people: [person('Eoin', 'Gleeson', 'Head distiller'), person('Marta', 'Silva', 'Plant engineer')],
    deals: [
      deal('Heat recovery, still house', 149_000, 80, 21),
      deal('Cold room for botanicals', 42_000, 60, 33),
      deal('Compressor exchange', 68_500, 40, 64),
      { ...deal('Chilled loading bay', 50_500, 20, 120), currency: 'USD' },
    ],
  },
  {
    name: 'Shannon Valley Meats',
    industry: 'MEAT',
    staff: 410,
    street: 'Dock Road',
    place: place('Limerick', 'Co. Limerick', 'V94', '061'),
    health: 47,
    daysSinceContact: 33,
    credit: 400_000,
    people: [person('Gerard', 'Hanley', 'Operations manager'), person('Ana', 'Popescu', 'Buyer')],
    deals: [deal('Tunnel freezer, boning hall', 236_000, 40, 75)],
  },
  {
    name: 'Atlantic Shellfish Co-op',
    industry: 'SEAFOOD',
    staff: 38,
    street: 'The Pier',
    place: place('Castletownbere', 'Co. Cork', 'P75', '027'),
    health: 71,
    daysSinceContact: 8,
    credit: 60_000,
    people: [person('Sinéad', 'Harrington', 'Manager')],
    deals: [deal('Cold room on the pier', 42_000, 60, 28)],
  },
  {
    name: 'Mallow Grain and Feed',
    industry: 'FEED',
    staff: 52,
    street: 'Navigation Road',
    place: mallow,
    health: 60,
    daysSinceContact: 90,
    credit: 40_000,
    isReadOnly: true,
    people: [person('Pat', 'Buckley', 'Mill manager')],
    deals: [],
  },
];
