import { foldText } from 'platform';
import { Constants } from '../../constants/index.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import type { HomePageCardSetting } from '../../definition/appSettings.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { HomePageCardsLoader } from '../../definition/screens/homePageCardsLoader.ts';
import { getDetailQuery, getListQuery } from '../../definition/shapes.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { SortEntry } from '../../search/query/criteria.ts';
import { ElasticSavedSearchProvider } from '../../search/service/elasticSavedSearchProvider.ts';
import { searchTypes } from '../../search/service/keywordSearch.ts';
import { canAnswer } from '../../search/service/listPages.ts';
import { fetchSavedSearchResults } from '../../search/service/savedSearchResults.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { getMappedQueryParams } from '../../util/queryParams.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest, type SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import { KeywordSearchResponseType, SavedSearchResponseType } from '../contract/responseTypes.ts';
import { BotLimits, BotQueryTypes, BotResponseTypes } from '../contract/vocabulary.ts';
import { addActivityParams, getTypeConditions } from '../language/params.ts';
import { hasWholeWord, hasWordStart, isSameName, singularOf } from '../language/phrases.ts';
import { searchWithPendingWrites } from './pendingRecords.ts';
import { isInPlace, preferWholeWords, textOf } from './rows.ts';
import { logBotUsage } from './usage.ts';

const { BOT_YELT_FETCH_LIMIT, FETCH_HOME_PAGE_QUERY_LIMIT } = BotLimits;

const log = () => VKCoreLogger.getLogger();

export const unknownRequest = (resource?: string, message = 'Unknown bot request', cause?: unknown) =>
  new ResourceError(VKCoreErrorCode.BOT_UNKOWN_REQUEST, message, cause, resource);

/** Creates the error for a failed read, which must not be mistaken for an empty result. */
const createReadError = (resource: string, cause: unknown) =>
  new ResourceError(VKCoreErrorCode.REMOTE_FETCH_FAILED, `${resource} could not be read`, cause, resource);

export const idsOf = (params: readonly BotQueryParam[]): ReadonlySet<string> => new Set(params.map(({ id }) => id));

const toQueryParams = (params: readonly BotQueryParam[]) =>
  params.map(({ id, operator, value, conjunction }) => new QueryParam({ id, operator, value, conjunction }));

/** Returns the name if the type has such a query. Otherwise undefined, which selects the default query. */
async function queryNamesOf(resource: string, query: string): Promise<readonly string[] | undefined> {
  return (await getListQuery(resource, query)) ? [query] : undefined;
}

/** Name of the sort order that each type defines for its lists. Requests with a `sort` of their own need it too. */
export const LIST_ORDER = 'default';

interface Page {
  readonly resource: string;
  readonly query?: string;
  readonly params?: readonly BotQueryParam[] | undefined;
  readonly offset?: number;
  readonly limit?: number | undefined;
  /** Defaults to relevance if the search has words, or to the order of the type's lists. */
  readonly sort?: unknown;
}

export const isSort = (sort: unknown): sort is readonly SortEntry[] => Array.isArray(sort);

interface SearchPage extends Page {
  readonly words?: string | undefined;
  readonly isRelevantOnly?: boolean;
  readonly isElastic?: boolean;
  /** Whether the words are the name of a place. "Ennis" then doesn't find "Enniscorthy". */
  readonly isPlace?: boolean;
  /** Whether to sort like the type's lists, even if the search has words. */
  readonly isList?: boolean;
}

/** Searches records by conditions and words. If nothing contains "cold rooms", searches for "cold room". */
export async function search(page: SearchPage): Promise<CollectionOfRows> {
  const found = await searchExactly(page);
  // Keeps names such as "Adare Dairies".
  const singular = page.words?.replace(/(?<!\p{L})\p{Ll}+/gu, singularOf);
  return found.rows.length > 0 || page.offset || singular === page.words
    ? found
    : searchExactly({ ...page, words: singular });
}

async function searchExactly(page: SearchPage): Promise<CollectionOfRows> {
  const { resource, query = 'bot', params = [], offset = 0, limit = BOT_YELT_FETCH_LIMIT, sort, words = '' } = page;
  const isSorted = isSort(sort) || page.isList || !words;
  try {
    const pageQuery = {
      keywords: words,
      queryNames: await queryNamesOf(resource, query),
      orderBy: isSorted ? LIST_ORDER : undefined,
      offset,
      limit,
      dynamicParams: toQueryParams([...params, ...(await getTypeConditions(resource))]),
      sort: isSort(sort) ? sort : undefined,
      userRelevantOnly: page.isRelevantOnly,
    };
    const usesService = page.isElastic !== false && (await canAnswer({ ...pageQuery, resource }));
    const withPendingWrites =
      usesService && !page.isRelevantOnly
        ? await orElse('Failed to search with pending changes: ', undefined, () =>
            searchWithPendingWrites({ ...pageQuery, resource }),
          )
        : undefined;
    return withPendingWrites ?? (await searchTypes([resource], pageQuery, page.isElastic));
  } catch (error) {
    log().error(`Failed to search ${resource}: `, error);
    throw createReadError(resource, error);
  }
}

/** Runs a query of an object type. Adds the key for fetching other pages to the result. */
export async function executeQuery(
  page: Page & Pick<SearchPage, 'isPlace'> & { readonly isElastic: boolean; readonly searchText?: string | undefined },
  result: BotQueryResult,
): Promise<CollectionOfRows> {
  const { resource, query = 'bot', params = [], isElastic, searchText } = page;
  const allParams = query === 'bot' ? addActivityParams(resource, params, result.isPersonEntityResolved) : params;
  log().info(`Executing ${isElastic ? 'elastic ' : ''}query for ${resource}`);
  result.appliedConditions = idsOf(allParams);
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
    page.sort,
  );
  return relevantRows?.rows.length ? relevantRows : found;
}

/** Maximum number of matches that are compared with the user's words. */
const MAX_COMPARED = 100;

/**
 * Returns the words of a search. Ignores everything but plain words: users also search for the last digits of a phone
 * number, or for "@example.ie".
 */
const plainWordsOf = (text: string): readonly string[] =>
  foldText(text)
    .split(/\s+/)
    .filter((word) => /^\p{L}+$/u.test(word));

/**
 * Whether the record contains one of the words only inside another one, as "Róisín" contains "Oisín". The search also
 * finds singulars, such as "owe" in "Listowel" for "owes".
 */
function hasHiddenMatch(row: Row, words: readonly string[]): boolean {
  const text = Object.values(row.currentValues).join(' ');
  return words.some((word) => {
    const forms = [word, singularOf(word)];
    return forms.some((form) => foldText(text).includes(form)) && !forms.some((form) => hasWordStart(text, form));
  });
}

/** Returns the records with exactly this name. If there are none, returns all that contain its words. */
function pickMatches(rows: readonly Row[], name: string, isPlace = false): readonly Row[] {
  if (isPlace) {
    const local = rows.filter((row) => isInPlace(row, name));
    return local.length > 0 ? local : rows.filter((row) => hasWholeWord(textOf(row), name));
  }
  const words = plainWordsOf(name);
  const matches = rows.filter((row) => !hasHiddenMatch(row, words));
  const exactMatches = matches.filter((row) => isSameName(row.getPrimaryDisplayAttributeName(), name));
  return exactMatches.length > 0 ? exactMatches : preferWholeWords(matches, words);
}

/**
 * Whether a customer has exactly the name that the user says, but doesn't meet the conditions. The others that the
 * search has found are different ones: "Mallow Creamery last week" isn't about Ballymore Creamery in Mallow.
 */
async function isNameOfOther(
  { resource, words = '', params = [], isPlace }: SearchPage,
  found: readonly Row[],
): Promise<boolean> {
  const isNamed = (row: Row) => isSameName(row.getPrimaryDisplayAttributeName(), words);
  const canBeOther = ['accounts', 'contacts'].includes(resource) && words.includes(' ') && !isPlace;
  if (!canBeOther || params.length === 0 || found.length === 0 || found.some(isNamed)) return false;
  return (await search({ resource, words, limit: MAX_COMPARED })).rows.some(isNamed);
}

/**
 * Whether a search for a place has only found records with a similar name, because the local ones don't meet the
 * conditions. "Shannon Valley Meats" is no answer for "meat companies in Shannon", and those in Enniscorthy are none
 * for "Ennis".
 */
async function isOutsidePlace(
  { resource, words = '', params = [], isPlace }: SearchPage,
  found: readonly Row[],
): Promise<boolean> {
  const isWord = /^\p{L}+$/u.test(words);
  const isLocal = (row: Row) => (isPlace ? isInPlace(row, words) : hasWholeWord(textOf(row), words));
  if (!(isPlace || isWord) || params.length === 0 || found.length === 0 || found.some(isLocal)) return false;
  return (await search({ resource, words, limit: MAX_COMPARED })).rows.some(isLocal);
}

/**
 * Searches for a name. "Mallow Creamery" means the records with exactly this name, even if the search also finds other
 * creameries in Mallow. If there are too many matches to compare, returns all of them.
 */
export async function searchName(page: SearchPage & { readonly words: string }): Promise<CollectionOfRows> {
  const { words: name, offset = 0, limit = BOT_YELT_FETCH_LIMIT } = page;
  const end = offset + limit;
  const found = offset < MAX_COMPARED ? await search({ ...page, offset: 0, limit: MAX_COMPARED }) : undefined;
  const last = found?.rows.at(-1);
  // The best matches come first. If "Ana" was only found in "manager" at the end, there are no more people with this
  // name.
  const isByRelevance = !isSort(page.sort) && !page.isList;
  const isCut = found?.hasMore && !(isByRelevance && last && hasHiddenMatch(last, plainWordsOf(name)));
  if (!found || (isCut && found.rows.length < end)) return search(page);
  const isOther = !isCut && ((await isNameOfOther(page, found.rows)) || (await isOutsidePlace(page, found.rows)));
  const matches = isCut ? found.rows : isOther ? [] : pickMatches(found.rows, name, page.isPlace);
  const totalResults = isCut ? found.totalResults : matches.length;
  const hasMore = isCut || matches.length > end;
  return Object.assign(found.clone(), { rows: matches.slice(offset, end), offset, hasMore, totalResults });
}

/** Searches for words. Also stores the words in `result`, even if no records match. */
export async function executeKeywordSearch(
  page: Page & Pick<SearchPage, 'isPlace' | 'isRelevantOnly' | 'isList'> & { readonly words: string },
  result: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  const words = page.words.trim();
  if (!words) return undefined;
  const { resource, query = 'bot', params = [] } = page;
  log().info('Executing keyword search...');
  const response = new KeywordSearchResponseType(BotResponseTypes.KEYWORD_SEARCH);
  response.searchText = words;
  result.responseType = response;
  result.searchText = words;
  result.appliedConditions = idsOf(params);
  result.paginationKey = BotRestRequest.getKeywordSearchRestRequestPageKey(resource, query, params, words);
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
  const allParams = [...params, ...(await getTypeConditions(resource))];
  const criteria = allParams.map(({ id, operator, value }) => ({ id, operator, value }));
  return fetchSavedSearchResults({ resource, id, limit, offset, criteria, keywords: words });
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
    result.appliedConditions = idsOf(params);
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
    result.appliedConditions = idsOf(params);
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

/** Returns the records on the home page, in the order of its cards. A briefing contains all cards. */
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
