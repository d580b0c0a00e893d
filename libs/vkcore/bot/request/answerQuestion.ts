import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler, countNumberedRecords } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { ConfirmContextUserAction, PromptUserAction } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, isOpenRequest } from '../conversation/conversationHandler.ts';
import {
  abandon,
  handleConfirmCommitCreateNoResponse,
  handleConfirmCommitCreateResponse,
} from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { handleConfirmFollowUpType, handleFollowUpCreate, handlePrompt } from '../conversation/create/followUp.ts';
import { namesLinkedRecord } from '../conversation/create/linkedRecord.ts';
import { handleCancelConfirmation, handleCreateInputResponse, handleSkip } from '../conversation/create/questions.ts';
import { findAddedRemark } from '../conversation/create/remarks.ts';
import { findContactName } from '../conversation/create/replacedCustomer.ts';
import { findFirstName } from '../conversation/create/spelling.ts';
import { resumeRecord } from '../conversation/create/suspendedRecords.ts';
import {
  createInvalidFollowUpTypeResponse,
  handlePromptResponse,
  handlePromptResponseForRepeatConversation,
  selectRow,
  selectSavedSearch,
  selectSuggestionRowUsingIndex,
} from '../conversation/replies.ts';
import { replaceWords } from '../language/entities.ts';
import { hasWordStart } from '../language/phrases.ts';
import {
  asksIfThere,
  changesRecord,
  isCancel,
  isCommand,
  isDiscarding,
  isFiltering,
  isOnlyCreate,
  isOpeningForm,
  isQuestion,
  isSkip,
} from '../transform/selection.ts';
import { transform } from '../transform/transform.ts';
import { processBotQueryRequest, switchToMainContact, toDeviceAction } from './answerRequest.ts';
import { handleCreateAction, handleCreateChild, handleCreateOrEdit } from './create.ts';
import { findTypeByName, newActivityTypes } from './guess.ts';
import { addMessageText } from './messageText.ts';
import { promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { handleContextQuery } from './related.ts';
import { onlyRow, textOf } from './rows.ts';
import { isAskedInContext } from './search.ts';

const Type = BotUserActionType;

const conversation = () => BotConversationHandler.getInstance();

const isPrompt = (question: BotUserActionType) => question === Type.PROMPT || question === Type.PROMPT_REPEAT;

/** Whether a reply such as "a task" says which type of record to create, or for which type to show a smart list. */
function providesMissingType(
  original: BotQueryRequest,
  { method, resource, recordName, canGuessBotResource, utterance }: BotQueryRequest,
): boolean {
  // "Now I need a person there, Tom Leahy" is a request of its own.
  if (recordName !== undefined) return false;
  const needsType =
    !original.resource && !original.child && (original.method === 'CREATE' || original.intentType === 'SMART_LIST');
  // "How many deals are open" asks for something else.
  const isQuestion = original.method === 'CREATE' && (isCommand(utterance) || utterance.trim().endsWith('?'));
  return needsType && method === 'GET' && resource !== undefined && !canGuessBotResource && !isQuestion;
}

const followUpTypes: readonly (string | undefined)[] = ['tasks', 'appointments', 'callReports'];

/** Types of new records that users confuse. */
const similarTypes: readonly (readonly (string | undefined)[])[] = [newActivityTypes, ['leads', 'opportunities']];

/** Whether a reply such as "no, an appointment" or "make it a deal" changes the type of a new record. */
export const changesType = (
  original: Pick<BotQueryRequest, 'resource'>,
  { resource, utterance }: BotQueryRequest,
): boolean =>
  resource !== original.resource &&
  // "Make it a call" changes the type of a meeting.
  !(original.resource === 'appointments' && resource === 'callReports') &&
  similarTypes.some((types) => types.includes(resource) && types.includes(original.resource)) &&
  /^(?:(?:no|nope|nah|sorry|actually|wait|i meant?|make (?:it|that)|as)[\s,]+)+an? (?:\p{L}+ )?\p{L}+(?: instead)?[\s.!]*$/iu.test(
    utterance,
  );

/** Whether the reply to "is it for this appointment?" says what should follow, such as "a task". That's also a yes. */
const choosesFollowUp = (original: BotQueryRequest, { method, resource, recordName, utterance }: BotQueryRequest) =>
  original.isFollowUp && method === 'GET' && followUpTypes.includes(resource) && !recordName && !isCommand(utterance);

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

/** Matches "phone 021 555 0170" and "email nora@example.com". "Call" and "ring" always ask for a call. */
const labeledAddress =
  /^(?:and )?(?:phone|mobile|tel|telephone|landline|office|number|e-?mail)(?: (?:number|address))?:? (?:\+?[\d\s()/-]{6,}|\S+@\S+)[\s.!]*$/i;

/**
 * Matches the words of searches such as "my open deals", unlike "forty employees, food industry" after a new account.
 */
const searchWords =
  /^(?:my|all|any|anything|the|open|overdue|next|last|latest)\b|\b(?:accounts|customers|clients|companies|prospects|contacts|people|deals|opportunities|leads|tasks|to-?dos|reminders|appointments|meetings|visits|calls|reports|notes|ones)\b/i;

/**
 * Whether an utterance contains a detail of an unsaved record, although it mentions a type of record or a way to
 * contact somebody: "Nora is the contact", "it's a prospect", "closing end of April" or "phone 021 555 0170".
 */
function describesUnsavedRecord(request: BotQueryRequest, previous: BotQueryRequest, query: string): boolean {
  const { intentType, deviceAction, resource, resourceOriginalString = '', method } = request;
  const text = query.trim();
  if (labeledAddress.test(text)) return true;
  if (isQuestion(text) || text.endsWith('?') || isCommand(text) || deviceAction) return false;
  if (
    previous.child === 'Note' &&
    method === 'GET' &&
    /^(?:and|also|plus|no|actually|sorry|wait|hold on)\b/i.test(text)
  )
    return true;
  // After another answer, "closing in April" can also filter its list.
  const isDate = method === 'GET' && resource === previous.resource && /^(?:clos|due)/i.test(resourceOriginalString);
  // "Close it in June"
  const isClosing = method === 'UPDATE' && previous.resource === 'opportunities' && /^close (?:it|that)\b/i.test(text);
  const isPlainDetail = method === 'GET' && resource === previous.resource && !searchWords.test(text);
  return intentType === 'NONE' || ((isDate || isClosing || isPlainDetail) && !conversation().isRepeated);
}

/** Whether a request answers the open question: with a number, yes or no, or words that ask for nothing new. */
export function isReply(
  request: BotQueryRequest,
  question: BotUserActionType,
  previous: BotQueryRequest,
  query = request.utterance,
): boolean {
  const { userSelection, index, intentType, resource, canGuessBotResource, child, isFollowUp, predefinedQuery } =
    request;
  const isSaveQuestion = question === Type.CONFIRM_COMMIT_CREATE || question === Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE;
  if (index >= 0 && (isSaveQuestion ? countNumberedRecords() > 1 : hasNoChoices(question, previous))) return false;
  if (userSelection?.yes_no || index >= 0) return true;
  // "Create a task" isn't the subject of a task.
  const isNewRecord = request.method === 'CREATE' && resource !== undefined && !canGuessBotResource;
  if (question === Type.CREATE_FIELD_INPUT && isNewRecord && /^(?:\S+\s+){1,3}\S+$/.test(request.utterance.trim())) {
    if (
      request.utterance
        .trim()
        .toLowerCase()
        .endsWith(request.resourceOriginalString ?? ' ')
    )
      return false;
  }
  if (isSaveQuestion && isOpeningForm(request.utterance, conversation().recordAbove !== undefined)) return true;
  if (isSaveQuestion && (changesType(previous, request) || findAddedRemark(query) !== undefined)) return true;
  if (isSaveQuestion && (findContactName(query) !== undefined || asksIfThere(query))) return true;
  // "Have I anything else tomorrow" doesn't change the day of the task.
  const isOwnQuestion =
    /^(?:(?:and|so|ok)[\s,]+)*(?:have|do|did|am) (?:i|we)\b(?! (?:save|saved|have to save)\b)/i.test(query);
  if (isSaveQuestion && isOwnQuestion) return false;
  if (isSaveQuestion && previous.resource === 'contacts' && findFirstName(query)) return true;
  if (isSaveQuestion && (namesLinkedRecord(query) || isOnlyCreate(query))) return true;
  if (isSaveQuestion && describesUnsavedRecord(request, previous, query)) return true;
  if (providesMissingType(previous, request)) return true;
  if (question === Type.CONFIRM_CONTEXT && choosesFollowUp(previous, request)) return true;
  // "Actually, call Helen instead" changes the task to call Seamus.
  const isReplacement =
    request.deviceAction !== undefined &&
    /^(?:no|actually|sorry|wait)\b|\binstead[\s.!]*$/i.test(request.utterance.trim());
  if (isSaveQuestion && isReplacement) return true;
  // "Change Helen to Una Power"
  const [, replaced] =
    /^(?:(?:no|actually|sorry)[\s,]+)*(?:change|switch) (\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?) to \p{L}/iu.exec(
      query.trim(),
    ) ?? [];
  const [unsaved] = conversation().getLastConversation()?.response.getRows()?.rows ?? [];
  if (isSaveQuestion && replaced && unsaved && hasWordStart(textOf(unsaved), replaced)) return true;
  const isCorrection =
    request.method === 'UPDATE' && (changesRecord(request.utterance) || (!resource && !request.recordName));
  // "And due on Saturday" completes the new task. It doesn't ask for other tasks.
  const isAddition = /^(?:(?:and|also|oh|but|it['’]?s)[\s,]+)*due\b/i.test(request.utterance.trim());
  if ((isCorrection || isAddition) && isSaveQuestion) return true;
  // If a name wasn't found, the next name is a new request, because it can belong to another type.
  const isLoneName =
    previous.recordName !== undefined && !previous.resourceOriginalString && previous.requestedFields.length === 0;
  if (isLoneName && previous.method === 'GET' && !previous.deviceAction && isPrompt(question)) return false;
  // "What are you looking for?" doesn't restrict the next request.
  if (isPrompt(question) && isOpenRequest(previous)) return false;
  // "Get the load data" can be the subject of a task.
  const isTask =
    question === Type.CREATE_FIELD_INPUT &&
    /^(?:find|get|give|tell|open|search|look)\b/i.test(request.utterance.trim()) &&
    (!resource || canGuessBotResource);
  if (userSelection?.startNewSearch || (isCommand(request.utterance) && !isTask)) return false;
  if (question === Type.CREATE_FIELD_INPUT || question === Type.CONFIRM_FOLLOWUP_TYPE) return true;
  // "Gerard is away until Monday" doesn't choose his record.
  if (question === Type.PICK_ONE && intentType === 'NONE' && !/\bone\b/i.test(request.utterance)) return false;
  const isNewRequest =
    !['GET_SALES_RECORDS', 'NONE', undefined].includes(intentType) || isFollowUp || predefinedQuery !== undefined;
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
    await switchToMainContact(contextRequest, result);
    result.deviceAction = toDeviceAction(contextRequest.deviceAction);
    const source = contextRequest.messageSource ?? botResponse;
    if (source) addMessageText(source, result);
    return result;
  }
  const answer = botResponse ?? reply.botResponse;
  if (!answer) return result;
  const next = contextRequest.clone();
  // "Remind me to ring her" still has to refer to the chosen person.
  const refersToChoice = next.method === 'CREATE' && !next.child && !next.botResource?.context;
  Object.assign(next, { recordName: undefined, index: -1, userSelection: undefined });
  if (!refersToChoice) next.utterance = '';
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
  const { recordName, resource: followUpResource, userSelection } = reply.request;
  const isFollowUpChosen = choosesFollowUp(request, reply.request);
  if (isFollowUpChosen) request.followUpResource = followUpResource;
  // Users say "continue" after an interruption.
  const isContinuing = isOpeningForm(reply.request.utterance, true);
  const yesOrNo = isFollowUpChosen || isContinuing ? 'YES' : userSelection?.yes_no;
  const isYes = yesOrNo === 'YES';
  if (!yesOrNo && !recordName) return pending.response;
  // "For Kerrigan" names a different record from the one in the question.
  if (!yesOrNo) request.recordName = recordName;
  conversation().resetConversation();
  const result = new BotQueryResult();
  result.resource = request.resource;
  if (request.isFollowUp) {
    return isYes ? handleConfirmFollowUpType(request, result, answer) : handlePrompt(request, result, answer);
  }
  if (isYes && request.child) {
    // The conversation may be about another record by now.
    const { userAction } = pending.response;
    const row = userAction instanceof ConfirmContextUserAction ? userAction.row : undefined;
    if (row && request.resource) result.setRows(request.resource, onlyRow(row));
    return handleCreateChild(answer, request, result);
  }
  if (isYes)
    return handleCreateAction(answer, request, result, BotContextManager.getInstance().getContext()?.response.resource);
  BotContextManager.getInstance().resetContext();
  return handleCreateOrEdit(answer, request, result);
}

async function answerFollowUpType(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const { resource } = reply.request;
  if (!followUpTypes.includes(resource)) {
    return createInvalidFollowUpTypeResponse(pending, reply);
  }
  const request = pending.request.clone();
  request.followUpResource = resource;
  conversation().resetConversation();
  return handleFollowUpCreate(request, new BotQueryResult(), reply.botResponse);
}

/** Continues the pending request, now that its object type is known. */
async function continueWithType(
  { request, botResponse }: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult> {
  const { resource, botResource } = reply.request;
  conversation().resetConversation();
  // The question about a form that the user has left doesn't contain their request.
  const asked = request.utterance || !botResponse ? request.clone() : await transform(botResponse);
  const next = Object.assign(asked, { resource, botResource, canGuessBotResource: false });
  const answer = botResponse ?? { query: '', entityMatches: {}, fullEntityMatches: {} };
  return processBotQueryRequest(answer, next, reply.response);
}

/**
 * Handles "restart": removes the list and the record from the context. "No, leave it" after an answer without a
 * question only ends the subject, so that "is it still there" can follow.
 */
export function restart(request: BotQueryRequest, hasQuestion = true): BotQueryResult {
  const isEnd = !hasQuestion && !/\b(?:re)?start\b/i.test(request.utterance);
  const restore = isEnd ? BotContextManager.getInstance().remember() : undefined;
  if (!isEnd) BotMultiRowContextHandler.forgetAll();
  const result = abandon(request);
  restore?.();
  return result;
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
      if (userSelection?.yes_no === 'NO') return (await createWithoutOwner(pending)) ?? abandon(pending.request);
      return answerPickOne(pending, reply);
    case Type.DID_YOU_MEAN:
      return selectSavedSearch(pending, reply);
    case Type.CREATE_FIELD_INPUT:
      return handleCreateInputResponse(reply);
    case Type.CONFIRM_COMMIT_CREATE:
      if (changesType(pending.request, reply.request)) return continueWithType(pending, reply);
      return handleConfirmCommitCreateResponse(pending, reply);
    case Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE:
      if (changesType(pending.request, reply.request)) return continueWithType(pending, reply);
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
 * Continues with a new activity that belongs to no record, after the user has chosen none of those offered. Undefined
 * if the question wasn't about a new activity.
 */
async function createWithoutOwner({
  contextRequest,
  botResponse,
}: BotConversation): Promise<BotQueryResult | undefined> {
  const { resource = '', botResource, child } = contextRequest ?? {};
  const isActivity = contextRequest?.method === 'CREATE' && newActivityTypes.includes(resource) && !child;
  if (!isActivity || !botResponse || !botResource?.context) return undefined;
  conversation().resetConversation();
  const next = contextRequest.clone();
  const context = { ...botResource.context, resource: undefined };
  Object.assign(next, { recordName: undefined, botResource: { ...botResource, context } });
  return handleCreateOrEdit(botResponse, next, new BotQueryResult());
}

/**
 * Replaces the name in "remind me to ring Liam Barry" if the user answers "which one?" with somebody else's name.
 * Otherwise, the new record would still mention Liam Barry.
 */
function replaceNamedRecord({ botResponse, contextRequest }: BotConversation, chosen: Row): IBotResponse | undefined {
  const name = contextRequest?.botResource?.context?.utterance;
  const start = name && contextRequest.method === 'CREATE' ? (botResponse?.query.indexOf(name) ?? -1) : -1;
  if (!botResponse || !name || start < 0) return botResponse;
  return replaceWords(botResponse, start, start + name.length, chosen.getPrimaryDisplayAttributeName());
}

/**
 * Handles a choice from a list. "Aoife Brennan" or "tomorrow" can't choose from a list of accounts, so they are new
 * requests.
 */
async function answerPickOne(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const listedType = pending.response.resource;
  const listedKeys = pending.response.getRows()?.rows.map((row) => row.getUniqueKey()) ?? [];
  const chosen = await selectRow(pending, reply, async () => {
    const { request, botResponse, response } = reply;
    const { recordName, canGuessBotResource, botResource } = request;
    // The choice is for a field of a new record.
    const isForField = BotCreateConversationHandler.getInstance().isCreating;
    if (!botResponse || !canGuessBotResource || isForField) return undefined;
    // After "accounts in Galway", "only creameries" must not find those of other places.
    if (isFiltering(botResponse.query)) return undefined;
    const resource = recordName && (await findTypeByName(recordName, listedType));
    if (recordName && !resource) return undefined;
    if (resource) {
      Object.assign(request, { resource, botResource: { ...botResource, resource }, canGuessBotResource: false });
    }
    conversation().resetConversation();
    return processBotQueryRequest(botResponse, request, response);
  });
  if (chosen.resource !== listedType) return chosen;
  const [row] = chosen.getRows()?.rows ?? [];
  const isOther = row !== undefined && !listedKeys.includes(row.getUniqueKey());
  const answer = isOther ? replaceNamedRecord(pending, row) : pending.botResponse;
  return continueWith(chosen, Object.assign(pending, { botResponse: answer }), reply);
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
  if (userSelection?.yes_no === 'YES') {
    // The user may mean the record that they were about to save before.
    conversation().resetConversation();
    const resumed = await resumeRecord();
    if (resumed || pending.response.searchText === undefined) return resumed ?? conversation().ask(pending);
    // After a search without results, "yes, save it" must not repeat that nothing was found.
    const answer = reply.botResponse ?? { query: '', entityMatches: {}, fullEntityMatches: {} };
    return promptUserFromMoreInfoOnMlEntity(answer, new BotQueryRequest(), new BotQueryResult());
  }
  const suggested = selectSuggestionRowUsingIndex(pending, reply);
  if (suggested) {
    pending.contextRequest ??= pending.request;
    return continueWith(suggested, pending, reply);
  }
  if (providesMissingType(pending.request, reply.request)) return continueWithType(pending, reply);
  const result = await (question === Type.PROMPT_REPEAT
    ? handlePromptResponseForRepeatConversation(pending, reply, processBotQueryRequest)
    : handlePromptResponse(pending, reply, processBotQueryRequest));
  // "Text him I'm late" has the text, and the reply only the name.
  const source = pending.request.messageSource ?? pending.botResponse;
  if (result.deviceAction && source) addMessageText(source, result);
  return result;
}
