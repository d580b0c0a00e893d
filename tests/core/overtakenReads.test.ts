import { createSeed } from 'crm-server';
import { describe, expect, test } from 'vitest';
import { actions, model, services, state, util } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const { store } = state;
const PartyId = 300100000000001;
const name = 'OrganizationName';
const seed = createSeed({ accounts: 10 });

const manager = () => new services.DataManager();
const sendPending = () => store.dispatch(actions.processPendingTransactionQ());

async function start(enableGQL = false) {
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, primingEnabled: false } };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } });
  await signIn({ enableGQL, graphQLApiKey: 'key of the test' });
  await services.ElasticEntityHandler.getInstance().createEntitiesMap();
  return signedIn;
}

async function open(key = PartyId): Promise<model.Row> {
  const page = await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], { PartyId: key }, '', 0, 1, remote);
  const [row] = page.getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

function rename(row: model.Row): Promise<model.Row> {
  row.put(name, 'Renamed');
  return manager().commitRow(row);
}

type Wanted = Partial<services.DataBrokerRequest>;

const toRequest = <More extends Wanted>(wanted: More) =>
  Object.assign(
    new services.DataBrokerRequest(),
    { resourceName: 'accounts', queryNames: ['default'], useElastic: false },
    wanted,
  );

const fetch = (wanted: Wanted) => services.DataBroker.getInstance().fetchObjects(toRequest(wanted));
const nameIn = (page: model.CollectionOfRows) =>
  page.rows.find((row) => Number(row.getPrimaryKeyValue()) === PartyId)?.get(name);

const detail = { viewType: DETAIL_VIEW, queryValues: { PartyId } };
const keptName = async () => nameIn(await fetch({ ...detail, isLocalRequest: true }));
const searchAll = (row: model.Row) => {
  const searchDefinition = { searchText: String(row.get('City')), resourceNames: ['accounts', 'leads'] };
  return services.DataBroker.getInstance().searchObjects(toRequest({ searchDefinition }));
};

const endpoints = {
  REST: ['GET', '/accounts?'],
  'the search service': ['POST', '/searchApi/search'],
  GraphQL: ['POST', '/graphqlApi'],
} as const;

describe.for<[string, keyof typeof endpoints, (row: model.Row) => Promise<model.CollectionOfRows>]>([
  ['a record', 'REST', () => fetch(detail)],
  ['a list', 'REST', () => fetch({})],
  ['a list', 'the search service', () => fetch({ useElastic: true })],
  ['a saved search', 'the search service', () => fetch({ savedSearchQueryId: 'my-accounts' })],
  ['a record', 'GraphQL', () => fetch(detail)],
  ['a list', 'GraphQL', () => fetch({})],
  ['a saved search', 'GraphQL', () => fetch({ savedSearchQueryId: 'my-accounts' })],
  ['a search', 'GraphQL', searchAll],
])("a late answer with %s from %s doesn't undo", ([, road, read]) => {
  test.for(['a save', 'a deletion', 'a replay'])('%s that overtook it', async (write) => {
    const { runtime, phone } = await start(road === 'GraphQL');
    const row = await open();
    expect(nameIn(await read(row))).toBe(row.get(name));
    if (write === 'a replay') {
      phone.network.goOffline();
      await rename(row);
      phone.network.goOnline();
    }
    const [method, address] = endpoints[road];
    const old = holdAnswer(runtime, method, address);
    const reading = read(row);
    await old.isHeld;
    if (write === 'a replay') await sendPending();
    else await (write === 'a save' ? rename(row) : manager().deleteRow(row));
    old.release();
    const wanted = write === 'a deletion' ? undefined : 'Renamed';
    expect([nameIn(await reading), await keptName()]).toEqual([wanted, wanted]);
  });
});

test("an overtaken answer isn't stored, even if the connection drops afterwards", async () => {
  const { runtime, server } = await start();
  const row = await open();
  const old = holdAnswer(runtime, 'GET', '/accounts?');
  const reading = Promise.allSettled([open()]);
  await old.isHeld;
  await rename(row);
  server.fail({ on: 'GET /crmRestApi/*', drop: 'before the work', times: Number.POSITIVE_INFINITY });
  old.release();
  await reading;
  expect(await keptName()).toBe('Renamed');
});

test("a late page of children doesn't bring back an item that was removed in the meantime", async () => {
  const { runtime } = await start();
  const edited = await open();
  const notes = edited.getChildRowCount('Note');
  const shown = new model.Row(edited.getDefinition(), {
    ...edited.getCurrentValues(),
    Note: { items: [], hasMore: true },
  });
  const old = holdAnswer(runtime, 'GET', '/child/Note');
  const reading = manager().fetchSortedChildObects('Note', shown, undefined, remote, 0, 50);
  await old.isHeld;
  edited.removeChildRow('Note', 0);
  await manager().commitRow(edited);
  old.release();
  await reading;
  expect(shown.getChildRowCount('Note')).toBe(notes - 1);
});

test("refreshing a record in the background doesn't undo a save", async () => {
  const { runtime } = await start();
  const row = await open();
  const old = holdAnswer(runtime, 'GET', `/accounts/${PartyId}`);
  await manager().backgroundRefreshRow(row);
  await old.isHeld;
  await rename(row);
  old.release();
  await expect.poll(() => JSON.stringify(store.getState().ptq.processed ?? {})).toContain('Renamed');
  expect(await keptName()).toBe('Renamed');
});

test("a read doesn't wait for the end of a long replay", async () => {
  const { runtime, phone } = await start();
  const rows = await Promise.all([0, 1, 2, 3, 4, 5].map((place) => open(PartyId + place)));
  phone.network.goOffline();
  for (const row of rows) await rename(row);
  phone.network.goOnline();
  const old = holdAnswer(runtime, 'GET', '/accounts?');
  const reading = fetch({});
  await old.isHeld;
  const second = holdAnswer(runtime, 'PATCH', `/accounts/${PartyId + 1}`);
  const replay = sendPending();
  await second.isHeld;
  const again = holdAnswer(runtime, 'GET', '/accounts?');
  old.release();
  await Promise.race([again.isHeld, reading]);
  // This write also overtakes the second answer. The queue then pauses until the read has its third one.
  second.release();
  await expect
    .poll(async () => (await services.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows()).length)
    .toBe(4);
  again.release();
  expect((await reading).rows.filter((row) => row.get(name) === 'Renamed')).toHaveLength(6);
  await replay;
  expect(await manager().usePTQForCommit()).toBe(false);
});
