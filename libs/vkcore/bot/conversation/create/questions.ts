/*
 * Runs the dialogue that fills in a new record one field at a time. Each reply or skip changes the
 * shared create handler, which holds the row, the current field, the child and the count of
 * repeated questions, and then askNext picks the next question or moves on to the confirmation.
 * Replies are read differently for a picked suggestion, a field that refers to another record, and
 * a plain value. A failed reply only raises the repeat count and leaves the field unaccepted. The
 * pending question lives in BotConversationHandler, so a reply has to be matched against it before
 * askNext resets it.
 */
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import type { Row } from '../../../model/row.ts';
import { BotContextManager } from '../../context/contextManager.ts';
import { BotConversation } from '../../contract/botConversation.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { BotQueryResult } from '../../contract/botQueryResult.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { ConfirmCancelUserAction, PickOneUserAction } from '../../contract/userActions.ts';
import { BotUserActionType } from '../../contract/vocabulary.ts';
import { linkMentioned } from '../../request/owner.ts';
import { searchName } from '../../request/queries.ts';
import { BotConversationHandler, handleConversation } from '../conversationHandler.ts';
import { attachSuggestionRows, selectSuggestionRowUsingIndex } from '../suggestions.ts';
import { runChangeScripts } from './changeScripts.ts';
import { handleCreateConversationConfirmation } from './confirmation.ts';
import type { CreateField } from './createFields.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { fillFromRequest } from './fillRecord.ts';
import { isValid, readValue } from './readValue.ts';

const { CONFIRM_CANCEL, PICK_ONE, PICK_ONE_IN_CONTEXT } = BotUserActionType;

const getCreateHandler = () => BotCreateConversationHandler.getInstance();

/**
 * Changes the result that it is given: the map with this single row replaces all rows that were in
 * it.
 */
const showRow = (result: BotQueryResult, row: Row): BotQueryResult => {
  const resource = row._getResourceName();
  result.resource = resource;
  result.setAllRows(new Map([[resource, Object.assign(new CollectionOfRows(), { rows: [row] })]]));
  return result;
};

/** Asks for the first field of a prepared record, or whether to save the record if there is nothing to ask. */
export async function initiateCreateConversation(
  row: Row,
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
  contextResource?: string,
): Promise<BotQueryResult> {
  const handler = getCreateHandler();
  if (!handler.isCreatingRow(row)) await handler.initializeCreateConversation(row, request);
  // Comes before the request is read, so the context fills gaps in the row as it was passed in or
  // initialized.
  if (contextResource) applyContextRowValues(contextResource);
  // The dates of a follow-up request are those of the previous appointment.
  if (!handler.child && !request.isFollowUp) await fillFromRequest(row, request);
  showRow(result, row);
  // Kept in the handler because askNext copies it into the request of every later turn.
  handler.isFollowUp = request.isFollowUp;
  return askNext(new BotConversation(request, result, answer));
}

/** Fills empty fields that refer to a record of this type with the record in context. */
export function applyContextRowValues(contextResource: string): void {
  const context = BotContextManager.getInstance().getContextRow(contextResource);
  const handler = getCreateHandler();
  if (!context) return;
  for (const { targetEntity, fieldMapping } of handler.layoutFields) {
    if (targetEntity !== contextResource) continue;
    for (const { sourceKey, targetKey } of fieldMapping) {
      // Each mapped key is checked by itself, and any falsy value, such as an empty string or 0,
      // counts as empty and is overwritten.
      if (!handler.getFieldValue(sourceKey)) handler.putFieldValue(sourceKey, context.get(targetKey));
    }
  }
}

/** Asks for the next field, or whether to save the record if there is nothing left to ask. */
export async function askNext({
  request: previousRequest,
  response,
  botResponse,
}: BotConversation): Promise<BotQueryResult> {
  const handler = getCreateHandler();
  // The user's replies no longer say that the record is a follow-up.
  const request = Object.assign(previousRequest.clone(), { isFollowUp: handler.isFollowUp });
  const question = await handler.getNextUserAction();
  const conversation = BotConversationHandler.getInstance();
  // Drops the answered question in every case, so none is pending when the confirmation or the
  // form takes over.
  conversation.resetConversation();
  if (!question) return handleCreateConversationConfirmation(request);
  // The lines below set rows, action and flags, so they work on a clone and not on the response of
  // the previous turn.
  const result = showRow(response.clone(), handler.row);
  result.userAction = question;
  result.followUp = handler.isFollowUp;
  result.child = handler.child || undefined;
  if (question.continueInForm) {
    // The form takes over from here, so the handler lets go of its state and no question is
    // registered.
    handler.resetConversation();
    return result;
  }
  const turn = new BotConversation(request, result, botResponse);
  // Has to precede ask: handleCreateInputResponse later resolves a reply that picks a suggestion
  // through the pending conversation.
  if (question.dclResource) await attachSuggestionRows(turn, question.dclResource);
  return conversation.ask(turn);
}

/** `before` is a copy of the record without the value. */
async function acceptValue(field: CreateField, value: unknown, before = getCreateHandler().row.copy()): Promise<void> {
  const handler = getCreateHandler();
  const trimmed = typeof value === 'string' ? value.trim() : value;
  // The check sees the trimmed value, so a reply of only spaces becomes an empty string and fails
  // for a mandatory text field. The row stays unchanged in that case.
  if (!isValid(field, trimmed)) {
    handler.repeatCount++;
    return;
  }
  handler.putFieldValue(field.name, trimmed);
  const { row, child, childIndex } = handler;
  // The scripts get both states, the row with the new value and the copy without it, so the value
  // must be stored first. The field is accepted last: if a script throws, it stays unaccepted.
  await runChangeScripts(row, before, field.name, child, childIndex);
  handler.accept(field.name);
}

async function acceptRecord(field: CreateField, row: Row): Promise<void> {
  const handler = getCreateHandler();
  // Copied before the mapped keys are written. The default copy in acceptValue would be taken too
  // late and would already contain them, hiding those changes from the scripts.
  const before = handler.row.copy();
  for (const { sourceKey, targetKey } of field.fieldMapping) handler.putFieldValue(sourceKey, row.get(targetKey));
  // If the mapping doesn't fill the field itself, the record's display name becomes its value.
  await acceptValue(field, handler.getFieldValue(field.name) ?? row.getPrimaryDisplayAttributeName(), before);
}

/** Fills a field from the record that the user names. If several match, returns a question. */
async function answerByLookup(field: CreateField, turn: BotConversation): Promise<BotQueryResult | undefined> {
  const { request, botResponse } = turn;
  const resource = field.targetEntity ?? '';
  const words = request.recordName ?? request.utterance;
  const sort = [{ attribute: '_score', direction: 'descending' }];
  const found = await searchName({ resource, words, sort });
  const count = found?.rows.length ?? 0;
  // One match is taken without asking, none (or no result at all) counts as a failed reply, and
  // two or more lead to a question with the matches, sorted by descending score.
  if (count === 1 && found?.rows[0]) await acceptRecord(field, found.rows[0]);
  else if (count === 0) getCreateHandler().repeatCount++;
  else if (found) {
    const result = new BotQueryResult();
    result.resource = resource;
    result.searchText = words;
    result.setRows(resource, found);
    result.userAction = new PickOneUserAction(PICK_ONE);
    const question = new BotConversation(request, result, botResponse);
    question.contextRequest = request;
    return handleConversation(question, PICK_ONE_IN_CONTEXT);
  }
  // Tells the caller that there is nothing to pick, so it goes on with askNext.
  return undefined;
}

/** Returns the value for a field. If a subject contains a day, as in "call Ann on Friday", the record gets that day. */
async function readReply(field: CreateField, request: BotQueryRequest): Promise<unknown> {
  const { row, resource, child } = getCreateHandler();
  const { utterance, values, text, method, parentRecordName } = request;
  // True if the reply is itself a request to create the same type of record, with no parent record
  // named and no child being filled in. Only then can a subject bring other values with it.
  const isRequest = method === 'CREATE' && request.resource === resource && text && !parentRecordName && !child;
  if (!isRequest || field.name !== 'Subject') {
    return readValue(field, { text: utterance.trim(), values }, resource, child);
  }
  // Fills the row from the whole request, then reads the subject back from it. If there is still
  // none, undefined makes the caller count a failed reply.
  await fillFromRequest(row, request);
  return row.get(field.name);
}

/** Handles the reply to the question for a field. `chosen` is the record that the user has picked for it. */
export async function handleCreateInputResponse(turn: BotConversation, chosen?: Row): Promise<BotQueryResult> {
  const handler = getCreateHandler();
  const field = handler.field;
  const pending = BotConversationHandler.getInstance().getLastConversation();
  // A record passed in by the caller wins over a suggestion picked by its position, which needs a
  // pending question.
  const picked = chosen ?? (pending && selectSuggestionRowUsingIndex(pending, turn));
  try {
    if (field && picked) await acceptRecord(field, picked);
    else if (field?.targetEntity) {
      const question = await answerByLookup(field, turn);
      if (question) return question;
    } else if (field) {
      const value = await readReply(field, turn.request);
      if (value === undefined) handler.repeatCount++;
      else await acceptValue(field, value);
      // Waits until the subject has been handled, and is left out for a child, since it works on
      // the main record.
      if (field.name === 'Subject' && !handler.child) await linkMentioned(handler.row, turn.request);
    }
  } catch (error) {
    // Errors of the library's own type go to the caller. Others are logged and treated like a
    // reply that couldn't be read, so the dialogue continues.
    if (error instanceof VKCoreError) throw error;
    VKCoreLogger.getLogger().error('Failed to read a reply for a new record: ', error);
    handler.repeatCount++;
  }
  return askNext(turn);
}

export async function handleSkip(turn: BotConversation): Promise<BotQueryResult> {
  const handler = getCreateHandler();
  // Mandatory fields can't be skipped, so the question is repeated.
  if (handler.field?.mandatory) handler.repeatCount++;
  else handler.skip();
  return askNext(turn);
}

/**
 * Asks whether to cancel and only reads the handler, so the record and its current field are still
 * there while the user decides.
 */
export function handleCancelConfirmation(turn: BotConversation): BotQueryResult {
  const handler = getCreateHandler();
  const result = turn.response.clone();
  const { resource, child } = handler;
  result.userAction = Object.assign(new ConfirmCancelUserAction(CONFIRM_CANCEL), {
    resource,
    child: child || undefined,
  });
  return handleConversation(new BotConversation(turn.request, result, turn.botResponse), CONFIRM_CANCEL);
}
