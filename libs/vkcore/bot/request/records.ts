import { foldText } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { type BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { findUnusableValues } from '../conversation/create/spokenValues.ts';
import { textsOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { getImpliedParams } from '../language/params.ts';
import {
  isCompanyOf,
  isNeuter,
  isOfCompany,
  isOfLastList,
  isPersonal,
  isPlural,
  isPossessive,
} from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { isCompany, isOf, searchOf, useNumbered } from './owner.ts';
import { fetchAllPages } from './pages.ts';
import { askForRecord, handleRetryPrompt, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { pickNamed } from './queries.ts';
import {
  findOfTypes,
  findPeople,
  getLists,
  getSelectedRow,
  getTopic,
  isAboutDiscarded,
  listNumbered,
  rememberMentioned,
} from './references.ts';
import { canHaveRelated, fetchRelated, isRelated } from './related.ts';
import { onlyRow } from './rows.ts';
import { processBotQueryRequestForContext } from './search.ts';
import type { SearchTask } from './searchTask.ts';
import { logBotUsage } from './usage.ts';

type Role = BotConversation['role'];

/** A question for the user. Undefined if the record is found, and is in the request. */
type Question = Promise<BotQueryResult | undefined>;

const ACCOUNTS = 'accounts';
const CONTACTS = 'contacts';
/** Types that people call by their names, if the assistant service doesn't know which types a name can belong to. */
const namedTypes = [ACCOUNTS, CONTACTS, 'opportunities'];

/** Asks which of several records the user means. The request continues with the chosen one. */
function askWhich(task: SearchTask, resource: string, rows: CollectionOfRows, role: Role): BotQueryResult {
  const { request, answer, result } = task;
  logBotUsage(resource, UsageAction.BOT_PICKONE);
  Object.assign(result, { resource, responseType: undefined });
  result.setAllRows(new Map([[resource, rows]]));
  const turn = new BotConversation(request, result, answer);
  return handleConversation(
    Object.assign(turn, { contextRequest: request, role }),
    BotUserActionType.PICK_ONE_IN_CONTEXT,
  );
}

/** Puts the only one of the records into the request, or asks which one the user means. */
function choose(task: SearchTask, rows: CollectionOfRows, role: Role): BotQueryResult | undefined {
  const [first, other] = rows.rows;
  if (!first || other) return askWhich(task, first?._getResourceName() ?? '', rows, role);
  task.request[role] = first;
  if (role === 'parent') rememberMentioned(first, task.request);
  return undefined;
}

/** Whether a record of this type can have what the user wants to see, change or use. */
async function canBeSubject(request: BotQueryRequest, resource: string): Promise<boolean> {
  const { child, deviceAction, requestedFields, changedField } = request;
  const type = (await MetadataProvider.getInstance()).findType(resource);
  if (child && !type?.children.has(child)) return false;
  if (deviceAction?.attributes && !deviceAction.attributes.some((name) => type?.getAttribute(name))) return false;
  // "Mark it as done" can't mean an account.
  const isChange = request.newValueText !== undefined && !changedField;
  if (isChange && (await findUnusableValues(resource, { values: request.values, text: undefined })).length > 0)
    return false;
  const map = await loadEntityMap();
  const words = [...requestedFields.map(({ id }) => id), ...(changedField ? [changedField] : [])];
  const attributes = await Promise.all(words.map((word) => resolveAttribute(word, resource, map)));
  return !attributes.includes(undefined);
}

async function findTypes(request: BotQueryRequest, role: Role): Promise<readonly string[]> {
  const { resource, recordTypes, parentTypes } = request;
  if (role === 'subject' && resource) return [resource];
  const types = role === 'subject' ? recordTypes : parentTypes;
  const possibleTypes = types.length > 0 ? types : namedTypes;
  const areSuitable = await Promise.all(
    possibleTypes.map(async (type) =>
      role === 'subject'
        ? canBeSubject(request, type)
        : !resource || (type !== resource && (await isRelated(resource, type)).hasRelationShip),
    ),
  );
  const filteredTypes = possibleTypes.filter((_, index) => areSuitable[index]);
  // "Text Ballymore Creamery" goes to one of its contacts.
  const suitableTypes = filteredTypes.length === 0 && request.deviceAction ? possibleTypes : filteredTypes;
  // Names of opportunities and activities often contain that of the customer.
  const customers = suitableTypes.filter((type) => type === ACCOUNTS || type === CONTACTS);
  return customers.length > 0 ? customers : suitableTypes;
}

export const hasExactName = (name: string) => (row: Row) =>
  foldText(row.getPrimaryDisplayAttributeName()) === foldText(name);

/**
 * Removes records that aren't in the town that the user says. In "a demo with Siobhán Hayes in Dingle", that can also be
 * the place, so the person can be from elsewhere.
 */
function pickInTown(page: CollectionOfRows, { method, values }: BotQueryRequest, role: Role): void {
  const [town] = method === 'UPDATE' ? [] : textsOf(values, BotEntity.CITY_ENTITY);
  if (town === undefined) return;
  const rows = page.rows.filter((row) => foldText(String(row.get('City'))) === foldText(town));
  if (rows.length > 0 || role === 'subject') Object.assign(page, { rows, hasMore: false });
}

/**
 * Returns the company if several records with a name are a company and its people. "Deals with Kerrigan" can then only
 * be those of Kerrigan Cold Storage, and not only those of Ronan Kerrigan.
 */
function findEmployer(found: readonly { readonly rows: CollectionOfRows }[]): Row | undefined {
  const rows = found.flatMap((each) => each.rows.rows);
  const [company, ...others] = rows.toSorted(
    (one, other) => Number(other._getResourceName() === ACCOUNTS) - Number(one._getResourceName() === ACCOUNTS),
  );
  const isEmployer =
    company?._getResourceName() === ACCOUNTS &&
    others.every((row) => row._getResourceName() === CONTACTS && isOf(row, company.getPrimaryDisplayAttributeName()));
  return isEmployer ? company : undefined;
}

/** Finds the record with a name that the user has said. Asks if there are several, even of different types. */
export async function getContextQueryResponse(task: SearchTask, role: Role, name: string): Question {
  const { request, answer, result } = task;
  const types = await findTypes(request, role);
  // The record exists, but it can't have what the user asks for.
  if (types.length === 0) return createNotUnderstood([request.fieldWords ?? request.newValueText ?? request.utterance]);
  const company = role === 'parent' ? request.otherParents.find(isCompany) : undefined;
  const pages = await Promise.all(types.map((resource) => searchOf(resource, name, { named: company?.value })));
  const found = types.flatMap((resource, index) => {
    const rows = pages[index];
    if (rows) pickInTown(rows, request, role);
    return rows?.rows.length ? [{ resource, rows }] : [];
  });
  const exact = found.filter(({ rows }) => rows.rows.some(hasExactName(name)));
  const [match, ...others] = exact.length > 0 ? exact : found;
  if (!match) {
    result.searchText = name;
    result.resource = types.length === 1 ? types[0] : undefined;
    return handleRetryPrompt(request, result, answer, role);
  }
  if (others.length === 0) {
    const { resource, rows } = match;
    if (rows.hasMore) {
      result.paginationKey = BotRestRequest.getKeywordSearchRestRequestPageKey(resource, 'bot', [], name);
    }
    return choose(task, rows, role);
  }
  const employer = role === 'parent' && request.method !== 'CREATE' ? findEmployer([match, ...others]) : undefined;
  if (employer) return choose(task, onlyRow(employer), role);
  result.searchText = name;
  const choices = [match, ...others].map(({ resource, rows: { rows } }) => ({
    resource,
    ...(rows[0] && rows.length === 1 && { name: rows[0].getPrimaryDisplayAttributeName() }),
  }));
  return promptUserFromMoreInfoOnMlEntity(answer, request, result, choices, role);
}

/** Whether "cancel it" means a record, by default the selected one, and not the conversation. */
export async function canChangeSelected(request: BotQueryRequest, row = getSelectedRow()): Promise<boolean> {
  const type = row?._getResourceName();
  const isMeant = type !== undefined && !isAboutDiscarded(request) && (!request.resource || request.resource === type);
  return isMeant && request.newValueText !== undefined && (await canBeSubject(request, type));
}

/** Uses the only record of a list, or asks which one the user means. Other pages of the list can also contain it. */
function chooseFromList(task: SearchTask, list: BotQueryResult, rows: CollectionOfRows): BotQueryResult | undefined {
  task.result.paginationKey = list.paginationKey;
  // "Them" still means the customer to whom the list belongs.
  task.request.parent ??= BotMultiRowContextHandler.getInstance().getContext()?.request.parent;
  return choose(task, rows, 'subject');
}

/** Uses the record to which "it" or "her" refers, or the selected one. Asks if that isn't clear. */
async function findInChat(task: SearchTask): Question {
  const { request, answer, result } = task;
  const { pronoun, resource, deviceAction } = request;
  const canBeMeant = async (type: string) =>
    (!resource || resource === type) &&
    !(type === CONTACTS ? isNeuter(pronoun) : isPersonal(pronoun)) &&
    (await canBeSubject(request, type));
  const lists = getSelectedRow() ? [] : getLists().filter((list) => list.getRows()?.rows.length);
  const areSuitable = await Promise.all(lists.map(({ resource: type }) => type !== undefined && canBeMeant(type)));
  const suitableList = lists.find((_, index) => areSuitable[index]);
  const topic = isAboutDiscarded(request) ? undefined : await getTopic(pronoun);
  if (topic && isCompanyOf(pronoun) && !deviceAction && topic._getResourceName() !== ACCOUNTS) {
    const accounts = (await canHaveRelated(ACCOUNTS, topic)) ? await fetchRelated(ACCOUNTS, topic) : undefined;
    if (accounts?.rows.length) return choose(task, accounts, 'subject');
  }
  // After "deals at Ballymore Creamery", "change the amount" is about one of the deals, but "call them" isn't.
  const isAboutList = suitableList && !deviceAction && !isPersonal(pronoun) && !isPlural(pronoun);
  if (topic && !isAboutList && (await canBeMeant(topic._getResourceName())))
    return choose(task, onlyRow(topic), 'subject');
  const listedRows = lists[0]?.getRows();
  if (isPersonal(pronoun) || (deviceAction && (!resource || resource === CONTACTS))) {
    const people = await findPeople();
    if (people?.rows.length) return choose(task, people, 'subject');
    // "Text him" after two appointments means the contact of one of them.
    const [listed] = deviceAction ? (listedRows?.rows ?? []) : [];
    if (lists[0] && listedRows && listed && (await canHaveRelated(CONTACTS, listed)))
      return chooseFromList(task, lists[0], listedRows);
    return askForRecord(request, result, answer, CONTACTS);
  }
  const suitableRows = suitableList?.getRows();
  if (suitableList && suitableRows) return chooseFromList(task, suitableList, suitableRows);
  // After "open Ballymore Creamery", "what's the close date" is about one of its deals. For a deal, "their phone
  // number" is the one that "call them" uses.
  const relatedTypes = isPlural(pronoun) ? [CONTACTS, ...namedTypes] : pronoun ? [] : namedTypes;
  for (const type of topic && request.isFieldQuery ? relatedTypes : []) {
    if (!topic || !(await canBeMeant(type)) || !(await canHaveRelated(type, topic))) continue;
    const related = await fetchRelated(type, topic);
    if (related.rows.length === 0) continue;
    request.parent = topic;
    return choose(task, related, 'subject');
  }
  // After a deal and a question about its customer, "set the close date to Friday" is still about the deal.
  const contexts = BotContextManager.getInstance();
  for (const type of request.method === 'UPDATE' && topic ? [...contexts.contextMap.keys()].toReversed() : []) {
    const row = contexts.getContextRow(type);
    const isOfTopic = row && topic && isOf(row, topic.getPrimaryDisplayAttributeName());
    if (isOfTopic && (await canBeMeant(type))) return choose(task, onlyRow(row), 'subject');
  }
  return askForRecord(request, result, answer, resource);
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
  request.subject = undefined;
  return people?.rows.length ? choose(task, people, 'subject') : askForRecord(request, result, answer, CONTACTS);
}

/** Returns the type of the named record if it belongs to another one, as in "call Gerard at Ballymore Creamery". */
async function findTypeOf(parent: Row, request: BotQueryRequest): Promise<string | undefined> {
  const types = await findTypes(request, 'subject');
  const canBelong = await Promise.all(types.map((type) => canHaveRelated(type, parent)));
  return types.find((_, index) => canBelong[index]);
}

const startAttribute = 'ActivityStartDate';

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

/** Finds the record with a number. If the last answer had several lists, asks which one the user means. */
async function findNumbered({ request, answer, result }: SearchTask): Question {
  const { index, resource } = request;
  const recordTypes = resource ? [resource] : request.recordTypes;
  const lists = index === LAST ? getLists() : [];
  const rows =
    lists.length > 0 ? (await Promise.all(lists.map((list) => findLast(list, request)))).flat() : listNumbered(index);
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
  const candidates = suitableRows.length > 0 ? suitableRows : rows;
  const areDated = index === LAST && candidates.every((row) => row.get(startAttribute));
  if (areDated || candidates.length <= 1) {
    request.subject = areDated ? findLatest(candidates) : candidates[0];
    return undefined;
  }
  const choices = candidates.map((row) => ({ resource: typeOf(row), name: row.getPrimaryDisplayAttributeName() }));
  return promptUserFromMoreInfoOnMlEntity(answer, request, result, choices);
}

/** Maximum number of records in a list whose names are compared with what the user says. */
const MAX_LISTED = 50;

/** Finds the records with a name in the last lists, such as "the heat recovery deal" after a list of deals. */
async function findListed({ recordName = '', resource, recordTypes }: BotQueryRequest): Promise<readonly Row[]> {
  const lists = getSelectedRow() ? [] : getLists();
  const isLong = lists.some((list) => list.getRows()?.hasMore && !(Number(list.getRows()?.totalResults) <= MAX_LISTED));
  const pages = isLong
    ? []
    : await Promise.all(lists.map((list) => (list.getRows()?.hasMore ? fetchAllPages(list) : list.getRows())));
  const rows = pages.flatMap((page) => page?.rows ?? []);
  const customerTypes = [ACCOUNTS, CONTACTS].filter((type) => recordTypes.length === 0 || recordTypes.includes(type));
  const types = customerTypes.length > 0 ? customerTypes : recordTypes;
  const isMeant = (type: string) => (resource ? type === resource : types.includes(type));
  return pickNamed(
    rows.filter((row) => isMeant(row._getResourceName())),
    recordName,
  );
}

/** Finds the record in the last lists with this name or customer, as in "the Ballymore one". */
async function findOne(task: SearchTask): Question {
  const { recordName = '' } = task.request;
  const map = await loadEntityMap();
  const matches = new Set<Row>();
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
  const rows = [...matches];
  return rows.length > 0
    ? choose(task, Object.assign(new CollectionOfRows(), { rows }), 'subject')
    : createNotUnderstood([recordName], 'not_in_list');
}

/** Finds records by their name that are open or still ahead. Questions about a series mean its next appointment. */
async function findCurrent({ request, answer }: SearchTask): Promise<BotQueryResult | undefined> {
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

/** Whether a request doesn't describe its record, as in "the deal". */
const isOnlyMentioned = ({ recordName, parentRecordName, params, furtherProcessing }: BotQueryRequest): boolean =>
  !recordName && !parentRecordName && params.length === 0 && !furtherProcessing;

/** Finds the record that the request is about. */
export async function findSubject(task: SearchTask): Question {
  const { request, answer } = task;
  const { recordName, params, furtherProcessing, parent, index } = request;
  if (request.subject) return undefined;
  if (index >= 0) return findNumbered(task);
  if (recordName && isOfLastList(request.pronoun)) return findOne(task);
  const listed = recordName && !parent ? await findListed(request) : [];
  if (listed.length > 0) return choose(task, Object.assign(new CollectionOfRows(), { rows: [...listed] }), 'subject');
  if (recordName && parent) request.resource ??= await findTypeOf(parent, request);
  const isAboutCurrent = request.method === 'UPDATE' || request.isFieldQuery;
  if (isAboutCurrent && recordName && !request.resource) {
    const [type, otherType] = await findTypes(request, 'subject');
    if (!otherType) request.resource = type;
  }
  const { resource } = request;
  if (recordName && !resource) return getContextQueryResponse(task, 'subject', recordName);
  const isDescribed = recordName || params.length > 0 || furtherProcessing || parent;
  if (!resource || !isDescribed) return findInChat(task);
  const isOnlyNamed = recordName && !furtherProcessing && params.length === 0;
  const found =
    (isAboutCurrent && isOnlyNamed ? await findCurrent(task) : undefined) ??
    (await processBotQueryRequestForContext(task));
  const rows = found.getRows();
  if (recordName && parent) {
    rows?.setRows([...pickNamed(rows.rows, recordName)]);
    found.searchText = `${recordName}, ${parent.getPrimaryDisplayAttributeName()}`;
    if (!rows?.rows.length) return handleRetryPrompt(request, found, answer, 'subject');
  }
  if (rows?.rows.length) return choose(task, rows, 'subject');
  // After a question about somebody without deals, "we won the deal" means the last one.
  if (request.method === 'UPDATE' && request.pronoun && isOnlyMentioned(request)) {
    request.parent = undefined;
    const last = findOfTypes([resource]);
    return last?.rows.length ? choose(task, last, 'subject') : askForRecord(request, task.result, answer, resource);
  }
  // An empty answer says what wasn't found.
  return found;
}

/** Finds the customer or person to whom the requested records belong, if the user refers to one. */
export async function performOnlyContextQuery(task: SearchTask): Question {
  const { request, answer, result } = task;
  const { parentRecordName, pronoun = request.textPronoun, pronounTypes, resource, parent, subject } = request;
  if (parent || subject) return undefined;
  if (request.method === 'CREATE' && !request.child) {
    const numbered = useNumbered(request, request.numbersInText);
    // "A task for the second one"
    if (request.index >= 0) [request.parent] = listNumbered(request.index);
    // "Remind me to call the second one"
    else if (!parentRecordName) request.parent = numbered;
    if (request.parent) return undefined;
  }
  if (parentRecordName) return getContextQueryResponse(task, 'parent', parentRecordName);
  if (!pronoun || !resource) return undefined;
  // "That visit" is the visit itself, but "her visit" belongs to a person, and "a task about it" is a new one.
  const isNewAbout = request.method === 'CREATE' && request.pronoun !== undefined;
  if (!isNewAbout && !isPossessive(pronoun) && getSelectedRow()?._getResourceName() === resource) return undefined;
  if (isPersonal(pronoun)) {
    const people = await findPeople();
    if (people?.rows.length) return choose(task, people, 'parent');
    return askForRecord(request, result, answer, CONTACTS, 'parent');
  }
  const named = pronounTypes.length > 0 ? findOfTypes(pronounTypes) : undefined;
  if (named && named.rows.length > 1) return choose(task, named, 'parent');
  const topic = pronounTypes.length > 0 ? named?.rows[0] : await getTopic(pronoun);
  // A task about a visit belongs to the same people.
  const isActivity = topic?.getDefinition().getTypeDefinition().getAttribute('ActivityId') !== undefined;
  if (topic && isActivity && request.method === 'CREATE') return choose(task, onlyRow(topic), 'parent');
  const hasRecords = topic && (await canHaveRelated(resource, topic));
  // "Their deals" are those of a person's company, and "when am I meeting them" isn't about a deal.
  const topicType = topic?._getResourceName();
  const isCompany = topicType === CONTACTS ? isOfCompany(pronoun) : topicType !== ACCOUNTS && isPlural(pronoun);
  if (hasRecords && !(isCompany && request.method === 'GET')) return choose(task, onlyRow(topic), 'parent');
  // "Who else works there?" is about the company of the person.
  const accounts = topic && (await canHaveRelated(ACCOUNTS, topic)) ? await fetchRelated(ACCOUNTS, topic) : undefined;
  const [account] = accounts?.rows ?? [];
  if (account && (await canHaveRelated(resource, account))) return choose(task, onlyRow(account), 'parent');
  if (hasRecords) return choose(task, onlyRow(topic), 'parent');
  // "Mark the task as done" is about the task itself.
  if (request.method === 'UPDATE' && !isPossessive(pronoun)) return undefined;
  // In "paint the doors and ship them", the word refers to something in the user's own text.
  const isReference = request.pronoun !== undefined || pronounTypes.length > 0;
  return isReference ? askForRecord(request, result, answer, pronounTypes[0], 'parent') : undefined;
}
