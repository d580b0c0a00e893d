import { getGraphQLRequestText } from '../../data/local/graphQL/requestText.ts';
import { readGraphQLList } from '../../data/lov/hooks.ts';
import { graphQLRecords } from '../../data/recordServices.ts';
import type { Runtime } from '../../runtime/runtime.ts';

/** Most runs never ask GraphQL anything, so they don't load it. */
const load = () => import('./service.ts');
const service = async () => (await load()).graphQLService;

export function registerGraphQL(runtime: Runtime): void {
  runtime.fill(getGraphQLRequestText, async (...page) => (await load()).getPageText(...page));
  runtime.fill(readGraphQLList, async (...field) => (await load()).readList(...field));
  runtime.fill(graphQLRecords, {
    canAnswer: async (...all) => (await service()).canAnswer(...all),
    fetchObjects: async (...all) => (await service()).fetchObjects(...all),
    search: async (...all) => (await service()).search(...all),
    getSavedSearches: async (...all) => (await service()).getSavedSearches(...all),
    getSavedSearchResult: async (...all) => (await service()).getSavedSearchResult(...all),
    getSavedSearchSort: async (...all) => (await service()).getSavedSearchSort(...all),
    getSortableFields: async (...all) => (await service()).getSortableFields(...all),
  });
}
