import { foldText } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { hasUserRelevantItemField } from '../../search/service/keywordSearch.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import type { SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import {
  DynamicParamsResponseType,
  KeywordSearchResponseType,
  SavedSearchResponseType,
} from '../contract/responseTypes.ts';
import { SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity, BotLimits, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { APPOINTMENT_NEXT_CURRENT_KEY, handleAppointmentResults } from '../language/appointments.ts';
import { constructBotEntities, matchesOf } from '../language/entities.ts';
import { getEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { matchLOVValue, matchLovKey } from '../language/lovs.ts';
import { addActivityParams, getImpliedParams } from '../language/params.ts';
import { hasWholeWords, singularOf } from '../language/phrases.ts';
import { isUserRelevantSearchEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { processRequestedFields } from './fields.ts';
import { setCreateOrEditUserActions } from './forms.ts';
import { namesOwner } from './guess.ts';
import { handleRetryPrompt } from './prompts.ts';
import {
  executeKeywordSearch,
  executeQuery,
  executeSavedSearch,
  handleDetailFetch,
  search,
  searchName,
} from './queries.ts';
import { isInPlace, isPlaceName } from './rows.ts';
import { SavedSearchMatch } from './savedSearchMatch.ts';
import { logBotUsage } from './usage.ts';
import { extractNameFromQuery } from './words.ts';

const { PICK_ONE, PICK_ONE_IN_CONTEXT, SEARCH_ALL_RESULTS } = BotUserActionType;
const { SAVED_SEARCH_HIGH_THRESHOLD } = BotLimits;

const info = (text: string) => VKCoreLogger.getLogger().info(text);

/** ID of the mapping for words such as "biggest". */
export const ORDER_KEY = 'order';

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
  return handleConversation(turn, isInContext || request.deviceAction ? PICK_ONE_IN_CONTEXT : PICK_ONE);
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
  const isNext = furtherProcessing?.id === APPOINTMENT_NEXT_CURRENT_KEY;
  const isOrdered = furtherProcessing?.id === ORDER_KEY;
  // "My biggest deal"
  const isOnlyFirst = isOrdered && !isAboutOneRecord && request.botResource?.isSingular === true;
  // "My five biggest deals"
  const isLimited = isOrdered && !isAboutOneRecord && !isOnlyFirst && furtherProcessing.limit !== undefined;
  const isList = isOrdered || (!isAboutOneRecord && !isNext);
  const params = isList ? [...spokenParams, ...(await getImpliedParams(resource, spokenParams))] : spokenParams;
  const page = {
    resource,
    query: request.queryId ?? 'bot',
    params,
    isElastic: request.isElastic,
    searchText,
    isPlace: searchText !== undefined && (await isPlace(request, searchText)),
    sort: furtherProcessing?.sort,
    ...(isNext && { limit: 100 }),
    // "When does my biggest deal close" is about the first one.
    ...((isOnlyFirst || (isAboutOneRecord && isOrdered)) && { limit: 1 }),
    ...(isLimited && { limit: furtherProcessing.limit }),
  };
  const found = await executeQuery(page, result);
  if (!found?.rows.length) return undefined;
  logBotUsage(resource, UsageAction.BOT_DYNAMICQUERY);
  result.searchText = searchText;
  result.resource = resource;
  const processed = furtherProcessing ? processDynamicQueryResults(furtherProcessing, found) : found;
  // During a meeting, "where's my next meeting" is about the one after it.
  const later = processed.rows.filter((row) => toInstant(row.get('ActivityStartDate')) > Date.now());
  const isRunning = isNext && isAboutOneRecord && later.length > 0;
  result.setRows(resource, isRunning ? Object.assign(processed.clone(), { rows: later }) : processed);
  // There are no further pages, because the user only asked for the next appointment or the biggest deal.
  if (isNext || isOnlyFirst || isLimited) result.paginationKey = undefined;
  if (isOnlyFirst || isLimited) Object.assign(found, { totalResults: found.rows.length, hasMore: false });
  const count = result.getRows()?.rows.length ?? 0;
  if (isAboutOneRecord) {
    if (count > 1) return askWhichRecord(task, true);
    // The answer also shows the record, because the user hasn't named it.
    if (isOrdered) result.parentRecordName = found.rows[0]?.getPrimaryDisplayAttributeName();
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

/** Creates the answer if no record meets the conditions, such as "nothing is due tomorrow". */
export async function createEmptyAnswer(task: SearchTask): Promise<BotQueryResult> {
  const { request, result } = task;
  // The answer mentions the conditions, because there can be closed records that the search has left out.
  describeConditions(task, [...request.params, ...(await getImpliedParams(request.resource ?? '', request.params))]);
  result.resource = request.resource;
  result.setRows(request.resource ?? '', new CollectionOfRows());
  return setListContext(task);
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

/** Maximum number of accounts in a place. With more of them, a search for their records would take too long. */
const MAX_ACCOUNTS = 100;

const hasName = (row: Row, words: string) => isPlaceName(row.getPrimaryDisplayAttributeName(), words);

/** Returns the "bakeries" in "leads for bakeries". Undefined if the words are no plural of an industry. */
async function findAccountsByIndustry(words: string): Promise<readonly Row[] | undefined> {
  const industry = singularOf(words);
  const mapping = getEntityMapping(BotEntity.VK_STANDARD_FIELDS, 'accounts', await loadEntityMap());
  const attribute = mapping?.values?.Industry?.key;
  if (!attribute || industry === words || !/^\p{Ll}+$/u.test(words)) return undefined;
  const code =
    (await matchLovKey('accounts', industry, attribute)) ?? (await matchLOVValue('accounts', industry, attribute));
  if (!code) return undefined;
  const params = [new BotQueryParam(attribute, 'equals', code)];
  const { rows, hasMore } = await search({ resource: 'accounts', params, limit: MAX_ACCOUNTS });
  return hasMore || rows.length === 0 ? undefined : rows;
}

/** Returns the accounts with this name, or those in this place. Undefined if the words mean neither. */
export async function findAccountsIn(words: string): Promise<readonly Row[] | undefined> {
  const ofIndustry = await findAccountsByIndustry(words);
  if (ofIndustry) return ofIndustry;
  const accounts = /\d/.test(words) ? undefined : await search({ resource: 'accounts', words, limit: MAX_ACCOUNTS });
  if (!accounts || accounts.hasMore) return undefined;
  const namesakes = accounts.rows.filter((row) => hasName(row, words));
  if (namesakes.length > 0) return namesakes;
  const local = accounts.rows.filter((row) => isInPlace(row, words));
  return local.length > 0 ? local : undefined;
}

export const placePrepositions = ['in', 'around', 'near', 'from'];

/** Whether the words of a search mean a place. Follow-ups such as "and in Cork?" have no utterance of their own. */
const isPlace = async ({ utterance }: BotQueryRequest, words: string): Promise<boolean> =>
  utterance ? namesOwner(utterance, words, placePrepositions) : (await findAccountsIn(words)) !== undefined;

/** Words before the name of a person or company. In "meetings with Clare", Clare isn't a county. */
const ownerPrepositions = 'with for by see seeing meet meeting met visit visited call called'.split(' ');

/** Finds the "service plan" in "service plan in Galway", even if it isn't open. Undefined if there is none. */
async function findDescribedInPlace(task: SearchTask, words: string): Promise<BotQueryResult | undefined> {
  const { request, result, contextParams = [] } = task;
  const open = await handleDynamicParams(task, words);
  if (open) return open;
  const { resource = '' } = request;
  const params = [...request.params, ...contextParams];
  const found = await executeKeywordSearch({ resource, words, params }, result);
  if (!found?.rows.length) return undefined;
  result.setRows(resource, found);
  describeConditions(task, params);
  return setListContext(task);
}

/**
 * Returns the condition for the records of local accounts, and for those whose own location is in this place, such as a
 * sales meeting in a hotel. Undefined if there are none of these.
 */
async function addLocated(
  { request, contextParams = [] }: SearchTask,
  words: string,
  ofLocal: BotQueryParam,
): Promise<BotQueryParam | undefined> {
  const { resource = '' } = request;
  const type = (await MetadataProvider.getInstance()).findType(resource);
  if (!type?.getAttribute('Location') || !type.primaryKey) return undefined;
  const params = addActivityParams(resource, [...request.params, ...contextParams]);
  const [named, local] = await Promise.all([
    search({ resource, words, params, limit: MAX_ACCOUNTS }),
    search({ resource, params: [...params, ofLocal], limit: MAX_ACCOUNTS }),
  ]);
  const localKeys = new Set(local.rows.map((row) => row.getPrimaryKeyValue()));
  const located = named.rows.filter(
    (row) =>
      !localKeys.has(row.getPrimaryKeyValue()) &&
      hasWholeWords(foldText(String(row.get('Location') ?? '')), foldText(words)),
  );
  if (located.length === 0 || local.hasMore) return undefined;
  const keys = [...localKeys, ...located.map((row) => row.getPrimaryKeyValue()), 0];
  return new BotQueryParam(type.primaryKey, 'in', keys.join(','));
}

/**
 * Finds records by the place of their accounts, as in "meetings in Cork". Undefined if the words aren't the name of a
 * place, or if the records have an address of their own. Only looks up lowercase words such as "compressor" if
 * `isUnknown` is true.
 */
async function findByPlace(task: SearchTask, isUnknown = false): Promise<BotQueryResult | undefined> {
  const { request, result, contextParams = [] } = task;
  const { resource = '', utterance, recordName } = request;
  // "Contacts in Cork who are buyers" has two names.
  const names = utterance ? matchesOf(constructBotEntities(task.answer, true), BotEntity.VK_RECORD_NAME) : [];
  const spokenNames = names.map(({ originalString }) => originalString);
  const words = spokenNames.find((name) => namesOwner(utterance, name, placePrepositions)) ?? recordName;
  const otherWords = spokenNames.filter((name) => name !== words).join(' ') || undefined;
  // A question about a field of "my largest deal in Kerry" also searches the deals in Kerry.
  const isFieldOfListed =
    request.requestedFields.length > 0 && request.botResource?.resourceOriginalString !== undefined;
  const isOther = isAskedInContext(request) && !(isFieldOfListed && request.intentType === 'GET_FIELDS');
  if (!words || request.deviceAction || isOther || request.child) return undefined;
  // "The pipeline for Kerry" is that of a county, unless a customer has this name.
  const isFor = namesOwner(utterance, words, ['for']);
  if (!isFor && namesOwner(utterance, words, ownerPrepositions)) return undefined;
  const isName = !utterance || /\p{Lu}/u.test(words) || namesOwner(utterance, words, placePrepositions);
  if (!isName && !isUnknown) return undefined;
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const accountKey = type?.getRelationships().get('accounts')?.sourceKey;
  const attributes = [...(type?.attributes.keys() ?? [])];
  const hasAddress = ['City', 'State'].every((part) => attributes.some((name) => name.endsWith(part)));
  const local = accountKey ? await findAccountsIn(words) : undefined;
  const isNamed = local?.[0] !== undefined && hasName(local[0], words);
  const isPlace = !isNamed && local?.some((row) => isInPlace(row, words)) === true;
  if (isFor && !isPlace) return undefined;
  if (!accountKey || !local || (hasAddress && isPlace)) return undefined;
  const keys = local.map((row) => row.getPrimaryKeyValue()).join(',');
  const ofLocal = new BotQueryParam(accountKey, local.length > 1 ? 'in' : 'equals', keys);
  const inPlace = (isNamed ? undefined : await addLocated(task, words, ofLocal)) ?? ofLocal;
  const taskInPlace = { ...task, contextParams: [...contextParams, inPlace] };
  const described = otherWords ? await findDescribedInPlace(taskInPlace, otherWords) : undefined;
  // If a record has these words, they name something, and an answer without them would be about other records.
  const isNamedThing =
    !described && otherWords !== undefined && (await searchName({ resource, words: otherWords })).rows.length > 0;
  const ofAccounts = described ?? (isNamedThing ? undefined : await handleDynamicParams(taskInPlace));
  // An appointment can be in Cork even if its account isn't.
  const hasLocation = !ofAccounts && !isNamed && type?.getAttribute('Location') !== undefined;
  const allWords = isNamedThing ? `${otherWords} ${words}` : words;
  const withWords = hasLocation ? await handleDynamicParams(task, allWords) : undefined;
  // The name of "Shannon Valley Meats" doesn't say where the appointment is.
  const isElsewhere = ({ rows, hasMore }: CollectionOfRows) =>
    !hasMore && !rows.some((row) => hasWholeWords(foldText(String(row.get('Location') ?? '')), foldText(words)));
  const rows = withWords?.getRows();
  const inLocation = rows && !isNamedThing && isElsewhere(rows) ? undefined : withWords;
  const found = ofAccounts ?? inLocation ?? (await createEmptyAnswer(task));
  // The answer mentions the place instead of the accounts.
  found.searchText = described ? `${otherWords} ${words}` : allWords;
  // "The cheapest" after "compressor deals in Cork"
  if (described && otherWords) Object.assign(request, { recordName: found.searchText, filterWords: otherWords });
  const { responseType } = found;
  if (responseType instanceof DynamicParamsResponseType) {
    responseType.dynamicParams = (responseType.dynamicParams ?? []).filter((param) => param !== inPlace);
  }
  result.resource = resource;
  return found;
}

/**
 * Finds the appointments of a colleague, as in "appointments with Orla". Undefined if nobody with this name owns any.
 */
async function findByOwner(task: SearchTask, name: string): Promise<BotQueryResult | undefined> {
  const { request, contextParams = [] } = task;
  const owner = await resolveAttribute('Owner', request.resource ?? '', await loadEntityMap());
  if (!owner || request.method !== 'GET' || request.deviceAction || request.child) return undefined;
  const found = await handleDynamicParams({
    ...task,
    contextParams: [...contextParams, new BotQueryParam(owner, 'contains', name)],
  });
  return found && Object.assign(found, { searchText: name });
}

/**
 * Whether unknown words only describe the records, as in "nice big deals". If nothing contains them, the answer leaves
 * them out and says so.
 */
function isDescription(request: BotQueryRequest): boolean {
  const { recordName, botResource, utterance, deviceAction, params, method } = request;
  // "Push my Kerrigan meeting tomorrow to 3" must not change another customer's.
  const [changed = ''] = utterance.split(/ (?:to|as|until|by) /i);
  if (method === 'UPDATE' && recordName && hasWholeWords(changed, recordName)) return false;
  const prepositions = [...ownerPrepositions, ...'at of from in to about on around near named the'.split(' ')];
  return (
    (botResource?.isSingular === false || params.length > 0) &&
    !deviceAction &&
    recordName !== undefined &&
    utterance !== '' &&
    !/\p{Lu}/u.test(recordName) &&
    !namesOwner(utterance, recordName, prepositions)
  );
}

/**
 * Returns the condition for records of the customer that the user has just seen. After "show Tralee Cider", "when's the
 * demo" is about the one there.
 */
function findCurrentOwner({ utterance, method }: BotQueryRequest, type?: TypeDefinition): BotQueryParam | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh && method !== 'CREATE' ? contexts.getContextRow() : undefined;
  const key = type?.getReferences().get(row?._getResourceName() ?? '')?.sourceKey;
  return row && key && /\b(?:the|their|his|her)\b/i.test(utterance)
    ? new BotQueryParam(key, 'equals', row.getPrimaryKeyValue())
    : undefined;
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
  // Keeps dates, choices and limits: a visit in October is no answer to "did I visit Adare Dairies in December". Other
  // numbers can be part of a name.
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const limits = request.params.filter(
    ({ id, operator }) =>
      type?.getAttribute(id)?.type?.startsWith('date') ||
      type?.getAttribute(id)?.lov ||
      ['gt', 'gte', 'lt', 'lte', 'between'].includes(operator) ||
      // After "my five biggest customers", "which of them are in Clare" is only about these.
      (id === type?.primaryKey && operator === 'in'),
  );
  const page = {
    resource,
    query: request.queryId ?? 'bot',
    words,
    params: [...limits, ...contextParams],
    isRelevantOnly: searchesRelevantOnly,
    isPlace: await isPlace(request, words),
  };
  const allFound = await executeKeywordSearch(page, result);
  if (!allFound) return undefined;
  // "When is the quote review" means one that is still to come, and "how much is the freezer job" an open deal.
  const isField =
    request.isFieldQuery || /^(?:when|where|what time)\b|\b(?:coming up|upcoming)\b/i.test(request.utterance);
  const isAboutOpen = isField && allFound.rows.length > 1 && !/\b(?:was|were|did)\b/i.test(request.utterance);
  const impliedParams = isAboutOpen ? await getImpliedParams(resource, page.params) : [];
  const openPage = { ...page, params: [...page.params, ...impliedParams], isList: true };
  const open = impliedParams.length > 0 ? await executeKeywordSearch(openPage, result) : undefined;
  const anywhere = open?.rows.length ? open : allFound;
  const owner = anywhere.rows.length > 1 ? findCurrentOwner(request, type) : undefined;
  const ofOwner = owner && (await executeKeywordSearch({ ...openPage, params: [...openPage.params, owner] }, result));
  const found = ofOwner?.rows.length ? ofOwner : anywhere;
  const count = found.rows.length;
  // Searches again without the limits, because "Skibbereen Ice Cream last month" can mean the account. The answer says
  // that it ignores the month.
  if (count === 0 && request.canGuessBotResource && limits.length > 0) {
    return handleKeywordSearch(
      { ...task, request: Object.assign(request, { params: [] }) },
      isInContext,
      isRelevantOnly,
    );
  }
  if (count === 0 && (request.canGuessBotResource || searchesRelevantOnly)) return undefined;
  request.userRelevantSearch = searchesRelevantOnly;
  result.resource = resource;
  result.setRows(resource, found);
  logBotUsage(resource, UsageAction.BOT_KEYWORDSEARCH);
  if (limits.length > 0 && result.responseType instanceof KeywordSearchResponseType) {
    result.responseType.dynamicParams = limits;
  }
  const local = count === 0 ? ((await findByPlace(task, true)) ?? (await findByOwner(task, words))) : undefined;
  if (local) return local;
  if (count === 0 && isDescription(request)) {
    Object.assign(result, { searchText: undefined, responseType: undefined });
    const next = { ...task, request: Object.assign(request, { recordName: undefined, utterance: '' }) };
    if (request.params.length === 0) return fetchWholeList(next);
    return (await handleDynamicParams(next)) ?? (await createEmptyAnswer(next));
  }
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
  const { resource, utterance, child, params, furtherProcessing } = request;
  if (!resource) return undefined;
  const foundByPlace = await findByPlace(task);
  if (foundByPlace) return foundByPlace;
  const match = utterance && !child ? await SavedSearchMatch.matchForBestSavedSearch(resource, utterance) : undefined;
  // "All cold leads" adds a value to "All leads", so it isn't this saved search.
  const values = matchesOf(constructBotEntities(task.answer, true), BotEntity.FIELD_VALUE_ENTITY);
  const name = match?.savedSearch?.name.toLowerCase() ?? '';
  const isWhole = values.every(({ originalString }) => hasWholeWords(name, originalString.toLowerCase()));
  const isNameSimilar = isWhole && (match?.score ?? 0) >= SAVED_SEARCH_HIGH_THRESHOLD;
  if ((params.length > 0 || furtherProcessing) && (!isNameSimilar || resource === 'appointments')) {
    const found = await handleDynamicParams(task, request.recordName);
    if (found) return found;
  }
  const savedSearchResult = utterance ? await handleSavedSearch(task, match) : undefined;
  if (savedSearchResult) return savedSearchResult;
  const isRelevantOnly = !request.userSelection?.searchAllResults;
  const relevant = isRelevantOnly ? await performKeywordSearch(task, true) : undefined;
  return relevant ?? performKeywordSearch(task, false);
}
