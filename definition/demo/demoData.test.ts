/*
 * Creates demo data with different numbers of accounts and compares it with the definition of the
 * app. Most checks collect a text or record for each fault and expect an empty list, so a failure
 * shows what is wrong and not only that something is. The tests create their own data and share
 * only the map of resources, so they can run in any order.
 */
import { expect, test } from 'vitest';
import type { Collection } from '../authoring/resource.ts';
import { copiedValues } from '../copiedValues.ts';
import { lists } from '../lists.ts';
import { objectTypes } from '../objects/index.ts';
import { savedSearches } from '../savedSearches.ts';
import { findTownPosition } from './customerPosition.ts';
import { createDemoData } from './demoData.ts';
import type { DemoRecord } from './ledger.ts';
import { createServiceRecords } from './serviceRecords.ts';

/**
 * Object types that share a resource end up as one entry here, because the resource name is the
 * key.
 */
const resources = new Map(objectTypes.map(({ resource }) => [resource.name, resource]));

/**
 * An entry of a list is either a label, whose key is the code, or a nested group, whose own keys
 * are the codes. For example, { A: 'x', B: { C: 'y' } } gives A and C, but not B. An unknown list
 * has no codes, so any value that refers to it counts as a fault.
 */
function codesOf(list: string): readonly string[] {
  return Object.entries(lists[list] ?? {}).flatMap(([code, value]) =>
    typeof value === 'string' ? code : Object.keys(value),
  );
}

/**
 * Returns the attributes of a record that its resource doesn't define, and the codes that aren't in their list of
 * values.
 */
function faultsOf(record: DemoRecord, { attributes }: Pick<Collection, 'attributes'>): readonly string[] {
  // Returning a text adds one fault, and returning an empty array adds none. Arrays are child
  // records, which the first test passes to this function separately with the attributes of their
  // own collection.
  return Object.entries(record).flatMap(([name, value]) => {
    if (Array.isArray(value)) return [];
    const attribute = attributes[name];
    if (!attribute) return `${name} is no attribute`;
    // Keys of a list are texts, so a numeric code has to be converted before it is compared.
    const isListed = !attribute.choices || codesOf(attribute.choices.list).includes(String(value));
    return isListed ? [] : `${value} is not in the list ${attribute.choices?.list}`;
  });
}

/**
 * Missing values are left out because a reference is optional. A null stays in the result and is
 * compared like any other key.
 */
const valuesOf = (records: readonly DemoRecord[] = [], name: string) =>
  records.map((record) => record[name]).filter((value) => value !== undefined);

test('records only contain attributes of their resource, and refer to existing records', () => {
  // The lookups are split off because they don't belong to a resource of an object type, and would
  // fail the comparison of names below.
  const { lookups, ...data } = createDemoData({ accounts: 60 });
  expect(lookups?.length).toBeGreaterThan(50);
  // Fails for a resource without an entry as well as for an entry without a resource. Both sides
  // are sorted since their order doesn't matter.
  expect(Object.keys(data).sort()).toEqual([...resources.keys()].sort());
  const faults = Object.entries(data).flatMap(([name, records]) => {
    const resource = resources.get(name);
    if (!resource) return name;
    const children = records.flatMap((record) =>
      Object.entries(resource.children).flatMap(([child, childResource]) => {
        const items = record[child];
        // A record needs an array for each child collection of its resource, even if the array is
        // empty.
        return Array.isArray(items)
          ? items.flatMap((item: DemoRecord) => faultsOf(item, childResource))
          : `no ${child}`;
      }),
    );
    return [...records.flatMap((record) => faultsOf(record, resource)), ...children].map(
      (fault) => `${name}: ${fault}`,
    );
  });
  // The same fault usually occurs in many records, so the set reduces it to one line of output.
  expect([...new Set(faults)]).toEqual([]);

  const groupKeys = [data.productGroups, data.catalogProductGroups].map((each) => valuesOf(each, 'ProdGroupId'));
  expect(groupKeys[1], 'picked products belong to the same groups').toEqual(expect.arrayContaining(groupKeys[0] ?? []));
  for (const { resource, related } of objectTypes) {
    for (const { name, type, sourceKey, targetKey } of related.filter((relation) => relation.type === 'm21')) {
      // A relation names an object type, whose resource can have another name. Without such an
      // object type, the name itself is used as the resource.
      const target = objectTypes.find((each) => each.name === name)?.resource.name ?? name;
      const existingKeys = new Set(valuesOf(data[target], targetKey));
      const referencedKeys = valuesOf(data[resource.name], sourceKey);
      // The type and both names are equal on both sides by design. They are only there so that a
      // failure tells which relation has the dangling keys.
      expect([type, resource.name, name, referencedKeys.filter((key) => !existingKeys.has(key))]).toEqual([
        type,
        resource.name,
        name,
        [],
      ]);
    }
  }
});

test('records have the values that the server copies from others, such as the phone number of a contact', () => {
  const data = createDemoData({ accounts: 200 });
  const faults = copiedValues().flatMap(({ resource, child, key, name, target }) => {
    const related = new Map(data[target.resource]?.map((record) => [record[target.key], record]));
    // The copied value is either on the record itself or on the items of a child collection.
    // Wrapping and flattening turns both cases into one list, and the filter drops a child that is
    // undefined.
    const owners = (data[resource] ?? []).flatMap((record) => {
      const items = child === undefined ? record : record[child];
      return [items].flat().filter((item) => typeof item === 'object' && item !== null);
    });
    const isWrong = (owner: DemoRecord) => {
      const source = related.get(owner[key]);
      // An owner whose key finds no source isn't reported here. Undefined, null and an empty text
      // count as the same value, since a record may simply omit what its source leaves empty.
      return source && (owner[name] || null) !== (source[target.name] || null);
    };
    return owners.some(isWrong) ? `${resource}.${name}` : [];
  });
  expect(faults).toEqual([]);
});

test('suggestions only propose calls to contacts who accept them', () => {
  const { contacts, salesSuggestions } = createDemoData({ accounts: 0 });
  const refusing = contacts?.filter((contact) => contact.DoNotContactFlag).map(({ AccountPartyId }) => AccountPartyId);
  const customers = valuesOf(salesSuggestions, 'ParentObjectId');
  // With 0 accounts only the known customers exist. Three of them have more than 30 days since the
  // last contact: 33, 41 and 90.
  expect(customers).toHaveLength(3);
  expect(customers.filter((customer) => refusing?.includes(customer))).toEqual([]);
});

test('saved searches only use values that are in the lists of values', () => {
  const faults = savedSearches().flatMap(({ queryUuid, resource: name, q }) =>
    q.criteria.flatMap((criterion) => {
      // A criterion that groups other criteria has no attribute of its own, so it is skipped.
      if ('criteria' in criterion) return [];
      const { choices } = resources.get(name)?.attributes[criterion.attribute] ?? {};
      const values = 'value' in criterion ? [criterion.value] : 'values' in criterion ? criterion.values : [];
      const unknown = values.filter((code) => choices && !codesOf(choices.list).includes(String(code)));
      return unknown.map((code) => `${queryUuid}: ${code} is not in the list ${choices?.list}`);
    }),
  );
  expect(faults).toEqual([]);
});

test('creates the requested number of unique companies, and the same ones for the same seed', () => {
  // A fixed date keeps the comparisons independent of the clock. Months count from 0, so this is
  // 28 February.
  const today = new Date(2026, 1, 28);
  const data = createDemoData({ accounts: 900, today });
  expect(new Set(data.accounts?.map(({ OrganizationName }) => OrganizationName)).size).toBe(900);
  expect(createDemoData({ accounts: 900, today })).toEqual(data);
  expect(createDemoData({ accounts: 900, today, seed: 2 })).not.toEqual(data);
});

test('the dates of the sample week are relative to today', () => {
  // Converts local time to UTC, in the notation of the records. In the UTC time zone, 9:30 on 28
  // February becomes 2026-02-28T09:30:00+00:00.
  const at = (...time: [number, number, number, number, number?]) =>
    new Date(...time).toISOString().replace('.000Z', '+00:00');
  const { activities = [] } = createDemoData({ accounts: 0, today: new Date(2026, 1, 28) });
  const starts = valuesOf(activities, 'ActivityStartDate');
  expect(starts).toContain(at(2026, 1, 28, 9, 30));
  // This is 3 March, so the sample week has to continue correctly past the end of the month.
  expect(starts).toContain(at(2026, 2, 3, 8));
  const dueToday = activities.filter(({ DueDate }) => DueDate === '2026-02-28');
  expect(dueToday).toHaveLength(3);
});

test('all towns that users can choose in an address have a position', () => {
  const { records } = createServiceRecords({}).addressGeographies;
  const towns = records.filter(({ GeographyType }) => GeographyType === 'CITY');
  // Without this line, an empty list of towns would pass the check below.
  expect(towns.length).toBeGreaterThan(50);
  const hasPosition = ({ GeographyValue }: DemoRecord) => findTownPosition(String(GeographyValue)) !== undefined;
  expect(towns.filter((town) => !hasPosition(town))).toEqual([]);
});
