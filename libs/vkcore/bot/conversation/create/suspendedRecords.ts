import type { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import type { Row } from '../../../model/row.ts';
import { Runtime } from '../../../runtime/runtime.ts';
import type { BotConversation } from '../../contract/botConversation.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../../contract/botQueryResult.ts';
import {
  ConfirmContextUserAction,
  CreateUserAction,
  EditUserAction,
  PickOneUserAction,
} from '../../contract/userActions.ts';
import { isOpeningForm } from '../../transform/selection.ts';
import { BotConversationHandler, handlePickOneRowAction, isAboutSave } from '../conversationHandler.ts';
import { continueInForm, isDeclined, isFormLeft } from './confirmation.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { askNext } from './questions.ts';

/** Whether the question is which record gets a note. */
const isAboutNote = ({ request, response }: BotConversation) =>
  request.child === 'Note' && response.userAction instanceof ConfirmContextUserAction;

/** Whether the question is whom a new record is about. */
const isAboutCustomer = ({ contextRequest }: BotConversation) =>
  contextRequest?.method === 'CREATE' && BotConversationHandler.getInstance().userAction instanceof PickOneUserAction;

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
  const name = unsaved.getPrimaryDisplayAttributeName();
  return isSameCustomer || (name !== '' && name === saved.getPrimaryDisplayAttributeName());
}

/** Unsaved records that the user has left to ask for something else. */
class SuspendedRecords {
  /** Functions that repeat the open question about a record. The latest record is the last one. */
  readonly resumeFunctions: ((rowsAbove?: CollectionOfRows) => Promise<BotQueryResult | undefined>)[] = [];
  /**
   * The latest question about a form that the user has left, or about a note. Set when the question is no longer
   * repeated.
   */
  leftQuestion: BotConversation | undefined;
}

const suspendedRecords = () => Runtime.current.getOfUser(SuspendedRecords).resumeFunctions;

/**
 * Call this before a new request is answered. If the open question is about a record, keeps the question to repeat it
 * later, unless the user has already said "no" to it. A question about a form that the user has left, or about a note's
 * record, is repeated only once.
 */
export function suspendRecord(request: BotQueryRequest): void {
  const conversation = BotConversationHandler.getInstance();
  const createHandler = BotCreateConversationHandler.getInstance();
  const pending = conversation.getLastConversation();
  // Users repeat a request when the answer is slow. They still want only one record.
  const isRepeated = pending?.request.utterance.trim().toLowerCase() === request.utterance.trim().toLowerCase();
  if (!pending || isRepeated) return;
  if (createHandler.isCreating) {
    const resume = createHandler.suspend();
    suspendedRecords().push(() => {
      resume();
      return askNext(pending);
    });
  } else if (isAboutCustomer(pending)) {
    suspendedRecords().push(async () => handlePickOneRowAction(pending, true));
  } else if (isDeclined(pending) || (isFormLeft(pending) && pending.repeatCount > 0)) {
    Runtime.current.getOfUser(SuspendedRecords).leftQuestion = pending;
  } else if (isAboutNote(pending) && (pending.repeatCount > 0 || request.method === 'CREATE')) {
    if (request.method !== 'CREATE') Runtime.current.getOfUser(SuspendedRecords).leftQuestion = pending;
  } else if (isAboutSave(conversation.userAction) || isAboutNote(pending)) {
    pending.increaseRepeatCount();
    suspendedRecords().push(async (rowsAbove) =>
      isReplacedBy(pending, rowsAbove?.rows) ? undefined : conversation.ask(pending),
    );
  }
}

/**
 * Handles "continue in the form" when the question about a form that the user has left is no longer open. After "yes", asks
 * again which record a note is for.
 */
export function reopenLeftQuestion({ utterance, userSelection }: BotQueryRequest): BotQueryResult | undefined {
  const suspended = Runtime.current.getOfUser(SuspendedRecords);
  const { leftQuestion } = suspended;
  const isOpening = isOpeningForm(utterance, true);
  if (leftQuestion && isAboutNote(leftQuestion) && (isOpening || userSelection?.yes_no === 'YES')) {
    suspended.leftQuestion = undefined;
    return BotConversationHandler.getInstance().ask(leftQuestion);
  }
  if (!leftQuestion || !isOpening) return undefined;
  suspended.leftQuestion = undefined;
  return continueInForm(leftQuestion);
}

/**
 * Repeats the question about the latest suspended record. Undefined if there is none, or if another question is open.
 * `rowsAbove` are the records of the answer above the question.
 */
export async function resumeRecord(rowsAbove?: CollectionOfRows): Promise<BotQueryResult | undefined> {
  const conversation = BotConversationHandler.getInstance();
  if (conversation.isInConversation()) return undefined;
  let question: BotQueryResult | undefined;
  while (!question && suspendedRecords().length > 0) question = await suspendedRecords().pop()?.(rowsAbove);
  if (question && rowsAbove?.rows.length === 1) conversation.recordAbove = rowsAbove.rows[0];
  return question;
}

/**
 * Returns the open question about an unsaved record, or resumes the latest suspended one. Show it after an error, so that
 * the next "ok" doesn't save a record that the user no longer has in mind.
 */
export async function repeatRecordQuestion(): Promise<BotQueryResult | undefined> {
  const conversation = BotConversationHandler.getInstance();
  const pending = conversation.getLastConversation();
  const isAboutRecord =
    BotCreateConversationHandler.getInstance().isCreating ||
    isAboutSave(conversation.userAction) ||
    (pending !== undefined && isAboutNote(pending));
  return isAboutRecord ? conversation.repeatQuestion() : resumeRecord();
}

/**
 * Adds the question about a suspended record to an answer. If the answer opens a form, the question follows when the
 * user returns.
 */
export async function addReminder(result: BotQueryResult): Promise<BotQueryResult> {
  const opensForm = result.userAction instanceof CreateUserAction || result.userAction instanceof EditUserAction;
  if (!opensForm) result.reminder ??= await resumeRecord(result.getRows());
  return result;
}

export function forgetSuspendedRecords(): void {
  suspendedRecords().splice(0);
  Runtime.current.getOfUser(SuspendedRecords).leftQuestion = undefined;
}
