/*
 * Checks which queries, parameters, sort order and page offset follow from a screen's request. The
 * tests pass small literal requests and collections straight to the functions, without a store or
 * a server. Each table row starts with a phrase that completes the test's title through %s.
 */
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

// The parent's type counts only if the request names no query: the second row has the same
// context, yet relatedSearch wins.
test.for<[string, RouteDef, readonly string[]]>([
  ["the query named after the parent's type", { ...deals, context }, ['accounts']],
  ['the query that the request names', { ...deals, context, query: { name: ['relatedSearch'] } }, ['relatedSearch']],
  ['the default query, if the request has no parent', deals, ['default']],
])('related records are listed by %s', ([, request, names]) => {
  expect(getRelatedQueryNames(request)).toEqual(names);
});

// A Row and a plain object of values must give the same currentValues. The last row drops the
// record because of the query name alone, as its request equals that of the second.
test.for([
  ['its record', { row: new Row(sampleShape(), values) }, 'default', values],
  ["its record's values", { row: values }, 'default', values],
  ['no record in a smart list', { row: values, smartAccess: true }, 'default', undefined],
  ['the text alone in a text search', { row: values }, 'simpleSearch', undefined],
] as const)('a query of a request takes its parameters from %s', ([, options, name, expectedValues]) => {
  const request = updateRequestWithSearchParams({ ...deals, ...options, elastic: { searchText: 'boat' } });
  expect(request.query).toEqual({ name: ['default', 'simpleSearch'], params: { $search: 'boat' } });
  const { row, query } = toRecordRequest(request, name);
  expect([row?.currentValues, query?.params]).toEqual([expectedValues, { $search: 'boat' }]);
});

test('sorts by relevance only in the search service', () => {
  const byName = { attribute: 'Name', direction: 'ascending' };
  const sort = [{ attribute: '_score', direction: 'descending' }, byName];
  expect(getSort({ ...deals, elastic: { sort } })).toEqual([byName]);
  // The slice keeps only _score, which is filtered out, so the result is undefined and not an
  // empty list.
  expect(getSort({ ...deals, elastic: { sort: sort.slice(0, 1) } })).toBeUndefined();
});

test.for([
  ['at 0 without a first page', undefined, 0, 0],
  ['after the first page, even if it has fewer records', 50, 0, 50],
  ['earlier, by the number of written records', 50, 10, 40],
  ['at 0 if more records were written than a page has', 50, 60, 0],
] as const)('the next page begins %s', ([, end, written, offset]) => {
  // Having 43 rows but an end of 50 shows that rows aren't counted. With 10 written records, 50 -
  // 10 gives 40; with 60, the -10 is raised to 0.
  const rows = Array.from({ length: 43 }, (_, index) => new Row(sampleShape(), { DealId: index + 1 }));
  const page = Object.assign(new CollectionOfRows(), { rows: end ? rows : [], end });
  page.savedKeys = Array.from({ length: written }, (_, index) => `deals-${index}`);
  // Written records move only the server's offset, so the stored offset stays at 50 whenever end
  // is 50.
  expect(getNextPage(page, 50)).toEqual({ offset, storedOffset: end ?? 0 });
});
