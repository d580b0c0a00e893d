import { expect, test } from 'vitest';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { sampleShape } from '../../model/sampleLibrary.ts';
import { getNextPage } from './nextOffset.ts';
import type { RouteDef } from './routeDef.ts';
import { getRelatedQueryNames, getSort, toRecordRequest, updateRequestWithSearchParams } from './selectedQueries.ts';

const values = { DealId: 1, Name: 'Boat' };
const deals = { objectName: 'deals' };
const context = { parentState: { objectName: 'accounts' } };

test.for<[string, RouteDef, readonly string[]]>([
  ['the query of the type that they belong to', { ...deals, context }, ['accounts']],
  ['the named one', { ...deals, context, query: { name: ['relatedSearch'] } }, ['relatedSearch']],
  ['the usual one, where nothing is said', deals, ['default']],
])('related records are listed by %s', ([, request, names]) => {
  expect(getRelatedQueryNames(request)).toEqual(names);
});

test.for([
  ['its record', { row: new Row(sampleShape(), values) }, 'default', values],
  ["its record's values", { row: values }, 'default', values],
  ['no record, which is only the context of a smart list', { row: values, smartAccess: true }, 'default', undefined],
  ['the text alone when it is searched', { row: values }, 'simpleSearch', undefined],
] as const)('a query of a request takes its parameters from %s', ([, facts, name, taken]) => {
  const request = updateRequestWithSearchParams({ ...deals, ...facts, elastic: { searchText: 'boat' } });
  expect(request.query).toEqual({ name: ['default', 'simpleSearch'], params: { $search: 'boat' } });
  const { row, query } = toRecordRequest(request, name);
  expect([row?.getCurrentValues(), query?.params]).toEqual([taken, { $search: 'boat' }]);
});

test('only the search service sorts by relevance', () => {
  const byName = { attribute: 'Name', direction: 'ascending' };
  const sort = [{ attribute: '_score', direction: 'descending' }, byName];
  expect(getSort({ ...deals, elastic: { sort } })).toEqual([byName]);
  expect(getSort({ ...deals, elastic: { sort: sort.slice(0, 1) } })).toBeUndefined();
});

test.for([
  ['after nothing', 0, 0, 0],
  ['after one page', 50, 0, 50],
  ['after a page and records made on the device', 50, 3, 50],
  ['after two pages, of which a record was taken out', 99, 0, 100],
  ['after a page that a changed record joined', 51, 0, 50],
  ['before the end of a page of which records were written', 50, 0, 40, 10],
  ['no further than what was surely seen', 95, 0, 85, 10],
] as const)('the next page begins %s', ([, sent, made, offset, written = 0]) => {
  const page = new CollectionOfRows();
  const keys = [
    ...Array.from({ length: sent }, (_, index) => index + 1),
    ...Array.from({ length: made }, (_, index) => `local_${index}_key`),
  ];
  page.setRows(keys.map((DealId) => new Row(sampleShape(), { DealId })));
  page.written = page.rows.slice(0, written).map((row) => row.getUniqueKey());
  expect(getNextPage(page, 50).offset).toBe(offset);
});
