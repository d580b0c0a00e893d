import { foldText } from 'platform';
import { Runtime } from '../../../runtime/runtime.ts';
import { BotConversation } from '../../contract/botConversation.ts';
import { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { BotQueryResult } from '../../contract/botQueryResult.ts';
import { NoActionMessageResponseType } from '../../contract/responseTypes.ts';
import { CreateFieldInputUserAction, CreateUserAction, EditUserAction } from '../../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../../contract/vocabulary.ts';
import { valuesOf } from '../../language/entities.ts';
import { isNeuter, isPossessive } from '../../language/pronouns.ts';
import type { BotMessage } from '../../store/botMessage.ts';
import { BotConversationHandler } from '../conversationHandler.ts';
import { asksToCreate, isAboutSave } from './confirmation.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { askNext } from './questions.ts';

/** Unsaved records that the user has left to ask for something else. */
class SuspendedRecords {
  /** Functions that repeat the open question about a record. The latest record is the last one. */
  readonly resumeFunctions: (() => Promise<BotQueryResult>)[] = [];
}

const suspendedRecords = () => Runtime.current.getOfUser(SuspendedRecords).resumeFunctions;

/**
 * Whether a question delays a new record or a message. It's only repeated once, unless the text of a new record would be
 * lost.
 */
function isUnfinished(turn: BotConversation): boolean {
  const { text, method } = turn.contextRequest ?? turn.request;
  const hasText = text !== undefined && method !== 'UPDATE';
  return turn.isRepeated ? asksToCreate(turn) && hasText : asksToCreate(turn) || hasText;
}

const wordsOf = (text: string | undefined) => foldText(text ?? '').split(/\s+/);

/**
 * Whether a request replaces the one before, as in "ask Helen" for "ask her", or "a visit to Kerrigan Cold Storage" for
 * "a meeting with Kerrigan".
 */
function isRepeated(before: BotQueryRequest, { method, resource, text, deviceAction }: BotQueryRequest): boolean {
  const isNewRecord = method === 'CREATE' && method === before.method && resource === before.resource;
  const isContact = deviceAction !== undefined && before.deviceAction !== undefined;
  const words = wordsOf(text);
  const hasSameText = wordsOf(before.text).every((word) => words.includes(word) || isPossessive(word));
  // After "text it to Ronan" and "Which contact?", "call Lucia" is enough.
  const isReplaced = before.text === undefined || hasSameText || (isContact && isNeuter(before.text));
  return (isNewRecord || isContact) && isReplaced;
}

/** Whether the user repeats a request for a new record, which they would otherwise save twice. */
function isSame(before: BotQueryRequest, next: BotQueryRequest): boolean {
  const describe = ({ method, resource, text, parentRecordName, values }: BotQueryRequest) => {
    const days = valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY);
    return JSON.stringify([method, resource, text, parentRecordName, days]);
  };
  // "Her" can be somebody else by now.
  const isClear = next.method === 'CREATE' && next.text !== undefined && !(next.pronoun ?? next.textPronoun);
  return isClear && describe(before) === describe(next);
}

/** Returns a function that restores the open question and all unsaved records. */
export function keepQuestions(): () => void {
  const conversation = BotConversationHandler.getInstance();
  const turns = [...conversation.turns];
  const { userAction } = conversation;
  const pending = conversation.getLastConversation();
  const isRepeated = pending?.isRepeated;
  const records = [...suspendedRecords()];
  const restoreRecord = BotCreateConversationHandler.getInstance().keep();
  return () => {
    if (pending) Object.assign(pending, { isRepeated });
    suspendedRecords().splice(0, Number.POSITIVE_INFINITY, ...records);
    restoreRecord();
    conversation.reopen(turns, userAction);
  };
}

/**
 * Closes the open question before a new request is answered, but keeps the record that it's about, unless the new
 * request replaces it.
 */
export function closeQuestion(next: BotQueryRequest): void {
  const conversation = BotConversationHandler.getInstance();
  const createHandler = BotCreateConversationHandler.getInstance();
  const { userAction } = conversation;
  const pending = conversation.getLastConversation();
  const records = suspendedRecords();
  const resume = createHandler.isCreating ? createHandler.suspend() : undefined;
  if (pending && resume) {
    records.push(() => {
      resume();
      return askNext(pending);
    });
  } else if (
    pending &&
    (isAboutSave(userAction)
      ? !isSame(pending.request, next)
      : isUnfinished(pending) && !isRepeated(pending.contextRequest ?? pending.request, next))
  ) {
    pending.isRepeated = true;
    const question = conversation.repeatQuestion();
    records.push(async () => conversation.ask(pending, question));
  }
  conversation.resetConversation();
}

/**
 * Repeats the question about the latest suspended record. Undefined if there is none, or if another question is open.
 */
export async function resumeRecord(): Promise<BotQueryResult | undefined> {
  return BotConversationHandler.getInstance().isInConversation() ? undefined : suspendedRecords().pop()?.();
}

const isAskingAboutRecord = () =>
  BotCreateConversationHandler.getInstance().isCreating || isAboutSave(BotConversationHandler.getInstance().userAction);

/**
 * Returns the open question about an unsaved record, or resumes the latest suspended one. Show it after an error, so
 * that the next "ok" doesn't save a record that the user no longer has in mind.
 */
export async function repeatRecordQuestion(): Promise<BotQueryResult | undefined> {
  return isAskingAboutRecord() ? BotConversationHandler.getInstance().repeatQuestion() : resumeRecord();
}

/** The same, but closes any other question first. */
export async function returnToRecord(): Promise<BotQueryResult | undefined> {
  if (!isAskingAboutRecord() && suspendedRecords().length > 0) BotConversationHandler.getInstance().resetConversation();
  return repeatRecordQuestion();
}

/** Opens the question about an unsaved record again that was the last message before a restart of the app. */
export async function reopenQuestion({ userAction, resourceName, child, followUp, rows }: BotMessage): Promise<void> {
  const conversation = BotConversationHandler.getInstance();
  const [row] = rows?.rows ?? [];
  if (!rows || !row || !resourceName || conversation.isInConversation()) return;
  const request = Object.assign(new BotQueryRequest(), { resource: resourceName, child, method: 'CREATE' });
  const result = Object.assign(new BotQueryResult(), { resource: resourceName, child, followUp, userAction });
  result.setRows(resourceName, rows);
  const turn = new BotConversation(request, result);
  if (isAboutSave(userAction)) conversation.ask(turn);
  if (!(userAction instanceof CreateFieldInputUserAction)) return;
  const createHandler = BotCreateConversationHandler.getInstance();
  await createHandler.initConversation(row, child, child ? row.getChildRowCount(child) - 1 : undefined);
  createHandler.isFollowUp = followUp;
  await askNext(turn);
}

export const opensForm = ({ userAction }: BotQueryResult): boolean =>
  userAction instanceof CreateUserAction || userAction instanceof EditUserAction;

/** After "leave it" to another question, the user continues with the unsaved record instead of starting over. */
function describeReturn({ responseType }: BotQueryResult, reminder: BotQueryResult): Partial<BotQueryResult> {
  if (!(responseType instanceof NoActionMessageResponseType) || responseType.messageId !== 'START_AGAIN')
    return { reminder };
  responseType.messageId = 'CONTINUE_TRANSACTION';
  return { reminder, resource: reminder.resource };
}

/**
 * Adds the question about a suspended record to an answer. If the answer opens a form, the question follows when the
 * user returns.
 */
export async function addReminder(answering: Promise<BotQueryResult>): Promise<BotQueryResult> {
  const result = await answering;
  const isMessage = result.userAction?.type === BotUserActionType.DISPLAY_MESSAGE;
  const reminder = opensForm(result) || isMessage || result.reminder ? undefined : await resumeRecord();
  return reminder ? Object.assign(result, describeReturn(result, reminder)) : result;
}

/** Discards the latest suspended record, as in "cancel the other one". Returns false if there is none. */
export const discardSuspended = (): boolean => suspendedRecords().pop() !== undefined;

export const hasSuspendedRecords = (): boolean => suspendedRecords().length > 0;

/** Returns whether there were any. */
export const forgetSuspendedRecords = (): boolean => suspendedRecords().splice(0).length > 0;
