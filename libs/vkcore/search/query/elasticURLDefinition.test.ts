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
const fieldOf = new Map([
  ['Name', 'DealName'],
  ['Region', 'CustomerAccount.Region'],
]);
const unmapped = ['Status', 'Amount', 'RecordSet', 'EffectiveDate', '_userRelevantItems'];
const entities = new Map([
  ['deals', 'Deal'],
  ['opportunities', 'Opportunity'],
  ['activities', 'Activity'],
]);
const open = { attribute: 'Status', op: '$eq', value: 'OPEN' };

/** Returns the list shape of deals under another type's name. */
function listOf(resourceName: string): ShapedTypeDefinition {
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

function define({ shape = deals, names, params = [], sort, relevant }: Request): ElasticURLDefinition {
  const dynamic = params.map((values) => new QueryParam(values));
  return new ElasticURLDefinition(shape, undefined, names, 0, 25, 'default', {}, dynamic, sort, relevant);
}

const criteriaOf = async (request: Request) => (await define(request).getQueryPayload())?.criteria;

const core = useCore();

beforeEach(() => {
  core.runtime.fill(searchMetadata, {
    getEntityName: async (resource) => entities.get(resource),
    getFields: async () => ['DealId', 'DealName'],
    getFieldNames: async () => ({
      fields: new Set([...fieldOf.values(), ...unmapped]),
      fieldOf: (name) => fieldOf.get(name),
    }),
    getKeywordFields: async (_, names) => names.flatMap((name) => fieldOf.get(name) ?? []),
    getDateBuckets: async (period) => [{ from: `${period} from`, to: `${period} to` }],
  });
});

afterEach(() => vi.useRealTimers());

test('writes a body in a fixed order, with the names of the search service', async () => {
  const url = new ElasticURLDefinition(deals, undefined, ['default'], 25, 25, 'default', { Name: ['a', 'b'] });
  const names = ['a', 'b'].map((value) => ({ attribute: 'DealName', op: '$co', value }));
  expect(JSON.stringify(await url.getElasticPayload('pump', ['Name']))).toBe(
    JSON.stringify({
      fields: ['DealId', 'DealName'],
      q: { op: '$and', criteria: [{ op: '$or', criteria: names }, open] },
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
  const plain = { fields: ['DealId', 'DealName'], entity: 'Deal' };
  expect(await new ElasticURLDefinition(deals, undefined, []).getElasticPayload()).toEqual({
    ...plain,
    limit: 20,
    offset: -1,
  });
  expect(await define({ names: [] }).getElasticPayload('pump', undefined, true)).toEqual({
    ...plain,
    sort: [],
    keywordsFields: plain.fields,
    limit: 25,
    keywords: 'pump',
  });
});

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
  expect(define({}).getCriteriaOptions(new QueryParam({ id, operator }), value)).toEqual({
    attribute: id,
    ...expected,
  });
});

test('uses each parameter once, accepts 0 as a value, and takes the kind of customer from the query', async () => {
  const params = [
    { id: 'Amount', operator: 'gt', value: 0 },
    { id: 'Region', value: 'North' },
  ];
  expect(await criteriaOf({ names: ['default', 'contacts', 'default'], params })).toEqual([
    open,
    { attribute: 'Amount', op: '$gt', value: 0 },
    { attribute: 'ConsumerAccount.Region', op: '$eq', value: 'North' },
  ]);
});

test('requests records that are relevant to the user, and sorts by relevance only once', async () => {
  const { q, sort } = await define({ relevant: true }).getElasticPayload();
  expect(q).toEqual({ op: '$and', criteria: [open, { op: '$eq', attribute: '_userRelevantItems', value: true }] });
  expect(sort?.map(({ attribute }) => attribute)).toEqual(['DealName', '_score']);
  const own = [{ attribute: '_SCORE', direction: 'descending' }];
  expect((await define({ relevant: true, sort: own }).getElasticPayload()).sort).toEqual(own);
});

test('finds opportunities by the accounting calendar, or by the normal one if there is none', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 1, 10) });
  const calendar = vi.spyOn(UserSettingsProvider.getInstance(), 'getProfileOption').mockResolvedValue(undefined);
  const params = [
    { id: 'ClosePeriod', value: 'Q' },
    { id: 'RecordSet', value: 'MINE' },
  ];
  const request = { shape: listOf('opportunities'), params };
  const closing = { op: '$wi', attribute: 'EffectiveDate' };
  expect(await criteriaOf(request)).toEqual([
    open,
    { ...closing, value1: 'now/M-1M', value2: 'now/M+5M' },
    { attribute: 'RecordSet', op: '$eq', value: 'CRV_MINE' },
  ]);
  calendar.mockResolvedValue('Fiscal');
  expect((await criteriaOf(request))?.[1]).toEqual({
    op: '$or',
    criteria: [{ ...closing, value1: 'Q from', value2: 'Q to' }],
  });
  core.runtime.fill(searchMetadata, { ...searchMetadata.current, getDateBuckets: async () => [] });
  await expect(criteriaOf(request)).rejects.toThrow('The calendar has no Q');
});

test('excludes appointments from a list of tasks, whatever its other conditions are', async () => {
  const criteria = [{ attribute: 'ActivityFunctionCode', value: 'TASK' }];
  const aliases = [{ name: 'activities', alternateName: 'tasks', criteria }];
  setLoadedDefinition({ ...sampleDefinition('1'), typeLib: { ...sampleLibrary, aliases } });
  const kind = { ...criteria[0], op: '$eq' };
  const shape = listOf('tasks');
  expect((await define({ shape, names: [] }).getElasticPayload()).q).toEqual(kind);
  expect((await define({ shape }).getElasticPayload()).q).toEqual({ op: '$and', criteria: [open, kind] });
});

test('rejects for types and attributes that the search service does not know', async () => {
  await expect(criteriaOf({ params: [{ id: 'Country', value: 'US' }] })).rejects.toMatchObject({
    errorCode: 'INVALID_ELASTIC_FIELD',
    message: 'Elastic field invalid',
  });
  await expect(define({ shape: listOf('assets') }).getElasticPayload()).rejects.toThrow('no entity for assets');
});
