import { searchRecords } from '../../data/recordServices.ts';
import { searchService } from '../../definition/hooks.ts';
import { setElasticServerAvailable } from '../../definition/searchAvailability.ts';
import { lazyFillings } from '../../runtime/lazyFillings.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { searchMetadata } from '../query/searchMetadata.ts';

/** The client of the search service is loaded when it is first asked. */
export function registerSearchService(runtime: Runtime): void {
  const lazy = lazyFillings(runtime, () => import('./hookFillings.ts'));
  runtime.fill(searchRecords, {
    canAnswer: lazy(({ records }) => records.canAnswer),
    fetchObjects: lazy(({ records }) => records.fetchObjects),
    search: lazy(({ records }) => records.search),
    getSavedSearches: lazy(({ records }) => records.getSavedSearches),
    getSavedSearchResult: lazy(({ records }) => records.getSavedSearchResult),
    getSortableAttributes: lazy(({ records }) => records.getSortableAttributes),
  });
  runtime.fill(searchService, {
    askEarly: lazy(({ service }) => service.askEarly),
    fetchEntities() {
      setElasticServerAvailable();
      return lazy(({ service }) => service.fetchEntities)();
    },
    finds: lazy(({ service }) => service.finds),
  });
  runtime.fill(searchMetadata, {
    getEntityName: lazy(({ metadata }) => metadata.getEntityName),
    getFields: lazy(({ metadata }) => metadata.getFields),
    getFieldNames: lazy(({ metadata }) => metadata.getFieldNames),
    getKeywordFields: lazy(({ metadata }) => metadata.getKeywordFields),
    getDateBuckets: lazy(({ metadata }) => metadata.getDateBuckets),
  });
}
