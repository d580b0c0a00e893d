/*
 * Checks that markers are filled in query parameters only, and that other parameters keep their
 * encoding.
 */
import { expect, it } from 'vitest';
import { fillWebLink } from './webLink.ts';

const user: Readonly<Record<string, string>> = { UserName: 'kim&co=1', PartyId: '7' };

// In the third row, the first marker's value replaces the parameter's whole value, so "id:" and
// the second marker disappear.
it.each([
  ['https://crm.test/a?u={{user.UserName}}&b=x%20y', 'https://crm.test/a?u=kim%26co%3D1&b=x%20y'],
  ['https://crm.test/?id=%7B%7Buser.PartyId%7D%7D&r={{user.Territory}}#b', 'https://crm.test/?id=7&r=null#b'],
  ['https://crm.test/?q=id:{{user.PartyId}},{{user.UserName}}', 'https://crm.test/?q=7'],
  ['https://crm.test/{{user.PartyId}}', 'https://crm.test/%7B%7Buser.PartyId%7D%7D'],
])("fills in the user's values in %s", (link, filled) => {
  expect(fillWebLink(link, (name) => user[name])).toBe(filled);
});

it("throws if the link isn't a URL", () => {
  expect(() => fillWebLink('crm.test/a', () => '')).toThrow();
});
