/*
 * Checks how the core loads, stores and uses the description of a search service, and how records
 * are searched with that service or without it. Before each test a phone is connected to a test
 * server filled from one seed, a user signs in, and the request log is emptied, so that request
 * counts start at zero. The seed gives an account field a different name at the service, which
 * makes the translation of names visible in results. The tests then make requests fail, cut the
 * network, move the clock or hold an answer back, and look at the returned rows, the request
 * counts or what was stored.
 */
import { type Seed, sampleSeed } from 'crm-server';
import { applicationDefinition } from 'definition';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { actions, model, offline, services, startCore, state, util, webstore } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const entityList = 'GET /searchApi/entities';
const fieldLists = 'GET /searchApi/entities/:entity/fields';
const savedSearches = 'GET /searchApi/savedSearches';

/**
 * The JSON round trip makes a deep copy, so the attribute pushed below can't leak into the object
 * that applicationDefinition returns.
 */
const definition = JSON.parse(JSON.stringify({ ...applicationDefinition(), applicationVersion: '2027.1' }));
// The id is the app's name for the attribute and the path is the service's. The field added to the
// Account entity in the seed has the same path, which lets the two be matched.
definition.typeLib.types
  .find(({ type }: { type: { resourceName: string } }) => type.resourceName === 'accounts')
  .type.elasticAttributes.push({ id: 'Geo', pqeRestAttributeName: 'Address.Place' });

/**
 * Cork has two addresses on purpose: a search returns just one of them, and a later test checks
 * that the stored record keeps both.
 */
const corkAddresses = [
  { AddressId: '31', Place: '51.90,-8.47' },
  { AddressId: '32', Place: '51.89,-8.40' },
];

/** A service with its own names for fields, and with the positions of accounts. */
const seed: Seed = {
  ...sampleSeed,
  app: { ...sampleSeed.app, definition },
  resources: {
    ...sampleSeed.resources,
    accounts: {
      key: 'PartyId',
      children: { ...sampleSeed.resources.accounts?.children },
      records: [
        { PartyId: '1', OrganizationName: 'Dublin', EmployeesTotal: 10, Address: [{ Place: '53.35,-6.26' }] },
        { PartyId: '2', OrganizationName: 'Kinsale', EmployeesTotal: 20, Address: [{ Place: '51.71,-8.52' }] },
        { PartyId: '3', OrganizationName: 'Cork', EmployeesTotal: 30, Address: corkAddresses },
      ],
    },
  },
  searchEntities: (sampleSeed.searchEntities ?? []).map((entity) => {
    // Only the Account entity is changed. Its EmployeesTotal field is called "staff" at the
    // service, so a criterion or sort order that skipped the translation would carry the wrong
    // name.
    if (entity.name !== 'Account') return entity;
    const fields = entity.fields.map((field) =>
      field.name === 'EmployeesTotal' ? { ...field, name: 'staff' } : field,
    );
    const place = { name: 'Geo', attribute: 'Address.Place', kind: 'String', label: 'Place' } as const;
    // Sortable fields are listed by the service's names, so "staff" has to come back to the app as
    // EmployeesTotal.
    return { ...entity, fields: [...fields, place], sortableFields: ['staff'] };
  }),
};

const slowTest = { timeout: 30_000 };

let signedIn: SignedInPhone;

/**
 * The instances are looked up at each call rather than kept in a constant, because the core is
 * connected anew for each test and one test also restarts it.
 */
const handler = () => services.ElasticEntityHandler.getInstance();
const provider = () => services.ElasticDataProvider.getInstance();
const countRequests = (pattern: string) => signedIn.server.requests.to(pattern).length;
const localStore = () => webstore.WebStoreFactory.getLocalStore();

/** Sends a request, and holds its answer until `release` is called. */
async function sendAndHold(method: string, address: string, sendRequest: () => Promise<unknown>) {
  // The hold has to be in place before the request is sent, or the answer could slip through.
  const { arrived, release } = holdAnswer(signedIn.runtime, method, address);
  // allSettled never rejects, so a held request that fails after a sign-out causes no unhandled
  // rejection, and the test can still wait for its end.
  const answer = Promise.allSettled([sendRequest()]);
  await arrived;
  // The pending promise is wrapped in an object because an async function that returned it
  // directly would wait for it, and the caller would never get `release`.
  return { answer, release };
}

beforeEach(async () => {
  signedIn = await connect(seed);
  await signIn();
  // The start loads the entities in the background.
  await vi.waitUntil(() => localStore().get(util.Constants.LAST_REFRESHED_ELASTIC_ENTITIES));
  // This waits until the entity map is ready. The log may be cleared only after that, or requests
  // of the start would be counted in the test.
  await handler().createEntitiesMap();
  signedIn.server.requests.clear();
});

afterEach(() => void vi.useRealTimers());

describe('the description of the search service', () => {
  test('is loaded once for all callers, and is available after a restart without a server', async () => {
    // After the flush, three calls start together. Only one request for the entity list may
    // result, so the callers have to share a single load.
    await provider().flushElasticCache(['opportunities']);
    const read = () => handler().getElasticFieldDefinition('opportunities', 'Revenue');
    const [field] = await Promise.all([read(), read(), handler().createEntitiesMap()]);
    expect(field).toMatchObject({ attributeType: 'Currency', displayLabel: 'Revenue', defaultBuckets: { length: 3 } });
    expect(await handler().getEntityNameFromResource('salesSuggestions')).toBeNull();
    expect(await handler().getElasticMappedFieldsForResource('salesSuggestions')).toBeNull();
    expect([countRequests(entityList), countRequests(fieldLists)]).toEqual([1, 2]);

    // With the network off before the restart, the field and the entity names can come only from
    // what the phone stored.
    signedIn.phone.kill();
    signedIn.phone.network.goOffline();
    const runtime = startCore(await signedIn.phone.start());
    await signIn();
    expect(await read()).toEqual(field);
    expect(await handler().getAllEntityNames()).toEqual([
      'Activity',
      'Account',
      'Contact',
      'Opportunity',
      'Lead',
      'Asset',
    ]);
    // The test started this second runtime itself, so it also ends it.
    runtime.end();
  });

  test("is loaded again for a new definition and when it's old, and is kept if that fails", async () => {
    // Only Date is faked. Real timers keep running, so requests and waits still finish.
    vi.useFakeTimers({ toFake: ['Date'] });
    await handler().createFieldsMapForResource('leads');
    await handler().refreshEntitiesMap();
    // The refresh right after a load asks for no entity list, since the stored description is
    // still current.
    expect([countRequests(entityList), countRequests(fieldLists)]).toEqual([0, 2]);
    // The flag asks for a new load. Two refreshes follow but only one list is requested, so the
    // first one uses the flag up. The field lists rise from 2 to 4 because the fields already in
    // use are loaded again.
    localStore().set(util.Constants.FETCH_ELASTIC_ENTITIES, 'true');
    await handler().refreshEntitiesMap();
    await handler().refreshEntitiesMap();
    expect([countRequests(entityList), countRequests(fieldLists)]).toEqual([1, 4]);

    // Seven days later the description counts as old, so the refresh asks the server and gets the
    // 404. The maps loaded earlier must still answer the lookups below.
    vi.setSystemTime(Date.now() + 7 * 24 * 60 * 60_000);
    signedIn.server.fail({ on: entityList, status: 404 });
    await expect(handler().refreshEntitiesMap()).rejects.toMatchObject({ errorCode: 'VK-404' });
    expect(util.Utility.isElasticServerAvailable()).toBe(false);
    expect(await handler().getResourceFromEntityName('Lead')).toBe('leads');
    expect((await handler().getElasticMappedFieldsForResourceLocal('leads'))?.has('Score')).toBe(true);
  });

  test('is loaded again at the next check if a part of it is missing', async () => {
    await handler().createFieldsMapForResource('leads');
    signedIn.server.fail({ on: fieldLists, malformed: true });
    await expect(handler().refreshEntitiesMap(true)).rejects.toThrow();
    // This call isn't forced, and the description is recent. It loads again only because the
    // forced refresh before it left a part missing, hence two entity lists in total.
    await handler().refreshEntitiesMap();
    // One more request checks whether the broken answer was a sign-in page.
    expect([countRequests(entityList), countRequests(fieldLists)]).toEqual([2, 7]);
  });

  test('records are searched without the service if it has no list of their fields', async () => {
    // Shows that accounts have saved searches to begin with, so the empty list further down is
    // caused by the replaced entity list.
    expect(await provider().getListOfSavedSearches('accounts')).not.toEqual([]);
    // The entity is announced without any reference to its fields, yet the search below must still
    // find Kinsale.
    const body = { items: [{ entityName: 'Account', pqeRestResourceName: 'accounts' }], hasMore: false };
    signedIn.server.fail({ on: entityList, status: 200, body });
    await handler().refreshEntitiesMap(true);
    expect(await provider().getListOfSavedSearches('accounts', 'renew')).toEqual([]);
    const found = await provider().search('Kinsale');
    expect(found.getRows().map((row) => row.getUniqueKey())).toContain('accounts_2');
  });

  test("isn't loaded again when the app starts if a screen has already loaded it", async () => {
    // Without this time stamp, the next start takes the entities for not yet loaded and requests
    // them, which gives the test a request to hold.
    localStore().delete(util.Constants.LAST_REFRESHED_ELASTIC_ENTITIES);
    await provider().getListOfSavedSearches('leads');
    const { release } = await sendAndHold('GET', '/entities?', signIn);
    await handler().createFieldsMapForResource('leads');
    release();
    // The first request for saved searches came from the call above. The second comes from the
    // start, and shows that its background work has got past the entities, so the field lists can
    // be counted.
    await expect.poll(() => countRequests(savedSearches), slowTest).toBe(2);
    await handler().getElasticAttributesForResource('leads');
    expect(countRequests(fieldLists)).toBe(2);
  });

  test('includes date buckets, which are stored, and only a server error marks the service as unavailable', async () => {
    // Months count from zero, so this is 15 November 2026. The current quarter then runs from 1
    // October to 1 January, and the next one to 1 April. Each end is the start of the following
    // bucket.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 10, 15) });
    const read = (period: string) => handler().getDateBucketsForPeriod(period);
    const failure = { errorCode: 'DATE_BUCKETS_ELASTIC_QUERY_ERROR' };
    const buckets = [
      { from: '2026-10-01', to: '2027-01-01' },
      { from: '2027-01-01', to: '2027-04-01' },
    ];
    expect(await read('CURR_NEXT_QTR_FSCL')).toEqual(buckets);
    await expect(read('NO_SUCH_PERIOD')).rejects.toMatchObject(failure);
    signedIn.server.fail({ on: 'GET /searchApi/dateBuckets', status: 500 });
    await expect(read('CURR_QTR_FSCL')).rejects.toMatchObject(failure);
    expect(util.Utility.isElasticServerAvailable()).toBe(false);
    signedIn.phone.network.goOffline();
    // This period was answered before, so it comes from storage. CURR_QTR_FSCL only ever failed,
    // so it has nothing stored and still rejects. Offline reads don't reach the server, which
    // leaves three requests.
    expect(await read('CURR_NEXT_QTR_FSCL')).toEqual(buckets);
    await expect(read('CURR_QTR_FSCL')).rejects.toMatchObject(failure);
    expect(countRequests('GET /searchApi/dateBuckets')).toBe(3);
  });
});

describe("translation between the app's names and the service's", () => {
  // The clock stands at 10 February 2026, so "$sysdate-7" gives 3 February. The upper bound 20 is
  // sent as 21. One unknown id makes the whole result undefined, even beside a valid City. For the
  // period, now/M is 1 February: minus one month is 1 January and plus five is 1 July, which spans
  // the current and the next quarter.
  test.for([
    {
      criteria: [{ id: 'EmployeesTotal', operator: 'between', value: '10::20' }],
      translated: [{ attribute: 'staff', op: '$wi', value1: 10, value2: 21 }],
    },
    { criteria: [{ attribute: 'staff', op: '$npr' }], translated: [{ attribute: 'staff', op: '$npr' }] },
    {
      criteria: [{ attribute: 'LastContactDate', op: '$ge', value: '[$sysdate-7]' }],
      translated: [{ attribute: 'LastContactDate', op: '$ge', value: '2026-02-03' }],
    },
    {
      criteria: [
        { id: 'City', value: 'Cork' },
        { id: 'Unknown', value: 1 },
      ],
      translated: undefined,
    },
    {
      resource: 'opportunities',
      criteria: [
        { id: 'ClosePeriod', value: 'CURR_NEXT_QTR_FSCL' },
        { id: 'EffectiveDate', operator: 'lt', value: '2026-03-01' },
      ],
      translated: [
        { attribute: 'EffectiveDate', op: '$wi', value1: 'now/M-1M', value2: 'now/M+5M' },
        { attribute: 'EffectiveDate', op: '$lt', value: '2026-03-01' },
      ],
    },
  ])('translates the criteria $criteria', async ({ resource = 'accounts', criteria, translated }) => {
    // At noon the UTC date equals the local date in time zones less than twelve hours from UTC, so
    // the expected dates don't depend on the machine.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 1, 10, 12) });
    expect((await provider()._prepareQCriteriaForElastic(resource, criteria))?.criteria).toEqual(translated);
  });

  test("sort orders are translated both ways, and records have the app's attribute names and types", async () => {
    const sort = [{ attribute: 'EmployeesTotal', direction: 'descending' }];
    expect(await provider().getSortableAttributes('accounts')).toEqual(['EmployeesTotal']);
    expect(
      await provider()._constructSortCriteriaList('accounts', [{ attribute: 'staff', direction: 'descending' }]),
    ).toEqual(sort);
    // The unknown sort attribute is dropped instead of failing the request. With 30, 20 and 10
    // employees and a page of two, Cork and Kinsale are returned and Dublin remains, hence
    // hasMore. The seed's text keys come back as numbers.
    const page = await provider().getSavedSearchResult('accounts', 'my-accounts', 2, [
      { attribute: 'Unknown' },
      ...sort,
    ]);
    expect(page.getRows().map((row) => row.get('PartyId'))).toEqual([3, 2]);
    expect(page).toMatchObject({ hasMore: true, totalResults: 3 });

    const [row] = (await provider().searchRemote({ entity: 'Account' }, false, 'accounts')).getRows();
    expect(row?.getCurrentValues()).toMatchObject({
      EmployeesTotal: 10,
      '@context': {
        key: 1,
        links: [{ rel: 'self', href: expect.stringMatching(/\/accounts\/1$/) }, { rel: 'canonical' }],
      },
    });
    // The row also keeps the values under the service's own names, next to the translated ones.
    expect(row?.elasticValues).toMatchObject({ staff: 10 });
  });

  test('records within a distance are sorted by distance', async () => {
    // Cork's first address is about 1 mile from this point and Kinsale about 13, both within the
    // 25 miles. Dublin is well over 100 miles away and drops out.
    const point = { attribute: 'Geo', distanceUnit: 'mi', latitude: 51.9, longitude: -8.5 };
    const [sort, criteria] = [[point], [{ ...point, op: '$geod', distance: 25 }]];
    const page = await provider().getSavedSearchResult('accounts', 'my-accounts', 200, sort, criteria);
    expect(page.getRows().map((row) => row.get('OrganizationName'))).toEqual(['Cork', 'Kinsale']);
  });

  test("activities have the fields of all their types, and a search for the user's records finds only types with owners", async () => {
    expect(await provider().getFieldsPayloadForResource('tasks')).not.toContain('Location');
    expect(await provider().getFieldsPayloadForResource('activities')).toEqual(
      expect.arrayContaining(['ActivityId', '_userFavorite', 'DueDate', 'Location']),
    );
    // These are positional arguments of search, with offset 0 and limit 5. The 5 leads expected
    // below therefore fill the page, while assets, which have no owner, give none.
    const page = [['default'], {}, 'default', 0, 5, undefined, undefined] as const;
    const countOwn = async (resource: string) =>
      (await provider().search('e', [resource], ...page, true, undefined, true)).getRowCount();
    expect([await countOwn('leads'), await countOwn('assets')]).toEqual([5, 0]);
  });
});

test('an answer without items is a successful search without results', async () => {
  // hasMore arrives as the text "false", which JavaScript treats as true, so it has to become a
  // real boolean.
  signedIn.server.fail({ on: 'POST /searchApi/search', status: 200, body: { hasMore: 'false', totalResults: 0 } });
  expect(await provider().search('Cork')).toMatchObject({ rows: [], hasMore: false, querySuccessful: true });
});

test('the results of a global search are available offline under its text', async () => {
  const keysOf = (page?: Awaited<ReturnType<ReturnType<typeof provider>['search']>>) =>
    page?.getRows().map((row) => row.getUniqueKey());
  const found = keysOf(await provider().search('Cork', [], undefined, undefined, undefined, 0, 100));
  // Without this check, two empty lists would also pass the comparison below.
  expect(found).toContain('accounts_3');
  expect(keysOf(await provider().searchLocal('Cork'))).toEqual(found);
  // A text that was never searched gives undefined, not an empty page, so callers can tell
  // "nothing stored" from "nothing found".
  expect(await provider().searchLocal('Kerry')).toBeUndefined();
});

describe("requests that the service can't express", () => {
  test('a saved search rejects an unknown criterion, and ignores an empty one', async () => {
    const run = (criterion: object) => provider().getSavedSearchResult('accounts', 'my-accounts', 9, [], [criterion]);
    await expect(run({ id: 'Unknown', value: 1 })).rejects.toMatchObject({ message: 'Elastic field invalid' });
    // The empty City criterion is left out, so all three accounts match.
    expect((await run({ id: 'City', value: '' })).getRowCount()).toBe(3);
  });

  test('a search rejects if the fields of its records are unavailable, instead of returning an empty list', async () => {
    // The failure is repeated without limit, so a retry or a second load can't succeed and hide
    // the error.
    signedIn.server.fail({ on: fieldLists, malformed: true, times: Number.POSITIVE_INFINITY });
    await expect(provider().getSavedSearchResult('accounts', 'my-accounts')).rejects.toThrow();
    await expect(provider().search('Cork', ['accounts', 'leads'])).rejects.toThrow();
  });

  test.for([
    ['like', '%ns%', ['Kinsale']],
    ['isnot', 'null', ['Cork', 'Dublin', 'Kinsale']],
  ] as const)('a query with "%s" returns the right records', async ([operator, value, names]) => {
    const shape = await new services.DataManager().getShapeDefinition('accounts', util.Constants.LIST_VIEW);
    const params = [{ id: 'OrganizationName', operator, value }];
    // The fetch below refers to the query by name, so it has to be in the shape before the
    // dispatch. The operator also serves as the key of the list in the state, which keeps the
    // cases apart.
    shape.getQueries().set('named', new model.Query({ id: 'named', type: 'qbe', params }));
    const list = () => state.store.getState().list[operator];
    const request = { objectName: 'accounts', useElastic: true, query: { name: ['named'] } };
    await state.store.dispatch(actions.fetch(operator, request));
    // Waiting for "failed" too lets a failed fetch end at the comparison below instead of running
    // into the timeout.
    await vi.waitUntil(() => ['final', 'failed'].includes(String(list()?.stage)), slowTest);
    const found = list()
      ?.data?.getRows()
      .map((row) => String(row.get('OrganizationName')));
    expect(found?.sort()).toEqual(names);
  });

  test('conditions for the search service also apply if the business objects answer', async () => {
    const param = new model.QueryParam({ id: 'EmployeesTotal', operator: 'gt', value: 25 });
    const page = [['default'], {}, undefined, 0, 9, [param], undefined] as const;
    // The final false turns the search service off. Of 10, 20 and 30 employees only Cork's 30 is
    // above 25, so the condition must have been applied on this path too.
    const found = await provider().search('', ['accounts'], ...page, false);
    expect(found.getRows().map((row) => row.get('OrganizationName'))).toEqual(['Cork']);
  });
});

test("a searched attribute of child items doesn't replace the record's child items", async () => {
  const { DETAIL_VIEW, DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;
  const find = async () => (await provider().search('Cork', ['accounts'])).getRows()[0]?.getCurrentValues().Address;
  const open = async (source: typeof local | typeof remote) => {
    const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: '3' }, undefined, 0, 1, source] as const;
    return (await new services.DataManager().fetchObjects(...request)).getRows()[0]?.getCurrentValues().Address;
  };
  // toMatchObject compares the length of arrays, so this proves that the search returned only one
  // of Cork's two addresses.
  expect(await find()).toMatchObject({ items: [{ Place: '51.90,-8.47' }] });
  const addresses = await open(remote);
  expect(addresses).toMatchObject({ items: { length: 2 } });
  // The search runs again after the full record was opened. If it overwrote the stored child
  // items, the local read below would find one address instead of two.
  await find();
  expect(await open(local)).toEqual(addresses);
});

describe('when a user signs out', () => {
  const signOut = () => services.AppCacheManager.getInstance().flushAll();

  test("saved searches and the company's calendar are removed", async () => {
    await provider().getListOfSavedSearches('leads');
    await handler().getDateBucketsForPeriod('CURR_QTR_FSCL');
    await signOut();
    // Offline, any result could come only from storage, so the empty list and the rejection show
    // that the sign-out removed both.
    signedIn.phone.network.goOffline();
    expect(await provider().getListOfSavedSearches('leads', 'getStored')).toEqual([]);
    await expect(handler().getDateBucketsForPeriod('CURR_QTR_FSCL')).rejects.toThrow();
  });

  test("saved searches that arrive late don't reach the next user", async () => {
    signedIn.server.fail({ on: savedSearches, status: 200, body: { items: [{ queryUuid: 'his', name: 'His' }] } });
    const read = () => provider().getListOfSavedSearches('leads');
    const { answer, release } = await sendAndHold('GET', '/savedSearches', read);
    await signOut();
    await signIn();
    // The next user's read starts while the first user's answer is still held, so it must not join
    // that pending request. The second read, after the late answer has arrived, checks that
    // nothing of it was stored.
    const nextUserSearches = read();
    release();
    await answer;
    expect([...(await nextUserSearches), ...(await read())].map(({ id }) => id)).not.toContain('his');
  });

  // The two cases take different routes: a POST to the search service over all resources, and a
  // GET on the accounts themselves.
  test.for([
    { service: '/searchApi/search', usesService: true },
    { service: '/latest/accounts', usesService: false },
  ])("records that arrive late aren't stored: $service", async ({ service, usesService }) => {
    const page = [undefined, undefined, undefined, 0, 9, undefined, undefined] as const;
    const read = () => provider().search('Cork', usesService ? [] : ['accounts'], ...page, usesService);
    const { answer, release } = await sendAndHold(usesService ? 'POST' : 'GET', service, read);
    await signOut();
    await signIn();
    release();
    // The late answer must be fully processed before the database is read, or the check could pass
    // merely because nothing had been written yet.
    await answer;
    const database = await offline.PersistenceManager.getInstance();
    expect(await database.getSearchedObjects([{ objectType: 'accounts', primaryKey: '3' }])).toEqual([]);
  });
});
