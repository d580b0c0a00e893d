import { BotContextManager } from '../context/contextManager.ts';
import { Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch } from '../contract/botResponse.ts';
import { NoActionMessageResponseType } from '../contract/responseTypes.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import {
  abandon,
  handleConfirmCommitCreateNoResponse,
  handleConfirmCommitCreateResponse,
  isDueDate,
} from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { handleFollowUpCreate } from '../conversation/create/followUp.ts';
import { handleCancelConfirmation, handleCreateInputResponse, handleSkip } from '../conversation/create/questions.ts';
import {
  discardSuspended,
  forgetSuspendedRecords,
  hasSuspendedRecords,
} from '../conversation/create/suspendedRecords.ts';
import { createInvalidFollowUpTypeResponse, selectSavedSearch } from '../conversation/replies.ts';
import { constructBotEntities, matchesOf, textsOf } from '../language/entities.ts';
import { isErrandVerb, isMake, isNeverMind, isOfRest } from '../language/pronouns.ts';
import { correctUnfinished, isNoSubject, isSubjectOpen } from './answerSubject.ts';
import {
  answerByWholeName,
  answerPickOne,
  answerWhichDay,
  findReplyType,
  handleConfirmContextResponse,
  handlePromptObjectResponse,
  handlePromptResponse,
  replaceMoment,
  replaceRecord,
} from './answerWhich.ts';
import { answerBeforeSaving, isAboutSave } from './beforeSaving.ts';
import { isNeverOn } from './continueList.ts';
import { canChangeSelected } from './findInChat.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { type Answer, isCorrection, isReply } from './replyKinds.ts';
import { type Step, takeSteps } from './steps.ts';

const Type = BotUserActionType;

const activityTypes: readonly string[] = ['tasks', 'appointments', 'callReports'];

const conversation = () => BotConversationHandler.getInstance();
const createHandler = () => BotCreateConversationHandler.getInstance();

async function handleConfirmFollowUpTypeResponse(pending: BotConversation, reply: BotConversation): Answer {
  const resource = findReplyType(reply.request);
  if (!resource && reply.request.resource) return undefined;
  if (!resource || !activityTypes.includes(resource)) {
    return createInvalidFollowUpTypeResponse(pending, reply);
  }
  const request = Object.assign(pending.request.clone(), { followUpResource: resource });
  conversation().resetConversation();
  return handleFollowUpCreate(request, new BotQueryResult(), reply.botResponse);
}

/** Handles the reply to "discard the new record?" */
async function handleCancelResponse(pending: BotConversation, { request }: BotConversation): Answer {
  const yesOrNo = request.userSelection?.yes_no;
  if (yesOrNo === 'YES') return abandon(pending.request);
  if (!yesOrNo) return undefined;
  conversation().resetLastConversation();
  return conversation().getLastConversation()?.response ?? abandon(pending.request);
}

/** Handles "restart" and "never mind": forgets the last list, all records and unsaved ones. */
export function restart(request: BotQueryRequest): BotQueryResult {
  BotMultiRowContextHandler.getInstance().resetContext();
  BotContextManager.getInstance().resetContext();
  return abandon(request, forgetSuspendedRecords());
}

const answers: Readonly<Partial<Record<string, (pending: BotConversation, reply: BotConversation) => Answer>>> = {
  [Type.PICK_ONE]: answerPickOne,
  [Type.DID_YOU_MEAN]: selectSavedSearch,
  [Type.CREATE_FIELD_INPUT]: (_, reply) => handleCreateInputResponse(reply),
  [Type.CONFIRM_COMMIT_CREATE]: handleConfirmCommitCreateResponse,
  [Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE]: handleConfirmCommitCreateNoResponse,
  [Type.CONFIRM_CONTEXT]: handleConfirmContextResponse,
  [Type.CONFIRM_FOLLOWUP_TYPE]: handleConfirmFollowUpTypeResponse,
  [Type.CONFIRM_CANCEL]: handleCancelResponse,
  [Type.PROMPT]: handlePromptResponse,
  [Type.PROMPT_REPEAT]: handlePromptResponse,
  [Type.PROMPT_OBJECT]: handlePromptObjectResponse,
};

/** Whether any words can be the answer, such as the subject of a task, or the name of a saved search. */
const acceptsAnyWords = (
  { question }: BotConversation,
  { hasRequestWords, isFieldQuery, recordTypes, values }: BotQueryRequest,
): boolean => {
  // Subjects of activities consist of ordinary words, as in "open the new price list".
  const isOfActivity = recordTypes.length > 0 && recordTypes.every((type) => activityTypes.includes(type));
  // "Check the compressor" is hardly a search here.
  const isErrand =
    !isFieldQuery &&
    (isOfActivity || textsOf(values, BotEntity.REQUEST_TYPE_ENTITY).some((word) => isErrandVerb(word.trim())));
  return (question === Type.CREATE_FIELD_INPUT && (!hasRequestWords || isErrand)) || question === Type.DID_YOU_MEAN;
};

/** Returns the user's words without a value of their own, such as "also" and "make". */
const wordsOf = ({ botResponse }: BotConversation) =>
  textsOf(constructBotEntities(botResponse, true), BotEntity.STOPWORDS_ENTITY);

/** "Cancel the other one" isn't about the record on screen, but about the one from before. */
function cancelOther({ question }: BotConversation, { request }: BotConversation): BotQueryResult | undefined {
  if (request.intentType !== 'CANCEL' || !isAboutSave(question) || !isOfRest(request.pronoun)) return undefined;
  const reminder = conversation().repeatQuestion();
  if (!reminder || !discardSuspended()) return createNotUnderstood([request.utterance]);
  const responseType = new NoActionMessageResponseType(BotResponseTypes.NO_ACTION_MESSAGE);
  responseType.messageId = 'CANCEL_TRANSACTION';
  return Object.assign(new BotQueryResult(), { responseType, reminder });
}

function cancel(pending: BotConversation, { request }: BotConversation): BotQueryResult | undefined {
  const isRefusal = isSubjectOpen(pending) && request.userSelection?.yes_no === 'NO';
  if (request.intentType !== 'CANCEL' && !isRefusal) return undefined;
  const isCreating = pending.question === Type.CREATE_FIELD_INPUT;
  // There is nothing to lose before the first answer.
  if (isCreating && createHandler().userEntered.size > 0) return handleCancelConfirmation(pending);
  // "Never mind" to a question from a while later isn't about the new record, which is shown again.
  const isReturn = hasSuspendedRecords() && textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isNeverMind);
  // Refusing a new record doesn't change whom the conversation is about.
  return isCreating || isAboutSave(pending.question) || isReturn
    ? abandon(pending.request)
    : restart(pending.contextRequest ?? pending.request);
}

const skip = ({ question }: BotConversation, reply: BotConversation): Answer | undefined =>
  reply.request.intentType === 'SKIP' && question === Type.CREATE_FIELD_INPUT ? handleSkip(reply) : undefined;

const nameRecord = (pending: BotConversation, reply: BotConversation): Answer | undefined =>
  isReply(reply.request) ? undefined : answerByWholeName(pending, reply);

/** Until the user has answered whom a new record or message is for, only its day and time can be corrected. */
async function correctEarly(pending: BotConversation, { request }: BotConversation): Answer {
  const { question } = pending;
  const { method, deviceAction } = pending.contextRequest ?? pending.request;
  const isPrepared = method !== 'GET' || deviceAction !== undefined;
  const isTooEarly = !isAboutSave(question) && question !== Type.CREATE_FIELD_INPUT && isPrepared;
  if (!isTooEarly || request.method !== 'UPDATE' || !isCorrection(request) || (await canChangeSelected(request)))
    return undefined;
  return replaceMoment(pending, request) ?? createNotUnderstood([request.utterance]);
}

/**
 * Whether "move it to 4pm" is about the visit that the user has just asked for, and not about a new task from before.
 * But "Wednesday instead", "it's for Helen" and "it's for her" answer the question, and so does "make it Friday", which
 * the app suggests there.
 */
async function isAboutSelected(pending: BotConversation, reply: BotConversation): Promise<boolean> {
  const { pronoun, values, mentionedNames } = reply.request;
  const isOther = ({ originalString }: FullMatch) => originalString.trim() !== pronoun;
  const namesPerson = mentionedNames.length > 0 || matchesOf(values, BotEntity.VK_PRONOUNS).some(isOther);
  const isMeant = pending.isRepeated && pronoun !== undefined && !namesPerson && !wordsOf(reply).some(isMake);
  return isMeant && canChangeSelected(reply.request);
}

/** Whether the reply can be the answer for which the question asks. */
async function isAnswer(pending: BotConversation, reply: BotConversation): Promise<boolean> {
  const { request, botResponse } = reply;
  const { question, response } = pending;
  if (isSubjectOpen(pending) && isNoSubject(request)) return false;
  if (acceptsAnyWords(pending, request)) return true;
  if (botResponse?.unknownWords?.length) return false;
  if (isReply(request)) return true;
  if (isAboutSave(question) && isCorrection(request) && !(await isAboutSelected(pending, reply))) return true;
  // "The one in Mallow", or "due Friday" for a new task
  const canBeLimited = question === Type.PICK_ONE || question === Type.PROMPT || isDueDate(request, response.resource);
  const isFilter = request.intentType === 'FILTER_SALES_RECORDS';
  return isFilter && canBeLimited && !isNeverOn(response.resource, request.values);
}

async function answerAsAsked(pending: BotConversation, reply: BotConversation): Answer {
  if (await isAnswer(pending, reply)) return answers[pending.question ?? '']?.(pending, reply);
  // "Yes" is no subject for a new task.
  const isMisplaced = isSubjectOpen(pending) && reply.request.userSelection?.yes_no !== undefined;
  return isMisplaced ? createNotUnderstood([reply.request.utterance]) : undefined;
}

/** The ways to reply to a question. The first one that has an answer decides. */
const steps: readonly Step<[pending: BotConversation, reply: BotConversation]>[] = [
  cancelOther, // "Cancel the other one"
  cancel, // "Never mind"
  skip, // "Not sure"
  answerBeforeSaving, // "Call Ana instead"
  // A name or correction can replace what the question is about.
  nameRecord, // "Call Una Sheehan", if that's a task in the list
  replaceRecord, // "No, it's for Helen Power"
  answerWhichDay, // "On Tuesday"
  correctUnfinished, // "Make it Friday" before the subject
  correctEarly, // "Make it half 4" before "whom is it with?"
  answerAsAsked,
];

/** Answers the open question. Undefined if the sentence doesn't answer it. */
export async function answerQuestion(pending: BotConversation, reply: BotConversation): Answer {
  const { request } = reply;
  // Right after another answer, "cancel it" means that record, not the older question that is asked again.
  const isOther =
    Mentions.getInstance().isJustSaved || (request.pronoun !== undefined && !isAboutSave(pending.question));
  const isAboutOther =
    request.intentType === 'CANCEL' && pending.isRepeated && isOther && (await canChangeSelected(request));
  return isAboutOther ? undefined : takeSteps(steps, pending, reply);
}
