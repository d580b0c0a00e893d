/*
 * Runs local queries and text searches on the database of a simulated phone and checks which
 * records they find. The records are stored once under an older definition, then the manager is
 * started again with the current one, and the tests share it. Results are joined into one string
 * of keys, so an expectation fixes both the records and their order. The last test changes rows
 * and drops an index table, so it has to stay behind the tests that expect the initial records.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { AttributeJson, TypeLibraryJson } from '../../model/definitionJson.ts';
import { QueryParam, type QueryParamValues } from '../../model/queryParam.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { formatDate } from '../../util/dates.ts';
import type { RecordValues } from '../../util/values.ts';
import { runSql, startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

/**
 * `Order` is an SQL keyword, and the name with a quote and `--` would break a statement that
 * contains it unescaped. `OwnerId` and `PartyId` hold the same kind of long keys under two numeric
 * types.
 */
const attributes: readonly AttributeJson[] = [
  { name: 'Name', type: 'string' },
  { name: 'Amount', type: 'number' },
  { name: 'Active', type: 'boolean' },
  { name: 'CloseDate', type: 'date' },
  { name: 'Order', type: 'string' },
  { name: 'Note"; --', type: 'string' },
  { name: 'OwnerId', type: 'integer' },
  { name: 'PartyId', type: 'number' },
];

/** Returns a definition with deals and visits, which local queries find by the `indexed` attributes. */
function libraryWith(indexed: readonly string[], definedAttributes = attributes): TypeLibraryJson {
  const typeOf = (resourceName: string) => ({
    id: resourceName,
    resourceName,
    keys: { primaryKey: 'Id' },
    elasticAttributes: [{ id: 'Name' }],
    shapes: [
      {
        id: `${resourceName}Master`,
        viewType: 'list' as const,
        fields: [],
        queries: [{ id: 'all', type: 'qbe' as const, params: indexed.map((id) => ({ id })) }],
      },
    ],
  });
  return {
    resources: { deals: { attributes: definedAttributes }, visits: { attributes: definedAttributes } },
    types: ['deals', 'visits'].map((name) => ({ type: typeOf(name) })),
  };
}

const days = (count: number) => {
  const date = new Date();
  // `setDate` carries over month ends, so -30 works on any day. The dates are relative because the
  // conditions with `$sysdate` are too.
  date.setDate(date.getDate() + count);
  return formatDate(date);
};

function createRecord(objectType: string, primaryKey: string, payload: RecordValues = {}): ObjectDescrip {
  return Object.assign(new ObjectDescrip(), { objectType, primaryKey, payload });
}

/** Keys that become equal if something converts them to numbers. */
const [longKey, nextLongKey] = ['300100000000000123', '300100000000000124'];
/**
 * With 22 digits, these don't fit into SQLite's 64-bit integers either. The 18-digit keys above
 * do, but as doubles both round to 300100000000000128.
 */
const [longerKey, nextLongerKey] = [`${longKey}0001`, `${longKey}0002`];

/**
 * The forms are mixed on purpose: `Active` is a boolean or a letter, and deal 4 has no amount, an
 * empty date and a null `Order`.
 */
const records = [
  createRecord('deals', '1', { Name: 'Acme boat', Amount: 1.5, Active: true, CloseDate: days(-30), Order: 'Über' }),
  createRecord('deals', '2', { Name: 'acme car', Amount: 20, Active: 'N', CloseDate: days(-7), Order: 'open' }),
  createRecord('deals', '3', { Name: 'Bolt', Amount: 100, Active: 'Y', CloseDate: days(0), Order: 'OPEN' }),
  createRecord('deals', '4', { Name: 'Coil', Active: false, CloseDate: '', Order: null, 'Note"; --': 'a' }),
  createRecord('visits', '1', { Name: 'Acme tour' }),
];
/**
 * Entry n belongs to deal n + 1; the visit gets none. Their order has to be numeric: compared as
 * text, `longerKey` would come before `nextLongKey`, because its 18th digit is 3 instead of 4, and
 * "gt" would miss deals 3 and 4.
 */
const longKeysByRecord = [
  { OwnerId: longKey, PartyId: longKey },
  { OwnerId: nextLongKey, PartyId: nextLongKey },
  { OwnerId: longerKey, PartyId: longerKey },
  { OwnerId: nextLongerKey, PartyId: 7 },
];
for (const [index, keys] of longKeysByRecord.entries()) Object.assign(records[index]?.payload ?? {}, keys);

const all = attributes.map(({ name }) => name);
const phone = new SimulatedPhone();
let manager: PersistenceManager;

beforeAll(async () => {
  // Stored with an older definition, which indexed fewer attributes, and had other names and types.
  const olderAttributes = attributes.map(({ name }) => ({
    name: name === 'Order' ? 'ORDER' : name,
    type: 'string' as const,
  }));
  manager = await startSample(phone, libraryWith(['Name', 'Amount', 'ORDER'], olderAttributes));
  // Stored one after another, so that the object ids follow this order. The last test addresses
  // deals 2 and 3 by the ids 2 and 3.
  for (const each of records) await manager.addObject(each, false, undefined);
  // The same phone still has the records. Queries must now also find them by attributes that
  // weren't indexed before, such as `CloseDate`, and by `Order`, which differs from `ORDER` only
  // in case.
  manager = await startSample(phone, libraryWith(all));
});

afterAll(() => {
  Runtime.current.end();
});

async function find(...conditions: readonly QueryParamValues[]): Promise<string> {
  // The map keeps the order of the conditions, on which "or" depends. Two conditions with the same
  // id would collapse into the later one.
  const query = new Map(conditions.map((condition) => [condition.id ?? '', new QueryParam(condition)]));
  const found = await manager.getObjectsWithQuery(createRecord('deals', ''), query);
  return found.map(({ primaryKey }) => primaryKey).join();
}

// Each row has an attribute, an operator, a value and the expected keys. Texts match regardless of
// case, also for "Ü", except with an empty operator. A missing value counts as unequal, so deal 4
// fulfills "NotEquals". Lists are URL-decoded, and the malformed "100%" must not throw. The list
// of 40,000 numbers exceeds SQLite's default limit of 32,766 bound parameters. An empty value or
// an unknown attribute drops the condition, but the value 0 doesn't.
it.each<[string, string, unknown, string]>([
  ['Order', 'equals', 'Open', '2,3'],
  ['Order', 'equals', 'ÜBER', '1'],
  ['Order', 'NotEquals', 'open', '1,4'],
  ['Order', '', 'open', '2'],
  ['Order', 'in', 'OPEN%2C%C3%9Cber', '1,3'],
  ['Order', 'in', '100%', ''],
  ['Order', 'is', 'null', '4'],
  ['Order', 'isnot', 'null', '1,2,3'],
  ['Order', 'notnull', 'x', '1,2,3'],
  ['Order', 'equals', "x' OR 1 = 1 --", ''],
  ['Name', 'like', 'acme%t', '1'],
  ['Name', 'startswith', 'ACME', '1,2'],
  ['Name', 'contains', 'o', '1,3,4'],
  ['Order', 'contains', 'ÜB', '1'],
  ['Name', 'contains', 'boat acme', ''],
  ['Amount', 'equals', '1.50', '1'],
  ['Amount', 'notequals', 20, '1,3,4'],
  ['Amount', 'gt', '9', '2,3'],
  ['Amount', 'between', '2::100', '2,3'],
  ['Amount', 'in', '20,100', '2,3'],
  ['Active', 'equals', 'Y', '1,3'],
  ['Active', 'equals', true, '1,3'],
  ['Active', 'equals', '(none)', '2,4'],
  ['Active', 'in', '0,1', '1,2,3,4'],
  ['Active', 'in', 'Y', '1,3'],
  ['Amount', 'in', Array.from({ length: 40_000 }, (_, index) => index + 19), '2,3'],
  ['CloseDate', 'gte', '[$sysdate-7]', '2,3'],
  ['CloseDate', 'between', '[$sysdate-30]::[$sysdate-1]', '1,2'],
  ['CloseDate', 'equals', '[$sysdate]', '3'],
  ['Amount', 'gt', '', '1,2,3,4'],
  ['Amount', 'lt', 0, ''],
  ['Unknown', 'equals', 'x', '1,2,3,4'],
  ['OwnerId', 'equals', longKey, '1'],
  ['OwnerId', 'in', `${nextLongKey},${longerKey}`, '2,3'],
  ['OwnerId', '', nextLongerKey, '4'],
  ['OwnerId', 'gt', nextLongKey, '3,4'],
  ['PartyId', 'equals', nextLongKey, '2'],
  ['PartyId', 'notequals', longKey, '2,3,4'],
  ['PartyId', 'in', `7,${longerKey}`, '3,4'],
])('the condition %s %s %s finds the records "%s"', async (id, operator, value, keys) => {
  expect(await find({ id, operator, value })).toBe(keys);
});

it('combines a condition with the previous one if its conjunction is "or"', async () => {
  const bolt = { id: 'Name', operator: 'equals', value: 'bolt' };
  const open = { id: 'Order', operator: 'equals', value: 'open' };
  const large = { id: 'Amount', operator: 'gt', value: 50 };
  expect(await find({ ...bolt, conjunction: 'or' }, { ...open, conjunction: 'OR' })).toBe('2,3');
  // "or" binds more tightly than "and": (open or bolt) and large leaves deal 3. Grouped as open or
  // (bolt and large), it would be 2,3.
  expect(await find(open, { ...bolt, conjunction: 'or' }, large)).toBe('3');
  expect(await find(large, bolt, { ...open, conjunction: 'or' })).toBe('3');
  expect(await find()).toBe('1,2,3,4');
});

async function search(
  text: string,
  resources?: readonly string[],
  { limit, query, sort }: { limit?: number; query?: QueryParamValues[]; sort?: QueryParamValues } = {},
): Promise<string> {
  const found = await manager.getObjectsUsingSearchTextAndQParams(
    text,
    limit,
    resources,
    query && new Map(query.map((condition) => [condition.id ?? '', new QueryParam(condition)])),
    sort && [new QueryParam(sort)],
  );
  // The type is part of the result because a deal and a visit share the key 1.
  return found.map(({ objectType, primaryKey }) => `${objectType} ${primaryKey}`).join();
}

it('searches for a text in one resource or in all', async () => {
  expect(await search('acme')).toBe('deals 1,deals 2,visits 1');
  expect(await search('acme', ['visits', 'unknown'])).toBe('visits 1');
  expect(await search('acme', ['unknown'])).toBe('');
  expect(await search('acme', [], { limit: 1 })).toBe('deals 1');
  const query = [{ id: 'Order', operator: 'equals', value: 'open' }];
  // Deal 2 is open too, but only `Name` is searched, and "acme car" has no "o".
  expect(await search('o', ['deals'], { query })).toBe('deals 3');
  const sort = { attribute: 'Name', direction: 'descending' };
  // An empty query still counts as one, so the sorting applies. In the next line there is no
  // query, and it has no effect.
  expect(await search('', ['deals'], { query: [], sort })).toBe('deals 4,deals 3,deals 2,deals 1');
  expect(await search('', ['deals'], { sort })).toBe('deals 1,deals 2,deals 3,deals 4');
  // An attribute that isn't an indexed column is ignored instead of getting into the statement.
  expect(await search('', ['deals'], { query: [], sort: { attribute: '1; DROP TABLE object' } })).toMatch(/^deals 1,/);
});

it('finds records by the values that the user has changed offline, and no deleted ones', async () => {
  const offlineEdit = { Order: { change: 'updated', value: 'CLOSED' }, Note: { type: 'child', children: [] } };
  await runSql(
    `INSERT INTO pending_transaction_q (obj_id, modified_data) VALUES (3, '${JSON.stringify(offlineEdit)}')`,
  );
  await runSql("UPDATE object SET is_deleted = 'y' WHERE obj_id = 2");
  // An answer that arrives now still has the server's old value.
  await manager.addObject(createRecord('deals', '3', { Name: 'Bolt', Order: 'OPEN' }), true, undefined);
  expect(await find({ id: 'Order', operator: 'equals', value: 'open' })).toBe('');
  expect(await find({ id: 'Order', operator: 'equals', value: 'closed' })).toBe('3');
  expect(await search('acme')).toBe('deals 1,visits 1');

  // The next query has to build the table again and include the waiting change. From the server's
  // value alone, it wouldn't find deal 3 as closed.
  await runSql('DROP TABLE deals_indices');
  expect(await find({ id: 'Order', operator: 'equals', value: 'closed' })).toBe('3');
});
