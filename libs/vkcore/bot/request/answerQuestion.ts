import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler, countNumberedRecords } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { PromptUserAction } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import {
  abandon,
  handleConfirmCommitCreateNoResponse,
  handleConfirmCommitCreateResponse,
} from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { handleConfirmFollowUpType, handleFollowUpCreate, handlePrompt } from '../conversation/create/followUp.ts';
import { handleCancelConfirmation, handleCreateInputResponse, handleSkip } from '../conversation/create/questions.ts';
import {
  createInvalidFollowUpTypeResponse,
  handlePromptResponse,
  handlePromptResponseForRepeatConversation,
  selectRow,
  selectSavedSearch,
  selectSuggestionRowUsingIndex,
} from '../conversation/replies.ts';
import { changesRecord, isCancel, isCommand, isDiscarding, isSkip } from '../transform/selection.ts';
import { processBotQueryRequest, toDeviceAction } from './answerRequest.ts';
import { handleCreateAction, handleCreateChild, handleCreateOrEdit } from './create.ts';
import { findTypeByName } from './guess.ts';
import { handleContextQuery } from './related.ts';
import { isAskedInContext } from './search.ts';

const Type = BotUserActionType;

const conversation = () => BotConversationHandler.getInstance();

const isPrompt = (question: BotUserActionType) => question === Type.PROMPT || question === Type.PROMPT_REPEAT;

/** Whether a reply such as "a task" says which type of record to create, or for which type to show a smart list. */
function providesMissingType(
  original: BotQueryRequest,
  { method, resource, canGuessBotResource }: BotQueryRequest,
): boolean {
  const needsType =
    !original.resource && !original.child && (original.method === 'CREATE' || original.intentType === 'SMART_LIST');
  return needsType && method === 'GET' && resource !== undefined && !canGuessBotResource;
}

/**
 * Whether the open question offers no choices, such as "what is it about?". Numbers then refer to the records shown
 * before.
 */
function hasNoChoices(question: BotUserActionType, earlier: BotQueryRequest): boolean {
  const { userAction } = conversation();
  const hasSuggestions = userAction instanceof PromptUserAction && userAction.hasSuggestions;
  const isSearch = earlier.method === 'GET' && !earlier.child;
  return isPrompt(question) && !hasSuggestions && isSearch && countNumberedRecords() > 0;
}

/** Whether a request answers the open question: with a number, yes or no, or words that ask for nothing new. */
export function isReply(request: BotQueryRequest, question: BotUserActionType, previous: BotQueryRequest): boolean {
  const { userSelection, index, intentType, resource, canGuessBotResource, child, isFollowUp, predefinedQuery } =
    request;
  const isSaveQuestion = question === Type.CONFIRM_COMMIT_CREATE || question === Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE;
  if (index >= 0 && (isSaveQuestion ? countNumberedRecords() > 1 : hasNoChoices(question, previous))) return false;
  if (userSelection?.yes_no || index >= 0) return true;
  if (providesMissingType(previous, request)) return true;
  const isCorrection =
    request.method === 'UPDATE' && (changesRecord(request.utterance) || (!resource && !request.recordName));
  if (isCorrection && isSaveQuestion) return true;
  // If a name wasn't found, the next name is a new request, because it can belong to another type.
  const isLoneName =
    previous.recordName !== undefined && !previous.resourceOriginalString && previous.requestedFields.length === 0;
  if (isLoneName && previous.method === 'GET' && !previous.deviceAction && isPrompt(question)) return false;
  if (userSelection?.startNewSearch || isCommand(request.utterance)) return false;
  if (question === Type.CREATE_FIELD_INPUT || question === Type.CONFIRM_FOLLOWUP_TYPE) return true;
  const isNewRequest =
    !['GET_SALES_RECORDS', undefined].includes(intentType) || isFollowUp || predefinedQuery !== undefined;
  return !isNewRequest && !child && (!resource || canGuessBotResource);
}

/** Continues the pending request, now that its record is known. */
async function continueWith(
  result: BotQueryResult,
  pending: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult> {
  const { contextRequest, request, botResponse } = pending;
  const hasNewQuestion = conversation().isInConversation();
  const row = result.getRows()?.rows[0];
  if (hasNewQuestion || !row) return result;
  const createConversation = BotCreateConversationHandler.getInstance();
  if (createConversation.isCreating && createConversation.field?.targetEntity === result.resource) {
    return handleCreateInputResponse(reply, row);
  }
  BotContextManager.getInstance().setContextByResponse(result, request);
  if (!contextRequest) return result;
  if (contextRequest.deviceAction) {
    result.deviceAction = toDeviceAction(contextRequest.deviceAction);
    return result;
  }
  const answer = botResponse ?? reply.botResponse;
  if (!answer) return result;
  const next = contextRequest.clone();
  Object.assign(next, { recordName: undefined, utterance: '', index: -1, userSelection: undefined });
  // The record is found, so the conditions are no longer needed.
  if (next.resource === result.resource) next.params = [];
  if (next.botResource?.context)
    next.botResource = { ...next.botResource, context: { ...next.botResource.context, utterance: '' } };
  if (next.isFollowUp) return handleConfirmFollowUpType(next, new BotQueryResult(), answer);
  // "Which contact?" is answered by the contact itself.
  const isAnswer = next.method === 'GET' && next.resource === result.resource && !next.child && !next.isFieldQuery;
  if (isAnswer || !(next.botResource?.context || isAskedInContext(next))) return result;
  if (next.isCreateOrEdit() && next.child) return handleCreateChild(answer, next, result);
  if (next.isCreateOrEdit()) return handleCreateOrEdit(answer, next, new BotQueryResult());
  return handleContextQuery(answer, next, new BotQueryResult());
}

async function answerConfirmContext(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const request = pending.request.clone();
  const answer = pending.botResponse ?? reply.botResponse ?? { query: '', entityMatches: {}, fullEntityMatches: {} };
  const yesOrNo = reply.request.userSelection?.yes_no;
  const isYes = yesOrNo === 'YES';
  const { recordName } = reply.request;
  if (!yesOrNo && !recordName) return pending.response;
  // "For Kerrigan" names another record than the one that the question is about.
  if (!yesOrNo) request.recordName = recordName;
  conversation().resetConversation();
  const result = new BotQueryResult();
  result.resource = request.resource;
  if (request.isFollowUp) {
    return isYes ? handleConfirmFollowUpType(request, result, answer) : handlePrompt(request, result, answer);
  }
  if (isYes && request.child) {
    const knownRows =
      pending.response.getRows() ?? BotContextManager.getInstance().getContext(request.resource)?.response.getRows();
    if (knownRows && request.resource) result.setRows(request.resource, knownRows);
    return handleCreateChild(answer, request, result);
  }
  if (isYes)
    return handleCreateAction(answer, request, result, BotContextManager.getInstance().getContext()?.response.resource);
  BotContextManager.getInstance().resetContext();
  return handleCreateOrEdit(answer, request, result);
}

async function answerFollowUpType(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const { resource } = reply.request;
  if (!resource || !['tasks', 'appointments', 'callReports'].includes(resource)) {
    return createInvalidFollowUpTypeResponse(pending, reply);
  }
  const request = pending.request.clone();
  request.followUpResource = resource;
  conversation().resetConversation();
  return handleFollowUpCreate(request, new BotQueryResult(), reply.botResponse);
}

/** Continues the pending request, now that its object type is known. */
function continueWithType({ request, botResponse }: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const { resource, botResource } = reply.request;
  conversation().resetConversation();
  const next = Object.assign(request.clone(), { resource, botResource, canGuessBotResource: false });
  const answer = botResponse ?? { query: '', entityMatches: {}, fullEntityMatches: {} };
  return processBotQueryRequest(answer, next, reply.response);
}

/** Handles "restart": removes the list and the record from the context. */
export function restart(request: BotQueryRequest): BotQueryResult {
  BotMultiRowContextHandler.getInstance().resetContext();
  return abandon(request);
}

/** Handles an utterance as the answer to the open question. */
export async function answerQuestion(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const question = conversation().userAction?.type;
  const { utterance, userSelection } = reply.request;
  const isCreating = question === Type.CREATE_FIELD_INPUT;
  if (isCreating && isSkip(utterance)) return handleSkip(reply);
  if (isCancel(utterance)) return isCreating ? handleCancelConfirmation(pending) : restart(pending.request);
  switch (question) {
    case Type.PICK_ONE:
      if (userSelection?.yes_no === 'NO') return abandon(pending.request);
      return answerPickOne(pending, reply);
    case Type.DID_YOU_MEAN:
      return selectSavedSearch(pending, reply);
    case Type.CREATE_FIELD_INPUT:
      return handleCreateInputResponse(reply);
    case Type.CONFIRM_COMMIT_CREATE:
      return handleConfirmCommitCreateResponse(pending, reply);
    case Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE:
      return handleConfirmCommitCreateNoResponse(pending, reply);
    case Type.CONFIRM_CONTEXT:
      return answerConfirmContext(pending, reply);
    case Type.CONFIRM_FOLLOWUP_TYPE:
      return answerFollowUpType(pending, reply);
    case Type.CONFIRM_CANCEL:
      if (isDiscarding(utterance, userSelection?.yes_no)) return abandon(pending.request);
      conversation().resetLastConversation();
      return conversation().getLastConversation()?.response ?? abandon(pending.request);
    default:
      return answerPrompt(pending, reply, question);
  }
}

/**
 * Handles a choice from a list. "Aoife Brennan" or "tomorrow" can't choose from a list of accounts, so they are new
 * requests.
 */
async function answerPickOne(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const listedType = pending.response.resource;
  const chosen = await selectRow(pending, reply, async () => {
    const { request, botResponse, response } = reply;
    const { recordName, canGuessBotResource, botResource } = request;
    // The choice is for a field of a new record.
    const isForField = BotCreateConversationHandler.getInstance().isCreating;
    if (!botResponse || !canGuessBotResource || isForField) return undefined;
    const resource = recordName && (await findTypeByName(recordName, listedType));
    if (recordName && !resource) return undefined;
    if (resource) {
      Object.assign(request, { resource, botResource: { ...botResource, resource }, canGuessBotResource: false });
    }
    conversation().resetConversation();
    return processBotQueryRequest(botResponse, request, response);
  });
  return chosen.resource === listedType ? continueWith(chosen, pending, reply) : chosen;
}

/** Handles the reply to "which account?" or "try other words". */
async function answerPrompt(
  pending: BotConversation,
  reply: BotConversation,
  question: BotUserActionType | undefined,
): Promise<BotQueryResult> {
  const { userSelection } = reply.request;
  // "Yes" and "no" don't name a record.
  if (userSelection?.yes_no === 'NO') return abandon(pending.request);
  if (userSelection?.yes_no === 'YES') return pending.response;
  const suggested = selectSuggestionRowUsingIndex(pending, reply);
  if (suggested) {
    pending.contextRequest ??= pending.request;
    return continueWith(suggested, pending, reply);
  }
  if (providesMissingType(pending.request, reply.request)) return continueWithType(pending, reply);
  return question === Type.PROMPT_REPEAT
    ? handlePromptResponseForRepeatConversation(pending, reply, processBotQueryRequest)
    : handlePromptResponse(pending, reply, processBotQueryRequest);
}
