import { DataManagerFactory } from '../../data/manager/dataManagerFactory.ts';
import { hasAccessPermission } from '../../definition/user/recordRights.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { ScriptProcessorFactory } from '../../scripting/events/scriptProcessor.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import {
  ConfirmCommitCreateUserAction,
  ConfirmContextUserAction,
  CreateUserAction,
  EditUserAction,
  PromptUserAction,
} from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, handleConversation } from '../conversation/conversationHandler.ts';
import { readCreateFields } from '../conversation/create/createFields.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { getFollowUpAction } from '../conversation/create/followUpActions.ts';
import { initiateCreateConversation } from '../conversation/create/questions.ts';
import { applyRequestedChange } from '../conversation/create/requestedChanges.ts';
import { fillFromUtterance } from '../conversation/create/saidValues.ts';
import { attachSuggestionRows } from '../conversation/suggestions.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';
import { applyContext } from './applyContext.ts';
import { isChildCreateSupportedConversationally, setCreateOrEditUserActions } from './forms.ts';
import { findOwnerByName } from './guess.ts';
import { handleRetryPrompt, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { fetchDetailByPrimaryKey, unknownRequest } from './queries.ts';
import { chooseFromList, contextRequestOf, getContextResource, performOnlyContextQuery } from './related.ts';
import { onlyRow } from './rows.ts';
import { processBotQueryRequestForContext } from './search.ts';
import { getRequestQuery } from './words.ts';

const { PROMPT, CONFIRM_CONTEXT, CONFIRM_COMMIT_CREATE } = BotUserActionType;

const log = () => VKCoreLogger.getLogger();

/** Creates a record and runs the scripts for new records of its type. */
export async function createRowWithoutContext(
  resource: string,
  request: BotQueryRequest,
  followUpOf = 'appointments',
): Promise<Row> {
  try {
    const row = await DataManagerFactory.getInstance().createDataManager().createRow(resource, 'edit');
    const originalRow = request.isFollowUp ? BotContextManager.getInstance().getContextRow(followUpOf) : undefined;
    const action = originalRow && getFollowUpAction(followUpOf, resource);
    const scriptContext = {
      objectName: resource,
      ...(action && { context: { action }, navigationRowStack: [undefined, originalRow] }),
    };
    if (isConversationCreateEnabled(resource)) {
      await BotCreateConversationHandler.getInstance().initializeCreateConversation(row, request);
    }
    const processor = ScriptProcessorFactory.getScriptProcessor(
      resource,
      row,
      'onCreate',
      resource,
      undefined,
      -1,
      undefined,
      scriptContext,
    );
    return await processor.process();
  } catch (error) {
    log().error('createRowWithoutContext Error: ', error);
    const message = `Unable to create new row for resource ${resource}`;
    throw new ResourceError(VKCoreErrorCode.BOT_CREATE_ROW_ERROR, message, error, resource);
  }
}

/** Starts to create a record: with questions if the company has enabled them, otherwise in the form. */
export async function handleCreateAction(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  contextResource?: string,
): Promise<BotQueryResult> {
  const { resource } = request;
  if (!resource) throw unknownRequest();
  result.resource = resource;
  const row = await createRowWithoutContext(resource, request);
  if (contextResource) await applyContext(resource, row, contextResource);
  if (isConversationCreateEnabled(resource)) {
    return initiateCreateConversation(row, request, result, answer, contextResource);
  }
  const type = row.getDefinition().getTypeDefinition();
  await fillFromUtterance(row, answer, (name) => type.getAttribute(name) !== undefined);
  result.setRows(resource, onlyRow(row));
  setCreateOrEditUserActions(request.method, resource, result);
  return result;
}

/**
 * Returns a copy of the record for a new item, so that other changes to the record don't save an unfinished item.
 * Fetches the whole record if it comes from a list without this child collection.
 */
async function copyWithItems(row: Row, child: string): Promise<Row> {
  if (row.getDefinition().children.has(child)) return row.copy();
  const wholeRecord = await fetchDetailByPrimaryKey(row._getResourceName(), row.getPrimaryKeyValue());
  return wholeRecord?.rows[0] ?? row.copy();
}

/** Returns the values that the form should already contain, including those that the record's scripts calculate. */
async function readChanges(row: Row, answer: IBotResponse): Promise<Readonly<Record<string, unknown>>> {
  const changedRow = row.copy();
  await applyRequestedChange(changedRow, answer, await readCreateFields(row, '', -1));
  const changes = Object.entries(changedRow.getChanges());
  return Object.fromEntries(changes.flatMap(([name, change]) => ('value' in change ? [[name, change.value]] : [])));
}

/** Matches requests such as "move it to Friday". Without a new value, a date only says which record to edit. */
const newValuePattern =
  /\s(?:to|until|as)\s|\b(?:make|move|set|put|push|shift|reschedule)\s+(?:it|this|that)\s|\b(?:complete|finish)\s+(?:it|this|that)\b/i;

/**
 * Whether a request such as "move it to Friday" refers to the record above a repeated question, and not to the unsaved
 * record that the question is about. "Make it Friday" still changes the unsaved one.
 */
export async function changesRecordAbove(answer: IBotResponse, { method }: BotQueryRequest): Promise<boolean> {
  const row = BotConversationHandler.getInstance().recordAbove;
  // An unsaved task, for example, has no "their phone number".
  if (row && method === 'UPDATE' && /\b(?:his|her|their)\b/i.test(answer.query)) return true;
  const verbs = /\b(?:move|reschedule|postpone|push|shift|mark|complete|finish) (?:it|this|that)\b/i;
  if (!row || method !== 'UPDATE' || !verbs.test(answer.query)) return false;
  return Object.keys(await readChanges(row, answer)).length > 0;
}

/** Continues with the record to edit, or the one that gets a new note or file. */
async function continueWithParent(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  row: Row,
): Promise<BotQueryResult> {
  const { resource = '', child, method } = request;
  result.resource = resource;
  result.child = child;
  result.setAllRows(new Map([[resource, onlyRow(row)]]));
  const asksForFields = isConversationCreateEnabled(resource) && isChildCreateSupportedConversationally(child);
  if (method === 'CREATE' && child && asksForFields) {
    const parent = await copyWithItems(row, child);
    await BotCreateConversationHandler.getInstance().initializeCreateConversation(parent, request);
    if (request.noteText) BotCreateConversationHandler.getInstance().putFieldValue('NoteTxt', request.noteText);
    return initiateCreateConversation(parent, request, result, answer);
  }
  setCreateOrEditUserActions(method, resource, result, child);
  if (result.userAction instanceof EditUserAction && newValuePattern.test(answer.query)) {
    result.userAction.changes = await readChanges(row, answer);
  }
  if (request.noteText && child && result.userAction instanceof CreateUserAction) {
    const createConversation = BotCreateConversationHandler.getInstance();
    const parent = await copyWithItems(row, child);
    await createConversation.initializeCreateConversation(parent, request);
    createConversation.putFieldValue('NoteTxt', request.noteText);
    createConversation.resetConversation();
    result.setRows(resource, onlyRow(parent));
    result.userAction.isPrepared = true;
  }
  return result;
}

/** Finds the record to edit, or the one that gets a new child item such as a note or file. */
export async function resolveParentRowForCreateOrEdit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const found = await processBotQueryRequestForContext({ request, answer, result });
  const rows = found?.getRows();
  if (found && rows?.rows[0] && rows.rows.length === 1) {
    log().info('Context query resulted in one rec. Will be used as new context');
    BotContextManager.getInstance().setContextByResponse(found, request);
    return continueWithParent(answer, request, result, rows.rows[0]);
  }
  if (found) return found;
  if (request.canGuessBotResource) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  log().info('Context query resulted in zero rec.');
  result.setRows(request.resource ?? '', new CollectionOfRows());
  return handleRetryPrompt(request, result, answer);
}

export function handleConfirmContextForChild(
  row: Row,
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
): BotQueryResult {
  const { resource, child } = request;
  log().info(
    `Prompting for user to confirm if create should be performed in the context of the current row${resource}`,
  );
  const key = row.getPrimaryKeyValue();
  const action = new ConfirmContextUserAction(CONFIRM_CONTEXT);
  result.userAction = Object.assign(action, { contextResource: resource, key, resource, child, row });
  result.child = child;
  result.resource = resource;
  return handleConversation(new BotConversation(request, result, answer), CONFIRM_CONTEXT);
}

/** Asks which record to edit, or which one gets the new child item. */
async function askForRecord(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const { resource, method } = request;
  log().info(`Prompting for user to provide more information for ${resource}`);
  const userAction = Object.assign(new PromptUserAction(PROMPT), { getInContext: true });
  Object.assign(result, { userAction, resource, intent: method });
  const turn = new BotConversation(request, result, answer);
  await attachSuggestionRows(turn, resource);
  return handleConversation(turn, PROMPT);
}

/** Adds a note or file to the record that the user names, or to the one in context. */
export async function handleCreateChild(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const knownRows = result.getRows();
  if (knownRows?.rows[0] && knownRows.rows.length === 1)
    return continueWithParent(answer, request, result, knownRows.rows[0]);
  const contexts = BotContextManager.getInstance();
  request.resource ??= contexts.getContextRow() && contexts.getContext()?.response.resource;
  const { resource } = request;
  if (!resource) throw unknownRequest();
  if (getRequestQuery(answer, request) || request.params.length > 0) {
    return resolveParentRowForCreateOrEdit(answer, request, result);
  }
  const row = contexts.getContextRow(resource);
  if (row) return handleConfirmContextForChild(row, request, result, answer);
  return askForRecord(answer, request, result);
}

export function checkForPermissions(request: BotQueryRequest, result: BotQueryResult): boolean {
  const row = result.getRows()?.rows[0] ?? BotContextManager.getInstance().getContextRow(request.resource);
  const operation = result.child ? 'UPDATE' : request.method;
  return row !== undefined && hasAccessPermission(operation, row, request.child);
}

/** Asks for confirmation before saving, when there are no more fields to ask for. */
export function handleCreateConfirmation(request: BotQueryRequest, result: BotQueryResult): BotQueryResult {
  const { resource, child, method } = request;
  if (!checkForPermissions(request, result)) {
    const message = `User does not have access to perform operation${resource}:${child}:${method}`;
    throw new ResourceError(VKCoreErrorCode.PERMISSION_DENIED, message, undefined, resource);
  }
  log().info(`Prompting for user to confirm creation of child: ${child} on resource: ${resource}`);
  const contexts = BotContextManager.getInstance();
  const parentRow = request.isFollowUp ? contexts.getContextRow('appointments') : undefined;
  const action = new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE);
  result.userAction = Object.assign(action, { commitType: method, resource, child, parentRow });
  result.child = child;
  result.resource = resource;
  const row = contexts.getContextRow(resource);
  if (resource && row && !result.getRows()) result.setRows(resource, onlyRow(row));
  return handleConversation(new BotConversation(request, result), CONFIRM_COMMIT_CREATE);
}

/** Handles all requests to create or edit records. */
export async function handleCreateOrEdit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  if (request.child) return handleCreateChild(answer, request, result);
  if (request.method === 'CREATE' && (!request.resource || request.canGuessBotResource)) {
    // The type was guessed from the name of an existing record. It isn't the type of the new one.
    Object.assign(request, { resource: undefined, botResource: undefined });
    result.userAction = new PromptUserAction(PROMPT);
    result.intent = request.method;
    return handleConversation(new BotConversation(request, result, answer), PROMPT);
  }
  if (request.method === 'UPDATE') {
    const contexts = BotContextManager.getInstance();
    const row = contexts.getContextRow(request.resource);
    const isNamed = getRequestQuery(answer, request) !== '' || request.params.length > 0;
    const choice = isNamed ? undefined : await chooseFromList(answer, request, result);
    if (choice) return choice;
    request.resource ??= contexts.getContext()?.response.resource;
    if (row && !isNamed) return continueWithParent(answer, request, result, row);
    if (!request.resource) throw unknownRequest();
    if (!isNamed) return askForRecord(answer, request, result);
    return resolveParentRowForCreateOrEdit(answer, request, result);
  }
  await findOwnerByName(request);
  const contextRequest = contextRequestOf(request);
  if (contextRequest?.utterance) {
    const question = await performOnlyContextQuery(answer, request, contextRequest);
    if (question) return question;
  }
  // If the user has named a customer that doesn't exist yet, the new record doesn't belong to the record in context.
  const isForUnknownCustomer = request.botResource?.context && !contextRequest;
  const contextResource = isForUnknownCustomer ? undefined : getContextResource(contextRequest?.resource, request);
  return handleCreateAction(answer, request, result, contextResource);
}
