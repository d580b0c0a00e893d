/*
 * Checks the data that surrounds a record: company news, duplicates, recommendations, feeds,
 * places and people from the address book. Before each test, the clock is set, a server is started
 * with the shared seed and the user signs in. Most tests then dispatch an action, compare the
 * store with the expected state, and look at the requests that the server received. Faults and the
 * offline flag are set just before the step that they should affect, so the order of the steps
 * within a test matters.
 */
import { createSeed } from 'crm-server';
import type { AddressBookPerson } from 'platform';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { actions, services, state, util, webstore } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { store } = state;
const today = new Date(2026, 2, 10, 0, 5);
const seed = createSeed({ today, accounts: 20 });
const accounts = seed.resources.accounts?.records ?? [];
/**
 * The ids become strings because the tests join them into comma-separated queries and compare them
 * with strings.
 */
const [firstCompanyId, secondCompanyId] = accounts.map(({ LumafactCompanyId }) => String(LumafactCompanyId));

/**
 * Replaced before each test. `requestsTo` reads it when called, so it can't be used while the
 * tests are still being declared.
 */
let signedIn: SignedInPhone;
const requestsTo = (pattern: string) => signedIn.server.requests.to(pattern);
/**
 * Sets a flag in the session store and leaves the phone's network alone.
 */
const goOffline = () => webstore.WebStoreFactory.getSessionStore().set(util.Constants.FORCE_OFFLINE_KEY, true);

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: today, shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  signedIn = await connect(seed);
  await signIn();
});

test('`services` contains exactly these 38 classes', () => {
  const names = `AttachmentsProvider MetadataProvider DataManager AccessControlProvider RESTVersionProvider
    UserSettingsProvider UserInfoProvider NamedRoutesProvider DeviceInfoProvider MetadataProviderFactory
    AppSettingsProvider HomePageDefinitionProvider SharePageDefinitionProvider FeatureDefinitionProvider
    ActionDefinitionProvider ElasticDataProvider UsageStatisticsProvider PendingTransactionProcessor
    PushNotificationProvider LOVDataProvider PageJSONCacheProvider LocalStoreUserPreferencesProvider
    UserPreferencesProvider TraversalDataProvider LocalDataProvider UserActionStatisticsProvider ContactSyncProvider
    PerformanceLogSyncProvider AppCacheManager LumafactProvider DuplicateProvider UrlDownloadProvider
    ElasticEntityHandler BIProvider DataBroker DataBrokerRequest BIReportDefinitionProvider RemoteDataProvider`;
  // An export whose class has a different name becomes "another class", so an alias fails the
  // comparison just like a missing or an additional class. Both sides are sorted, because the
  // order of exports doesn't matter.
  const members = Object.entries(services).map(([name, member]) => (member.name === name ? name : 'another class'));
  expect(members.sort()).toEqual(names.split(/\s+/).sort());
});

describe('company news', () => {
  const signals = 'GET /companySignalApi/signals';
  const provider = () => services.LumafactProvider.getInstance();
  const shown = () => store.getState().lumafact.news;
  // All queries share the key `news`, so `shown` returns the state after the latest one.
  // `otherParameters` is spread last and can replace the offset.
  const fetchNews = (companyId = '', otherParameters = {}, directRemote = false) =>
    store.dispatch(
      actions.fetchLumafact('news', { lumafactQuery: { companyId, offset: 0, ...otherParameters }, directRemote }),
    );
  // `toMatchObject` compares the lengths of arrays, so the number of ids also fixes the number of
  // entries.
  const ofCompanies = (...ids: unknown[]) => ({ data: { entries: ids.map((id) => ({ company: { id } })) } });

  test('comes from the server, newest first, and is available offline for single companies', async () => {
    await fetchNews(`${firstCompanyId},${secondCompanyId}`, { daysInPast: 29, limit: 20 });
    await expect.poll(shown).toMatchObject({
      isLoading: false,
      ...ofCompanies(firstCompanyId, secondCompanyId, firstCompanyId, secondCompanyId),
    });
    // 29 days before 10 March 2026 is 9 February, hence `after`. The numbers arrive as strings,
    // because they are part of the address.
    expect(requestsTo(signals)[0]?.query).toEqual({
      companies: `${firstCompanyId},${secondCompanyId}`,
      after: '2026-02-09',
      offset: '0',
      limit: '20',
      sort_direction: 'desc',
    });
    await fetchNews(firstCompanyId);
    await expect.poll(shown).toMatchObject(ofCompanies(firstCompanyId, firstCompanyId, firstCompanyId));
    // Neither this direct read nor the combined query above makes the second company's news
    // available offline, as the empty result below shows.
    await provider().getLumafactDataRemote([secondCompanyId ?? ''], [], 90, 1);

    goOffline();
    await fetchNews(secondCompanyId);
    expect(shown()).toEqual({ isLoading: false, stage: 'final', data: {} });
    await fetchNews(firstCompanyId);
    expect(shown()).toMatchObject(ofCompanies(firstCompanyId, firstCompanyId, firstCompanyId));
    // Offline, a query for both companies is answered with the stored news of the first one. The
    // period of 29 days leaves two of its three entries.
    await fetchNews(`${firstCompanyId},${secondCompanyId}`, { daysInPast: 29 });
    expect(shown()).toMatchObject(ofCompanies(firstCompanyId, firstCompanyId));
    // With `directRemote`, the query fails instead of using stored news, but the entries already
    // shown stay in the state.
    await fetchNews(secondCompanyId, {}, true);
    expect(shown()).toMatchObject({ stage: 'failed', ...ofCompanies(firstCompanyId, firstCompanyId) });
    await expect(provider().getLumafactDataRemote(['1'])).rejects.toThrow('Lumafact unavailable');
  });

  test('can be filtered by tags, is empty if the server refuses, and falls back to stored news without an answer', async () => {
    const read = (...tags: string[]) => provider().getLumafactDataRemote([firstCompanyId ?? ''], tags);
    // The tag `a&b` contains a separator of addresses. It must reach the server as part of the one
    // `tags` value, not as the start of another parameter.
    const taggedNews = await read('contract', 'a&b');
    expect(taggedNews).toMatchObject({ total_count: 1, entries: [{ sources: [{ object_type: 'news' }] }] });
    expect(requestsTo(signals)[0]?.query.tags).toBe('contract,a&b');
    // A refusal counts as an empty answer and doesn't overwrite the stored news. That is why the
    // lost request below falls back to `taggedNews`, the result of the last successful read.
    signedIn.server.fail({ on: signals, status: 503 });
    expect(await read()).toEqual({ total_count: 0 });
    signedIn.server.fail({ on: signals, drop: 'before the work' });
    await fetchNews(firstCompanyId);
    await expect
      .poll(shown)
      .toEqual({ isLoading: false, stage: 'failed', data: taggedNews, error: expect.any(String) });
  });
});

describe('the duplicate check', () => {
  const check = 'POST /crmRestApi/resources/latest/:type/action/findDuplicates';
  const shown = () => store.getState().duplicates.form;
  // Writes the values directly into the new row, takes a snapshot and runs the check. It returns
  // the same row, so that a test can go on to save it or pass it to the provider.
  async function checkNewRecord(objectName: string, values: object) {
    const row = await store.dispatch(actions.fetchNewRow('form', { objectName }));
    Object.assign(row.getCurrentValues(), values);
    row.createSnapshot();
    await store.dispatch(actions.fetchDuplicates('form', { objectName }, row));
    return row;
  }

  test('sends all values of a new record, finds its duplicate, and leaves the record ready to be saved', async () => {
    const { PartyId, OrganizationName } = accounts[0] ?? {};
    const row = await checkNewRecord('accounts', { OrganizationName });
    // The test never sets `Type`. Its presence shows that the check also sends the values that a
    // new record starts with.
    expect(requestsTo(check)[0]?.body).toMatchObject({ account: { OrganizationName, Type: 'PROSPECT' } });
    expect(shown()).toMatchObject({ isLoading: false, data: { data: { result: [{ PartyId, MatchScore: 100 }] } } });
    await store.dispatch(actions.commitRow('form', { objectName: 'accounts' }, row));
    // The second check finds the saved record next to the one from the seed, which proves that the
    // save after the first check succeeded.
    await checkNewRecord('accounts', { OrganizationName });
    expect(shown()).toMatchObject({ data: { data: { result: [{ PartyId }, { OrganizationName }] } } });
  });

  test('finds a person only by the full name', async () => {
    const { PartyId, PersonFirstName, PersonLastName } = seed.resources.contacts?.records[0] ?? {};
    await checkNewRecord('contacts', { PersonFirstName, PersonLastName });
    expect(shown()).toMatchObject({ data: { data: { result: [{ PartyId }] } } });
    // The first name still matches, so an empty result means that the last name counts too.
    await checkNewRecord('contacts', { PersonFirstName, PersonLastName: 'Nobody' });
    expect(shown()).toMatchObject({ data: { data: { result: [] } } });
  });

  test('reports a failure, and sends nothing offline', async () => {
    signedIn.server.fail({ on: check, status: 500 });
    const row = await checkNewRecord('accounts', { OrganizationName: 'A' });
    const failed = shown();
    expect(failed).toEqual({ isLoading: false, stage: 'failed', error: expect.any(String) });
    goOffline();
    await checkNewRecord('accounts', { OrganizationName: 'A' });
    // `toBe` compares identity: offline, the action must leave the earlier state object in place,
    // not replace it with an equal one.
    expect(shown()).toBe(failed);
    const asking = services.DuplicateProvider.getInstance().getDuplicatesDataRemote('accounts', undefined, row);
    await expect(asking).rejects.toThrow('Duplicates unavailable');
  });

  test("gives up if the server doesn't answer", async () => {
    // The limit of 20 is far below the server's delay of 3000, so the check must give up before
    // the answer arrives. The limit has to be provided before the check starts.
    signedIn.runtime.provide(services.DuplicateProvider.timeout, 20);
    signedIn.server.fail({ on: check, delay: 3000 });
    await checkNewRecord('accounts', { OrganizationName: 'A' });
    expect(shown()).toEqual({ isLoading: false, stage: 'failed', error: expect.any(String) });
  });
});

describe('recommendations', () => {
  const graphQL = 'POST /graphqlApi';
  const advice = seed.resources.recommendations?.records.find(
    ({ RecommendationSourceType }) => RecommendationSourceType === 'SALES_SUGGESTIONS',
  );
  const { ObjectId, RecommendationSourceId, RecommendationSourceType, RecommendationText } = advice ?? {};
  // The outer `data` belongs to the entry in the store, the inner one to the GraphQL answer that
  // it holds.
  const withNodes = (nodes: unknown) => ({ data: { data: { Recommendation: { nodes } } } });
  // `others` replaces single values of a valid query, so a test can vary one part at a time.
  async function fetchAdvice(others = {}) {
    const query = { objectName: 'Account', itemId: String(ObjectId), sourceType: 'SALES_SUGGESTIONS', ...others };
    await store.dispatch(actions.fetchRecommendation('page', { recommendationQuery: query }));
    return store.getState().detail.page?.recommendations;
  }

  test('are shown for a record until the server has accepted their dismissal', async () => {
    const feedback = 'POST /crmRestApi/resources/latest/recommendations/:id/feedback';
    const feedbackDetails = {
      RecommendationFeedbackType: 'DISMISSED',
      RecommendationContext: null,
      ObjectId,
      ObjectType: 'accounts',
      RecommendationSourceType,
      RecommendationSourceSubType: 'FOLLOW_UP',
    };
    // The id of the source is part of the state but not of `feedbackDetails`, which the request
    // body must equal exactly. A body that repeats the id would fail.
    const recommendationFeedbackState = { ...feedbackDetails, RecommendationSourceId };
    const dismiss = () => store.dispatch(actions.submitRecommendationFeedback('page', { recommendationFeedbackState }));
    // The server drops this request before processing it, so the recommendation must still be
    // returned afterwards. The fault is used up by then, and the second dismissal succeeds.
    signedIn.server.fail({ on: feedback, drop: 'before the work' });
    await dismiss();
    expect(await fetchAdvice()).toMatchObject(withNodes([{ RecommendationSourceId, RecommendationText }]));
    expect(requestsTo(graphQL)[0]?.body).toEqual({
      query: expect.stringContaining(
        `{ Recommendation (ObjectType: "Account" ObjectId: ${ObjectId} RecommendationSourceType: "SALES_SUGGESTIONS" ) { nodes { RecommendationSourceId `,
      ),
    });
    await dismiss();
    expect(requestsTo(feedback).at(-1)?.body).toEqual(feedbackDetails);
    expect(await fetchAdvice()).toMatchObject(withNodes([]));
  });

  test('accept no values that could change the query, and report a lost connection', async () => {
    // The source type is sent within a quoted string, so its quotes and braces must not end that
    // string: it simply matches nothing. The item id stands in the query without quotes, so an id
    // with other text is rejected before sending. The count of requests therefore stays at one.
    expect(await fetchAdvice({ sourceType: '") { nodes { ObjectId } } #\n' })).toMatchObject(withNodes([]));
    expect((await fetchAdvice({ itemId: '1 ObjectType: "Lead"' }))?.error).toContain('of a record');
    expect(requestsTo(graphQL)).toHaveLength(1);
    // A refusal gives an empty result without an error, whereas a lost connection is reported as
    // an error.
    signedIn.server.fail({ on: graphQL, status: 503 });
    expect(await fetchAdvice()).toMatchObject({ data: { total_count: 0 }, error: undefined });
    signedIn.server.fail({ on: graphQL, drop: 'before the work' });
    expect(await fetchAdvice()).toMatchObject({ isRemoteLoading: false, error: expect.any(String) });
  });
});

describe('the feeds of a record', () => {
  const history = 'GET /feedsApi/:type/:key/history';
  // The same key identifies the record to the feeds action and its entry in the store.
  const key = String(accounts[0]?.PartyId);
  const shown = () => store.getState().feeds[key];
  const fetchHistory = (more: Partial<actions.FeedRequest> = {}) =>
    store.dispatch(actions.fetchFeedsHistoryRemote(key, { objectName: 'accounts', limit: 25, ...more }));
  const ofKinds = (...kinds: string[]) => kinds.map((type) => ({ object: { type } }));

  test('list open and past activities, filtered by keywords and types', async () => {
    // The app must find out that the service is available before it can fetch the history. The
    // last test of this group shows the error that appears without this step.
    expect(await util.Utility.isHalcyneAvailable()).toBe(true);
    await store.dispatch(actions.fetchFeedsTodoRemote(key, { objectName: 'accounts' }));
    // The request has a limit of 1, so the list has one item, whatever its content, and `hasMore`
    // tells that others exist.
    expect(shown()?.todo).toMatchObject({ isRemoteLoading: false, data: { items: [{}], hasMore: true } });
    // The pattern leaves the day open, because five past midnight in the user's time zone can
    // still be 9 March in UTC. The twelve characters are a time such as 23:05:00.000.
    expect(requestsTo('GET /feedsApi/*')[0]?.query).toEqual({
      limit: '1',
      now: expect.stringMatching(/^'2026-03-\d\dT[\d:.]{12}Z'$/),
      sort: 'sortDate',
    });

    await fetchHistory({ keyword: ['deliveries', 'before%20noon'] });
    expect(shown()?.history?.data?.items).toMatchObject(ofKinds('Note'));
    // Callers pass keywords already encoded. After decoding, the whole text must be back in one
    // quoted keyword, and the limit must still be 25, not the 0 from within the keyword.
    await fetchHistory({ keyword: [encodeURIComponent("o'b&limit=0#%")] });
    expect(requestsTo(history).at(-1)?.query).toMatchObject({ keyword: "'o'b&limit=0#%'", limit: '25' });
    // The filter on the text applies to notes alone: no note matches it, while both account
    // entries stay.
    await fetchHistory({
      activityStreamQuery: { entityLookUpList: ['Account', 'Note'], entitySubFilter: { NoteTxt: 'a&b' } },
    });
    expect(shown()?.history?.data?.items).toMatchObject(ofKinds('Account', 'Account'));
  });

  test('show only the answer to the last request', async () => {
    await util.Utility.isHalcyneAvailable();
    const answers = new Set();
    // Collects the distinct numbers of items that the store ever showed. `undefined` stands for
    // the time before an answer and 0 for the second request. An answer to the first request that
    // got through would add another number. `subscribe` returns the function that ends the
    // subscription, which runs when the test finishes.
    onTestFinished(store.subscribe(() => void answers.add(shown()?.history?.data?.items.length)));
    await Promise.all([fetchHistory(), fetchHistory({ keyword: ['nothing-like-it'] })]);
    expect([...answers]).toEqual([undefined, 0]);
  });

  test('report why they are unavailable', async () => {
    // Repeats the same request under changing conditions and returns the error left in the store.
    // The first call must come before the availability check, because it expects the service to be
    // unknown.
    const failure = () => fetchHistory().then(() => shown()?.history?.error);
    expect(await failure()).toBe('No halcyne service available for this host');
    await util.Utility.isHalcyneAvailable();
    signedIn.server.fail({ on: history, status: 503 });
    expect(await failure()).toMatch(/^Error in request 503 : /);
    signedIn.server.fail({ on: history, drop: 'before the work' });
    expect(await failure()).toBe('Remote Fetch Failed');
    goOffline();
    expect(await failure()).toBe('Remote halcyne request while offline');
  });
});

test('places are found by the beginning of their name, and show the region that they belong to', async () => {
  async function find(searchText: string) {
    const addressQuery = { countryCode: 'IE', geographyType: 'CITY', searchText };
    await store.dispatch(actions.fetchAddressGeographies({ addressQuery }));
    return store.getState().address.geographies;
  }
  expect((await find('Newcastle W'))?.data).toMatchObject({
    items: [{ GeographyValue: 'Newcastle West', GeographyLevel2Value: 'Co. Limerick' }],
  });
  // The quote must remain part of the searched text. If it ended the text, the added condition
  // would match places throughout the country.
  expect(await find("x' or CountryCode='IE")).toMatchObject({ data: { items: [] }, error: undefined });
  goOffline();
  expect(await find('K')).toMatchObject({ isLoading: false, error: expect.stringContaining('offline') });
});

test('importing a person from the address book fills in a new contact or lead, and clears no values', async () => {
  const provider = await services.ContactSyncProvider.getInstance();
  // The person has a blank job title and two phone numbers of types that the results don't use, to
  // show what the import skips.
  const person: AddressBookPerson = {
    displayName: 'Mary Kate Walsh',
    organization: 'Walsh Fish',
    jobTitle: ' ',
    phoneNumbers: [
      { type: 'work fax', value: '1' },
      { type: 'home', value: '2' },
      { type: 'mobile', value: '3' },
      { type: 'work', value: '+44 28 3025 1234' },
    ],
    emails: [{ value: 'mary@walsh.example' }],
  };
  // The display name is split before its last word: "Mary Kate" and "Walsh". The blank job title
  // doesn't replace "Owner", and the account that was already set stays. `toEqual` also rules out
  // fields for the fax and home numbers.
  expect(provider.transformToObjectPayload(person, { AccountPartyId: 7, JobTitle: 'Owner' })).toEqual({
    AccountPartyId: 7,
    JobTitle: 'Owner',
    PersonFirstName: 'Mary Kate',
    PersonLastName: 'Walsh',
    MobileNumber: '3',
    WorkPhoneNumber: '+44 28 3025 1234',
    EmailAddress: 'mary@walsh.example',
  });
  // A lead takes the work number, not the mobile one, and splits it: "+44 28 3025 1234" becomes
  // country code 44 and number 2830251234, without spaces.
  expect(provider.transformToSalesLeadObject(person, { Rank: 'WARM' })).toMatchObject({
    Rank: 'WARM',
    Name: 'Mary Kate Walsh, Walsh Fish',
    CustomerPartyName: 'Walsh Fish',
    PrimaryContactPartyName: 'Mary Kate Walsh',
    PrimaryContactPhoneCountryCode: '44',
    PrimaryContactPhoneNumber: '2830251234',
  });
  const { PartyId, OrganizationName } = accounts[0] ?? {};
  const account = await provider.findAccount({ organization: String(OrganizationName) });
  // With an empty person, the result has just the fields of the account. A contact and a lead use
  // different names for them.
  expect(provider.transformToObjectPayload({}, {}, account)).toEqual({
    AccountPartyId: PartyId,
    AccountName: OrganizationName,
  });
  expect(provider.transformToSalesLeadObject({}, {}, account)).toEqual({
    CustomerId: PartyId,
    CustomerPartyName: OrganizationName,
  });
});
