/*
 * Checks that lists from a search index that lags behind don't overwrite newer data on the phone.
 * The tests read a list, freeze the index's answer, change or delete one account, and read the
 * list again. The account's phone number, etag and presence then show whether the old answer won.
 * Both tests run for lists and saved searches, through the search service and through GraphQL.
 * Freezing repeats the latest search request, so a list has to be read before it.
 */
import { type CrmServer, createSeed } from 'crm-server';
import { expect, test, vi } from 'vitest';
import { type model, offline, services, settlingTime, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const PartyId = 300100000000001;
const accountPath = `/crmRestApi/resources/latest/accounts/${PartyId}`;
const jsonHeaders = { ...signInHeaders, 'content-type': 'application/json' };

const endpoints = { 'the search service': 'POST /searchApi/search', GraphQL: 'POST /graphqlApi' } as const;
type Endpoint = keyof typeof endpoints;

/**
 * The endpoint is chosen at sign-in, by enableGQL. The entities map is created after that, because
 * it needs a signed-in session, and before the first list is read.
 */
async function start(endpoint: Endpoint): Promise<SignedInPhone> {
  // Few enough for a single request to read the whole list.
  const seed = createSeed({ accounts: 9 });
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, primingEnabled: false } };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } });
  signedIn.runtime.provide(settlingTime, 0);
  await signIn({ enableGQL: endpoint === 'GraphQL', graphQLApiKey: 'key of the test' });
  await services.ElasticEntityHandler.getInstance().createEntitiesMap();
  return signedIn;
}

/**
 * Keys are compared as numbers because a row may hold its key as text. A missing account throws,
 * so a test can't go on with an undefined row.
 */
function accountIn({ rows }: model.CollectionOfRows): model.Row {
  const row = rows.find((each) => Number(each.getPrimaryKeyValue()) === PartyId);
  if (!row) throw new Error('The account is missing');
  return row;
}

async function open(source: typeof local | typeof remote): Promise<model.Row> {
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId }, '', 0, 1, source] as const;
  return accountIn(await new services.DataManager().fetchObjects(...request));
}

async function save(PhoneNumber: string): Promise<void> {
  const row = await open(remote);
  row.put('PhoneNumber', PhoneNumber);
  await new services.DataManager().commitRow(row);
}

/**
 * Sends the change with a plain fetch instead of the data manager, so the phone doesn't learn of
 * it until it reads the account or a list again.
 */
async function changeAsColleague({ url }: CrmServer, PhoneNumber: string): Promise<void> {
  await fetch(url + accountPath, { method: 'PATCH', headers: jsonHeaders, body: JSON.stringify({ PhoneNumber }) });
}

/** Makes the service repeat its current answer to the last search, until the returned function is called. */
async function freezeIndex(server: CrmServer, endpoint: Endpoint): Promise<() => void> {
  const search = endpoints[endpoint];
  // The last search that the server received is sent once more, and its answer is kept. It
  // therefore holds the account as it was before the change under test.
  const { path = '', body } = server.requests.to(search).at(-1) ?? {};
  const answer = await fetch(server.url + path, { method: 'POST', headers: jsonHeaders, body: JSON.stringify(body) });
  return server.fail({ on: search, status: 200, body: await answer.json(), times: Number.POSITIVE_INFINITY });
}

const lists: readonly (readonly [name: string, endpoint: Endpoint, options: Partial<services.DataBrokerRequest>])[] = [
  ['a list', 'the search service', { useElastic: true }],
  ['a saved search', 'the search service', { savedSearchQueryId: 'my-accounts' }],
  ['a list', 'GraphQL', {}],
  ['a saved search', 'GraphQL', { savedSearchQueryId: 'my-accounts' }],
];

/**
 * Each change ends with '+353 1' both on the server and in the phone's own copy, while the frozen
 * index still has the earlier number.
 */
const changes: Readonly<Record<string, (phone: SignedInPhone) => Promise<void>>> = {
  'a save': () => save('+353 1'),
  'a save from a list': async () => {
    const request = ['accounts', LIST_VIEW, ['default'], {}, 'default', 0, 50, remote] as const;
    const row = accountIn(await new services.DataManager().fetchObjects(...request));
    row.put('PhoneNumber', '+353 1');
    await new services.DataManager().commitRow(row);
  },
  'a save that was pending': async ({ phone }) => {
    // Reading online first puts the account on the phone. Without this, the local read after going
    // offline would have nothing to return.
    await open(remote);
    phone.network.goOffline();
    const row = await open(local);
    row.put('PhoneNumber', '+353 1');
    await new services.DataManager().commitRow(row);
    phone.network.goOnline();
    await offline.PendingTransactionProcessor.getInstance().process();
  },
  "values from a record's page": async ({ server }) => {
    await changeAsColleague(server, '+353 1');
    await open(remote);
  },
};

// Four lists and four changes make 16 cases. The first, second and third %s take the list, the
// endpoint and the change's name, so these have to stay the leading strings of the tuple.
test.for(
  lists.flatMap(([list, endpoint, options]) =>
    Object.entries(changes).map(([name, change]) => [list, endpoint, name, options, change] as const),
  ),
)("%s from %s with an outdated index doesn't undo %s", async ([, endpoint, , options, change]) => {
  const signedIn = await start(endpoint);
  const { server } = signedIn;
  const request = { resourceName: 'accounts', queryNames: ['default'], useElastic: false, ...options };
  const readList = async () =>
    accountIn(
      await services.DataBroker.getInstance().fetchObjects(Object.assign(new services.DataBrokerRequest(), request)),
    );
  await readList();
  const unfreezeIndex = await freezeIndex(server, endpoint);
  await change(signedIn);
  // Taken before the outdated list is read, so that the etag can be compared afterwards. An equal
  // etag shows that the list left the stored record alone, not just its phone number.
  const savedRecord = await open(local);
  expect((await readList()).get('PhoneNumber')).toBe('+353 1');
  const storedRecord = await open(local);
  expect([storedRecord.get('PhoneNumber'), storedRecord.getEtag()]).toEqual(['+353 1', savedRecord.getEtag()]);

  // The protection must not last forever. Once the index answers with current data again, a
  // colleague's later value, '+353 2', has to replace the saved '+353 1'.
  await changeAsColleague(server, '+353 2');
  unfreezeIndex();
  await readList();
  // The stored copy may be updated after the list has been returned, so this waits for it.
  await vi.waitFor(async () => expect((await open(local)).get('PhoneNumber')).toBe('+353 2'));
  expect((await readList()).get('PhoneNumber')).toBe('+353 2');
});

test.for(
  lists.flatMap(([list, endpoint, options]) =>
    ['online', 'offline'].map((state) => [list, endpoint, state, options] as const),
  ),
)(
  "%s from %s with an outdated index doesn't bring back a record that was deleted %s",
  async ([, endpoint, network, options]) => {
    const { phone, server } = await start(endpoint);
    // The limit of 8 is below the 9 seeded accounts, so there is more to load. Leaving out the
    // deleted account shortens the page, but hasMore must still be true.
    const requestOptions = {
      resourceName: 'accounts',
      queryNames: ['default'],
      useElastic: false,
      fetchLimit: 8,
      ...options,
    };
    const read = async (isLocalRequest = false) => {
      const brokerRequest = Object.assign(new services.DataBrokerRequest(), requestOptions, { isLocalRequest });
      const page = await services.DataBroker.getInstance().fetchObjects(brokerRequest);
      return { keys: page.rows.map((row) => Number(row.getPrimaryKeyValue())), hasMore: page.getHasMore() };
    };
    const { keys } = await read();
    expect(keys).toContain(PartyId);
    await freezeIndex(server, endpoint);
    const row = await open(remote);
    if (network === 'offline') phone.network.goOffline();
    await new services.DataManager().deleteRow(row);
    // For the online case this changes nothing. For the offline case, the pending deletion is sent
    // by the processing that follows.
    phone.network.goOnline();
    await offline.PendingTransactionProcessor.getInstance().process();
    const remaining = { keys: keys.filter((key) => key !== PartyId), hasMore: true };
    // The second read is a local request. It shows that the outdated answer didn't put the record
    // back into the phone's storage either.
    expect([await read(), await read(true)]).toEqual([remaining, remaining]);
  },
);
