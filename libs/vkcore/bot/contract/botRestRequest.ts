import type { BotQueryParam } from './botQueryRequest.ts';
import { parseStored, pick } from './stored.ts';
import { BotRestRequestType } from './vocabulary.ts';

const { QUERY, SAVED_SEARCH, SAVED_SEARCH_UUID, RELATED, KEYWORD_SEARCH } = BotRestRequestType;

export interface SavedSearchMatchResult {
  readonly savedSearch?: { readonly id: string; readonly name: string } | undefined;
  readonly score?: number | undefined;
  /** The attributes that the search's name is about, if the assistant service understood it: "customers" */
  readonly namedAttributes?: readonly string[] | undefined;
}

const fields = [
  'resource',
  'query',
  'dynamicParams',
  'searchText',
  'isPlural',
  'isElastic',
  'savedSearchResult',
  'confidenceThreshold',
  'queryUuid',
  'savedSearchName',
  'contextResource',
  'relatedQuery',
] as const;

type RequestOptions = Partial<Omit<BotRestRequest, 'type'>>;

const keyOf = (type: BotRestRequestType, options: RequestOptions) => JSON.stringify({ type, ...options });

/** Describes how an answer was fetched, so that its next page can be fetched later. Messages store it as text. */
export class BotRestRequest {
  resource: string | undefined;
  query: string | undefined;
  dynamicParams: readonly BotQueryParam[] | undefined;
  searchText: string | undefined;
  /** Whether the search text can be a part of the names, even if a record has exactly this name. */
  isPlural: boolean | undefined;
  isElastic: boolean | undefined;
  savedSearchResult: SavedSearchMatchResult | undefined;
  confidenceThreshold: number | undefined;
  queryUuid: string | undefined;
  savedSearchName: string | undefined;
  contextResource: string | undefined;
  relatedQuery: unknown;

  constructor(readonly type: BotRestRequestType) {}

  static getQueryRestRequestPageKey(
    resource: string,
    query: string,
    dynamicParams: readonly BotQueryParam[] | undefined,
    isElastic: boolean,
    searchText?: string,
    isPlural?: boolean,
  ): string {
    return keyOf(QUERY, { resource, query, dynamicParams, isElastic, searchText, isPlural });
  }

  static getKeywordSearchRestRequestPageKey(
    resource: string,
    query: string,
    dynamicParams: readonly BotQueryParam[] | undefined,
    searchText: string,
    isPlural?: boolean,
  ): string {
    return keyOf(KEYWORD_SEARCH, { resource, query, dynamicParams, searchText, isPlural });
  }

  static getSavedSearchRestRequestPageKey(
    resource: string,
    dynamicParams: readonly BotQueryParam[] | undefined,
    savedSearchResult: SavedSearchMatchResult,
    confidenceThreshold: number,
    searchText?: string,
  ): string {
    return keyOf(SAVED_SEARCH, { resource, dynamicParams, savedSearchResult, confidenceThreshold, searchText });
  }

  static getSavedSearchUUIDRestRequestPageKey(
    resource: string,
    queryUuid: string,
    savedSearchName: string | undefined,
    dynamicParams: readonly BotQueryParam[] | undefined,
    searchText?: string,
  ): string {
    return keyOf(SAVED_SEARCH_UUID, { resource, queryUuid, savedSearchName, dynamicParams, searchText });
  }

  static getRelatedRestRequestPageKey(
    resource: string,
    contextResource: string,
    relatedQuery: unknown,
    dynamicParams?: readonly BotQueryParam[],
  ): string {
    return keyOf(RELATED, { resource, contextResource, relatedQuery, dynamicParams });
  }

  static getBotRestReqFromPaginationKey(key: string): string {
    return key;
  }

  static fromJSON(text: string): BotRestRequest | undefined {
    const stored = parseStored(text, 'Unable to parse bot_response_type ');
    const type = Object.values(BotRestRequestType).find((known) => known === stored?.type);
    return stored && type && Object.assign(new BotRestRequest(type), pick(stored, fields, fields));
  }
}
