/*
 * Tests reports and saved-search charts from the dispatched action to the state that a page would
 * show. Each test connects a fresh phone and server and signs in; expected amounts are computed
 * from the server's seed records rather than written down. Faults set on the server and a forced
 * offline flag then show when stored rows replace an answer and when an error appears instead.
 * Most results land under the same state key, so a result has to be read before the next fetch
 * starts.
 */
import { sampleSeed } from 'crm-server';
import { toCompanyCurrency } from 'definition';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { actions, log, services, state, util, webstore } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { store } = state;
const recordsOf = (resource: string) => sampleSeed.resources[resource]?.records ?? [];
const openDeals = recordsOf('opportunities').filter(({ StatusCode }) => StatusCode === 'OPEN');
/**
 * Deals can be in different currencies, so each amount is converted before it is added.
 */
const sumOf = (deals: typeof openDeals) =>
  deals.reduce((sum, { Revenue, CurrencyCode }) => sum + toCompanyCurrency(Revenue, CurrencyCode), 0);

let signedIn: SignedInPhone;
const provider = () => services.BIProvider.getInstance();
const requestsTo = (pattern: string) => signedIn.server.requests.to(pattern);
/**
 * Sets a flag in the session store and leaves the phone's simulated network as it is.
 */
const goOffline = () => webstore.WebStoreFactory.getSessionStore().set(util.Constants.FORCE_OFFLINE_KEY, true);

beforeEach(async () => {
  signedIn = await connect();
  await signIn();
});

describe('the report service', () => {
  const path = '/shared/Sales/Pipeline by stage';
  const [logOn, query] = ['GET /reportApi/wykSession/logon', 'POST /reportApi/xmlquery'];
  // The id becomes the right-hand side of an equality on the deal's account, so each id makes a
  // different filter and a separately stored report.
  const accountFilter = (id: unknown) =>
    `![CDATA[ <wykx:expr xsi:type="wykx:comparison" op="equal"><wykx:expr xsi:type="wykx:sqlExpression">"Opportunity"."TargetPartyId"</wykx:expr><wykx:expr xsi:type="xsd:string">${id}</wykx:expr></wykx:expr> ]]`;
  // Without arguments the filter list is empty and the whole report is fetched. The returned state
  // holds either data or an error, because a failed report is recorded there.
  async function run(...filterExpressions: string[]) {
    await store.dispatch(actions.fetchBIReport('page', { biQuery: { path, filterExpressions } }));
    return store.getState().bi.page;
  }

  test('runs reports after one logon, and stores each with its filter for offline use', async () => {
    // Both calls start before any logon has finished. The count of one logon further down
    // therefore also proves that simultaneous requests share it.
    await Promise.all([provider().getBICatalogRemote('/shared'), provider().getBIReportRemote(path)]);
    // The filter takes the account of an existing open deal, so the filtered report has at least
    // one row.
    const [all, filter] = [await run(), accountFilter(openDeals[0]?.TargetPartyId)];
    const qualifying = openDeals.filter(({ SalesStage }) => SalesStage === 'QUALIFICATION');
    expect(all?.data).toMatchObject({
      Rows: expect.arrayContaining([{ Column0: expect.stringMatching(/^Qualif/), Column1: `${sumOf(qualifying)}` }]),
      metadata: { Column1: { 'wyk-sql:columnID': 'c1', 'wyk-sql:columnHeading': 'Amount' } },
    });
    const filteredReport = await run(filter);
    expect(filteredReport).toMatchObject({ data: { Rows: expect.arrayContaining([expect.anything()]) } });
    // The two reports have to differ, or the offline comparison below couldn't tell whether the
    // filter is part of what a stored report is found by.
    expect(filteredReport).not.toEqual(all);
    expect(requestsTo(logOn)).toHaveLength(1);

    goOffline();
    // The array elements are awaited one after the other, which matters because both runs write to
    // the same state key.
    expect([await run(), await run(filter)]).toEqual([all, filteredReport]);
    // No report was fetched for account 1, so there are no stored rows to fall back on and the
    // error surfaces.
    expect((await run(accountFilter(1)))?.error).toBe('BI unavailable');
  });

  test('lists its folders, also offline', async () => {
    const folders = await provider().getBICatalogRemote('/shared');
    expect(folders).toMatchObject({ Rows: [{ caption: 'Sales', type: 'Folder' }, { caption: 'Marketing' }] });
    expect(await provider().getBICatalogRemote('/shared/Sales', 'stage')).toMatchObject({ Rows: [{ path }] });
    // A search text is sent as a mask with a leading asterisk, so "stage" becomes "*stage";
    // without a text the mask is empty.
    expect(requestsTo('POST /reportApi/webcatalog/getitems')).toMatchObject([
      { body: { mask: '' } },
      { body: { mask: '*stage' } },
    ]);
    goOffline();
    expect(await provider().getBICatalogLocal('/shared')).toEqual(folders);
    // Neither Sales nor Marketing matches the text, so the local catalog has to answer with no
    // rows instead of all the stored folders.
    expect(await provider().getBICatalogLocal('/shared', 'stage')).toEqual({ Rows: [] });
    await expect(provider().getBICatalogRemote('/shared')).rejects.toThrow('BI unavailable');
  });

  test('keeps its token out of the log of sent requests', async () => {
    // Payload logging has to be on before the report runs, as the test needs the request to appear
    // in the log.
    webstore.WebStoreFactory.getLocalStore().set('dev_settings', { enableUrlPayloadLogging: true });
    const warn = vi.spyOn(log.VKCoreLogger.getLogger(), 'warn');
    await run();
    // Finding the path proves that the request was logged. Without this check the next one would
    // also pass for an empty log.
    expect(warn.mock.calls.join()).toContain(path);
    expect(warn.mock.calls.join()).not.toContain(provider().getBISessionToken());
  });

  test('discards a report that arrives after its user has signed out', async () => {
    const answer = holdAnswer(signedIn.runtime, 'POST', '/xmlquery');
    // With allSettled the test goes on whether the late report resolves or rejects, and a
    // rejection during the sign-out isn't left unhandled.
    const lateReport = Promise.allSettled([provider().getBIReportRemote(path)]);
    // The sign-out may start only once the request has reached the server; otherwise there would
    // be no late answer to discard.
    await answer.arrived;
    await util.Utility.syncAndFlushAll();
    await signIn();
    answer.release();
    await lateReport;
    // The report was requested in the earlier session, so the new one must find nothing stored
    // under its path.
    expect(await provider().getBIReportLocal(path)).toEqual({ Rows: [] });
  });

  test('logs on again when the token has expired, and reports a failing server', async () => {
    // The order of the steps matters: no report has succeeded yet, so the two failures can't be
    // covered up by stored rows.
    signedIn.server.fail({ on: logOn, status: 503 });
    expect((await run())?.error).toBeDefined();
    signedIn.server.fail({ on: query, status: 500 });
    expect(await run()).toMatchObject({ stage: 'failed', error: expect.stringContaining('500') });
    // Replaces the token with one the server doesn't know. The next run has to end with rows all
    // the same, which takes a new logon.
    provider().setBISessionToken('of yesterday');
    expect(await run()).toMatchObject({ stage: 'final', data: { Rows: expect.arrayContaining([expect.anything()]) } });
    // Two refusals are needed because a single one could be cured by logging on again and
    // repeating the query. The filter for account 1 has no stored rows, whereas the unfiltered
    // report was stored a moment ago and would hide the error.
    signedIn.server.fail({ on: query, status: 403, times: 2 });
    expect((await run(accountFilter(1)))?.error).toContain('403');
  });

  test.for([{ status: 500 }, { drop: 'before the work' as const }])(
    'shows the last stored rows of a report after %j',
    async (fault) => {
      // The first run has to succeed, since it stores the rows that are expected after the fault.
      const good = await run();
      signedIn.server.fail({ on: query, ...fault });
      expect(await run()).toEqual(good);
    },
  );
});

describe('the chart of a saved search', () => {
  const search = 'POST /searchApi/search';
  const entity = { name: 'Opportunity', resourceName: 'opportunities' };
  // The roles are spread after the entity, so a caller can replace it, as the test with an empty
  // entity does.
  async function fetchChart(roles: object, path = 'open-opportunities') {
    const chartConfig = JSON.stringify({ entity, ...roles });
    await store.dispatch(actions.fetchSSReport('page', { biQuery: { path, chartConfig, chartType: 'CRV_BAR' } }));
    return store.getState().bi.page;
  }
  const withPoint = (point: object) => ({ data: { data: { chartData: expect.arrayContaining([point]) } } });

  test('is available for the report cards of the home page', async () => {
    const query = {
      name: ['default'],
      params: { ReportConfigNumber: '1001,1002,1003' },
      dynamicParams: [{ id: 'DatasourceType', operator: 'equals', value: 'CRV_SAVED_SEARCH' }],
    };
    await store.dispatch(actions.fetch('charts', { objectName: 'dataVisualizationConfigs', useElastic: false, query }));
    const configs = () => store.getState().list.charts?.data?.getRows() ?? [];
    // Three numbers are requested but two are expected, as the query also demands the saved-search
    // source type. Polling allows for rows that reach the list after the dispatch has resolved.
    await expect.poll(() => configs().map((row) => row.get('ReportConfigNumber'))).toEqual(['1001', '1002']);
    for (const row of configs()) {
      const text = (name: string) => String(row.get(name));
      const biQuery = {
        path: text('DatasourceIdentifier'),
        chartConfig: text('ChartConfigData'),
        chartType: text('ChartType'),
      };
      // Each chart is stored under its own number, which is why the checks below read bi[1001] and
      // bi[1002].
      await store.dispatch(actions.fetchSSReport(text('ReportConfigNumber'), { biQuery }));
    }

    expect(store.getState().bi[1001]).toMatchObject(
      withPoint({
        group: expect.stringMatching(/^Qualif/),
        series: '',
        value: sumOf(openDeals.filter(({ SalesStage }) => SalesStage === 'QUALIFICATION')),
        id: 'QUALIFICATION',
        attribute: 'SalesStage',
        attributeLabel: 'Stage',
        qCriteria: [{ attribute: 'SalesStage', op: '$eq', value: 'QUALIFICATION' }],
      }),
    );
    const hot = recordsOf('leads').filter(({ Rank }) => Rank === 'HOT');
    expect(store.getState().bi[1002]).toMatchObject(
      withPoint(expect.objectContaining({ series: 'Hot', value: hot.length })),
    );
    const metric = { attribute: 'Revenue', metric: 'sum' };
    // The limit of 0 asks for totals without records. Deals without a stage fall outside the terms
    // aggregation, so a second aggregation collects them, and both carry the sum of the revenue.
    expect(requestsTo(search)[0]?.body).toMatchObject({
      entity: 'Opportunity',
      copiedFrom: 'open-opportunities',
      limit: 0,
      keywords: null,
      aggregations: {
        SalesStage: { terms: { maxNumberOfBuckets: 100 }, topHits: 1, metrics: { Revenue: metric } },
        SalesStage_missing: { missing: { attribute: 'SalesStage' }, metrics: { Revenue: metric } },
        metrics: metric,
      },
    });
  });

  // Amounts are grouped into ranges, and the point carries the condition that selects its range.
  // Open deals have no reason for being won or lost, so all of them are counted under "None".
  test.for([
    { by: 'Revenue', point: { id: 'Under 10,000', qCriteria: [{ attribute: 'Revenue', op: '$lt', value: 10_000 }] } },
    { by: 'EffectiveDate', point: { group: 'Later' } },
    { by: 'ReasonWonLostCode', point: { group: 'None', value: openDeals.length } },
  ])('groups by $by', async ({ by, point }) => {
    expect(await fetchChart({ group: { columnId: by } })).toMatchObject(withPoint(expect.objectContaining(point)));
  });

  test('labels its parts, and leaves out empty groups and conditions that the search already has', async () => {
    // The same object is passed to each fetch because the provider writes the labels into it,
    // which is checked below.
    const roles = { entity, series: { columnId: 'StatusCode' }, value: { columnId: 'count' } };
    const fetchPieChart = async () =>
      (await provider().getSSReportRemote('opportunities', 'won-opportunities', roles, 'CRV_PIE')).data;
    const won = { attribute: 'StatusCode', op: '$eq', value: 'WON' };
    // The full bucket repeats the condition on WON that the saved search already has. The point
    // expected below therefore has no criteria of its own, and LOST disappears because its count
    // is 0.
    const [empty, full] = [
      { key: 'LOST', count: 0 },
      { key: 'WON', count: 2, q: { op: '$and', criteria: [won] } },
    ];
    // A fault with status 200 replaces the server's real answer with a prepared one.
    const answerWith = (aggregation: object) =>
      signedIn.server.fail({
        on: search,
        status: 200,
        body: JSON.parse(JSON.stringify({ aggregations: [aggregation] })),
      });
    answerWith({ StatusCode_missing: { buckets: [empty, full] } });
    expect(await fetchPieChart()).toHaveProperty('chartData', [
      { series: 'WON', value: 2, id: 'WON', attribute: 'StatusCode', attributeLabel: 'Status' },
    ]);
    expect(roles).toMatchObject({ series: { paramValue: 'Status' }, value: { paramValue: 'count' } });
    // When the only bucket is empty, the chart data is absent altogether, not an empty array.
    answerWith({ StatusCode: { buckets: [empty] } });
    expect(await fetchPieChart()).not.toHaveProperty('chartData');
  });

  test("reports why it can't be drawn", async () => {
    const group = { columnId: 'SalesStage' };
    expect((await fetchChart({ group }, 'gone'))?.error).toContain('Saved search queryuuid is incorrect');
    expect((await fetchChart({ group: { columnId: 'Colour' } }))?.error).toContain('Group by field');
    expect((await fetchChart({ group: { columnId: 'OptyId' } }))?.error).toContain('cannot be grouped');
    expect((await fetchChart({ group, entity: {} }))?.error).toContain('no object type');
    // The four configurations above have to be rejected before anything is sent, so this check
    // must stay ahead of the failing search below.
    expect(requestsTo(search)).toEqual([]);
    signedIn.server.fail({ on: search, status: 500 });
    expect(await fetchChart({ group })).toMatchObject({ isLoading: false, error: expect.any(String) });
    goOffline();
    expect((await fetchChart({ group }))?.error).toBe('Elastic Server unavailable');
  });
});
