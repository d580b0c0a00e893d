import { hasAccessPermission } from '../../../definition/user/recordRights.ts';
import { ResourceError } from '../../../errors/resourceError.ts';
import { findServerText } from '../../../errors/serverErrorText.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { Row } from '../../../model/row.ts';
import { toInstant } from '../../../util/dates.ts';
import { BotContextManager } from '../../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../../context/multiRowContext.ts';
import { BotConversation } from '../../contract/botConversation.ts';
import { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { BotQueryResult } from '../../contract/botQueryResult.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { NoActionMessageResponseType } from '../../contract/responseTypes.ts';
import {
  ConfirmCommitCreateNoResponseUserAction,
  ConfirmCommitCreateUserAction,
  type ConfirmedField,
  CreateUserAction,
  MessageUserAction,
  type RecordUserAction,
} from '../../contract/userActions.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../../contract/vocabulary.ts';
import { addMatch, constructBotEntities, matchesOf, replaceWords } from '../../language/entities.ts';
import { describesSomething } from '../../language/ignoredWords.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { readData } from '../../language/params.ts';
import { capitalize, hasWordStart } from '../../language/phrases.ts';
import { setTipFlag } from '../../language/tips.ts';
import { commitRow } from '../../postback/commit.ts';
import { findEmployeesByJob, newActivityTypes } from '../../request/guess.ts';
import { onlyRow, textOf } from '../../request/rows.ts';
import {
  asksAboutSave,
  asksIfThere,
  beginsWithNo,
  isClearRefusal,
  isOnlyApproval,
  isOnlyCreate,
  isOpeningForm,
  isQuestion,
  readYesOrNo,
} from '../../transform/selection.ts';
import { BotConversationHandler, handleConversation, isAboutSave } from '../conversationHandler.ts';
import { type CreateField, readCreateFields } from './createFields.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { correctTexts, takeDetails, takeRest } from './details.ts';
import { findUnexplainedWords } from './ignoredValues.ts';
import { lengthPattern } from './lengths.ts';
import { findLinkChoices, linkRecord, namesLinkedRecord } from './linkedRecord.ts';
import { replaceTown } from './newAddress.ts';
import { changeNote } from './noteChanges.ts';
import { findAddedRemark } from './remarks.ts';
import {
  chooseOtherCustomer,
  extendText,
  nameContact,
  nameSale,
  replaceCustomer,
  replaceText,
} from './replacedCustomer.ts';
import { applyRequestedChange } from './requestedChanges.ts';
import { createFieldFinder, isSeries } from './saidValues.ts';
import { findNewWords, givesUp, isCorrection, isRefusal, withoutCorrectionWords } from './textCorrections.ts';

const { CONFIRM_COMMIT_CREATE, CONFIRM_COMMIT_CREATE_NO_RESPONSE, CREATE, MESSAGE } = BotUserActionType;

const getCreateHandler = () => BotCreateConversationHandler.getInstance();

async function readConfirmedFields(): Promise<ConfirmedField[]> {
  const handler = getCreateHandler();
  const shownFields = handler.layoutFields.filter(({ name, hidden }) => {
    const value = handler.getFieldValue(name);
    return !hidden && value !== undefined && value !== null && value !== '';
  });
  const type = handler.row.getDefinition().getTypeDefinition();
  const typeOfFields = handler.child ? type.children.get(handler.child) : type;
  return Promise.all(
    shownFields.map(async (field) => ({
      field: field.name,
      value: readData(typeOfFields, field.name, handler.getFieldValue(field.name)),
      label: field.label,
      type: field.displayType,
      isLov: field.isLov,
      lovMeaning: await handler.getLovMeaning(field),
    })),
  );
}

/** Adds the requested values that the record won't contain. */
export function addOmissions(action: RecordUserAction, row: Row, wantsSeries: boolean): void {
  if (wantsSeries) action.isSingle = true;
  const ignoredWords = getCreateHandler().findIgnoredWords(row);
  if (ignoredWords.length > 0) action.ignoredWords = ignoredWords;
}

/** Applies the corrections that the user made before choosing the customer. Remembers those that change nothing. */
export async function applyCorrections(row: Row, { corrections }: BotQueryRequest): Promise<void> {
  const handler = getCreateHandler();
  const fields = handler.isCreating ? handler.layoutFields : await readCreateFields(row, '', -1);
  for (const correction of corrections) {
    if (await applyReply(row, correction, fields)) continue;
    const words = correction.query;
    handler.ignoreValues(row, [{ entity: BotEntity.VK_RECORD_NAME, words, value: words }]);
  }
}

/** Call this when there are no more fields to ask for. Shows the values, and asks whether to save them. */
export async function handleCreateConversationConfirmation(
  request: BotQueryRequest,
  answer?: IBotResponse,
): Promise<BotQueryResult> {
  const handler = getCreateHandler();
  const { row, resource } = handler;
  const child = handler.child || undefined;
  if (!hasAccessPermission('CREATE', row, child)) {
    const message = `User does not have access to perform operation${resource}:${child ?? ''}:CREATE`;
    throw new ResourceError(VKCoreErrorCode.PERMISSION_DENIED, message, undefined, resource);
  }
  if (!child) await applyCorrections(row, request);
  request.corrections = [];
  const action = new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE);
  const parentRow = request.isFollowUp ? BotContextManager.getInstance().getContextRow('appointments') : undefined;
  const result = new BotQueryResult();
  const fields = await readConfirmedFields();
  result.userAction = Object.assign(action, { commitType: 'CREATE', resource, child, fields, parentRow });
  addOmissions(action, row, request.isSeries);
  result.child = child;
  result.resource = resource;
  result.followUp = request.isFollowUp;
  result.setRows(resource, onlyRow(row));
  handler.resetConversation();
  return handleConversation(new BotConversation(request, result, answer), CONFIRM_COMMIT_CREATE);
}

/**
 * Saves the record that the user has confirmed. Closes the question first, so that a second "yes" doesn't save it
 * again.
 */
export async function handleConfirmCommitCreateYesResponse(pending: BotConversation): Promise<BotQueryResult> {
  const { request, response } = pending;
  const { resource, child } = response;
  const row = response.getRows()?.rows[0];
  BotConversationHandler.getInstance().resetConversation();
  VKCoreLogger.getLogger().info('Processing request after confirmation from user');
  if (!resource || !row) return abandon(request);
  const handler = getCreateHandler();
  handler.scriptOutcomeMessages = undefined;
  let result: BotQueryResult;
  try {
    result = await commitRow(row, resource, child);
  } catch (error) {
    return askToSaveAnyway(pending, error);
  }
  // "Attach a file", "add a note" and "no, Tuesday" can now refer to the saved record. The request can be a reply to
  // "Subject?".
  const creation = Object.assign(request.clone(), { method: 'CREATE' });
  if (!child) BotMultiRowContextHandler.getInstance().listCreated(result, creation);
  BotContextManager.getInstance().setContextByResponse(result, creation);
  const message = new MessageUserAction(MESSAGE);
  message.message = 'Create issued';
  if (handler.scriptOutcomeMessages) message.scriptOutcomeMessages = handler.scriptOutcomeMessages;
  result.userAction = message;
  setTipFlag(result, resource);
  return result;
}

/** Returns the message of the server or a script about a failed save. Empty if there is none. */
function findReason(failure: unknown): string {
  for (let cause = failure; cause instanceof VKCoreError; cause = cause.child) {
    const text = cause.errorCode === VKCoreErrorCode.BOT_SCRIPT_OUTCOME_ERROR ? cause.message : findServerText(cause);
    if (text) return text;
  }
  return '';
}

/** Keeps the values that weren't saved, and asks whether to save them after all. */
function askToSaveAnyway({ request, response }: BotConversation, failure?: unknown): BotQueryResult {
  const result = response.clone();
  const { resource, child } = response;
  result.userAction = Object.assign(new ConfirmCommitCreateNoResponseUserAction(CONFIRM_COMMIT_CREATE_NO_RESPONSE), {
    commitType: 'CREATE',
    resource,
    child,
    refusal: failure === undefined ? undefined : findReason(failure),
  });
  BotConversationHandler.getInstance().resetConversation();
  return handleConversation(new BotConversation(request, result), CONFIRM_COMMIT_CREATE_NO_RESPONSE);
}

/**
 * Asks whether to continue with a new record whose form the user has left without saving. Undefined if it has no values
 * from the conversation.
 */
export function offerFormAgain(resource: string, row: Row | undefined, child?: string): BotQueryResult | undefined {
  if (!row || !getCreateHandler().filledRows.has(row)) return undefined;
  const action = new ConfirmCommitCreateNoResponseUserAction(CONFIRM_COMMIT_CREATE_NO_RESPONSE);
  const result = new BotQueryResult();
  result.userAction = Object.assign(action, { commitType: 'CREATE', resource, child, isFormLeft: true });
  result.resource = resource;
  result.child = child;
  result.setRows(resource, onlyRow(row));
  const request = Object.assign(new BotQueryRequest(), { resource, child, method: 'CREATE' });
  const { lastCreation } = BotMultiRowContextHandler.getInstance();
  // "Him" is the new contact, and nobody else at the same company.
  if (!child) BotContextManager.getInstance().forgetRecord(resource);
  return handleConversation(new BotConversation(request, result, lastCreation), CONFIRM_COMMIT_CREATE_NO_RESPONSE);
}

/** Opens the form with the values from the conversation. */
export function continueInForm({ request, response }: BotConversation): BotQueryResult {
  BotConversationHandler.getInstance().resetConversation();
  const { resource, child } = response;
  const result = response.clone();
  const row = response.getRows()?.rows[0];
  const action = Object.assign(new CreateUserAction(CREATE), { resource, child, isPrepared: true });
  if (row) addOmissions(action, row, request.isSeries);
  result.userAction = action;
  return result;
}

/** Ends the conversation without saving, and removes its record from the context. */
export function abandon(request: Pick<BotQueryRequest, 'resource' | 'child'>): BotQueryResult {
  const contexts = BotContextManager.getInstance();
  const { userAction, turns } = BotConversationHandler.getInstance();
  const asksToCreate = (turn: BotConversation) => (turn.contextRequest ?? turn.request).method === 'CREATE';
  const hasUnsavedRecord = getCreateHandler().isCreating || isAboutSave(userAction) || turns.some(asksToCreate);
  BotConversationHandler.getInstance().resetConversation();
  getCreateHandler().resetConversation();
  const current = contexts.getContext()?.response.resource;
  // After "no" to a new deal, "what deals do we have with them" still refers to its customer.
  if (!hasUnsavedRecord || contexts.getContextRow()?.isNewRow()) {
    contexts.resetPreviousContext();
    if (current) contexts.contextMap.delete(current);
  }
  // "Make that Friday" must not move another appointment with the same customer.
  if (hasUnsavedRecord && !request.child) contexts.forgetRecord(request.resource);
  const result = new BotQueryResult();
  const response = new NoActionMessageResponseType(BotResponseTypes.NO_ACTION_MESSAGE);
  // After a save, the answer to "never mind" must not sound as if nothing had been saved.
  response.messageId = hasUnsavedRecord ? 'CANCEL_TRANSACTION' : 'START_AGAIN';
  result.responseType = response;
  result.resource = request.resource;
  return result;
}

/**
 * Adds what the user says about an unsaved record to its description. Returns false if there is nothing to add, or no
 * such field.
 */
async function addRemark(row: Row, query: string, hasField: (name: string) => boolean): Promise<boolean> {
  const remark = findAddedRemark(query);
  const field = remark && (await createFieldFinder(row, hasField))('Description');
  if (!remark || !field) return false;
  row.put(field, [row.get(field), capitalize(remark)].filter(Boolean).join('. '));
  return true;
}

/** Applies a correction to an unsaved note whose form the user has left. Returns false for other replies. */
async function correctNote(row: Row, child: string, { spokenQuery, query }: IBotResponse): Promise<boolean> {
  const handler = getCreateHandler();
  await handler.initConversation(row, child, row.getChildRowCount(child) - 1);
  try {
    const type = row.getDefinition().getTypeDefinition().children.get(child);
    const text = readData(type, 'NoteTxt', handler.getFieldValue('NoteTxt'));
    const changed = changeNote(typeof text === 'string' ? text : '', spokenQuery ?? query);
    if (changed !== undefined) handler.putFieldValue('NoteTxt', changed);
    return changed !== undefined;
  } finally {
    handler.resetConversation();
  }
}

/** Matches "make it an hour later" and "change the amount to 5 grand less", which contain no other value. */
const onlyDifference =
  /^(?:(?:move|push|make|bring|put) (?:it|that|this) (?:(?:by|back|forward|up|out) )*(?:\S+ ){1,3}(?:min(?:ute)?|hour|day|week|month)s?(?: (?:later|earlier|sooner|back|forward))?|change the (?:amount|value|price|budget) to (?:\S+ ){1,4}(?:more|less))[\s.!]*$/i;

/** Matches changes in the words of the assistant service, which have one new value. */
const plainChange = /^(?:change|make|mark|move|push|set|put|switch|call) /i;

/**
 * Matches the words before the new value in "they've moved it up, has to be there Tuesday" and "he wants 90 minutes".
 */
const wishPattern =
  /^\W*(?=.*\b(?:moved|changed|brought|pushed|ha(?:s|ve) to|must|needs?|wants?|prefers?|rather|only|asked)\b)(?:(?:and|but|so|he|she|they|we|it|that|['’](?:s|ve|re|d|ll)|has|have|had|is|are|be|now|actually|just|only|moved|changed|brought|pushed|up|back|forward|out|to|must|should|would|needs?|wants?|prefers?|rather|asked|can|do|make|there|here|done|for|on|by|before|at|about|around|in|the|date|time)(?![\p{L}])[\s,]*)+$/iu;

/** Fills in the industry of a new company after "they're in seafood". Returns false for towns. */
async function putIndustry(row: Row, { query }: IBotResponse, fields: readonly CreateField[]): Promise<boolean> {
  const [, words] =
    /^(?:(?:and|so) )*(?:they|it|he|she)(?:['’](?:re|s)| are| is) (?:mostly |mainly )?(?:in|into) (?:the )?([\p{L} ]+?)(?: (?:business|industry|trade|sector|game))?[\s.!]*$/iu.exec(
      query,
    ) ?? [];
  const field = fields.find(({ name }) => name === 'IndustryCode')?.name;
  if (!words || !field || row._getResourceName() !== 'accounts') return false;
  const industries = await BotLovProvider.getInstance().getLov('accounts', field);
  const industry = industries.find(({ Meaning }) => hasWordStart(String(Meaning), words));
  if (industry) row.put(field, industry.LookupCode);
  return industry !== undefined;
}

const pastHour = { five: 5, ten: 10, quarter: 15, twenty: 20, half: 30 };

/** Turns "make it quarter past" into "make it 15 minutes later" for an appointment at one o'clock. */
function readPastHour(row: Row, { query }: IBotResponse): IBotResponse | undefined {
  const [, words = ''] = /\b(five|ten|quarter|twenty|half) past[\s.!]*$/i.exec(query) ?? [];
  const start = new Date(toInstant(row.get('ActivityStartDate')));
  const difference = Number(Object(pastHour)[words.toLowerCase()]) - start.getMinutes();
  if (!difference) return undefined;
  const change = `make it ${Math.abs(difference)} minutes ${difference > 0 ? 'later' : 'earlier'}`;
  return { query: change, entityMatches: {}, fullEntityMatches: {} };
}

/** Turns "he wants 90 minutes" into "make it 90 minutes". Undefined for remarks such as "they close at four". */
export function readWish(answer: IBotResponse): IBotResponse | undefined {
  const entities = constructBotEntities(answer, true);
  const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY } = BotEntity;
  const starts = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).map(({ beginOffset }) => beginOffset);
  const length = lengthPattern.exec(answer.query);
  const start = Math.min(...starts, length?.index ?? Number.POSITIVE_INFINITY);
  return wishPattern.test(answer.query.slice(0, start)) && Number.isFinite(start)
    ? replaceWords(answer, 0, start, 'make it ')
    : undefined;
}

/**
 * Applies a reply about an unsaved record. Each part is a new value, a correction or a remark, or is mentioned as not
 * included. Returns false if the record doesn't change.
 */
async function applyReply(row: Row, reply: IBotResponse, fields: readonly CreateField[]): Promise<boolean> {
  // For a deal, "they need it by June" isn't the closing date.
  const answer = (['tasks', 'appointments'].includes(row._getResourceName()) ? readWish(reply) : undefined) ?? reply;
  if (givesUp(reply.spokenQuery ?? reply.query)) return false;
  const later = readPastHour(row, reply);
  if (later && (await applyRequestedChange(row, later, fields))) return true;
  const hasField = (name: string) => fields.some((field) => field.name === name);
  const before = row.copy();
  const { query } = answer;
  if ((await chooseOtherCustomer(row, answer, hasField)) || (await linkRecord(row, answer))) return true;
  // In "they close at four", the time isn't that of the task. The service reads "he says Friday is better" as a change.
  const isActivity = answer.spokenQuery
    ? row._getResourceName() === 'callReports'
    : newActivityTypes.includes(row._getResourceName());
  const isStatement = isActivity && /^\W*(?:(?:and|but) )?(?:he|she|they)\b/i.test(query);
  const isOnlyRemark = isStatement || /\b(?:note|mention|say|add|remember|write down) that\s/i.test(query);
  // "By Thursday actually" is about the text of a report, since its own date isn't in the future.
  if (row._getResourceName() === 'callReports' && (await correctTexts(row, answer, hasField))) return true;
  if (isOnlyRemark && (await addRemark(row, query, hasField))) return true;
  const change = async (part: IBotResponse) =>
    (await nameContact(row, part, hasField)) ||
    (await applyRequestedChange(row, part, fields)) ||
    (await replaceCustomer(row, part, hasField)) ||
    (await putIndustry(row, part, fields)) ||
    (await replaceTown(row, part)) ||
    (await replaceText(row, part.query, hasField)) ||
    (await extendText(row, part, hasField)) ||
    (await nameSale(row, part, hasField));
  if (onlyDifference.test(query) && (await change(answer))) return true;
  const isPlainChange = plainChange.test(query) && (await change(answer));
  // "Make it 64,500 and closing on Friday" contains two details.
  const isComplete = isPlainChange && (await findUnexplainedWords(before, row, answer, 'reply')).length === 0;
  const rest = isComplete ? answer : await takeDetails(row, answer, hasField);
  const hasDetails = isPlainChange || rest !== answer;
  const isChanged =
    isPlainChange ||
    (hasDetails && !describesSomething(withoutCorrectionWords(rest.query))) ||
    (!isOnlyRemark && (await change(rest))) ||
    (await correctTexts(row, answer.spokenQuery ? answer : rest, hasField)) ||
    (await addRemark(row, query, hasField)) ||
    hasDetails;
  const { ignored, isUsed } = await takeRest(before, row, rest, fields);
  if (isChanged || isUsed) getCreateHandler().ignoreValues(row, ignored);
  return isChanged || isUsed;
}

/** Adds the reply to "What should “gaskets” replace?" to the correction. Returns other replies unchanged. */
function completeCorrection(
  { unclearReply = '', response, choices }: BotConversation,
  reply: IBotResponse,
): IBotResponse {
  const chosen = reply.query
    .trim()
    .replace(/^(?:(?:no|yes|the|one|for|with|in|at|it['’]?s)[\s,]+)+|(?: one| deal| lead)?[\s.!]*$/gi, '');
  const [choice, other] = choices.filter((name) => chosen && hasWordStart(name, chosen));
  const empty = { entityMatches: {}, fullEntityMatches: {} };
  if (choice && !other && namesLinkedRecord(unclearReply))
    return {
      query: `it's for the ${choice.replaceAll(',', '')} ${/lead/i.test(unclearReply) ? 'lead' : 'deal'}`,
      ...empty,
    };
  if (choice && !other)
    return addMatch({ query: `no, ${choice}`, ...empty }, BotEntity.VK_RECORD_NAME, choice, 'no, '.length, choice);
  const newWords = findNewWords(unclearReply);
  const replaced = reply.query.trim().replace(/^(?:(?:the|an?|instead of|replace)\s+)+|[\s.!]+$/gi, '');
  const [row] = response.getRows()?.rows ?? [];
  const isInRecord = response.child === 'Note' || (row && hasWordStart(textOf(row), replaced));
  if (!newWords || !replaced || !isInRecord || readYesOrNo(reply.query) || findNewWords(reply.query)) return reply;
  return { query: `no, ${newWords}, not ${replaced}`, ...empty };
}

/**
 * Handles replies such as "make it Thursday", and asks for confirmation again. Undefined if the reply changes nothing.
 */
async function correct(
  pending: BotConversation,
  { botResponse: reply }: BotConversation,
): Promise<BotQueryResult | undefined> {
  const { request, response } = pending;
  const row = response.getRows()?.rows[0];
  const botResponse = reply && completeCorrection(pending, reply);
  if (!row || !botResponse || readYesOrNo(botResponse.query)) return undefined;
  if (response.child === 'Note' && isFormLeft(pending))
    return (await correctNote(row, 'Note', botResponse)) ? continueInForm(pending) : undefined;
  if (response.child) return undefined;
  const handler = getCreateHandler();
  await handler.initConversation(row);
  let isChanged = false;
  try {
    isChanged = await applyReply(row, botResponse, handler.layoutFields);
  } finally {
    if (!isChanged) handler.resetConversation();
  }
  if (!isChanged) return undefined;
  // The earlier reply is still not in the record.
  const unclearWords = botResponse === reply && pending.unclearReply && withoutCorrectionWords(pending.unclearReply);
  const isMissing = (word: string) => describesSomething(word) && !hasWordStart(textOf(row), word);
  if (unclearWords && unclearWords.split(/\s+/).some(isMissing))
    handler.ignoreValues(row, [{ entity: BotEntity.VK_RECORD_NAME, words: unclearWords, value: unclearWords }]);
  request.isSeries ||= isSeries(botResponse.query);
  if (isFormLeft(pending)) {
    handler.resetConversation();
    return continueInForm(pending);
  }
  BotConversationHandler.getInstance().resetConversation();
  return handleCreateConversationConfirmation(request, pending.botResponse);
}

/**
 * Applies a reply if it only contains details and corrections of the unsaved record. Undefined if the record wouldn't
 * contain some of its words, because the user can want something else.
 */
export async function takeWholeReply(
  pending: BotConversation,
  { request, response, botResponse }: BotConversation,
): Promise<BotQueryResult | undefined> {
  const [row] = pending.response.getRows()?.rows ?? [];
  if (!row || !botResponse || readYesOrNo(botResponse.query)) return undefined;
  if (pending.response.child)
    return isCorrection(botResponse.query)
      ? correct(pending, new BotConversation(request, response, botResponse))
      : undefined;
  const handler = getCreateHandler();
  const trial = row.copy();
  await handler.initConversation(trial);
  try {
    const isChanged = await applyReply(trial, completeCorrection(pending, botResponse), handler.layoutFields);
    const isWhole = isChanged && handler.findIgnoredWords(trial).length === 0;
    if (!isWhole || (await findUnexplainedWords(row, trial, botResponse, 'reply')).length > 0) return undefined;
  } finally {
    handler.resetConversation();
  }
  return correct(pending, new BotConversation(request, response, botResponse));
}

/** Whether a reply such as "the one at Dunmore" names the customer that the record already has. */
function describesRow(row: Row | undefined, reply: string): boolean {
  const [, words] =
    /^(?:yes[\s,]+)?(?:the one (?:at|in|from|with) )?(?:the )?(\p{L}[^?]*?)[\s.!]*$/iu.exec(reply.trim()) ?? [];
  return (
    row !== undefined && words !== undefined && words.split(/\s+/).every((word) => hasWordStart(textOf(row), word))
  );
}

/** Repeats the question after a reply that is neither a yes, a no nor a correction. Keeps the record. */
function askAgain(
  { request, response }: BotConversation,
  { utterance }: BotQueryRequest,
  choices: readonly string[] = [],
): BotQueryResult {
  const result = response.clone();
  const { userAction } = response;
  const isConfirmed = describesRow(response.getRows()?.rows[0], utterance);
  const newWords = isConfirmed ? undefined : findNewWords(utterance);
  const reason =
    asksAboutSave(utterance) || asksIfThere(utterance)
      ? { isSaveAsked: true }
      : {
          isUnclear: !isConfirmed,
          ...((newWords || choices.length > 0) && { unclearWords: newWords ?? utterance, choices }),
        };
  if (userAction instanceof ConfirmCommitCreateUserAction) {
    result.userAction = Object.assign(new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE), userAction, reason);
  } else if (userAction instanceof ConfirmCommitCreateNoResponseUserAction) {
    const action = new ConfirmCommitCreateNoResponseUserAction(CONFIRM_COMMIT_CREATE_NO_RESPONSE);
    result.userAction = Object.assign(action, userAction, reason);
  }
  const conversation = BotConversationHandler.getInstance();
  conversation.resetLastConversation();
  // A later reminder of the question must not repeat that the reply was unclear.
  const turn = Object.assign(new BotConversation(request, response), { choices });
  // "No, wait" only asks for time.
  const text = utterance.trim();
  const isCorrection =
    !isConfirmed &&
    describesSomething(text.replace(/\b(?:no|wait|h[ao](?:ng|ld) on)\b/gi, '')) &&
    !text.endsWith('?') &&
    !isQuestion(text);
  if (isCorrection) turn.unclearReply = text;
  return conversation.ask(turn, result);
}

/** Whether the question is about a record whose form the user has left. */
export const isFormLeft = ({ response: { userAction } }: BotConversation) =>
  userAction instanceof ConfirmCommitCreateNoResponseUserAction && userAction.isFormLeft === true;

/** Whether the user has already declined to save the record once. */
export const isDeclined = ({ response: { userAction } }: BotConversation) =>
  userAction instanceof ConfirmCommitCreateNoResponseUserAction &&
  userAction.refusal === undefined &&
  !userAction.isFormLeft;

const valueEntities = [
  BotEntity.DATE_ENTITY,
  BotEntity.DURATION_ENTITY,
  BotEntity.TIME_ENTITY,
  BotEntity.NUMBER_ENTITY,
  BotEntity.VK_STANDARD_FIELDS,
];

/** Whether a reply contains values or names, which the user probably wants in the record. */
function hasValues(answer: IBotResponse | undefined): boolean {
  const entities = constructBotEntities(answer, true);
  const names = matchesOf(entities, BotEntity.VK_RECORD_NAME);
  return (
    matchesOf(entities, ...valueEntities).length > 0 ||
    names.some(({ originalString }) => /\p{Lu}/u.test(originalString))
  );
}

/** Saves the record, corrects it, opens its form, or asks again. Only a clear "no" refuses. */
async function answerSaveQuestion(
  pending: BotConversation,
  reply: BotConversation,
  refuse: () => BotQueryResult,
): Promise<BotQueryResult> {
  const corrected = await correct(pending, reply);
  if (corrected) return corrected;
  const hasReason = givesUp(reply.request.utterance) && !isClearRefusal(reply.request.utterance);
  if (hasReason) return isDeclined(pending) ? abandon(pending.request) : askToSaveAnyway(pending);
  const { utterance, userSelection } = reply.request;
  const yesOrNo = isOnlyCreate(utterance) ? 'YES' : userSelection?.yes_no;
  const hasOtherRecord = BotConversationHandler.getInstance().recordAbove !== undefined;
  const row = pending.response.getRows()?.rows[0];
  if (yesOrNo === 'YES' && pending.unclearReply && row) {
    // The unclear reply was probably a correction, and the user expects it to be saved.
    const words = pending.unclearReply;
    getCreateHandler().ignoreValues(row, [{ entity: BotEntity.VK_RECORD_NAME, words, value: words }]);
    return continueInForm(pending);
  }
  if (isOpeningForm(utterance, hasOtherRecord) || (yesOrNo === 'YES' && isFormLeft(pending))) {
    return continueInForm(pending);
  }
  if (yesOrNo === 'YES') return handleConfirmCommitCreateYesResponse(pending);
  const newWords = findNewWords(reply.botResponse?.spokenQuery ?? utterance);
  // "No, I'll do it myself" contains no new value. The second time, only a clear no discards the record.
  const isNo =
    yesOrNo === 'NO' ||
    (!isDeclined(pending) &&
      beginsWithNo(utterance) &&
      isRefusal(utterance) &&
      !newWords &&
      !hasValues(reply.botResponse));
  if (isNo) return refuse();
  const choices = row ? await findLinkChoices(row, utterance) : [];
  if (choices.length > 0) return askAgain(pending, reply.request, choices);
  return askAgain(pending, reply.request, newWords && row ? await findChoices(row, reply.botResponse) : []);
}

/** Returns the names of the customer's employees whom "no, the buyer" can mean. */
async function findChoices(row: Row, answer: IBotResponse | undefined): Promise<readonly string[]> {
  const account = row.get(row.getDefinition().getTypeDefinition().getReferences().get('accounts')?.sourceKey ?? '');
  const employees = answer && account ? await findEmployeesByJob(answer, account) : [];
  return employees.map((employee) => employee.getPrimaryDisplayAttributeName());
}

/** Asks again after the first "no", because the user has just entered all the values. */
export const handleConfirmCommitCreateResponse = (
  pending: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult> =>
  answerSaveQuestion(pending, reply, () =>
    pending.response.getRows()?.rows.length === 1 &&
    !isClearRefusal(reply.botResponse?.spokenQuery ?? reply.request.utterance)
      ? askToSaveAnyway(pending)
      : abandon(pending.request),
  );

export function handleConfirmCommitCreateNoResponse(
  pending: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult> {
  // After a "no", a reply such as "grand" can mean that the record shouldn't be saved, so it doesn't count as a "yes".
  if (isDeclined(pending) && isOnlyApproval(reply.request.utterance))
    return Promise.resolve(askAgain(pending, reply.request));
  return answerSaveQuestion(pending, reply, () => abandon(pending.request));
}
