/*
 * Checks how the app loads records in advance for offline use. Most tests seed a company whose
 * definition names a few entities, sign in, run the traversal and then look at the stored records,
 * the progress in the store or the requests that the server got. Many then go offline and open
 * lists and records the way screens do. Others disturb a run, with failing or late answers, a lost
 * connection, a sign-out or the user's own writes. They expect it to end cleanly, keep what the
 * user did, and leave hasTraversed unset after an incomplete run.
 */
import { createSeed, type Dialects, type Seed, sampleSeed } from 'crm-server';
import { applicationDefinition } from 'definition';
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, log, type model, offline, passTime, services, startCore, state, util, webstore } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { holdAnswer } from './holdAnswer.ts';
import { connect, signIn } from './support.ts';

const { store } = state;
const { DETAIL_VIEW, DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;
const restEndpoint = 'GET /crmRestApi/resources/latest';
const slowTest = { timeout: 60_000 };
/**
 * Ten minutes, longer than the longest timeout in these tests. A test with an answer that is this
 * late passes only if nothing waits for it.
 */
const longDelay = 10 * 60_000;

type Entities = NonNullable<NonNullable<services.ApplicationDefinition['settings']>['traversal']>['entities'];

/**
 * The JSON round trip yields plain data that shares no objects with the application's definition,
 * and drops undefined values.
 */
const definitionWith = (entities: Entities, applicationVersion = '2027.1') => {
  const { settings, ...rest } = applicationDefinition();
  return JSON.parse(
    JSON.stringify({ ...rest, applicationVersion, settings: { ...settings, traversal: { entities } } }),
  );
};

/**
 * A company whose phones load these entities for offline use ("priming"). By default, priming doesn't start by itself.
 */
function seedWith(entities: Entities, primingEnabled = false): Seed {
  const seed = primingEnabled ? createSeed({ primingEnabled }) : sampleSeed;
  return { ...seed, app: { ...seed.app, definition: definitionWith(entities) } };
}

/**
 * Pauses that go through passTime end at once here, so a run isn't slowed down by them. A test
 * that needs real pauses has to provide its own function afterwards.
 */
async function begin(seed?: Seed, properties?: model.VKCoreProperties, dialects?: Dialects) {
  const signedIn = await connect(seed, dialects);
  signedIn.runtime.provide(passTime, async () => {});
  await signIn(properties);
  return { ...signedIn, priming: services.TraversalDataProvider.getInstance() };
}

const session = () => webstore.WebStoreFactory.getSessionStore();
const progress = () => store.getState().traversal;
const valuesOf = (rows: readonly model.Row[], name: string) => rows.map((row) => row.get(name));

/**
 * Loads a list through the store, as a screen does. The query id is left out if there is none. A
 * list without data gives an empty array rather than an error, so callers that need records have
 * to check for them.
 */
async function openList(objectName: string, queryId?: string): Promise<readonly model.Row[]> {
  await store.dispatch(
    actions.fetchObjects('shown', { objectName, useElastic: true, elastic: { ...(queryId && { queryId }) } }),
  );
  await expect.poll(() => store.getState().list.shown?.isLoading).toBe(false);
  return store.getState().list.shown?.data?.getRows() ?? [];
}

async function openDetail(objectName: string, params: Record<string, unknown>): Promise<model.Row | undefined> {
  await store.dispatch(actions.fetchDetail('shown', { objectName, query: { params } }));
  return store.getState().detail.shown?.data?.getRows()[0];
}

/**
 * Reads the stored records of a type directly, without a query or the pending writes of a screen's
 * list, so a test sees what is really on the device.
 */
const readStored = async (objectType: string) =>
  (await offline.PersistenceManager.getInstance()).getObjectsWithQuery({ objectType }, new Map());

test.for([false, true])(
  'lists, details, related records and lists of values are available offline without being opened (GraphQL: %s)',
  slowTest,
  async (enableGQL) => {
    const { priming, phone, server } = await begin(undefined, { enableGQL });
    // Leaves a record that was created offline, so that priming also has to cope with a local
    // entry.
    await createOffline('accounts', { OrganizationName: 'From the road' });
    await priming.traverse();
    // A failed entity counts as 0. The sum thus reaches 1 only if the entities that succeeded make
    // up the whole.
    const shares = Object.values(progress()).map((entry) => (entry?.success ? (entry.percentage ?? 0) : 0));
    expect(shares.reduce((sum, share) => sum + share)).toBeCloseTo(1);
    expect(session().get('hasTraversed')).toBe('true');
    // A 404 is tolerated, but no other error. Requests without a status count as 0 and pass.
    expect(server.requests.all.filter(({ status = 0 }) => status >= 400 && status !== 404)).toEqual([]);
    expect(server.requests.to('POST /graphqlApi').length > 0).toBe(enableGQL);
    expect((await util.Utility.getDetailShapeDef('accounts'))?.queries.has('default')).toBe(true);

    phone.network.goOffline();
    const [, account] = await openList('accounts', 'my-accounts');
    const PartyId = account?.get('PartyId');
    expect(PartyId).toEqual(expect.any(Number));
    const detail = await openDetail('accounts', { PartyId });
    expect([detail?.get('EmployeesTotal'), detail?.getChildRowCount('Address')]).toEqual([expect.any(Number), 1]);
    // The same arguments serve the offline read here and the online one at the end, so the two
    // lists differ only in their source.
    const related = ['contacts', 'list', ['accounts'], { AccountPartyId: PartyId }, 'default', 0, 50] as const;
    const contacts = await new services.DataManager().fetchObjects(...related, local);
    expect(await openList('leads', 'open-leads')).not.toEqual([]);
    expect(await openList('products')).not.toEqual([]);
    const industries = await services.LOVDataProvider.getInstance().getLov('accounts', 'IndustryCode');
    expect(industries?.getData()).toContainEqual(expect.objectContaining({ LookupCode: detail?.get('IndustryCode') }));
    const deal = await new services.DataManager().createRow('opportunities', DETAIL_VIEW);
    // The reasons depend on the status. The list for 'LOST' is kept under a key of its own, the
    // field name joined with the status, and it too must have been loaded in advance.
    deal.put('StatusCode', 'LOST');
    await store.dispatch(actions.refreshParentLov({ objectName: 'opportunities', row: deal }, 'StatusCode'));
    const reasons = () => store.getState().lov.opportunities?.ReasonWonLostCode_LOST?.data ?? [];
    await expect.poll(reasons).toContainEqual(expect.objectContaining({ LookupCode: 'PRICE_LOST' }));

    phone.network.goOnline();
    const onServer = await new services.DataManager().fetchObjects(...related, remote);
    expect(valuesOf(contacts.rows, 'ContactName')).toEqual(valuesOf(onServer.rows, 'ContactName'));
    // Two empty lists would also be equal, so the comparison above proves something only with this
    // check.
    expect(contacts.getRowCount()).toBeGreaterThan(0);
  },
);

test.for<[string, Dialects]>([
  ['everything that is requested', []],
  ['short pages with gaps', 'strict'],
])('all related records are stored if the server returns %s', slowTest, async ([, dialects]) => {
  const relatedEntities = [{ name: 'contacts', parentId: 'PartyId', query: 'accounts' }];
  const seed = seedWith([{ name: 'accounts', relatedEntities }]);
  const [account] = seed.resources?.accounts?.records ?? [];
  const contacts = seed.resources?.contacts;
  if (!account || !contacts) throw new Error('The sample has no accounts or contacts');
  // Gives a single account 45 contacts with the distinct keys 1 to 45. A page that is skipped or
  // stored under the wrong key would lower the count.
  const records = Array.from({ length: 45 }, (_, index) => {
    return { ...contacts.records[0], PartyId: index + 1, AccountPartyId: account.PartyId ?? null };
  });
  const resources = { ...seed.resources, contacts: { ...contacts, records } };
  const { priming } = await begin({ ...seed, resources }, undefined, dialects);
  await priming.traverse();
  expect([(await readStored('contacts')).length, (await readStored('accounts')).length]).toEqual([45, 50]);
});

test(
  'priming includes the accounts and contacts of upcoming appointments, however many accounts the user has',
  slowTest,
  async () => {
    // With only appointments in the definition, accounts and contacts can't come from lists of
    // their own. They have to be loaded because an appointment refers to them.
    const entities = applicationDefinition().settings.traversal.entities.filter(({ name }) => name === 'appointments');
    const { priming, phone } = await begin(seedWith(entities));
    await priming.traverse();
    phone.network.goOffline();
    const visits = (await openList('appointments')).filter((visit) => visit.get('AccountId'));
    expect(visits.length).toBeGreaterThan(3);
    for (const visit of visits) {
      const [account, contact] = [visit.get('AccountId'), visit.get('PrimaryContactId')];
      expect((await openDetail('accounts', { PartyId: account }))?.getChildRowCount('Address')).toBe(1);
      if (contact) expect(await openDetail('contacts', { PartyId: contact })).toBeDefined();
      const deals = ['opportunities', 'list', ['accounts'], { TargetPartyId: account }, 'default', 0, 50] as const;
      // An account may have no deals. This only requires that the list can be opened offline, not
      // that it has rows.
      await expect(new services.DataManager().fetchObjects(...deals, local)).resolves.toBeDefined();
    }
  },
);

test('calls to log are available offline before the user has opened their list', slowTest, async () => {
  const entities = applicationDefinition().settings.traversal.entities.filter(({ name }) => name === 'callsToLog');
  const { priming, phone } = await begin(seedWith(entities));
  await priming.traverse();
  phone.network.goOffline();
  const calls = await openList('callsToLog', '42d890ae-60d9-4a39-8f60-2afe5039a1c1');
  expect(valuesOf(calls, 'Subject')).toContain('Team call');
});

test('all products can be picked from their tree offline', slowTest, async () => {
  // The tree consists of several entities, which share this prefix.
  const isInTree = ({ name }: { readonly name: string }) => name.startsWith('catalogProduct');
  const { priming, phone } = await begin(
    seedWith(applicationDefinition().settings.traversal.entities.filter(isInTree)),
  );
  await priming.traverse();
  phone.network.goOffline();
  const read = async (type: string, query: string, params: Record<string, unknown>) =>
    (await new services.DataManager().fetchObjects(type, 'list', [query], params, 'default', 0, 500, local)).rows;
  // Walks the tree as a user would: it reads the groups of one level, then the products in each,
  // and then calls itself for the groups below. Without a parent it starts at the root. A group
  // without children gives an empty list, which ends the recursion.
  const readGroup = async (query: string, ParentProdGroupId?: unknown): Promise<readonly unknown[]> => {
    const groups = await read('catalogProductGroups', query, { ParentProdGroupId, FilterByTM: 'N' });
    const keys = valuesOf(groups, 'ProdGroupId');
    const products = await Promise.all(
      keys.map((ProdGroupId) => read('catalogProductItems', 'inGroup', { ProdGroupId, FilterByTM: 'N' })),
    );
    const below = await Promise.all(keys.map((key) => readGroup('inGroup', key)));
    return [...products.flatMap((rows) => valuesOf(rows, 'InventoryItemId')), ...below.flat()];
  };
  const found = await readGroup('rootGroups');
  // A product may be reached through more than one group, so distinct ids are compared with the
  // number of products in the sample.
  expect(new Set(found).size).toBe(sampleSeed.resources?.catalogProductItems?.records.length);
});

test('priming starts as soon as there is a network, and an offline start shows what was read', slowTest, async () => {
  // The second entity has no resource behind it. It must neither appear in the progress nor take a
  // share, which is why leads alone reach a percentage of 1.
  const { phone } = await begin(seedWith([{ name: 'leads' }, { name: 'unknown' }], true));
  phone.network.goOffline();
  // Without a network, the run has to end without marking anything as started or done.
  await services.TraversalDataProvider.getInstance().traverse();
  expect([progress(), session().get('hasTraversed')]).toEqual([{}, '']);
  phone.network.goOnline();
  // Nothing calls the traversal here; the return of the network alone has to start it.
  await expect.poll(() => session().get('hasTraversed'), slowTest).toBe('true');
  const done = { leads: { isLoading: false, success: true, percentage: 1 } };
  expect(progress()).toEqual(done);

  phone.network.goOffline();
  // Clears the progress in the store. After the offline sign-in it can come back only from what
  // was kept on the device.
  store.dispatch(actions.resetObjectState());
  await signIn();
  await expect.poll(progress, slowTest).toEqual(done);

  // Simulates a user who isn't allowed to read records offline.
  session().set('offline_readEnabled', false);
  store.dispatch(actions.resetObjectState());
  await services.TraversalDataProvider.getInstance().start();
  expect(progress()).toEqual({});
});

test('priming again reads only opened searches and records, and types that have changed', async () => {
  const { priming, server } = await begin(seedWith([{ name: 'leads' }, { name: 'tasks' }]));
  const searches = () => server.requests.to('POST /searchApi/*');
  await priming.traverse();
  const [lead] = await readStored('leads');
  await openList('leads', 'hot-leads');
  // Waits for the remote part of the list too. Its request could otherwise arrive after the log is
  // cleared and be taken for one from priming.
  await expect.poll(() => store.getState().list.shown?.isRemoteLoading).toBe(false);
  // The access date lies ten minutes ahead, so the lead counts as opened after the first run, even
  // if both fall in the same moment.
  await (await offline.PersistenceManager.getInstance()).updateAccessDatesForRecentItems([
    { EntityName: 'leads', ObjectId: lead?.primaryKey ?? '', AccessDate: Date.now() + longDelay },
  ]);

  server.requests.clear();
  await priming.traverse();
  // Just the opened search is repeated, not the lists of leads or tasks. The opened lead is then
  // read by its key.
  expect(searches().map(({ body }) => JSON.stringify(body))).toEqual([expect.stringContaining('HOT')]);
  expect(server.requests.to(`${restEndpoint}/leads`).map(({ query }) => query.q)).toEqual([
    `LeadId IN (${lead?.primaryKey})`,
  ]);

  // Nothing has been opened since the last run, so this one has nothing to search for. Naming a
  // type, as below, makes priming read its list regardless.
  server.requests.clear();
  await priming.traverse();
  expect(searches()).toEqual([]);
  await priming.traverseResources(['tasks']);
  expect(searches()).toHaveLength(1);
});

test('the lists of values for cards and forms are read before any records', async () => {
  const { priming, server } = await begin(seedWith([{ name: 'accounts' }, { name: 'leads' }]));
  server.requests.clear();
  await priming.traverse();
  // Joins each path with its query values, so that a single pattern can find a list of values by
  // its type and a record request by its path.
  const addresses = server.requests.all.map(({ path, query }) => `${path} ${Object.values(query).join()}`);
  const indexOf = (request: RegExp) => addresses.findIndex((address) => request.test(address));
  const order = [/LEAD_STATUS/, /ADDRESS_TYPE/, /search$|search |resources\/latest\/(accounts|leads)/].map(indexOf);
  // A request that was never made has the index -1, which would sort to the front and could pass
  // the check of the order. Indexes such as 3, 8, 20 pass; 8, 3, 20 don't.
  expect(order).not.toContain(-1);
  expect(order).toEqual(order.toSorted((one, other) => one - other));
});

test('the progress grows steadily, also while the records of each account are read', slowTest, async () => {
  const related = ['contacts', 'opportunities'].map((name) => ({ name, parentId: 'PartyId', query: 'accounts' }));
  const { priming } = await begin(seedWith([{ name: 'accounts', relatedEntities: related }, { name: 'leads' }]));
  // Collects the sum of the percentages after each change of the store, leaving out repeats. A
  // fall in the sum is recorded too and shows up as a negative step.
  const reported: number[] = [0];
  const unsubscribe = store.subscribe(() => {
    const totalProgress = Object.values(progress()).reduce((sum, entry) => sum + (entry?.percentage ?? 0), 0);
    if (totalProgress !== reported.at(-1)) reported.push(totalProgress);
  });
  await priming.traverse();
  unsubscribe();
  expect(reported.at(-1)).toBeCloseTo(1);
  // Because slice(1) shifts the array, reported[index] is the value before sum. For example, 0,
  // 0.05, 0.12 gives steps of 0.05 and 0.07.
  const steps = reported.slice(1).map((sum, index) => sum - (reported[index] ?? 0));
  expect(Math.min(...steps)).toBeGreaterThan(0);
  // With steps below 0.1, the way to 1 takes more than ten of them. One jump at the end of an
  // entity would fail.
  expect(Math.max(...steps)).toBeLessThan(0.1);
});

test('priming reads the default list if the search service is unavailable, and its saved search later', async () => {
  const { priming, phone, server } = await begin(seedWith([{ name: 'tasks' }, { name: 'leads' }]));
  const repair = server.fail({ on: '* /searchApi/*', status: 503, times: Number.POSITIVE_INFINITY });
  await priming.traverse();
  phone.network.goOffline();
  // The fallback must still filter by type. Other activities in the list would add further codes
  // to the set.
  expect([...new Set(valuesOf(await openList('tasks'), 'ActivityFunctionCode'))]).toEqual(['TASK']);

  repair();
  phone.network.goOnline();
  // As after the next start of the app.
  session().delete('elastic_unavailable');
  await priming.traverse();
  phone.network.goOffline();
  expect(await openList('leads', 'open-leads')).not.toEqual([]);
});

test('priming continues if one entity of a batch fails, and ignores details that fail', async () => {
  // A related entity without parentId can't be tied to its parent, so this one fails because of
  // the definition and not because of the server.
  const orphans = { name: 'assets', relatedEntities: [{ name: 'tasks' }] };
  const { priming, server } = await begin(seedWith([{ name: 'productGroups' }, orphans, { name: 'leads' }]));
  for (const name of ['productGroups', 'leads']) server.fail({ on: `${restEndpoint}/${name}`, status: 500 });
  // The run rejects only in the end: the last entity of the batch is still loaded. Its failed
  // details don't count as a failure of the entity.
  await expect(priming.traverse()).rejects.toThrow();
  expect(progress()).toEqual({
    productGroups: { isLoading: false, success: false, error: expect.any(String) },
    assets: { isLoading: false, success: false, error: 'parentId of ----tasks---- is null' },
    leads: { isLoading: false, success: true, percentage: expect.any(Number) },
  });
  // The run isn't marked as complete, but the time of the traversal is kept all the same.
  expect(session().get('hasTraversed')).toBe('');
  expect(webstore.WebStoreFactory.getLocalStore().get(util.Constants.TRAVERSAL_TIMES_KEY)).toHaveProperty('*');
});

test('priming stops as soon as the server refuses the credentials', async () => {
  const { priming, server } = await begin(
    seedWith(['leads', 'accounts', 'contacts', 'tasks'].map((name) => ({ name }))),
  );
  await priming.traverse();
  const on = 'POST /searchApi/search';
  // The successful first run has already sent searches, so only those after this count are
  // compared. Of four types, just the first one may meet the 401; the others aren't tried.
  const before = server.requests.to(on).length;
  server.fail({ on, status: 401, times: Number.POSITIVE_INFINITY });
  await priming.traverseResources(['leads', 'accounts', 'contacts', 'tasks']);
  expect(server.requests.to(on).length - before).toBe(1);
});

test('priming stops offline, and the next run reads what is missing', async () => {
  const related = [{ name: 'contacts', parentId: 'PartyId', query: 'accounts' }];
  const { priming, server, phone } = await begin(
    seedWith([{ name: 'leads' }, { name: 'accounts', relatedEntities: related }]),
  );
  // Cuts the connection as soon as the leads are done, with the accounts still to come. The
  // listener removes itself first, so that it acts only once even if going offline changes the
  // store again.
  const unsubscribe = store.subscribe(() => {
    if (!progress().leads?.success) return;
    unsubscribe();
    phone.network.goOffline();
  });
  await priming.traverse();
  expect([progress().accounts, session().get('hasTraversed')]).toMatchObject([
    { isLoading: false, success: false },
    '',
  ]);

  phone.network.goOnline();
  server.requests.clear();
  await priming.traverse();
  expect(progress().accounts?.success).toBe(true);
  // The leads were completed in the first run, so the second one must not request their details
  // again.
  expect(server.requests.to(`${restEndpoint}/leads`)).toEqual([]);
});

test('the lists of all types are available offline, even if priming ends early', slowTest, async () => {
  const { priming, phone } = await begin();
  const unsubscribe = store.subscribe(() => {
    if (!progress().tasks?.success) return;
    unsubscribe();
    phone.network.goOffline();
  });
  await priming.traverse();
  // Makes sure that the run really was cut short. The lists below are then available although the
  // accounts weren't finished.
  expect(progress().accounts?.success).toBe(false);
  for (const name of ['appointments', 'accounts', 'contacts', 'opportunities', 'leads', 'callReports', 'assets']) {
    // Picks each type's default saved search, as the app would show it first. The name is passed
    // as a message, so a failure tells which type lacks its list.
    await store.dispatch(actions.fetchSavedSearches(name, { objectName: name }));
    const defaultSearch = store.getState().savedSearch[name]?.data?.find((search) => search.default);
    expect(defaultSearch, name).toBeDefined();
    expect(await openList(name, defaultSearch?.id), name).not.toEqual([]);
  }
});

test('priming sends nothing while the user waits for the server', async () => {
  const { priming, server, handler, runtime } = await begin(seedWith([{ name: 'productGroups' }]));
  const { http } = runtime.platform;
  const send = http.request.bind(http);
  // The executor of a promise runs at once, so this placeholder is replaced before anybody can
  // call it.
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Holds back only requests for leads, which stand for the user's own. Requests from priming
  // would pass straight through, so their absence below means that priming itself waits.
  vi.spyOn(http, 'request').mockImplementation(async (request) => {
    if (request.url.includes('/leads')) await released;
    return send(request);
  });
  // Not awaited here, because it can't finish before the release below.
  const userRequest = handler.doFetch(
    `${handler.getCrmRestApiUrl()}/leads`,
    'GET',
    undefined,
    await handler.getRequestHeaders(),
  );
  const run = priming.traverse();
  // Priming has begun but must not have sent its request yet.
  await expect.poll(() => progress().productGroups?.isLoading).toBe(true);
  // Leaves enough time for priming to request its list, if it didn't wait.
  for (let trips = 0; trips < 10; trips++) await (await fetch(server.url)).arrayBuffer();
  expect(server.requests.to(`${restEndpoint}/productGroups`)).toEqual([]);
  release();
  await Promise.all([userRequest, run]);
  expect(progress().productGroups?.success).toBe(true);
});

test.for(['signs out', 'starts the core again', 'starts the app again'])(
  'when the user %s, priming ends without waiting for a pending answer or storing it',
  async (event) => {
    const { priming, server, phone } = await begin(seedWith([{ name: 'leads' }]));
    // Delays the details of the leads, not their list, so the run is stopped halfway with list
    // entries already stored.
    server.fail({ on: `${restEndpoint}/leads`, delay: longDelay });
    const run = priming.traverse();
    await expect.poll(() => server.requests.to(`${restEndpoint}/leads`), slowTest).toHaveLength(1);
    if (event === 'signs out') await util.Utility.syncAndFlushAll();
    // The new core takes over while the old one still waits for its answer. It is ended when the
    // test finishes, so that it can't affect the next one.
    if (event === 'starts the app again') {
      const next = startCore(await phone.start());
      onTestFinished(() => next.end());
    }
    if (event !== 'signs out') await signIn();
    await run;
    // No lead may be marked as complete, because the answer with the details never arrived. The
    // list entries survive a restart, while signing out empties the store.
    expect((await readStored('leads')).filter(({ hasCanonical }) => hasCanonical === 'y')).toEqual([]);
    expect((await readStored('leads')).length > 0).toBe(event !== 'signs out');
    expect(session().get('hasTraversed')).toBe('');
  },
);

/**
 * Accepts a missing row so that callers can pass on the result of a read directly, and throws
 * instead of saving nothing unnoticed.
 */
async function change(row: model.Row | undefined, values: object): Promise<void> {
  if (!row) throw new Error('The record is missing');
  Object.assign(row.getCurrentValues(), values);
  await new services.DataManager().commitRow(row);
}

async function readLead(LeadId: unknown, source: typeof local | typeof remote): Promise<model.Row | undefined> {
  const page = [DETAIL_VIEW, ['default'], { LeadId }, undefined, 0, 1, source] as const;
  return (await new services.DataManager().fetchObjects('leads', ...page)).getRows()[0];
}

async function readLeads(offset: number, limit: number, source: typeof local | typeof remote) {
  const page = ['list', ['default'], {}, 'default', offset, limit, source] as const;
  return (await new services.DataManager().fetchObjects('leads', ...page)).getRows();
}

const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

test("stopping priming doesn't cancel writes that were sent during its current step", slowTest, async () => {
  const { priming, runtime, handler } = await begin(seedWith([{ name: 'productGroups' }]));
  const lead = await readLead(sampleSeed.resources.leads?.records[0]?.LeadId, remote);
  const primingAnswer = holdAnswer(runtime, 'GET', '/productGroups?');
  const run = priming.traverse();
  await primingAnswer.arrived;
  // Both holds have to be in place before the writes start, or an answer could slip through.
  const [saveAnswer, uploadAnswer] = [holdAnswer(runtime, 'PATCH', '/leads/'), holdAnswer(runtime, 'POST', '/logs/')];
  const writes = Promise.all([
    change(lead, { Name: 'Renamed' }),
    handler.post(`${handler.getMobileRestApiUrl()}/logs/usage`, {}),
  ]);
  await Promise.all([saveAnswer.arrived, uploadAnswer.arrived]);
  // Stops priming while three answers are open. Only its own may be abandoned: if the save were
  // cancelled as well, it would be left in the queue, which has to be empty at the end.
  await priming.stop();
  saveAnswer.release();
  uploadAnswer.release();
  await Promise.all([writes, run]);
  expect(await readQueue()).toEqual([]);
});

test.for(['details', 'usual list'])(
  'priming never undoes a save that overtook its answer: %s',
  slowTest,
  async (kind) => {
    const { priming, runtime, server } = await begin(seedWith([{ name: 'leads' }]));
    // Without the search service, the list itself comes from the REST address that is held below.
    // Otherwise that address serves the details, so the two cases hold different steps of the run.
    if (kind === 'usual list') server.fail({ on: '* /searchApi/*', status: 503, times: Number.POSITIVE_INFINITY });
    await priming.traverse();
    const key = (await readStored('leads'))[0]?.primaryKey;
    const lead = await readLead(key, remote);
    const firstAnswer = holdAnswer(runtime, 'GET', '/leads?');
    const run = priming.traverseResources(['leads']);
    await firstAnswer.arrived;
    await change(lead, { Name: 'Renamed' });
    const secondAnswer = holdAnswer(runtime, 'GET', '/leads?');
    firstAnswer.release();
    // An overtaken answer may lead to a second request, or the run may end without one. The race
    // covers both, and the new name must be there before that second answer arrives.
    await Promise.race([secondAnswer.arrived, run]);
    expect((await readLead(key, local))?.get('Name')).toBe('Renamed');
    secondAnswer.release();
    await run;
    expect([(await readLead(key, local))?.get('Name'), progress().leads?.success]).toEqual(['Renamed', true]);
  },
);

test('priming keeps pending writes, and pages that the user has read', slowTest, async () => {
  const { priming, phone, server } = await begin(seedWith([{ name: 'leads' }]));
  // Both come from the first page. The second page is read as well, so that the device holds a
  // page that priming might drop when it stores its own list.
  const [changed, deleted] = valuesOf(await readLeads(0, 5, remote), 'LeadId');
  const secondPage = valuesOf(await readLeads(5, 5, remote), 'LeadId');
  const [changedLead, deletedLead] = [await readLead(changed, remote), await readLead(deleted, remote)];
  phone.network.goOffline();
  await change(changedLead, { Name: 'Renamed' });
  if (deletedLead) await new services.DataManager().deleteRow(deletedLead);
  await createOffline('leads', { Name: 'From the road' });
  // Puts the names on the first page next to the length of the queue. The queue holds three
  // writes: a change, a deletion and a new lead.
  const readState = async () => [valuesOf(await readLeads(0, 5, local), 'Name'), (await readQueue()).length];
  const before = await readState();
  expect(before).toEqual([expect.arrayContaining(['Renamed', 'From the road']), 3]);

  // The phone has to be online for priming, which would also let the queue be sent. With all
  // writes refused, they are still pending when priming stores its records.
  const writes = ['PATCH', 'DELETE', 'POST'].map((method) => `${method} /crmRestApi/*`);
  for (const on of writes) server.fail({ on, status: 503, times: Number.POSITIVE_INFINITY });
  phone.network.goOnline();
  await priming.traverse();
  phone.network.goOffline();
  expect(progress().leads?.success).toBe(true);
  // The server still returns the deleted lead, so this also shows that priming doesn't bring it
  // back.
  expect([await readState(), await readLead(deleted, local)]).toEqual([before, undefined]);
  expect(valuesOf(await readLeads(5, 5, local), 'LeadId')).toEqual(secondPage);
});

test(
  'related records are requested for ten accounts at a time, or for a single one if there are too many',
  slowTest,
  async () => {
    // Thirty accounts make three groups of ten. One account gets 600 more contacts, with keys from
    // 900,000 on, so that its group is too large for one request.
    const seed = createSeed({ accounts: 30 });
    const [large] = seed.resources.accounts?.records ?? [];
    const contacts = seed.resources.contacts ?? { key: 'PartyId', records: [] };
    const manyContacts = Array.from({ length: 600 }, (_, index) => ({
      ...contacts.records[0],
      PartyId: 900_000 + index,
      AccountPartyId: large?.PartyId ?? 0,
    }));
    const entity = {
      name: 'accounts',
      relatedEntities: [{ name: 'contacts', parentId: 'PartyId', query: 'accounts' }],
    };
    const { priming, server } = await begin({
      ...seed,
      resources: { ...seed.resources, contacts: { ...contacts, records: [...contacts.records, ...manyContacts] } },
      app: { ...seed.app, definition: definitionWith([entity]) },
    });
    await priming.traverse();
    // Counts the account keys in each filter by their length: only numbers with at least nine
    // digits match. A request for one account gives 1, a full group gives 10.
    const keyCounts = server.requests
      .to(`${restEndpoint}/contacts`)
      .map(({ query }) => query.q?.match(/\d{9,}/g)?.length);
    // The first request for ten accounts finds too many contacts, and is replaced by one for each account.
    expect(keyCounts.toSorted((one = 0, other = 0) => one - other)).toEqual([...Array(10).fill(1), 10, 10, 10]);
    // Each of the 30 accounts must own at least one stored contact, so splitting the large group
    // hasn't lost an account.
    const owners = (await readStored('contacts')).map((contact) => contact.getPayload().AccountPartyId);
    expect(new Set(owners).size).toBe(30);
  },
);

test("details that are read in batches don't store an answer for each batch", async () => {
  const { priming } = await begin(seedWith([{ name: 'leads' }]));
  // Two leads are read in two calls of their own. Both are stored, but the addresses that are
  // recorded for them must be the same one, or the store would grow with each batch.
  const addUrl = vi.spyOn(await offline.PersistenceManager.getInstance(), 'addUrl');
  for (const { LeadId } of sampleSeed.resources.leads?.records.slice(0, 2) ?? []) {
    await priming.traverseRecordsNotInCache([{ EntityName: 'leads', ObjectId: String(LeadId) }]);
  }
  expect([(await readStored('leads')).length, new Set(addUrl.mock.calls.map(([{ url }]) => url)).size]).toEqual([2, 1]);
});

test('priming starts as soon as the server is back, if it was unavailable at the sign-in', {
  timeout: 180_000,
}, async () => {
  const { runtime, server } = await begin(seedWith([{ name: 'leads' }], true));
  const pauses: (() => void)[] = [];
  // Replaces the function from begin: pauses under ten seconds end at once, while longer ones are
  // collected until the test wakes them. The wait for the next try thus lasts as long as the
  // server is down.
  runtime.provide(passTime, async (time) => (time < 10_000 ? undefined : new Promise((wake) => pauses.push(wake))));
  const endFault = server.fail({ on: '* /*', status: 503, times: Number.POSITIVE_INFINITY });
  await signIn();
  // The app has to have noticed the failure first; only then does the later start prove that it
  // recovered.
  expect(store.getState().common.isServerReachable).toBe(false);
  // The server is repaired before the pauses end, so the next try finds it available.
  endFault();
  for (const resolve of pauses) resolve();
  await expect.poll(() => session().get('hasTraversed'), { timeout: 120_000 }).toBe('true');
  expect(await readStored('leads')).not.toEqual([]);
});

test('priming ends when the session is cleared', async () => {
  const { priming, server } = await begin(seedWith([{ name: 'productGroups' }]));
  const run = priming.traverse();
  // Clears the session while the run is just beginning. The run still has to resolve, without any
  // request or progress left over.
  session().flushAll();
  await run;
  expect([progress(), server.requests.to(`${restEndpoint}/productGroups`)]).toEqual([{}, []]);
});

test('records that the user opened on another device are read if this one lacks them, and activities are stored under their type', async () => {
  const { priming, server } = await begin(seedWith([{ name: 'callReports' }, { name: 'leads' }]));
  const { activities, leads } = sampleSeed.resources;
  // The server keeps call reports among the activities, but the device has to store them under the
  // more specific type.
  const report = String(activities?.records.find((each) => each.ActivityFunctionCode === 'CALLREPORT')?.ActivityId);
  const lead = String(leads?.records[0]?.LeadId);
  // Next to two usable entries, the list has an id that isn't a number and an entry without an id.
  // Neither may stop the others or lead to a stored record.
  const items = [
    { EntityName: 'activities', ObjectId: report },
    { EntityName: 'activities', ObjectId: "1' or '1'='1" },
    { EntityName: 'leads', ObjectId: lead },
    { EntityName: 'leads' },
  ];
  await priming.traverseRecordsNotInCache(items);
  expect([...(await readStored('callReports')), ...(await readStored('leads'))]).toMatchObject([
    { primaryKey: report },
    { primaryKey: lead },
  ]);
  const page = [DETAIL_VIEW, ['default'], { LeadId: lead }, undefined, 0, 50, local] as const;
  expect((await new services.DataManager().fetchObjects('leads', ...page)).getRowCount()).toBe(1);

  server.requests.clear();
  // Both records are on the device by now, so nothing is requested. toSpliced returns a copy
  // without the odd id, which was never stored and so doesn't belong in this check.
  await priming.traverseRecordsNotInCache(items.toSpliced(1, 1));
  expect([...server.requests.to(`${restEndpoint}/leads`), ...server.requests.to(`${restEndpoint}/activities`)]).toEqual(
    [],
  );
});

test('priming logs the memory usage if a developer asks for it, and restores the log level afterwards', async () => {
  const { priming, runtime } = await begin(seedWith([{ name: 'productGroups' }]));
  // In units of 2 ** 20 bytes, this is 12 used out of 1024, which gives the numbers in the
  // expected messages.
  vi.spyOn(runtime.platform.device, 'memory').mockResolvedValue({ used: 12 * 2 ** 20, capacity: 2 ** 30 });
  webstore.WebStoreFactory.getLocalStore().set('dev_settings', { enableTraversalWithRamChecking: true });
  const logger = log.VKCoreLogger.getLogger();
  const messages: unknown[] = [];
  // Keeps a message only if the info level is on at that moment. The messages therefore also prove
  // that priming raised the level, and the last check that it went back to errors.
  vi.spyOn(logger, 'info').mockImplementation((text) => logger.isLogLevelInfo() && messages.push(text));
  await priming.traverse();
  expect(messages).toEqual(
    expect.arrayContaining(['CRAMU Traversal: capacity 1024.0 MB', 'CRAMU Traversal: used 12.0 MB']),
  );
  expect(logger.isLogLevelError()).toBe(true);
});
