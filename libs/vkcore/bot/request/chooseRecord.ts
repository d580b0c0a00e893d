import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { toInstant } from '../../util/dates.ts';
import { Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { findMainDate } from '../conversation/create/newDates.ts';
import { findRequestForTime, findUnusableValues } from '../conversation/create/spokenValues.ts';
import { textsOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { isAnyNumber, isNeuter } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { companyOf, isOf } from './currentCustomer.ts';
import { findCommonOwner, getLists, getSelectedRow, listNumbered, pastTypes, rememberMentioned } from './references.ts';
import type { SearchTask } from './searchTask.ts';
import { logBotUsage } from './usage.ts';

export type Role = BotConversation['role'];

/** A question for the user. Undefined if the record is found, and is in the request. */
export type Question = Promise<BotQueryResult | undefined>;

export const ACCOUNTS = 'accounts';
export const CONTACTS = 'contacts';
/** Users move appointments to a day or a week, in milliseconds. */
const MAX_DAYS = 7 * 24 * 60 * 60 * 1000;
/** Types that people call by their names, if the assistant service doesn't know which types a name can belong to. */
export const namedTypes = [ACCOUNTS, CONTACTS, 'opportunities'];

/** Asks which of several records the user means. The request continues with the chosen one. */
export function askWhich(task: SearchTask, resource: string, rows: CollectionOfRows, role: Role): BotQueryResult {
  const { request, answer, result } = task;
  logBotUsage(resource, UsageAction.BOT_PICKONE);
  Object.assign(result, { resource, responseType: undefined });
  result.setAllRows(new Map([[resource, rows]]));
  const turn = Object.assign(new BotConversation(request, result, answer), { contextRequest: request, role });
  const parent = findCommonOwner(rows.rows);
  const question = handleConversation(turn, BotUserActionType.PICK_ONE_IN_CONTEXT);
  // Users can ask for the customer's "leads" instead of answering.
  const lists = BotMultiRowContextHandler.getInstance();
  if (parent) lists.setContextByResponse(result, Object.assign(request.clone(), { parent }));
  return question;
}

/** Puts the only one of the records into the request, or asks which one the user means. */
export function choose(task: SearchTask, rows: CollectionOfRows, role: Role): BotQueryResult | undefined {
  const [first, other] = rows.rows;
  if (!first || other) return askWhich(task, first?._getResourceName() ?? '', rows, role);
  task.request[role] = first;
  if (role === 'parent') rememberMentioned(first, task.request);
  return undefined;
}

/**
 * After appointments and tasks, "mark the second one as done" means the task. "The second one is done" can be the appointment
 * if it's over.
 */
function isListedTask({ values, resource, index, tense }: BotQueryRequest): boolean {
  const isOver = (row: Row) =>
    row.get('StatusCode') !== 'COMPLETE' && toInstant(row.get('ActivityEndDate')) < Date.now();
  if (index >= 0 && tense === 'past' && listNumbered(index).some(isOver)) return false;
  const isListed = !getSelectedRow() && getLists().some((list) => list.resource === 'tasks' && list.getRows()?.rows[0]);
  return isListed && !resource && valuesOf(values, BotEntity.COMPLETED_ENTITY).length > 0;
}

/** Fields that the user asks about before an appointment. */
const planFields: readonly string[] = ['StartDate', 'EndDate', 'Duration', 'Location'];

/** Returns the appointments ahead that came up in the conversation. */
export function getPlanned(): readonly Row[] {
  const isPlanned = (row: Row) => toInstant(row.get('ActivityStartDate')) > Date.now() && !row.get('CallReportId');
  const rows = Mentions.getInstance().records.filter((row) => row._getResourceName() === 'appointments');
  // The latest version of each, which may no longer be ahead
  const latest = rows.filter((row, at) => rows.findIndex((each) => each.getUniqueKey() === row.getUniqueKey()) === at);
  return latest.filter(isPlanned);
}

/** Returns the appointments ahead that came up before the selected report or past call, and are with the same customer. */
export function getPlannedBefore(report = getSelectedRow()): readonly Row[] {
  const company = report && pastTypes.includes(report._getResourceName()) && companyOf(report);
  return company ? getPlanned().filter((row) => isOf(row, company)) : [];
}

/**
 * Whether a request is about something ahead: "move it to Friday" and "it'll take two hours" never mean the report that was
 * saved before. Nor do "when is it" and "it's on Friday now" after an appointment and a report on a call about it, unlike
 * "it took an hour" and "no, yesterday".
 */
export function isAhead(request: BotQueryRequest): boolean {
  const { method, resource, tense, values, requestedFields, changedField } = request;
  if (pastTypes.includes(resource ?? '')) return false;
  const isChange = method === 'UPDATE';
  if (isChange && tense === 'ahead') return true;
  const { DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY } = BotEntity;
  // "She's coming, too" > "add her"
  if (isChange && changedField === 'Guests') return getPlannedBefore().length > 0;
  const isTimed = isChange
    ? valuesOf(values, DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY).length > 0
    : requestedFields.some(({ id }) => planFields.includes(id));
  // Reports are about the past, so "it's on Monday now" never means the last one.
  return isTimed && tense !== 'past' && (tense === 'present' ? getPlanned() : getPlannedBefore()).length > 0;
}

/** Whether the user changes when something takes place, or cancels it. "The last one" is then still ahead. */
export function changesPlan({ method, values }: BotQueryRequest): boolean {
  const { CANCELED_ENTITY, DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY } = BotEntity;
  const changes = valuesOf(values, CANCELED_ENTITY, DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY);
  // "It took an hour"
  return method === 'UPDATE' && changes.some((value) => !isObject(value) || value.isOver !== true);
}

/**
 * Whether "push it back a week" can be about an appointment that came up before the selected deal. After "when does it close",
 * it's the deal's closing date.
 */
function movesOther(request: BotQueryRequest): boolean {
  const selected = getSelectedRow();
  const company = selected?._getResourceName() === 'opportunities' ? companyOf(selected) : undefined;
  const { requestedFields = [] } = Mentions.getInstance().selected?.contexts[0]?.request ?? {};
  const isAsked = requestedFields.some(({ id }) => id === 'CloseDate');
  // "Close it in January" names the field.
  const namesField = (request.changedField ?? textsOf(request.values, BotEntity.VK_STANDARD_FIELDS)[0]) !== undefined;
  // Only deals move to "July".
  const isMonth = valuesOf(request.values, BotEntity.DURATION_ENTITY).some(
    (period) => isObject(period) && Number(period.endDate) - Number(period.startDate) > MAX_DAYS,
  );
  const isUnclear = !isAsked && !namesField && !isMonth && isNeuter(request.pronoun) && changesPlan(request);
  return isUnclear && Boolean(company) && getPlanned().some((row) => isOf(row, company));
}

/** Words for the date of any record, as in "when is it" and "when is it due" */
export const mainDateWords: readonly string[] = ['StartDate', 'DueDate'];

/** Whether a record of this type can have what the user wants to see, change or use. */
export async function canBeSubject(request: BotQueryRequest, resource: string): Promise<boolean> {
  const { child, deviceAction, requestedFields, fieldWords } = request;
  // Companies have a phone number, but no mobile number.
  const changedField = request.changedField && isAnyNumber(fieldWords) ? 'PhoneNumber' : request.changedField;
  if (resource === 'appointments' && isListedTask(request)) return false;
  if (pastTypes.includes(resource) && isAhead(request)) return false;
  // After "when did I last talk to Eoin", "move it to Friday" isn't about that call, even without an appointment.
  if (resource === 'interactions' && changesPlan(request) && request.tense !== 'past') return false;
  if (resource === 'opportunities' && movesOther(request)) return false;
  const type = (await MetadataProvider.getInstance()).findType(resource);
  if (child && !type?.children.has(child)) return false;
  if (deviceAction?.attributes && !deviceAction.attributes.some((name) => type?.getAttribute(name))) return false;
  // "Mark it as done" can't mean an account. "Make it 11" can mean a task whose subject has a time.
  const isChange = request.newValueText !== undefined && !changedField;
  const selected = getSelectedRow();
  const isTimed = selected?._getResourceName() === resource && findRequestForTime(selected) !== undefined;
  const text = isTimed ? selected.getPrimaryDisplayAttributeName() : undefined;
  if (isChange && (await findUnusableValues(resource, { values: request.values, text })).length > 0) return false;
  const map = await loadEntityMap();
  const words = [...requestedFields.map(({ id }) => id), ...(changedField ? [changedField] : [])];
  const attributes = await Promise.all(words.map((word) => resolveAttribute(word, resource, map)));
  // "When is it" is also about the date of the selected task or deal, which have no start.
  const isUntimed = (await resolveAttribute('StartDate', resource, map)) === undefined;
  const isDated =
    isUntimed && selected?._getResourceName() === resource && (await findMainDate(selected)) !== undefined;
  return words.every((word, index) => attributes[index] !== undefined || (isDated && mainDateWords.includes(word)));
}
