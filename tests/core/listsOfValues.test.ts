/*
 * Runs the client core against a test server whose sample company has extra list fields, and
 * checks how lists of values are fetched, kept and offered. The seed is built once, while each
 * test gets its own connected phone and sign-in. The tests dispatch actions or call the provider,
 * wait until the result is there, and compare its codes with what they expect or with the log of
 * lookup requests. Background requests can arrive after a dispatch has ended, so two tests let
 * them settle before they count or clear the log.
 */
import { type Seed, sampleSeed } from 'crm-server';
import { applicationDefinition } from 'definition';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { actions, services, state } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { store } = state;
const lists = 'GET /crmRestApi/resources/latest/lookups';
const gradeFields = Array.from({ length: 30 }, (_, index) => `Grade${index}`);

/**
 * Adds to the sample company: thirty fields that share the list of account types, a list of competitors that depends on
 * the reason for losing a deal, a list of 1,200 tariffs, and opportunities that refer to a contact of their account.
 */
function createSeed(): Seed {
  const definition = { ...applicationDefinition(), applicationVersion: '2027.1' };
  const addListField = (resource: string, name: string, address: string, parent?: string) => {
    const description = definition.typeLib.resources[resource];
    const ref = `${name}LOV`;
    const lov = {
      childRef: ref,
      childRefForCreate: ref,
      attributeMap: [{ source: 'LookupCode', target: name }],
      displayAttributes: ['Meaning'],
    };
    const properties = parent && { properties: { CascadingParentChoiceList: parent, Dependencies: parent } };
    description?.attributes.push({ name, type: 'string', label: name, lov, ...properties });
    // Swaps the resource name in the endpoint for the address of the list and keeps the rest, so
    // an endpoint that ends in accounts then ends in lookups?finder=LookupsByType and so on.
    const href = description?.endpoint.replace(resource, address) ?? '';
    description?.collection.links.push({ rel: 'lov', name: ref, kind: 'collection', href });
    const type = definition.typeLib.types.find((candidate) => candidate.type.resourceName === resource)?.type;
    for (const shape of type?.shapes ?? []) shape.fields.push({ id: name });
  };
  const list = 'lookups?finder=LookupsByType;LookupType=';
  // These fields differ in name and link but share one address, which is what allows a single
  // request to serve all thirty.
  for (const name of gradeFields) addListField('accounts', name, `${list}ACCOUNT_TYPE`);
  // The braces stand for the value of another field. With the reason RIVAL the address asks for
  // ParentCode=RIVAL, which is the parent code of the record NORTH below.
  addListField('opportunities', 'RivalCode', `${list}RIVALS,ParentCode={ReasonWonLostCode}`, 'ReasonWonLostCode');
  addListField('opportunities', 'SponsorId', 'contacts?q=AccountPartyId={TargetPartyId}');
  addListField('accounts', 'TariffCode', `${list}TARIFFS`);
  const { lookups } = sampleSeed.resources;
  if (!lookups) throw new Error('The server has no lists of values');
  const rival = { LookupId: 9001, LookupType: 'RIVALS', LookupCode: 'NORTH', Meaning: 'North', ParentCode: 'RIVAL' };
  const tariffs = Array.from({ length: 1200 }, (_, index) => {
    const code = `T${index}`;
    return { LookupId: 10_000 + index, LookupType: 'TARIFFS', LookupCode: code, Meaning: code };
  });
  const records = [...lookups.records, rival, ...tariffs];
  return {
    ...sampleSeed,
    resources: { ...sampleSeed.resources, lookups: { ...lookups, records } },
    app: { ...sampleSeed.app, definition: JSON.parse(JSON.stringify(definition)) },
  };
}

const seed = createSeed();
let signedIn: SignedInPhone;

beforeEach(async () => {
  signedIn = await connect(seed);
  await signIn();
});

// The first test moves the clock. Without this, the shifted date would carry over into later tests
// and change the age of their lists.
afterEach(() => {
  vi.useRealTimers();
});

/**
 * A plain list is stored under its field name, such as Type. A dependent list has the parent's
 * value appended, as in ReasonWonLostCode_WON, so the lists for different parent values exist side
 * by side.
 */
const entryOf = (resource: string, path: string) => store.getState().lov[resource]?.[path];
const codesOf = (resource: string, path: string) => entryOf(resource, path)?.data?.map(({ LookupCode }) => LookupCode);
const requests = () => signedIn.server.requests.to(lists);
/** Waits until background requests have reached the server. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 100));

// The ages lie one second on either side of an hour: at 3599 seconds the stored list is enough, at
// 3601 it is requested again, but not while offline. A new sign-in causes a request even after 60
// seconds.
test.for([
  { ageInSeconds: 3599, isOffline: false, requestCount: 0 },
  { ageInSeconds: 3601, isOffline: false, requestCount: 1 },
  { ageInSeconds: 3601, isOffline: true, requestCount: 0 },
  { ageInSeconds: 60, isOffline: false, signsInAgain: true, requestCount: 1 },
])(
  'a stored list is requested again only when necessary: %o',
  async ({ ageInSeconds, isOffline, signsInAgain, requestCount }) => {
    const types = ['CUSTOMER', 'PROSPECT', 'PARTNER'];
    const fetchTypes = () => store.dispatch(actions.fetchLov({ objectName: 'accounts' }, 'Type'));
    await fetchTypes();
    // The second fetch relies on the stored list, so the test goes on only when the provider
    // itself can return it.
    await vi.waitUntil(() => services.LOVDataProvider.getInstance().getLov('accounts', 'Type'));
    expect([codesOf('accounts', 'Type'), requests().length]).toEqual([types, 1]);

    store.dispatch(actions.resetObjectState());
    signedIn.server.requests.clear();
    if (isOffline) signedIn.phone.network.goOffline();
    // Fake timers are not enabled, so this changes the date alone. Real timeouts keep running, and
    // settle and waitUntil still work.
    vi.setSystemTime(Date.now() + ageInSeconds * 1000);
    if (signsInAgain) await signIn();
    await fetchTypes();
    expect(codesOf('accounts', 'Type')).toEqual(types);
    // The codes are compared before this wait because the stored list must be offered at once. The
    // count comes after it, since a refresh in the background could otherwise be missed.
    await settle();
    expect(requests()).toHaveLength(requestCount);
  },
);

test('a list that spans several pages is complete', async () => {
  const list = await services.LOVDataProvider.getInstance().getLovFromRemote('accounts', 'TariffCode');
  // Counting distinct codes keeps a page that was loaded twice from making up for one that is
  // missing.
  expect(new Set(list?.map(({ LookupCode }) => LookupCode)).size).toBe(1200);
});

test('a list offers the pages that were loaded before a failure, and is complete after a retry', async () => {
  const fetchTariffs = () => store.dispatch(actions.fetchLov({ objectName: 'accounts' }, 'TariffCode'));
  const waitForTariffs = (count: number) => vi.waitUntil(() => codesOf('accounts', 'TariffCode')?.length === count);
  // The fault hits the request for the second page, so the first 500 tariffs arrive. It lasts
  // until endFault is called, so repeated attempts fail too.
  const endFault = signedIn.server.fail({ on: lists, asks: 'offset=500', status: 503, times: Infinity });
  await fetchTariffs();
  await waitForTariffs(500);
  endFault();
  await fetchTariffs();
  await waitForTariffs(1200);
});

test('thirty fields that share a list cause one request', async () => {
  await store.dispatch(actions.fetchObjects('screen', { objectName: 'accounts' }));
  await vi.waitUntil(() => gradeFields.every((name) => codesOf('accounts', name)?.length === 3));
  // Preparing for offline use must not request the list again.
  await actions.LovPrefetcher.fetchLovDataForShapeTypeForTraversal('accounts', 'list', { objectName: 'accounts' });
  // The preparation may ask for other lists as well, so only requests for the account types are
  // counted.
  const finders = requests().map(({ query }) => query.finder);
  expect(finders.filter((finder) => finder?.includes('ACCOUNT_TYPE'))).toHaveLength(1);
});

test('lists offer the choices for the value that they depend on, online and offline', async () => {
  const objectName = 'opportunities';
  /** Sets fields of a new record, and returns the codes of a list that depends on them. */
  const choose = async (values: Readonly<Record<string, string>>, listPath: string) => {
    const row = await new services.DataManager().createRow(objectName, 'detail');
    for (const [name, value] of Object.entries(values)) row.set(name, value);
    // The refresh starts at StatusCode even when the awaited list is further down: the status
    // selects the list of reasons, and the reason selects the list of competitors.
    await store.dispatch(actions.refreshParentLov({ objectName, row }, 'StatusCode'));
    // The entry is undefined until loading starts, so the test waits for exactly false and not for
    // a falsy value.
    await vi.waitUntil(() => entryOf(objectName, listPath)?.isLoading === false);
    return codesOf(objectName, listPath);
  };
  // The order matters: the last element reads an entry that the call before it has filled, where
  // the meaning of the chosen reason RIVAL is stored.
  const readAllLists = async () => [
    await choose({ StatusCode: 'WON' }, 'ReasonWonLostCode_WON'),
    await choose({ StatusCode: 'NO_SALE' }, 'ReasonWonLostCode_NO_SALE'),
    await choose({ StatusCode: 'LOST', ReasonWonLostCode: 'RIVAL' }, 'RivalCode_RIVAL'),
    entryOf(objectName, 'ReasonWonLostCode_LOST')?.selectedMeaning,
  ];
  const online = await readAllLists();
  expect(online).toEqual([
    ['PRICE_WON', 'SERVICE_WON', 'TRUST'],
    ['POSTPONED', 'CANCELED'],
    ['NORTH'],
    'Chose a competitor',
  ]);
  // A request that reached the server after the log is cleared would break the final check that
  // nothing was requested offline.
  await settle();
  store.dispatch(actions.resetObjectState());
  signedIn.server.requests.clear();
  signedIn.phone.network.goOffline();
  expect(await readAllLists()).toEqual(online);
  // This list was never fetched, so there are no values, but loading must end.
  expect(await choose({ StatusCode: 'OPEN' }, 'ReasonWonLostCode_OPEN')).toBeUndefined();
  expect(requests()).toEqual([]);
});

test.for([{ field: 'SponsorId' }, {}])(
  "only contacts of the opportunity's own account are offered, even if the request names no field: %o",
  async ({ field }) => {
    const TargetPartyId = 300100000000001;
    const row = await new services.DataManager().createRow('opportunities', 'detail');
    row.set('TargetPartyId', TargetPartyId);
    const fetchChoices = async (text = '') => {
      // Resetting first keeps the wait below from being met by rows of the previous call.
      store.dispatch(actions.resetObjectState());
      await store.dispatch(actions.fetchDcl('picker', { objectName: 'contacts' }, field, row, undefined, text));
      // A row count of 0 is falsy, so this waits for at least one contact. A search that finds
      // nothing ends in a timeout, not in an empty array.
      const rows = await vi.waitUntil(() => {
        const { data } = store.getState().list.picker ?? {};
        return data?.getRowCount() && data.getRows();
      });
      return rows.map((contact) => contact.getCurrentValues());
    };
    const choices = await fetchChoices();
    expect(new Set(choices.map(({ AccountPartyId }) => AccountPartyId))).toEqual(new Set([TargetPartyId]));
    const name = choices.at(-1)?.ContactName;
    expect((await fetchChoices(String(name))).map(({ ContactName }) => ContactName)).toEqual([name]);
    signedIn.phone.network.goOffline();
    expect((await fetchChoices()).map(({ PartyId }) => PartyId)).toEqual(choices.map(({ PartyId }) => PartyId));
  },
);
