import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotRestRequest } from '../contract/botRestRequest.ts';
import { BotRestRequestType } from '../contract/vocabulary.ts';
import { executeKeywordSearch, executeQuery, executeSavedSearch, executeSavedSearchForQueryUuid } from './queries.ts';
import { fetchRelatedPage } from './related.ts';

/** Fetches another page of an answer. */
export async function fetchPage(
  request: BotRestRequest,
  offset: number,
  isRelevantOnly: boolean,
  result: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  const { resource = '', query = 'bot', dynamicParams: params = [], searchText, savedSearchResult } = request;
  const { SAVED_SEARCH, SAVED_SEARCH_UUID, QUERY, RELATED, KEYWORD_SEARCH } = BotRestRequestType;
  switch (request.type) {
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
      const savedSearch = {
        resource,
        id: request.queryUuid ?? '',
        name: request.savedSearchName,
        offset,
        params,
        searchText,
      };
      return (await executeSavedSearchForQueryUuid(savedSearch, result)).getRowsForResource(resource);
    }
    case QUERY:
      return executeQuery(
        { resource, query, params, isElastic: request.isElastic ?? true, searchText, offset },
        result,
      );
    case RELATED:
      return fetchRelatedPage(resource, request.contextResource ?? '', request.relatedQuery, params, offset, result);
    case KEYWORD_SEARCH:
      return executeKeywordSearch({ resource, query, words: searchText ?? '', params, offset, isRelevantOnly }, result);
    default:
      return undefined;
  }
}
