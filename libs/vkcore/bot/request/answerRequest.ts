import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotDeviceAction } from '../contract/botDeviceAction.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PredefinedQueryResponseType } from '../contract/responseTypes.ts';
import { MessageUserAction, RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotEntity, BotQueryTypes, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, handleConversation } from '../conversation/conversationHandler.ts';
import { handleFollowUp } from '../conversation/create/followUp.ts';
import { createAccessError } from '../conversation/replies.ts';
import { constructBotEntities, matchesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { addActivityParams, getImpliedParams } from '../language/params.ts';
import { findSpokenAddress } from '../language/spokenAddresses.ts';
import { processRequestedField, resolveAttribute } from '../transform/attributes.ts';
import { transform } from '../transform/transform.ts';
import { checkifCallReportDisabled, hasAccess } from './access.ts';
import { findAddressee } from './addressee.ts';
import { handleCreateOrEdit } from './create.ts';
import { findMentioned } from './customerRecords.ts';
import { processRequestedFields, showLastMeeting } from './fields.ts';
import { findCustomer, guessResourceByName, joinNames } from './guess.ts';
import { handleHelpMessage } from './help.ts';
import {
  forgetEarlierRecord,
  handleGetAnother,
  handleRetryPrompt,
  promptUserFromMoreInfoOnMlEntity,
} from './prompts.ts';
import { executePredefinedQueries, fetchDetailByPrimaryKey, idsOf, search } from './queries.ts';
import { answerFilteredRequest } from './recordFilters.ts';
import { createStatusChange } from './references.ts';
import { inheritOwner, inheritPeriod } from './refineRequest.ts';
import {
  askWhichListed,
  canHaveRelated,
  findCustomerOf,
  findNamedOwner,
  handleContextQuery,
  isRelated,
} from './related.ts';
import { hasCustomer, onlyRow } from './rows.ts';
import {
  createEmptyAnswer,
  fetchWholeList,
  findAccountsIn,
  isAskedInContext,
  processBotQueryRequestForContext,
  type SearchTask,
} from './search.ts';
import { handleSmartListFetch } from './smartLists.ts';
import { extractNameFromQuery } from './words.ts';

const conversation = () => BotConversationHandler.getInstance();

/** Creates the device action of an answer from the one in its request. */
export const toDeviceAction = ({ action, attributes }: NonNullable<BotQueryRequest['deviceAction']>) =>
  Object.assign(new BotDeviceAction(action), { attributes });

export async function runPredefined(
  kind: BotQueryTypes,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const found = await executePredefinedQueries(kind, request, result);
  result.setAllRows(found);
  result.appliedConditions = idsOf(request.params);
  result.predefinedQueries = true;
  result.userAction = undefined;
  const response = new PredefinedQueryResponseType(BotResponseTypes.PREDEFINED_QUERY);
  response.predefinedQuery = kind;
  result.responseType = response;
  if (kind === BotQueryTypes.PIPELINE) result.resource = 'opportunities';
  const lists = BotMultiRowContextHandler.getInstance();
  // A briefing only shows a summary of each list, so the user can't choose records by number.
  if (kind === BotQueryTypes.SALES_BRIEFING) lists.resetContext();
  else lists.setContextByResponse(result, request);
  return result;
}

/** Replaces a company with its contact for requests such as "call the main contact at Tralee Cider". */
export async function switchToMainContact({ requestedFields }: BotQueryRequest, found: BotQueryResult): Promise<void> {
  const [row, other] = requestedFields.some(({ id }) => id === 'Contact') ? (found.getRows()?.rows ?? []) : [];
  if (other) return;
  const key = row?.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey;
  const person = key && row?.get(key) ? await fetchDetailByPrimaryKey('contacts', row.get(key)) : undefined;
  if (!person?.rows.length) return;
  found.setAllRows(new Map([['contacts', person]]));
  Object.assign(found, { resource: 'contacts', userAction: undefined });
}

/** Calls, emails and text messages go to the person that the user names, or to the one in context. */
async function handleDeviceAction(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  const { deviceAction } = request;
  if (!deviceAction) return result;
  const address = deviceAction.attributes && findSpokenAddress(deviceAction.action, request.utterance);
  if (address) {
    result.deviceAction = Object.assign(toDeviceAction(deviceAction), { address });
    return result;
  }
  // The search replaces the last list.
  const mentioned = findMentioned('contacts', request.recordName);
  const found = deviceAction.attributes ? await findAddressee(task, deviceAction.attributes) : result;
  if (!found) return handleRetryPrompt(request, result, answer);
  if (mentioned && found.resource === 'contacts' && mentioned.rows.length < (found.getRows()?.rows.length ?? 0)) {
    conversation().resetConversation();
    Object.assign(found, { userAction: undefined, responseType: undefined, paginationKey: undefined });
    found.setAllRows(new Map([[found.resource, mentioned]]));
  }
  await switchToMainContact(request, found);
  if (!conversation().isInConversation() && (found.getRows()?.rows.length ?? 0) > 1) {
    // The first match must not be called by chance.
    const turn = Object.assign(new BotConversation(request, found, answer), { contextRequest: request });
    return handleConversation(turn, BotUserActionType.PICK_ONE_IN_CONTEXT);
  }
  if (!conversation().isInConversation()) found.deviceAction = toDeviceAction(deviceAction);
  return found;
}

/** Whether the user asks for their own or all records, as in "how many leads do I have". */
const isAboutUser = (utterance: string): boolean => /\b(?:all|my|our|(?:do|have) (?:i|we))\b/i.test(utterance);

/**
 * Whether the user asks for "any open deals" or "which closes first" right after "show Tralee Cider", which means the
 * deals of that account.
 */
async function asksForOwnRecords(answer: IBotResponse, request: BotQueryRequest): Promise<boolean> {
  const { resource, recordName, params, utterance } = request;
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const isCustomer = ['accounts', 'contacts'].includes(row?._getResourceName() ?? '');
  // After an account, "what deals have we open" means those with this account.
  const isOfUser = isAboutUser(utterance.replace(/\b(?:do|have) we\b/i, ''));
  const isOpen = isCustomer && matchesOf(constructBotEntities(answer, true), BotEntity.OPEN_ENTITY).length > 0;
  const isOnlyOpen = isOpen && params.length === 1 && !recordName && !isOfUser;
  // "Anything due this week" after a customer
  const isAny =
    isCustomer &&
    ['tasks', 'opportunities', 'leads'].includes(resource ?? '') &&
    /^(?:(?:and|so|is there|are there)[\s,]+)*any/i.test(utterance) &&
    !recordName &&
    !isOfUser;
  const isWhich =
    !recordName &&
    /^(?:and |so )?(?:which|what) (?:ones? |(?:open )?\p{L}+ )?(?:closes?|(?:is|are) (?:closing|due|next)|comes?)\b/iu.test(
      utterance,
    );
  const isOfRow =
    (isOnlyOpen || isWhich || isAny) &&
    row !== undefined &&
    resource !== undefined &&
    (await canHaveRelated(resource, row));
  if (isWhich && isOfRow) request.botResource = { ...request.botResource, resource, isSingular: true };
  return isOfRow;
}

/**
 * Answers "what stage is it at" after a customer with the stage of their deal, because customers have none. Undefined
 * if the customer has this field, or if no other record can have it.
 */
async function answerWithRelated(
  answer: IBotResponse,
  request: BotQueryRequest,
  { userAction, ...result }: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const [row] = result.rows.get(result.resource ?? '')?.rows ?? [];
  const [field] = request.requestedFields;
  const isMissing = userAction instanceof RequestedFieldUserAction && !userAction.field;
  const type = row?._getResourceName() ?? '';
  if (!isMissing || !row || !field || !['accounts', 'contacts'].includes(type)) return undefined;
  const map = await loadEntityMap();
  for (const resource of ['opportunities', 'appointments', 'tasks', 'leads']) {
    const hasField = (await resolveAttribute(field.id, resource, map)) !== undefined;
    if (!hasField || !(await canHaveRelated(resource, row))) continue;
    const customer = Object.assign(new BotQueryResult(), { resource: type });
    customer.setRows(type, onlyRow(row));
    BotContextManager.getInstance().setContextByResponse(customer, request);
    const ofCustomer = { resource, recordName: undefined, botResource: { resource, context: { resource: type } } };
    return handleContextQuery(answer, Object.assign(request.clone(), ofCustomer), new BotQueryResult());
  }
  return undefined;
}

/**
 * Returns the last answer again for "how much was that" if it was that a customer has no deals. "That" isn't the
 * customer, or one of their other records.
 */
function repeatEmptyAnswer({ requestedFields, recordName, utterance }: BotQueryRequest): BotQueryResult | undefined {
  const lists = BotMultiRowContextHandler.getInstance();
  const last = lists.isLatest ? lists.getContext()?.response : undefined;
  const isCustomer = ['accounts', 'contacts'].includes(last?.parentResource ?? '');
  const isEmpty = isCustomer && last?.getRows()?.rows.length === 0;
  const isAboutIt = requestedFields.length > 0 && /\b(?:it|that)\b/i.test(utterance);
  return isEmpty && isAboutIt && !recordName ? last : undefined;
}

/** Answers a request that isn't a reply to a question. */
export async function processBotQueryRequest(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  if (request.recordFilters.length > 0)
    return answerFilteredRequest(request, (plain) => processBotQueryRequest(answer, plain, new BotQueryResult()));
  // "What about last week" keeps this, although its request has other words.
  request.isAboutPastVisits ||= pastVisits.test(request.utterance);
  const nothing = repeatEmptyAnswer(request);
  if (nothing) return nothing;
  const plan = request.clone();
  const found = await findAnswer(answer, request, result);
  const planned = (await answerWithRelated(answer, request, found)) ?? found;
  // "Did I see Aoife this month" also means visits that weren't planned, but reported.
  const isUnplanned =
    planned.resource === 'appointments' && planned.getRows()?.rows.length === 0 && request.isAboutPastVisits;
  const restore = [BotMultiRowContextHandler.getInstance().remember(), BotContextManager.getInstance().remember()];
  const reported = isUnplanned
    ? await findAnswer(answer, Object.assign(plan, { resource: 'callReports' }), new BotQueryResult())
    : undefined;
  const isReported = (reported?.getRows()?.rows.length ?? 0) > 0;
  // "And in October" still means appointments.
  if (!isReported) for (const each of restore) each();
  const response = reported && isReported ? reported : planned;
  if (request.resource && response.resource === request.resource) {
    BotMultiRowContextHandler.getInstance().setLastSearch(response, request);
  }
  return response;
}

/** Whether a question such as "my last visit" or "who did I last meet" is about the latest meeting of all. */
function asksForLastMeeting({ requestedFields, recordName, ...request }: BotQueryRequest, isNamed: boolean): boolean {
  const { furtherProcessing, params, botResource } = request;
  const isField = requestedFields.some(({ id }) => id === 'LastMeeting') && !isNamed;
  const isLatest =
    request.resource === 'appointments' &&
    furtherProcessing?.key === 'latestFirst' &&
    botResource?.isSingular === true &&
    !botResource.context;
  const hasNoOtherDate = params.every(({ value }) => value === '[$sysdatetime]');
  // "When was I last there" is about a customer, even if the conversation doesn't say which one.
  const isAboutOther = /\b(?:there|them|they|him|he|her|she|it|that)\b/i.test(request.utterance);
  if (recordName || (isField && isAboutOther)) return false;
  return isField ? BotContextManager.getInstance().getContextRows().length === 0 : isLatest && hasNoOtherDate;
}

const pastVisits =
  /\bdid (?:i|we) (?:see|visit|meet|do|talk|speak)\b|\bhave (?:i|we) (?:seen|visited|met)\b|\bvisits did (?:i|we) (?:do|make)\b/i;

/**
 * Answers "who did I see last week" with the reports of visits, unless there are more appointments with customers: not
 * every visit was planned.
 */
async function preferReports({
  resource,
  params,
  recordName,
  botResource,
  ...request
}: BotQueryRequest): Promise<boolean> {
  const isList = resource === 'appointments' && request.method === 'GET' && params.length > 0 && !recordName;
  if (!isList || botResource?.context || !request.isAboutPastVisits) return false;
  const [visits, reports] = await Promise.all(
    ['appointments', 'callReports'].map((type) => search({ resource: type, params: addActivityParams(type, params) })),
  );
  const withCustomer = visits?.rows.filter(hasCustomer) ?? [];
  return reports !== undefined && reports.rows.length > 0 && reports.rows.length >= withCustomer.length;
}

/** Says that the assistant can't delete the record, and shows its card, with which the user can. */
export function showUnsupported(row: Row, result: BotQueryResult): BotQueryResult {
  result.resource = row._getResourceName();
  result.setRows(result.resource, onlyRow(row));
  const userAction = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  result.userAction = Object.assign(userAction, { message: 'unsupported' });
  return result;
}

/**
 * Answers "when was I last in Ballymore" with the last visit that has taken place there. The service can take this for
 * a question about appointments. Undefined for other questions.
 */
async function showLastVisit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const { recordName: name, furtherProcessing, requestedFields } = request;
  const utterance = answer.spokenQuery ?? answer.query;
  const isAboutVisit =
    requestedFields[0]?.id === 'LastMeeting' ||
    (request.resource === 'appointments' && furtherProcessing?.key === 'latestFirst');
  if (!name || !isAboutVisit || !/\b(?:was|were) (?:i|we) last\b/i.test(utterance)) return undefined;
  const customer = await findCustomer(name);
  const visited = { utterance };
  if (customer) {
    const type = customer._getResourceName();
    const field = await processRequestedField({ id: 'LastMeeting' }, type, await loadEntityMap());
    Object.assign(request, { resource: type, requestedFields: [field] }, visited);
    result.setRows(type, onlyRow(customer));
    return processRequestedFields(request, onlyRow(customer), result, answer);
  }
  const accounts = await findAccountsIn(name);
  if (!accounts || !(await showLastMeeting(undefined, result, visited, undefined, { accounts }))) return undefined;
  return Object.assign(result, { searchText: name });
}

/** Returns the only open record that a request names, as in "delete the task about the panels". */
async function findOnlyNamed({ resource, recordName: words, params }: BotQueryRequest): Promise<Row | undefined> {
  if (!resource || !words) return undefined;
  const conditions = addActivityParams(resource, [...params, ...(await getImpliedParams(resource, params))]);
  const { rows } = await search({ resource, words, params: conditions, limit: 2 });
  return rows.length === 1 ? rows[0] : undefined;
}

async function findAnswer(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  await guessResourceByName(answer, request);
  if (await preferReports(request)) request.resource = 'callReports';
  const { intentType, predefinedQuery, resource } = request;
  if (!(await hasAccess(request)) || (await checkifCallReportDisabled(request))) throw createAccessError(resource);
  if (intentType === 'HELP') return handleHelpMessage(result);
  if (intentType === 'DELETE_SALES_RECORDS') {
    const contexts = BotContextManager.getInstance();
    const context = contexts.isCurrent && contexts.isFresh ? contexts.getContext() : undefined;
    // After a call, "cancel it" isn't about the contact.
    const row = context?.response.deviceAction ? undefined : context?.response.getRows()?.rows[0];
    const isUnnamed = !/\p{Lu}/u.test(request.recordName ?? '') && (!resource || request.canGuessBotResource);
    const isAboutRow = /\b(?:it|this|that|him|her|them)\b|^\W*\p{L}+\W*$/iu.test(request.utterance);
    if (row && isUnnamed && isAboutRow) return showUnsupported(row, result);
    const named = request.recordName ? await findOnlyNamed(request) : undefined;
    // "Take the team call off my calendar" cancels it.
    if (named && resource === 'appointments' && !/\bdelete\b/i.test(request.utterance)) {
      const found = Object.assign(new BotQueryResult(), { resource });
      found.setRows(resource, onlyRow(named));
      contexts.setContextByResponse(found, request);
      const change = createStatusChange('canceled');
      return handleCreateOrEdit(change, await transform(change), result);
    }
    if (named) {
      const refused = showUnsupported(named, result);
      // "How much is it" is then about this record.
      contexts.setContextByResponse(refused, request);
      return refused;
    }
    if (request.recordName) forgetEarlierRecord();
    const message = "The assistant can't delete records";
    throw new ResourceError(VKCoreErrorCode.BOT_UNSUPPORTED_REQUEST, message, undefined, resource);
  }
  if (predefinedQuery) return runPredefined(predefinedQuery, request, result);
  if (intentType === 'SMART_LIST') return handleSmartListFetch(request, result);
  if (request.isFollowUp) {
    const followUp = await handleFollowUp(request, result, answer);
    if (followUp) return followUp;
    Object.assign(request, { isFollowUp: false, method: 'CREATE', resource: request.followUpResource });
    return handleCreateOrEdit(answer, request, new BotQueryResult());
  }
  // After a note, "another one bring boots" is a note, too.
  if (request.method === 'GET_ANOTHER' && BotMultiRowContextHandler.getInstance().lastAddedChild)
    return handleCreateOrEdit(answer, Object.assign(request, { method: 'CREATE', resource: undefined }), result);
  if (request.method === 'GET_ANOTHER') return handleGetAnother(request, result);
  if (request.isCreateOrEdit()) return handleCreateOrEdit(answer, request, result);
  const contextParams = await joinNames(answer, request);
  if (request.deviceAction) return handleDeviceAction({ request, answer, result, contextParams });
  await findNamedOwner(request);
  const contextType = request.botResource?.context?.resource;
  // "Tasks for the reference visit" contain its name.
  if (resource && contextType && !(await isRelated(resource, contextType)).hasRelationShip) {
    const words = request.botResource?.context?.utterance;
    Object.assign(request, { botResource: { resource }, recordName: words ?? request.recordName });
  }
  await inheritOwner(answer, request);
  await inheritPeriod(answer, request);
  // "Her deals that close this month" and "which contacts there are buyers" still refer to the record in context.
  const isAboutContext = request.intentType === 'GET_IN_CONTEXT';
  const isDescription = isAboutContext && resource !== undefined && !/\p{Lu}/u.test(request.recordName ?? '');
  const isNamed =
    (request.recordName !== undefined && !isDescription) ||
    ((request.params.length > 0 || request.furtherProcessing !== undefined) && !isAboutContext);
  const isInContext =
    request.botResource?.context !== undefined ||
    (isAskedInContext(request) && !isNamed) ||
    (await asksForOwnRecords(answer, request));
  const { recordName } = request;
  const lastVisit = await showLastVisit(answer, request, result);
  if (lastVisit) return lastVisit;
  if (asksForLastMeeting(request, isNamed)) {
    // The service takes "who did I last talk to" for a question about the last meeting.
    const isAboutContact = /\blast (?:call|talk|spoke|speak|rang|contact)/i.test(answer.spokenQuery ?? answer.query);
    const field = { id: isAboutContact ? 'LastContact' : 'LastMeeting' };
    if (await showLastMeeting(undefined, result, request, field)) return result;
  }
  if (isInContext) return handleContextQuery(answer, request, result);
  const found = await processBotQueryRequestForContext({ request, answer, result, contextParams });
  // "Take Eoin off tomorrow's meeting" names the customer without a preposition.
  const isUnknown = found?.userAction?.type === BotUserActionType.PROMPT_REPEAT;
  if (isUnknown && recordName && (await findCustomerOf(request, recordName))) {
    conversation().resetConversation();
    return handleContextQuery(answer, request, new BotQueryResult());
  }
  if (found) return found;
  if (extractNameFromQuery(request, answer)) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  if (request.params.length > 0) return createEmptyAnswer({ request, answer, result });
  if (!request.resource) return handleContextQuery(answer, request, result);
  // "How many leads do I have" isn't about the record in context either.
  const isOneRecord = request.botResource?.isSingular === true;
  const isOfUser = isAboutUser(request.utterance) && !isOneRecord;
  const contextRow = isOfUser ? undefined : BotContextManager.getInstance().getContextRow();
  // After "show Aoife Brennan", "show deals" means hers.
  if (contextRow && (await canHaveRelated(request.resource, contextRow)))
    return handleContextQuery(answer, request, result);
  // After "her tasks", "and deals" also means hers.
  const contexts = BotContextManager.getInstance();
  const owner = /^and\b/i.test(request.utterance.trim()) ? contexts.getContext()?.response.parentResource : undefined;
  const ownerRow = owner && contexts.getContextRow(owner);
  if (contextRow && ownerRow && (await canHaveRelated(request.resource, ownerRow)))
    return handleContextQuery(answer, request, result);
  // After a list of leads, "who's the contact" is about one of them.
  if (isOneRecord && /\b(?:the|my|our) \p{L}+[\s?.!]*$/iu.test(request.utterance)) {
    const question = askWhichListed(answer, Object.assign(request, { intentType: 'GET_IN_CONTEXT' }));
    if (question) return question;
    if (/^(?:and |so )*who/i.test(request.utterance.trim())) return handleContextQuery(answer, request, result);
  }
  // "Who else is going" isn't about all contacts, even if the appointment has none.
  const isAboutPeople = resource === 'contacts' && /^(?:and |so )*(?:who|what other)\b/i.test(request.utterance.trim());
  if (contextRow && isAboutPeople && contexts.isCurrent) return handleContextQuery(answer, request, result);
  if (isAboutPeople) {
    const question = askWhichListed(answer, Object.assign(request, { intentType: 'GET_IN_CONTEXT' }));
    return question ?? promptUserFromMoreInfoOnMlEntity(answer, request, result);
  }
  return fetchWholeList({ request, answer, result });
}
