import type { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import type { Row } from '../../../model/row.ts';
import { Runtime } from '../../../runtime/runtime.ts';
import { toInstant } from '../../../util/dates.ts';
import { CONTEXT_LIFETIME } from '../../context/contextManager.ts';
import type { BotConversation } from '../../contract/botConversation.ts';
import { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../../contract/botQueryResult.ts';
import {
  ConfirmContextUserAction,
  CreateUserAction,
  EditUserAction,
  PickOneUserAction,
} from '../../contract/userActions.ts';
import { activityTypes } from '../../language/entities.ts';
import { isOpeningForm } from '../../transform/selection.ts';
import { asksForRequest, BotConversationHandler, handlePickOneRowAction, isAboutSave } from '../conversationHandler.ts';
import { continueInForm, isDeclined, isFormLeft } from './confirmation.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { askNext } from './questions.ts';

/** Returns the record that a question is about. */
export const rowOf = ({ response }: BotConversation): Row | undefined => response.getRows()?.rows[0];

/** Whether the question is which record gets a note. */
const isAboutNote = ({ request, response }: BotConversation) =>
  request.child === 'Note' && response.userAction instanceof ConfirmContextUserAction;

/** Whether the question is whom a new record is about. */
const isAboutCustomer = ({ contextRequest }: BotConversation) =>
  contextRequest?.method === 'CREATE' && BotConversationHandler.getInstance().userAction instanceof PickOneUserAction;

/** The server only composes the name of a contact when it saves them. */
const nameOf = (row: Row): string =>
  row.getPrimaryDisplayAttributeName() ||
  [row.get('PersonFirstName'), row.get('PersonLastName')].filter(Boolean).join(' ');

/**
 * Whether a new record of a form that the user has left is the same as one that they have saved since then, for example
 * because they preferred to say it in other words.
 */
function isReplacedBy(pending: BotConversation, [saved]: readonly Row[] = []): boolean {
  const [unsaved] = isFormLeft(pending) ? (pending.response.getRows()?.rows ?? []) : [];
  const type = unsaved?.getDefinition().getTypeDefinition();
  if (!unsaved || !saved || saved === unsaved || type?.resourceName !== saved._getResourceName()) return false;
  const customers = ['accounts', 'contacts'].flatMap((name) => type.getReferences().get(name)?.sourceKey ?? []);
  const isSameCustomer = customers.some((key) => unsaved.get(key) && unsaved.get(key) === saved.get(key));
  const [name, savedName] = [unsaved, saved].map(nameOf);
  const isSameName = name !== '' && name === savedName;
  // Two deals or contacts of a customer have different names, and two appointments have different times.
  if (!activityTypes.includes(saved._getResourceName())) return isSameName || (isSameCustomer && name === '');
  const [time, savedTime] = [unsaved, saved].map((row) => toInstant(row.get('ActivityStartDate')));
  return (isSameCustomer || isSameName) && (Number.isNaN(time) || time === savedTime);
}

/** An unsaved record that the user has left to ask for something else. */
interface SuspendedRecord {
  /** The open question about the record. */
  readonly turn: BotConversation;
  readonly row: Row | undefined;
  /** True if the question isn't repeated after other answers. The user can still return to it. */
  readonly isQuiet: boolean;
  readonly time: number;
  /** Repeats the question. `rowsAbove` are the records of the answer above it. */
  readonly resume: (rowsAbove?: CollectionOfRows) => Promise<BotQueryResult | undefined>;
}

class SuspendedRecords {
  /** The latest record is the last one. */
  records: readonly SuspendedRecord[] = [];
}

const suspendedRecords = () => Runtime.current.getOfUser(SuspendedRecords);

/** Returns the suspended records, except for those that have expired. The latest one is the last. */
export const findSuspendedRecords = (): readonly SuspendedRecord[] =>
  suspendedRecords().records.filter(({ time }) => time + CONTEXT_LIFETIME >= Date.now());

function add(turn: BotConversation, isQuiet: boolean, resume: SuspendedRecord['resume'], row = rowOf(turn)): void {
  const suspended = suspendedRecords();
  suspended.records = [...suspended.records, { turn, row, isQuiet, time: Date.now(), resume }];
}

/** Repeats the question about a suspended record, which is then open. */
export function resume(record: SuspendedRecord, rowsAbove?: CollectionOfRows): Promise<BotQueryResult | undefined> {
  const suspended = suspendedRecords();
  suspended.records = suspended.records.filter((each) => each !== record);
  return record.resume(rowsAbove);
}

/**
 * Call this before a new request is answered. If the open question is about a record, keeps the question to repeat it
 * after each answer, until the record is saved or refused. Once the user has said "no", or if a note has no text yet,
 * they have to return to it themselves.
 */
export function suspendRecord(request = new BotQueryRequest()): void {
  const conversation = BotConversationHandler.getInstance();
  const createHandler = BotCreateConversationHandler.getInstance();
  const pending = conversation.getLastConversation();
  // Users repeat a request when the answer is slow. They still want only one record.
  const utterance = request.utterance.trim().toLowerCase();
  if (!pending || (utterance && pending.request.utterance.trim().toLowerCase() === utterance)) return;
  pending.isOneOfSeveral = false;
  if (createHandler.isCreating) {
    const { row } = createHandler;
    const resumeCreation = createHandler.suspend();
    const askForField = () => {
      resumeCreation();
      return askNext(pending);
    };
    add(pending, false, askForField, row);
  } else if (isAboutCustomer(pending)) {
    add(pending, false, async () => handlePickOneRowAction(pending, true));
  } else if (isAboutNote(pending)) {
    const { noteText } = pending.request;
    if (request.method === 'CREATE' && (!noteText || noteText === request.noteText)) return;
    add(pending, pending.repeatCount > 0 && !noteText, async () => conversation.ask(pending));
    pending.increaseRepeatCount();
  } else if (isAboutSave(conversation.userAction)) {
    add(pending, isDeclined(pending), async (rowsAbove) =>
      isReplacedBy(pending, rowsAbove?.rows) ? undefined : conversation.ask(pending),
    );
  }
}

/**
 * Handles "continue in the form" and "yes" when the question about a record that the user has left is no longer
 * repeated. After "yes", only asks again which record a note is for.
 */
export async function reopenLeftQuestion({
  utterance,
  userSelection,
}: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const left = findSuspendedRecords().findLast(({ isQuiet }) => isQuiet);
  const isOpening = isOpeningForm(utterance, true);
  if (!left || !(isOpening || (isAboutNote(left.turn) && userSelection?.yes_no === 'YES'))) return undefined;
  const question = await resume(left);
  return isAboutNote(left.turn) ? question : continueInForm(left.turn);
}

/**
 * Repeats the question about the latest suspended record. Undefined if there is none, or if another question is open.
 * `rowsAbove` are the records of the answer above the question.
 */
export async function resumeRecord(rowsAbove?: CollectionOfRows): Promise<BotQueryResult | undefined> {
  const conversation = BotConversationHandler.getInstance();
  if (conversation.isInConversation()) return undefined;
  let question: BotQueryResult | undefined;
  while (!question) {
    const latest = findSuspendedRecords().findLast(({ isQuiet }) => !isQuiet);
    if (!latest) return undefined;
    question = await resume(latest, rowsAbove);
  }
  conversation.isRepeated = true;
  if (rowsAbove?.rows.length === 1) conversation.recordAbove = rowsAbove.rows[0];
  return question;
}

/** Whether the open question is about an unsaved record. */
export function isAboutRecord(): boolean {
  const { userAction, turns } = BotConversationHandler.getInstance();
  const pending = turns.at(-1);
  return (
    BotCreateConversationHandler.getInstance().isCreating ||
    isAboutSave(userAction) ||
    (pending !== undefined && isAboutNote(pending))
  );
}

/**
 * Returns the open question about an unsaved record, or resumes the latest suspended one. Show it after an error, so that
 * the next "ok" doesn't save a record that the user no longer has in mind.
 */
export const repeatRecordQuestion = async (): Promise<BotQueryResult | undefined> =>
  isAboutRecord() ? BotConversationHandler.getInstance().repeatQuestion() : resumeRecord();

/**
 * Adds the question about a suspended record to an answer. If the answer opens a form, the question follows when the
 * user returns.
 */
export async function addReminder(result: BotQueryResult): Promise<BotQueryResult> {
  const opensForm = result.userAction instanceof CreateUserAction || result.userAction instanceof EditUserAction;
  const conversation = BotConversationHandler.getInstance();
  // The answer can repeat an earlier one.
  if (result.reminder?.userAction !== conversation.userAction) result.reminder = undefined;
  // "What are you looking for?" needs no answer, so the record can be the open question again.
  if (asksForRequest() && findSuspendedRecords().some(({ isQuiet }) => !isQuiet)) conversation.resetConversation();
  if (!opensForm) result.reminder ??= await resumeRecord(result.getRows());
  return result;
}

/** Call this when the user has saved or left the form of a new record, which can be one of the suspended records. */
export function forgetRecord(rows: readonly Row[], isSaved: boolean): void {
  const suspended = suspendedRecords();
  suspended.records = suspended.records.filter(
    ({ turn, row }) => !(row && rows.includes(row)) && !(isSaved && isReplacedBy(turn, rows)),
  );
}

export function forgetSuspendedRecords(): void {
  suspendedRecords().records = [];
}
