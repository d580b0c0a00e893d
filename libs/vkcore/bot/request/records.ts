import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from '../language/entities.ts';
import { getImpliedParams } from '../language/params.ts';
import {
  isCompanyOf,
  isNeuter,
  isOfLastList,
  isOfRest,
  isPersonal,
  isPlural,
  isPossessive,
} from '../language/pronouns.ts';
import { toLast } from '../transform/transform.ts';
import { ACCOUNTS, CONTACTS, canBeSubject, choose, namedTypes, type Question } from './chooseRecord.ts';
import { findListed, findNumbered, findOne, findOther } from './listedRecords.ts';
import { findTypeOf, findTypes, getContextQueryResponse, pickInTown } from './namedRecords.ts';
import { useNumbered } from './owner.ts';
import { askForRecord, handleRetryPrompt } from './prompts.ts';
import { pickNamed } from './queries.ts';
import {
  customerTypes,
  findDefinite,
  findOfTypes,
  findPeople,
  getLists,
  getSelectedRow,
  getShownCustomer,
  getTopic,
  getTopicCompany,
  isOf,
  listNumbered,
} from './references.ts';
import { canHaveRelated, fetchRelated } from './related.ts';
import { onlyRow } from './rows.ts';
import { processBotQueryRequestForContext } from './search.ts';
import type { SearchTask } from './searchTask.ts';

/**
 * Returns the type if a request means a record that isn't selected, as in "make it Friday" after the user has discarded
 * a new task, or after the answer "No appointments found".
 */
async function findUnselectedType(request: BotQueryRequest): Promise<string | undefined> {
  const { pronoun, method } = request;
  if (!isNeuter(pronoun) && (pronoun || method !== 'UPDATE')) return undefined;
  const { unknownTypes, unsavedType } = BotContextManager.getInstance();
  const missingType = BotMultiRowContextHandler.getInstance().emptyContext?.response.resource;
  // Such a record can't get notes or answer questions.
  const missingTypes = method === 'UPDATE' ? [unsavedType ?? [], missingType ?? []].flat() : [];
  const types = [...missingTypes, ...unknownTypes];
  const areMeant = await Promise.all(types.map((type) => canBeSubject(request, type)));
  return types.find((_, index) => areMeant[index]);
}

/** Whether a change, such as "cancel it", can be about the selected record. */
export async function canChangeSelected(request: BotQueryRequest): Promise<boolean> {
  const type = getSelectedRow()?._getResourceName();
  const isMeant = type !== undefined && (!request.resource || request.resource === type);
  // Once a task is saved, "call it Plant tour" renames it.
  const text = BotContextManager.getInstance().isJustSaved ? request.text : undefined;
  return (
    isMeant &&
    (request.newValueText ?? text) !== undefined &&
    !(await findUnselectedType(request)) &&
    (await canBeSubject(request, type))
  );
}

/** Uses the only record of a list, or asks which one the user means. Other pages of the list can also contain it. */
function chooseFromList(task: SearchTask, list: BotQueryResult, rows: CollectionOfRows): BotQueryResult | undefined {
  task.result.paginationKey = list.paginationKey;
  // "Them" still means the customer to whom the list belongs.
  task.request.parent ??= BotMultiRowContextHandler.getInstance().getContext()?.request.parent;
  return choose(task, rows, 'subject');
}

const personFirst: readonly string[] = [CONTACTS, ...namedTypes];

/** Returns the records of the first type that belong to a record and have what the user asks for, such as a phone. */
async function findRelatedWith(
  request: BotQueryRequest,
  row: Row,
  types: readonly string[],
): Promise<CollectionOfRows | undefined> {
  if (!request.isFieldQuery && (request.method !== 'GET' || !request.child)) return undefined;
  for (const type of types) {
    if (!(await canBeSubject(request, type)) || !(await canHaveRelated(type, row))) continue;
    const related = await fetchRelated(type, row);
    if (related.rows.length > 0) return related;
  }
  return undefined;
}

/** Finds the record with a number. "The second one's phone" can be that of its contact. */
async function findNumberedWith(task: SearchTask): Question {
  const question = await findNumbered(task);
  const { request } = task;
  const { subject } = request;
  if (question || !subject || (await canBeSubject(request, subject._getResourceName()))) return question;
  const related = await findRelatedWith(request, subject, personFirst);
  if (!related) return undefined;
  request.subject = undefined;
  return choose(task, related, 'subject');
}

/** Uses the record to which "it" or "her" refers, or the selected one. Asks if that isn't clear. */
async function findInChat(task: SearchTask): Question {
  const { request, answer, result } = task;
  const { resource, deviceAction } = request;
  // After "what's Gerard's mobile", "change it" means the number.
  const isField =
    isNeuter(request.pronoun) &&
    BotContextManager.getInstance().getContext()?.request.isFieldQuery &&
    (await canChangeSelected(request));
  const pronoun = isField ? undefined : request.pronoun;
  const canBeMeant = async (type: string) =>
    (!resource || resource === type) &&
    !(type === CONTACTS ? isNeuter(pronoun) : isPersonal(pronoun)) &&
    (await canBeSubject(request, type));
  const lists = getSelectedRow() ? [] : getLists().filter((list) => list.getRows()?.rows.length);
  const areSuitable = await Promise.all(lists.map(({ resource: type }) => type !== undefined && canBeMeant(type)));
  const suitableLists = lists.filter((_, index) => areSuitable[index]);
  const [suitableList] = suitableLists;
  // After "who works there", "call them" means one of these people, and not the company.
  const listedPeople = suitableList?.resource === CONTACTS && isPlural(pronoun) ? suitableList.getRows() : undefined;
  if (deviceAction && suitableList && listedPeople) return chooseFromList(task, suitableList, listedPeople);
  const unselectedType = await findUnselectedType(request);
  const topic = unselectedType ? undefined : await getTopic(pronoun);
  if (topic && isCompanyOf(pronoun) && !deviceAction && topic._getResourceName() !== ACCOUNTS) {
    const accounts = (await canHaveRelated(ACCOUNTS, topic)) ? await fetchRelated(ACCOUNTS, topic) : undefined;
    if (accounts?.rows.length) return choose(task, accounts, 'subject');
  }
  // After "deals at Ballymore Creamery", "change the amount" is about one of the deals, but "call them" isn't.
  const isAboutList = suitableList && !deviceAction && !isPersonal(pronoun) && !isPlural(pronoun);
  // After one appointment and one task, "it" can be either.
  if (isAboutList && suitableLists.length > 1 && suitableLists.every((list) => list.getRows()?.rows.length === 1)) {
    request.index = 1;
    return findNumbered(task);
  }
  if (topic && !isAboutList && (await canBeMeant(topic._getResourceName())))
    return choose(task, onlyRow(topic), 'subject');
  const listedRows = lists[0]?.getRows();
  if (isPersonal(pronoun) || (deviceAction && (!resource || resource === CONTACTS))) {
    const people = await findPeople(pronoun);
    if (people?.rows.length) return choose(task, people, 'subject');
    // "Text him" after two appointments means the contact of one of them.
    const [listed] = deviceAction ? (listedRows?.rows ?? []) : [];
    if (lists[0] && listedRows && listed && (await canHaveRelated(CONTACTS, listed)))
      return chooseFromList(task, lists[0], listedRows);
    return askForRecord(request, result, answer, CONTACTS);
  }
  const suitableRows = suitableList?.getRows();
  if (suitableList && suitableRows) return chooseFromList(task, suitableList, suitableRows);
  // After a deal and its contact, "what's the amount" and "set the close date to Friday" are still about the deal.
  const isQuestion = request.isFieldQuery && !pronoun && topic?._getResourceName() === CONTACTS;
  const company = (request.method === 'UPDATE' || isQuestion) && !unselectedType ? await getTopicCompany() : undefined;
  // But after a new task, "move it to 3pm" isn't about the call from before.
  const isPossible = (type: string) => company !== undefined && (!pronoun || customerTypes.includes(type));
  const contexts = BotContextManager.getInstance();
  for (const type of [...contexts.contextMap.keys()].filter(isPossible).toReversed()) {
    const row = contexts.getContextRow(type);
    if (row && isOf(row, company) && (await canBeMeant(type))) return choose(task, onlyRow(row), 'subject');
  }
  // After "open Ballymore Creamery", "what's the close date" is about one of its deals. For a deal, "their phone
  // number" is the one that "call them" uses.
  const relatedTypes = isPlural(pronoun) && !request.child ? personFirst : pronoun && !request.child ? [] : namedTypes;
  const related = topic && (await findRelatedWith(request, topic, relatedTypes));
  if (related) {
    request.parent = topic;
    return choose(task, related, 'subject');
  }
  return askForRecord(request, result, answer, resource ?? unselectedType);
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

/** "The meeting with Aoife is done" is about the last one that has begun. */
async function findDone({ request, answer }: SearchTask): Promise<BotQueryResult | undefined> {
  const isDone = request.method === 'UPDATE' && valuesOf(request.values, BotEntity.COMPLETED_ENTITY).length > 0;
  if (!isDone || request.resource !== 'appointments' || request.furtherProcessing) return undefined;
  const last = await toLast(Object.assign(request.clone(), { values: { fullEntityMatches: {} } }));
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

/** After Kerrigan, "we won the compressor exchange" is about their deal, even if another one has exactly this name. */
async function findDealOfCustomer(name: string | undefined, types: readonly string[]): Promise<readonly Row[]> {
  const deals = 'opportunities';
  const customer = getShownCustomer();
  if (!name || !types.includes(deals) || !customer || customer._getResourceName() === deals) return [];
  const canHaveAccount = customer._getResourceName() !== ACCOUNTS && (await canHaveRelated(ACCOUNTS, customer));
  const account = canHaveAccount ? (await fetchRelated(ACCOUNTS, customer)).rows[0] : customer;
  const rows = account && (await canHaveRelated(deals, account)) ? (await fetchRelated(deals, account)).rows : [];
  return pickNamed(rows, name);
}

/** Finds the record that the request is about. */
export async function findSubject(task: SearchTask): Question {
  const { request, answer } = task;
  const { recordName, params, furtherProcessing, parent, index } = request;
  if (request.subject) return undefined;
  if (index >= 0) return findNumberedWith(task);
  if (recordName && isOfLastList(request.pronoun)) return findOne(task);
  const isChange = request.method === 'UPDATE' || request.isFieldQuery;
  const types = request.resource ? [request.resource] : request.recordTypes;
  const ownDeals = (isChange || request.child) && !parent ? await findDealOfCustomer(recordName, types) : [];
  const listed = recordName && !parent && ownDeals.length === 0 ? await findListed(request) : ownDeals;
  if (listed.length > 0) return choose(task, Object.assign(new CollectionOfRows(), { rows: [...listed] }), 'subject');
  if (recordName && parent) request.resource ??= await findTypeOf(parent, request);
  if (isChange && recordName && !request.resource) {
    const [type, otherType] = await findTypes(request, 'subject');
    if (!otherType) request.resource = type;
  }
  const { resource } = request;
  if (recordName && !resource) return getContextQueryResponse(task, 'subject', recordName);
  const isDescribed = recordName || params.length > 0 || furtherProcessing || parent;
  if (!resource || !isDescribed) return findInChat(task);
  const isOnlyNamed = recordName && !furtherProcessing && params.length === 0;
  const found =
    (await findDone(task)) ??
    (isChange && isOnlyNamed ? await findCurrent(task) : undefined) ??
    (await processBotQueryRequestForContext(task));
  const rows = found.getRows();
  if (rows && recordName) pickInTown(rows, request, 'subject');
  if (recordName && parent) {
    rows?.setRows([...pickNamed(rows.rows, recordName)]);
    found.searchText = `${recordName}, ${parent.getPrimaryDisplayAttributeName()}`;
    if (!rows?.rows.length) return handleRetryPrompt(request, found, answer, 'subject');
  }
  task.result.paginationKey = found.paginationKey;
  if (rows?.rows.length) return choose(task, rows, 'subject');
  // After a question about somebody without deals, "we won the deal" means the last one.
  if (request.method === 'UPDATE' && request.pronoun && isOnlyMentioned(request)) {
    request.parent = undefined;
    const last = findOfTypes([resource]);
    return last?.rows.length ? choose(task, last, 'subject') : askForRecord(request, task.result, answer, resource);
  }
  // Without an appointment, a note about "our meeting with Kerrigan" is for this customer.
  if (request.child && parent && (await canBeSubject(request, parent._getResourceName())))
    return choose(task, onlyRow(parent), 'subject');
  // An empty answer says what wasn't found.
  return found;
}

/** Finds the customer or person to whom the requested records belong, if the user refers to one. */
export async function performOnlyContextQuery(task: SearchTask): Question {
  const { request, answer, result } = task;
  const { parentRecordName, pronoun = request.textPronoun, pronounTypes, resource, parent, subject } = request;
  if (parent || subject) return undefined;
  if (isOfRest(request.pronoun)) return findOther(task);
  if (request.method === 'CREATE' && !request.child) {
    const numbered = useNumbered(request, request.numbersInText);
    // "A task for the second one"
    if (request.index >= 0) [request.parent] = listNumbered(request.index);
    // "Remind me to call the second one"
    else if (!parentRecordName) request.parent = numbered;
    if (request.parent) return undefined;
  }
  const deals = request.method === 'CREATE' ? await findDealOfCustomer(parentRecordName, request.parentTypes) : [];
  if (deals.length > 0) return choose(task, Object.assign(new CollectionOfRows(), { rows: [...deals] }), 'parent');
  if (parentRecordName) return getContextQueryResponse(task, 'parent', parentRecordName);
  if (!pronoun || !resource) return undefined;
  // "That visit" is the visit itself, but "her visit" belongs to a person, and "a task about it" is a new one.
  const isNewAbout = request.method === 'CREATE' && !request.child && request.pronoun !== undefined;
  const definite = isNewAbout || isPossessive(pronoun) ? [] : findDefinite(pronoun, resource, request.params);
  if (definite.length > 0)
    return choose(task, Object.assign(new CollectionOfRows(), { rows: [...definite] }), 'subject');
  if (isPersonal(pronoun)) {
    // After "who is his colleague", "call his colleague" is about the same person.
    const asked = BotContextManager.getInstance().getContext()?.request;
    const isAsked = resource === CONTACTS && asked?.resource === resource;
    const colleague = isAsked && asked.parent?._getResourceName() === resource ? asked.parent : undefined;
    const people = colleague ? onlyRow(colleague) : await findPeople();
    if (people?.rows.length) return choose(task, people, 'parent');
    return askForRecord(request, result, answer, CONTACTS, 'parent');
  }
  const named = pronounTypes.length > 0 ? findOfTypes(pronounTypes) : undefined;
  if (named && named.rows.length > 1) return choose(task, named, 'parent');
  const topic = pronounTypes.length > 0 ? named?.rows[0] : await getTopic(pronoun);
  // A task about a visit belongs to the same people.
  const isNew = request.method === 'CREATE';
  const isActivity = topic?.getDefinition().getTypeDefinition().getAttribute('ActivityId') !== undefined;
  const hasCustomer = topic?.get('AccountId') || topic?.get('PrimaryContactId');
  if (topic && isNew && isActivity && hasCustomer) return choose(task, onlyRow(topic), 'parent');
  const hasRecords = topic && (await canHaveRelated(resource, topic));
  // "Their deals" are those of a person's company, and "when am I meeting them" isn't about a deal.
  const isCompany = topic?._getResourceName() !== ACCOUNTS && isPlural(pronoun);
  if (hasRecords && !(isCompany && request.method === 'GET')) return choose(task, onlyRow(topic), 'parent');
  // "Who else works there?" is about the company of the person.
  const accounts = topic && (await canHaveRelated(ACCOUNTS, topic)) ? await fetchRelated(ACCOUNTS, topic) : undefined;
  const [account] = accounts?.rows ?? [];
  if (account && (await canHaveRelated(resource, account))) return choose(task, onlyRow(account), 'parent');
  if (hasRecords) return choose(task, onlyRow(topic), 'parent');
  // After a task without a customer, "there" still means the last one.
  const [customer] =
    isNew && isPlural(pronoun) ? [ACCOUNTS, CONTACTS].flatMap((type) => findOfTypes([type]) ?? []) : [];
  if (customer?.rows.length === 1) return choose(task, customer, 'parent');
  // "Mark the task as done" is about the task itself.
  if (request.method === 'UPDATE' && !isPossessive(pronoun)) return undefined;
  // In "paint the doors and ship them", the word refers to something in the user's own text.
  const isReference = request.pronoun !== undefined || pronounTypes.length > 0;
  const [type = isPlural(pronoun) ? ACCOUNTS : undefined] = pronounTypes;
  return isReference ? askForRecord(request, result, answer, type, 'parent') : undefined;
}
