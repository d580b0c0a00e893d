import { type Seed, sampleSeed } from 'crm-server';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { services, startCore, util, webstore } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

const entityList = 'GET /searchApi/entities';
const fieldLists = 'GET /searchApi/entities/:entity/fields';

/** A service with names of its own for fields, and with the places of accounts. */
const seed: Seed = {
  ...sampleSeed,
  resources: {
    ...sampleSeed.resources,
    accounts: {
      key: 'PartyId',
      children: { Address: 'AddressId' },
      records: [
        { PartyId: '1', OrganizationName: 'Dublin', EmployeesTotal: 10, Address: [{ Place: '53.35,-6.26' }] },
        { PartyId: '2', OrganizationName: 'Kinsale', EmployeesTotal: 20, Address: [{ Place: '51.71,-8.52' }] },
        { PartyId: '3', OrganizationName: 'Cork', EmployeesTotal: 30, Address: [{ Place: '51.90,-8.47' }] },
      ],
    },
  },
  searchEntities: (sampleSeed.searchEntities ?? []).map((entity) => {
    if (entity.name !== 'Account') return entity;
    const fields = entity.fields.map((field) =>
      field.name === 'EmployeesTotal' ? { ...field, name: 'staff' } : field,
    );
    const place = { name: 'Geo', attribute: 'Address.Place', kind: 'String', label: 'Place' } as const;
    return { ...entity, fields: [...fields, place], sortableFields: ['staff'] };
  }),
};

let signedIn: SignedInPhone;

const handler = () => services.ElasticEntityHandler.getInstance();
const provider = () => services.ElasticDataProvider.getInstance();
const asked = (pattern: string) => signedIn.server.requests.to(pattern).length;
const localStore = () => webstore.WebStoreFactory.getLocalStore();

beforeEach(async () => {
  signedIn = await connect(seed);
  await signIn();
  // Each start fetches the entities by itself.
  await vi.waitUntil(() => localStore().get(util.Constants.LAST_REFRESHED_ELASTIC_ENTITIES));
  await handler().createEntitiesMap();
  signedIn.server.requests.clear();
});

afterEach(() => void vi.useRealTimers());

describe('what the service tells of itself', () => {
  test('is fetched once for all who ask, and is there after a restart without a server', async () => {
    await provider().flushElasticCache(['opportunities']);
    const read = () => handler().getElasticFieldDefinition('opportunities', 'Revenue');
    const [field] = await Promise.all([read(), read(), handler().createEntitiesMap()]);
    expect(field).toMatchObject({ attributeType: 'Currency', displayLabel: 'Revenue', defaultBuckets: { length: 3 } });
    expect(await handler().getEntityNameFromResource('salesSuggestions')).toBeNull();
    expect(await handler().getElasticMappedFieldsForResource('salesSuggestions')).toBeNull();
    expect([asked(entityList), asked(fieldLists)]).toEqual([1, 2]);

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
    runtime.end();
  });

  test('is fetched again for a new definition and when it is old, and stays when that fails', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    await handler().createFieldsMapForResource('leads');
    await handler().refreshEntitiesMap();
    expect([asked(entityList), asked(fieldLists)]).toEqual([0, 2]);
    localStore().set(util.Constants.FETCH_ELASTIC_ENTITIES, 'true');
    await handler().refreshEntitiesMap();
    await handler().refreshEntitiesMap();
    expect([asked(entityList), asked(fieldLists)]).toEqual([1, 4]);

    vi.setSystemTime(Date.now() + 7 * 24 * 60 * 60_000);
    signedIn.server.fail({ on: entityList, status: 404 });
    await expect(handler().refreshEntitiesMap()).rejects.toMatchObject({ errorCode: 'VK-404' });
    expect(util.Utility.isElasticServerAvailable()).toBe(false);
    expect(await handler().getResourceFromEntityName('Lead')).toBe('leads');
    expect((await handler().getElasticMappedFieldsForResourceLocal('leads'))?.has('Score')).toBe(true);
  });

  test('date buckets are kept, and only a failure of the server switches the service off', async () => {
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
    expect(await read('CURR_NEXT_QTR_FSCL')).toEqual(buckets);
    await expect(read('CURR_QTR_FSCL')).rejects.toMatchObject(failure);
    expect(asked('GET /searchApi/dateBuckets')).toBe(3);
  });
});

describe("between the app's names and the service's", () => {
  test.for([
    {
      given: [{ id: 'EmployeesTotal', operator: 'between', value: '10::20' }],
      sent: [{ attribute: 'staff', op: '$wi', value1: 10, value2: 21 }],
    },
    { given: [{ attribute: 'staff', op: '$npr' }], sent: [{ attribute: 'staff', op: '$npr' }] },
    {
      given: [{ attribute: 'LastContactDate', op: '$ge', value: '[$sysdate-7]' }],
      sent: [{ attribute: 'LastContactDate', op: '$ge', value: '2026-02-03' }],
    },
    {
      given: [
        { id: 'City', value: 'Cork' },
        { id: 'Unknown', value: 1 },
      ],
      sent: undefined,
    },
    {
      resource: 'opportunities',
      given: [
        { id: 'ClosePeriod', value: 'CURR_NEXT_QTR_FSCL' },
        { id: 'EffectiveDate', operator: 'lt', value: '2026-03-01' },
      ],
      sent: [
        { attribute: 'EffectiveDate', op: '$wi', value1: 'now/M-1M', value2: 'now/M+5M' },
        { attribute: 'EffectiveDate', op: '$lt', value: '2026-03-01' },
      ],
    },
  ])('criteria %#', async ({ resource = 'accounts', given, sent }) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 1, 10, 12) });
    expect((await provider()._prepareQCriteriaForElastic(resource, given))?.criteria).toEqual(sent);
  });

  test('orders go there and back, and records come with the names and types of their attributes', async () => {
    const sort = [{ attribute: 'EmployeesTotal', direction: 'descending' }];
    expect(await provider().getSortableAttributes('accounts')).toEqual(['EmployeesTotal']);
    expect(
      await provider()._constructSortCriteriaList('accounts', [{ attribute: 'staff', direction: 'descending' }]),
    ).toEqual(sort);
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
    expect(row?.getElasticValues()).toMatchObject({ staff: 10 });
  });

  test('records within a distance come nearest first', async () => {
    const point = { attribute: 'Geo', distanceUnit: 'mi', latitude: 51.9, longitude: -8.5 };
    const [sort, criteria] = [[point], [{ ...point, op: '$geod', distance: 25 }]];
    const page = await provider().getSavedSearchResult('accounts', 'my-accounts', 200, sort, criteria);
    expect(page.getRows().map((row) => row.get('OrganizationName'))).toEqual(['Cork', 'Kinsale']);
  });

  test("activities come with the fields of all their kinds, and the user's own only of types that have owners", async () => {
    expect(await provider().getFieldsPayloadForResource('tasks')).not.toContain('Location');
    expect(await provider().getFieldsPayloadForResource('activities')).toEqual(
      expect.arrayContaining(['ActivityId', '_userFavorite', 'DueDate', 'Location']),
    );
    const page = [['default'], {}, 'default', 0, 5, undefined, undefined] as const;
    const countOwn = async (resource: string) =>
      (await provider().search('e', [resource], ...page, true, undefined, true)).getRowCount();
    expect([await countOwn('leads'), await countOwn('assets')]).toEqual([5, 0]);
  });
});

test('a global search is found again on the device by its text', async () => {
  const keysOf = (page?: Awaited<ReturnType<ReturnType<typeof provider>['search']>>) =>
    page?.getRows().map((row) => row.getUniqueKey());
  const found = keysOf(await provider().search('Cork', [], undefined, undefined, undefined, 0, 100));
  expect(found).toContain('accounts_3');
  expect(keysOf(await provider().searchLocal('Cork'))).toEqual(found);
  expect(await provider().searchLocal('Kerry')).toBeUndefined();
});
