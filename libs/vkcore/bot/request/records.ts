import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { LAST_APPOINTMENT, NEXT_APPOINTMENT } from '../language/appointments.ts';
import { constructBotEntities, placeEntities, selectEntities, textsOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { getImpliedParams, meetsImplied } from '../language/params.ts';
import { implied, isDefinite, isOfLastList, isOfRest, isPersonal, isPossessive, isThe } from '../language/pronouns.ts';
import { readConditions } from '../transform/params.ts';
import { toNextOrLast } from '../transform/transform.ts';
import { findCanceledVisit } from './canceled.ts';
import {
  ACCOUNTS,
  CONTACTS,
  canBeSubject,
  changesPlan,
  choose,
  getPlanned,
  namedTypes,
  type Question,
} from './chooseRecord.ts';
import { companyOf, customerTypes, getShownCustomer, isOf } from './currentCustomer.ts';
import { findInChat, findOwnerInChat, findRelatedWith, personFirst } from './findInChat.ts';
import { fetchNumbered, findListed, findNumbered, findOne, findOther } from './listedRecords.ts';
import { findTypeOf, findTypes, getContextQueryResponse } from './namedRecords.ts';
import { isCompany, useNumbered } from './owner.ts';
import { getTown, pickInTown } from './pickInTown.ts';
import { askForRecord, handleRetryPrompt } from './prompts.ts';
import { pickNamed, search } from './queries.ts';
import { findDefinite, findOfTypes, getSelectedRow, meets, pickLatest, rememberMentioned } from './references.ts';
import { canHaveRelated, fetchPlanned, fetchRelated } from './related.ts';
import { findListedCalls } from './report.ts';
import { onlyRow, toPage } from './rows.ts';
import { processBotQueryRequestForContext } from './search.ts';
import type { SearchTask } from './searchTask.ts';

/** Finds the record that has what the user asks for, which can belong to the one that they name. */
export async function findSubjectWith(task: SearchTask): Question {
  const question = await findSubject(task);
  const { request } = task;
  const { subject } = request;
  if (question || !subject || (await canBeSubject(request, subject._getResourceName()))) return question;
  // "The address of my next appointment" is that of the customer, and "the second one's phone" that of its contact.
  const related = await findRelatedWith(request, subject, request.child ? namedTypes : personFirst);
  if (!related) return undefined;
  request.subject = undefined;
  return choose(task, related, 'subject');
}

/** Finds the person to call or write to. In a meeting or an opportunity, that's its contact. */
export async function handleDeviceAction(task: SearchTask): Question {
  const question = await findSubject(task);
  const { request, answer, result } = task;
  const { subject } = request;
  const type = subject?._getResourceName();
  const isMeant = type !== undefined && (request.resource !== CONTACTS || type === CONTACTS);
  if (question || !subject || (isMeant && (await canBeSubject(request, type)))) return question;
  const people = (await canHaveRelated(CONTACTS, subject)) ? await fetchRelated(CONTACTS, subject) : undefined;
  // After "call the first one", which calls the contact of a deal, "the next one" is the next deal.
  rememberMentioned(subject, request);
  request.subject = undefined;
  return people?.rows.length ? choose(task, people, 'subject') : askForRecord(request, result, answer, CONTACTS);
}

/** Finds records by their name that are open or still ahead. Questions about a series mean its next appointment. */
export async function findCurrent({ request, answer }: SearchTask): Promise<BotQueryResult | undefined> {
  const params = await getImpliedParams(request.resource ?? '', []);
  if (params.length === 0) return undefined;
  const next = Object.assign(request.clone(), { params });
  const found = await processBotQueryRequestForContext({ request: next, answer, result: new BotQueryResult() });
  const page = found.getRows();
  const named = pickNamed(page?.rows ?? [], request.recordName ?? '');
  const [first, ...others] = named;
  const series = request.isFieldQuery ? first?.get('RecurSeriesId') : undefined;
  const isSeries = series && others.every((row) => row.get('RecurSeriesId') === series);
  page?.setRows(named.slice(0, isSeries ? 1 : undefined));
  return first && found;
}

/** "The meeting with Aoife is done" and "… took an hour" are about the last one that has begun. */
async function findDone({ request, answer }: SearchTask): Promise<BotQueryResult | undefined> {
  const { COMPLETED_ENTITY, SHIFT_ENTITY } = BotEntity;
  const isOver = valuesOf(request.values, SHIFT_ENTITY).some((value) => isObject(value) && value.isOver === true);
  const isDone = request.method === 'UPDATE' && (isOver || valuesOf(request.values, COMPLETED_ENTITY).length > 0);
  // "The visit on Friday took an hour" says which one.
  const hasDay = request.params.some(({ id }) => id === 'ActivityStartDate');
  if (!isDone || hasDay || request.resource !== 'appointments' || request.furtherProcessing) return undefined;
  const last = await toNextOrLast(Object.assign(request.clone(), { values: { fullEntityMatches: {} } }), 'last');
  if (!last) return undefined;
  const params = last.params.map((param) =>
    param.id === 'ActivityEndDate' ? new BotQueryParam('ActivityStartDate', param.operator, param.value) : param,
  );
  const next = Object.assign(last, { params: [...request.params, ...params] });
  const found = await processBotQueryRequestForContext({ request: next, answer, result: new BotQueryResult() });
  // Users can also complete an appointment before it begins, if they name it.
  return found.getRows()?.rows.length || !request.recordName ? found : undefined;
}

/** Whether a request doesn't describe its record, as in "the deal". */
const isOnlyMentioned = ({ recordName, parentRecordName, params, furtherProcessing }: BotQueryRequest): boolean =>
  !recordName && !parentRecordName && params.length === 0 && !furtherProcessing;

/** Finds the records of a type with a name that belong to the customer on screen. */
async function findOfCustomer(type: string, name: string | undefined): Promise<readonly Row[]> {
  const customer = getShownCustomer();
  if (!name || !customer) return [];
  const canHaveAccount = customer._getResourceName() !== ACCOUNTS && (await canHaveRelated(ACCOUNTS, customer));
  const account = canHaveAccount ? (await fetchRelated(ACCOUNTS, customer)).rows[0] : customer;
  const rows = account && (await canHaveRelated(type, account)) ? (await fetchRelated(type, account)).rows : [];
  return pickNamed(rows, name);
}

/** Finds the only record that "the freezer deal" can mean for the customer on screen. */
export async function findOnlyOne({
  resource,
  recordName,
  botResource,
  values,
}: BotQueryRequest): Promise<Row | undefined> {
  const isOne = botResource?.isSingular === true && textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isThe);
  const [row, other] = resource && isOne ? await findOfCustomer(resource, recordName) : [];
  return other ? undefined : row;
}

/** After Kerrigan, "we won the compressor exchange" is about their deal, even if another one has exactly this name. */
const findDealOfCustomer = async (name: string | undefined, types: readonly string[]): Promise<readonly Row[]> =>
  types.includes('opportunities') ? findOfCustomer('opportunities', name) : [];

/** After a call with Nuala, "the delivery date is checked" is about her company's task, even if others have the same. */
async function findTaskOfCustomer(name: string, types: readonly string[]): Promise<readonly Row[]> {
  const tasks = types.includes('tasks') ? await findOfCustomer('tasks', name) : [];
  const open = tasks.length > 0 ? await getImpliedParams('tasks', []) : [];
  return tasks.filter((row) => meetsImplied(row, open));
}

/** Finds the records with the user's name for it that are on screen: a deal of the customer, or those in the last list. */
async function findShown(request: BotQueryRequest): Promise<CollectionOfRows> {
  const { recordName, parent, resource, recordTypes, child, method, isFieldQuery } = request;
  if (!recordName || parent) return toPage([]);
  // "Show Fermoy Fish Market" > "call the fish market"
  const selected = getSelectedRow();
  const type = selected?._getResourceName() ?? '';
  const isCustomer = (resource ? type === resource : recordTypes.includes(type)) && customerTypes.includes(type);
  const same = toPage(selected && isCustomer ? pickNamed([selected], recordName) : []);
  // "Hugh Hayes's number" > "and the one in Tuam"
  pickInTown(same, request, 'subject');
  if (same.rows.length > 0) return same;
  // "And the compressor exchange", but not "show me Mallow"
  const isDeal = !request.botResource && !recordTypes.some((type) => type === ACCOUNTS || type === CONTACTS);
  const isAboutOne = method === 'UPDATE' || isFieldQuery || child !== undefined || isDeal;
  const types = resource ? [resource] : recordTypes;
  const deals = isAboutOne ? await findDealOfCustomer(recordName, types) : [];
  const tasks = method === 'UPDATE' ? await findTaskOfCustomer(recordName, types) : [];
  // "Log a call with Ronan, he wants to move the review" > "move the review to Thursday"
  const customer = types.includes('appointments') && method === 'UPDATE' ? getShownCustomer() : undefined;
  const planned = customer ? pickNamed((await fetchPlanned(customer)).rows, recordName) : [];
  const ofCustomer = [...deals, ...tasks, ...planned];
  const shown = toPage(ofCustomer.length > 0 ? ofCustomer : await findListed(request));
  pickInTown(shown, request, 'subject');
  return shown;
}

/** Finds out which type a name belongs to, if only records of one type can be meant. */
async function addType(request: BotQueryRequest): Promise<void> {
  const { recordName, parent, method, isFieldQuery } = request;
  if (!recordName || request.resource) return;
  if (parent) request.resource = await findTypeOf(parent, request);
  if (request.resource || !(method === 'UPDATE' || isFieldQuery)) return;
  const [type, otherType] = await findTypes(request, 'subject');
  // "What's Hugh's number" is about the same Hugh as "call Hugh".
  if (!otherType && type !== CONTACTS) request.resource = type;
}

/**
 * Finds the call reports on visits of a day that is over. "The visit on Friday took two hours" can be about one that wasn't
 * planned.
 */
async function findReports({ request, answer }: SearchTask): Promise<readonly Row[]> {
  const { DATE_ENTITY, DURATION_ENTITY, VISIT_ENTITY } = BotEntity;
  const names = [DATE_ENTITY, DURATION_ENTITY, VISIT_ENTITY, ...placeEntities];
  const spoken = selectEntities(constructBotEntities(answer, true), ({ entityName }) => names.includes(entityName));
  const [day] = valuesOf(spoken, DATE_ENTITY, DURATION_ENTITY);
  const isOver = isObject(day) && Number(day.endDate) < Date.now();
  if (request.resource !== 'appointments' || !isOver || valuesOf(spoken, VISIT_ENTITY).length === 0) return [];
  const resource = 'callReports';
  const { params, unusableWords } = await readConditions(spoken, { resource, isElastic: true }, await loadEntityMap());
  const { rows } = unusableWords.length > 0 ? toPage([]) : await search({ resource, params });
  const { parent } = request;
  const isWith = (row: Row) =>
    !parent ||
    row.get('PrimaryContactId') === parent.getPrimaryKeyValue() ||
    isOf(row, parent.getPrimaryDisplayAttributeName());
  return rows.filter(isWith);
}

/** Returns what else a request can mean if no record has the description: an earlier record, or an empty answer. */
async function answerNotFound(
  task: SearchTask,
  resource: string,
  found: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const { request, answer } = task;
  const { parent } = request;
  // After a question about somebody without deals, "we won the deal" means the last one of their company. Otherwise the user
  // has to say which one.
  // "They can't make it on Tuesday"
  const isCanceled = isPossessive(request.pronoun) && valuesOf(request.values, BotEntity.CANCELED_ENTITY).length > 0;
  if (request.method === 'UPDATE' && request.pronoun && (isCanceled || isOnlyMentioned(request))) {
    const company = parent && companyOf(parent);
    const last = findOfTypes([resource])?.rows ?? [];
    const isOfOther =
      request.params.length > 0 ||
      isPersonal(request.pronoun) ||
      (Boolean(company) && !last.every((row) => isOf(row, company)));
    request.parent = undefined;
    return last.length > 0 && !isOfOther
      ? choose(task, toPage(last), 'subject')
      : askForRecord(request, new BotQueryResult(), answer, resource, 'subject', last);
  }
  // "When do I see Gerard" > "call Ana" > "when is the visit" is still about Gerard's.
  if (request.isFieldQuery && isDefinite(request.pronoun) && isOnlyMentioned(request)) {
    const last = findOfTypes([resource])?.rows ?? [];
    const company = parent && companyOf(parent);
    if (last.length > 0 && last.every((row) => company && isOf(row, company)))
      return choose(task, toPage(last), 'subject');
  }
  // Without an appointment, a note about "our meeting with Kerrigan" is for this customer.
  const isForParent = request.child && parent && (await canBeSubject(request, parent._getResourceName()));
  return isForParent ? choose(task, onlyRow(parent), 'subject') : found;
}

/** "We lost the deal with Galway Bakehouse" is about their open deal, and "reopen the deal" about a closed one. */
async function pickOpen(rows: readonly Row[], { values }: BotQueryRequest, resource: string): Promise<readonly Row[]> {
  const open = await getImpliedParams(resource, []);
  const target = { resource, isElastic: true, isNew: true };
  const { params } = await readConditions(values, target, await loadEntityMap());
  const isReopened = params.some((param) => open.some(({ id, value }) => id === param.id && value === param.value));
  const picked = rows.filter((row) => meets(row, open) !== isReopened);
  return picked.length > 0 ? picked : rows;
}

/**
 * Returns the appointment ahead that came up in the conversation, if "he can do Monday" is about that: it's with this person, or
 * with nobody else at their company.
 */
function findPlannedWith({ method, resource, parent, ...request }: BotQueryRequest): Row | undefined {
  const isMentioned = !request.recordName && request.params.length === 0 && !request.furtherProcessing;
  if (method !== 'UPDATE' || resource !== 'appointments' || parent?._getResourceName() !== CONTACTS || !isMentioned)
    return undefined;
  const isWith = (row: Row) =>
    (row.get('PrimaryContactId') ?? parent.getPrimaryKeyValue()) === parent.getPrimaryKeyValue();
  const [planned, other] = getPlanned().filter((row) => isOf(row, companyOf(parent)) && isWith(row));
  return other ? undefined : planned;
}

/** Searches for the record that the user describes by its type and its name, owner or conditions. */
async function findDescribed(task: SearchTask, resource: string): Question {
  const { request, answer, result } = task;
  const { recordName, parent, params, furtherProcessing, method, isFieldQuery } = request;
  const planned = findPlannedWith(request);
  if (planned) return choose(task, onlyRow(planned), 'subject');
  const isOnlyNamed = recordName && !furtherProcessing && params.length === 0;
  const found =
    (await findDone(task)) ??
    (isOnlyNamed && (method === 'UPDATE' || isFieldQuery) ? await findCurrent(task) : undefined) ??
    (await processBotQueryRequestForContext(task));
  const rows = found.getRows();
  // During an appointment, "where's my next one" is about the one after it.
  const ahead = rows?.rows.filter((row) => toInstant(row.get('ActivityStartDate')) > Date.now()) ?? [];
  // "When's the quote review in Killarney" isn't about one that is over.
  const isPlanned = isFieldQuery && request.tense !== 'past';
  if ((furtherProcessing?.key === NEXT_APPOINTMENT || isPlanned) && ahead.length > 0) rows?.setRows(ahead);
  // Deals were searched by the town of their account.
  const isTownSearched = params.some(({ words }) => words !== undefined && words === getTown(request));
  if (rows && recordName && !isTownSearched) pickInTown(rows, request, 'subject');
  if (method === 'UPDATE') rows?.setRows([...(await pickOpen(rows.rows, request, resource))]);
  if (recordName && parent) {
    rows?.setRows([...pickNamed(rows.rows, recordName)]);
    found.searchText = `${recordName}, ${parent.getPrimaryDisplayAttributeName()}`;
    if (!rows?.rows.length) return handleRetryPrompt(request, found, answer, 'subject');
  }
  if (rows && (method === 'UPDATE' || isFieldQuery)) rows.setRows([...pickLatest(rows.rows)]);
  result.paginationKey = found.paginationKey;
  if (rows?.rows.length) return choose(task, rows, 'subject');
  const reports = await findReports(task);
  return reports.length > 0 ? choose(task, toPage(reports), 'subject') : answerNotFound(task, resource, found);
}

/**
 * "Move the last appointment to Friday" is about the last list, because what's over can't be moved. Turns the request into
 * one for the last record of the list.
 */
function isLastOfList(request: BotQueryRequest): boolean {
  const { furtherProcessing, recordName, parentRecordName, parent } = request;
  const isLast = furtherProcessing?.key === LAST_APPOINTMENT && !(recordName ?? parentRecordName ?? parent);
  if (!isLast || !changesPlan(request)) return false;
  Object.assign(request, { index: LAST, furtherProcessing: undefined, params: [] });
  return true;
}

/** Finds the record that the request is about. */
export async function findSubject(task: SearchTask): Question {
  const { request } = task;
  if (request.subject) return undefined;
  if (request.index >= 0 || isLastOfList(request)) return findNumbered(task);
  if (request.placeOfListed ?? (request.recordName && isOfLastList(request.pronoun))) return findOne(task);
  const shown = await findShown(request);
  if (shown.rows.length > 0) return choose(task, shown, 'subject');
  const calls = await findListedCalls(task);
  if (calls.length > 0) return choose(task, toPage(calls), 'subject');
  await addType(request);
  const canceled = await findCanceledVisit(request);
  if (canceled) return choose(task, onlyRow(canceled), 'subject');
  const { resource, recordName, params, furtherProcessing, parent } = request;
  // "What do I have on Friday" > "move the Galway visit to Monday"
  const isOnlyDescribed = resource && params.length > 0 && !(recordName ?? parent ?? furtherProcessing);
  const [listed, otherListed] = isOnlyDescribed ? findDefinite(implied.the, resource, params) : [];
  if (listed && !otherListed) return choose(task, onlyRow(listed), 'subject');
  if (recordName && !resource) return getContextQueryResponse(task, 'subject', recordName);
  const isDescribed = recordName || params.length > 0 || furtherProcessing || parent;
  return resource && isDescribed ? findDescribed(task, resource) : findInChat(task);
}

/** Finds the record with a number to which others belong, as in "the second one's contacts". */
async function findNumberedOwner(request: BotQueryRequest): Promise<boolean> {
  const { method, resource, deviceAction, isFieldQuery, index } = request;
  const isList = method === 'GET' && resource !== undefined && !deviceAction && !isFieldQuery;
  const [owner, other] = isList && index >= 0 ? await fetchNumbered(request) : [];
  if (!owner || other || !(await canHaveRelated(resource ?? '', owner))) return false;
  Object.assign(request, { parent: owner, index: -1 });
  return true;
}

/** Finds the customer or person to whom the requested records belong, if the user refers to one. */
export async function performOnlyContextQuery(task: SearchTask): Question {
  const { request } = task;
  const { parentRecordName, pronoun = request.textPronoun, resource, parent, subject } = request;
  if (parent || subject) return undefined;
  if (isOfRest(request.pronoun)) return findOther(task);
  if (await findNumberedOwner(request)) return undefined;
  if (request.method === 'CREATE' && !request.child) {
    const numbered = await useNumbered(request, request.numbersInText);
    // "A task for the second one"
    if (request.index >= 0) [request.parent] = await fetchNumbered(request);
    // "Remind me to call the second one"
    else if (!parentRecordName) request.parent = numbered;
    if (request.parent) return undefined;
  }
  // After a deal of another customer, "a task for the compressor deal at Mallow Creamery" is for the latter.
  const isOfOther = request.otherParents.some(isCompany);
  const deals =
    request.method === 'CREATE' && !isOfOther ? await findDealOfCustomer(parentRecordName, request.parentTypes) : [];
  if (deals.length > 0) return choose(task, toPage(deals), 'parent');
  if (parentRecordName) return getContextQueryResponse(task, 'parent', parentRecordName);
  if (!pronoun || !resource) return undefined;
  return findOwnerInChat(task, pronoun, resource);
}
