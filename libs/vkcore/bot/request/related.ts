import { Constants } from '../../constants/index.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import {
  getM2MQueryParams,
  getQueryParams,
  type RecordRequest,
  useBCRestFetchSource,
} from '../../definition/requestQueries.ts';
import { getListQuery } from '../../definition/shapes.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { hasUserRelevantItemField } from '../../search/service/keywordSearch.ts';
import { fetchListPage } from '../../search/service/listPages.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import type { QueryValues } from '../../util/values.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { type BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { PromptUserAction } from '../contract/userActions.ts';
import { BotLimits, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { attachSuggestionRows } from '../conversation/suggestions.ts';
import { constructBotEntities } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { fieldsOf } from '../language/objectMatches.ts';
import { addActivityParams, getImpliedParams } from '../language/params.ts';
import { isUserRelevantSearchEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { isShowing } from '../transform/selection.ts';
import { processRequestedFields } from './fields.ts';
import { handleRetryPrompt } from './prompts.ts';
import { executeKeywordSearch, fetchDetailRow, handleDetailFetch, LIST_ORDER, unknownRequest } from './queries.ts';
import { onlyRow } from './rows.ts';
import { SavedSearchMatch } from './savedSearchMatch.ts';
import { describeConditions, isAskedInContext } from './search.ts';
import { logBotUsage } from './usage.ts';
import { filterAllQuery } from './words.ts';

const REL_TYPE_M2M = 'm2m';
const { PICK_ONE_IN_CONTEXT, PROMPT } = BotUserActionType;

const info = (text: string) => VKCoreLogger.getLogger().info(text);

async function relationOf(resource: string, other: string): Promise<RelationshipDefinition | undefined> {
  return (await MetadataProvider.getInstance()).findType(resource)?.getRelationships().get(other);
}

/**
 * Whether records of one type can belong to those of another, and whether such a record can filter a list of the first
 * type.
 */
export async function isRelated(resource: string, other: string) {
  const [relation, reverseRelation] = await Promise.all([relationOf(resource, other), relationOf(other, resource)]);
  return {
    hasRelationShip: relation !== undefined || reverseRelation !== undefined,
    hasValidFilteringType: relation?.type !== '12m' && reverseRelation?.type !== 'm21',
  };
}

export async function getRelatedContext(resource: string, contextResource?: string): Promise<Row | undefined> {
  if (!contextResource) return undefined;
  if (!(await isRelated(resource, contextResource)).hasRelationShip) {
    info(`The context requested does not exist${contextResource}`);
    throw unknownRequest(resource);
  }
  return BotContextManager.getInstance().getContextRow(contextResource);
}

/** Whether the last answer was about the record in context, or about its related records. */
function isContextRecent(): boolean {
  const contexts = BotContextManager.getInstance();
  const parent = BotMultiRowContextHandler.getInstance().getContext()?.response.parentResource;
  return contexts.isCurrent || (parent !== undefined && parent === contexts.lastContextResource);
}

/**
 * After a list, "change its stage" or "call her" refers to one of the list's records, not to an earlier one. Asks which
 * one. Undefined if the last answer was a single record, or a list of another type.
 */
export async function chooseFromList(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const list = BotMultiRowContextHandler.getInstance().getContext()?.response;
  const rows = list?.getRows();
  if (!list?.resource || !rows || rows.rows.length < 2) return undefined;
  const [field] = fieldsOf(constructBotEntities(answer, true));
  const contextType = BotContextManager.getInstance().getContext()?.response.resource;
  const hasField = async (type: string | undefined) =>
    !field || !type || (await resolveAttribute(field, type, await loadEntityMap())) !== undefined;
  // After "their deals", "change its stage" can't refer to the account.
  if (!(await hasField(list.resource)) || (isContextRecent() && (await hasField(contextType)))) return undefined;
  if (request.resource && request.resource !== list.resource) return undefined;
  request.resource = list.resource;
  result.resource = list.resource;
  result.setRows(list.resource, rows);
  const turn = new BotConversation(request, result, answer);
  turn.contextRequest = request;
  return handleConversation(turn, PICK_ONE_IN_CONTEXT);
}

/** Returns the type of the record that "her" or "it" refers to. */
export function getContextResource(namedResource: string | undefined, request: BotQueryRequest): string | undefined {
  if (namedResource) return namedResource;
  const contexts = BotContextManager.getInstance();
  if (!contexts.getContextRow()) return undefined;
  // If the conversation has moved on, a new record doesn't belong to a customer that was mentioned earlier.
  if (request.method === 'CREATE' && !isContextRecent()) return undefined;
  const context = contexts.getContext()?.response;
  // A new record of the same type has the same parent as the one in context.
  const isSibling = context?.resource === request.resource && request.method === 'CREATE';
  return isSibling ? context?.parentResource : context?.resource;
}

/** Describes how to find the records of a type that belong to another record. */
export interface ContextQuery {
  readonly queryName: string;
  readonly query: Query | undefined;
  readonly params: QueryValues;
  readonly request: RecordRequest;
}

const mappingOf = (from: string, to: string) => ({ [from]: to });

async function findRelation(target: string, context: string) {
  const [relation, reverseRelation] = await Promise.all([relationOf(context, target), relationOf(target, context)]);
  if (relation) {
    const isSpecial = context === 'contacts' && (target === 'opportunities' || target === 'leads');
    if (isSpecial) info(`Special case relationship between contacts and ${target} so leaving queryName as ${context}`);
    const queryName = relation.type === '12m' || isSpecial ? context : 'idBasedSearch';
    return { type: relation.type, queryName, fieldMapping: mappingOf(relation.targetKey, relation.sourceKey) };
  }
  if (context === 'contacts' && target === 'leads') {
    return { type: 'm21', queryName: context, fieldMapping: mappingOf('PrimaryContactId', 'PartyId') };
  }
  return {
    type: reverseRelation?.type,
    queryName: context,
    fieldMapping: reverseRelation ? mappingOf(reverseRelation.sourceKey, reverseRelation.targetKey) : {},
  };
}

export async function calculateContextQuery(target: string, context: string, row: Row): Promise<ContextQuery> {
  const { type, queryName, fieldMapping } = await findRelation(target, context);
  const isFilled = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== '';
  const withoutEmptyValues = (params: QueryValues | undefined) =>
    Object.fromEntries(Object.entries(params ?? {}).filter(isFilled));
  if (type === REL_TYPE_M2M) {
    const whole = (await fetchDetailRow(row.currentValues, context)).rows[0] ?? row;
    const request = { objectName: target, row: whole, context: { parentState: { objectName: context } } };
    const query = await getListQuery(target, 'relatedSearch');
    return {
      queryName: 'relatedSearch',
      query,
      params: withoutEmptyValues(await getM2MQueryParams(request, query)),
      request,
    };
  }
  const request = { objectName: target, row, query: { name: [context], fieldMapping } };
  // Not every type has a query for a single key.
  const specificQuery = await getListQuery(target, queryName);
  const query = specificQuery ?? (await getListQuery(target, 'relatedSearch'));
  return {
    queryName: specificQuery ? queryName : 'relatedSearch',
    query,
    params: withoutEmptyValues(getQueryParams(target, query, request)),
    request,
  };
}

/** Whether records of a type can belong to this record. A task without an opportunity, for example, can't have leads. */
export async function canHaveRelated(target: string, row: Row): Promise<boolean> {
  const context = row._getResourceName();
  if (context === target || !(await isRelated(target, context)).hasRelationShip) return false;
  return Object.keys((await calculateContextQuery(target, context, row)).params).length > 0;
}

/**
 * Finds the latest record in the conversation that can have related records of the requested type. "His" and "her" only
 * refer to people. Undefined if there is none.
 */
async function findOwnerInContext({ resource, utterance, method }: BotQueryRequest): Promise<string | undefined> {
  if (!resource || method !== 'GET') return undefined;
  const contexts = BotContextManager.getInstance();
  const isPerson = /\b(?:he|she|his|hers?|him)\b/i.test(utterance);
  const earlierTypes = [...contexts.contextMap]
    .sort(([, one], [, other]) => other.createdDate - one.createdDate)
    .map(([type]) => type);
  const current = contexts.getContextRow()?._getResourceName();
  for (const type of new Set([...(current ? [current] : []), ...earlierTypes])) {
    const row = isPerson && type !== 'contacts' ? undefined : contexts.getContextRow(type);
    if (row && (await canHaveRelated(resource, row))) return type;
  }
  return undefined;
}

interface RelatedSearch {
  readonly target: string;
  readonly context: string;
  readonly params?: readonly BotQueryParam[];
  readonly searchText?: string | undefined;
  readonly offset?: number;
}

/**
 * Finds the records that belong to the one in context. Returns none if there are no conditions, because the server
 * would list all records of the type.
 */
export async function executeRelatedQuery(
  related: ContextQuery,
  { target, context, params = [], searchText, offset = 0 }: RelatedSearch,
  result: BotQueryResult,
): Promise<CollectionOfRows> {
  if (Object.keys(related.params).length === 0) return new CollectionOfRows();
  const conditions = addActivityParams(target, params, result.isPersonEntityResolved).map(
    ({ id, operator, value, conjunction }) => new QueryParam({ id, operator, value, conjunction }),
  );
  const page = {
    resource: target,
    queryNames: [related.queryName],
    queryValues: related.params,
    orderBy: LIST_ORDER,
    offset,
    limit: BotLimits.BOT_YELT_FETCH_LIMIT,
    dynamicParams: conditions,
  };
  const fromServer = () =>
    fetchPage({ ...page, viewType: Constants.LIST_VIEW, source: Constants.DATA_FETCH_SOURCE_REMOTE });
  const isForServer = await useBCRestFetchSource(related.request, related.query);
  const fromSearch = () => fetchListPage({ ...page, keywords: searchText });
  const found = await (isForServer ? fromServer() : fromSearch().catch(fromServer));
  const { queryName, params: values } = related;
  const pageQuery = { queryName, params: values };
  result.paginationKey = BotRestRequest.getRelatedRestRequestPageKey(target, context, pageQuery, params);
  return found;
}

/** Finds the record in whose context the user asks, such as Acme in "the opportunities of Acme". */
export async function getContextQueryResponse(
  answer: IBotResponse,
  contextRequest: BotQueryRequest,
): Promise<BotQueryResult> {
  const { resource } = contextRequest;
  if (!resource) throw unknownRequest();
  const words = contextRequest.recordName ?? filterAllQuery(answer, contextRequest);
  const result = new BotQueryResult();
  result.resource = resource;
  if (!words) return result;
  const isRelevantOnly =
    isUserRelevantSearchEnabled() &&
    !contextRequest.userSelection?.searchAllResults &&
    (await hasUserRelevantItemField(resource));
  const [relevantRows, allRows] = await Promise.all([
    isRelevantOnly ? executeKeywordSearch({ resource, words, isRelevantOnly: true }, result) : undefined,
    executeKeywordSearch({ resource, words }, result),
  ]);
  const isFound = (relevantRows?.rows.length ?? 0) > 0;
  contextRequest.userRelevantSearch = isRelevantOnly && (isFound || (allRows?.rows.length ?? 0) <= 1);
  result.searchText = words;
  result.setRows(resource, (isFound ? relevantRows : allRows) ?? new CollectionOfRows());
  return result;
}

/** Finds the record named as the context, and returns undefined. If there isn't exactly one, returns a question. */
export async function performOnlyContextQuery(
  answer: IBotResponse,
  request: BotQueryRequest,
  contextRequest: BotQueryRequest,
): Promise<BotQueryResult | undefined> {
  info('Resolving context query first');
  contextRequest.userSelection = request.userSelection?.searchAllResults ? request.userSelection : undefined;
  const found = await getContextQueryResponse(answer, contextRequest);
  const count = found.getRows()?.rows.length ?? 0;
  logBotUsage(found.resource, UsageAction.BOT_KEYWORDSEARCH);
  if (count === 1) {
    info('Context query resulted in one rec. Will be used as new context');
    BotContextManager.getInstance().setContextByResponse(found, contextRequest);
    return undefined;
  }
  if (count === 0) return handleRetryPrompt(request, found, answer);
  info('Context query resulted in more than one rec. Entering to resolve context first');
  logBotUsage(found.resource, UsageAction.BOT_PICKONE);
  const turn = new BotConversation(contextRequest, found, answer);
  turn.contextRequest = request;
  return handleConversation(turn, PICK_ONE_IN_CONTEXT);
}

/** Creates the request that finds the record named as the context of another request. */
export function contextRequestOf(request: BotQueryRequest): BotQueryRequest | undefined {
  const context = request.botResource?.context;
  if (!context?.resource) return undefined;
  const contextRequest = new BotQueryRequest();
  contextRequest.resource = context.resource;
  contextRequest.resourceOriginalString = context.resourceOriginalString;
  contextRequest.botResource = context;
  contextRequest.utterance = context.utterance ?? '';
  contextRequest.recordName = context.utterance;
  return contextRequest;
}

/** Whether a request isn't about the shown list. */
export async function isExitMultiRowContext(answer: IBotResponse, request: BotQueryRequest): Promise<boolean> {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const listedResource = list?.response.resource;
  const { resource, child, utterance, botResource, userSelection, params } = request;
  if (!listedResource || (resource && child)) return true;
  if (resource && resource !== listedResource) {
    const { hasRelationShip, hasValidFilteringType } = await isRelated(listedResource, resource);
    if (!hasRelationShip || !hasValidFilteringType || !filterAllQuery(answer, request)) return true;
  }
  if (utterance && resource) {
    const match = await SavedSearchMatch.matchForBestSavedSearch(resource, utterance);
    if ((match?.score ?? 0) >= BotLimits.SAVED_SEARCH_HIGH_THRESHOLD) return true;
  }
  if (botResource?.context || userSelection?.startNewSearch) return true;
  const listConditions = new Set(list.request.params.map(({ id }) => id));
  return (!resource || resource === listedResource) && params.some(({ id }) => listConditions.has(id));
}

async function askForContext(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  info(`Prompting for user to provide more information for ${request.resource}`);
  const action = new PromptUserAction(PROMPT);
  if (request.requestedFields.length > 0) action.requestedField = request.requestedFields.map(({ id }) => id);
  action.getInContext = isAskedInContext(request) || request.botResource?.context?.resource !== undefined;
  result.userAction = action;
  result.resource = request.resource;
  const turn = new BotConversation(request, result, answer);
  await attachSuggestionRows(turn);
  return handleConversation(turn, PROMPT);
}

/** Answers with the records that belong to the one in context. If the user names that record, finds it first. */
export async function handleContextQuery(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const contextRequest = contextRequestOf(request);
  if (contextRequest?.utterance) {
    const question = await performOnlyContextQuery(answer, request, contextRequest);
    if (question) return question;
  }
  const contexts = BotContextManager.getInstance();
  const owner = contextRequest || request.requestedFields.length > 0 ? undefined : await findOwnerInContext(request);
  const contextResource = owner ?? getContextResource(contextRequest?.resource, request);
  const resource = request.resource ?? contextResource;
  const row = contextResource ? contexts.getContextRow(contextResource) : undefined;
  if (!resource || !contextResource || !row) return askForContext(answer, request, result);
  if (request.requestedFields.length > 0 && (!request.resource || request.resource === contextResource)) {
    const rows = Object.assign(new CollectionOfRows(), { rows: [row] });
    result.resource = contextResource;
    result.setRows(contextResource, rows);
    return processRequestedFields(request, rows, result, answer);
  }
  if (resource === contextResource && request.child) {
    result.resource = resource;
    result.setRows(resource, onlyRow(row));
    return handleDetailFetch(Object.assign(request, { resource }), result);
  }
  if (resource === contextResource) {
    // Only shows the record for requests such as "open it", not for words without a meaning, such as "hello".
    if (!/^(?:open|show|tell)\b/i.test(request.utterance) || !isShowing(request.utterance)) {
      return askForContext(answer, request, result);
    }
    result.resource = resource;
    result.setRows(resource, onlyRow(row));
    return result;
  }
  await getRelatedContext(resource, contextResource);
  const contextQuery = await calculateContextQuery(resource, contextResource, row);
  const { params } = request;
  const allParams = [...params, ...(await getImpliedParams(resource, params, true))];
  const search = { target: resource, context: contextResource, params: allParams };
  const found = await executeRelatedQuery(contextQuery, search, result);
  logBotUsage(resource, UsageAction.BOT_CONTEXT_QUERY);
  result.resource = resource;
  result.parentResource = contextResource;
  result.parentRecordName = row.getPrimaryDisplayAttributeName();
  if (allParams.length > 0) describeConditions({ request, result }, allParams);
  result.setRows(resource, found);
  // "The first one" refers to the only record that met the conditions, not to the list before.
  if (found.rows.length > (params.length > 0 ? 0 : 1)) {
    BotMultiRowContextHandler.getInstance().setContextByResponse(result, request, answer.entityMatches);
  }
  return result;
}

/** Fetches another page of the records that belong to another one. */
export async function fetchRelatedPage(
  resource: string,
  context: string,
  storedQuery: unknown,
  conditions: readonly BotQueryParam[],
  offset: number,
  result: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  if (!isObject(storedQuery) || typeof storedQuery.queryName !== 'string' || !isObject(storedQuery.params))
    return undefined;
  const { queryName, params } = storedQuery;
  const query = await getListQuery(resource, queryName);
  const contextQuery = { queryName, query, params, request: { objectName: resource } };
  return executeRelatedQuery(contextQuery, { target: resource, context, offset, params: conditions }, result);
}
