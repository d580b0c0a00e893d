import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import { BotQueryParam, BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { NEXT_APPOINTMENT } from '../language/appointments.ts';
import { matchesOf, placeEntities, textsOf, valuesOf, withoutDays } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { getImpliedParams } from '../language/params.ts';
import { asksWhat, isAfter, isAfterIt, isNextOne, isWith } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { readConditions } from '../transform/params.ts';
import { itemAt } from '../transform/selection.ts';
import { toNextOrLast } from '../transform/transform.ts';
import { ACCOUNTS, CONTACTS, canBeSubject, changesPlan, choose, type Question } from './chooseRecord.ts';
import { fetchGuests } from './guests.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { fetchAllPages } from './pages.ts';
import { pickInTown } from './pickInTown.ts';
import { dateOf } from './plannedDay.ts';
import { promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { MAX_COMPARED, pickNamed, search, searchName } from './queries.ts';
import { getContactName, getLists, getSelectedRow, getShownSingly, listNumbered, pastTypes } from './references.ts';
import { toPage } from './rows.ts';
import { processBotQueryRequestForContext } from './search.ts';
import type { SearchTask } from './searchTask.ts';

const APPOINTMENTS = 'appointments';
const startAttribute = 'ActivityStartDate';

const startOf = (row: Row): number => toInstant(row.get(startAttribute)) || 0;
const byStart = (one: Row, other: Row): number => startOf(one) - startOf(other);

const findLatest = (rows: readonly Row[], dateAttribute = startAttribute): Row | undefined => {
  const dateOf = (row: Row | undefined) => toInstant(row?.get(dateAttribute)) || 0;
  return rows.reduce<Row | undefined>((last, row) => (dateOf(row) >= dateOf(last) ? row : last), undefined);
};

/**
 * Returns the last record of a whole list, not only of the shown page. For appointments and their reports, and in "when
 * is the last one due", that's the latest one, whatever their order.
 */
async function findLast(list: BotQueryResult, { requestedFields: [field] }: BotQueryRequest): Promise<readonly Row[]> {
  const page = list.getRows();
  const type = page?.rows[0]?.getDefinition().getTypeDefinition();
  const name = field && type && (await resolveAttribute(field.id, type.getResourceName(), await loadEntityMap()));
  const isDate = name !== undefined && /^date/.test(type?.getAttribute(name)?.type ?? '');
  const allRows = page?.hasMore ? (await fetchAllPages(list))?.rows : undefined;
  return [findLatest(allRows ?? page?.rows ?? [], isDate ? name : undefined) ?? []].flat();
}

/** Returns the records with a number, one from each list. The last one can be on a page that isn't shown. */
export async function fetchNumbered(request: BotQueryRequest, index = request.index): Promise<readonly Row[]> {
  const lists = index === LAST ? Mentions.getInstance().numbered.map(({ response }) => response) : [];
  const last = await Promise.all(lists.map((list) => findLast(list, request)));
  return lists.length > 0 ? last.flat() : listNumbered(index);
}

/**
 * Returns the question that the selected appointment has answered if it was for the next one. Since then, the user may
 * have asked how long the appointment takes, or canceled it.
 */
function getNextAppointmentQuestion(): BotQueryRequest | undefined {
  const selected = getSelectedRow();
  if (selected?._getResourceName() !== APPOINTMENTS) return undefined;
  const isSelected = (row: Row) => row.getUniqueKey() === selected.getUniqueKey();
  const questions = Mentions.getInstance().contexts.filter((context) => rowsOf(context).some(isSelected));
  const question = questions.findLast(({ request }) => request.furtherProcessing?.key === NEXT_APPOINTMENT)?.request;
  return question && Object.assign(question.clone(), { subject: undefined, requestedFields: [] });
}

const findAppointment = (request: BotQueryRequest, { answer }: SearchTask): Promise<BotQueryResult> =>
  processBotQueryRequestForContext({ request, answer, result: new BotQueryResult() });

/** Returns the last question if it was about appointments that are ahead, and there were none. */
export function getUnmetQuestion(): BotQueryRequest | undefined {
  const { request, response } = Mentions.getInstance().missing[0] ?? {};
  if (!request || response?.resource !== APPOINTMENTS) return undefined;
  // "What do I have in September" isn't about a certain appointment.
  if (!request.parent && valuesOf(request.values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY).length > 0)
    return undefined;
  const values = withoutDays(request.values);
  return Object.assign(request.clone(), { values, subject: undefined, requestedFields: [] });
}

/** After "my next appointment", finds the one before it, as in "when was the last one". */
async function findPrevious(task: SearchTask): Promise<BotQueryResult | undefined> {
  const question = getUnmetQuestion() ?? getNextAppointmentQuestion();
  const last = question && (await toNextOrLast(question, 'last'));
  return last && findAppointment(last, task);
}

/**
 * Finds the appointment after the last one in the conversation. `question` says which ones the user means: after "my next
 * meeting with Kerrigan", the one after that is also with Kerrigan.
 */
async function findLater(task: SearchTask, question: BotQueryRequest | undefined): Question {
  const start = BotContextManager.getInstance().getContextRow(APPOINTMENTS)?.get(startAttribute);
  if (!question || !start) return undefined;
  const { resource, furtherProcessing, parent, params } = question;
  // The user can ask for further ones.
  Object.assign(task.request, { resource, furtherProcessing, parent, params });
  const laterParams = [...params, new BotQueryParam(startAttribute, 'gt', start)];
  const found = await findAppointment(Object.assign(question, { params: laterParams }), task);
  const rows = found.getRows();
  if (!rows?.rows.length) return found;
  return choose(task, rows, 'subject');
}

const isListed = (row: Row): boolean =>
  getLists().some((list) => list.getRows()?.rows.some((each) => each.getUniqueKey() === row.getUniqueKey()));

/**
 * After two reminders and "when do I see Ronan", "the first one is done" isn't his appointment, which is still ahead. Returns
 * the tasks of the conversation in this case.
 */
function findTasksToComplete({ method, values }: BotQueryRequest, rows: readonly Row[]): readonly Row[] {
  const isDone = method === 'UPDATE' && valuesOf(values, BotEntity.COMPLETED_ENTITY).length > 0;
  const areAhead = rows.length > 0 && rows.every((row) => startOf(row) > Date.now());
  const tasks = Mentions.getInstance()
    .records.toReversed()
    .filter((row) => row._getResourceName() === 'tasks');
  return isDone && areAhead ? [...new Map(tasks.map((row) => [row.getUniqueKey(), row])).values()] : [];
}

/** Finds the record with a number. If the last answer had several lists, asks which one the user means. */
export async function findNumbered({ request, answer, result }: SearchTask): Question {
  const { index, resource } = request;
  const isOver = index === LAST && !changesPlan(request);
  const previous = isOver ? await findPrevious({ request, answer, result }) : undefined;
  request.subject = previous?.getRows()?.rows[0];
  // An empty answer says what wasn't found.
  if (previous) return request.subject ? undefined : previous;
  const recordTypes = resource ? [resource] : request.recordTypes;
  const numbered = await fetchNumbered(request);
  const tasks = findTasksToComplete(request, numbered);
  const rows = tasks.length > 0 ? [itemAt(tasks, index) ?? []].flat() : numbered;
  if (rows.length === 0 && tasks.length > 0)
    return createNotUnderstood([request.indexWords ?? request.utterance], 'not_in_list');
  const typeOf = (row: Row) => row._getResourceName();
  const canBeMeant = await Promise.all(
    rows.map((row) =>
      recordTypes.length > 0 ? recordTypes.includes(typeOf(row)) : canBeSubject(request, typeOf(row)),
    ),
  );
  const suitableRows = rows.filter((_, at) => canBeMeant[at]);
  // The second contact in a list of deals is that of the second deal, but there's no second task.
  if (resource && resource !== CONTACTS && suitableRows.length === 0)
    return createNotUnderstood([request.indexWords ?? request.utterance], 'not_in_list');
  // "Who's the first one with" can't be a task.
  const isMeeting = textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isWith);
  const meetings = isMeeting ? suitableRows.filter((row) => row.get(startAttribute)) : [];
  // After the first of today's appointments, "the second one" is an appointment, and not one of today's tasks.
  const [chosen] = Mentions.getInstance().recordsSinceList.filter((row) => rows.length > 1 && isListed(row));
  const ofSameType = suitableRows.filter((row) => typeOf(row) === chosen?._getResourceName());
  const candidates = [meetings, ofSameType, suitableRows, rows].find((each) => each.length > 0) ?? [];
  const areDated = index === LAST && candidates.every((row) => row.get(startAttribute));
  if (areDated || candidates.length <= 1) {
    request.subject = areDated ? findLatest(candidates) : candidates[0];
    return undefined;
  }
  // The second appointment and the second task can be with the same person.
  const names = new Set(await Promise.all(candidates.map(getContactName)));
  if (request.deviceAction && names.size === 1 && !names.has(undefined)) {
    [request.subject] = candidates;
    return undefined;
  }
  // "Ciara's mobile" > "Donal's mobile" > "text the first one"
  if (candidates.every((row) => typeOf(row) === candidates[0]?._getResourceName()))
    return choose({ request, answer, result }, toPage(candidates), 'subject');
  const choices = candidates.map((row) => ({ resource: typeOf(row), name: row.getPrimaryDisplayAttributeName() }));
  return promptUserFromMoreInfoOnMlEntity(answer, request, result, choices);
}

/** Maximum number of records in a list whose names are compared with what the user says. */
const MAX_LISTED = 50;

const isLong = (list: BotQueryResult): boolean =>
  list.getRows()?.hasMore === true && !(Number(list.getRows()?.totalResults) <= MAX_LISTED);

/**
 * Returns the records in some lists, also those on other pages. Those on screen keep their place, even if a task isn't open any
 * more.
 */
async function fetchListed(lists: readonly BotQueryResult[]): Promise<readonly Row[]> {
  const pages = await Promise.all(
    lists.map(async (list) => {
      const shown = list.getRows()?.rows ?? [];
      const keys = shown.map((row) => row.getUniqueKey());
      const all = list.getRows()?.hasMore ? (await fetchAllPages(list))?.rows : undefined;
      return [...shown, ...(all ?? []).filter((row) => !keys.includes(row.getUniqueKey()))];
    }),
  );
  return pages.flat();
}

/** Finds the records with a name in the last lists, such as "the heat recovery deal" after a list of deals. */
export async function findListed({
  recordName = '',
  resource,
  recordTypes,
}: Pick<BotQueryRequest, 'recordName' | 'resource' | 'recordTypes'>): Promise<readonly Row[]> {
  const lists = getSelectedRow() ? [] : getLists();
  const rows = lists.some(isLong) ? [] : await fetchListed(lists);
  const customerTypes = [ACCOUNTS, CONTACTS].filter((type) => recordTypes.length === 0 || recordTypes.includes(type));
  const types = customerTypes.length > 0 ? customerTypes : recordTypes;
  const isMeant = (type: string) => (resource ? type === resource : types.includes(type));
  return pickNamed(
    rows.filter((row) => isMeant(row._getResourceName())),
    recordName,
  );
}

/** Finds the record in the last lists that isn't selected, as in "the other one", "the other Una" and "the next one". */
export async function findOther(task: SearchTask): Question {
  const { resource, pronoun, utterance, recordName = '', values } = task.request;
  const question = isNextOne(pronoun) ? getNextAppointmentQuestion() : undefined;
  const findNext = () => toNextOrLast(Object.assign(new BotQueryRequest(), { resource: APPOINTMENTS }), 'next');
  // After "when do I see Aoife", "the one after that" is also with her, but "what's after that" is about the whole day.
  const isAny = isAfterIt(pronoun) && textsOf(values, BotEntity.REQUEST_TYPE_ENTITY).some(asksWhat);
  const following = await findLater(task, question && isAny ? await findNext() : question);
  if (following ?? task.request.subject) return following;
  const single = getShownSingly();
  const lists = Mentions.getInstance().numbered.map(({ response }) => response);
  const shown = single.length > 0 ? single : await fetchListed(lists);
  // Records of the past, such as reports, can't be moved to another time.
  const isPast = (row: Row) => pastTypes.includes(row._getResourceName());
  const canMove = changesPlan(task.request) && task.request.tense !== 'past' ? (row: Row) => !isPast(row) : () => true;
  const ofType = shown.filter((row) => canMove(row) && (!resource || row._getResourceName() === resource));
  const named = recordName ? pickNamed(ofType, recordName) : ofType;
  // After "Lucia's call is over", which wasn't understood, "the other one can wait" depends on that sentence.
  if (task.request.method === 'UPDATE' && Mentions.getInstance().isRefused && named.length > 1)
    return choose(task, toPage(named), 'subject');
  // "Call Una Lynch" > "and the other Una"
  const isNew = recordName !== '' && named.length < 2;
  const page = isNew
    ? await searchName({ resource: resource ?? CONTACTS, words: recordName, limit: MAX_COMPARED })
    : toPage(named);
  pickInTown(page, task.request, 'subject');
  // The user may have moved an appointment since it was listed.
  const timed = isAfter(pronoun) ? page.rows.filter(startOf).toSorted(byStart) : [];
  const listed = timed.length > 0 ? timed : page.rows;
  const keys = listed.map((row) => row.getUniqueKey());
  // After "call the first one" and a call report, something else is selected.
  const last = Mentions.getInstance().records.find((row) => keys.includes(row.getUniqueKey()));
  const at = last ? keys.indexOf(last.getUniqueKey()) : -1;
  // After the question whom to call, or a list of deals and another record, "what's after that" isn't in the list.
  const isPeople = listed[0]?._getResourceName() === CONTACTS && !resource;
  const isElsewhere = isAfter(pronoun) && (isPeople || !last);
  const others = listed.filter((_, index) => index !== at);
  // After one of today's tasks, "the other one" is a task, and not one of today's appointments.
  const ofSameType = others.filter((row) => row._getResourceName() === last?._getResourceName());
  const rest = ofSameType.length > 0 ? ofSameType : others;
  const rows = isNextOne(pronoun) ? listed.slice(at + 1, at + 2) : rest;
  if (rows.length > 0 && !isElsewhere) return choose(task, toPage(rows), 'subject');
  if (isNew) {
    task.result.resource = resource ?? CONTACTS;
    task.result.setRows(task.result.resource, toPage([]));
    return task.result;
  }
  // After an appointment and "call him", "what's after that" is still about the appointment.
  const later = isAfter(pronoun) ? await findLater(task, await findNext()) : undefined;
  if (later ?? task.request.subject) return later;
  return createNotUnderstood([[pronoun ?? utterance, recordName].join(' ').trim()], 'not_in_list');
}

/** Returns the appointments with a person who isn't their main contact. */
async function findWithGuest(rows: readonly Row[], name: string): Promise<readonly Row[]> {
  const guests = await Promise.all(rows.map(fetchGuests));
  return rows.filter((_, index) => pickNamed(guests[index]?.rows ?? [], name).length > 0);
}

/** Returns the records in the last lists that are in a place, as in "the one in Galway". */
async function findInPlace(place: BotEntities): Promise<readonly Row[]> {
  const map = await loadEntityMap();
  const pages = getLists().map(async ({ resource = '', ...list }) => {
    const rows = list.rows.get(resource)?.rows ?? [];
    const { params, unusableWords } = await readConditions(place, { resource, isElastic: true }, map);
    if (rows.length === 0 || unusableWords.length > 0) return [];
    const keyName = rows[0]?.getDefinition().getTypeDefinition().getPrimaryKey() ?? '';
    const keys = rows.map((row) => row.getPrimaryKeyValue()).join(',');
    return (await search({ resource, params: [...params, new BotQueryParam(keyName, 'in', keys)] })).rows;
  });
  return (await Promise.all(pages)).flat();
}

const wordsOf = (day: BotEntities) => matchesOf(day, BotEntity.DATE_ENTITY).map((match) => match.originalString.trim());

/** Finds the record in the last lists on a day. Asks if it can be an appointment or a task. */
async function findOnDay({ request, answer, result }: SearchTask, day: BotEntities): Question {
  const [value] = valuesOf(day, BotEntity.DATE_ENTITY);
  const { startDate, endDate } = isObject(value) ? value : {};
  // The answer to the question says the type.
  const answeredTypes = request.resource ? [request.resource] : request.recordTypes;
  const isThen = (row: Row) => {
    const time = dateOf(row) ?? 0;
    const isMeant = answeredTypes.length === 0 || answeredTypes.includes(row._getResourceName());
    return isMeant && time >= Number(startDate) && time <= Number(endDate);
  };
  const rows = (await fetchListed(getLists())).filter(isThen);
  const types = new Set(rows.map((row) => row._getResourceName()));
  if (rows.length === 0) return createNotUnderstood(wordsOf(day), 'not_in_list');
  if (types.size === 1) return choose({ request, answer, result }, toPage(rows), 'subject');
  const choices = rows.map((row) => ({ resource: row._getResourceName(), name: row.getPrimaryDisplayAttributeName() }));
  return promptUserFromMoreInfoOnMlEntity(answer, request, result, choices);
}

/** After the next appointment or a list of some, "when's the one with Sinéad" can be about another one that is ahead. */
async function findPlannedWith(name: string, shown: readonly Row[]): Promise<readonly Row[]> {
  const areAhead = shown.some((row) => row._getResourceName() === APPOINTMENTS && startOf(row) > Date.now());
  if (!areAhead) return [];
  const [implied, map] = [await getImpliedParams(APPOINTMENTS, [], true), await loadEntityMap()];
  const pages = ['Contact', 'Account'].map(async (word) => {
    const attribute = await resolveAttribute(word, APPOINTMENTS, map);
    if (!attribute) return [];
    const params = [...implied, new BotQueryParam(attribute, 'contains', name)];
    const { rows } = await search({ resource: APPOINTMENTS, params });
    // "Ana" isn't Diana.
    return pickNamed(rows, name, (row) => String(row.get(attribute) ?? ''));
  });
  const rows = (await Promise.all(pages)).flat();
  return [...new Map(rows.map((row) => [row.getUniqueKey(), row])).values()].toSorted(byStart);
}

/** Finds the record in the last lists with this name, customer or place, as in "the Ballymore one". */
export async function findOne(task: SearchTask): Question {
  const { recordName = '', placeOfListed: place } = task.request;
  if (place && valuesOf(place, BotEntity.DATE_ENTITY).length > 0) return findOnDay(task, place);
  if (place) {
    const found = await findInPlace(place);
    const words = textsOf(place, ...placeEntities);
    return found.length > 0 ? choose(task, toPage(found), 'subject') : createNotUnderstood(words, 'not_in_list');
  }
  const map = await loadEntityMap();
  const matches = new Set<Row>();
  const shown = getLists().flatMap((list) => list.getRows()?.rows ?? []);
  for (const list of getLists()) {
    const page = list.getRows();
    const rows = (page?.hasMore ? await fetchAllPages(list) : page)?.rows ?? [];
    const customer = await Promise.all(
      ['Account', 'Contact'].map((word) => resolveAttribute(word, list.resource ?? '', map)),
    );
    const found = customer.flatMap((name) =>
      name ? pickNamed(rows, recordName, (row) => String(row.get(name) ?? '')) : [],
    );
    for (const row of [...pickNamed(rows, recordName), ...found]) matches.add(row);
  }
  if (matches.size === 0) for (const row of await findWithGuest(shown, recordName)) matches.add(row);
  // Reports are about meetings that can be in the list, too.
  const meetings = [...matches].filter((row) => row._getResourceName() !== 'callReports');
  const listed = meetings.length > 0 ? meetings : [...matches];
  const rows = listed.length > 0 ? listed : await findPlannedWith(recordName, [getSelectedRow() ?? [], shown].flat());
  return rows.length > 0 ? choose(task, toPage(rows), 'subject') : createNotUnderstood([recordName], 'not_in_list');
}
