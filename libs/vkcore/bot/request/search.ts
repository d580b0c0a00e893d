import { getActiveResources } from '../../definition/resourceNames.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { hasUserRelevantItemField } from '../../search/service/keywordSearch.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import type { SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import { SavedSearchResponseType } from '../contract/responseTypes.ts';
import { BotEntity, BotLimits, BotResponseTypes } from '../contract/vocabulary.ts';
import { NEXT_APPOINTMENT } from '../language/appointments.ts';
import { constructBotEntities, matchesOf, textsOf } from '../language/entities.ts';
import { getImpliedParams } from '../language/params.ts';
import { removePhrases } from '../language/phrases.ts';
import { isThe } from '../language/pronouns.ts';
import { isUserRelevantSearchEnabled } from '../language/switches.ts';
import { toNextOrLast } from '../transform/transform.ts';
import { isOf } from './currentCustomer.ts';
import { executeKeywordSearch, executeQuery, executeSavedSearch } from './queries.ts';
import { handleContextQuery } from './related.ts';
import { SavedSearchMatch } from './savedSearchMatch.ts';
import { describeConditions, processDynamicQueryResults, type SearchTask } from './searchTask.ts';
import { logBotUsage } from './usage.ts';
import { extractNameFromQuery } from './words.ts';

const { SAVED_SEARCH_HIGH_THRESHOLD } = BotLimits;

/** Searches by the conditions that the user sets, and by a name if there is one. */
export async function handleDynamicParams(task: SearchTask): Promise<BotQueryResult> {
  const { request, result } = task;
  const { resource = '', furtherProcessing, recordName, isElastic, botResource } = request;
  const isPlural = botResource?.isSingular === false;
  // "The blast chiller deal" can be closed, but "blast chiller deals over 50k" are open.
  const isList = !furtherProcessing && (!recordName || isPlural) && request.requestedFields.length === 0;
  const params = isList ? [...request.params, ...(await getImpliedParams(resource, request.params))] : request.params;
  const page = {
    resource,
    query: request.queryId ?? 'bot',
    params,
    isElastic,
    searchText: recordName,
    isPlural,
    ...(furtherProcessing && { limit: 100, sort: furtherProcessing.sort }),
  };
  const found = await executeQuery(page, result);
  logBotUsage(resource, UsageAction.BOT_DYNAMICQUERY);
  result.resource = resource;
  result.searchText = recordName;
  result.setRows(resource, furtherProcessing ? processDynamicQueryResults(request, found) : found);
  // The page after the next appointment would leave out those between them.
  if (furtherProcessing) result.paginationKey = undefined;
  if (params.length > 0) describeConditions(task, params);
  return result;
}

/** Runs the saved search that the user has named. */
export async function handleSavedSearch(
  task: SearchTask,
  match: SavedSearchMatchResult | undefined,
): Promise<BotQueryResult | undefined> {
  const { request, result } = task;
  const { resource = '' } = request;
  const { params } = request;
  const found = await executeSavedSearch(resource, params, match, SAVED_SEARCH_HIGH_THRESHOLD, result);
  if (!found) return undefined;
  // Filters of this list run the saved search again.
  request.savedSearch = match;
  const response = new SavedSearchResponseType(BotResponseTypes.SAVED_SEARCH);
  response.savedSearchName = match?.savedSearch?.name;
  response.queryUuid = match?.savedSearch?.id;
  if (params.length > 0) response.dynamicParams = params;
  result.responseType = response;
  result.resource = resource;
  result.setRows(resource, found);
  logBotUsage(resource, UsageAction.BOT_SAVEDSEARCH);
  return result;
}

/** Searches for the name that the user has said, if the search can be limited as requested. */
export async function performKeywordSearch(
  task: SearchTask,
  isRelevantOnly: boolean,
): Promise<BotQueryResult | undefined> {
  const canLimit = isUserRelevantSearchEnabled() && (await hasUserRelevantItemField(task.request.resource ?? ''));
  return isRelevantOnly && !canLimit ? undefined : handleKeywordSearch(task, isRelevantOnly);
}

/** Returns undefined if a search among all records should follow. */
async function handleKeywordSearch(task: SearchTask, isRelevantOnly: boolean): Promise<BotQueryResult | undefined> {
  const { request, result } = task;
  const { resource = '' } = request;
  const words = extractNameFromQuery(request);
  const isPlural = request.botResource?.isSingular === false;
  const found = await executeKeywordSearch(
    { resource, query: request.queryId ?? 'bot', words, isPlural, isRelevantOnly },
    result,
  );
  if (isRelevantOnly && !found?.rows.length) return undefined;
  request.userRelevantSearch = isRelevantOnly;
  result.resource = resource;
  result.setRows(resource, found ?? new CollectionOfRows());
  logBotUsage(resource, UsageAction.BOT_KEYWORDSEARCH);
  return result;
}

/** Returns the utterance without words such as "show me", which aren't part of a saved search's name. */
const withoutRequestWords = (answer: IBotResponse): string =>
  removePhrases(
    answer.query,
    matchesOf(constructBotEntities(answer, true), BotEntity.REQUEST_TYPE_ENTITY).map(
      ({ originalString }) => originalString,
    ),
  );

/**
 * Finds the last appointment if "the appointment with Aoife" is over. Undefined if the user doesn't mean a certain one:
 * "do I have an appointment with Aoife" only asks for the next ones.
 */
async function findOver({ request, answer, result }: SearchTask): Promise<BotQueryResult | undefined> {
  const { botResource, method, params, furtherProcessing, child, values } = request;
  const isDefinite = child !== undefined || textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isThe);
  const isOne = botResource?.isSingular && isDefinite && params.length === 0 && !furtherProcessing;
  const last = isOne && method !== 'UPDATE' ? await toNextOrLast(request, 'last') : undefined;
  const found = last && (await handleContextQuery({ request: last, answer, result: result.clone() }));
  return found?.getRows()?.rows.length ? found : undefined;
}

/** After Eoin's next appointment, "when do I see him again" is about the one after it. */
function leaveOutShown(request: BotQueryRequest): void {
  const { furtherProcessing, parent, meanings, params } = request;
  const shown = BotContextManager.getInstance().getContextRow('appointments');
  const start = shown?.get('ActivityStartDate');
  if (furtherProcessing?.key !== NEXT_APPOINTMENT || !shown || !start || !meanings.again) return;
  const isSame = parent
    ? shown.get('PrimaryContactId') === parent.getPrimaryKeyValue() ||
      isOf(shown, parent.getPrimaryDisplayAttributeName())
    : meanings.there;
  if (isSame) request.params = [...params, new BotQueryParam('ActivityStartDate', 'gt', start)];
}

/** In the afternoon, "what's left for Ballymore" isn't the visit of this morning. */
function leaveOutOver(request: BotQueryRequest): void {
  const { resource, method, meanings, params } = request;
  const hasDay = params.some(({ id }) => /^Activity(?:Start|End)Date$/.test(id));
  if (resource !== 'appointments' || method !== 'GET' || hasDay || !meanings.left) return;
  request.params = [...params, new BotQueryParam('ActivityEndDate', 'gte', '[$sysdatetime]')];
}

/** Finds the records that a request describes: by their owner, a saved search's name, conditions, or their own name. */
export async function processBotQueryRequestForContext(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer } = task;
  leaveOutShown(request);
  leaveOutOver(request);
  const { resource = '', recordName, params, userSelection } = request;
  if (request.parent) {
    const found = await handleContextQuery(task);
    return found.getRows()?.rows.length ? found : ((await findOver(task)) ?? found);
  }
  const named =
    request.savedSearch ?? (await SavedSearchMatch.matchForBestSavedSearch(resource, withoutRequestWords(answer)));
  const match = named && { namedAttributes: params.map(({ id }) => id), ...named };
  const savedSearchResult = match && (await handleSavedSearch(task, match));
  if (savedSearchResult) return savedSearchResult;
  // "Quote reviews" are those that are ahead, like "my appointments".
  const areAhead = resource === 'appointments' && request.botResource?.isSingular === false;
  if (!recordName || params.length > 0 || areAhead) return handleDynamicParams(task);
  const relevant = userSelection?.searchAllResults ? undefined : await performKeywordSearch(task, true);
  return relevant ?? (await performKeywordSearch(task, false)) ?? handleDynamicParams(task);
}

/** Finds the saved search with the name that the user says, even if the assistant service doesn't know the name. */
export async function findNamedSavedSearch(
  answer: IBotResponse,
): Promise<Pick<BotQueryRequest, 'resource' | 'savedSearch' | 'unusableWords'> | undefined> {
  const name = withoutRequestWords(answer);
  const resources = await getActiveResources();
  const matches = await Promise.all(
    resources.map((resource) => SavedSearchMatch.matchForBestSavedSearch(resource, name)),
  );
  const index = matches.findIndex((match) => match !== undefined);
  return index < 0 ? undefined : { resource: resources[index], savedSearch: matches[index], unusableWords: [] };
}
