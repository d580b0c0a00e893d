import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { hasUserRelevantItemField } from '../../search/service/keywordSearch.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import type { SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import { DynamicParamsResponseType, SavedSearchResponseType } from '../contract/responseTypes.ts';
import { SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity, BotLimits, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { APPOINTMENT_NEXT_CURRENT_KEY, handleAppointmentResults } from '../language/appointments.ts';
import { getImpliedParams } from '../language/params.ts';
import { isUserRelevantSearchEnabled } from '../language/switches.ts';
import { processRequestedFields } from './fields.ts';
import { setCreateOrEditUserActions } from './forms.ts';
import { handleRetryPrompt } from './prompts.ts';
import { executeKeywordSearch, executeQuery, executeSavedSearch, handleDetailFetch } from './queries.ts';
import { SavedSearchMatch } from './savedSearchMatch.ts';
import { logBotUsage } from './usage.ts';
import { extractNameFromQuery } from './words.ts';

const { PICK_ONE, PICK_ONE_IN_CONTEXT, SEARCH_ALL_RESULTS } = BotUserActionType;
const { SAVED_SEARCH_HIGH_THRESHOLD } = BotLimits;

const info = (text: string) => VKCoreLogger.getLogger().info(text);

/** Input of a search. `contextParams` are conditions from the record in context. */
export interface SearchTask {
  readonly request: BotQueryRequest;
  readonly answer: IBotResponse;
  readonly result: BotQueryResult;
  readonly contextParams?: readonly BotQueryParam[] | undefined;
}

/** Whether the request is about a single record, which has to be found first. */
export const isAskedInContext = ({ intentType, method, requestedFields, child }: BotQueryRequest): boolean =>
  ['GET_IN_CONTEXT', 'GET_FIELDS', 'UPDATE_SALES_RECORDS'].includes(intentType ?? '') ||
  method === 'CREATE' ||
  requestedFields.length > 0 ||
  child !== undefined;

function askWhichRecord({ request, answer, result }: SearchTask, isInContext: boolean): BotQueryResult {
  logBotUsage(request.resource, UsageAction.BOT_PICKONE);
  const turn = new BotConversation(request, result, answer);
  turn.contextRequest = request;
  return handleConversation(turn, isInContext ? PICK_ONE_IN_CONTEXT : PICK_ONE);
}

function setListContext({ request, answer, result }: SearchTask): BotQueryResult {
  BotMultiRowContextHandler.getInstance().setContextByResponse(result, request, answer.entityMatches);
  return result;
}

/** Finds "the next appointment" among the results. */
export function processDynamicQueryResults(
  processing: NonNullable<BotQueryRequest['furtherProcessing']>,
  found: CollectionOfRows,
): CollectionOfRows {
  if (processing.id !== APPOINTMENT_NEXT_CURRENT_KEY) return found;
  const { hasMore, querySuccessful, offset, source } = found;
  const rows = handleAppointmentResults(processing.key, found.rows);
  return Object.assign(new CollectionOfRows(), { rows, hasMore, querySuccessful, offset, source });
}

/** Searches by the conditions in the utterance. Undefined if no record meets them. */
export async function handleDynamicParams(task: SearchTask, searchText?: string): Promise<BotQueryResult | undefined> {
  const { request, result, contextParams = [] } = task;
  const { resource, furtherProcessing } = request;
  if (!resource) return undefined;
  const isAboutOneRecord = request.requestedFields.length > 0 || request.child || request.isCreateOrEdit();
  const spokenParams = [...request.params, ...contextParams];
  const isList = !isAboutOneRecord && !furtherProcessing;
  const params = isList ? [...spokenParams, ...(await getImpliedParams(resource, spokenParams))] : spokenParams;
  const page = {
    resource,
    query: request.queryId ?? 'bot',
    params,
    isElastic: request.isElastic,
    searchText,
    ...(furtherProcessing && { limit: 100, sort: furtherProcessing.sort }),
  };
  const found = await executeQuery(page, result);
  if (!found?.rows.length) return undefined;
  logBotUsage(resource, UsageAction.BOT_DYNAMICQUERY);
  result.resource = resource;
  result.setRows(resource, furtherProcessing ? processDynamicQueryResults(furtherProcessing, found) : found);
  // The page after the next appointment would leave out those between them.
  if (furtherProcessing) result.paginationKey = undefined;
  const count = result.getRows()?.rows.length ?? 0;
  if (isAboutOneRecord) {
    if (count > 1) return askWhichRecord(task, true);
    if (count === 1) return finishOne(task);
  } else describeConditions(task, params);
  return setListContext(task);
}

/** Adds the search conditions to the answer. */
export function describeConditions(
  { request, result }: Pick<SearchTask, 'request' | 'result'>,
  params: readonly BotQueryParam[],
): void {
  const response = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
  response.dynamicParams = params;
  response.id = request.furtherProcessing?.key ?? request.query?.key;
  result.responseType = response;
}

/** An empty list is an answer too, such as "nothing is due tomorrow". */
export function createEmptyAnswer(task: SearchTask): BotQueryResult {
  const { request, result } = task;
  describeConditions(task, request.params);
  result.resource = request.resource;
  result.setRows(request.resource ?? '', new CollectionOfRows());
  return result;
}

/** Handles requests without any conditions, such as "show my tasks". */
export async function fetchWholeList(task: SearchTask): Promise<BotQueryResult> {
  const { request, result } = task;
  const { resource = '', isElastic } = request;
  const params = await getImpliedParams(resource, []);
  const found = await executeQuery({ resource, query: request.queryId ?? 'bot', params, isElastic }, result);
  if (params.length > 0) describeConditions(task, params);
  result.resource = resource;
  result.setRows(resource, found);
  return setListContext(task);
}

/** Does what the user asked for with the only record that was found. */
async function finishOne(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  if (request.requestedFields.length > 0 || request.isFieldQuery) {
    return processRequestedFields(request, result.getRows(), result, answer);
  }
  if (request.child && !request.isCreateOrEdit()) return handleDetailFetch(request, result);
  if (request.isCreateOrEdit()) {
    setCreateOrEditUserActions(request.method, request.resource, result, request.child);
    return result;
  }
  if (request.userRelevantSearch) {
    const action = new SearchAllResultsUserAction(SEARCH_ALL_RESULTS);
    action.key = SEARCH_ALL_RESULTS;
    action.resource = request.resource;
    action.userRelevantSearch = true;
    action.searchText = result.searchText;
    action.resourceOriginalString = request.resourceOriginalString;
    action.entityMatch = answer.entityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY];
    result.userAction = action;
  }
  return result;
}

/** Runs the saved search that the user has named. */
export async function handleSavedSearch(
  task: SearchTask,
  match: SavedSearchMatchResult | undefined,
): Promise<BotQueryResult | undefined> {
  const { request, result, contextParams = [] } = task;
  const { resource } = request;
  if (!resource) return undefined;
  const params = [...request.params, ...contextParams];
  const found = await executeSavedSearch(resource, params, match, SAVED_SEARCH_HIGH_THRESHOLD, result);
  if (!found?.rows.length) return undefined;
  const response = new SavedSearchResponseType(BotResponseTypes.SAVED_SEARCH);
  response.savedSearchName = match?.savedSearch?.name;
  response.queryUuid = match?.savedSearch?.id;
  result.responseType = response;
  result.resource = resource;
  result.setRows(resource, found);
  logBotUsage(resource, UsageAction.BOT_SAVEDSEARCH);
  return setListContext(task);
}

/** Searches for the remaining words of the utterance. Undefined if a wider search should follow. */
export async function handleKeywordSearch(
  task: SearchTask,
  isInContext: boolean,
  isRelevantOnly: boolean,
): Promise<BotQueryResult | undefined> {
  const { request, answer, result, contextParams = [] } = task;
  const { resource } = request;
  if (!resource) return undefined;
  const searchesRelevantOnly =
    isRelevantOnly && isUserRelevantSearchEnabled() && (await hasUserRelevantItemField(resource));
  const words = extractNameFromQuery(request, answer);
  const page = {
    resource,
    query: request.queryId ?? 'bot',
    words,
    params: contextParams,
    isRelevantOnly: searchesRelevantOnly,
  };
  const found = await executeKeywordSearch(page, result);
  if (!found) return undefined;
  const count = found.rows.length;
  if (count === 0 && (request.canGuessBotResource || searchesRelevantOnly)) return undefined;
  request.userRelevantSearch = searchesRelevantOnly;
  result.resource = resource;
  result.setRows(resource, found);
  logBotUsage(resource, UsageAction.BOT_KEYWORDSEARCH);
  if (count === 0) {
    info('Keyword search resulted in zero records. Prompting to retry request');
    return handleRetryPrompt(request, result, answer);
  }
  info('Executed keyword search successfully and found some records that match.');
  return count === 1 ? finishOne(task) : askWhichRecord(task, isInContext);
}

export async function performKeywordSearch(
  task: SearchTask,
  isRelevantOnly: boolean,
): Promise<BotQueryResult | undefined> {
  const { request } = task;
  const hasContext = BotContextManager.getInstance().getContextRow() !== undefined;
  if (!request.resource && (!request.child || hasContext)) return undefined;
  return handleKeywordSearch(task, isAskedInContext(request), isRelevantOnly);
}

/**
 * Answers a plain question: by its conditions, by a saved search with a similar name, or by its words. Undefined if
 * none of these is possible.
 */
export async function processBotQueryRequestForContext(task: SearchTask): Promise<BotQueryResult | undefined> {
  const { request } = task;
  const { resource, utterance, child, params } = request;
  if (!resource) return undefined;
  const match = utterance && !child ? await SavedSearchMatch.matchForBestSavedSearch(resource, utterance) : undefined;
  const isNameSimilar = (match?.score ?? 0) >= SAVED_SEARCH_HIGH_THRESHOLD;
  if (params.length > 0 && (!isNameSimilar || resource === 'appointments')) {
    const found = await handleDynamicParams(task, request.recordName);
    if (found) return found;
  }
  const savedSearchResult = utterance ? await handleSavedSearch(task, match) : undefined;
  if (savedSearchResult) return savedSearchResult;
  const isRelevantOnly = !request.userSelection?.searchAllResults;
  const relevant = isRelevantOnly ? await performKeywordSearch(task, true) : undefined;
  return relevant ?? performKeywordSearch(task, false);
}
