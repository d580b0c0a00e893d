/*
 * Connects the GraphQL client to the runtime without importing its code at startup. Each hook
 * stands for one function of service.ts and picks it from the module once that is loaded.
 */
import { getGraphQLRequestText } from '../../data/local/graphQL/requestText.ts';
import { readGraphQLList } from '../../data/lov/hooks.ts';
import { graphQLRecords } from '../../data/recordServices.ts';
import { createLazyHooks } from '../../runtime/createLazyHooks.ts';
import type { Runtime } from '../../runtime/runtime.ts';

/** Loads the GraphQL client on first use, because most sessions never need it. */
export function registerGraphQL(runtime: Runtime): void {
  // The import must stay inside this function, since a static import of service.ts would load the
  // client at startup.
  const createHook = createLazyHooks(runtime, () => import('./service.ts'));
  runtime.provide(
    getGraphQLRequestText,
    createHook(({ getPageText }) => getPageText),
  );
  runtime.provide(
    readGraphQLList,
    createHook(({ readList }) => readList),
  );
  // The functions are taken off graphQLService one by one, so they can't count on being called
  // with it as their this value.
  runtime.provide(graphQLRecords, {
    canAnswer: createHook(({ graphQLService }) => graphQLService.canAnswer),
    fetchObjects: createHook(({ graphQLService }) => graphQLService.fetchObjects),
    search: createHook(({ graphQLService }) => graphQLService.search),
    getSavedSearches: createHook(({ graphQLService }) => graphQLService.getSavedSearches),
    getSavedSearchResult: createHook(({ graphQLService }) => graphQLService.getSavedSearchResult),
    getSavedSearchSort: createHook(({ graphQLService }) => graphQLService.getSavedSearchSort),
    getSortableFields: createHook(({ graphQLService }) => graphQLService.getSortableFields),
  });
}
