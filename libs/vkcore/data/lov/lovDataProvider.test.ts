/*
 * Runs the list provider and the choice of prefetched fields against a simulated phone and one
 * sample library. Before each test the sample is started, and afterwards the current runtime is
 * ended; tests that watch requests start the sample again with a phone of their own. They cover
 * which fields are prefetched, which value dependent lists build on, how addresses leave the
 * device, and in which order waiting lists are requested.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import type { AttributeJson, TypeLibraryJson } from '../../model/definitionJson.ts';
import { Row } from '../../model/row.ts';
import { startSample } from '../../offline/database.testing.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { LOVDataProvider } from './lovDataProvider.ts';
import { getPrefetchedFields } from './prefetchedFields.ts';

/**
 * Each key becomes both an attribute and the name of its link. Agent_c and Agent_Id_c form a pair
 * in which the first shows the record whose key is in the second.
 */
const addresses: Readonly<Record<string, string>> = {
  BusinessUnitId: 'crmBusinessUnits',
  SalesMethodId: 'salesMethods?finder=All',
  Status: 'lookups?finder=ByType;Type=STATUS',
  Reason: 'lookups?finder=ByType;Type=REASON,Parent={Status}',
  ForecastType: 'lookups?finder=ByType;Type=FORECAST,Parent={Status}',
  Owner: 'deals?finder=Mine',
  Partner: 'partnersLOV',
  Agent_c: 'agents',
  Agent_Id_c: 'agents',
};

/**
 * Reason and ForecastType have {Status} in their addresses, so they alone get Status as their
 * parent. Only Status has default values.
 */
const field = (name: string): AttributeJson => ({
  name,
  type: 'string',
  lov: { childRef: name, attributeMap: [{ source: 'Id', target: name }], displayAttributes: ['Name'] },
  ...(name === 'Status' && { defaultValue: 'NEW', clientDefaultValue: 'OPEN' }),
  ...(addresses[name]?.includes('{Status}') && { properties: { CascadingParentChoiceList: 'Status' } }),
});

const typeOf = (resourceName: string, fields: readonly string[] = []) => ({
  type: {
    id: resourceName,
    resourceName,
    keys: { primaryKey: 'Id' },
    shapes: [{ id: `${resourceName}Detail`, viewType: 'detail' as const, fields: fields.map((id) => ({ id })) }],
  },
});

const library: TypeLibraryJson = {
  resources: {
    deals: {
      attributes: Object.keys(addresses).map(field),
      collection: {
        links: Object.entries(addresses).map(([name, path]) => ({
          rel: 'lov',
          name,
          href: `https://crm.test/${path}`,
        })),
      },
    },
    crmBusinessUnits: { attributes: [] },
  },
  types: [typeOf('deals', Object.keys(addresses)), typeOf('crmBusinessUnits')],
};

beforeEach(async () => {
  await startSample(new SimulatedPhone(), library);
});

afterEach(() => {
  Runtime.current.end();
});

async function getShape() {
  const shape = (await MetadataProvider.getInstance()).findShape('deals', 'detail');
  if (!shape) throw new Error('Deals have no shape');
  return shape;
}

// Owner and Partner are left out because their addresses lead to records, and Reason because it
// depends on Status. ForecastType depends on Status as well, but is accepted before that check.
// BusinessUnitId stays in although the library has a type for crmBusinessUnits, since that name is
// exempt. Agent_c is added only for offline use.
test('prefetches lists that neither depend on other fields nor contain records', async () => {
  const shape = await getShape();
  const prefetchedFields = ['BusinessUnitId', 'SalesMethodId', 'Status', 'ForecastType'];
  expect(getPrefetchedFields(shape, 7, false)).toEqual(prefetchedFields);
  expect(getPrefetchedFields(shape, 7, true)).toEqual([...prefetchedFields, 'Agent_c']);
});

/**
 * Two units carry the default flag, and the case for BusinessUnitId expects the later one, 2.
 */
const units = [
  { Id: 1, DefaultBUFlag: 'true' },
  { Id: 2, DefaultBUFlag: 'true' },
  { Id: 3, DefaultBUFlag: 'false', DefaultSalesMethodFlag: 'true' },
];

// Blank text and 0 count as no value, so Status falls back to OPEN, its client default, rather
// than NEW. Without a list there is no default at all. A unit list without a flagged item falls
// back to the company's unit from the profile options, which is the text "7", and the text "null"
// there means none.
test.for([
  { name: 'Status', value: 'WON', expected: 'WON' },
  { name: 'Status', value: '  ', expected: 'OPEN' },
  { name: 'Status', value: 0, expected: 'OPEN' },
  { name: 'Status', items: null, expected: undefined },
  { name: 'BusinessUnitId', expected: 2 },
  { name: 'BusinessUnitId', items: [{ Id: 3 }], expected: '7' },
  { name: 'BusinessUnitId', items: [{ Id: 3 }], companyUnit: 'null', expected: undefined },
  { name: 'SalesMethodId', expected: 3 },
])(
  'dependent lists use $expected as the value of $name',
  async ({ name, value, items = units, companyUnit = '7', expected }) => {
    UserSettingsProvider.getInstance().setUserSettings({
      UserName: 'niamh',
      ProfileOptions: `QZ_ENABLE_MULTIPLE_BU_CRM:Y;QZ_DEFAULT_BU_CRM:${companyUnit}`,
    });
    const row = new Row(await getShape(), { [name]: value });
    const provider = LOVDataProvider.getInstance();
    // A case without items gets the units by default, so null is what marks a missing list; it is
    // passed on as undefined.
    expect(await provider.getDefaultValueFromLovData('deals', name, items ?? undefined, row)).toBe(expected);
  },
);

// The stored host names no port, so 443 is filled in. Quotes become "%22", but the "%26" that is
// already escaped stays as it is.
test('escapes URLs for iOS, which rejects invalid ones', async () => {
  const phone = new SimulatedPhone({ platform: 'ios' });
  await startSample(phone, library);
  WebStoreFactory.getSessionStore().set('host', 'https://crm.test/');
  const requests: string[] = [];
  phone.http.answer(({ url }) => {
    requests.push(url);
    return { data: '{"items":[]}' };
  });
  // biome-ignore lint/suspicious/noTemplateCurlyInString: so definitions name the signed-in server
  await LOVDataProvider.getInstance().fetchLov('https://${host}:${port}/lookups?finder=ByType;Type="R%26D"');
  expect(requests).toEqual(['https://crm.test:443/lookups?finder=ByType;Type=%22R%26D%22&limit=500&onlyData=true']);
});

test('prefetched lists leave connections free for records, unless somebody is waiting for them', async () => {
  const phone = new SimulatedPhone();
  await startSample(phone, library);
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  const requests: string[] = [];
  let answer = () => {};
  // The promise's callback runs at once, so answer is the real resolve function before any request
  // arrives. Until it is called, each request stays open and keeps its connection.
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  phone.http.answer(async ({ url }) => {
    requests.push(new URL(url).pathname);
    await answered;
    return { data: '{"items":[{"Id":1}],"hasMore":false}' };
  });
  const provider = LOVDataProvider.getInstance();
  const addresses = Array.from({ length: 8 }, (_, index) => `https://crm.test/${index}`);
  const prefetched = addresses.map((address) => provider.getLovByUrlFromRemote(address, { isPrefetched: true }));
  // Eight lists are asked for, but only the first three go out; the others wait.
  await vi.waitUntil(() => requests.length === 3);
  // List 7 is already waiting as a prefetched one. Asking for it without isPrefetched must send it
  // right away, ahead of 3 to 6, and share the one request.
  const requestedNow = provider.getLovByUrlFromRemote('https://crm.test/7');
  await vi.waitUntil(() => requests.length > 3);
  // Lists 5 and 6 are waiting already, while 8 is new. Cards need all three, so they go before 3
  // and 4.
  const neededByCards = ['/5', '/6', '/8'].map((path) =>
    provider.getLovByUrlFromRemote(`https://crm.test${path}`, { isPrefetched: true, isNeededByCards: true }),
  );
  await vi.waitUntil(() => requests.length > 5);
  // The sixth and last connection stays free for records.
  expect(requests).toEqual(['/0', '/1', '/2', '/7', '/5', '/6']);
  answer();
  expect(await requestedNow).toHaveLength(1);
  // The provider doesn't wait until a list is stored, yet the stored copy has to be readable once
  // the caller has its values.
  expect((await provider.getLovByUrl('https://crm.test/7'))?.getData()).toEqual([{ Id: 1 }]);
  await Promise.all([...prefetched, ...neededByCards]);
  // Lists 5, 6 and 7 were each asked for twice, but no address may be requested twice.
  expect(new Set(requests).size).toBe(requests.length);
  // List 8 was asked for last, but still goes before 3 and 4, which nobody has called for since.
  expect(requests.slice(6)).toEqual(['/8', '/3', '/4']);
});
