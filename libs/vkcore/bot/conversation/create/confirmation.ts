import { foldText } from 'platform';
import { hasAccessPermission } from '../../../definition/user/recordRights.ts';
import { ResourceError } from '../../../errors/resourceError.ts';
import { findServerText } from '../../../errors/serverErrorText.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { Row } from '../../../model/row.ts';
import { BotContextManager } from '../../context/contextManager.ts';
import { Mentions } from '../../context/mentions.ts';
import { BotConversation } from '../../contract/botConversation.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { BotQueryResult } from '../../contract/botQueryResult.ts';
import type { FullMatch } from '../../contract/botResponse.ts';
import { NoActionMessageResponseType } from '../../contract/responseTypes.ts';
import {
  ConfirmCommitCreateNoResponseUserAction,
  ConfirmCommitCreateUserAction,
  type ConfirmedField,
  MessageUserAction,
} from '../../contract/userActions.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../../contract/vocabulary.ts';
import { matchesOf, valuesOf } from '../../language/entities.ts';
import { readData } from '../../language/params.ts';
import { setTipFlag } from '../../language/tips.ts';
import { commitRow } from '../../postback/commit.ts';
import { isOf } from '../../request/currentCustomer.ts';
import { createNotUnderstood } from '../../request/notUnderstood.ts';
import { findNewOwner, isCompany, suggestCustomer } from '../../request/owner.ts';
import { onlyRow } from '../../request/rows.ts';
import { BotConversationHandler, handleConversation } from '../conversationHandler.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { applyRequestedChanges, refuseChanges } from './requestedChanges.ts';
import { changeTimeInSubject } from './spokenValues.ts';

const { CONFIRM_COMMIT_CREATE, CONFIRM_COMMIT_CREATE_NO_RESPONSE, MESSAGE } = BotUserActionType;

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

/** Call this when there are no more fields to ask for. Shows the values, and asks whether to save them. */
export async function handleCreateConversationConfirmation(request: BotQueryRequest): Promise<BotQueryResult> {
  const handler = getCreateHandler();
  const { row, resource } = handler;
  const child = handler.child || undefined;
  if (!hasAccessPermission('CREATE', row, child)) {
    const message = `User does not have access to perform operation${resource}:${child ?? ''}:CREATE`;
    throw new ResourceError(VKCoreErrorCode.PERMISSION_DENIED, message, undefined, resource);
  }
  const action = new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE);
  const parentRow = request.isFollowUp ? BotContextManager.getInstance().getContextRow('appointments') : undefined;
  const result = new BotQueryResult();
  const fields = await readConfirmedFields();
  result.userAction = Object.assign(action, {
    commitType: 'CREATE',
    resource,
    child,
    fields,
    parentRow,
    unlinkedNames: request.unlinkedNames,
    suggestedCustomer: child ? undefined : suggestCustomer(row),
  });
  result.child = child;
  result.resource = resource;
  result.followUp = request.isFollowUp;
  result.setRows(resource, onlyRow(row));
  handler.resetConversation();
  return handleConversation(new BotConversation(request, result), CONFIRM_COMMIT_CREATE);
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
    return askToSaveAgain(pending, error);
  }
  // "Attach a file" and "add a note" can now refer to the saved record.
  BotContextManager.getInstance().setContextByResponse(result, request, 'saved');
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

/** Keeps the values that couldn't be saved, and asks whether to try again. */
function askToSaveAgain({ request, response }: BotConversation, failure: unknown): BotQueryResult {
  const result = response.clone();
  const { resource, child } = response;
  result.userAction = Object.assign(new ConfirmCommitCreateNoResponseUserAction(CONFIRM_COMMIT_CREATE_NO_RESPONSE), {
    commitType: 'CREATE',
    resource,
    child,
    refusal: findReason(failure),
  });
  BotConversationHandler.getInstance().resetConversation();
  return handleConversation(new BotConversation(request, result), CONFIRM_COMMIT_CREATE_NO_RESPONSE);
}

/** Whether the user is asked whether to save a new record. */
export const isAboutSave = (question: unknown) =>
  question instanceof ConfirmCommitCreateUserAction || question instanceof ConfirmCommitCreateNoResponseUserAction;

/** Whether a question is about a record or item to create, such as "is the note for this account?" */
export const asksToCreate = (turn: BotConversation): boolean =>
  (turn.contextRequest ?? turn.request).method === 'CREATE';

/** Ends the conversation without saving. The selected record stays, since new ones are only selected after a save. */
export function abandon(request: Pick<BotQueryRequest, 'resource'>, hasForgottenRecords = false): BotQueryResult {
  const { userAction, turns } = BotConversationHandler.getInstance();
  const isItem = turns.some(({ response }) => response.child !== undefined);
  const hasUnsavedRecord =
    hasForgottenRecords || getCreateHandler().isCreating || isAboutSave(userAction) || turns.some(asksToCreate);
  const resource = request.resource ?? turns.at(-1)?.response.resource;
  BotConversationHandler.getInstance().resetConversation();
  getCreateHandler().resetConversation();
  if (hasUnsavedRecord && !isItem) Mentions.getInstance().add('unsaved', [resource ?? []].flat());
  const result = new BotQueryResult();
  const response = new NoActionMessageResponseType(BotResponseTypes.NO_ACTION_MESSAGE);
  // After a save, the answer to "never mind" must not sound as if nothing had been saved.
  response.messageId = hasUnsavedRecord ? 'CANCEL_TRANSACTION' : 'START_AGAIN';
  result.responseType = response;
  result.resource = resource;
  return result;
}

/**
 * After "make it for Helen", a task to call Gerard is one to call Helen. If the subject also names Gerard's company, it
 * then names hers. `before` is the record before this change.
 */
export function renameInSubject(row: Row, before: Row, request: BotQueryRequest, correction: BotQueryRequest): void {
  const { mentionedNames, parentRecordName } = request;
  const [newName] = correction.mentionedNames;
  const contact = row.get('PrimaryContactId');
  // "Link it to Mallow Creamery" doesn't say whom to call instead.
  if (correction.changedField === 'Account' || (contact && contact === before.get('PrimaryContactId'))) return;
  const subject: unknown = row.get('Subject');
  const people = mentionedNames.filter((name) => !isCompany(name));
  const isPersonAtCompany = people.length === 1 && mentionedNames.length === 2 && !(newName && isCompany(newName));
  if ((mentionedNames.length !== 1 && !isPersonAtCompany) || parentRecordName || typeof subject !== 'string') return;
  request.mentionedNames = mentionedNames.map((name) => {
    if (!isCompany(name)) return newName ?? name;
    // "Ask Gerard about the order for Kerrigan" names another company than his.
    if (isOf(row, name.value) || !isOf(before, name.value)) return name;
    return isPersonAtCompany ? { ...name, value: row.get('AccountName') ?? name.value } : (newName ?? name);
  });
  const newNames = request.mentionedNames.map(({ value }) => String(value));
  const rename = (text: string, { value }: FullMatch, index: number) =>
    text.replace(String(value), () => newNames[index] ?? '');
  row.put('Subject', mentionedNames.reduce(rename, subject));
}

/** Changes the new record as in "make it Thursday", and asks for confirmation again. */
export async function correct(
  pending: BotConversation,
  { request: correction }: BotConversation,
): Promise<BotQueryResult> {
  const { request, response } = pending;
  const row = response.getRows()?.rows[0];
  const before = row?.copy();
  const handler = getCreateHandler();
  if (correction.parentRecordName) correction.mentionedNames = matchesOf(correction.values, BotEntity.VK_RECORD_NAME);
  await findNewOwner(correction);
  let isChanged = false;
  if (row && before && !response.child) {
    const { values } = request;
    await handler.initConversation(row);
    try {
      isChanged =
        (await changeTimeInSubject(row, request, correction)) ||
        (await applyRequestedChanges(row, correction, handler.layoutFields));
    } finally {
      if (!isChanged) {
        handler.resetConversation();
        row.setCurrentValues(before.currentValues);
        request.values = values;
      }
    }
  }
  // "For Dunmore" only says which Declan to call, even if the app knows none there.
  const isWhere = request.unlinkedNames.length > 0 && correction.mentionedNames.every(isCompany);
  if (correction.newOwner || correction.mentionedNames.length > 0) request.unlinkedNames = correction.unlinkedNames;
  if (row && before && isChanged && !isWhere) renameInSubject(row, before, request, correction);
  if (!isChanged) {
    pending.hasRefusedCorrection = true;
    const words = correction.newValueText ?? correction.utterance;
    return row ? refuseChanges(row, correction, words) : createNotUnderstood([words]);
  }
  BotConversationHandler.getInstance().resetConversation();
  return handleCreateConversationConfirmation(request);
}

/** After "call Declan" and "Roche", puts the whole name into the subject, even if several people have this name, too. */
export async function completeName(
  { request, response }: BotConversation,
  firstName: string,
  answer: string,
): Promise<BotQueryResult> {
  const name = foldText(answer).startsWith(foldText(`${firstName} `)) ? answer : `${firstName} ${answer}`;
  const row = response.getRows()?.rows[0];
  const subject: unknown = row?.get('Subject');
  request.unlinkedNames = [name];
  request.mentionedNames = request.mentionedNames.map((each) =>
    each.value === firstName ? { ...each, value: name } : each,
  );
  if (row) await getCreateHandler().initConversation(row);
  if (typeof subject === 'string')
    row?.put(
      'Subject',
      subject.replace(firstName, () => name),
    );
  BotConversationHandler.getInstance().resetConversation();
  return handleCreateConversationConfirmation(request);
}

/** Whether the user says when a new record is due, as in "due Friday". "Tasks on Friday" are others. */
export const isDueDate = (
  { method, resource, botResource, values }: BotQueryRequest,
  newResource: string | undefined,
): boolean =>
  method !== 'CREATE' &&
  resource !== undefined &&
  resource === newResource &&
  botResource?.isSingular === true &&
  valuesOf(values, BotEntity.DATE_ENTITY).length > 0;

/** Shows the new record again, and asks for confirmation. */
async function confirmAgain({ request }: BotConversation, row: Row): Promise<BotQueryResult> {
  await getCreateHandler().initConversation(row);
  BotConversationHandler.getInstance().resetConversation();
  return handleCreateConversationConfirmation(request);
}

/** Handles the reply to "save it?": saves the record, discards it, or corrects it. */
export async function handleConfirmCommitCreateResponse(
  pending: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult | undefined> {
  const { userSelection, recordName, index, values, resource } = reply.request;
  if (userSelection?.yes_no === 'YES') {
    const { hasRefusedCorrection, response } = pending;
    const row = response.child ? undefined : response.getRows()?.rows[0];
    // After "make it Monday", and "“Monday” isn’t clear here", the user may agree to Monday.
    return hasRefusedCorrection && row ? confirmAgain(pending, row) : handleConfirmCommitCreateYesResponse(pending);
  }
  if (userSelection?.yes_no === 'NO') return abandon(pending.request);
  // "The fifth" is a day here, and "no, 3" a time, not a record of a list.
  const isListed = index >= 0 && valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.TIME_ENTITY).length === 0;
  const isAboutOthers = resource && !isDueDate(reply.request, pending.response.resource);
  return isAboutOthers || recordName || isListed ? undefined : correct(pending, reply);
}

/** Handles the reply after a failed save. */
export const handleConfirmCommitCreateNoResponse = handleConfirmCommitCreateResponse;
