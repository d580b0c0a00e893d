import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { type BotContext, Mentions, rowsOf } from '../context/mentions.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { fillFromRequest } from '../conversation/create/fillRecord.ts';
import { capitalize } from '../conversation/create/readValue.ts';
import {
  constructBotEntities,
  matchesOf,
  selectEntities,
  textsOf,
  valuesOf,
  withoutDays,
} from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { canBeCalled } from '../language/firstNames.ts';
import { getImpliedParams, meetsImplied } from '../language/params.ts';
import {
  beginsWithOpinion,
  endsWithIt,
  isAboutCall,
  isDefinite,
  isGendered,
  isNeuter,
  isReturn,
} from '../language/pronouns.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { CONTACTS, choose, getPlanned, type Question } from './chooseRecord.ts';
import { companyOf, findVisited, getShownCustomer, isOf } from './currentCustomer.ts';
import { setCreateOrEditUserActions } from './forms.ts';
import { createRowWithoutContext } from './newRow.ts';
import { askForRecord } from './prompts.ts';
import { getContactName, getLatestRows, getSelectedRow, listNumbered, pastTypes, pickLatest } from './references.ts';
import { canHaveRelated, fetchRelated } from './related.ts';
import { findReportedVisits } from './reportedVisit.ts';
import { onlyRow, toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

export const REPORTS = 'callReports';
const TASKS = 'tasks';

/** How long after a call "log it" can still mean this call, if the user has asked about something else since. */
const CALL_TIME = 60 * 60 * 1000;

/** Returns the last call of the conversation if it hasn't been logged. */
export function findEarlierCall(): { readonly person: Row; readonly time: number } | undefined {
  const { answers } = Mentions.getInstance();
  const isCall = ({ response }: BotContext) => response.deviceAction?.action === 'CALL';
  const at = answers.findLastIndex(({ contexts }) => contexts.some(isCall));
  const { contexts = [], createdDate: time = 0 } = answers[at] ?? {};
  const isReport = ({ request, response }: BotContext) =>
    response.resource === REPORTS || (request.method === 'CREATE' && request.resource === REPORTS);
  const isLogged = answers.slice(at + 1).some((each) => each.how === 'saved' && each.contexts.some(isReport));
  const [person] = contexts.flatMap(rowsOf);
  return person && !isLogged && Date.now() - time < CALL_TIME ? { person, time } : undefined;
}

/** Whether "log it" rather means the visit on screen that has begun, unlike "log the call". */
function isAboutVisit({ values }: BotQueryRequest): boolean {
  const isCall = valuesOf(values, BotEntity.LIST_VALUE_ENTITY).includes('Call');
  return !isCall && toInstant(getSelectedRow()?.get('ActivityStartDate')) <= Date.now();
}

/**
 * After a call or message, a report is about that, unless the user has talked to somebody else. Questions in between, such
 * as "what's the deal worth", change nothing about a call.
 */
export function addReportedAction(request: BotQueryRequest): void {
  const { parentRecordName, pronoun, parent } = request;
  const contexts = BotContextManager.getInstance();
  const { action, text, subject } = contexts.getContext()?.response.deviceAction ?? {};
  const isCalled = action === 'CALL' && parent?.getUniqueKey() === contexts.getContextRow()?.getUniqueKey();
  if ((parentRecordName ?? pronoun) && !isCalled) return;
  const earlier = action === 'CALL' ? undefined : findEarlierCall();
  // "Log a call" is about the last one, too, if the conversation is still about that person.
  const isSame = earlier?.person.getUniqueKey() === getShownCustomer()?.getUniqueKey();
  const call = (isCertain(request) || isSame) && !isAboutVisit(request) ? earlier : undefined;
  if (call && canBeCalled(call.person.getPrimaryDisplayAttributeName(), getSpeaker(request))) {
    Object.assign(request, { parent: call.person, reportedAction: 'CALL', reportedTime: call.time });
    return;
  }
  request.reportedAction = action;
  // A message doesn't change whom the conversation is about, but "log it" is about its recipient.
  if (action) request.parent ??= contexts.getContextRow();
  request.reportedTime = action ? contexts.currentSince : undefined;
  request.text ??= text ?? subject;
}

/** Whether a task belongs to a person or company. */
const isWith = (task: Row, owner: Row): boolean =>
  owner._getResourceName() === CONTACTS
    ? task.get('PrimaryContactId') === owner.getPrimaryKeyValue()
    : isOf(task, owner.getPrimaryDisplayAttributeName());

const isCall = (task: Row): boolean => isAboutCall(task.getPrimaryDisplayAttributeName());

/** Returns the open tasks with a person or company that came up last, or otherwise those to call them. */
async function findOpenTasks(owner: Row): Promise<readonly Row[]> {
  const open = await getImpliedParams(TASKS, []);
  const isOpen = (row: Row) => row._getResourceName() === TASKS && meetsImplied(row, open);
  const latest = getLatestRows().filter((row) => isOpen(row) && isWith(row, owner));
  const tasks = pickLatest([...new Map(latest.map((row) => [row.getUniqueKey(), row])).values()]);
  if (tasks.length > 0 || !(await canHaveRelated(TASKS, owner))) return tasks;
  return (await fetchRelated(TASKS, owner)).rows.filter((row) => isOpen(row) && isCall(row));
}

/** After Gerard's tasks, "the call is done" and "move the call to Friday" are about the one to call him. */
export async function findListedCalls({
  request: { method, resource, values },
  answer,
}: Pick<SearchTask, 'request' | 'answer'>): Promise<readonly Row[]> {
  const isDone = valuesOf(values, BotEntity.COMPLETED_ENTITY).length > 0;
  const spoken = matchesOf(constructBotEntities(answer, true), BotEntity.LIST_VALUE_ENTITY);
  const isOfCall = spoken.some(({ value }) => value === 'Call');
  const latest = getLatestRows();
  const isTask =
    isDone ||
    !latest.some((row) => row._getResourceName() === 'appointments' && row.get('ActivityTypeCode') === 'CALL');
  if (method !== 'UPDATE' || !isTask || !isOfCall || resource !== 'appointments') return [];
  const open = await getImpliedParams(TASKS, []);
  const isOpenCall = (row: Row) => row._getResourceName() === TASKS && meetsImplied(row, open) && isCall(row);
  const customer = getShownCustomer();
  // "Remind me to call Una" > "when do I see her" > "do the call today"
  const before = Mentions.getInstance().records.filter((row) => customer && isOf(row, companyOf(customer)));
  const listed = latest.filter(isOpenCall);
  const rows = listed.length > 0 ? listed : before.filter(isOpenCall);
  return [...new Map(rows.map((row) => [row.getUniqueKey(), row])).values()];
}

/**
 * After a task to return Gerard's call, "I've called him back" completes this task. With details, such as what Gerard has
 * said, it remains a report. "I called him, it's done" is always about a task, if there is one. Returns the tasks that the
 * user can mean, and turns the request into that change.
 */
export async function findDoneTasks(
  { request, answer }: Pick<SearchTask, 'request' | 'answer'>,
  owner: Row | undefined,
): Promise<readonly Row[]> {
  const { values, text, meanings, reportedAction } = request;
  const entityName = BotEntity.COMPLETED_ENTITY;
  const [done] = matchesOf(constructBotEntities(answer, true), entityName);
  const hasDetails = text !== undefined || reportedAction !== undefined;
  const isCalled = Boolean(meanings.called);
  // After "what's overdue", which is a task to call him, "I've called him" means this one.
  const isShown = isCalled && owner !== undefined && getLatestRows().some((row) => isCall(row) && isWith(row, owner));
  const isReturned = !hasDetails && (isShown || textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isReturn));
  if (!owner || !(done ?? isReturned)) return [];
  const tasks = await findOpenTasks(owner);
  const calls = tasks.filter(isCall);
  const meant = done && calls.length === 0 ? tasks : calls;
  if (meant.length === 0) return [];
  const match = done ?? { entityName, value: 'completed', originalString: 'back', beginOffset: 0, endOffset: 4 };
  Object.assign(request, {
    method: 'UPDATE',
    resource: TASKS,
    values: { [entityName]: ['completed'], fullEntityMatches: { [entityName]: [match] } },
    newValueText: match.originalString,
    text: undefined,
  });
  return meant;
}

/** Finds the person at a company with whose name a report begins: "log a visit to Dunmore, Helen wants a second oven" */
export async function findInReport({ text = '' }: BotQueryRequest, company: Row | undefined): Promise<Row | undefined> {
  if (company?._getResourceName() !== 'accounts' || !text) return undefined;
  const words = foldText(text);
  const saysSomething = (name: string) =>
    words.startsWith(`${name} `) && beginsWithOpinion(words.slice(name.length + 1));
  const people = (await fetchRelated(CONTACTS, company)).rows;
  const named = people.filter((row) => {
    const name = foldText(row.getPrimaryDisplayAttributeName());
    return [name, name.replace(/ .*/, '')].some(saysSomething);
  });
  return named.length === 1 ? named[0] : undefined;
}

/**
 * Opens the form for a report on an appointment. The app fills it like a report that users open from the appointment.
 * Since it gets the same subject and type, the user's own text is its description.
 */
async function reportOn(appointment: Row, request: BotQueryRequest, result: BotQueryResult): Promise<BotQueryResult> {
  const { resource = '', text } = request;
  const blank = await createRowWithoutContext(resource, request);
  const row = blank.copy();
  // The appointment says more about the time than "this morning" or "no answer".
  const spoken = selectEntities(withoutDays(request.values), ({ entityName }) => entityName !== BotEntity.SHIFT_ENTITY);
  await fillFromRequest(row, Object.assign(request.clone(), { text: undefined, values: spoken }));
  const [subject, type, description] = await Promise.all(
    ['Subject', 'Type', 'Description'].map(async (word) => resolveAttribute(word, resource, await loadEntityMap())),
  );
  const values = Object.entries(row.currentValues).filter(
    ([name, value]) => value !== blank.get(name) && name !== subject && name !== type,
  );
  setCreateOrEditUserActions('CREATE', resource, result);
  const reportValues = {
    ...Object.fromEntries(values),
    ...(text && description && { [description]: capitalize(text) }),
  };
  if (result.userAction) Object.assign(result.userAction, { reportValues });
  result.resource = resource;
  result.setRows(resource, onlyRow(appointment));
  return result;
}

/** Returns the word for somebody with whom a report begins, as in "log the visit, she wants doors". */
export function getSpeaker({ resource, text = '' }: BotQueryRequest): string | undefined {
  const [word] = text.split(/[^\p{L}]/u);
  return resource === REPORTS && isGendered(word) ? word : undefined;
}

/** Whether the user says "log it", which can also be the answer to a question. */
const saysIt = ({ userSelection, resourceOriginalString = '' }: BotQueryRequest): boolean =>
  userSelection?.yes_no === 'YES' || endsWithIt(resourceOriginalString);

/** Whether the user means a certain visit, as in "log it", "log it: they want a quote" and "log the visit". */
const isCertain = (request: BotQueryRequest): boolean =>
  saysIt(request) || textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isDefinite);

/**
 * Returns the report that the user has just saved, if "log the visit, he wants doors" is about the same visit: it adds to the
 * report, and isn't a second one of the same hour.
 */
export function findSavedReport(request: BotQueryRequest): Row | undefined {
  const saved = Mentions.getInstance().isJustSaved ? getSelectedRow() : undefined;
  const { resource, parentRecordName, pronoun, index, values } = request;
  const isNamed = (parentRecordName ?? pronoun) !== undefined || index >= 0;
  if (resource !== REPORTS || saved?._getResourceName() !== REPORTS || isNamed || !isCertain(request)) return undefined;
  const types = valuesOf(values, BotEntity.LIST_VALUE_ENTITY);
  const isCall = saved.get('ActivityTypeCode') === 'CALL' && !saved.get('Location');
  const isSameType = types.length === 0 || types.includes('Call') === isCall;
  return isSameType ? saved : undefined;
}

/** Returns the call or report that "log it" and "log the first one" mean if it's already in the customer's history. */
export function findLogged(request: BotQueryRequest): Row | undefined {
  const { resource, text, index, reportedAction } = request;
  if (resource !== REPORTS || text !== undefined || reportedAction) return undefined;
  const [row] = index >= 0 ? listNumbered(index) : saysIt(request) ? [getSelectedRow()] : [];
  return row && pastTypes.includes(row._getResourceName()) ? row : undefined;
}

/** After "what's next", "log the visit" isn't about that appointment, which hasn't begun, nor about another visit to them. */
export function isStillAhead(request: BotQueryRequest, owner: Row | undefined): boolean {
  const { resource, parentRecordName, reportedAction, pronoun, indexWords } = request;
  // "A report for it" and "for the second one" are about the appointment itself.
  const isNamed = (parentRecordName ?? reportedAction ?? indexWords) !== undefined || isNeuter(pronoun);
  const isHere = owner !== undefined && owner === findVisited();
  if (resource !== REPORTS || !isCertain(request) || isNamed || isHere || request.isContextConfirmed) return false;
  const planned = getPlanned();
  const isSelected = planned.some((row) => row.getUniqueKey() === getSelectedRow()?.getUniqueKey());
  const company = owner && companyOf(owner);
  return isSelected || (company !== undefined && planned.some((row) => isOf(row, company)));
}

/**
 * Reports on the appointment that "log the visit" means. Asks which one it is, or with whom. Undefined if the report is
 * about a meeting that wasn't planned.
 */
export async function reportOnVisit(task: SearchTask, owner: Row | undefined): Question {
  const { request, answer, result } = task;
  const opensForm = !isConversationCreateEnabled(REPORTS);
  if (owner && opensForm && owner._getResourceName() === 'appointments') return reportOn(owner, request, result);
  const reported = opensForm && !request.reportedAction ? await findReportedVisits({ request, answer }, owner) : [];
  const names = await Promise.all(reported.map(getContactName));
  const speaker = getSpeaker(request);
  const visits = reported.filter((_, at) => owner || !speaker || canBeCalled(names[at], speaker));
  const [visit, otherVisit] = visits;
  if (visit && !otherVisit) return reportOn(visit, request, result);
  if (owner) return undefined;
  const question = visit && choose(task, toPage(visits), 'parent');
  if (question) return question;
  // After a refused request to call somebody, "log that call" is about a person whom the app doesn't know.
  return isCertain(request) ? askForRecord(request, result, answer, CONTACTS, 'parent') : undefined;
}
