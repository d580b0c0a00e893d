import { BotContextManager } from '../context/contextManager.ts';
import { Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { NoActionMessageResponseType } from '../contract/responseTypes.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import {
  abandon,
  completeName,
  correct,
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
import { isAddition, isNeverMind, isOfRest, isPossessive, isReplacement } from '../language/pronouns.ts';
import { correctUnfinished, isNoSubject, isSubjectOpen } from './answerSubject.ts';
import {
  answerByWholeName,
  answerPickOne,
  filterRows,
  findReplyType,
  handleConfirmContextResponse,
  handlePromptObjectResponse,
  handlePromptResponse,
  replaceMoment,
  replaceRecord,
} from './answerWhich.ts';
import { canBeSubject } from './chooseRecord.ts';
import { isNeverOn } from './continueList.ts';
import { processRequestedFields } from './fields.ts';
import { canChangeSelected } from './findInChat.ts';
import { canHaveGuests } from './guests.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { isCompany } from './owner.ts';
import { getSelectedRow } from './references.ts';
import { type Answer, isCorrection, isReply } from './replyKinds.ts';
import { onlyRow } from './rows.ts';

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
  { hasRequestWords, isFieldQuery, recordTypes }: BotQueryRequest,
): boolean => {
  // Subjects of activities consist of ordinary words, as in "open the new price list".
  const isErrand = !isFieldQuery && recordTypes.length > 0 && recordTypes.every((type) => activityTypes.includes(type));
  return (question === Type.CREATE_FIELD_INPUT && (!hasRequestWords || isErrand)) || question === Type.DID_YOU_MEAN;
};

const isAboutSave = (question: BotUserActionType | undefined) =>
  question === Type.CONFIRM_COMMIT_CREATE || question === Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE;

/** Links a new record to another person with the same name, as in "the one in Tralee". */
async function choosePerson(pending: BotConversation, reply: BotConversation): Answer {
  const { unlinkedNames, mentionedNames } = pending.request;
  const linkedName = mentionedNames.find((name) => !isCompany(name))?.value;
  const recordName = unlinkedNames[0] ?? (linkedName ? String(linkedName) : undefined);
  const { intentType, recordName: otherName, recordTypes, parentRecordName, parentTypes } = reply.request;
  const isDescription = intentType === 'FILTER_SALES_RECORDS' || (intentType === 'REPLY' && otherName);
  // "For Hugh Hayes in Killarney"
  if (parentRecordName === recordName) Object.assign(reply.request, { parentRecordName: undefined, parentTypes: [] });
  // "For Helen Power" names somebody else, but "at Dingle Meats" is where the person works.
  const isOther = reply.request.parentRecordName !== undefined && !parentTypes.includes('accounts');
  if (!recordName || !isDescription || isOther) return undefined;
  const named = Object.assign(new BotQueryRequest(), { recordName });
  const people = new BotConversation(named, Object.assign(new BotQueryResult(), { resource: 'contacts' }));
  const [person, other] = (await filterRows(people, reply)) ?? [];
  if (!person || (other && unlinkedNames.length === 0)) return undefined;
  if (other) {
    // Several people have this surname, too.
    if (otherName && !recordTypes.includes('accounts')) return completeName(pending, recordName, otherName);
    return conversation().repeatQuestion();
  }
  // The person is who the subject already names.
  Object.assign(reply.request, { newOwner: person, parentRecordName: undefined });
  return correct(pending, reply);
}

/** Whether the user corrects a new task to call Gerard, as in "call Ana instead". That calls nobody. */
function isOtherPerson({ request }: BotConversation, { deviceAction, recordName, values }: BotQueryRequest): boolean {
  const words = textsOf(values, BotEntity.STOPWORDS_ENTITY);
  const [verb = ''] = words;
  const isSameVerb = request.text?.toLowerCase().startsWith(`${verb} `);
  return deviceAction !== undefined && recordName !== undefined && isSameVerb === true && words.some(isReplacement);
}

/** Answers questions about the record that isn't saved yet, as in "when is it due", and asks again whether to save it. */
async function describeUnsaved(pending: BotConversation, { request }: BotConversation): Answer {
  const { isFieldQuery, recordName, parentRecordName, pronoun, resource } = request;
  const [row] = pending.response.getRows()?.rows ?? [];
  const type = row?._getResourceName() ?? '';
  const isOther = (recordName ?? parentRecordName ?? (resource && resource !== type)) || isPossessive(pronoun);
  if (!row || !isFieldQuery || isOther || !(await canBeSubject(request, type))) return undefined;
  // After "my next appointment", "where is it" is about that again.
  const selected = pending.isRepeated ? getSelectedRow() : undefined;
  if (selected && (await canBeSubject(request, selected._getResourceName()))) return undefined;
  const answer = await processRequestedFields(request, onlyRow(row), new BotQueryResult());
  return Object.assign(answer, { reminder: conversation().repeatQuestion() });
}

/** Answers the open question. Undefined if the sentence doesn't answer it. */
export async function answerQuestion(pending: BotConversation, reply: BotConversation): Answer {
  const { request } = reply;
  const { question } = pending;
  const isCreating = question === Type.CREATE_FIELD_INPUT;
  // Right after a save, "cancel it" means that record, not the older question that is asked again.
  const isAfterSave = pending.isRepeated && Mentions.getInstance().isJustSaved;
  if (request.intentType === 'CANCEL' && isAfterSave && (await canChangeSelected(request))) return undefined;
  // "Cancel the other one" isn't about the record on screen.
  if (request.intentType === 'CANCEL' && isAboutSave(question) && isOfRest(request.pronoun)) {
    const question = conversation().repeatQuestion();
    if (!question || !discardSuspended()) return createNotUnderstood([request.utterance]);
    const response = new NoActionMessageResponseType(BotResponseTypes.NO_ACTION_MESSAGE);
    response.messageId = 'CANCEL_TRANSACTION';
    return Object.assign(new BotQueryResult(), { responseType: response, reminder: question });
  }
  if (request.intentType === 'CANCEL' || (isSubjectOpen(pending) && request.userSelection?.yes_no === 'NO')) {
    // There is nothing to lose before the first answer.
    if (isCreating && createHandler().userEntered.size > 0) return handleCancelConfirmation(pending);
    // "Never mind" to a question from a while later isn't about the new record, which is shown again.
    const isReturn = hasSuspendedRecords() && textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isNeverMind);
    // Refusing a new record doesn't change whom the conversation is about.
    return isCreating || isAboutSave(question) || isReturn
      ? abandon(pending.request)
      : restart(pending.contextRequest ?? pending.request);
  }
  if (request.intentType === 'SKIP' && isCreating) return handleSkip(reply);
  if (isAboutSave(question) && isOtherPerson(pending, request)) {
    const mentionedNames = matchesOf(request.values, BotEntity.VK_RECORD_NAME);
    Object.assign(request, { method: 'UPDATE', deviceAction: undefined, recordName: undefined, mentionedNames });
    return correct(pending, reply);
  }
  const entities = constructBotEntities(reply.botResponse, true);
  const words = textsOf(entities, BotEntity.STOPWORDS_ENTITY);
  // "Also for Lucia", but a task is for one person only.
  const isForAnother =
    isAboutSave(question) && words.some(isAddition) && textsOf(entities, BotEntity.VK_RECORD_NAME).length > 0;
  if (isForAnother && !(await canHaveGuests(pending.response.resource ?? '')))
    return createNotUnderstood([request.utterance]);
  const chosen = isAboutSave(question)
    ? ((await choosePerson(pending, reply)) ?? (await describeUnsaved(pending, reply)))
    : undefined;
  if (chosen) return chosen;
  const named = isReply(request) ? undefined : await answerByWholeName(pending, reply);
  if (named) return named;
  const corrected = (await replaceRecord(pending, reply)) ?? (await correctUnfinished(pending, reply));
  if (corrected) return corrected;
  // "Move it to 4pm" is about the visit that the user has just asked for, not about a new task from before. But
  // "Wednesday instead", "it's for Helen" and "it's for her" answer the question, and so does "make it Friday", which
  // the app suggests there.
  const namesPerson =
    request.mentionedNames.length > 0 ||
    matchesOf(request.values, BotEntity.VK_PRONOUNS).some(
      ({ originalString }) => originalString.trim() !== request.pronoun,
    );
  const isSuggested = words.includes('make');
  const isAboutSelected =
    pending.isRepeated && request.pronoun && !namesPerson && !isSuggested && (await canChangeSelected(request));
  // Until the user has answered whom a new record or message is for, only its day and time can be corrected.
  const { method, deviceAction } = pending.contextRequest ?? pending.request;
  const isPrepared = method !== 'GET' || deviceAction !== undefined;
  const isTooEarly = !isAboutSave(question) && !isCreating && isPrepared && request.method === 'UPDATE';
  if (isTooEarly && isCorrection(request) && !(await canChangeSelected(request)))
    return replaceMoment(pending, request) ?? createNotUnderstood([request.utterance]);
  if (isSubjectOpen(pending) && isNoSubject(request))
    return request.userSelection?.yes_no ? createNotUnderstood([request.utterance]) : undefined;
  // "The one in Mallow", or "due Friday" for a new task
  const canBeLimited =
    question === Type.PICK_ONE || question === Type.PROMPT || isDueDate(request, pending.response.resource);
  const isAnswer =
    acceptsAnyWords(pending, request) ||
    (!reply.botResponse?.unknownWords?.length &&
      (isReply(request) ||
        (isAboutSave(question) && isCorrection(request) && !isAboutSelected) ||
        (request.intentType === 'FILTER_SALES_RECORDS' &&
          canBeLimited &&
          !isNeverOn(pending.response.resource, request.values))));
  return isAnswer ? answers[question ?? '']?.(pending, reply) : undefined;
}
