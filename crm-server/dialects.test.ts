/*
 * Checks how the server's answers change in each tested dialect, and that clients can still work
 * with them. The tests send requests to a server started with the chosen dialects, so they cover
 * the middleware and the wording together with the real request handling. Several share a small
 * seed of 60 accounts, while those about search and the app definition need the richer sample
 * data.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Dialect, Dialects } from './dialects.ts';
import { sampleSeed } from './sampleSeed.ts';
import { basic, recordsPath, startForTest } from './server.testing.ts';

const accounts = `${recordsPath}/accounts`;

/**
 * Sixty accounts fill more than two pages of 25. Their keys run from 1 to 60, so six of them end
 * with 7 (7, 17, up to 57), and the dialect "hidden-records" puts a hidden record after each of
 * these.
 */
const seed = {
  users: [{ name: 'ann', password: 'pass' }],
  resources: {
    accounts: {
      key: 'PartyId',
      records: Array.from({ length: 60 }, (_, index) => ({ PartyId: index + 1, ConflictId: `c${index + 1}` })),
    },
  },
};

const start = (dialects: Dialects) => startForTest(onTestFinished, { seed, dialects });

test('short pages skip no records if the client continues where the server tells it to', async () => {
  const { call } = await start(['short-pages', 'hidden-records']);
  const keys: number[] = [];
  const sizes: number[] = [];
  // The next offset must come from the answer's `offset` and `limit`, not from the number of
  // items. The requested 50 is cut to 25, so the pages start at 0, 25 and 50. Adding the count
  // instead would continue at 23, and return the accounts 22 and 23 twice.
  for (let offset = 0, hasMore = true; hasMore; ) {
    const { body } = await call('GET', `${accounts}?limit=50&offset=${offset}`);
    keys.push(...body.items.map((item: { PartyId: number }) => item.PartyId));
    sizes.push(body.count);
    hasMore = body.hasMore;
    offset = body.offset + body.limit;
  }
  // There are 66 places with the hidden ones. The last page starts at place 50 and has 16 left,
  // two of them hidden, which gives 14.
  expect(keys).toEqual(seed.resources.accounts.records.map(({ PartyId }) => PartyId));
  // The server counts 25 records for each page, but two of them are hidden.
  expect(sizes).toEqual([23, 23, 14]);
});

test.each<[Dialect, number, unknown]>([
  ['changes-only', 200, { City: 'Cork' }],
  ['links-only', 200, { links: [expect.objectContaining({ rel: 'self' })] }],
  ['empty-object', 200, {}],
  ['empty-body', 200, ''],
  ['created-empty', 201, ''],
  ['accepted', 202, {}],
  ['no-content', 204, ''],
])('writes are executed, and answered in the dialect "%s"', async (dialect, status, body) => {
  const { call } = await start([dialect]);
  expect(await call('PATCH', `${accounts}/1`, { City: 'Cork' })).toMatchObject({ status, body });
  expect((await call('POST', accounts, { City: 'Cork' })).status).toBe(status);
  // Since the answers may say nothing about the record, a search proves that both writes were
  // stored: the changed account 1 and the new one.
  expect((await call('GET', `${accounts}?q=City='Cork'`)).body.count).toBe(2);
});

// The filter would match just account 7. If it's ignored, the answer is an ordinary first page
// with 25 of the 60 accounts, so a client can't take the first item for the record it wrote. A
// refusal has no count.
test.each<[Dialect, number, number | undefined]>([
  ['ignored-filter', 200, 25],
  ['refused-filter', 400, undefined],
])('a write cannot be found by its ConflictId in the dialect "%s"', async (dialect, status, count) => {
  const { call } = await start([dialect]);
  const answer = await call('GET', `${accounts}?q=ConflictId='c7'`);
  expect([answer.status, answer.body.count]).toEqual([status, count]);
});

test.each<[Dialect, string]>([
  ['long-keys', '987300100000000001'],
  ['text-keys', '"No #7/8? 300100000000001"'],
  ['full-links', '300100000000001'],
])('records can be found by their keys and links in the dialect "%s"', async (dialect, key) => {
  const [user] = seed.users;
  const record = { PartyId: 300100000000001, City: 'Cork' };
  const { server, call } = await startForTest(onTestFinished, {
    seed: { users: seed.users, resources: { accounts: { key: 'PartyId', records: [record] } } },
    dialects: [dialect],
  });
  const headers = { authorization: basic(user?.name ?? '', user?.password ?? '') };
  // Read as text, because `JSON.parse` would round 987300100000000001, which is beyond the
  // integers that a JavaScript number holds exactly (about 9 × 10^15).
  const text = await (await fetch(server.url + accounts, { headers })).text();
  expect(text).toContain(`"PartyId":${key},`);
  // Parsing is harmless here, since the link is a string and keeps all digits of the key.
  const { href } = JSON.parse(text).items[0].links[0];
  expect((await call('GET', href.slice(server.url.length))).body.City).toBe('Cork');
  // Text keys need single quotes in a condition. Encoding keeps characters such as "#" and "&"
  // from ending the query or the parameter.
  const condition = encodeURIComponent(`PartyId=${key.replaceAll('"', "'")}`);
  expect((await call('GET', `${accounts}?q=${condition}`)).body.count).toBe(1);
});

test('numbers that are sent as texts can be rejected', async () => {
  const { call } = await start(['exact-numbers']);
  // The existing accounts have numeric keys, so the text "7" is refused as a `PartyId`. No account
  // has a number as its `City`, so the same text is accepted there.
  expect((await call('POST', accounts, { PartyId: '7' })).status).toBe(400);
  expect((await call('POST', accounts, { PartyId: 7, City: '7' })).status).toBe(201);
});

test('clients can be allowed to cache responses', async () => {
  const headersOf = async (dialect: Dialect) => (await (await start([dialect])).call('GET', accounts)).headers;
  expect((await headersOf('cacheable')).get('cache-control')).toBe('private, max-age=600');
  const dated = await headersOf('dated');
  // Without `cache-control`, a browser may derive a lifetime from `last-modified`, so this dialect
  // must send the one and omit the other.
  expect([dated.has('cache-control'), dated.has('last-modified')]).toEqual([false, true]);
});

test.each<[Dialect, unknown]>([
  ['header-etags', { links: [expect.not.objectContaining({ properties: expect.anything() })] }],
  ['context-etags', { '@context': { headers: { ETag: expect.stringMatching(/^"\w+"$/) }, links: [{}] } }],
])(
  'the dialect "%s" sends the ETag of a record in another place, and accepts it in writes',
  async (dialect, record) => {
    const { call } = await start([dialect]);
    const answer = await call('GET', `${accounts}/1`);
    expect(answer.body).toMatchObject(Object(record));
    const patch = (etag: string) => call('PATCH', `${accounts}/1`, { City: 'Cork' }, { 'if-match': etag });
    // The wrong ETag comes first: its refusal shows that the condition is checked, and leaves the
    // record unchanged, so the ETag read above still fits the second write.
    expect((await patch('""')).status).toBe(412);
    expect((await patch(answer.headers.get('etag') ?? '')).status).toBe(200);
  },
);

test('the search service can have its own name for a field', async () => {
  const { call } = await startForTest(onTestFinished, { seed: sampleSeed, dialects: ['search-names'] });
  const search = async (attribute: string) => {
    const q = { op: '$eq', attribute, value: 'TASK' };
    return (await call('POST', '/searchApi/search', { entity: 'Activity', fields: [attribute], limit: 1, q })).body;
  };
  expect((await search('ActivityKind')).items).toEqual([expect.objectContaining({ ActivityKind: 'TASK' })]);
  // The record attribute's own name finds nothing in this dialect, but isn't an error. A client
  // that keeps using it sees an empty list.
  expect((await search('ActivityFunctionCode')).items).toEqual([]);
  // The field list links both names, so a client can look up the search name of a record
  // attribute.
  const { items } = (await call('GET', '/searchApi/entities/Activity/fields?limit=-1')).body;
  expect(items).toContainEqual(
    expect.objectContaining({ field: 'ActivityKind', pqeRestAttributeName: 'ActivityFunctionCode' }),
  );
});

test('dialects omit default values and queries from the definition, and lock the revenue of closed deals', async () => {
  const { call } = await startForTest(onTestFinished, {
    seed: sampleSeed,
    dialects: ['criteria-only', 'no-parent-queries', 'locked-revenue'],
  });
  const { body } = await call('GET', `/mobileRestApi/definitions/${sampleSeed.app?.definition?.applicationId}`);
  const tasks = body.typeLib.types.find(({ type }: { type: { id: string } }) => type.id === 'Task').type;
  // Compares the whole list, so a further default value would fail the test, too.
  expect(tasks.attributeOverrides.attributes).toEqual([{ name: 'ActivityTypeCode', defaultValue: 'FOLLOW_UP' }]);
  // Collects the query names of all shapes of the task type. The check for "open" ensures that the
  // dialect removes the query by account without emptying the list.
  const names = tasks.shapes.flatMap(({ queries }: { queries: { id: string }[] }) => queries.map(({ id }) => id));
  expect(names).toContain('open');
  expect(names).not.toContain('accounts');
  const { attributes } = body.typeLib.resources.opportunities;
  expect(attributes).toContainEqual(
    expect.objectContaining({ name: 'Revenue', updatableExpression: "@StatusCode == 'OPEN'" }),
  );
});
