import { getGraphQLRequestText } from '../../data/local/graphQL/requestText.ts';
import { readGraphQLList } from '../../data/lov/hooks.ts';
import { graphQLRecords } from '../../data/recordServices.ts';
import { createLazyHooks } from '../../runtime/createLazyHooks.ts';
import type { Runtime } from '../../runtime/runtime.ts';

/** Loads the GraphQL client on first use, because most sessions never need it. */
export function registerGraphQL(runtime: Runtime): void {
  const lazy = createLazyHooks(runtime, () => import('./service.ts'));
  runtime.fill(
    getGraphQLRequestText,
    lazy(({ getPageText }) => getPageText),
  );
  runtime.fill(
    readGraphQLList,
    lazy(({ readList }) => readList),
  );
  runtime.fill(graphQLRecords, {
    canAnswer: lazy(({ graphQLService }) => graphQLService.canAnswer),
    fetchObjects: lazy(({ graphQLService }) => graphQLService.fetchObjects),
    search: lazy(({ graphQLService }) => graphQLService.search),
    getSavedSearches: lazy(({ graphQLService }) => graphQLService.getSavedSearches),
    getSavedSearchResult: lazy(({ graphQLService }) => graphQLService.getSavedSearchResult),
    getSavedSearchSort: lazy(({ graphQLService }) => graphQLService.getSavedSearchSort),
    getSortableFields: lazy(({ graphQLService }) => graphQLService.getSortableFields),
  });
}
