/*
 * Answers a request that isn't a reply to an open question. processBotQueryRequest goes through
 * ordered checks: help, predefined queries and similar requests leave early, and the rest end in a
 * change, a list, or one record with its fields, details or phone action. The steps share one task
 * and change its request and result in place, so a subject found by one step is what the next one
 * reads. When the search for a subject returns a result, that goes to the user at once instead of
 * the record. Lists are stored in BotMultiRowContextHandler, where later sentences can refer to
 * them.
 */
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotDeviceAction } from '../contract/botDeviceAction.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { KeywordSearchResponseType, PredefinedQueryResponseType } from '../contract/responseTypes.ts';
import { PromptUserAction, SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity, BotQueryTypes, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { handleFollowUp } from '../conversation/create/followUp.ts';
import { createAccessError } from '../conversation/replies.ts';
import { valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { implied, isPossessive, isSameAgain } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { checkifCallReportDisabled, hasAccess } from './access.ts';
import { CONTACTS, type Question } from './chooseRecord.ts';
import { handleCreateChild, handleCreateOrEdit } from './create.ts';
import { processRequestedFields } from './fields.ts';
import { handleHelpMessage } from './help.ts';
import { nameMainContact } from './mainContact.ts';
import { createNotUnderstood, createRemark } from './notUnderstood.ts';
import { leaveOutSelected } from './otherRecords.ts';
import { handleGetAnother, handleRetryPrompt } from './prompts.ts';
import { executePredefinedQueries, handleDetailFetch } from './queries.ts';
import { findOnlyOne, findSubjectWith, handleDeviceAction, performOnlyContextQuery } from './records.ts';
import { getSelectedRow } from './references.ts';
import { onlyRow } from './rows.ts';
import { processBotQueryRequestForContext } from './search.ts';
import type { SearchTask } from './searchTask.ts';
import { refreshShown } from './shownRecord.ts';
import { handleSmartListFetch } from './smartLists.ts';

const { PICK_ONE, PROMPT, SEARCH_ALL_RESULTS } = BotUserActionType;

/**
 * Fills the result that is passed in and returns the same object, so callers must not reuse it for
 * another answer.
 */
export async function runPredefined(
  kind: BotQueryTypes,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const found = await executePredefinedQueries(kind, request, result);
  result.setAllRows(found);
  result.predefinedQueries = true;
  result.userAction = undefined;
  const response = new PredefinedQueryResponseType(BotResponseTypes.PREDEFINED_QUERY);
  response.predefinedQuery = kind;
  if (request.params.length > 0) response.dynamicParams = request.params;
  result.responseType = response;
  // Has to come before the list is stored below, because setContextByResponse reads this result.
  if (kind === BotQueryTypes.PIPELINE) result.resource = 'opportunities';
  const lists = BotMultiRowContextHandler.getInstance();
  // Cards summarize the lists of a briefing, so the user can't choose their records by number.
  if (kind === BotQueryTypes.SALES_BRIEFING) lists.resetContext();
  else lists.setContextByResponse(result, request);
  return result;
}

/** Returns the action for the phone, with the number, the address and the message that the user has said. */
async function findDeviceAction(request: BotQueryRequest): Promise<BotDeviceAction | undefined> {
  const { deviceAction, values, text, mailSubject, subject, requestedFields } = request;
  if (!deviceAction) return undefined;
  // Only the first phone number or email counts, and only if its value is an object with a text
  // address. Otherwise the address stays undefined and a record has to supply it.
  const [value] = valuesOf(values, BotEntity.PHONE_NUMBER_ENTITY, BotEntity.EMAIL_ENTITY);
  const address = isObject(value) && typeof value.address === 'string' ? value.address : undefined;
  const { action } = deviceAction;
  const map = await loadEntityMap();
  // Fields can only be resolved against the type of a record. Without a subject they are ignored,
  // and the attributes of the action itself apply.
  const fields = subject ? requestedFields : [];
  const chosen = await Promise.all(
    fields.map(({ id }) => resolveAttribute(id, subject?._getResourceName() ?? '', map)),
  );
  // The length is tested before unresolved names are filtered out. If the user asks for two fields
  // and neither resolves, the attributes are an empty list, not the defaults of the action.
  const attributes = chosen.length > 0 ? chosen.filter((name) => name !== undefined) : deviceAction.attributes;
  return Object.assign(new BotDeviceAction(action), { attributes, address, text, subject: mailSubject });
}

/**
 * Turns the result into an answer with exactly one record. A question, response type or pagination
 * key left by the search would otherwise still describe the earlier rows.
 */
const showSubject = (result: BotQueryResult, subject: NonNullable<BotQueryRequest['subject']>): BotQueryResult => {
  result.resource = subject._getResourceName();
  Object.assign(result, { userAction: undefined, responseType: undefined, paginationKey: undefined });
  result.setAllRows(new Map([[result.resource, onlyRow(subject)]]));
  return result;
};

/** Finds the record that the request is about, with its current values. */
async function findCurrentSubject(task: SearchTask): Question {
  const { request, answer, result } = task;
  const question = await (request.deviceAction ? handleDeviceAction(task) : findSubjectWith(task));
  const { subject } = request;
  // Returns undefined both when the record is up to date and when none was found, so callers also
  // have to check request.subject. A subject that can't be refreshed counts as deleted, and the
  // user is prompted again with its name.
  if (question || !subject || (await refreshShown(subject))) return question;
  const deleted = { resource: subject._getResourceName(), searchText: subject.getPrimaryDisplayAttributeName() };
  return handleRetryPrompt(request, Object.assign(result, deleted), answer);
}

/** Finds the record to change, or the one that gets a new item, and changes it. */
async function resolveParentRowForCreateOrEdit(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  const question = await findCurrentSubject(task);
  if (question || !request.subject) return question ?? result;
  showSubject(result, request.subject);
  // CREATE gets here only for a child item, since processBotQueryRequest handles new records
  // without a child before. The subject is then the parent.
  return request.method === 'CREATE'
    ? handleCreateChild(answer, request, result)
    : handleCreateOrEdit(answer, request, result);
}

/** Finds the record that the user wants to see or use. */
async function answerWithSubject(task: SearchTask): Promise<BotQueryResult> {
  const { request, result } = task;
  const question = await findCurrentSubject(task);
  // Read after the search, because that is what sets the subject.
  const { subject, child } = request;
  // After "when is my next meeting with him" and the answer that there's none, "it" isn't the task from before.
  if (question && !question.userAction && question.getRows()?.rows.length === 0)
    Mentions.getInstance().add('missing', [question.resource ?? []].flat(), [{ request, response: question }]);
  if (question || !subject) return question ?? result;
  showSubject(result, subject);
  // Now that the subject is known, requested fields can be resolved for its type. "Call her
  // mobile" thus returns an action here, and isn't treated as a question about a field.
  result.deviceAction = await findDeviceAction(request);
  if (result.deviceAction) return result;
  if (request.isFieldQuery) return processRequestedFields(request, result.getRows(), result);
  return child ? handleDetailFetch(Object.assign(request, { resource: result.resource }), result) : result;
}

/** Shows the records that the user describes. Asks which one they mean if they have only said a name. */
async function listRecords(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer } = task;
  const found = await processBotQueryRequestForContext(task);
  const remark = leaveOutSelected(request, found);
  if (remark) return remark;
  const count = found.getRows()?.rows.length ?? 0;
  // Empty lists are stored too, so an older list doesn't stay the one that "the first one" refers
  // to.
  BotMultiRowContextHandler.getInstance().setContextByResponse(found, request);
  if (!(found.responseType instanceof KeywordSearchResponseType)) return found;
  if (count === 0) return handleRetryPrompt(request, found, answer);
  if (count > 1) {
    // The request is kept as contextRequest, because answerPickOne continues with a clone of it
    // once the user has chosen a row.
    const turn = Object.assign(new BotConversation(request, found, answer), { contextRequest: request });
    return handleConversation(turn, PICK_ONE);
  }
  // Exactly one record is left here. The action below carries what is needed to search again among
  // all records.
  if (!request.userRelevantSearch) return found;
  found.userAction = Object.assign(new SearchAllResultsUserAction(SEARCH_ALL_RESULTS), {
    key: SEARCH_ALL_RESULTS,
    resource: request.resource,
    userRelevantSearch: true,
    searchText: found.searchText,
    resourceOriginalString: request.resourceOriginalString,
    entityMatch: answer.entityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY],
  });
  return found;
}

/** Answers a request that isn't a reply to a question. */
export async function processBotQueryRequest(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  // These values are read once, so later steps that change the same properties of the request
  // don't affect the checks below that use them.
  const { intentType, predefinedQuery, resource, method, child } = request;
  if (!(await hasAccess(request)) || (await checkifCallReportDisabled(request))) throw createAccessError(resource);
  // Stops before any search, so that the user hears which words were the problem instead of
  // getting an answer that ignores them.
  if (request.unusableWords.length > 0) return createNotUnderstood(request.unusableWords);
  await nameMainContact(request);
  if (intentType === 'HELP') return handleHelpMessage(result);
  if (intentType === 'DELETE_SALES_RECORDS') {
    const message = "The assistant can't delete records";
    throw new ResourceError(VKCoreErrorCode.BOT_UNSUPPORTED_REQUEST, message, undefined, resource);
  }
  if (intentType === 'CONVERT_LEAD') return createRemark('convert_in_app');
  if (predefinedQuery) return runPredefined(predefinedQuery, request, result);
  if (intentType === 'SMART_LIST') return handleSmartListFetch(request, result);
  if (method === 'GET_ANOTHER') return handleGetAnother(request, result);
  if (request.deviceAction && isSameAgain(request.text)) {
    const actions = Mentions.getInstance().contexts.flatMap(({ response }) => response.deviceAction ?? []);
    // Takes the last action that had words of its own. After a message and then a plain call, "the
    // same" is still the message.
    const message = actions.findLast(({ text, subject }) => text ?? subject);
    if (!message) return createNotUnderstood([request.text ?? '']);
    // Must happen before findDeviceAction, which copies both values into the action.
    Object.assign(request, { text: message.text, mailSubject: message.subject });
  }
  const deviceAction = await findDeviceAction(request);
  // With a spoken address, or an action that needs no attributes, no record has to be found. An
  // empty list of attributes still leads to the search.
  if (deviceAction && (deviceAction.address || !deviceAction.attributes))
    return Object.assign(result, { deviceAction });
  const task = { request, answer, result };
  // "Email the buyer" and "the buyer's number" are about the company in the conversation.
  const isForContact = deviceAction !== undefined || (request.isFieldQuery && resource === CONTACTS);
  // A spoken name takes precedence over the conversation. This has to be set before
  // performOnlyContextQuery gets the request.
  if (isForContact && resource && !request.recordName) request.textPronoun = implied.there;
  const question = await performOnlyContextQuery(task);
  if (question) return question;
  if (request.isFollowUp) return handleFollowUp(request, result, answer);
  // A new record of its own needs no existing one, while edits and child items first need their
  // subject.
  if (method === 'CREATE' && !child) return handleCreateOrEdit(answer, request, result);
  if (request.isCreateOrEdit()) return resolveParentRowForCreateOrEdit(task);
  // After an account was shown, "who is the customer" is about it, and not about all.
  const isSelected =
    request.pronoun && !isPossessive(request.pronoun) && getSelectedRow()?._getResourceName() === resource;
  // An index of 0 is the first row, and -1 means that no number was said.
  const isAboutOne = deviceAction || request.isFieldQuery || child || request.index >= 0 || isSelected;
  // If the description fits a single record, it becomes the subject and is shown by
  // answerWithSubject instead of as a list. A subject that is already set is kept, without a
  // search.
  if (!isAboutOne) request.subject ??= await findOnlyOne(request);
  if (resource && !isAboutOne && !request.subject) return listRecords(task);
  if (isAboutOne || request.subject || request.recordName || request.pronoun) return answerWithSubject(task);
  // Replies such as "yes" mean nothing without a question.
  result.userAction = new PromptUserAction(PROMPT);
  return result;
}
