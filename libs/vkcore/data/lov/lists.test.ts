/*
 * Checks how the address of a field's list is found, filled in and escaped, and how a chosen value
 * gets its meaning from a list. The tests pass plain strings and objects to the functions, without
 * starting a phone or a server. Addresses come from a small type library, in which a field's lov
 * names a link and the link holds the address. Dependent lists go one step further: the value
 * chosen in the parent list, and sometimes the links of that value, decide the address.
 */
import { describe, expect, it, test } from 'vitest';
import { createType } from '../../model/buildType.ts';
import type { TypeLibraryJson } from '../../model/definitionJson.ts';
import { Lov } from '../../model/lov.ts';
import { findDependentAddress } from './dependentList.ts';
import { escapeAddress, fillIn, getListAddress, toRequestAddress } from './listAddress.ts';
import { addCodesAndMeanings, selectItem } from './listItems.ts';

const root = 'https://crm.example/resources';
const link = (name: string, href: string) => ({ rel: 'lov', name, href });

/**
 * Kind names a link for both childRef and childRefForCreate, Room has only the first, and Lost
 * names a link that isn't declared anywhere. The cases below rely on these differences.
 */
const library: TypeLibraryJson = {
  resources: {
    visits: {
      attributes: [
        { name: 'VisitId', type: 'integer' },
        { name: 'Kind', type: 'string', lov: { childRef: 'KindLOV', childRefForCreate: 'KindVA' } },
        { name: 'Room', type: 'string', lov: { childRef: 'RoomLOV' } },
        { name: 'Lost', type: 'string', lov: { childRef: 'NoLOV' } },
      ],
      collection: { links: [link('KindLOV', `${root}/kinds`), link('RoomLOV', `${root}/rooms`)] },
      item: { links: [link('KindVA', `${root}/old`)] },
      children: {
        Note: {
          attributes: [{ name: 'Type', type: 'string', lov: { childRef: 'TypeLOV' } }],
          collection: { links: [link('TypeLOV', `${root}/notes`)] },
        },
      },
    },
  },
  types: [{ type: { id: 'Visit', resourceName: 'visits', keys: { primaryKey: 'VisitId' }, shapes: [] } }],
};
const visits = createType('visits', library);

// Version 6 takes the link that childRefForCreate names from the item, so Kind leads to "old".
// Version 7 and an unknown version take the childRef link of the collection. Room has nothing for
// version 5, which gives undefined rather than an error.
test.for([
  { path: 'Kind', version: 7, address: `${root}/kinds` },
  { path: 'Kind', version: undefined, address: `${root}/kinds` },
  { path: 'Kind', version: 6, address: `${root}/old` },
  { path: 'Room', version: 7, address: `${root}/rooms` },
  { path: 'Room', version: 5, address: undefined },
  { path: 'Note.Type', version: 7, address: `${root}/notes` },
])('$path has its list at $address for version $version', ({ path, version, address }) => {
  expect(getListAddress(visits, path, version)).toBe(address);
});

test.for([
  ['Colour', 'Attribute not found'],
  ['VisitId', 'Attribute is not lov'],
  ['Lost', 'Attribute childRefForCreate or childRefLink missing.'],
] as const)('%s has no list: %s', ([path, message]) => {
  expect(() => getListAddress(visits, path, 7)).toThrow(message);
});

test('requests a complete list, without conditions on unknown values', () => {
  // Decoded, the finder is "Codes;BindType=X,BindLookupCode={Kind}". The condition with the open
  // placeholder has to go together with its comma, while BindType=X stays.
  const finder = '?finder=Codes%3BBindType%3DX%2CBindLookupCode%3D{Kind}';
  expect(toRequestAddress(`${root}/codes${finder}`, false)).toBe(`${root}/codes?finder=Codes%3BBindType%3DX&limit=500`);
  expect(toRequestAddress(`${root}/codes`, true)).toBe(`${root}/codes?limit=500&onlyData=true`);
});

test('escapes URLs only once', () => {
  const address = 'https://crm.example/a b?x="R%26D"&y=50%25&z=é';
  const escaped = 'https://crm.example/a%20b?x=%22R%26D%22&y=50%25&z=%C3%A9';
  // An escaped address must come back unchanged: "%26" may not become "%2526", which would reach
  // the server as a different value.
  expect([escapeAddress(address), escapeAddress(escaped)]).toEqual([escaped, escaped]);
});

// In a finder, IE goes in bare, but a value with a space or quotes is wrapped in quotes. The third
// value would add a condition on Id if its quotes and comma weren't escaped. In the last case, a
// bare "&" would end the q parameter.
test.for([
  ['finder=Regions;Country={Country}', 'IE', 'finder=Regions;Country=IE'],
  ['finder=Regions;Country={Country}', 'New Zealand', 'finder=Regions;Country=%22New%20Zealand%22'],
  ['finder=Regions;Country={Country}', 'a",Id="1', 'finder=Regions;Country=%22a%5C%22%2CId%3D%5C%221%22'],
  ['q=Country={Country}', 'A&B', 'q=Country=A%26B'],
] as const)('%s for %s is %s', ([query, value, filled]) => {
  expect(fillIn(query, 'Country', value)).toBe(filled);
});

describe('a dependent list', () => {
  const address = `${root}/rooms?finder=Rooms;Floor={Floor}`;
  // Item 4 has a link of the right name too, so a lookup that ignored the value would return
  // "other". The rest vary in the case of the link name and in where the links are kept.
  const items = [
    { Id: 4, links: [{ name: 'rooms', href: 'other' }] },
    {
      Id: 5,
      links: [
        { name: 'kinds', href: 'kinds of 5' },
        { name: 'Rooms', href: 'rooms of 5' },
      ],
    },
    { Id: 'A B', '@context': { links: [{ name: 'rooms', href: 'rooms of A B' }] } },
  ];
  const find = (
    value: unknown,
    version: number,
    listAddress = address,
    parentItems: typeof items | undefined = items,
  ) => findDependentAddress(listAddress, { path: 'Visit.Floor', value, items: parentItems, keyName: 'Id' }, version);

  it("is found by a URL with the parent's value, or by the link of that value", () => {
    expect(find('5', 7)).toBe(`${root}/rooms?finder=Rooms;Floor=5`);
    // The text "5" has to match the number 5. No item has the key 6, so there is no address.
    expect([find('5', 6), find('A B', 6), find('6', 6)]).toEqual(['rooms of 5', 'rooms of A B', undefined]);
  });

  it('keeps its conditions when several lists share a URL', () => {
    // The link gives only a path that several lists share, so the finder must be carried over from
    // the list's own address, with Floor filled in.
    const shared = [{ Id: 1, links: [{ name: 'vuvCommonSetIdLookups', href: `${root}/1/lookups` }] }];
    const found = findDependentAddress(
      `${root}/vuvCommonSetIdLookups?finder=Rooms;Floor={Floor}`,
      { path: 'Floor', value: 1, items: shared, keyName: 'Id' },
      6,
    );
    expect(found).toBe(`${root}/1/lookups?finder=Rooms;Floor=1`);
  });
});

test("uses each field's own attributes as code and meaning when fields share a list", () => {
  const values = [
    { Id: 1, Name: 'One', Short: 'I' },
    { LookupCode: '2', Meaning: 'Two' },
  ];
  const meanings = ['Name', 'Short'].map((display) => {
    // The copy is shallow, so both rounds get the same value objects. The second must still find
    // "I", not the "One" of the first.
    const items = [...values];
    addCodesAndMeanings(
      items,
      new Lov({ attributeMap: [{ source: 'Id', target: 'Kind' }], displayAttributes: [display] }),
    );
    // Codes match across text and number: "1" finds Id 1, and 2 finds the code "2". A blank or
    // null value selects nothing.
    return ['1', 2, ' ', null].map((value) => selectItem(items, value).getSelectedMeaning());
  });
  expect(meanings).toEqual([
    ['One', 'Two', undefined, undefined],
    ['I', 'Two', undefined, undefined],
  ]);
});
