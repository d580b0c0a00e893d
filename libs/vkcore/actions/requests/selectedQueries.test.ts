import { expect, test } from 'vitest';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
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
  ['after nothing', undefined, 0, 0],
  ['after one page, though fewer records are held', 50, 0, 50],
  ['before the end of a page of which records were written', 50, 10, 40],
  ['at the first one when more were written than a page has', 50, 60, 0],
] as const)('the next page begins %s', ([, end, written, offset]) => {
  const rows = Array.from({ length: 43 }, (_, index) => new Row(sampleShape(), { DealId: index + 1 }));
  const page = Object.assign(new CollectionOfRows(), { rows: end ? rows : [], end });
  page.written = Array.from({ length: written }, (_, index) => `deals-${index}`);
  expect(getNextPage(page, 50)).toEqual({ offset, keptOffset: end ?? 0 });
});
