/*
 * Performs what a button in the chat stands for and returns the result to show.
 * BotPostbackActionHandler.process picks a function from the handlers table by the payload's type.
 * Some of these functions build the analysis of an equivalent utterance and send it through the
 * normal request processing, others query or commit directly. Buttons that confirm something are
 * first matched with the open question by findQuestion. The handlers share the last conversation
 * and the single-record and multi-row contexts, which several of them reset or replace, so the
 * order of reading and resetting matters.
 */
import { getQueryParams } from '../../definition/requestQueries.ts';
import { getListQuery } from '../../definition/shapes.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isSameKey } from '../../util/keys.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { MessageUserAction, type SavedSearchCandidate } from '../contract/userActions.ts';
import { BotEntity, BotPostbackActionType, BotQueryTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { addReminder } from '../conversation/create/suspendedRecords.ts';
import { searchAllResults } from '../conversation/replies.ts';
import { setTipFlag, stopTip } from '../language/tips.ts';
import { answerQuestion } from '../request/answerQuestion.ts';
import { runPredefined } from '../request/answerRequest.ts';
import { process } from '../request/process.ts';
import { executeSavedSearchForQueryUuid, fetchDetailByPrimaryKey, unknownRequest } from '../request/queries.ts';
import { executeRelatedQuery } from '../request/related.ts';
import { showAllSavedSearches } from '../request/smartLists.ts';
import { handlePageRequests, type PageRequest } from '../request/turnPage.ts';
import { commit } from './commit.ts';

const {
  BOT_INVALID_POSTBACK_ACTION,
  BOT_MISSING_REQUIRED_FIELD,
  BOT_OFFLINE,
  BOT_POSTBACK_INVALID_KEY,
  BOT_PROCESS_POSTBACK_ACTION_FAILURE,
} = VKCoreErrorCode;

/** Data that a button in the chat sends. Each type of button uses its own fields. */
export interface BotPostbackPayload extends PageRequest {
  /**
   * Texts that getText reads by name, such as "query" or "resource". For a commit button these are
   * the fields to write.
   */
  readonly payload?: Readonly<Record<string, unknown>> | undefined;
  /** True means yes. Anything else means no. */
  readonly confirmResponse?: unknown;
  readonly key?: unknown;
  readonly child?: string | undefined;
  /**
   * With a child and no childKey, a commit adds a new item.
   */
  readonly childKey?: unknown;
  /**
   * For a summary this is the tip to show with the record; for the stopTip button it's the tip to
   * stop.
   */
  readonly showTip?: string | undefined;
  /** Object type of the record whose related records are requested, and the query parameter that finds them. */
  readonly parentResource?: string | undefined;
  /**
   * Used together with targetKeyValue; if either is missing or falsy, the related query gets no
   * parameter from them.
   */
  readonly targetKey?: string | undefined;
  readonly targetKeyValue?: unknown;
  readonly savedSearchValue?: SavedSearchCandidate | undefined;
}

/**
 * Undefined means that the button had nothing to act on. BotPostbackActionHandler.process turns
 * that into an error, so a handler that has legitimately nothing to show must return an empty
 * result.
 */
type PendingResult = Promise<BotQueryResult | undefined>;

const conversation = () => BotConversationHandler.getInstance();
const failure = () => new VKCoreError(BOT_PROCESS_POSTBACK_ACTION_FAILURE, 'Unable to process postback action');

/**
 * The end offset is exclusive: "up" at 7 in "follow up" ends at 9, the length of the text.
 */
const createMatch = (entityName: string, originalString: string, value: string, beginOffset: number): FullMatch => ({
  beginOffset,
  endOffset: beginOffset + originalString.length,
  entityName,
  originalString,
  type: entityName,
  value,
  primaryLanguageValue: value,
  canonicalName: value,
});

/** Creates the analysis of an utterance that would have the same effect as a button. */
function toAnalysis(query: string, matches: readonly FullMatch[], intent?: string): IBotResponse {
  const answer: IBotResponse = {
    query,
    entityMatches: {},
    fullEntityMatches: {},
    ...(intent && { intentMatches: { summary: [{ score: 1, intent }] } }),
  };
  for (const match of matches) {
    const { entityName, value } = match;
    // Several matches of one entity are collected in order, and both maps are extended together so
    // that their entries correspond. The matches "a" and "file" of "attach a file" give two values
    // under the same stop word entity.
    answer.entityMatches[entityName] = [...(answer.entityMatches[entityName] ?? []), String(value)];
    answer.fullEntityMatches[entityName] = [...(answer.fullEntityMatches[entityName] ?? []), match];
  }
  return answer;
}

const getText = ({ payload }: BotPostbackPayload, name: string): string => {
  // A missing value and one that isn't text both become an empty string, which lets callers use ||
  // for a default.
  const text = payload?.[name];
  return typeof text === 'string' ? text : '';
};

async function handleFollowUp(payload: BotPostbackPayload): PendingResult {
  const resource = getText(payload, 'resource');
  if (!resource) return undefined;
  // The name of the chosen object type serves as the whole utterance, with one match that covers
  // it from offset 0.
  return process(toAnalysis(resource, [createMatch(BotEntity.VK_STANDARD_OBJECT_ENTITY, resource, resource, 0)]));
}

async function handleInitiateFollowUp(payload: BotPostbackPayload): PendingResult {
  if (!payload.confirmResponse) return undefined;
  const matches = [
    createMatch(BotEntity.VK_FOLLOWUP, 'follow up', 'Followup', 0),
    createMatch('STOPWORDS', 'up', 'up', 7),
  ];
  return process(toAnalysis(getText(payload, 'query') || 'follow up', matches, 'Create Sales Records'));
}

async function handleInitiatAttachFile(payload: BotPostbackPayload): PendingResult {
  // The offsets follow the default text "attach a file": "attach" covers 0 to 6, "a" 7 to 8 and
  // "file" 9 to 13.
  const matches = [
    createMatch(BotEntity.VK_STANDARD_CHILD, 'attach', 'Attachment', 0),
    createMatch(BotEntity.STOPWORDS_ENTITY, 'a', 'a', 7),
    createMatch(BotEntity.STOPWORDS_ENTITY, 'file', 'file', 9),
  ];
  return process(toAnalysis(getText(payload, 'query') || 'attach a file', matches, 'Attach File'));
}

async function hanleOpenKeywordSearch(payload: BotPostbackPayload): PendingResult {
  const pending = conversation().getLastConversation();
  const list = BotMultiRowContextHandler.getInstance().getContext();
  // The open question comes first, then the list on display, then the single record. Without any
  // of them there are no words to repeat.
  const request = pending?.request ?? list?.request ?? BotContextManager.getInstance().getContext()?.request;
  if (!payload.confirmResponse || !request) return undefined;
  const query = getText(payload, 'query') || request.utterance;
  // The pending request and its answer were read above, before the conversation is reset, and the
  // search goes on with those references.
  conversation().resetConversation();
  return searchAllResults(request, pending?.botResponse ?? toAnalysis(query, []));
}

/** Called when the user rejects all suggested saved searches. Searches for the user's words instead. */
const searchForWords = (payload: BotPostbackPayload): PendingResult =>
  hanleOpenKeywordSearch({ ...payload, confirmResponse: true });

async function handleAllSavedSearches({ payload }: BotPostbackPayload): PendingResult {
  // The conversation is reset even if the payload names no object type and nothing can be shown.
  conversation().resetConversation();
  return typeof payload?.resourceName === 'string' ? showAllSavedSearches(payload.resourceName) : undefined;
}

async function handleStopTip({ showTip }: BotPostbackPayload): PendingResult {
  if (showTip) stopTip(showTip);
  // A result is returned even when no tip was named, since undefined would be reported as an
  // unsupported action.
  const result = new BotQueryResult();
  const message = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  message.message = 'tip_stopped';
  result.userAction = message;
  return result;
}

async function handleSummary({ resourceName, key, showTip }: BotPostbackPayload): PendingResult {
  const result = new BotQueryResult();
  // An incomplete payload gives an empty result rather than undefined, so the button doesn't end
  // in an error.
  if (!resourceName || !key) return result;
  const found = await fetchDetailByPrimaryKey(resourceName, key);
  result.resource = resourceName;
  if (found) result.setRows(resourceName, found);
  if (showTip) result.showTip = showTip;
  else setTipFlag(result);
  // Describes the button as if the user had asked for this one record, so that the context holds a
  // request to go with the result. The key parameter is added only if a row was found, because the
  // name of the primary key comes from that row.
  const request = new BotQueryRequest();
  request.resource = resourceName;
  request.botResource = { resource: resourceName, isSingular: true };
  const primaryKey = found?.rows[0]?.getDefinition().primaryKey;
  if (primaryKey) request.params = [new BotQueryParam(primaryKey, 'equals', key)];
  // One record is the subject now, so the list that was the context before is dropped.
  BotMultiRowContextHandler.getInstance().resetContext();
  BotContextManager.getInstance().setContextByResponse(result, request);
  // Opening a record settles the question which one was meant. Other open questions stay open.
  if (conversation().userAction?.type === BotUserActionType.PICK_ONE) conversation().resetLastConversation();
  return result;
}

/** Shows the records of a type that belong to a record of another type. */
async function handleRelatedRequest(payload: BotPostbackPayload): PendingResult {
  const { resourceName: resource = '', parentResource = '', targetKey, targetKeyValue } = payload;
  const query = await getListQuery(resource, parentResource);
  // A targetKey "AccountId" with the value 5 gives { AccountId: 5 }. These values go into the
  // request from which getQueryParams derives the parameters of the query.
  const params = targetKey && targetKeyValue ? { [targetKey]: targetKeyValue } : {};
  const request = { objectName: resource, query: { name: [parentResource], params } };
  const related = { queryName: parentResource, query, params: getQueryParams(resource, query, request) ?? {}, request };
  const result = new BotQueryResult();
  const rows = await executeRelatedQuery(related, { target: resource, context: parentResource }, result);
  // No related records counts as a failure here, and it's thrown before any context is changed.
  if (rows.rows.length === 0) throw unknownRequest(resource, 'Unable to process postback action');
  result.resource = resource;
  result.setRows(resource, rows);
  // The list becomes the multi-row context, while this function leaves the single-record context
  // alone.
  BotMultiRowContextHandler.getInstance().setContextByResponse(
    result,
    Object.assign(new BotQueryRequest(), { resource }),
  );
  return result;
}

async function handleSavedSearch({ resourceName, savedSearchValue }: BotPostbackPayload): PendingResult {
  const result = new BotQueryResult();
  result.resource = resourceName;
  if (!savedSearchValue || !resourceName) return result;
  // The request of the open question is reused, so the parameters the user already gave also apply
  // to the saved search. Without an open question the search runs with those of a new request.
  const request = conversation().getLastConversation()?.request ?? new BotQueryRequest();
  request.resource ??= resourceName;
  const { id, name } = savedSearchValue.savedSearch;
  const savedSearch = { resource: resourceName, id, name, params: request.params };
  const searchResult = await executeSavedSearchForQueryUuid(savedSearch, result);
  // Done after the search, so the question is still open if the search throws.
  conversation().resetConversation();
  BotMultiRowContextHandler.getInstance().setContextByResponse(searchResult, request);
  BotContextManager.getInstance().setContextByResponse(searchResult, request);
  return searchResult;
}

const invalidKey = (resource?: string) =>
  new ResourceError(BOT_POSTBACK_INVALID_KEY, 'Invalid resource or key', undefined, resource);

async function handleCommit({ resourceName, payload, key, child, childKey }: BotPostbackPayload): PendingResult {
  // The payload holds the values to write, so it must be an object. The key may be missing, in
  // which case a new record is created.
  if (!resourceName || !isObject(payload)) throw invalidKey(resourceName);
  return commit({ resource: resourceName, values: payload, key, child, childKey });
}

/** Adds a child item that consists of a single text to a record. */
const addText = (child: string, field: string) => async (payload: BotPostbackPayload) => {
  // The outer function fixes the child and the field, and the inner one is the handler. No
  // childKey is passed on, so each call adds a new item to the record.
  const { resourceName, key } = payload;
  if (!resourceName || !key) throw invalidKey(resourceName);
  const text = getText(payload, field);
  if (!text) throw new ResourceError(BOT_MISSING_REQUIRED_FIELD, 'Missing required fields', undefined, resourceName);
  return commit({ resource: resourceName, values: { [field]: text }, key, child });
};

/**
 * The second name does double duty: the text is read from the payload under it and written to the
 * item's field of the same name.
 */
export const addNote = addText('Note', 'NoteTxt');
export const addMessages = addText('messages', 'MessageContent');

/**
 * Works like typing "next appointment". The second match covers 5 to 16, the end of the text, and
 * its value is the plural "appointments" although the text has the singular.
 */
const nextAppointment = (): PendingResult =>
  process(
    toAnalysis('next appointment', [
      createMatch(BotEntity.APPOINTMENT_NEXT_CURR_ENTITY, 'next', 'next', 0),
      createMatch(BotEntity.VK_STANDARD_OBJECT_ENTITY, 'appointment', 'appointments', 5),
    ]),
  );

async function handlePredefinedQueries(kind: BotQueryTypes): PendingResult {
  // Starts from an empty request, so the kind alone decides what is run. A result without rows
  // becomes undefined and is reported as an unsupported action.
  const result = await runPredefined(kind, new BotQueryRequest(), new BotQueryResult());
  return result.rows.size > 0 ? result : undefined;
}

const Type = BotUserActionType;

/** Maps buttons to the questions that they answer. */
const questions: Readonly<Partial<Record<string, BotUserActionType>>> = {
  followUpOptions: Type.CONFIRM_FOLLOWUP_TYPE,
  confirmCreate: Type.CONFIRM_COMMIT_CREATE,
  confirmCreateAfterNoResponse: Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE,
  confirmContext: Type.CONFIRM_CONTEXT,
  confirmCancel: Type.CONFIRM_CANCEL,
};

/**
 * Returns the open question that a button answers. Undefined for old buttons, whose question was about another record
 * or is already closed.
 */
function findQuestion({ type, resourceName, child, key }: BotPostbackPayload): BotConversation | undefined {
  const pending = conversation().getLastConversation();
  // The button must belong to the kind of question that is open now; a confirmCancel button
  // doesn't answer a question about creating.
  if (!pending || conversation().userAction?.type !== questions[type]) return undefined;
  const shownResult = pending.response;
  const shownKey = shownResult.getRows()?.rows[0]?.getPrimaryKeyValue();
  // The button may name the object type of either the shown result or the request, as the two can
  // differ. A button without an object type isn't ruled out by this test.
  const isOtherType =
    resourceName && resourceName !== shownResult.resource && resourceName !== pending.request.resource;
  // Keys are compared only if both are known. A button with key 12 is refused while record 15 is
  // shown, but accepted while the shown row has no key yet, as with a new record.
  const isOtherItem = (child && child !== shownResult.child) || (key && shownKey && !isSameKey(key, shownKey));
  return isOtherType || isOtherItem ? undefined : pending;
}

/** Whether a button can still be used. */
export const canAnswer = (payload: BotPostbackPayload): boolean =>
  questions[payload.type] === undefined || findQuestion(payload) !== undefined;

async function confirm(payload: BotPostbackPayload): PendingResult {
  // The field must be present, whatever its value. A payload without it is malformed and fails,
  // whereas a "no" is a valid answer.
  if (!('confirmResponse' in payload)) throw failure();
  const pending = findQuestion(payload);
  // An outdated button changes nothing: no answer is given, and process reports the action as
  // unsupported.
  if (!pending) return undefined;
  const request = new BotQueryRequest();
  // Only the boolean true counts as yes; the text "true" or the number 1 gives NO.
  request.userSelection = { yes_no: payload.confirmResponse === true ? 'YES' : 'NO' };
  // The button's answer is passed as a conversation of its own, next to the pending one that it
  // replies to.
  return answerQuestion(pending, new BotConversation(request, new BotQueryResult()));
}

/**
 * Types are matched by exact name, and a type without an entry ends up like a handler that
 * returned undefined. The paging and confirmation buttons share their functions, which get the
 * whole payload and can read its type.
 */
const handlers: Readonly<Record<string, (payload: BotPostbackPayload) => PendingResult>> = {
  followUpOptions: handleFollowUp,
  initiateFollowUp: handleInitiateFollowUp,
  initiateAttachFile: handleInitiatAttachFile,
  searchAllResults: hanleOpenKeywordSearch,
  standaloneQuery: searchForWords,
  showAllSavedSearches: handleAllSavedSearches,
  stopTip: handleStopTip,
  [BotPostbackActionType.SUMMARY]: handleSummary,
  relatedRequest: handleRelatedRequest,
  [Type.SAVED_SEARCH]: handleSavedSearch,
  [BotPostbackActionType.NEXT_PAGE]: handlePageRequests,
  [BotPostbackActionType.PREV_PAGE]: handlePageRequests,
  commit: handleCommit,
  addNote,
  addMessages,
  [BotPostbackActionType.NEXT_APPOINTMENT]: nextAppointment,
  [BotPostbackActionType.TASKS]: () => handlePredefinedQueries(BotQueryTypes.TASKS),
  [BotPostbackActionType.PIPELINE]: () => handlePredefinedQueries(BotQueryTypes.PIPELINE),
  confirmCreate: confirm,
  confirmCreateAfterNoResponse: confirm,
  confirmContext: confirm,
  confirmCancel: confirm,
};

/** Performs the actions of buttons in the chat. */
export const BotPostbackActionHandler = {
  async process(payload: BotPostbackPayload): Promise<BotQueryResult> {
    if (isOffline()) throw new VKCoreError(BOT_OFFLINE, 'bot offline');
    let result: BotQueryResult | undefined;
    try {
      // Awaited here so that a rejected handler is caught below; returning the promise directly
      // would let its error bypass the catch.
      result = await handlers[payload.type]?.(payload);
    } catch (error) {
      // Core errors keep their own code, such as a missing field or an invalid key. Anything else
      // is wrapped in the general postback failure, with the original error passed along.
      if (error instanceof VKCoreError) throw error;
      throw new VKCoreError(BOT_PROCESS_POSTBACK_ACTION_FAILURE, 'Unable to process postback action', error);
    }
    // addReminder takes a promise, so the finished result is wrapped in one. It runs outside the
    // try, so its errors reach the caller as they are.
    if (result) return addReminder(Promise.resolve(result));
    const message = 'Postback action not supported';
    throw new ResourceError(BOT_INVALID_POSTBACK_ACTION, message, undefined, payload.resourceName);
  },
} as const;
