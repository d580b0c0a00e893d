/*
 * Checks how descriptions from the search service lead to resource names and result paths, and how
 * the records of a card are counted.
 */
import { expect, test } from 'vitest';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { ElasticAggregationBuckets } from './elasticAggregationBuckets.ts';
import { ElasticEntity } from './elasticEntity.ts';
import { ElasticSavedSearch } from './elasticSavedSearch.ts';

// The cases follow the order of the lookup: the description's own resource name wins over the
// standard "leads", a known entity without one gets the standard name, and an unknown entity gets
// none.
test.each([
  [{ entityName: 'Lead', pqeRestResourceName: 'prospects' }, 'prospects'],
  [{ entityName: 'Lead' }, 'leads'],
  [{ entityName: 'Asset' }, undefined],
])('finds the resource of %o', (json, resource) => {
  expect(new ElasticEntity(json).getResource()).toBe(resource);
});

test('builds the path to the results of a saved search', () => {
  const search = new ElasticSavedSearch({ _entity: 'Opportunity', name: 'Mine', queryUuid: 'Q' });
  expect(search.getSavedSearchRequest(25)).toBe('Q/results?limit=25&entity=Opportunity');
});

test('counts the records of a card, including those without a value', () => {
  const page = new CollectionOfRows();
  const records = [{ Status: 'WON', Country: 'US' }, { Country: 'DE' }, { Status: 'WON', Country: 'US' }];
  page.setRows(records.map((values) => new Row(sampleShape(), values)));
  // Status gives WON twice and one record without a value, hence [2, 1]. In the category, two
  // records match US, while DE isn't counted at all.
  const counts = new ElasticAggregationBuckets(page, { bucket: 'Status', category: { Country: 'US' } });
  expect(counts.getTotalCount()).toBe(3);
  expect([...counts.getBuckets().values()]).toEqual([2, 1]);
  expect([...counts.getCategoryCount()]).toEqual([['US', 2]]);
});
