/*
 * Reruns the search behind an answer from a given offset, so that its list can go on. The type
 * stored in the request decides which search runs. To gather a whole answer, the request is
 * restored from its pagination key, and pages are fetched one after another, each starting at the
 * number of rows collected so far.
 */
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { BotRestRequestType } from '../contract/vocabulary.ts';
import { executeKeywordSearch, executeQuery, executeSavedSearch, executeSavedSearchForQueryUuid } from './queries.ts';
import { fetchRelatedPage } from './related.ts';

/** Fetches another page of an answer. Related records always come in pages of the usual size. */
export async function fetchPage(
  request: BotRestRequest,
  offset: number,
  isRelevantOnly: boolean,
  result: BotQueryResult,
  limit?: number,
): Promise<CollectionOfRows | undefined> {
  const { resource = '', query = 'bot', dynamicParams: params = [], searchText, isPlural, savedSearchResult } = request;
  const { SAVED_SEARCH, SAVED_SEARCH_UUID, QUERY, RELATED, KEYWORD_SEARCH } = BotRestRequestType;
  switch (request.type) {
    // The limit isn't passed on here, so callers can't rely on getting pages of the size they
    // asked for.
    case SAVED_SEARCH:
      return executeSavedSearch(
        resource,
        params,
        savedSearchResult,
        request.confidenceThreshold ?? 0,
        result,
        searchText,
        offset,
      );
    case SAVED_SEARCH_UUID: {
      // A limit of 0 or undefined spreads to nothing, which leaves the key out entirely.
      const savedSearch = {
        resource,
        id: request.queryUuid ?? '',
        name: request.savedSearchName,
        offset,
        params,
        searchText,
        ...(limit && { limit }),
      };
      return (await executeSavedSearchForQueryUuid(savedSearch, result)).getRowsForResource(resource);
    }
    case QUERY:
      return executeQuery(
        {
          resource,
          query,
          params,
          isElastic: request.isElastic ?? true,
          searchText,
          isPlural,
          offset,
          ...(limit && { limit }),
        },
        result,
      );
    case RELATED:
      return fetchRelatedPage(resource, request.contextResource ?? '', request.relatedQuery, params, offset, result);
    case KEYWORD_SEARCH:
      return executeKeywordSearch(
        { resource, query, words: searchText ?? '', isPlural, params, offset, isRelevantOnly, ...(limit && { limit }) },
        result,
      );
    // For the loop below, undefined counts as an empty last page.
    default:
      return undefined;
  }
}

const PAGE_SIZE = 100;
/** Maximum number of records of an answer that are listed on a page of their own. */
const MAX_RECORDS = 500;

/** Fetches the records of all pages of an answer. Undefined if its query is unknown. */
export async function fetchAllPages({
  paginationKey,
}: {
  readonly paginationKey: string | undefined;
}): Promise<CollectionOfRows | undefined> {
  const request = paginationKey ? BotRestRequest.fromJSON(paginationKey) : undefined;
  if (!request) return undefined;
  const rows: Row[] = [];
  // With full pages of 100, the offsets are 0, 100, 200, 300 and 400, and the loop ends at 500
  // rows.
  for (let hasMore = true; hasMore && rows.length < MAX_RECORDS; ) {
    const page = await fetchPage(request, rows.length, false, new BotQueryResult(), PAGE_SIZE);
    rows.push(...(page?.rows ?? []));
    // An empty page must end the loop even if it promises more: the offset wouldn't grow, and the
    // same page would be requested forever.
    hasMore = page?.hasMore === true && page.rows.length > 0;
  }
  // The total counts the collected rows, even if the maximum has cut the answer short.
  return Object.assign(new CollectionOfRows(), { rows, querySuccessful: true, totalResults: rows.length });
}
