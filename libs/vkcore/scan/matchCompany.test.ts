/*
 * Checks exact names, names that begin alike, and the city as the tie-breaker.
 */
import { expect, it } from 'vitest';
import { matchCompany } from './matchCompany.ts';

const companies = [
  { name: 'ACME Corporation', city: 'Cork' },
  { name: 'Harbour Ice Ltd.', city: 'Cork' },
  { name: 'Harbour Ice Ltd.', city: 'Galway' },
  { name: 'Cork Cider', city: 'Cork' },
  { name: 'Cork Dairies', city: 'Cork' },
];

it.each([
  ['acme', '', 0],
  ['Acme Inc', 'Dublin', 0],
  ['Acme Logistics', '', 0],
  ['Harbour Ice', 'galway', 2],
  ['Harbour Ice', '', -1],
  ['Cork', 'Cork', -1],
  ['Ac', '', -1],
])('matches "%s" in "%s" to company %i of the list (-1: none)', (name, city, index) => {
  // `companies[-1]` is undefined, the answer when in doubt. `toBe` compares identity, which tells
  // the two "Harbour Ice Ltd." entries apart.
  expect(matchCompany({ name, city }, companies)).toBe(companies[index]);
});
