import { foldText } from 'platform';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PromptUserAction } from '../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import {
  abandon,
  correct,
  handleConfirmCommitCreateNoResponse,
  handleConfirmCommitCreateResponse,
  isDueDate,
} from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { handleConfirmFollowUpType, handleFollowUpCreate, handlePrompt } from '../conversation/create/followUp.ts';
import {
  askNext,
  handleCancelConfirmation,
  handleCreateInputResponse,
  handleSkip,
} from '../conversation/create/questions.ts';
import { applyRequestedChanges } from '../conversation/create/requestedChanges.ts';
import { forgetSuspendedRecords } from '../conversation/create/suspendedRecords.ts';
import {
  createInvalidFollowUpTypeResponse,
  createInvalidPickOneResponse,
  selectSavedSearch,
} from '../conversation/replies.ts';
import { selectSuggestionRowUsingIndex } from '../conversation/suggestions.ts';
import { matchesOf, namesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { readConditions } from '../transform/params.ts';
import { itemAt } from '../transform/selection.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { isCompany } from './owner.ts';
import { fetchAllPages } from './pages.ts';
import { askForRecord } from './prompts.ts';
import { pickNamed, searchName } from './queries.ts';
import { canChangeSelected, hasExactName } from './records.ts';
import { canHaveRelated } from './related.ts';

const Type = BotUserActionType;

/** Undefined if the sentence doesn't answer the question. */
type Answer = Promise<BotQueryResult | undefined>;

const conversation = () => BotConversationHandler.getInstance();
const createHandler = () => BotCreateConversationHandler.getInstance();

/** Entities in a sentence that only names somebody. */
const nameEntities: readonly string[] = [
  BotEntity.VK_RECORD_NAME,
  BotEntity.VK_PRONOUNS,
  BotEntity.NEW_VALUE_ENTITY,
  BotEntity.STOPWORDS_ENTITY,
];

/** Entities in a sentence that only says a day, a time or a priority. */
const valueEntities: readonly string[] = [
  BotEntity.NEW_VALUE_ENTITY,
  BotEntity.LIST_VALUE_ENTITY,
  BotEntity.DATE_ENTITY,
  BotEntity.DURATION_ENTITY,
  BotEntity.TIME_ENTITY,
  BotEntity.STOPWORDS_ENTITY,
];

const emptyAnswer: IBotResponse = { query: '', entityMatches: {}, fullEntityMatches: {} };

/** Whether the user only says a name, a type or a value, and doesn't ask for anything. */
export const isReply = ({
  intentType,
  hasRequestWords,
  child,
  isFieldQuery,
  method,
  pronoun,
}: BotQueryRequest): boolean =>
  intentType === undefined ||
  ['REPLY', 'SELECT'].includes(intentType) ||
  (intentType === 'GET_SALES_RECORDS' && !hasRequestWords && !child && !isFieldQuery && method === 'GET' && !pronoun);

/** Whether the user only says a type in the singular, as in "the account". */
export const isTypeOnly = ({ botResource, recordName, parentRecordName, params }: BotQueryRequest): boolean =>
  botResource?.isSingular === true && !recordName && !parentRecordName && params.length === 0;

/** Continues the pending request with a record. */
async function continueWith(pending: BotConversation, reply: BotConversation, row: Row): Promise<BotQueryResult> {
  const { contextRequest = pending.request, role, botResponse } = pending;
  conversation().resetConversation();
  if (createHandler().isCreating) return handleCreateInputResponse(reply, row);
  const choice = { [role]: row, index: -1, userSelection: undefined, isContextConfirmed: true };
  const next = Object.assign(contextRequest.clone(), choice);
  return processBotQueryRequest(botResponse ?? emptyAnswer, next, new BotQueryResult());
}

/** Continues the pending request with a name or type that it lacked. */
function continueWithDetails(
  { contextRequest, request, botResponse }: BotConversation,
  details: Partial<BotQueryRequest>,
): Promise<BotQueryResult> {
  conversation().resetConversation();
  const next = Object.assign((contextRequest ?? request).clone(), details);
  return processBotQueryRequest(botResponse ?? emptyAnswer, next, new BotQueryResult());
}

/** Returns the names in a reply as details of the pending request, as in "Siobhán Hayes at Dingle Meats". */
function toDetails(role: BotConversation['role'], reply: BotQueryRequest): Partial<BotQueryRequest> {
  const { recordName, recordTypes, parentRecordName, parentTypes, values } = reply;
  if (role === 'subject') return { subject: undefined, recordName, recordTypes, parentRecordName, parentTypes };
  const otherParents = matchesOf(values, BotEntity.VK_RECORD_NAME).filter(({ isParent }) => isParent);
  return { parentRecordName: recordName, parentTypes: recordTypes, otherParents };
}

/** Maximum number of records that are searched for those that the user describes. */
const MAX_DESCRIBED = 200;

const toPage = (rows: readonly Row[]): CollectionOfRows =>
  Object.assign(new CollectionOfRows(), { rows, querySuccessful: true });

/** Returns all records that the user can choose from, including those on other pages. */
async function fetchChoices({ response }: BotConversation): Promise<readonly Row[]> {
  const page = response.getRows();
  const isPart = page?.hasMore || (page?.offset ?? 0) > 0;
  return (isPart && (await fetchAllPages(response))?.rows) || (page?.rows ?? []);
}

/**
 * Searches for the records that the user can choose from and describes further, as in "the one in Mallow". Undefined if
 * these records can't have such a description.
 */
async function filterRows(
  { response, role, contextRequest, request }: BotConversation,
  reply: BotConversation,
): Promise<readonly Row[] | undefined> {
  const { resource = '' } = response;
  const { intentType, recordTypes, values, botResource, ...names } = reply.request;
  // "My leads" don't describe one of several contacts, and "contacts in Cork" are a new list.
  const isNewList = intentType === 'GET_SALES_RECORDS' && botResource?.isSingular === false;
  if (names.resource && (names.resource !== resource || isNewList)) return undefined;
  const isOtherType = recordTypes.length > 0 && !recordTypes.includes(resource);
  // "Mallow Creamery", or "the Mallow Creamery one", is the contact who works there.
  const isDescription = intentType === 'FILTER_SALES_RECORDS' || intentType === 'REPLY';
  const isOfAccount = isOtherType && recordTypes.includes('accounts') && isDescription;
  const recordName = isOfAccount ? undefined : names.recordName;
  const parentRecordName = isOfAccount ? names.recordName : names.parentRecordName;
  const map = await loadEntityMap();
  const { params, unusableWords } = await readConditions(values, { resource, isElastic: true }, map);
  const parentTypes = isOfAccount ? recordTypes : names.parentTypes;
  // "The one with Aoife"
  const parentWord = parentTypes.length === 0 || parentTypes.includes('accounts') ? 'Account' : 'Contact';
  const parent = parentRecordName && (await resolveAttribute(parentWord, resource, map));
  const parentParams = parent ? [new BotQueryParam(parent, 'contains', parentRecordName)] : [];
  const conditions = [...params, ...parentParams];
  const isDescribed = recordName !== undefined || conditions.length > 0;
  if ((isOtherType && !isOfAccount) || unusableWords.length > 0 || (parentRecordName && !parent) || !isDescribed)
    return undefined;
  const asked = contextRequest ?? request;
  const isSubject = role === 'subject';
  const words = [isSubject ? asked.recordName : asked.parentRecordName, recordName].filter(Boolean).join(' ');
  const allParams = [...(isSubject ? asked.params : []), ...conditions];
  return (await searchName({ resource, words, params: allParams, limit: MAX_DESCRIBED })).rows;
}

/** Handles a choice from a list: a number, a name, or a condition. Other names are new requests. */
async function answerPickOne(pending: BotConversation, reply: BotConversation): Answer {
  const { index, userSelection, recordName, parentRecordName, intentType } = reply.request;
  const isChoice = index >= 0 || userSelection?.yes_no !== undefined;
  const rows = pending.response.getRows()?.rows ?? [];
  const [only, other] = rows;
  if (userSelection?.yes_no === 'NO') return abandon(pending.contextRequest ?? pending.request);
  if (userSelection?.yes_no === 'YES' && only && !other) return continueWith(pending, reply, only);
  const choices = isChoice && index !== LAST ? rows : await fetchChoices(pending);
  const keys = new Set(choices.map((row) => row.getUniqueKey()));
  const shown = recordName && !parentRecordName ? pickNamed(choices, recordName) : [];
  const described = isChoice || shown.length > 0 ? shown : await filterRows(pending, reply);
  const named = described?.filter((row) => keys.has(row.getUniqueKey()));
  const chosen = index >= 0 ? itemAt(choices, index) : named?.length === 1 ? named[0] : undefined;
  if (chosen) return continueWith(pending, reply, chosen);
  if (named && named.length > 1) {
    const { resource = '' } = pending.response;
    pending.response.setRows(resource, toPage(named));
    pending.response.paginationKey = undefined;
    // A shorter list isn't a failed attempt.
    pending.repeatCount = 0;
    return createInvalidPickOneResponse(pending, reply, true);
  }
  const isUnknown = isChoice || (named && intentType === 'FILTER_SALES_RECORDS');
  return isUnknown ? createInvalidPickOneResponse(pending, reply) : undefined;
}

/** Handles the reply to "which account?": a name, or the number of a suggestion. */
async function handlePromptResponse(pending: BotConversation, reply: BotConversation): Answer {
  const { userSelection, recordName, recordTypes, resource } = reply.request;
  if (userSelection?.yes_no === 'NO') return abandon(pending.contextRequest ?? pending.request);
  const suggested = selectSuggestionRowUsingIndex(pending, reply);
  if (suggested) return continueWith(pending, reply, suggested);
  const { role, contextRequest } = pending;
  const { parentRecordName, parentTypes } = reply.request;
  // "The one with Aoife"
  if (parentRecordName && role === 'subject' && contextRequest?.resource && !recordName && !resource)
    return continueWithDetails(pending, { parentRecordName, parentTypes });
  const wantedType = role === 'subject' ? contextRequest?.resource : undefined;
  const isOtherType = wantedType && recordTypes.length > 0 && !recordTypes.includes(wantedType);
  if (!recordName || resource || isOtherType) return undefined;
  return continueWithDetails(pending, toDetails(role, reply.request));
}

/**
 * Returns the details for a longer name, such as "Kerrigan Cold Storage" for one of several records called "Kerrigan".
 * Undefined if there's no such record.
 */
async function nameAmong(
  choices: readonly { readonly resource: string }[],
  { role, contextRequest, request }: BotConversation,
  recordName: string,
): Promise<Partial<BotQueryRequest> | undefined> {
  const { recordName: subjectName, parentRecordName } = contextRequest ?? request;
  const askedName = (role === 'subject' ? subjectName : parentRecordName) ?? '';
  const name = foldText(recordName).includes(foldText(askedName)) ? recordName : `${askedName} ${recordName}`;
  const pages = await Promise.all(choices.map(({ resource }) => searchName({ resource, words: name })));
  const types = choices.map(({ resource }) => resource).filter((_, at) => pages[at]?.rows.length);
  if (types.length === 0) return undefined;
  return role === 'subject' ? { recordName: name, recordTypes: types } : { parentRecordName: name, parentTypes: types };
}

/** Handles the reply to "what do you want to create?", or to "an account or a contact?" */
async function handlePromptObjectResponse(pending: BotConversation, { request }: BotConversation): Answer {
  const { botResource, userSelection, index } = request;
  if (userSelection?.yes_no === 'NO') return abandon(pending.contextRequest ?? pending.request);
  const { userAction } = pending.response;
  const choices = userAction instanceof PromptUserAction ? userAction.types : undefined;
  const named = choices && request.recordName ? await nameAmong(choices, pending, request.recordName) : undefined;
  if (named) return continueWithDetails(pending, named);
  const resource = choices && index >= 0 ? itemAt(choices, index)?.resource : request.resource;
  // "Appointments" can be the answer, but "appointments this month" are a new request.
  if (!resource || request.params.length > 0) return undefined;
  if (!choices) return continueWithDetails(pending, { resource, botResource });
  if (!choices.some((choice) => choice.resource === resource)) return undefined;
  return continueWithDetails(
    pending,
    pending.role === 'subject' ? { recordTypes: [resource] } : { parentTypes: [resource] },
  );
}

/** Returns the type in a reply such as "a task". "My tasks" is a new request. */
const findReplyType = ({ intentType, resource }: BotQueryRequest): string | undefined =>
  intentType === 'GET_SALES_RECORDS' ? undefined : resource;

/** Handles the reply to "is it for this record?" */
async function handleConfirmContextResponse(pending: BotConversation, { request: reply }: BotConversation): Answer {
  const { request, botResponse = emptyAnswer } = pending;
  const { recordName, userSelection, index } = reply;
  const isOther = recordName !== undefined || (index >= 0 && !request.isFollowUp);
  // "A task" says at once what kind of follow-up the user wants.
  const resource = findReplyType(reply);
  if (request.isFollowUp && resource) request.followUpResource = resource;
  const yesOrNo = request.isFollowUp && resource ? 'YES' : userSelection?.yes_no;
  const [row] = pending.response.getRows()?.rows ?? [];
  // "The account" is that of the contact.
  const isRelated = row && reply.resource && isTypeOnly(reply) && (await canHaveRelated(reply.resource, row));
  if (isRelated && !request.isFollowUp) {
    const details = { subject: undefined, resource: reply.resource, parent: row, isContextConfirmed: true };
    return continueWithDetails(pending, details);
  }
  if (!yesOrNo && !isOther) return undefined;
  if (request.isFollowUp) {
    conversation().resetConversation();
    const result = new BotQueryResult();
    return yesOrNo === 'YES'
      ? handleConfirmFollowUpType(request, result, botResponse)
      : handlePrompt(request, result, botResponse);
  }
  if (yesOrNo === 'YES') return continueWithDetails(pending, { isContextConfirmed: true });
  if (isOther) return continueWithDetails(pending, { ...toDetails('subject', reply), index });
  const next = Object.assign(request.clone(), { subject: undefined });
  conversation().resetConversation();
  return askForRecord(next, new BotQueryResult(), botResponse, pending.response.resource);
}

async function handleConfirmFollowUpTypeResponse(pending: BotConversation, reply: BotConversation): Answer {
  const resource = findReplyType(reply.request);
  if (!resource && reply.request.resource) return undefined;
  if (!resource || !['tasks', 'appointments', 'callReports'].includes(resource)) {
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

const isSubjectOpen = ({ question }: BotConversation): boolean =>
  question === Type.CREATE_FIELD_INPUT && createHandler().field?.name === 'Subject' && !createHandler().child;

/** Whether a sentence is no subject: "yes", "the first one", "how many are overdue" or "tasks due today". */
const isNoSubject = ({ intentType = '', userSelection, botResource }: BotQueryRequest): boolean =>
  userSelection?.yes_no !== undefined ||
  ['SELECT', 'FILTER_SALES_RECORDS', 'COUNT_SALES_RECORDS'].includes(intentType) ||
  (intentType === 'GET_SALES_RECORDS' && botResource?.isSingular === false);

/** Whether any words can be the answer, such as the subject of a task, or the name of a saved search. */
const acceptsAnyWords = ({ question }: BotConversation, { hasRequestWords }: BotQueryRequest): boolean =>
  (question === Type.CREATE_FIELD_INPUT && !hasRequestWords) || question === Type.DID_YOU_MEAN;

const isAboutSave = (question: BotUserActionType | undefined) =>
  question === Type.CONFIRM_COMMIT_CREATE || question === Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE;

/** Whether the user changes the new record that they are asked to save, as in "make it Friday" or "for Helen Power". */
export const isCorrection = ({ method, recordName, parentRecordName, resource, index, intentType }: BotQueryRequest) =>
  (method === 'UPDATE' ? !parentRecordName : intentType === 'FILTER_SALES_RECORDS' && parentRecordName !== undefined) &&
  !recordName &&
  !resource &&
  index < 0;

/** Links a new record to another person with the same name, as in "the one in Tralee". */
async function choosePerson(pending: BotConversation, reply: BotConversation): Answer {
  const { unlinkedNames, mentionedNames } = pending.request;
  const linkedName = mentionedNames.find((name) => !isCompany(name))?.value;
  const recordName = unlinkedNames[0] ?? (linkedName && String(linkedName));
  const { intentType, recordName: otherName, recordTypes, parentRecordName, parentTypes } = reply.request;
  const isDescription = intentType === 'FILTER_SALES_RECORDS' || (intentType === 'REPLY' && otherName);
  // "For Helen Power" names somebody else, but "at Dingle Meats" is where the person works.
  const isOther = parentRecordName !== undefined && !parentTypes.includes('accounts');
  if (!recordName || !isDescription || isOther) return undefined;
  const named = Object.assign(new BotQueryRequest(), { recordName });
  const people = new BotConversation(named, Object.assign(new BotQueryResult(), { resource: 'contacts' }));
  const [person, other] = (await filterRows(people, reply)) ?? [];
  if (!person || (other && unlinkedNames.length === 0)) return undefined;
  if (other) {
    // Several people have this surname, too.
    if (otherName && !recordTypes.includes('accounts')) pending.request.unlinkedNames = [`${recordName} ${otherName}`];
    Object.assign(pending.response.userAction ?? {}, { unlinkedNames: pending.request.unlinkedNames });
    return conversation().repeatQuestion();
  }
  // The person is who the subject already names.
  Object.assign(reply.request, { newOwner: person, parentRecordName: undefined });
  return correct(pending, reply);
}

/** Questions about the record that a request is for. */
const recordQuestions: readonly (BotUserActionType | undefined)[] = [
  Type.PICK_ONE,
  Type.PROMPT,
  Type.PROMPT_REPEAT,
  Type.CONFIRM_CONTEXT,
];

/** Continues the pending request with somebody else, as in "no, it's for Helen Power". */
async function replaceRecord(pending: BotConversation, { request }: BotConversation): Answer {
  const { question, role } = pending;
  if (!recordQuestions.includes(question) || createHandler().isCreating) return undefined;
  const isMeant = request.method === 'UPDATE' || question === Type.CONFIRM_CONTEXT;
  const [name, ...others] = matchesOf(request.values, BotEntity.VK_RECORD_NAME);
  const saysMore = namesOf(request.values).some((entity) => !nameEntities.includes(entity));
  if (!name || others.length > 0 || saysMore || !isMeant || !isCorrection(request)) return undefined;
  const named = { recordName: String(name.value), recordTypes: name.resources ?? [], parentRecordName: undefined };
  return continueWithDetails(pending, toDetails(role, Object.assign(request.clone(), named)));
}

/** Changes another value of a record before the user has answered "Subject?", as in "make it Friday" or "due Friday". */
async function correctUnfinished(pending: BotConversation, { request }: BotConversation): Answer {
  const handler = createHandler();
  if (!isSubjectOpen(pending)) return undefined;
  const { values, pronoun, newValueText, utterance } = request;
  const hasOnly = (entities: readonly string[]) => namesOf(values).every((entity) => entities.includes(entity));
  const isDay = isDueDate(request, handler.resource) || hasOnly(valueEntities);
  if (!isDay && !(isCorrection(request) && pronoun)) return undefined;
  if (await applyRequestedChanges(handler.row, request, handler.layoutFields)) return askNext(pending);
  // "Make it 3 o'clock" is no subject, even if the record has no time. "Change it to blue" can be one.
  const isText = hasOnly([...nameEntities, BotEntity.TEXT_ENTITY]);
  return isText ? undefined : createNotUnderstood([newValueText ?? utterance]);
}

/**
 * Continues the pending request with the record whose whole name the user says. After "which of these tasks", "call Una
 * Sheehan" can be a task, and then doesn't start a call.
 */
async function answerByWholeName(pending: BotConversation, reply: BotConversation): Answer {
  const { utterance } = reply.request;
  const { question, role, contextRequest } = pending;
  const resource = role === 'subject' ? contextRequest?.resource : undefined;
  const isForName = question === Type.PROMPT || question === Type.PROMPT_REPEAT;
  const listed = question === Type.PICK_ONE ? await fetchChoices(pending) : [];
  const found = resource && isForName ? (await searchName({ resource, words: utterance })).rows : listed;
  const [first, other] = found.filter(hasExactName(utterance));
  if (!first) return undefined;
  const recordTypes = [first._getResourceName()];
  return other
    ? continueWithDetails(pending, { recordName: utterance, recordTypes })
    : continueWith(pending, reply, first);
}

/** Answers the open question. Undefined if the sentence doesn't answer it. */
export async function answerQuestion(pending: BotConversation, reply: BotConversation): Answer {
  const { request } = reply;
  const { question } = pending;
  const isCreating = question === Type.CREATE_FIELD_INPUT;
  if (request.intentType === 'CANCEL' || (isSubjectOpen(pending) && request.userSelection?.yes_no === 'NO')) {
    // There is nothing to lose before the first answer.
    if (isCreating && createHandler().userEntered.size > 0) return handleCancelConfirmation(pending);
    // Refusing a new record doesn't change whom the conversation is about.
    return isCreating || isAboutSave(question)
      ? abandon(pending.request)
      : restart(pending.contextRequest ?? pending.request);
  }
  if (request.intentType === 'SKIP' && isCreating) return handleSkip(reply);
  const chosen = isAboutSave(question) ? await choosePerson(pending, reply) : undefined;
  if (chosen) return chosen;
  const named = isReply(request) ? undefined : await answerByWholeName(pending, reply);
  if (named) return named;
  const corrected = (await replaceRecord(pending, reply)) ?? (await correctUnfinished(pending, reply));
  if (corrected) return corrected;
  // "Move it to 4pm" is about the visit that the user has just asked for, not about a new task from before. But
  // "Wednesday instead" and "it's for Helen" answer the question.
  const isAboutSelected =
    pending.isRepeated && request.pronoun && request.mentionedNames.length === 0 && (await canChangeSelected(request));
  // A new record or message can only be corrected once the user has answered whom it's for.
  const { method, deviceAction } = pending.contextRequest ?? pending.request;
  const isPrepared = method !== 'GET' || deviceAction !== undefined;
  const isTooEarly = !isAboutSave(question) && !isCreating && isPrepared && request.method === 'UPDATE';
  if (isTooEarly && isCorrection(request) && !(await canChangeSelected(request)))
    return createNotUnderstood([request.utterance]);
  if (isSubjectOpen(pending) && isNoSubject(request))
    return request.userSelection?.yes_no ? createNotUnderstood([request.utterance]) : undefined;
  const isAnswer =
    acceptsAnyWords(pending, request) ||
    (!reply.botResponse?.unknownWords?.length &&
      (isReply(request) ||
        (isAboutSave(question) && isCorrection(request) && !isAboutSelected) ||
        ((question === Type.PICK_ONE || question === Type.PROMPT) && request.intentType === 'FILTER_SALES_RECORDS')));
  return isAnswer ? answers[question ?? '']?.(pending, reply) : undefined;
}
