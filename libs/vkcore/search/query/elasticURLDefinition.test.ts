/*
 * Checks how ElasticURLDefinition turns shapes, query names, parameters and sort orders into
 * search bodies. Before each test, a fake searchMetadata is provided to the runtime, so entities,
 * fields and calendar buckets come from the constants below instead of a service. createDefinition
 * fills in defaults for a request, and getCriteria narrows the result to its list of criteria.
 * Tests for other resources than deals rebuild the sample library under another name with
 * createListShape. Some tests also replace the clock, the loaded definition or the metadata, so
 * the order of steps within them matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../../definition/server.testing.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import { createType } from '../../model/buildType.ts';
import type { TypeLibraryJson } from '../../model/definitionJson.ts';
import { sampleLibrary, sampleShape } from '../../model/library.testing.ts';
import { QueryParam, type QueryParamValues } from '../../model/queryParam.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { SortEntry } from './criteria.ts';
import { ElasticURLDefinition } from './elasticURLDefinition.ts';
import { searchMetadata } from './searchMetadata.ts';

const deals = sampleShape('DealMaster');
/**
 * Attributes that have a different name in the search service. A name that is missing here must be
 * in the next list, or its translation fails.
 */
const fieldNames = new Map([
  ['Name', 'DealName'],
  ['Region', 'CustomerAccount.Region'],
  ['ActivityFunctionCode', 'ActivityKind'],
]);
/**
 * The service knows these under the same name. The fake fieldOf returns undefined for them, so the
 * translation has to fall back to the attribute itself.
 */
const fieldsWithAttributeName = ['Status', 'Amount', 'RecordSet', 'EffectiveDate', '_userRelevantItems'];
/**
 * There is no entry for tasks or assets: tasks must be resolved to activities by an alias, and
 * assets must fail.
 */
const entities = new Map([
  ['deals', 'Deal'],
  ['opportunities', 'Opportunity'],
  ['activities', 'Activity'],
]);
/**
 * The condition that the sample's default query contributes even if the caller passes no values.
 */
const openCriterion = { attribute: 'Status', op: '$eq', value: 'OPEN' };

/** Returns the list shape of deals under another type's name. */
function createListShape(resourceName: string): ShapedTypeDefinition {
  // Registers the sample's resources and types under the requested name, so that the same
  // DealMaster shape can stand for a list of opportunities, tasks or assets.
  const library: TypeLibraryJson = {
    resources: Object.fromEntries(Object.values(sampleLibrary.resources).map((json) => [resourceName, json])),
    types: sampleLibrary.types.map(({ type }) => ({ type: { ...type, resourceName } })),
  };
  const shape = createType(resourceName, library)?.shapeTypes.get('DealMaster');
  if (!shape) throw new Error('No list');
  return shape;
}

interface Request {
  readonly shape?: ShapedTypeDefinition;
  readonly names?: readonly string[];
  readonly params?: readonly QueryParamValues[];
  readonly sort?: readonly SortEntry[];
  readonly relevant?: boolean;
}

/**
 * Without names, the constructor falls back to the query "default", whereas an empty array asks
 * for no query at all. The offset of 0 keeps that member out of the expected bodies.
 */
function createDefinition({ shape = deals, names, params = [], sort, relevant }: Request): ElasticURLDefinition {
  const dynamic = params.map((values) => new QueryParam(values));
  return new ElasticURLDefinition(shape, undefined, names, 0, 25, 'default', {}, dynamic, sort, relevant);
}

const getCriteria = async (request: Request) => (await createDefinition(request).getQueryPayload())?.criteria;

const core = useCore();

beforeEach(() => {
  core.runtime.provide(searchMetadata, {
    getEntityName: async (resource) => entities.get(resource),
    getFields: async () => ['DealId', 'DealName'],
    getFieldNames: async () => ({
      fields: new Set([...fieldNames.values(), ...fieldsWithAttributeName]),
      fieldOf: (name) => fieldNames.get(name),
    }),
    // Names without an entry in the map are dropped, because flatMap flattens the empty array.
    getKeywordFields: async (_, names) => names.flatMap((name) => fieldNames.get(name) ?? []),
    // One bucket for each period, whose bounds show where they came from: "Q" gives "Q from" and
    // "Q to".
    getDateBuckets: async (period) => [{ from: `${period} from`, to: `${period} to` }],
  });
});

// Runs even if the calendar test fails halfway, so its fixed date can't leak into other tests.
afterEach(() => vi.useRealTimers());

test('writes a body in a fixed order, with the names of the search service', async () => {
  const url = new ElasticURLDefinition(deals, undefined, ['default'], 25, 25, 'default', { Name: ['a', 'b'] });
  const names = ['a', 'b'].map((value) => ({ attribute: 'DealName', op: '$co', value }));
  // Compares text because toEqual would ignore the order of members, and that order is part of
  // what is tested.
  expect(JSON.stringify(await url.getElasticPayload('pump', ['Name']))).toBe(
    JSON.stringify({
      fields: ['DealId', 'DealName'],
      q: { op: '$and', criteria: [{ op: '$or', criteria: names }, openCriterion] },
      entity: 'Deal',
      sort: [{ attribute: 'DealName', direction: 'ascending' }],
      keywordsFields: ['DealName'],
      limit: 25,
      offset: 25,
      keywords: 'pump',
    }),
  );
  expect(url.getSortCriteria()).toEqual([{ attribute: 'Name', direction: 'ascending' }]);
});

test('omits members without content', async () => {
  const commonMembers = { fields: ['DealId', 'DealName'], entity: 'Deal' };
  // The constructor's default offset of -1 is written, since only 0 is left out. Without a sort
  // order, the body has no sort member.
  expect(await new ElasticURLDefinition(deals, undefined, []).getElasticPayload()).toEqual({
    ...commonMembers,
    limit: 20,
    offset: -1,
  });
  // Suppressed sorting yields an empty array, not a missing member. Keywords without keyword
  // fields search the same fields that are returned.
  expect(await createDefinition({ names: [] }).getElasticPayload('pump', undefined, true)).toEqual({
    ...commonMembers,
    sort: [],
    keywordsFields: commonMembers.fields,
    limit: 25,
    keywords: 'pump',
  });
});

// Each row lists attribute, operator, value and the expected rest of the criterion. Range ends
// move by one, from 20 to 21 or from January 31 to February 1, because the service excludes them.
// A range without "::" gets no bounds. The operator "constructor" must fall back to equality,
// which a lookup in a plain object would not guarantee.
test.each([
  ['Amount', 'in', '1,2,3', { op: '$in', values: [1, 2, 3] }],
  ['Name', '$in', `a$${'{%2C}'}b,c`, { op: '$in', values: ['a,b', 'c'] }],
  ['CloseDate', 'between', '2024-01-01::2024-01-31', { op: '$wi', value1: '2024-01-01', value2: '2024-02-01' }],
  ['Amount', 'wi', '10::20', { op: '$wi', value1: 10, value2: 21 }],
  ['Amount', 'wi', '10', { op: '$wi' }],
  ['Name', 'npr', 'x', { op: '$npr' }],
  ['Name', '$ne', 'x', { op: '$ne', value: 'x' }],
  ['Name', 'startsWith', 'x', { op: '$sw', value: 'x' }],
  ['Name', 'constructor', 'x', { op: '$eq', value: 'x' }],
])('converts %s %s %s to a criterion', (id, operator, value, expected) => {
  expect(createDefinition({}).getCriteriaOptions(new QueryParam({ id, operator }), value)).toEqual({
    attribute: id,
    ...expected,
  });
});

test('uses each parameter once, accepts 0 as a value, and takes the kind of customer from the query', async () => {
  const params = [
    { id: 'Amount', operator: 'gt', value: 0 },
    { id: 'Region', value: 'North' },
  ];
  // The name "contacts" turns CustomerAccount.Region into ConsumerAccount.Region, and the second
  // "default" must not repeat any condition. Region has no operator, so it becomes $eq.
  expect(await getCriteria({ names: ['default', 'contacts', 'default'], params })).toEqual([
    openCriterion,
    { attribute: 'Amount', op: '$gt', value: 0 },
    { attribute: 'ConsumerAccount.Region', op: '$eq', value: 'North' },
  ]);
});

test('requests records that are relevant to the user, and sorts by relevance only once', async () => {
  const { q, sort } = await createDefinition({ relevant: true }).getElasticPayload();
  expect(q).toEqual({
    op: '$and',
    criteria: [openCriterion, { op: '$eq', attribute: '_userRelevantItems', value: true }],
  });
  expect(sort?.map(({ attribute }) => attribute)).toEqual(['DealName', '_score']);
  // The different case is deliberate: the entry must still be recognized as relevance, so that no
  // second one is appended.
  const requestedSort = [{ attribute: '_SCORE', direction: 'descending' }];
  expect((await createDefinition({ relevant: true, sort: requestedSort }).getElasticPayload()).sort).toEqual(
    requestedSort,
  );
});

test('finds opportunities by the accounting calendar, or by the normal one if there is none', async () => {
  // Only Date is replaced, so real timers keep running. Month 1 is February, one month into its
  // quarter, which explains the offsets -1M and +5M below.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 1, 10) });
  const calendar = vi.spyOn(UserSettingsProvider.getInstance(), 'getProfileOption').mockResolvedValue(undefined);
  const params = [
    { id: 'ClosePeriod', value: 'Q' },
    { id: 'RecordSet', value: 'MINE' },
  ];
  const request = { shape: createListShape('opportunities'), params };
  const closingCriterion = { op: '$wi', attribute: 'EffectiveDate' };
  expect(await getCriteria(request)).toEqual([
    openCriterion,
    { ...closingCriterion, value1: 'now/M-1M', value2: 'now/M+5M' },
    { attribute: 'RecordSet', op: '$eq', value: 'CRV_MINE' },
  ]);
  // With the profile option set, the same request must use the calendar's buckets instead of date
  // arithmetic.
  calendar.mockResolvedValue('Fiscal');
  expect((await getCriteria(request))?.[1]).toEqual({
    op: '$or',
    criteria: [{ ...closingCriterion, value1: 'Q from', value2: 'Q to' }],
  });
  // Keeps the other fakes and empties just the calendar. The request must then fail instead of
  // silently losing its condition.
  core.runtime.provide(searchMetadata, { ...searchMetadata.current, getDateBuckets: async () => [] });
  await expect(getCriteria(request)).rejects.toThrow('The calendar has no Q');
});

test('excludes appointments from a list of tasks, whatever its other conditions are', async () => {
  const criteria = [{ attribute: 'ActivityFunctionCode', value: 'TASK' }];
  const aliases = [{ name: 'activities', alternateName: 'tasks', criteria }];
  setLoadedDefinition({ ...sampleDefinition('1'), typeLib: { ...sampleLibrary, aliases } });
  const kindCriterion = { attribute: 'ActivityKind', op: '$eq', value: 'TASK' };
  const shape = createListShape('tasks');
  // Without other conditions, the kind is the whole query and isn't wrapped in a group.
  expect((await createDefinition({ shape, names: [] }).getElasticPayload()).q).toEqual(kindCriterion);
  expect((await createDefinition({ shape }).getElasticPayload()).q).toEqual({
    op: '$and',
    criteria: [openCriterion, kindCriterion],
  });
});

test('rejects for types and attributes that the search service does not know', async () => {
  // Country is in neither collection of field names, so the translation throws.
  await expect(getCriteria({ params: [{ id: 'Country', value: 'US' }] })).rejects.toMatchObject({
    errorCode: 'INVALID_ELASTIC_FIELD',
    message: 'Elastic field invalid',
  });
  await expect(createDefinition({ shape: createListShape('assets') }).getElasticPayload()).rejects.toThrow(
    'no entity for assets',
  );
});
