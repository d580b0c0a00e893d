import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotDeviceAction } from '../contract/botDeviceAction.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PredefinedQueryResponseType } from '../contract/responseTypes.ts';
import { BotQueryTypes, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import {
  abandon,
  handleConfirmCommitCreateNoResponse,
  handleConfirmCommitCreateResponse,
} from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import {
  handleConfirmFollowUpType,
  handleFollowUp,
  handleFollowUpCreate,
  handlePrompt,
} from '../conversation/create/followUp.ts';
import { handleCancelConfirmation, handleCreateInputResponse, handleSkip } from '../conversation/create/questions.ts';
import { findOwnWords } from '../conversation/create/saidValues.ts';
import { answerFromList } from '../conversation/listReplies.ts';
import {
  createInvalidFollowUpTypeResponse,
  denied,
  handlePromptResponse,
  handlePromptResponseForRepeatConversation,
  selectRow,
  selectSavedSearch,
  selectSuggestionRowUsingIndex,
} from '../conversation/replies.ts';
import { findPointer, isCancel, isShowing, isSkip } from '../transform/selection.ts';
import { transform } from '../transform/transform.ts';
import { checkifCallReportDisabled, hasAccess } from './access.ts';
import { findAddressee } from './addressee.ts';
import { handleCreateAction, handleCreateChild, handleCreateOrEdit } from './create.ts';
import { findTypeByName, guessResourceByName } from './guess.ts';
import { handleHelpMessage } from './help.ts';
import { handleGetAnother, handleRetryPrompt, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { executePredefinedQueries } from './queries.ts';
import { handleContextQuery } from './related.ts';
import {
  describeNone,
  fetchWholeList,
  isAskedInContext,
  processBotQueryRequestForContext,
  type SearchTask,
} from './search.ts';
import { handleSmartListFetch } from './smartLists.ts';
import { logBotUsage } from './usage.ts';
import { extractNameFromQuery } from './words.ts';

const Type = BotUserActionType;

const conversation = () => BotConversationHandler.getInstance();

const command =
  /^(?:please )?(?:show|find|get|give|tell|list|open|display|search|look|who|whose|what|when|where|which|how)\b/i;

const isPrompt = (question: BotUserActionType) => question === Type.PROMPT || question === Type.PROMPT_REPEAT;

/** "A task", after the question what to create, or of what there should be a smart list. */
function isForType(asked: BotQueryRequest, { method, resource, canGuessBotResource }: BotQueryRequest): boolean {
  const needsType = !asked.resource && !asked.child && (asked.method === 'CREATE' || asked.intentType === 'SMART_LIST');
  return needsType && method === 'GET' && resource !== undefined && !canGuessBotResource;
}

/** The answer to the pending question, as a short one: a number, yes or no, or words that ask for nothing new. */
function isReply(request: BotQueryRequest, question: BotUserActionType, asked: BotQueryRequest): boolean {
  const { userSelection, index, intentType, resource, canGuessBotResource, child, isFollowUp, predefinedQuery } =
    request;
  if (userSelection?.yes_no || index >= 0) return true;
  if (isForType(asked, request)) return true;
  // A name that nothing has is over with the next one, which can be that of another type.
  const isLoneName =
    asked.recordName !== undefined && !asked.resourceOriginalString && asked.requestedFields.length === 0;
  if (isLoneName && asked.method === 'GET' && !asked.deviceAction && isPrompt(question)) return false;
  if (userSelection?.startNewSearch || command.test(request.utterance.trim())) return false;
  if (question === Type.CREATE_FIELD_INPUT || question === Type.CONFIRM_FOLLOWUP_TYPE) return true;
  const asksAnew =
    !['GET_SALES_RECORDS', undefined].includes(intentType) || isFollowUp || predefinedQuery !== undefined;
  return !asksAnew && !child && (!resource || canGuessBotResource);
}

const toDeviceAction = ({ action, attributes }: NonNullable<BotQueryRequest['deviceAction']>) =>
  Object.assign(new BotDeviceAction(action), { attributes });

/** Goes on with the request that needed to know which record is meant. */
async function continueWith(
  result: BotQueryResult,
  pending: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult> {
  const { contextRequest, request, botResponse } = pending;
  const isOpen = conversation().isInConversation();
  const row = result.getRows()?.rows[0];
  if (isOpen || !row) return result;
  const creating = BotCreateConversationHandler.getInstance();
  if (creating.isCreating && creating.field?.targetEntity === result.resource) {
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
  const isYes = reply.request.userSelection?.yes_no === 'YES';
  conversation().resetConversation();
  const result = new BotQueryResult();
  result.resource = request.resource;
  if (request.isFollowUp) {
    return isYes ? handleConfirmFollowUpType(request, result, answer) : handlePrompt(request, result, answer);
  }
  if (isYes && request.child) {
    const known =
      pending.response.getRows() ?? BotContextManager.getInstance().getContext(request.resource)?.response.getRows();
    if (known && request.resource) result.setRows(request.resource, known);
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

/** Does what was asked for, now that its type is known. */
function goOnForType({ request, botResponse }: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const { resource, botResource } = reply.request;
  conversation().resetConversation();
  const next = Object.assign(request.clone(), { resource, botResource, canGuessBotResource: false });
  const answer = botResponse ?? { query: '', entityMatches: {}, fullEntityMatches: {} };
  return processBotQueryRequest(answer, next, reply.response);
}

/** "Restart": neither a list nor a record is what the talk is about. */
function leave(request: BotQueryRequest): BotQueryResult {
  BotMultiRowContextHandler.getInstance().resetContext();
  return abandon(request);
}

/** Takes what the user says as the answer to the question that is open. */
export async function answerQuestion(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const question = conversation().userAction?.type;
  const { utterance, userSelection } = reply.request;
  const isCreating = question === Type.CREATE_FIELD_INPUT;
  if (isCreating && isSkip(utterance)) return handleSkip(reply);
  if (isCancel(utterance)) return isCreating ? handleCancelConfirmation(pending) : leave(pending.request);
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
      if (userSelection?.yes_no === 'YES') return abandon(pending.request);
      conversation().resetLastConversation();
      return conversation().getLastConversation()?.response ?? abandon(pending.request);
    default:
      return answerPrompt(pending, reply, question);
  }
}

/** "Aoife Brennan" or "tomorrow", said to a list of accounts, are no choice: they ask for something that the list has not. */
async function answerPickOne(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const listed = pending.response.resource;
  const chosen = await selectRow(pending, reply, async () => {
    const { request, botResponse, response } = reply;
    const { recordName, canGuessBotResource, botResource } = request;
    if (!botResponse || !canGuessBotResource) return undefined;
    const resource = recordName && (await findTypeByName(recordName, listed));
    if (recordName && !resource) return undefined;
    if (resource) {
      Object.assign(request, { resource, botResource: { ...botResource, resource }, canGuessBotResource: false });
    }
    conversation().resetConversation();
    return processBotQueryRequest(botResponse, request, response);
  });
  return chosen.resource === listed ? continueWith(chosen, pending, reply) : chosen;
}

/** The reply to "which account?" or "try other words". */
async function answerPrompt(
  pending: BotConversation,
  reply: BotConversation,
  question: BotUserActionType | undefined,
): Promise<BotQueryResult> {
  const { userSelection } = reply.request;
  // Neither yes nor no names a record.
  if (userSelection?.yes_no === 'NO') return abandon(pending.request);
  if (userSelection?.yes_no === 'YES') return pending.response;
  const suggested = selectSuggestionRowUsingIndex(pending, reply);
  if (suggested) {
    pending.contextRequest ??= pending.request;
    return continueWith(suggested, pending, reply);
  }
  if (isForType(pending.request, reply.request)) return goOnForType(pending, reply);
  return question === Type.PROMPT_REPEAT
    ? handlePromptResponseForRepeatConversation(pending, reply, processBotQueryRequest)
    : handlePromptResponse(pending, reply, processBotQueryRequest);
}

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
  result.responseType = response;
  if (kind === BotQueryTypes.PIPELINE) result.resource = 'opportunities';
  const lists = BotMultiRowContextHandler.getInstance();
  // The lists of a briefing are shown by cards for all of their records, which nobody can choose by a number.
  if (kind === BotQueryTypes.SALES_BRIEFING) lists.resetContext();
  else lists.setContextByResponse(result, request);
  return result;
}

/** Calls, e-mails and texts go to the person who is named, else to whom the talk is about. */
async function handleDeviceAction(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  const { deviceAction } = request;
  if (!deviceAction) return result;
  const found = deviceAction.attributes ? await findAddressee(task, deviceAction.attributes) : result;
  if (!found) return handleRetryPrompt(request, result, answer);
  if (!conversation().isInConversation()) found.deviceAction = toDeviceAction(deviceAction);
  return found;
}

/** Answers a request that is no reply. */
export async function processBotQueryRequest(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  await guessResourceByName(request);
  const { intentType, predefinedQuery, resource } = request;
  if (!(await hasAccess(request)) || (await checkifCallReportDisabled(request))) throw denied(resource);
  if (intentType === 'HELP') return handleHelpMessage(result);
  if (intentType === 'DELETE_SALES_RECORDS') {
    const message = 'The assistant deletes nothing';
    throw new ResourceError(VKCoreErrorCode.BOT_UNSUPPORTED_REQUEST, message, undefined, resource);
  }
  if (predefinedQuery) return runPredefined(predefinedQuery, request, result);
  if (intentType === 'SMART_LIST') return handleSmartListFetch(request, result);
  if (request.isFollowUp) return handleFollowUp(request, result, answer);
  if (request.method === 'GET_ANOTHER') return handleGetAnother(request, result);
  if (request.deviceAction) return handleDeviceAction({ request, answer, result });
  if (request.isCreateOrEdit()) return handleCreateOrEdit(answer, request, result);
  // "Her deals that close this month" are hers all the same.
  const isNamed = request.recordName !== undefined || (request.params.length > 0 && intentType !== 'GET_IN_CONTEXT');
  const isInContext = request.botResource?.context !== undefined || (isAskedInContext(request) && !isNamed);
  if (isInContext) return handleContextQuery(answer, request, result);
  const found = await processBotQueryRequestForContext({ request, answer, result });
  if (found) return found;
  if (extractNameFromQuery(request, answer)) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  if (request.params.length > 0) return describeNone({ request, answer, result });
  const related = /\b(?:all|my)\b/i.test(request.utterance)
    ? undefined
    : BotContextManager.getInstance().getContextRow();
  const isOther = related && related._getResourceName() !== request.resource;
  if (isOther || !request.resource) return handleContextQuery(answer, request, result);
  return fetchWholeList({ request, answer, result });
}

/** The answer as if these words had not been said. */
function withoutWords({ query, fullEntityMatches, ...answer }: IBotResponse, from: number, to: number): IBotResponse {
  const kept = Object.entries(fullEntityMatches).flatMap(([entity, matches]) => {
    const others = matches.filter(({ beginOffset, endOffset }) => endOffset <= from || beginOffset >= to);
    return others.length > 0 ? [[entity, matches, others] as const] : [];
  });
  const valuesOf = (entity: string, matches: readonly unknown[], others: readonly unknown[]) =>
    (answer.entityMatches[entity] ?? []).filter((_, index) => others.includes(matches[index]));
  return {
    ...answer,
    // What stands behind them keeps its place.
    query: query.slice(0, from) + ' '.repeat(to - from) + query.slice(to),
    entityMatches: Object.fromEntries(kept.map(([entity, ...of]) => [entity, valuesOf(entity, ...of)])),
    fullEntityMatches: Object.fromEntries(kept.map(([entity, , others]) => [entity, others])),
  };
}

/** "Call the second one": chooses from the list on show, and does with it what is asked for. */
async function answerPointed(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const count = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.getRowCount() ?? 0;
  if (count < 2 || request.index >= 0 || BotCreateConversationHandler.getInstance().isCreating) return;
  const pointer = findPointer(answer.query, count);
  if (!pointer) return;
  // "A task for the second one" is for a record, "a task to call the second one" says what is to be done.
  const isForRecord =
    pointer.from < findOwnWords(answer.query) && /\b(?:for|with)\s+$/i.test(answer.query.slice(0, pointer.from));
  if (request.method === 'CREATE' && !request.child && !isForRecord) return;
  const chosen = await process({ query: String(pointer.index), entityMatches: {}, fullEntityMatches: {} });
  const rest = withoutWords(answer, pointer.from, pointer.to);
  const isChosen = !conversation().isInConversation() && chosen.getRows()?.getRowCount() === 1;
  if (!isChosen || isShowing(rest.query)) return chosen;
  if (request.method !== 'CREATE' || !request.child) return process(rest);
  // Whose note it is to be was just said, so nobody needs to ask.
  const next = Object.assign(await transform(rest), { resource: chosen.resource });
  return finish(await handleCreateChild(rest, next, chosen), next);
}

/** Finds the answer to what the assistant service has understood. */
export async function process(answer: IBotResponse): Promise<BotQueryResult> {
  if (!DeviceInfoProvider.getInstance().isOnline()) throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
  followSavedRecords();
  const request = await transform(answer);
  const pointed = await answerPointed(answer, request);
  if (pointed) return pointed;
  const pending = conversation().getLastConversation();
  const question = conversation().userAction?.type;
  const reply = new BotConversation(request, new BotQueryResult(), answer);
  if (pending && question && isReply(request, question, pending.request))
    return finish(await answerQuestion(pending, reply), request);
  if (isCancel(request.utterance)) return leave(request);
  // The user asks for something else. What was begun is not saved.
  if (pending) conversation().resetConversation();
  BotCreateConversationHandler.getInstance().resetConversation(true);
  const fromList = command.test(request.utterance.trim()) ? undefined : await answerFromList(answer, request);
  if (fromList) return finish(fromList, request);
  VKCoreLogger.getLogger().info(`Processing a request for ${request.resource} by ${request.method}`);
  logBotUsage(request.resource, UsageAction.BOT_INTENT);
  return finish(await processBotQueryRequest(answer, request, reply.response), request);
}

/** One record that was found is what the talk is about from now on. */
function finish(result: BotQueryResult, request: BotQueryRequest): BotQueryResult {
  const lists = BotMultiRowContextHandler.getInstance();
  lists.isLatest = lists.getContext()?.response === result;
  result.intent ??= request.method;
  result.isSingularResource ??= request.botResource?.isSingular;
  if (!conversation().isInConversation() && !result.userAction) {
    // A briefing is about no single record, though the last of its lists may have only one.
    if (result.rows.size > 1) BotContextManager.getInstance().resetPreviousContext();
    else BotContextManager.getInstance().setContextByResponse(result, request);
  }
  return result;
}
