/*
 * Tests that lists, records, searches and saved searches come out the same whether GraphQL, the
 * business objects' REST API, the search service or the phone's own storage answers. Before each
 * test, a new connection signs in with GraphQL on. Small helpers fill in a request's defaults and
 * send it through the broker, or past GraphQL to the REST API to get the expected result. The
 * server records its requests, which is how the tests tell who answered, and it can be told to
 * fail so that another service has to step in.
 */
import { sampleSeed } from 'crm-server';
import { beforeEach, expect, test, vi } from 'vitest';
import { log, model, services, util } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const graphQLEndpoint = 'POST /graphqlApi';
const restEndpoint = 'GET /crmRestApi/resources/latest/opportunities';

/**
 * Replaced before each test. A test that connects again must use the server it gets then, because
 * sentQueries reads the one held here.
 */
let signedIn: SignedInPhone;

beforeEach(async () => {
  signedIn = await connect();
  await signIn({ enableGQL: true, graphQLApiKey: 'key of the test' });
});

type RequestOptions = Partial<services.DataBrokerRequest>;

const toRequest = <Options extends RequestOptions>(options: Options) =>
  Object.assign(
    new services.DataBrokerRequest(),
    { resourceName: 'opportunities', queryNames: ['default'], orderBy: 'default', fetchLimit: 10, useElastic: false },
    options,
  );

/**
 * Within this file, this name hides the global fetch.
 */
const fetch = (options: RequestOptions = {}) => services.DataBroker.getInstance().fetchObjects(toRequest(options));

const search = (searchText: string, resourceNames: readonly string[]) =>
  services.DataBroker.getInstance().searchObjects(toRequest({ searchDefinition: { searchText, resourceNames } }));

/** Sends the same request to the business objects' REST API. */
function fetchByRest(options: RequestOptions = {}): Promise<model.CollectionOfRows> {
  const { resourceName, viewType, queryNames, queryValues, orderBy, offset, fetchLimit, dynamicParams } =
    toRequest(options);
  // The order must match the parameters of fetchObjects, since the tuple is spread into its
  // arguments.
  const page = [resourceName, viewType, queryNames, queryValues, orderBy, offset, fetchLimit, remote] as const;
  return new services.DataManager().fetchObjects(...page, dynamicParams, undefined, true);
}

/** Values of all records in a page of a list, including the ETags that saves rely on. */
const valuesInList = (page: model.CollectionOfRows) => ({
  records: page.getRows().map((row) => {
    const fields = row.getDefinition().getTypeDefinition().getShapeTypes().values().next().value?.getFieldList() ?? [];
    // A missing field becomes null, so records compare as equal whether a service left the field
    // out or sent null.
    return [row.getEtag(), ...fields.map((name) => row.get(name) ?? null)];
  }),
  hasMore: page.getHasMore(),
  offset: page.getOffset(),
});

const valuesOf = (page: model.CollectionOfRows, name: string) => page.getRows().map((row) => row.get(name));
const sentQueries = () => signedIn.server.requests.to(graphQLEndpoint).map(({ body }) => String(Object(body).query));
const where = (id: string, operator: string, value: unknown) => [new model.QueryParam({ id, operator, value })];

test.for<RequestOptions>([
  {},
  { offset: 10, orderBy: 'Revenue' },
  { queryNames: ['closingSoon'] },
  { dynamicParams: where('StatusCode', 'in', ['WON', 'LOST']) },
  { dynamicParams: where('Name', 'contains', 'nowhere') },
  { resourceName: 'tasks', queryNames: ['open'], orderBy: 'Subject' },
])(
  'a list has the same records from GraphQL as from the business objects, and is available offline: %j',
  async (options) => {
    const page = await fetch(options);
    // One query so far shows that GraphQL was asked for the page, before the REST API is used for
    // comparison.
    expect(sentQueries()).toHaveLength(1);
    expect(valuesInList(page)).toEqual(valuesInList(await fetchByRest(options)));
    signedIn.phone.network.goOffline();
    expect(valuesInList(await fetch({ ...options, isLocalRequest: true }))).toEqual(valuesInList(page));
  },
);

test('a condition with several words finds the same records, whichever service answers', async () => {
  const options = { dynamicParams: where('Name', 'contains', 'BLAST chiller') };
  const names = valuesOf(await fetchByRest(options), 'Name').toSorted();
  // The found name differs in case from the words searched for, so case must not matter.
  expect(names[0]).toBe('Blast chiller, Adare');
  const others = [await fetch(options)];
  // With GraphQL off, useElastic sends the request to the search service, which the count of its
  // requests confirms.
  await signIn({ enableGQL: false });
  others.push(await fetch({ ...options, useElastic: true }));
  expect(signedIn.server.requests.to('POST /searchApi/search')).toHaveLength(1);
  signedIn.phone.network.goOffline();
  others.push(await fetch({ ...options, isLocalRequest: true, orderBy: 'Name' }));
  expect(others.map((page) => valuesOf(page, 'Name').toSorted())).toEqual([names, names, names]);
});

test('loads all records of lists and saved searches, even if the service returns only 25 at a time', async () => {
  const { server } = await connect(undefined, ['short-pages']);
  await signIn({ enableGQL: true, graphQLApiKey: 'key of the test' });
  // Each page of 40 takes two answers, with 25 and then 15 records.
  const pages = [await fetch({ fetchLimit: 40 }), await fetch({ fetchLimit: 40, offset: 40 })];
  expect(pages.map(valuesInList)).toEqual([
    valuesInList(await fetchByRest({ fetchLimit: 40 })),
    valuesInList(await fetchByRest({ fetchLimit: 40, offset: 40 })),
  ]);
  const found = await fetch({ resourceName: 'accounts', savedSearchQueryId: 'my-accounts', fetchLimit: 40 });
  expect(found.getRowCount()).toBe(40);
  // Three pages at one request each would make 3, so a larger number shows that pages were put
  // together from several answers.
  expect(server.requests.to(graphQLEndpoint).length).toBeGreaterThan(3);
});

test('ignores an answer with another record than the requested one', async () => {
  const [first = 0, second] = valuesOf(await fetch(), 'OptyId').map(Number);
  // A well-formed answer with the wrong record: the status is 200, but it holds the first id where
  // the second is requested.
  const body = { data: { opportunities: { nodes: [{ OptyId: first }] } } };
  signedIn.server.fail({ on: graphQLEndpoint, status: 200, body });
  const page = await fetch({ viewType: DETAIL_VIEW, queryValues: { OptyId: second }, fetchLimit: 50 });
  expect(valuesOf(page, 'OptyId')).toEqual([second]);
});

test('GraphQL queries contain the conditions of a request, and the types are loaded only once', async () => {
  // Both requests start together, so neither can count on the other having loaded the types
  // already.
  const [page] = await Promise.all([fetch({ dynamicParams: where('Revenue', 'gte', 1000) }), fetch({ offset: 10 })]);
  expect(sentQueries().join()).toContain('Revenue:{oper:GTE,value:1000}');
  expect(page.getRowCount()).toBe(10);
  expect(Math.min(...valuesOf(page, 'Revenue').map(Number))).toBeGreaterThanOrEqual(1000);
  // toMatchObject also compares the lengths of arrays, so a second request for the description
  // would fail here.
  expect(signedIn.server.requests.to('GET /graphqlApi/describe')).toMatchObject([
    { headers: { channel: 'mobile', apikey: 'key of the test', applicationid: util.Constants.APPLICATION_UUID } },
  ]);
});

// The three faults are an error status, errors inside an answer with status 200, and no answer at
// all.
test.for([
  { status: 503 },
  { status: 200, body: { errors: [{ message: 'Too deep' }] } },
  { drop: 'before the work' },
] as const)('the business objects answer when GraphQL fails: %j', async (fault) => {
  const logged = vi.spyOn(log.VKCoreLogger.getLogger(), 'error');
  signedIn.server.fail({ on: graphQLEndpoint, times: Number.POSITIVE_INFINITY, ...fault });
  expect((await fetch()).getRowCount()).toBe(10);
  expect(signedIn.server.requests.to(restEndpoint)).toHaveLength(1);
  expect(logged).toHaveBeenCalledWith('GQL request failed.  Trying PQEbc: ', expect.any(Error));
});

test("the business objects answer requests that GraphQL can't express, and all requests while its types are unknown", async () => {
  const searchInTwoFields = { queryNames: ['simpleSearch'], queryValues: { Name: 'pump', TargetPartyName: 'pump' } };
  // Fails once, so the first fetch knows no types and has to use REST. For the second, a minute
  // on, the types do load, but a search in two fields still goes to REST. This gives the statuses
  // 503 and 200, no GraphQL queries and two REST requests.
  signedIn.server.fail({ on: 'GET /graphqlApi/describe', status: 503 });
  expect((await fetch()).getRowCount()).toBe(10);
  // A minute later, the types are requested again.
  const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await fetch(searchInTwoFields).finally(() => later.mockRestore());
  expect(signedIn.server.requests.to('GET /graphqlApi/describe').map(({ status }) => status)).toEqual([503, 200]);
  expect([sentQueries(), signedIn.server.requests.to(restEndpoint).length]).toEqual([[], 2]);
});

test('special characters in a keyword never change the rest of the query', async () => {
  // Holds quotes, brackets, a backslash, a comment sign and a line break, which could end the
  // string or alter the query if left unescaped.
  const oddName = 'Zed "quoted"){nodes{x}} \\ #\nsecond line';
  const row = await new services.DataManager().createRow('opportunities', DETAIL_VIEW);
  row.put('Name', oddName);
  await new services.DataManager().commitRow(row);

  await search('plain', ['opportunities', 'tasks']);
  expect(valuesOf(await search(oddName, ['opportunities', 'tasks']), 'Name')).toEqual([oddName]);
  // Takes the first two queries, so no other GraphQL query may come before the two searches in
  // this test.
  const [plain, sent] = sentQueries();
  // Only the keyword may differ between the two queries. If the odd name is ever changed, it must
  // not contain a dollar sign pattern, since replace would interpret it.
  expect(sent).toBe(plain?.replace('"plain"', JSON.stringify(oddName)));
  expect(valuesOf(await fetch({ dynamicParams: where('Name', 'equals', oddName) }), 'Name')).toEqual([oddName]);
});

test('a search finds records of each type, and shows pending ones on the device first', async () => {
  const [name] = valuesOf(await fetch({ resourceName: 'tasks' }), 'AccountName').filter(Boolean);
  await createOffline('opportunities', { Name: `More for ${name}` });
  const rows = (await search(String(name), ['accounts', 'opportunities', 'tasks'])).getRows();
  expect(sentQueries().at(-1)).toContain(`Global(keywords:${JSON.stringify(name)},limit:50)`);
  expect(rows[0]?.get('Name')).toBe(`More for ${name}`);
  expect(rows.map((row) => row._getResourceName())).toContain('accounts');
  const tasks = rows.filter((row) => row._getResourceName() === 'tasks');
  // Besides unwanted codes, this rejects a search that found no task, because the set would be
  // empty.
  expect([...new Set(tasks.map((row) => row.get('ActivityFunctionCode')))]).toEqual(['TASK']);
});

test('a saved search has the same results as in the search service, and also finds new records offline', async () => {
  // Asks the search service directly for the expected names, past the broker, so that the query
  // counted below is the broker's own.
  const { items } = Object(
    (await signedIn.handler.invokeElasticGet('closing-soon/results?limit=10&entity=Opportunity')).data,
  );
  const names = items.map(({ Name }: { Name: string }) => Name);
  const page = await fetch({ savedSearchQueryId: 'closing-soon' });
  expect([sentQueries().length, valuesOf(page, 'Name')]).toEqual([1, names]);
  // The request only asks for the default order, so this one comes from the saved search itself.
  expect(page.getSort()).toEqual([{ attribute: 'Revenue', direction: 'descending' }]);

  signedIn.phone.network.goOffline();
  await createOffline('opportunities', { Name: 'From the road' });
  const stored = await fetch({ savedSearchQueryId: 'closing-soon', isLocalRequest: true });
  // The pending record comes before the stored ones, although the results were loaded before it
  // existed.
  expect(valuesOf(stored, 'Name')).toEqual(['From the road', ...names]);
});

test('a record includes its children, can be saved twice, and shows a pending change once', async () => {
  const [OptyId] = valuesOf(await fetch(), 'OptyId');
  const detail = { viewType: DETAIL_VIEW, queryValues: { OptyId }, fetchLimit: 50 };
  // Turns a missing row into an error, so that later steps needn't allow for undefined.
  const open = async (page: Promise<model.CollectionOfRows>) => {
    const [row] = (await page).getRows();
    if (!row) throw new Error('The record is missing');
    return row;
  };
  const manager = new services.DataManager();
  let row = await open(fetch(detail));
  const lines = (await open(fetchByRest(detail))).getChildRowCount('ChildRevenue');
  expect([row.getChildRowCount('ChildRevenue'), lines > 0]).toEqual([lines, true]);

  for (const comment of ['first', 'second']) {
    row.put('Comments', comment);
    // Continues with the row that commitRow returns, so the second save builds on the result of
    // the first.
    row = await manager.commitRow(row);
  }
  const saves = signedIn.server.requests.to('PATCH /crmRestApi/resources/latest/opportunities/:key');
  expect(saves.map(({ status }) => status)).toEqual([200, 200]);

  signedIn.phone.network.goOffline();
  row = await open(fetch({ ...detail, isLocalRequest: true }));
  Object.assign(row.getChildRow('ChildRevenue', row.addNewChildRow('ChildRevenue')) ?? {}, { Description: 'Seals' });
  await manager.commitRow(row);
  row = await open(fetch({ ...detail, isLocalRequest: true }));
  // If the pending child were counted both as stored and as queued, there would be two more rows
  // instead of one.
  expect([row.get('Comments'), row.getChildRowCount('ChildRevenue')]).toEqual(['second', lines + 1]);
});

test('stores a record as in the latest answer, whichever service sent it', async () => {
  const [row] = (await fetch()).getRows();
  const address = row && new services.RemoteDataProvider().findSelfLink(row);
  // Changes the record past the cache, so the copy stored from GraphQL is outdated until the REST
  // answer below replaces its values.
  await signedIn.handler.doFetch(String(address), 'PATCH', { WinProb: 1 }, await signedIn.handler.getRequestHeaders());
  const page = ['opportunities', LIST_VIEW, ['default'], {}, 'default', 0, 10, remote] as const;
  const latest = await new services.DataManager().fetchObjects(...page);
  // Answers with fewer fields don't change the ETag.
  const withoutEtags = ({ records, ...rest }: ReturnType<typeof valuesInList>) => ({
    ...rest,
    records: records.map(([, ...values]) => values),
  });
  const stored = await fetch({ isLocalRequest: true });
  expect(withoutEtags(valuesInList(stored))).toEqual(withoutEtags(valuesInList(latest)));
});

test("lists of values, sort orders and names of saved searches come from the service's description", async () => {
  const broker = services.DataBroker.getInstance();
  const stages = await services.LOVDataProvider.getInstance().getLovFromRemote('opportunities', 'StatusCode');
  expect(stages).toContainEqual(expect.objectContaining({ LookupCode: 'OPEN', Meaning: 'Open' }));
  expect(signedIn.server.requests.to('GET /crmRestApi/resources/latest/lookups')).toEqual([]);
  // OptyId drops out because it can't be sorted by, and RelevanceScore is added without a label.
  expect(await broker.getSortableFields('opportunities', [{ name: 'OptyId' }, { name: 'WinProb' }])).toEqual([
    { name: 'WinProb', label: 'Win probability' },
    { name: 'RelevanceScore' },
  ]);
  expect(await broker.getSavedsearchMatchedList(['tasks'], 'my overdue tasks')).toContainEqual(
    expect.objectContaining({ id: 'overdue-tasks' }),
  );
  expect(await broker.getSavedsearchMatchedList(['tasks'], 'upcoming appointments')).toEqual([]);
});

test('the search service answers searches and saved searches when GraphQL fails', async () => {
  signedIn.server.fail({ on: graphQLEndpoint, times: Number.POSITIVE_INFINITY, status: 503 });
  expect(valuesOf(await search('Adare Creamery', ['accounts', 'leads']), 'OrganizationName')).toContain(
    'Adare Creamery',
  );
  expect((await fetch({ savedSearchQueryId: 'won-opportunities' })).getRowCount()).toBeGreaterThan(0);
  // One query for the search and one for the saved search: neither is repeated before the search
  // service takes over.
  expect(sentQueries()).toHaveLength(2);
});

test.for([true, false])('offline, a saved search without results counts as loaded (GraphQL: %s)', async (enableGQL) => {
  const { resources } = sampleSeed;
  if (!resources.leads) throw new Error('The server has no leads');
  // Copies the seed with an empty list of leads, as changing the shared sampleSeed could affect
  // other tests.
  const { phone } = await connect({
    ...sampleSeed,
    resources: { ...resources, leads: { ...resources.leads, records: [] } },
  });
  await signIn({ enableGQL, graphQLApiKey: 'key of the test' });
  const run = (savedSearchQueryId: string, isLocalRequest: boolean) =>
    fetch({ resourceName: 'leads', savedSearchQueryId, isLocalRequest });
  await run('hot-leads', false);
  phone.network.goOffline();
  // Both have no rows, and only querySuccessful tells them apart: hot-leads was loaded as an empty
  // result, while all-leads was never requested online.
  expect([await run('hot-leads', true), await run('all-leads', true)]).toMatchObject([
    { rows: [], querySuccessful: true },
    { rows: [], querySuccessful: false },
  ]);
});
