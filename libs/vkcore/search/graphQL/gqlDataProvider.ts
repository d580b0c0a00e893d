/*
 * Answers requests for types, choices, saved searches and records by passing them on to the stores
 * and query builders of the GraphQL client. A saved search is looked up by its id in the cached
 * list and turned into a SavedSearchResults, which reads stored rows or fetches new ones. Remote
 * queries first check whether the service can be reached. The provider has no state of its own:
 * the types are in DescribedTypes and the searches in SavedSearchLists.
 */
import { Constants } from '../../constants/index.ts';
import { getGlobalSearchEnabledResources } from '../../definition/globalSearch.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { SortEntry } from '../query/criteria.ts';
import { findChoices } from './choices.ts';
import { canReachService } from './describeDocuments.ts';
import { DescribedTypes } from './describedTypes.ts';
import type { GQLChoice, GQLDescribe, GQLSavedSearch } from './describeJson.ts';
import { searchAllTypes } from './globalSearch.ts';
import type { GQLQuery } from './gqlQuery.ts';
import type { GQLTypeDefinition } from './gqlTypeDefinition.ts';
import { type SavedSearchEntry, SavedSearchLists } from './savedSearchLists.ts';
import { createSavedSearchQuery } from './savedSearchQuery.ts';
import { SavedSearchResults } from './savedSearchResults.ts';

/** Same arguments as for the search service. GraphQL ignores criteria, keyword fields and aggregations. */
export type SavedSearchRequest = [
  resource: string,
  savedSearchId: string,
  limit: number,
  sort?: readonly SortEntry[] | undefined,
  criteria?: unknown,
  searchText?: string | undefined,
  offset?: number | undefined,
  keywordFields?: unknown,
  aggregations?: unknown,
];

/**
 * Sends the core's requests to the GraphQL service. Failed queries return undefined, so that another service can
 * answer.
 */
export class GQLDataProvider {
  static getInstance(): GQLDataProvider {
    return Runtime.current.get(GQLDataProvider);
  }

  /** For an alias, returns its real type. */
  getType(resource: string): Promise<GQLTypeDefinition> {
    return DescribedTypes.getInstance().get(resource);
  }

  loadGQLDescribe(): Promise<void> {
    return DescribedTypes.getInstance().load();
  }

  updateDescribeFromServer(): Promise<GQLDescribe | undefined> {
    return orElse('Failed to update the GraphQL types: ', undefined, () => DescribedTypes.getInstance().download());
  }

  getSaveSearchDefinition(resource: string, useCache: boolean): Promise<readonly GQLSavedSearch[] | undefined> {
    return SavedSearchLists.getInstance().read(resource, useCache);
  }

  getSavedSearchList(resource: string, useCache = true): Promise<readonly SavedSearchEntry[] | undefined> {
    return SavedSearchLists.getInstance().list(resource, useCache);
  }

  async getSaveSearchDefByQid(resource: string, id: string): Promise<GQLSavedSearch | undefined> {
    // Gives undefined both if the list can't be read and if it has no search with this id.
    return (await this.getSaveSearchDefinition(resource, true))?.find(({ queryUuid }) => queryUuid === id);
  }

  async getSortCriteriaForSavedSearch(resource: string, id: string): Promise<readonly SortEntry[] | undefined> {
    return (await this.getSaveSearchDefByQid(resource, id))?.sort;
  }

  getQueryObject(...request: Parameters<typeof createSavedSearchQuery>): GQLQuery {
    return createSavedSearchQuery(...request);
  }

  getSavedSearchResultLocal(...request: SavedSearchRequest): Promise<CollectionOfRows> {
    // Sends no query and refreshes no definition. An unknown search rejects here, whereas the
    // remote methods return undefined.
    return logged('Fetch local saved search GQL failed.', async () =>
      (await this.#createResults(request)).readStored(),
    );
  }

  getSavedSearchResultRemote(...request: SavedSearchRequest): Promise<CollectionOfRows | undefined> {
    return this.#fetch(request, false);
  }

  /** Fetches whole records for offline use. Ignores the search text. */
  getSavedSearchResultRemoteWithDetailShapeForTraversal(
    ...[resource, id, limit, sort, criteria, , offset]: SavedSearchRequest
  ): Promise<CollectionOfRows | undefined> {
    // The undefined takes the place of the search text, so that the offset stays the seventh
    // entry, where #fetch expects it.
    return this.#fetch([resource, id, limit, sort, criteria, undefined, offset], true);
  }

  /** Searches all resources of the global search if none are given. Ignores queries and sort orders. */
  async globalSearch(
    keywords: string,
    resources?: readonly string[],
    _queryNames?: unknown,
    _queryValues?: unknown,
    _orderBy?: unknown,
    offset = 0,
    limit: number = Constants.FETCH_LIMIT,
    _sort?: unknown,
    _keywordFields?: unknown,
  ): Promise<CollectionOfRows | undefined> {
    // Returns early without an entry in the error log, as an unreachable service is no failure of
    // the search.
    if (!(await canReachService())) return undefined;
    // An empty list of resources counts as none given, so it also searches the default resources.
    return orElse('Execute Global Search by GQL failed.', undefined, async () =>
      searchAllTypes(keywords, resources?.length ? resources : await getGlobalSearchEnabledResources(), offset, limit),
    );
  }

  /** Rejects without a reason if the service has no list for the field. */
  async getLov(resource: string, path: string, parentValue?: unknown): Promise<readonly GQLChoice[]> {
    const read = async () => findChoices(await this.getType(resource), path, parentValue);
    // A failure to load the type also ends in this rejection, after it has been logged. An empty
    // list of choices is not undefined and is returned as it is.
    return (await orElse('Get Lov error: ', undefined, read)) ?? Promise.reject();
  }

  /**
   * Shared by both remote methods. All errors after the check of the service are logged and become
   * undefined, so callers need no catch of their own.
   */
  async #fetch(request: SavedSearchRequest, inDetail: boolean): Promise<CollectionOfRows | undefined> {
    if (!(await canReachService())) return undefined;
    try {
      // A missing offset means the first page. With a limit of 50, a call with offset 0 refreshes
      // the search and the next one with offset 50 doesn't.
      const [resource, , , , , , offset = 0] = request;
      // Only updates the search for the first page, so that all pages of a list use the same criteria.
      if (offset === 0) await SavedSearchLists.getInstance().refresh(resource, DescribedTypes.timeout.current);
      // Must come after the refresh, because #createResults reads the cached definition. The outer
      // await keeps a rejected fetch inside this try block; without it, the caller would get the
      // rejection.
      return await (await this.#createResults(request)).fetch(inDetail);
    } catch (error) {
      const code = error instanceof VKCoreError ? error.errorCode : undefined;
      VKCoreLogger.getLogger().error(`Execute Saved Search by GQL failed.\nerrorCode: ${code}\n`, error);
      return undefined;
    }
  }

  async #createResults([resource, id, limit, sort, , searchText, offset = 0]: SavedSearchRequest) {
    const search = await this.getSaveSearchDefByQid(resource, id);
    // An id that isn't in the list, or a list that can't be read, ends here. #fetch logs the error
    // code and returns undefined.
    if (!search) throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, `${resource} has no saved search ${id}`);
    return new SavedSearchResults(search, { resource, offset, limit, sort, searchText });
  }
}
