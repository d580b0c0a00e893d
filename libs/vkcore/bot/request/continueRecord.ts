import type { Row } from '../../model/row.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { ConfirmContextUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler, isAboutSave } from '../conversation/conversationHandler.ts';
import { isFormLeft } from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { findNextRequest } from '../conversation/create/requestedChanges.ts';
import {
  findSuspendedRecords,
  isAboutRecord,
  resume,
  rowOf,
  suspendRecord,
} from '../conversation/create/suspendedRecords.ts';
import { constructBotEntities, matchesOf, replaceWords } from '../language/entities.ts';
import { describesSomething } from '../language/ignoredWords.ts';
import { hasWordStart } from '../language/phrases.ts';
import { meansOtherRecord, readSaveRequest } from '../transform/saveRequests.ts';
import { isClearRefusal, readYesOrNo } from '../transform/selection.ts';
import { transform } from '../transform/transform.ts';
import { answerQuestion } from './answerQuestion.ts';
import { reopenLeftChange } from './create.ts';
import { keepCorrection, replyToRecord } from './replyToRecord.ts';
import { textOf } from './rows.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY } = BotEntity;

interface UnsavedRecord {
  readonly turn: BotConversation;
  readonly row: Row | undefined;
}

const isOfType = ({ turn, row }: UnsavedRecord, types: readonly string[]): boolean =>
  types.length === 0 || types.includes(turn.request.child ?? row?._getResourceName() ?? turn.request.resource ?? '');

/** Whether words such as "with Pat" only say which record the user means. Other values change the record. */
function describes({ row }: UnsavedRecord, { query, ...answer }: IBotResponse, from: number): boolean {
  const values = matchesOf(
    constructBotEntities({ query, ...answer }, true),
    ...[DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY],
  );
  const words = (query.slice(from).match(/[\p{L}\p{N}’'-]+/gu) ?? []).filter(describesSomething);
  const hasValue = values.some(({ endOffset }) => endOffset > from);
  return row !== undefined && !hasValue && words.length > 0 && words.every((word) => hasWordStart(textOf(row), word));
}

/** Answers the open question about a record with "save it", and with the new values in `answer`, if there are any. */
async function save(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const conversation = BotConversationHandler.getInstance();
  const pending = conversation.getLastConversation();
  // "Which Liam?" has to be answered first.
  const { userAction } = conversation;
  const isAnswer = isAboutSave(userAction) || userAction instanceof ConfirmContextUserAction;
  if (!pending || !isAnswer) return conversation.repeatQuestion();
  return answerQuestion(pending, new BotConversation(await transform(answer), new BotQueryResult(), answer));
}

const saveIt: IBotResponse = { query: 'save it', entityMatches: {}, fullEntityMatches: {} };

/** Returns the new values in "save it but make it Friday". */
function withoutSave(answer: IBotResponse, end: number): IBotResponse {
  const [separator = ''] = /^[\s,.–-]*(?:(?:but|and|please|then|now)[\s,]+)*/i.exec(answer.query.slice(end)) ?? [];
  const { spokenQuery: _, ...change } = replaceWords(answer, 0, end + separator.length, '');
  return change;
}

/** Continues with another unsaved record than that in the open question, which the user can return to later. */
async function switchTo(record: ReturnType<typeof findSuspendedRecords>[number]): Promise<BotQueryResult | undefined> {
  suspendRecord();
  BotConversationHandler.getInstance().resetConversation();
  BotCreateConversationHandler.getInstance().resetConversation();
  return resume(record);
}

/** Handles "no, the other one" if there are several unsaved records. */
async function continueOther(query: string): Promise<BotQueryResult | undefined> {
  const pending = BotConversationHandler.getInstance().getLastConversation();
  const isRejected = pending?.isOneOfSeveral && readYesOrNo(query) === 'NO' && !isClearRefusal(query);
  const others = findSuspendedRecords().filter(({ isQuiet }) => !isQuiet);
  const other = others.findLast(({ turn }) => turn.request.resource === pending?.request.resource) ?? others.at(-1);
  if (!pending || !other || !isAboutRecord() || !(isRejected || meansOtherRecord(query))) return undefined;
  return switchTo(other);
}

/**
 * Handles what the user says about an unsaved record: "save it", "back to the meeting", and details and corrections.
 * Undefined for other utterances.
 */
export async function continueRecord(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const conversation = BotConversationHandler.getInstance();
  // The service takes "log it" for a request to log a call, because it doesn't know the question.
  const isYes =
    isAboutSave(conversation.userAction) &&
    answer.spokenQuery !== undefined &&
    readYesOrNo(answer.query) === undefined &&
    readYesOrNo(answer.spokenQuery) === 'YES';
  const text = (answer.spokenQuery ?? answer.query).trim();
  const isSaving = readYesOrNo(text) === 'YES' && /\b(?:save|yes|confirm)\b/i.test(text);
  const change = isSaving && !conversation.isInConversation() ? reopenLeftChange() : undefined;
  if (change) return change;
  return isYes ? save(saveIt) : ((await returnToRecord(answer)) ?? keepCorrection(answer) ?? replyToRecord(answer));
}

/**
 * Handles "save it", "save that task for tomorrow" and "back to the meeting, save it", whatever the user has asked
 * since they started the record. If they can mean several, asks about the latest one. Undefined for other utterances,
 * and if the open question already is about this record.
 */
async function returnToRecord(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const { query } = answer;
  const other = await continueOther(query.trim());
  if (other) return other;
  const spoken = readSaveRequest(answer.spokenQuery ?? query);
  const request = readSaveRequest(query) ?? (spoken && { ...spoken, end: query.length });
  if (!spoken || !request || findNextRequest(answer)) return undefined;
  const conversation = BotConversationHandler.getInstance();
  const pending = isAboutRecord() ? conversation.getLastConversation() : undefined;
  const open = pending && { turn: pending, row: rowOf(pending) };
  const ofType = findSuspendedRecords().filter((each) => isOfType(each, spoken.types));
  const described = ofType.filter((each) => describes(each, answer, request.end));
  const isOpen = open !== undefined && isOfType(open, spoken.types);
  const isDescribed = isOpen && describes(open, answer, request.end);
  const repeated = ofType.filter(({ isQuiet }) => !isQuiet);
  const choices = described.length > 0 ? described : repeated.length > 0 ? repeated : ofType.slice(-1);
  const chosen = choices.at(-1);
  const hasOtherWords = describesSomething(query.slice(request.end));
  const isOther = chosen && (!isOpen || (described.length > 0 && !isDescribed));
  if (isOther) {
    const question = await switchTo(chosen);
    const next = conversation.getLastConversation();
    if (next && choices.length > 1) next.isOneOfSeveral = true;
    if (choices.length > 1 || (spoken.isReturn && next && !isFormLeft(next))) return question;
  } else if (!isOpen || (spoken.types.length === 0 && !hasOtherWords)) return undefined;
  const isOnlyChoice = isOther ? described.length > 0 : isDescribed;
  return save(hasOtherWords && !isOnlyChoice ? withoutSave(answer, request.end) : saveIt);
}
