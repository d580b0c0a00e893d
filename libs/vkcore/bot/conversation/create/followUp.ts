/*
 * Leads the user from asking for a follow-up to a new record based on a past appointment. The
 * appointment comes from the request's subject or a keyword search, and failing both from the
 * current context or a list of recent ones. A single match is stored in the context manager, and
 * the later steps read it from there instead of receiving it as an argument, so the context has to
 * be set before the type is confirmed. Once the type is known, a cloned request and a fresh result
 * start the create conversation.
 */
import { ResourceError } from '../../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import { BotContextManager } from '../../context/contextManager.ts';
import { BotConversation } from '../../contract/botConversation.ts';
import { BotQueryParam, type BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { BotQueryResult } from '../../contract/botQueryResult.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import {
  ConfirmContextUserAction,
  ConfirmFollowUpTypeUserAction,
  PickOneUserAction,
} from '../../contract/userActions.ts';
import { BotUserActionType } from '../../contract/vocabulary.ts';
import { applyContext } from '../../request/applyContext.ts';
import { createRowWithoutContext } from '../../request/newRow.ts';
import { executeQuery, fetchDetailRow } from '../../request/queries.ts';
import { onlyRow } from '../../request/rows.ts';
import { processBotQueryRequestForContext } from '../../request/search.ts';
import { handleConversation } from '../conversationHandler.ts';
import { initiateCreateConversation } from './questions.ts';

const APPOINTMENTS = 'appointments';
const { PICK_ONE, PICK_ONE_IN_CONTEXT, CONFIRM_CONTEXT, CONFIRM_FOLLOWUP_TYPE } = BotUserActionType;

/**
 * The time bounds are tokens, not dates computed here, so these constants don't freeze the moment
 * at which the module was loaded.
 */
const pastConditions = [new BotQueryParam('ActivityEndDate', 'lt', '[$sysdatetime]')];
/**
 * Both conditions must hold: an appointment that began 31 days ago is left out, even if it ended
 * yesterday.
 */
const recentConditions = [...pastConditions, new BotQueryParam('ActivityStartDate', 'gt', '[$sysdatetime-30D0H0M0S]')];
const latestFirst = [{ attribute: 'ActivityEndDate', direction: 'descending' }];

/** Finds the past appointments that the user describes. Undefined if they haven't described any. */
export async function executeFollowUpKeywordSearch(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer: IBotResponse,
): Promise<CollectionOfRows | undefined> {
  const { furtherProcessing, params, recordName, parent } = request;
  // Undefined differs from an empty collection: handleFollowUp then turns to the context or
  // suggestions, whereas an empty collection is answered as nothing found.
  if (!furtherProcessing && params.length === 0 && !recordName && !parent) return undefined;
  // The search works on a clone because the caller still needs its own resource and params for the
  // follow-up. With furtherProcessing the params are used as they are, without the past condition,
  // so a future appointment can be found here and is only rejected in handleConfirmFollowUpType.
  const search = Object.assign(request.clone(), {
    resource: APPOINTMENTS,
    params: furtherProcessing ? params : [...params, ...pastConditions],
  });
  return (await processBotQueryRequestForContext({ request: search, answer, result })).getRows();
}

/** Lets the user choose from recent appointments. */
export async function handlePrompt(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer: IBotResponse | undefined,
  searchText?: string,
): Promise<BotQueryResult> {
  const page = { resource: APPOINTMENTS, params: recentConditions, sort: latestFirst, limit: 5, isElastic: true };
  const found = await executeQuery(page, result);
  result.resource = APPOINTMENTS;
  result.searchText = searchText;
  result.child = request.child;
  result.intent = request.method;
  result.userAction = Object.assign(new PickOneUserAction(PICK_ONE), { hasSuggestions: true });
  // Without a query result the user is still asked to pick, just with no rows set here.
  if (found) result.setRows(APPOINTMENTS, found);
  return pickAppointment(request, result, answer);
}

function handleConfirmContext(request: BotQueryRequest, result: BotQueryResult, answer?: IBotResponse): BotQueryResult {
  const row = BotContextManager.getInstance().getContextRow(APPOINTMENTS);
  const action = new ConfirmContextUserAction(CONFIRM_CONTEXT);
  const { resource } = request;
  const key = row?.getPrimaryKeyValue();
  result.userAction = Object.assign(action, { contextResource: APPOINTMENTS, key, resource, row });
  // A resource that the result already has is kept.
  result.resource ??= APPOINTMENTS;
  return handleConversation(new BotConversation(request, result, answer), CONFIRM_CONTEXT);
}

/** Determines which appointment the follow-up is for, and what to create. */
export async function handleFollowUp(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer: IBotResponse,
): Promise<BotQueryResult> {
  result.followUp = true;
  const contexts = BotContextManager.getInstance();
  const { resource, subject } = request;
  // "appointments" may just name what is being followed up, so it doesn't settle the new record's
  // type. With "tasks", followUpResource is set and the type question is skipped later.
  if (resource && resource !== APPOINTMENTS) request.followUpResource = resource;
  // The search gets its own result, so that its rows don't end up in the one used for confirming
  // the type.
  const appointments = Object.assign(new BotQueryResult(), { resource: APPOINTMENTS });
  const found = subject ? onlyRow(subject) : await executeFollowUpKeywordSearch(request, appointments, answer);
  if (found) appointments.setRows(APPOINTMENTS, found);
  if (found?.rows.length === 1) {
    // Must come before the next call, which takes no row and reads the appointment from the
    // context.
    contexts.setContextByResponse(appointments, request);
    return handleConfirmFollowUpType(request, result, answer);
  }
  if (found && found.rows.length > 1) return pickAppointment(request, appointments, answer);
  // An empty answer says what wasn't found.
  if (found) return appointments;
  // Reached only if the user described no appointment.
  return contexts.getContextRow(APPOINTMENTS)
    ? handleConfirmContext(request, result, answer)
    : handlePrompt(request, result, answer);
}

function pickAppointment(request: BotQueryRequest, result: BotQueryResult, answer?: IBotResponse): BotQueryResult {
  const turn = Object.assign(new BotConversation(request, result, answer), { contextRequest: request });
  return handleConversation(turn, PICK_ONE_IN_CONTEXT);
}

export async function handleConfirmFollowUpType(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
): Promise<BotQueryResult> {
  const row = BotContextManager.getInstance().getContextRow(APPOINTMENTS);
  if (!row) return handlePrompt(request, result, answer);
  // Only the start counts, so an appointment still in progress is accepted. A start that can't be
  // parsed gives NaN, which is never greater than the current time, and passes too.
  if (Date.parse(String(row.get('ActivityStartDate') ?? '')) > Date.now()) {
    const { BOT_INVALID_FOLLOWUP_APPT_CONTEXT } = VKCoreErrorCode;
    throw new ResourceError(BOT_INVALID_FOLLOWUP_APPT_CONTEXT, 'Appointment is in future.', undefined, APPOINTMENTS);
  }
  if (request.followUpResource) return handleFollowUpCreate(request, result, answer);
  result.userAction = Object.assign(new ConfirmFollowUpTypeUserAction(CONFIRM_FOLLOWUP_TYPE), { row });
  result.resource = APPOINTMENTS;
  result.setRows(APPOINTMENTS, onlyRow(row));
  return handleConversation(new BotConversation(request, result, answer), CONFIRM_FOLLOWUP_TYPE);
}

/** Starts creating the follow-up to the appointment in context: a task, an appointment or a call report. */
export async function handleFollowUpCreate(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
): Promise<BotQueryResult> {
  const resource = request.followUpResource ?? 'tasks';
  const context = BotContextManager.getInstance().getContext(APPOINTMENTS)?.response;
  const row = context?.getRows()?.rows[0];
  if (context && row?.getDefinition().getId().endsWith('Master')) {
    // The follow-up's scripts may need values of the appointment that lists don't contain.
    const fullRecord = await fetchDetailRow(row.currentValues, APPOINTMENTS);
    // If the fetch finds nothing, the list row stays in the context.
    if (fullRecord.rows.length > 0) context.setRows(APPOINTMENTS, fullRecord);
  }
  // Cloned so that the caller's request keeps its own method and resource.
  const createRequest = request.clone();
  createRequest.isFollowUp = true;
  createRequest.method = 'CREATE';
  createRequest.resource = resource;
  const newRow = await applyContext(resource, await createRowWithoutContext(resource, createRequest), APPOINTMENTS);
  // A new result leaves behind the rows and user action of the appointment steps; only child is
  // carried over.
  const createResult = new BotQueryResult();
  createResult.followUp = true;
  createResult.resource = resource;
  createResult.child = result.child;
  return initiateCreateConversation(newRow, createRequest, createResult, answer, APPOINTMENTS);
}
