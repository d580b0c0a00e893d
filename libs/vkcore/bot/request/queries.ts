import { foldText } from 'platform';
import { Constants } from '../../constants/index.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import { applyPendingChanges } from '../../data/manager/pageDelivery.ts';
import { finishChecks } from '../../data/manager/recordChecks.ts';
import { describeList } from '../../data/manager/requestedList.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import type { HomePageCardSetting } from '../../definition/appSettings.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { HomePageCardsLoader } from '../../definition/screens/homePageCardsLoader.ts';
import { getDetailQuery, getListQuery } from '../../definition/shapes.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { SortEntry } from '../../search/query/criteria.ts';
import { ElasticSavedSearchProvider } from '../../search/service/elasticSavedSearchProvider.ts';
import { searchTypes } from '../../search/service/keywordSearch.ts';
import { fetchSavedSearchResults } from '../../search/service/savedSearchResults.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { getMappedQueryParams } from '../../util/queryParams.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest, type SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import { KeywordSearchResponseType, SavedSearchResponseType } from '../contract/responseTypes.ts';
import { BotLimits, BotQueryTypes, BotResponseTypes } from '../contract/vocabulary.ts';
import { getEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { addActivityParams, getTypeConditions } from '../language/params.ts';
import { hasWholeWords, hasWordStart, stemOf } from '../language/phrases.ts';
import { logBotUsage } from './usage.ts';

const { BOT_YELT_FETCH_LIMIT, FETCH_HOME_PAGE_QUERY_LIMIT } = BotLimits;

const log = () => VKCoreLogger.getLogger();

export const unknownRequest = (resource?: string, message = 'Unknown bot request', cause?: unknown) =>
  new ResourceError(VKCoreErrorCode.BOT_UNKOWN_REQUEST, message, cause, resource);

/** Creates the error for a failed read, which must not be mistaken for an empty result. */
const createReadError = (resource: string, cause: unknown) =>
  new ResourceError(VKCoreErrorCode.REMOTE_FETCH_FAILED, `${resource} could not be read`, cause, resource);

/** Operator for whole words, which the search service doesn't have. */
const CONTAINS_WORDS = 'containsWords';

export const toQueryParams = (params: readonly BotQueryParam[]) =>
  params.map(({ id, operator, value, conjunction }) => {
    const known = operator === CONTAINS_WORDS ? 'contains' : operator;
    return new QueryParam({ id, operator: known, value, conjunction });
  });

/** Returns the type's query with this name. Undefined selects its default query. */
export async function queryNamesOf(resource: string, query = 'bot'): Promise<readonly string[] | undefined> {
  return (await getListQuery(resource, query)) ? [query] : undefined;
}

/** Name of the sort order that each type defines for its lists. Its name is also needed to apply another order. */
export const LIST_ORDER = 'default';

interface Page {
  readonly resource: string;
  readonly query?: string;
  readonly params?: readonly BotQueryParam[] | undefined;
  readonly offset?: number;
  readonly limit?: number | undefined;
  /** Defaults to the order of the type's lists, or to the relevance for a search for words. */
  readonly sort?: unknown;
  /** Whether words can be a part of the names, even if a record has exactly this name, as in "freezer deals". */
  readonly isPlural?: boolean | undefined;
}

export const isSort = (sort: unknown): sort is readonly SortEntry[] => Array.isArray(sort);

interface SearchPage extends Page {
  readonly words?: string | undefined;
  readonly isRelevantOnly?: boolean;
  readonly isElastic?: boolean;
  /** Fields that must contain the words. Defaults to all. */
  readonly keywordFields?: readonly string[] | undefined;
  /** Whether to sort like the type's lists, even if the search has words. */
  readonly isList?: boolean;
}

/** Maximum number of records that are fetched to count them. */
const MAX_COUNTED = 500;

/** Adds the number of all records to a page, because only the search service returns it. */
export async function withTotal(
  page: CollectionOfRows,
  fetchFirst: (limit: number) => Promise<CollectionOfRows>,
): Promise<CollectionOfRows> {
  if (!page.hasMore || page.totalResults !== undefined) return page;
  const { rows, hasMore } = await fetchFirst(MAX_COUNTED);
  return hasMore ? page : Object.assign(page, { totalResults: rows.length });
}

/** Whether the attributes contain the whole words of the conditions for them, or the record meets the alternative. */
const hasWordsOf =
  (params: readonly BotQueryParam[]) =>
  (row: Row): boolean =>
    params.every(({ id, operator, value }, index) => {
      const next = params[index + 1];
      const isAlternative =
        next?.conjunction === 'or' &&
        String(next.value)
          .split(',')
          .includes(String(row.get(next.id)));
      const hasWords = () => hasWholeWords(foldText(String(row.get(id) ?? '')), foldText(String(value)));
      return operator !== CONTAINS_WORDS || isAlternative || hasWords();
    });

/** Searches records by conditions and words. */
export async function search(page: SearchPage): Promise<CollectionOfRows> {
  const { params = [], offset = 0, limit = BOT_YELT_FETCH_LIMIT } = page;
  if (!params.some(({ operator }) => operator === CONTAINS_WORDS)) return searchPage(page);
  const found = await searchPage({ ...page, offset: 0, limit: MAX_COUNTED });
  const rows = found.rows.filter(hasWordsOf(params));
  const end = offset + limit;
  const pageOfRows = { rows: rows.slice(offset, end), offset, hasMore: rows.length > end, totalResults: rows.length };
  return Object.assign(found.clone(), pageOfRows);
}

async function searchPage(page: SearchPage): Promise<CollectionOfRows> {
  const { resource, query = 'bot', params = [], offset = 0, limit = BOT_YELT_FETCH_LIMIT, sort, words = '' } = page;
  const isSorted = isSort(sort) || page.isList || !words;
  try {
    const pageQuery = {
      keywords: words,
      keywordFields: page.keywordFields,
      queryNames: await queryNamesOf(resource, query),
      orderBy: isSorted ? LIST_ORDER : undefined,
      offset,
      limit,
      dynamicParams: toQueryParams([...params, ...(await getTypeConditions(resource))]),
      sort: isSort(sort) ? sort : undefined,
      userRelevantOnly: page.isRelevantOnly,
    };
    const fetch = (range = {}) => searchTypes([resource], { ...pageQuery, ...range }, page.isElastic);
    const found = await finishChecks(await withTotal(await fetch(), (count) => fetch({ offset: 0, limit: count })));
    if (!words) {
      const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
      await applyPendingChanges(found, describeList({ ...pageQuery, shape }));
    }
    return found;
  } catch (error) {
    log().error(`Failed to search ${resource}: `, error);
    throw createReadError(resource, error);
  }
}

/** Runs a query of an object type. Adds the key for fetching other pages to the result. */
export async function executeQuery(
  page: Page & { readonly isElastic: boolean; readonly searchText?: string | undefined },
  result: BotQueryResult,
): Promise<CollectionOfRows> {
  const { resource, query = 'bot', params = [], isElastic, searchText, isPlural } = page;
  const allParams = query === 'bot' ? addActivityParams(resource, params, result.isPersonEntityResolved) : params;
  log().info(`Executing ${isElastic ? 'elastic ' : ''}query for ${resource}`);
  const isByName = resource === 'contacts' && params[0]?.id === 'ContactName';
  const pageRequest = { ...page, params: allParams, words: searchText, isList: true };
  const [relevantRows, found] = await Promise.all([
    isByName && isElastic ? search({ ...pageRequest, isRelevantOnly: true }).catch(() => undefined) : undefined,
    searchText ? searchName({ ...pageRequest, words: searchText }) : search(pageRequest),
  ]);
  result.paginationKey = BotRestRequest.getQueryRestRequestPageKey(
    resource,
    query,
    params,
    isElastic,
    searchText,
    isPlural,
  );
  return relevantRows?.rows.length ? relevantRows : found;
}

/** Maximum number of search results that are compared with a name. */
export const MAX_COMPARED = 200;

const nameOfRow = (row: Row): string => row.getPrimaryDisplayAttributeName();

/** Types with proper names. The others have ordinary words in theirs, which can be in the plural. */
const typesOfCustomers: readonly string[] = ['accounts', 'contacts'];

/** Returns the words that a name must contain, without the endings of plurals. */
export const wordsToFind = (name: string, resource: string): readonly string[] =>
  foldText(name)
    .split(/\s+/)
    .map((word) => (typesOfCustomers.includes(resource) ? word : stemOf(word)));

/** Returns the records whose names contain the words of this name. "Compressors" are also in "Compressor exchange". */
const filterNamed = (rows: readonly Row[], name: string, nameOf = nameOfRow): readonly Row[] =>
  rows.filter((row) => {
    const words = nameOf === nameOfRow ? wordsToFind(name, row._getResourceName()) : foldText(name).split(/\s+/);
    return words.every((word) => hasWordStart(nameOf(row), word));
  });

/**
 * Returns the records with exactly this name, or all whose names contain its words if there are none. `nameOf` returns
 * the name to compare: by default, that of the record itself.
 */
export function pickNamed(rows: readonly Row[], name: string, nameOf = nameOfRow): readonly Row[] {
  const matches = filterNamed(rows, name, nameOf);
  const exactMatches = matches.filter((row) => foldText(nameOf(row)) === foldText(name));
  return exactMatches.length > 0 ? exactMatches : matches;
}

/** Searches for records by name. If there are too many to compare, trusts the search service. */
export async function searchName(named: SearchPage & { readonly words: string }): Promise<CollectionOfRows> {
  const { words: name, offset = 0, limit = BOT_YELT_FETCH_LIMIT, resource } = named;
  const nameFields = getEntityMapping('default', resource, await loadEntityMap())?.params ?? [];
  const keywordFields = nameFields.length > 0 ? nameFields.map(({ attribute }) => attribute) : undefined;
  const page = { ...named, words: wordsToFind(name, resource).join(' '), keywordFields };
  const end = offset + limit;
  const found = offset < MAX_COMPARED ? await search({ ...page, offset: 0, limit: MAX_COMPARED }) : undefined;
  if (!found || (found.hasMore && found.rows.length < end)) return search(page);
  const pick = named.isPlural ? filterNamed : pickNamed;
  const matches = found.hasMore ? found.rows : pick(found.rows, name);
  const totalResults = found.hasMore ? found.totalResults : matches.length;
  const hasMore = found.hasMore || matches.length > end;
  return Object.assign(found.clone(), { rows: matches.slice(offset, end), offset, hasMore, totalResults });
}

/** Searches for words. The result contains them even if no records match. */
export async function executeKeywordSearch(
  page: Page & { readonly words: string; readonly isRelevantOnly?: boolean },
  result: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  const words = page.words.trim();
  if (!words) return undefined;
  const { resource, query = 'bot', params = [], isPlural } = page;
  log().info('Executing keyword search...');
  const response = new KeywordSearchResponseType(BotResponseTypes.KEYWORD_SEARCH);
  response.searchText = words;
  result.responseType = response;
  result.searchText = words;
  result.paginationKey = BotRestRequest.getKeywordSearchRestRequestPageKey(resource, query, params, words, isPlural);
  const pageRequest = { ...page, words, params: addActivityParams(resource, params, result.isPersonEntityResolved) };
  return searchName(pageRequest);
}

async function readSavedSearch(
  resource: string,
  id: string,
  params: readonly BotQueryParam[],
  words: string | undefined,
  offset: number,
  limit: number,
): Promise<CollectionOfRows> {
  const criteria = params.map(({ id, operator, value }) => ({ id, operator, value }));
  return finishChecks(await fetchSavedSearchResults({ resource, id, limit, offset, criteria, keywords: words }));
}

/** Runs the saved search that matches an utterance, if its name is similar enough. Never rejects. */
export async function executeSavedSearch(
  resource: string,
  params: readonly BotQueryParam[],
  match: SavedSearchMatchResult | undefined,
  threshold: number,
  result: BotQueryResult,
  searchText?: string,
  offset = 0,
): Promise<CollectionOfRows | undefined> {
  const id = match?.savedSearch?.id;
  if (!match || !id || (match.score ?? 0) < threshold) return undefined;
  try {
    const rows = await readSavedSearch(resource, id, params, searchText, offset, BOT_YELT_FETCH_LIMIT);
    const key = BotRestRequest.getSavedSearchRestRequestPageKey(resource, params, match, threshold, searchText);
    result.paginationKey = key;
    return rows;
  } catch (error) {
    log().error('Failed to run the matching saved search: ', error);
    return undefined;
  }
}

export interface SavedSearchRun {
  readonly resource: string;
  readonly id: string;
  readonly name?: string | undefined;
  readonly offset?: number;
  readonly limit?: number;
  readonly params?: readonly BotQueryParam[] | undefined;
  readonly searchText?: string | undefined;
}

export async function executeSavedSearchForQueryUuid(
  savedSearch: SavedSearchRun,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const { resource, id, offset = 0, limit = BOT_YELT_FETCH_LIMIT, params = [], searchText } = savedSearch;
  try {
    const rows = await readSavedSearch(resource, id, params, searchText, offset, limit);
    const savedSearchName =
      savedSearch.name ?? (await ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id))?.name;
    const response = new SavedSearchResponseType(BotResponseTypes.SAVED_SEARCH);
    response.savedSearchName = savedSearchName;
    response.queryUuid = id;
    log().info('Executed saved search');
    result.responseType = response;
    result.resource = resource;
    result.setRows(resource, rows);
    result.paginationKey = BotRestRequest.getSavedSearchUUIDRestRequestPageKey(
      resource,
      id,
      savedSearchName,
      params,
      searchText,
    );
    logBotUsage(resource, UsageAction.BOT_SAVEDSEARCH);
    return result;
  } catch (error) {
    log().error('Error executing saved search selection: ', error);
    throw createReadError(resource, error);
  }
}

const isCardOfKind = (kind: BotQueryTypes, { resource }: HomePageCardSetting) =>
  kind === BotQueryTypes.SALES_BRIEFING ||
  (kind === BotQueryTypes.TASKS && resource === 'tasks') ||
  (kind === BotQueryTypes.PIPELINE && resource === 'opportunities');

async function hasSavedSearch(resource: string, id: string): Promise<boolean> {
  const provider = ElasticSavedSearchProvider.getInstance();
  const searches = await provider.getSavedSearches(resource, 'renew').catch(() => provider.getSavedSearches(resource));
  return searches.has(id);
}

async function readCard(
  { resource, savedSearchQuuid: id, queryName = 'homePage', dynamicParams = [] }: HomePageCardSetting,
  request: Pick<BotQueryRequest, 'params'>,
  result: BotQueryResult,
  searchText: string | undefined,
): Promise<CollectionOfRows> {
  const limit = FETCH_HOME_PAGE_QUERY_LIMIT;
  if (id && (await hasSavedSearch(resource, id))) {
    log().info(`Executing predefined homePageQuery for where resource ${resource}`);
    const cardParams = dynamicParams.map((param) => new BotQueryParam(param.id ?? '', param.operator, param.value));
    const savedSearch = { resource, id, limit, params: [...cardParams, ...request.params], searchText };
    return (
      (await executeSavedSearchForQueryUuid(savedSearch, result)).getRowsForResource(resource) ?? new CollectionOfRows()
    );
  }
  const query = id ? 'homePage' : queryName;
  log().info(`Executing predefined query for where homePageQuery name is ${query}`);
  return executeQuery({ resource, query, params: request.params, isElastic: true, searchText, limit }, result);
}

/** Returns the records on the home page, in the order of its cards. A briefing contains all of them. */
export async function executePredefinedQueries(
  kind: BotQueryTypes,
  request: Pick<BotQueryRequest, 'params'>,
  result: BotQueryResult,
  searchText?: string,
): Promise<Map<string, CollectionOfRows>> {
  const cards = await HomePageCardsLoader.getInstance().getHomeQueries();
  if (!cards?.length) {
    throw new ResourceError(VKCoreErrorCode.BOT_ACCESS_ERROR, 'Access denied', undefined, result.resource);
  }
  const types = await MetadataProvider.getInstance();
  // Some cards show reports or news instead of records.
  const recordCards = cards.filter((card) => isCardOfKind(kind, card) && types.findType(card.resource));
  const results = await Promise.allSettled(
    recordCards.map(async (card) => {
      const cardResult = new BotQueryResult();
      return { cardResult, resource: card.resource, rows: await readCard(card, request, cardResult, searchText) };
    }),
  );
  const shownCards = results.flatMap((card) => (card.status === 'fulfilled' ? [card.value] : []));
  // A card that can't be read doesn't affect the others.
  const failed = results.find((card) => card.status === 'rejected');
  if (failed && shownCards.length === 0) throw failed.reason;
  const last = shownCards.at(-1);
  if (last) Object.assign(result, { resource: last.resource, paginationKey: last.cardResult.paginationKey });
  return new Map(shownCards.map(({ resource, rows }) => [resource, rows]));
}

/** Fetches the whole record. Lists contain only a part of it. */
export async function fetchDetailRow(
  values: Readonly<Record<string, unknown>>,
  resource: string,
): Promise<CollectionOfRows> {
  const row = { currentValues: { ...values } };
  const queryValues = getMappedQueryParams(await getDetailQuery(resource, 'default'), { row });
  return fetchPage({
    resource,
    viewType: Constants.DETAIL_VIEW,
    source: Constants.DATA_FETCH_SOURCE_REMOTE,
    queryNames: ['default'],
    queryValues,
    limit: 1,
  });
}

export async function fetchDetailByPrimaryKey(resource: string, key: unknown): Promise<CollectionOfRows | undefined> {
  const primaryKey = (await MetadataProvider.getInstance()).findType(resource)?.primaryKey;
  return primaryKey ? fetchDetailRow({ [primaryKey]: key }, resource) : undefined;
}

/** Replaces the record from a list with the whole record. */
export async function handleDetailFetch(request: BotQueryRequest, result: BotQueryResult): Promise<BotQueryResult> {
  const row: Row | undefined = result.getRows()?.rows[0];
  if (!row) throw unknownRequest(request.resource);
  const resource = request.resource ?? result.resource ?? '';
  const whole = await fetchDetailRow(row.currentValues, resource);
  if (whole.rows.length > 0) {
    result.setRows(resource, whole);
    result.child = request.child;
  }
  return result;
}
