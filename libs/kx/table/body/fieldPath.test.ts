/*
 * Checks how paths are resolved against a sample record, including missing steps, array elements
 * and null.
 */
import { expect, it } from 'vitest';
import { readPath } from './fieldPath.ts';

const account = {
  name: 'Ballymore Creamery',
  address: { city: 'Mallow', lines: ['Main Street', 'Unit 4'] },
  contacts: [{ name: 'Aoife' }, { name: 'Brendan' }],
  'annual.revenue': 12,
  owner: null,
};

// In "annual.revenue" neither step exists, so the whole path is read as one property name. A
// missing array element, in contrast, isn't skipped and gives undefined.
it.each([
  ['name', 'Ballymore Creamery'],
  ['address.city', 'Mallow'],
  ['contacts[1].name', 'Brendan'],
  ['address.lines[1]', 'Unit 4'],
  ['annual.revenue', 12],
  // The address has no "county", so this step is skipped.
  ['address.county.city', 'Mallow'],
  ['contacts[7].name', undefined],
  ['partners[0].name', undefined],
  ['owner', null],
  ['', null],
])('reads the path %j', (path, value) => {
  expect(readPath(account, path)).toBe(value);
});
