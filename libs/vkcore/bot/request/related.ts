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
import { UsageAction } from '../../usage/usageAction.ts';
import type { QueryValues } from '../../util/values.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { PromptUserAction, RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotEntity, BotLimits, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { attachSuggestionRows } from '../conversation/suggestions.ts';
import { constructBotEntities, textsOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { fieldsOf } from '../language/objectMatches.ts';
import { addActivityParams, getImpliedParams, getTypeConditions } from '../language/params.ts';
import { hasWholeWords, hasWordStart, isSameName, singularOf } from '../language/phrases.ts';
import { isUserRelevantSearchEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { isShowing } from '../transform/selection.ts';
import { findMentioned } from './customerRecords.ts';
import { findDescribedOwners } from './describedOwner.ts';
import { processRequestedFields } from './fields.ts';
import { findCustomer, findOwnerByName, namesOwner } from './guess.ts';
import { searchWithPendingWrites } from './pendingRecords.ts';
import { handleRetryPrompt } from './prompts.ts';
import {
  executeKeywordSearch,
  fetchDetailRow,
  handleDetailFetch,
  idsOf,
  isSort,
  LIST_ORDER,
  search,
  unknownRequest,
} from './queries.ts';
import { jobPattern, onlyRow, textOf } from './rows.ts';
import { SavedSearchMatch } from './savedSearchMatch.ts';
import { describeConditions, findAccountsIn, isAskedInContext, ORDER_KEY } from './search.ts';
import { logBotUsage } from './usage.ts';
import { filterAllQuery } from './words.ts';

const REL_TYPE_M2M = 'm2m';
const { PICK_ONE_IN_CONTEXT, PROMPT } = BotUserActionType;

const info = (text: string) => VKCoreLogger.getLogger().info(text);

async function relationOf(resource: string, other: string): Promise<RelationshipDefinition | undefined> {
  return (await MetadataProvider.getInstance()).findType(resource)?.getRelationships().get(other);
}

/**
 * Whether the types are related (`hasRelationShip`), and whether a record of `other` can filter a list of `resource`
 * (`hasValidFilteringType`).
 */
export async function isRelated(resource: string, other: string) {
  const [relation, reverseRelation] = await Promise.all([relationOf(resource, other), relationOf(other, resource)]);
  return {
    hasRelationShip: relation !== undefined || reverseRelation !== undefined,
    hasValidFilteringType: relation?.type !== '12m' && reverseRelation?.type !== 'm21',
  };
}

const ownerPrepositions = 'with at of for see seeing saw meet meeting met visit visiting visited to'.split(' ');

/**
 * Finds the contact or account named in "meetings with Aoife Brennan" or "Mallow Creamery's deals". Searching the list
 * for these words would miss some of the customer's records, and find unrelated ones.
 */
export async function findNamedOwner(request: BotQueryRequest): Promise<void> {
  const { recordName, resource, botResource, child, requestedFields, utterance } = request;
  const isList = resource && resource !== 'accounts' && (!child || request.method === 'CREATE') && !requestedFields[0];
  if (!isList || !recordName || request.canGuessBotResource || botResource?.context) return;
  const type = request.resourceOriginalString ?? '';
  if (namesOwner(utterance, recordName, ownerPrepositions)) await findOwnerByName(request);
  else if (singularOf(type) !== type && /\p{Lu}/u.test(recordName)) {
    // "Which deals has Aoife Brennan" names the contact without a preposition.
    const customer = await findCustomer(recordName);
    if (!customer || !isSameName(customer.getPrimaryDisplayAttributeName(), recordName)) return;
    request.botResource = {
      resource,
      ...botResource,
      context: { resource: customer._getResourceName(), utterance: recordName },
    };
  }
  const owner = request.botResource?.context?.resource;
  // "Leads for Dingle" means the place if several customers are there.
  const local = owner === 'accounts' && request.method === 'GET' ? await findAccountsIn(recordName) : undefined;
  const isName = local?.some((row) => isSameName(row.getPrimaryDisplayAttributeName(), recordName));
  const isPlace = !isName && (local?.length ?? 0) > 1;
  if (isPlace) Object.assign(request, { utterance: '', botResource });
  else if (owner && (await isRelated(resource, owner)).hasRelationShip) request.recordName = undefined;
  else request.botResource = botResource;
}

/** Makes a request refer to the records of the customer with this name. Returns false if no single customer has it. */
export async function findCustomerOf(request: BotQueryRequest, name: string): Promise<boolean> {
  const { resource, botResource } = request;
  const customer = resource && !botResource?.context ? await findCustomer(name) : undefined;
  const type = customer?._getResourceName();
  if (!resource || !type || type === resource || !(await isRelated(resource, type)).hasRelationShip) return false;
  const context = { resource: type, utterance: name };
  Object.assign(request, { recordName: undefined, botResource: { resource, ...botResource, context } });
  return true;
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
export function isContextRecent(): boolean {
  const contexts = BotContextManager.getInstance();
  const parent = BotMultiRowContextHandler.getInstance().getContext()?.response.parentResource;
  return contexts.isCurrent || (parent !== undefined && parent === contexts.lastContextResource);
}

/**
 * Asks which of the listed records "change its stage" or "call her" refers to. Undefined if there is no list, or if the
 * request is about another record. Set `isCertain` if the request can only refer to the list.
 */
export async function chooseFromList(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  isCertain = false,
): Promise<BotQueryResult | undefined> {
  const list = BotMultiRowContextHandler.getInstance().getContext()?.response;
  const rows = list?.getRows();
  if (!list?.resource || !rows || rows.rows.length < 2) return undefined;
  const [field] = fieldsOf(constructBotEntities(answer, true));
  const contextType = BotContextManager.getInstance().getContext()?.response.resource;
  // The last meeting with a contact isn't a field.
  const isLastMeeting = field !== undefined && /^Last(?:Contact|Meeting)$/.test(field);
  const hasField = async (type: string | undefined) =>
    !field ||
    !type ||
    (isLastMeeting && type === 'contacts') ||
    (await resolveAttribute(field, type, await loadEntityMap())) !== undefined;
  // After "their deals", "change its stage" refers to a deal, because accounts have no stage.
  const isAboutContext = !isCertain && isContextRecent() && (await hasField(contextType));
  if (!(await hasField(list.resource)) || isAboutContext) return undefined;
  if (request.resource && request.resource !== list.resource) return undefined;
  request.resource = list.resource;
  result.resource = list.resource;
  result.setRows(list.resource, rows);
  const turn = new BotConversation(request, result, answer);
  turn.contextRequest = request;
  return handleConversation(turn, PICK_ONE_IN_CONTEXT);
}

/**
 * Asks which of the listed records a request refers to. Undefined if there is no list, or if the user has chosen one of
 * its records.
 */
export function askWhichListed(answer: IBotResponse, request: BotQueryRequest): BotQueryResult | undefined {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const type = list?.response.resource;
  const isList = (list?.response.getRows()?.rows.length ?? 0) > 1;
  if (!list || !type || !isList || BotContextManager.getInstance().getContextRow(type)) return undefined;
  const records = Object.assign(list.response.clone(), { userAction: undefined, intent: undefined });
  const turn = new BotConversation(list.request, records, answer);
  turn.contextRequest = request;
  return handleConversation(turn, PICK_ONE_IN_CONTEXT);
}

/** Matches tasks that are usually about the customer in the conversation, as in "send the price list". */
const customerMatter =
  /\b(?:call|ring|phone|text|contact|meet|see|thank|send|e-?mail|post|quotes?|quotation|prices?|pricing|offers?|invoices?|follow[- ]?up|chase|confirm|revise|draft|measure(?:ments)?|demo|deliver(?:y|ies)?|visit|contracts?|proposals?|drawings?|samples?|brochures?|estimate|survey|specs?|order confirmation|get back|(?:call|ring)(?: (?:him|her|them))? (?:back|again)|try|plan the next|next step|prepare|bring)\b/i;
const privateMatters =
  'milk|bread|groceries|shopping|lunch|petrol|diesel|car|van|jeep|tyres?|tires?|nct|bank|dentist|doctor|gp|physio|vet|hospital|school|cr[eè]che|kids?|children|wife|husband|mother|father|mam|mum|dad|birthday|gym|match|passport|licen[cs]e|insurance|expenses|toner|printer|laptop|hotel|flights?|accountant|landlord|plumber|hairdresser|barber|office|boss|home';
/** Whether a new task or appointment is about the user's own matters, or about somebody who is no customer. */
const isPrivate = (utterance: string): boolean =>
  new RegExp(`\\b(?:${privateMatters})\\b`, 'i').test(utterance) ||
  /\b(?:ring|call|phone|email|text|with|see|meet) (?:the|my) (?!(?:plant|sales|quality|production|finance|office)?\s*(?:manager|buyer|owner|customer|client)\b)\p{Ll}+(?=[\s.!]*$| (?:on|at|tomorrow|today|next|about|about)\b)/iu.test(
    utterance,
  );

/** Returns the type of the record that "her" or "it" refers to. */
export function getContextResource(namedResource: string | undefined, request: BotQueryRequest): string | undefined {
  if (namedResource) return namedResource;
  const contexts = BotContextManager.getInstance();
  if (!contexts.getContextRow()) return undefined;
  const { response: context, request: contextRequest } = contexts.getContext() ?? {};
  if (request.method === 'CREATE') {
    const isMentioned = /\b(?:him|his|her|them|their|it|its|there|for (?:that|this))\b/i.test(request.utterance);
    // If "my deals over 200k" found only one deal, the user hasn't asked for this deal in particular.
    const isOnlyOfList =
      contextRequest?.botResource?.isSingular === false && !contextRequest.recordName && !context?.parentResource;
    // If the conversation has moved on or paused, a new record doesn't belong to the earlier customer.
    // "Buy milk" and "a meeting with the dentist" have nothing to do with the last customer.
    // "Remind me the day before" and "remind me about that" are about the visit itself.
    const isAboutVisit = /\bbefore(?:hand)?(?: (?:it|that))?[\s.!]*$|\babout (?:it|that|this)\b/i.test(
      request.utterance,
    );
    const isAboutCustomer = request.resource !== 'tasks' || isAboutVisit || customerMatter.test(request.utterance);
    // An "ice bank" in a new deal isn't the user's own bank.
    const isOwnMatter = ['tasks', 'appointments'].includes(request.resource ?? '') && isPrivate(request.utterance);
    const isRelated = contexts.isFresh && !isOnlyOfList && isAboutCustomer && !isOwnMatter;
    if (!isContextRecent() || !(isMentioned || isRelated)) return undefined;
  }
  // After "which company is she with", "a meeting with her" still means the person.
  const isNewRecord = request.method === 'CREATE';
  const isPerson =
    isNewRecord && context?.resource === 'accounts' && /\b(?:him|his|her|he|she)\b/i.test(request.utterance);
  if (isPerson && contexts.getContextRow('contacts')) return 'contacts';
  if (isNewRecord && context?.resource === 'contacts' && /\b(?:to|on|for|about) it\b/i.test(request.utterance)) {
    return contexts.getThing()?._getResourceName();
  }
  // A new record of the same type has the same parent as the one in context, or the same customer.
  const isSibling = context?.resource === request.resource && isNewRecord;
  const refersToCustomer = /\b(?:him|his|her|them|their|there|another)\b/i.test(request.utterance);
  return isSibling
    ? (context?.parentResource ?? (refersToCustomer ? context?.resource : undefined))
    : context?.resource;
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
  // Some types don't have this query.
  const specificQuery = await getListQuery(target, queryName);
  const query = specificQuery ?? (await getListQuery(target, 'relatedSearch'));
  return {
    queryName: specificQuery ? queryName : 'relatedSearch',
    query,
    params: withoutEmptyValues(getQueryParams(target, query, request)),
    request,
  };
}

/**
 * Whether records of a type can belong to this record. A task without an opportunity, for example, can't have leads.
 */
export async function canHaveRelated(target: string, row: Row): Promise<boolean> {
  const context = row._getResourceName();
  if (context === target || !(await isRelated(target, context)).hasRelationShip) return false;
  return Object.keys((await calculateContextQuery(target, context, row)).params).length > 0;
}

/**
 * Returns the type of the latest record in the conversation that can have related records of the requested type. "His"
 * and "her" only refer to people.
 */
async function findOwnerInContext({ resource, utterance, method }: BotQueryRequest): Promise<string | undefined> {
  if (!resource || method !== 'GET') return undefined;
  const contexts = BotContextManager.getInstance();
  // After "appointments with Lough Derg Distillers", "their deals" are those of the distillery, not of the only
  // appointment.
  const parent = /\b(?:they|them|their)\b/i.test(utterance) && contexts.getContext()?.response.parentResource;
  const parentRow = parent && contexts.getContextRow(parent);
  if (parent && parentRow && (await canHaveRelated(resource, parentRow))) return parent;
  const isPerson = personPattern.test(utterance);
  for (const type of new Set(contexts.getContextRows().map((row) => row._getResourceName()))) {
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
  readonly sort?: unknown;
}

/**
 * Finds the records that belong to the one in context. Returns none if there are no conditions, because the server
 * would list all records of the type.
 */
export async function executeRelatedQuery(
  related: ContextQuery,
  { target, context, params = [], searchText, offset = 0, sort }: RelatedSearch,
  result: BotQueryResult,
): Promise<CollectionOfRows> {
  if (Object.keys(related.params).length === 0) return new CollectionOfRows();
  result.appliedConditions = idsOf(params);
  const allParams = [...params, ...(await getTypeConditions(target))];
  const conditions = addActivityParams(target, allParams, result.isPersonEntityResolved).map(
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
    sort: isSort(sort) ? sort : undefined,
  };
  const fromServer = () =>
    fetchPage({ ...page, viewType: Constants.LIST_VIEW, source: Constants.DATA_FETCH_SOURCE_REMOTE });
  const isForServer = await useBCRestFetchSource(related.request, related.query);
  const fromSearch = () => searchWithPendingWrites({ ...page, keywords: searchText });
  const found = await (isForServer ? fromServer() : fromSearch().catch(fromServer));
  const { queryName, params: values } = related;
  const pageQuery = { queryName, params: values, sort };
  result.paginationKey = BotRestRequest.getRelatedRestRequestPageKey(target, context, pageQuery, params);
  return found;
}

/** Finds the only "Hugh Hayes" in Tuam for "a visit with Hugh Hayes in Tuam". */
async function findByOtherNames(
  answer: IBotResponse,
  resource: string,
  name: string,
): Promise<CollectionOfRows | undefined> {
  const others = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).filter(
    (other) => other !== name,
  );
  for (const other of others.slice(0, 2)) {
    // The service can take several names for one, as in "Nuala Hayes, Clonakilty Meats".
    const [next = ''] = other
      .replace(name, '')
      .split(',')
      .filter((part) => part.trim());
    const found = next ? await search({ resource, words: `${name} ${next.trim()}`, limit: 2 }) : undefined;
    if (found?.rows.length === 1) return found;
  }
  return undefined;
}

/** Finds the record that the user names as the context, such as Acme in "the opportunities of Acme". */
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
  const onlyRow = (allRows?.rows.length ?? 0) > 1 ? await findByOtherNames(answer, resource, words) : undefined;
  if (onlyRow) {
    result.searchText = words;
    result.setRows(resource, onlyRow);
    return result;
  }
  const isFound = (relevantRows?.rows.length ?? 0) > 0;
  contextRequest.userRelevantSearch = isRelevantOnly && (isFound || (allRows?.rows.length ?? 0) <= 1);
  result.searchText = words;
  result.setRows(resource, (isFound ? relevantRows : allRows) ?? new CollectionOfRows());
  return result;
}

/** Maximum number of people with the same name whose records are looked up. */
const MAX_NAMESAKES = 100;

/**
 * Returns only those of several people called Una who have records of the requested type. After "any appointments with
 * Una", users mean the one whom they meet. Undefined if nobody has any.
 */
async function findOwnersWithRecords(
  { resource, method, params }: BotQueryRequest,
  found: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  const { resource: type = '', searchText: words = '' } = found;
  const key = (await MetadataProvider.getInstance())
    .findType(resource ?? '')
    ?.getReferences()
    .get(type)?.sourceKey;
  if (!resource || !key || method !== 'GET' || !words) return undefined;
  const candidates = await search({ resource: type, words, limit: MAX_NAMESAKES });
  const keys = candidates.rows.map((row) => row.getPrimaryKeyValue());
  const ofCandidates = [...params, new BotQueryParam(key, 'in', keys.join(','))];
  const conditions = [...ofCandidates, ...(await getImpliedParams(resource, params, 'list'))];
  const records = await search({
    resource,
    params: addActivityParams(resource, conditions),
    limit: MAX_NAMESAKES,
  });
  const owners = new Set(records.rows.map((row) => String(row.get(key))));
  const rows = candidates.rows.filter((row) => owners.has(String(row.getPrimaryKeyValue())));
  return rows.length > 0 ? Object.assign(new CollectionOfRows(), { rows, querySuccessful: true }) : undefined;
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
  const isAmbiguous = (found.getRows()?.rows.length ?? 0) > 1;
  const owners = isAmbiguous
    ? (findDescribedOwners(found.getRows(), answer.query) ??
      findMentioned(found.resource ?? '', found.searchText) ??
      (await findOwnersWithRecords(request, found)))
    : undefined;
  if (owners && found.resource) found.setRows(found.resource, owners);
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

/** Matches pronouns that only refer to people. */
const personPattern = /\b(?:he|she|his|hers?|him)\b/i;

/**
 * Whether the user asks for a field that contacts have, but records of the type in context don't. "His number" is never
 * that of a company.
 */
async function isFieldOfPerson(
  { requestedFields, utterance }: BotQueryRequest,
  contextResource: string,
): Promise<boolean> {
  const [field] = requestedFields;
  if (!field || contextResource === 'contacts') return false;
  const map = await loadEntityMap();
  const [own, ofPerson] = await Promise.all(
    [contextResource, 'contacts'].map((type) => resolveAttribute(field.id, type, map)),
  );
  const isOfPerson = own === undefined || personPattern.test(utterance);
  return isOfPerson && ofPerson !== undefined && (await isRelated('contacts', contextResource)).hasRelationShip;
}

/** Returns the key of the company to which a record belongs. */
function companyOf(row: Row | undefined): string | undefined {
  const key = row?.getDefinition().getTypeDefinition().getReferences().get('accounts')?.sourceKey;
  const value = row?._getResourceName() === 'accounts' ? row.getPrimaryKeyValue() : key && row?.get(key);
  return value ? String(value) : undefined;
}

/**
 * Returns the type of the record whose field the user asks for. If the user has opened a deal, then its contact, "what
 * stage is it" is about the deal.
 */
async function findFieldOwner(request: BotQueryRequest, current: string | undefined): Promise<string | undefined> {
  const [field] = request.requestedFields;
  // After "show Tralee Cider", "what time is it" isn't about an earlier appointment.
  const isTimeOfDay = /\bwhat time is it\b/i.test(request.utterance);
  if (!field || !current || isTimeOfDay || (await isFieldOfPerson(request, current))) return current;
  const map = await loadEntityMap();
  const contexts = BotContextManager.getInstance();
  const company = companyOf(contexts.getContextRow(current));
  // "When did I last talk to her" isn't about another company that the user has seen before.
  const isAboutCurrent = /\b(?:he|him|his|she|hers?|they|them|their)\b/i.test(request.utterance);
  const isOfOther = (row: Row) => isAboutCurrent && ![undefined, company].includes(companyOf(row));
  const otherTypes = contexts.getContextRows().flatMap((row) => (isOfOther(row) ? [] : [row._getResourceName()]));
  for (const type of [current, ...otherTypes]) if (await resolveAttribute(field.id, type, map)) return type;
  return current;
}

const hasChild = async (resource: string, child: string) =>
  (await MetadataProvider.getInstance()).findType(resource)?.children.has(child) ?? false;

/**
 * Answers "what's their address" with the account's address if the current record has none. If it's a meeting at
 * another place, answers with this place.
 */
async function showChildOfAccount(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const visit = request.child === 'Address' ? BotContextManager.getInstance().getContextRow() : undefined;
  const accountRequest = Object.assign(request.clone(), { resource: 'accounts', child: undefined });
  const found = await handleContextQuery(answer, accountRequest, result);
  const [account, ...others] = found.getRows()?.rows ?? [];
  if (!account || others.length > 0) return found;
  const place = visit?._getResourceName() === 'appointments' && visit.get('Location');
  if (visit && place && !hasWholeWords(textOf(account), String(place))) {
    const question = Object.assign(new BotQueryRequest(), { requestedFields: [{ id: 'Location' }] });
    const ofVisit = Object.assign(new BotQueryResult(), { resource: 'appointments' });
    ofVisit.setRows('appointments', onlyRow(visit));
    return processRequestedFields(question, onlyRow(visit), ofVisit);
  }
  // Otherwise, the answer would say that it's the meeting's address.
  Object.assign(found, { parentResource: undefined, parentRecordName: undefined });
  return handleDetailFetch(Object.assign(request, { resource: 'accounts' }), found);
}

/**
 * Answers "where is it" with the customer's address if the appointment has no location. Undefined if it has one, or no
 * customer.
 */
async function findPlace(
  answer: IBotResponse,
  request: BotQueryRequest,
  { userAction }: BotQueryResult,
  row: Row,
): Promise<BotQueryResult | undefined> {
  const isMissing = userAction instanceof RequestedFieldUserAction && !userAction.fieldValue;
  const isPlace = isMissing && request.requestedFields.some(({ id }) => id === 'Location');
  if (!isPlace || row._getResourceName() !== 'appointments' || !companyOf(row)) return undefined;
  const addressRequest = Object.assign(request.clone(), { requestedFields: [], isFieldQuery: false, child: 'Address' });
  return showChildOfAccount(answer, addressRequest, new BotQueryResult());
}

const colleaguesPattern = /\bthere\b|\b(?:other|else)\b.*\b(?:they|them)\b/i;

/** Whether "there" in "who else works there" refers to the account of the contact that the conversation is about. */
function isAboutColleagues({ resource, utterance, method }: BotQueryRequest): boolean {
  const contexts = BotContextManager.getInstance();
  const current = contexts.isCurrent ? contexts.getContextRow()?._getResourceName() : undefined;
  return method === 'GET' && resource === 'contacts' && current === resource && colleaguesPattern.test(utterance);
}

/** Whether "them" and "there" refer to the customer of the current record, such as a deal. */
function isAboutCustomer({ resource, utterance, method, botResource }: BotQueryRequest): boolean {
  const contexts = BotContextManager.getInstance();
  const current = contexts.isCurrent ? contexts.getContextRow()?._getResourceName() : undefined;
  // "There" isn't a person.
  const isPerson = current === 'contacts' && !/\bthere\b/i.test(utterance);
  const isOther = current !== undefined && current !== 'accounts' && !isPerson;
  // "Who else do we know there" asks for several people, and "what's still open with them" for several deals.
  const isSeveral =
    !botResource?.isSingular || /\belse\b|^(?:and )?what(?:['’]s| is| else) .*\bopen\b/i.test(utterance);
  const isList = method === 'GET' && resource !== undefined && resource !== 'accounts' && isSeveral;
  return isOther && isList && /\b(?:they|them|their|there)\b/i.test(utterance);
}

/** Continues the conversation with the account of the current record. */
async function switchToAccount(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  const accountRequest = Object.assign(request.clone(), { resource: 'accounts', params: [] });
  const found = await handleContextQuery(answer, accountRequest, new BotQueryResult());
  // "Them" would otherwise mean the current record again.
  Object.assign(found, { parentResource: undefined, parentRecordName: undefined });
  BotContextManager.getInstance().setContextByResponse(found, accountRequest);
}

/** Finds the related records of the current contact's account. Undefined if there are none. */
async function findOfAccount(
  answer: IBotResponse,
  request: BotQueryRequest,
  search: RelatedSearch,
): Promise<BotQueryResult | undefined> {
  const accountRequest = Object.assign(new BotQueryRequest(), { resource: 'accounts', method: 'GET' });
  const ofContact = await handleContextQuery(answer, accountRequest, new BotQueryResult());
  const [account] = ofContact.getRows()?.rows ?? [];
  const context = 'accounts';
  if (!account) return undefined;
  const query = await calculateContextQuery(search.target, context, account);
  const ofAccount = Object.assign(new BotQueryResult(), {
    resource: search.target,
    parentResource: context,
    parentRecordName: account.getPrimaryDisplayAttributeName(),
  });
  const found = await executeRelatedQuery(query, { ...search, context }, ofAccount);
  if (found.rows.length === 0) return undefined;
  // "The biggest" then means one of the account's deals.
  Object.assign(ofContact, { parentResource: undefined, parentRecordName: undefined });
  BotContextManager.getInstance().setContextByResponse(ofContact, accountRequest);
  ofAccount.setRows(search.target, found);
  describeConditions({ request, result: ofAccount }, search.params ?? []);
  BotMultiRowContextHandler.getInstance().setContextByResponse(ofAccount, request, answer.entityMatches);
  return ofAccount;
}

/**
 * Finds the related records that the user describes, such as the buyers in "buyers at Nenagh Meats". Undefined if no
 * words are left that could describe them.
 */
async function findDescribed(
  answer: IBotResponse,
  owner: Row,
  query: ContextQuery,
  search: RelatedSearch,
): Promise<{ readonly words: string; readonly rows: CollectionOfRows } | undefined> {
  const ownerText = textOf(owner);
  const names = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const others = names.filter((name) => !name.split(/\s+/).every((word) => hasWordStart(ownerText, word)));
  const words = others.join(' ');
  if (!words) return undefined;
  const found = await executeRelatedQuery(query, { ...search, searchText: words }, new BotQueryResult());
  const rows = found.rows.filter((row) => words.split(/\s+/).every((word) => hasWordStart(textOf(row), word)));
  if (rows.length === 0 && !(search.target === 'contacts' && jobPattern.test(words))) return undefined;
  return { words, rows: Object.assign(found.clone(), { rows, totalResults: rows.length, hasMore: false }) };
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
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  // If the user has chosen a deal from the list, "what stage is it" is about that deal, even after a question about its
  // contact.
  const isChosen = listedType !== undefined && contexts.getContextRow(listedType) !== undefined;
  if (!contextRequest && !request.resource && request.requestedFields.length > 0 && !isChosen) {
    // After "their deals", "what is it worth" is about a deal, even if the account has an amount, too.
    const isAboutDeal = BotMultiRowContextHandler.getInstance().isLatest && /\b(?:it|that)\b/i.test(request.utterance);
    // After a company's contacts, "his number" is that of one of them.
    const isAboutPerson =
      listedType === 'contacts' &&
      contexts.getContextRow()?._getResourceName() !== listedType &&
      personPattern.test(request.utterance);
    const choice = await chooseFromList(answer, request, result, isAboutDeal || isAboutPerson);
    if (choice) return choice;
    // After today's appointments, "his number" is that of somebody whom the user meets.
    const isOfListed =
      BotMultiRowContextHandler.getInstance().isLatest && !contexts.isCurrent && personPattern.test(request.utterance);
    const question = isOfListed ? askWhichListed(answer, request) : undefined;
    if (question) return question;
  }
  // After a list of deals, "the contact for that one" and "my contact there" aren't those of an earlier task. But after
  // the contacts of a company, "there" is that company.
  const owner = BotMultiRowContextHandler.getInstance().getContext()?.response.parentResource;
  // After two people called Eimear, "what deals does she have" is about one of them.
  const isAboutPerson = listedType === 'contacts' && personPattern.test(request.utterance);
  const isAboutOwner =
    !isAboutPerson && owner && contexts.getContextRow(owner) && !/\bth(?:at|is) one\b/i.test(request.utterance);
  const isAboutListed =
    request.method === 'GET' && request.resource !== undefined && request.resource !== listedType && !isAboutOwner;
  if (
    !contextRequest &&
    isAboutListed &&
    !contexts.isCurrent &&
    (isAboutPerson || /\b(?:th(?:at|is) one|there|them|they|their)\b/i.test(request.utterance))
  ) {
    const question = askWhichListed(answer, request);
    if (question) return question;
  }
  if (!contextRequest && (isAboutColleagues(request) || isAboutCustomer(request)))
    await switchToAccount(answer, request);
  const ownerType =
    contextRequest || request.requestedFields.length > 0 ? undefined : await findOwnerInContext(request);
  const currentResource = ownerType ?? getContextResource(contextRequest?.resource, request);
  const isNamed = contextRequest !== undefined || request.resource !== undefined;
  const contextResource = isNamed ? currentResource : await findFieldOwner(request, currentResource);
  const resource = request.resource ?? contextResource;
  const row = contextResource ? contexts.getContextRow(contextResource) : undefined;
  if (!resource || !contextResource || !row) {
    // After three appointments, "what's the address" is about one of them.
    const isOfListed = BotMultiRowContextHandler.getInstance().isLatest && !request.resource;
    return (isOfListed && askWhichListed(answer, request)) || askForContext(answer, request, result);
  }
  // For a deal, "his mobile number" means the number of its contact.
  if (!request.resource && (await isFieldOfPerson(request, contextResource))) {
    return handleContextQuery(answer, Object.assign(request, { resource: 'contacts' }), result);
  }
  if (request.requestedFields.length > 0 && (!request.resource || request.resource === contextResource)) {
    const rows = Object.assign(new CollectionOfRows(), { rows: [row] });
    result.resource = contextResource;
    result.setRows(contextResource, rows);
    const found = await processRequestedFields(request, rows, result, answer);
    return (await findPlace(answer, request, found, row)) ?? found;
  }
  if (!request.resource && request.child && !(await hasChild(contextResource, request.child))) {
    return showChildOfAccount(answer, request, result);
  }
  if (resource === contextResource && request.child) {
    result.resource = resource;
    result.setRows(resource, onlyRow(row));
    const whole = await handleDetailFetch(Object.assign(request, { resource }), result);
    // People rarely have an address of their own.
    const isMissing = whole.getRows()?.rows[0]?.getChildRowCount(request.child) === 0;
    const isAddress = resource === 'contacts' && request.child === 'Address' && request.method === 'GET';
    return isMissing && isAddress ? showChildOfAccount(answer, request, new BotQueryResult()) : whole;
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
  const { params, furtherProcessing } = request;
  const isList = request.method === 'GET' && !request.child;
  const allParams = [...params, ...(await getImpliedParams(resource, params, isList ? 'list' : 'record'))];
  const search = { target: resource, context: contextResource, params: allParams, sort: furtherProcessing?.sort };
  const all = await executeRelatedQuery(contextQuery, search, result);
  const described = isList && all.rows.length > 0 ? await findDescribed(answer, row, contextQuery, search) : undefined;
  const found = described?.rows ?? all;
  if (described) Object.assign(result, { searchText: described.words, filterWords: described.words, isFilter: true });
  // "What did we sell them" after "who is Fergal Ahern" means his company.
  const canMeanAccount = contextResource === 'contacts' && /\b(?:they|them|their)\b/i.test(request.utterance);
  const ofAccount =
    found.rows.length === 0 && canMeanAccount && resource !== 'accounts'
      ? await findOfAccount(answer, request, search)
      : undefined;
  if (ofAccount) return ofAccount;
  logBotUsage(resource, UsageAction.BOT_CONTEXT_QUERY);
  result.resource = resource;
  result.parentResource = contextResource;
  result.parentRecordName = row.getPrimaryDisplayAttributeName();
  if (allParams.length > 0 || furtherProcessing) describeConditions({ request, result }, allParams);
  const isAboutOneRecord = request.requestedFields.length > 0 || request.isCreateOrEdit();
  // "When does their biggest deal close" is about the first one.
  const isOnlyFirst = isAboutOneRecord || request.botResource?.isSingular === true;
  if ((isOnlyFirst || furtherProcessing?.limit) && furtherProcessing?.id === ORDER_KEY) {
    found.rows.splice(isOnlyFirst ? 1 : (furtherProcessing.limit ?? found.rows.length));
    Object.assign(found, { totalResults: found.rows.length, hasMore: false });
  }
  result.setRows(resource, found);
  if (isAboutOneRecord && found.rows.length > 0) {
    if (found.rows.length === 1 && request.isCreateOrEdit()) return result;
    if (found.rows.length === 1) return processRequestedFields(request, found, result, answer);
    const turn = new BotConversation(request, result, answer);
    turn.contextRequest = request;
    return handleConversation(turn, PICK_ONE_IN_CONTEXT);
  }
  // Also remembers short and empty lists, so that "the first one" and "and in October?" don't refer to an earlier list.
  if (params.length > 0 || found.rows.length !== 1 || contextRequest) {
    BotMultiRowContextHandler.getInstance().setContextByResponse(result, request, answer.entityMatches);
  }
  return result;
}

/** Fetches another page of related records. */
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
  const { queryName, params, sort } = storedQuery;
  const query = await getListQuery(resource, queryName);
  const contextQuery = { queryName, query, params, request: { objectName: resource } };
  return executeRelatedQuery(contextQuery, { target: resource, context, offset, params: conditions, sort }, result);
}
