/*
 * Checks the GraphQL provider from its public methods down to the HTTP requests, against a
 * simulated phone. Before each test, a new phone gets an answer function that records each request
 * in requests and looks up its path in answers, and startApp then loads the sample data and
 * fetches the provider. The tests change the answers, the clock or the timeout to cause failures,
 * delays and new definitions. They then compare the returned values, and often the recorded
 * requests, with what they expect.
 */
import type { HttpResponse } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Constants } from '../../constants/index.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { sampleLibrary } from '../../model/library.testing.ts';
import { startSample } from '../../offline/database.testing.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { readDocument } from './describeDocuments.ts';
import { DescribedTypes } from './describedTypes.ts';
import { GQLDataProvider } from './gqlDataProvider.ts';

/**
 * Only the first search has a condition and only the second has a sort order, so a test can tell
 * from the query text which one was used.
 */
const searches = [
  { queryUuid: 'open', name: 'Open', query: { attribute: 'Status', op: '$eq', value: 'OPEN' } },
  { queryUuid: 'all', name: 'All', sort: [{ attribute: 'Name', direction: 'ascending' }] },
];

/**
 * The empty plural makes the label fall back to the title. In the mapping of Region, an entry's
 * position is that of a country and its numbers are positions in Region's own list: "(US" comes
 * second, so [2, 1] stands for Utah and Ohio. The open bracket would break a lookup that used the
 * value as a regular expression.
 */
const describe = {
  version: 'v1',
  definitions: {
    deals: {
      title: 'Deal',
      'x-titlePlural': '',
      'x-gqlTypeName': 'Deal',
      'x-icon': 'pipeline',
      'x-savedSearches': searches,
      properties: {
        Status: { enum: ['OPEN'] },
        Country: { enum: ['DE', '(US'] },
        Region: {
          enum: ['Bavaria', 'Ohio', 'Utah'],
          'x-parentChoiceList': 'Country',
          'x-choiceListMapping': [[0], [2, 1]],
        },
        Note: { items: { properties: { Rank: { enum: [1, 2] } } } },
      },
    },
  },
};

let phone: SimulatedPhone;
let provider: GQLDataProvider;
/**
 * Keyed by the part of the URL after graphqlApi, which is empty for the queries themselves. The
 * answer function reads this variable at each request, so a test can change entries or replace the
 * whole object.
 */
let answers: Record<string, Partial<HttpResponse>>;
let requests: { readonly path: string; readonly body: string }[];

async function startApp(): Promise<void> {
  await startSample(phone, sampleLibrary);
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  WebStoreFactory.getSessionStore().set('host', 'crm.test');
  // Has to be fetched again after each start, because getInstance asks the runtime that is current
  // at that time.
  provider = GQLDataProvider.getInstance();
}

beforeEach(async () => {
  phone = new SimulatedPhone();
  // The second path names the version the client already has, and 304 tells it that nothing has
  // changed.
  answers = { '/describe?type=deals': { data: describe }, '/describe/v1?type=deals': { status: 304 } };
  requests = [];
  phone.http.answer(({ url, data }) => {
    const path = url.replace(/.*graphqlApi/, '');
    requests.push({ path, body: JSON.stringify(data) });
    // A path without an answer fails, so a request that a test didn't expect can't succeed
    // unnoticed.
    return answers[path] ?? { status: 503 };
  });
  await startApp();
});

afterEach(() => {
  Runtime.current.end();
});

test('overlapping loads share one request, and its failure', async () => {
  answers = {};
  // Both calls start before either has finished. allSettled keeps both outcomes, where Promise.all
  // would stop at the first rejection.
  const outcomes = await Promise.allSettled([provider.loadGQLDescribe(), provider.loadGQLDescribe()]);
  expect([requests.length, ...outcomes.map(({ status }) => status)]).toEqual([1, 'rejected', 'rejected']);
  await expect(provider.getType('deals')).rejects.toThrow('Load TypeDefinition Failed');
  // The same failure rejects in getType but becomes undefined here, because
  // updateDescribeFromServer catches it.
  expect(await provider.updateDescribeFromServer()).toBeUndefined();
});

test('reads types and saved searches offline after a restart, and later only asks the server for changes', async () => {
  expect(await provider.getType('deals')).toMatchObject({ label: 'Deal', gqlTypeName: 'Deal', 'x-icon': 'pipeline' });
  // getType can resolve before the description is stored. Killing the phone without this wait
  // could lose the document that the offline part reads.
  await expect.poll(() => readDocument('describe'), { timeout: 10_000 }).toBeDefined();
  phone.kill();
  await startApp();
  phone.network.goOffline();
  expect((await provider.getType('deals')).labelSingular).toBe('Deal');
  expect(await provider.getSavedSearchList('deals')).toMatchObject([
    { id: 'open', default: true },
    { id: 'all', default: false },
  ]);
  phone.network.goOnline();
  // The 304 answer has no data, so the returned description must be the one stored on the phone.
  expect(await provider.updateDescribeFromServer()).toMatchObject(describe);
  expect(requests.map(({ path }) => path)).toEqual(['/describe?type=deals', '/describe/v1?type=deals']);
});

test('fetches the texts in a new language even if nothing else has changed', async () => {
  await provider.getType('deals');
  const { deals } = describe.definitions;
  // Only the path without a version gets the German title, and the path with v1 would still answer
  // 304. The test therefore passes only if the client leaves out the version after a change of
  // language.
  answers['/describe?type=deals'] = { data: { ...describe, definitions: { deals: { ...deals, title: 'Geschäft' } } } };
  WebStoreFactory.getLocalStore().set(Constants.USER_LOCALE, 'de');
  expect((await provider.getType('deals')).labelSingular).toBe('Geschäft');
});

test('stops waiting for a lost response, and still uses one that arrives late', async () => {
  // Set by the answer function below to the resolver of the latest request, so that the test
  // decides when the response arrives.
  let respond = (_answer: Partial<HttpResponse>) => {};
  phone.http.answer(
    () =>
      new Promise((resolve) => {
        respond = resolve;
      }),
  );
  Runtime.current.provide(DescribedTypes.timeout, 0);
  // Turns a rejection into text, so that poll can compare both outcomes as values.
  const readType = () => provider.getType('deals').catch(String);
  expect(await readType()).toContain('Load TypeDefinition Failed');
  respond({ data: describe });
  await expect.poll(readType).toMatchObject({ label: 'Deal' });
});

test('fetches saved searches again on demand, and keeps them if that fails', async () => {
  await provider.loadGQLDescribe();
  // The path for saved searches has no answer yet, so this request fails and the two searches from
  // the description remain.
  expect(await provider.getSavedSearchList('deals', false)).toHaveLength(2);
  answers['/describe?props=savedSearch&type=deals'] = { data: { definitions: { deals: { 'x-savedSearches': [] } } } };
  expect(await provider.getSavedSearchList('deals', false)).toEqual([]);
  // Reads the cache this time, which shows that the empty list has replaced the earlier one. An
  // empty list is a valid result and not a failure.
  expect(await provider.getSavedSearchList('deals')).toEqual([]);
});

test('uses the new criteria of a changed saved search after a few minutes', async () => {
  await provider.loadGQLDescribe();
  const query = { attribute: 'Status', op: '$eq', value: 'WON' };
  const changed = { deals: { 'x-savedSearches': [{ queryUuid: 'open', name: 'Open', query }] } };
  answers['/describe?props=savedSearch&type=deals'] = { data: { definitions: changed } };
  answers[''] = { data: { data: { deals: { nodes: [] } } } };
  const run = async (offset = 0) => {
    // The offset is the seventh argument, so the unused sort, criteria and search text must be
    // filled with undefined.
    await provider.getSavedSearchResultRemote('deals', 'open', 50, undefined, undefined, undefined, offset);
    return requests.at(-1)?.body;
  };
  expect(await run()).toContain('OPEN');
  // From here on the clock stands still at six minutes ahead, which is enough for the loaded
  // definitions to count as old.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 6 * 60_000);
  try {
    // Further pages must use the same criteria as the first one.
    expect(await run(50)).toContain('OPEN');
    // Two first pages at the same time both wait for the new definition, yet the check below finds
    // a single request for it.
    expect(await Promise.all([run(), run()])).toEqual(Array(2).fill(expect.stringContaining('WON')));
    expect(requests.filter(({ path }) => path.includes('savedSearch'))).toHaveLength(1);
  } finally {
    clock.mockRestore();
  }
});

test('waits only once for a lost response about changed saved searches', async () => {
  await provider.loadGQLDescribe();
  const emptyResult = { data: { data: { deals: { nodes: [] } } } };
  // The request for saved searches never gets a response, while the queries are still answered.
  phone.http.answer(({ url }) => (url.includes('savedSearch') ? new Promise(() => {}) : emptyResult));
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 6 * 60_000);
  const run = () => provider.getSavedSearchResultRemote('deals', 'open', 50);
  try {
    Runtime.current.provide(DescribedTypes.timeout, 0);
    expect(await run()).toBeDefined();
    // With this long limit, a second wait for the same response would hang the test. It passes
    // only if the second run goes ahead with the definition it has.
    Runtime.current.provide(DescribedTypes.timeout, 600_000);
    expect(await run()).toBeDefined();
  } finally {
    clock.mockRestore();
  }
});

test.for([
  ['Note.Rank', undefined, [1, 2]],
  ['Region', '(US', ['Utah', 'Ohio']],
  ['Region', undefined, ['Bavaria']],
  ['Status', undefined, 'none'],
  ['Nothing.Rank', undefined, 'none'],
] as const)('returns the choices of %s for the parent value %s', async ([path, parent, choices]) => {
  // getLov rejects without a reason if there are no choices, so the undefined reason is turned
  // into a text that the table can name.
  expect(await provider.getLov('deals', path, parent).catch((reason: unknown) => reason ?? 'none')).toEqual(choices);
});

test('returns the stored list of a saved search after its records were fetched in detail', async () => {
  await provider.loadGQLDescribe();
  answers[''] = { data: { data: { deals: { nodes: [{ DealId: 7, Note: { nodes: [{ NoteId: 1 }] } }] } } } };
  await provider.getSavedSearchResultRemoteWithDetailShapeForTraversal('deals', 'all', 50);
  // The sort order comes from the saved search, since the call passes none. The nested Note fields
  // show that whole records are requested.
  expect(requests.at(-1)?.body).toMatch(/deals:Deal\(limit:50,sort:\{Name:asc\}\).*,Note\{nodes\{NoteId,Text,Rank\}\}/);
  // Reads only what the detailed fetch has stored, including the number of child rows.
  const rows = (await provider.getSavedSearchResultLocal('deals', 'all', 50)).getRows();
  expect(rows.map((row) => [row.get('DealId'), row.getChildRowCount('Note')])).toEqual([[7, 1]]);
});

test('returns undefined for a refused query, and logs all reasons', async () => {
  await provider.loadGQLDescribe();
  const logError = vi.spyOn(VKCoreLogger.getLogger(), 'error');
  // The service reports a refused query in the body of a successful response, so the status alone
  // doesn't show the failure.
  answers[''] = { data: { errors: [{ message: 'Too deep' }, { message: 'Too wide' }] } };
  expect(await provider.getSavedSearchResultRemote('deals', 'open', 50)).toBeUndefined();
  // The unknown resource is logged and left out, and the search still runs for deals. That is why
  // the log has one entry more than there are failed calls.
  expect(await provider.globalSearch('pump', ['deals', 'unknown'])).toBeUndefined();
  expect(logError.mock.calls.map((call) => call.join(''))).toEqual([
    expect.stringContaining('remote saved search for "Deal<Open>",\n (1) Too deep,\n (2) Too wide'),
    expect.stringContaining('xxx Err for unknown: '),
    expect.stringMatching(/^Execute Global Search by GQL failed\..*remote global search,\n \(1\) Too deep/),
  ]);
});

// The calls are wrapped in functions because provider is only set in beforeEach, after this table
// has been built.
test.for([
  ['types', () => provider.updateDescribeFromServer()],
  ['saved searches', () => provider.getSaveSearchDefinition('deals', false)],
  ['records', () => provider.getSavedSearchResultRemote('deals', 'all', 50)],
] as const)('discards %s that arrive after the user has signed out', async ([, fetchData]) => {
  await provider.loadGQLDescribe();
  // Signs the user out between the request and its response. The one answer contains types, saved
  // searches and records, so each case would find usable data if it didn't check the user.
  phone.http.answer(() => {
    Runtime.current.forgetUser();
    return { data: { ...describe, data: { deals: { nodes: [{ DealId: 7 }] } } } };
  });
  expect(await fetchData()).toBeUndefined();
});
