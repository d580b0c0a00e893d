import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from '../language/entities.ts';
import { canBeCalled } from '../language/firstNames.ts';
import { getImpliedParams } from '../language/params.ts';
import {
  beginsWithThat,
  canBePerson,
  contactsThem,
  implied,
  isCompanyOf,
  isContactOf,
  isHere,
  isNeuter,
  isPersonal,
  isPlural,
  isPossessive,
  isThatOne,
  isThe,
  isThere,
} from '../language/pronouns.ts';
import { findCanceledByAnybody } from './canceled.ts';
import {
  ACCOUNTS,
  CONTACTS,
  canBeSubject,
  changesPlan,
  choose,
  getPlannedBefore,
  isAhead,
  namedTypes,
  type Question,
  type Role,
} from './chooseRecord.ts';
import { companyOf, customerTypes, getShownCustomer, hasCustomer, isOf } from './currentCustomer.ts';
import { type Ask, findCurrentPerson, findPerson } from './findPerson.ts';
import { GUESTS } from './guests.ts';
import { findNumbered } from './listedRecords.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { askForRecord } from './prompts.ts';
import {
  findAnsweredPeople,
  findCreation,
  findDefinite,
  findOfTypes,
  findPeople,
  getContactName,
  getLastAnswer,
  getListOwner,
  getLists,
  getSelectedRow,
  getShownSingly,
  getTopic,
  getTopicCompany,
  meets,
  pastTypes,
} from './references.ts';
import { canHaveRelated, fetchPlanned, fetchRelated, isRelated } from './related.ts';
import { onlyRow, toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

// Resolves words such as "it", "her" and "there" with two tables of rules: one for the record that a request is about,
// and one for the record to which the requested records belong.

/** A request, and the part of the conversation to which its words can refer. */
interface Reference {
  readonly request: BotQueryRequest;
  readonly pronoun: string | undefined;
  /** The record that the conversation is about. */
  readonly topic: Row | undefined;
  /** Lists on screen. */
  readonly lists: readonly BotQueryResult[];
  /** Lists whose records can have what the user asks for. */
  readonly suitableLists: readonly BotQueryResult[];
  /** Whether a record of this type can have what the user asks for. */
  readonly canBeMeant: (type: string) => Promise<boolean>;
}

/** Records, a list or a number in the last lists. If there are several records, the assistant asks which one it is. */
type Found = CollectionOfRows | BotQueryResult | number | Ask | undefined;

type Rule<Words> = (reference: Words) => Found | Promise<Found>;

const typeOf = (row: Row) => row._getResourceName();

/** Whether the user wants to contact a person, and not for example call a company. */
const isForPerson = ({ deviceAction, resource }: BotQueryRequest) =>
  deviceAction !== undefined && (!resource || resource === CONTACTS);

const findRelated = async (type: string, row: Row): Promise<CollectionOfRows | undefined> =>
  (await canHaveRelated(type, row)) ? fetchRelated(type, row) : undefined;

/** Finds the first records of these types that belong to a record and have what the user asks for, such as a phone. */
export async function findRelatedWith(
  request: BotQueryRequest,
  row: Row,
  types: readonly string[],
): Promise<CollectionOfRows | undefined> {
  if (!request.isFieldQuery && (request.method !== 'GET' || !request.child)) return undefined;
  for (const type of types) {
    const related = (await canBeSubject(request, type)) ? await findRelated(type, row) : undefined;
    if (related?.rows.length) return related;
  }
  return undefined;
}

export const personFirst: readonly string[] = [CONTACTS, ...namedTypes];

/** Fields of which the user wants to know the person's, even if a company or record has them, too. */
const personalFields: readonly string[] = ['PhoneNumber', 'MobileNumber', 'EmailAddress', 'JobTitle'];

/**
 * Asks whom "him" or "there" means after a sentence about somebody else that wasn't understood, such as "does Tomasz have
 * the flu".
 */
function askInDoubt({ request, pronoun = '' }: Pick<Reference, 'request' | 'pronoun'>): Ask | undefined {
  const { isAboutUnknown, unknown } = Mentions.getInstance();
  const ask = isPersonal(pronoun) || isForPerson(request) ? CONTACTS : ACCOUNTS;
  const canBeOther = isAboutUnknown && (unknown.length === 0 || unknown.some((row) => typeOf(row) === ask));
  // In "open deals", the user says no such word.
  const isSaid = request.utterance.toLowerCase().includes(pronoun);
  return canBeOther && isSaid && isPossessive(pronoun) && !isContactOf(pronoun) ? { ask } : undefined;
}

/** The records that a request can be about. The first rule that finds any decides. */
const subjectRules: readonly Rule<Reference>[] = [
  askInDoubt,

  // "Who's my next meeting with" > "phone number", and the same after the meeting itself
  async ({ request: { requestedFields }, pronoun, topic }) => {
    const isPersonalField =
      requestedFields.length > 0 && requestedFields.every(({ id }) => personalFields.includes(id));
    if (pronoun || !isPersonalField) return undefined;
    const isMeeting = topic?.get('ActivityStartDate') !== undefined;
    return (await findAnsweredPeople()) ?? (isMeeting ? findRelated(CONTACTS, topic) : undefined);
  },

  // "Show the annual review" > "remind me to print the contract" > "who's it with" isn't about the task, which is for nobody.
  ({ request: { requestedFields }, topic }) => {
    const { isJustSaved, records } = Mentions.getInstance();
    const isWho = requestedFields.some(({ id }) => id === 'Contact');
    const last = isWho && isJustSaved && topic && !hasCustomer(topic) ? records.find(hasCustomer) : undefined;
    return last && onlyRow(last);
  },

  // "When do I see Eoin" > "call Ronan" > "who's coming" is about the appointment.
  ({ request: { isFieldQuery, resource = '' }, pronoun, topic }) => {
    const isOfOther = isFieldQuery && !pronoun && topic !== undefined && !customerTypes.includes(resource);
    const last =
      isOfOther && typeOf(topic) === CONTACTS ? BotContextManager.getInstance().getContextRow(resource) : undefined;
    return last && typeOf(last) === resource ? onlyRow(last) : undefined;
  },

  // "Who works there" > "call them"
  ({ request, pronoun, suitableLists: [list] }) =>
    request.deviceAction && isPlural(pronoun) && list?.resource === CONTACTS ? list : undefined,

  // "Show Una Lynch" > "open her account"
  ({ request, pronoun, topic }) =>
    topic && isCompanyOf(pronoun) && !request.deviceAction ? findRelated(ACCOUNTS, topic) : undefined,

  // "Show Una Lynch" > "make her the main contact" changes her company.
  ({ request, topic }) =>
    topic && typeOf(topic) === CONTACTS && request.method === 'UPDATE' && request.changedField === 'Contact'
      ? findRelated(ACCOUNTS, topic)
      : undefined,

  // "Show Ballymore Creamery" > "their deals" > "who's the main contact" is about the customer, but not "what's the budget".
  async ({ request, pronoun, lists, canBeMeant }) => {
    const owner = lists.length > 0 ? getListOwner() : undefined;
    const isAmount = request.requestedFields.some(({ id }) => id === 'Amount');
    const isQuestion = !isAmount && (request.isFieldQuery || request.child !== undefined);
    return owner && !pronoun && isQuestion && (await canBeMeant(typeOf(owner))) ? onlyRow(owner) : undefined;
  },

  // "Show Una Lynch" > "any visits to them" > "who's the contact there" is about her company.
  ({ request, pronoun, topic }) =>
    topic && isThere(pronoun) && request.isFieldQuery ? findRelated(ACCOUNTS, topic) : undefined,

  // "Deals at Ballymore Creamery" > "change the amount". After one appointment and one task, it can be either.
  ({ request, pronoun, suitableLists }) => {
    if (request.deviceAction || isPersonal(pronoun) || isPlural(pronoun)) return undefined;
    // After one appointment and two calls, "who was it with" can mean any of them, but seldom a task.
    const [first, ...others] = suitableLists.filter(({ resource }) => resource !== 'tasks');
    if (first?.getRows()?.rows.length === 1 && others.length > 0) return { ask: undefined };
    const areSingle = suitableLists.every((list) => list.getRows()?.rows.length === 1);
    return suitableLists.length > 1 && areSingle ? 1 : suitableLists[0];
  },

  // "Show Kerrigan Cold Storage" > "she's the accountant" can be about anybody, even if only one woman works there.
  async ({ request, pronoun, topic, lists }) => {
    const isOfCompany = topic && typeOf(topic) === ACCOUNTS && !lists.some(({ resource }) => resource === CONTACTS);
    const isChange = isPersonal(pronoun) && request.method === 'UPDATE' && isOfCompany;
    const found = isChange ? await findPerson(pronoun) : undefined;
    const mentioned = Mentions.getInstance().records.map((row) => row.getUniqueKey());
    return found && 'rows' in found && !found.rows.some((row) => mentioned.includes(row.getUniqueKey()))
      ? { ask: CONTACTS, likely: found.rows }
      : undefined;
  },

  // "Call Sinéad" > "what's on tomorrow" > "what's her number"
  ({ pronoun }) => (getSelectedRow() ? undefined : findCurrentPerson(pronoun)),

  // "Show the cold room deal" > "call her"
  ({ pronoun }) => (isPersonal(pronoun) ? findPerson(pronoun) : undefined),

  // After a new appointment with Helen and one with Ronan, "move them to Monday" is about both, which isn't possible.
  async ({ request, pronoun, canBeMeant }) => {
    if (request.method !== 'UPDATE' || !isPlural(pronoun) || !getSelectedRow()) return undefined;
    // After one of Thursday's appointments, "them" can be Thursday's tasks.
    const listed = getLists().map((list) => list.getRows()?.rows ?? []);
    for (const rows of [getShownSingly(), ...listed]) {
      const [type = ''] = rows.map(typeOf);
      if (rows.length > 1 && !customerTypes.includes(type) && (await canBeMeant(type))) return toPage(rows);
    }
    return undefined;
  },

  // "Log a call with Sinéad" > "make it Thursday" is rather about her next visit, unlike "it was on Thursday".
  async ({ request, topic }) => {
    const creation = topic && typeOf(topic) === 'callReports' ? findCreation(topic) : undefined;
    if (!topic || !creation || request.method !== 'UPDATE' || request.tense) return undefined;
    const { DATE_ENTITY, DURATION_ENTITY } = BotEntity;
    const isDated = valuesOf(creation.values, DATE_ENTITY, DURATION_ENTITY).length > 0;
    const days = valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY);
    const canBeAhead = days.some((day) => isObject(day) && day.past !== undefined);
    const likely = canBeAhead && !isDated ? (await fetchPlanned(topic)).rows : [];
    return likely.length > 0 ? { ask: 'appointments', likely } : undefined;
  },

  // "Show Una Lynch" > "change the number"
  async ({ topic, canBeMeant }) => (topic && (await canBeMeant(typeOf(topic))) ? onlyRow(topic) : undefined),

  // "Show the cold room deal" > "call them"
  ({ request, pronoun }) => (isForPerson(request) ? findPeople(pronoun) : undefined),

  // "Appointments tomorrow" > "text him" is the contact of one of them, if possible of the only one with a man.
  async ({ request, pronoun, lists: [list] }) => {
    const page = list?.getRows();
    const [row] = page?.rows ?? [];
    const isMeant = isForPerson(request) || (request.isFieldQuery && isPersonal(pronoun));
    // After "which one is in Thurles" and the answer "none", it's nobody in the list.
    const isNobody = Mentions.getInstance().missing.length > 0;
    if (!page || !row || !isMeant || isNobody || !(await canHaveRelated(CONTACTS, row))) return undefined;
    const names = await Promise.all(page.rows.map(getContactName));
    const suitable = page.rows.filter((_, index) => canBeCalled(names[index], pronoun));
    return suitable.length > 0 && !page.hasMore ? toPage(suitable) : list;
  },

  ({ request, pronoun }) => (isPersonal(pronoun) || isForPerson(request) ? { ask: CONTACTS } : undefined),

  // "Show the compressor deal" > "its tasks" > "put them on hold"
  ({ suitableLists: [list] }) => list,

  // "Show the cold room deal" > "call her" > "what's the amount". But "move it to 3pm" isn't about a call from before.
  async ({ request, pronoun, topic, canBeMeant }) => {
    const isQuestion = request.isFieldQuery && !pronoun && topic && typeOf(topic) === CONTACTS;
    const company = topic && (request.method === 'UPDATE' || isQuestion) ? await getTopicCompany() : undefined;
    const contexts = BotContextManager.getInstance();
    const types = [...contexts.contextMap.keys()].filter((type) => !pronoun || customerTypes.includes(type));
    for (const type of company ? types.toReversed() : []) {
      const row = contexts.getContextRow(type);
      if (row && isOf(row, company) && (await canBeMeant(type))) return onlyRow(row);
    }
    return undefined;
  },

  // "Log a call with Sinéad, she wants to move our meeting" > "move it to Friday" is about a planned one with her company.
  // If the report doesn't say so, it's one that was shown before, or the user has to say which. "Make it two hours" can also
  // be about the report.
  async ({ request, topic }) => {
    if (!topic || !pastTypes.includes(typeOf(topic))) return undefined;
    // Calls in a customer's history don't change.
    const isHistory = typeOf(topic) === 'interactions' && changesPlan(request) && request.tense !== 'past';
    if (!isHistory && !isAhead(request)) return undefined;
    const shown = getPlannedBefore(topic);
    const planned = await fetchPlanned(topic);
    const isMentioned = findCreation(topic)?.tense === 'ahead';
    const isClear = isHistory || request.tense !== undefined || request.changedField === GUESTS;
    if (isClear && !isMentioned && shown.length > 0) return toPage(shown);
    const likely = planned.rows;
    return (isClear && isMentioned) || likely.length === 0 ? planned : { ask: 'appointments', likely };
  },

  // "Open Ballymore Creamery" > "what's the close date" is about a deal. "Their phone number" is the one that "call
  // them" uses.
  async ({ request, pronoun, topic }) => {
    const types = request.child || !pronoun ? namedTypes : isPlural(pronoun) ? personFirst : [];
    const related = topic && (await findRelatedWith(request, topic, types));
    if (related) request.parent = topic;
    return related;
  },
];

/** Words for the customer or person to whom the requested or new records belong. */
interface Owner extends Pick<Reference, 'request' | 'pronoun' | 'topic'> {
  readonly resource: string;
}

/** Appointments belong to the customer of a call report, even if the report is about one of them. */
const canHave = async (resource: string, row: Row | undefined) =>
  row && !(resource === 'appointments' && typeOf(row) === 'callReports') && (await canHaveRelated(resource, row))
    ? onlyRow(row)
    : undefined;

/** "The deal" is an open one of the person that the conversation is about, or else one of their company. */
async function findOwnerWith(resource: string, topic: Row): Promise<Row> {
  const owned = typeOf(topic) === CONTACTS ? await findRelated(resource, topic) : undefined;
  const open = owned ? await getImpliedParams(resource, []) : [];
  if (!owned || owned.rows.some((row) => meets(row, open))) return topic;
  const company = (await findRelated(ACCOUNTS, topic))?.rows[0];
  return company && (await findRelated(resource, company))?.rows.length ? company : topic;
}

/** Types that get their main contact from a person, and only the company from an activity. */
const typesOfPeople: readonly string[] = ['opportunities', 'leads'];

/** The records to which others can belong. The first rule that finds any decides. */
const ownerRules: readonly Rule<Owner>[] = [
  askInDoubt,

  // "Who is his colleague" > "call his colleague" is about the same person.
  ({ pronoun, resource }) => {
    const { request, response } = getLastAnswer() ?? {};
    const isAsked = isPersonal(pronoun) && resource === CONTACTS && response?.resource === resource;
    return isAsked && request?.parent && typeOf(request.parent) === resource ? onlyRow(request.parent) : undefined;
  },

  // "Call Una" > "what's next" > "remind me to call her at two"
  ({ request, pronoun }) => (request.method === 'CREATE' ? findCurrentPerson(pronoun) : undefined),

  // "Show the cold room deal" > "her tasks"
  ({ pronoun }) => (isPersonal(pronoun) ? findPerson(pronoun) : undefined),

  ({ pronoun }) => (isPersonal(pronoun) ? { ask: CONTACTS } : undefined),

  // "Leads in Galway" > "tasks for this lead"
  ({ request: { pronounTypes } }) => {
    const named = findOfTypes(pronounTypes);
    return named && named.rows.length > 1 ? named : undefined;
  },

  // "Show the site walk" > "add a task about it" is for the same people.
  async ({ request, topic, resource }) => {
    const isActivity = topic?.getDefinition().getTypeDefinition().getAttribute('ActivityId') !== undefined;
    const isOfCustomer = topic?.get('AccountId') || topic?.get('PrimaryContactId');
    if (!topic || request.method !== 'CREATE' || !isActivity || !isOfCustomer) return undefined;
    // "Log a meeting with Tomasz" > "create an opportunity from that"
    const people = typesOfPeople.includes(resource) ? await findRelated(CONTACTS, topic) : undefined;
    return people?.rows.length ? people : onlyRow(topic);
  },

  // "Who works at Ballymore Creamery" > "call Donal" > "log a call, he wants it in March" is with Donal.
  ({ request, pronoun, topic }) => {
    const selected = getSelectedRow();
    const isPerson = selected !== undefined && typeOf(selected) === CONTACTS;
    const isCompany = topic !== undefined && typeOf(topic) === ACCOUNTS;
    return request.method === 'CREATE' && isNeuter(pronoun) && isPerson && isCompany ? onlyRow(selected) : undefined;
  },

  // "Show the pier lead" > "create an opportunity for it"
  async ({ request, pronoun, topic, resource }) => {
    const isNew = request.method === 'CREATE' && !request.child && isNeuter(pronoun);
    return topic && isNew && (await isRelated(resource, typeOf(topic))).hasRelationShip ? onlyRow(topic) : undefined;
  },

  // "Show Una Lynch" > "when did we last meet"
  ({ request, pronoun, topic, resource }) =>
    topic && typeOf(topic) === CONTACTS && request.furtherProcessing && canBePerson(pronoun)
      ? canHave(resource, topic)
      : undefined,

  // "Show Ballymore Creamery" > "their deals". After a person, these are those of the company.
  ({ request, pronoun, topic, resource }) => {
    const isOfCompany = topic && typeOf(topic) !== ACCOUNTS && isPlural(pronoun) && request.method === 'GET';
    return isOfCompany ? undefined : canHave(resource, topic);
  },

  // "Show Una Lynch" > "who else works there"
  async ({ topic, resource }) => canHave(resource, topic && (await findRelated(ACCOUNTS, topic))?.rows[0]),

  // "Show Una Lynch" > "their tasks" if she has no company
  ({ topic, resource }) => canHave(resource, topic),

  // "Create a task to order ice" > "book a meeting there" is with the last customer.
  ({ request, pronoun }) => {
    const isNew = request.method === 'CREATE' && isPlural(pronoun);
    const customers = isNew ? [ACCOUNTS, CONTACTS].map((type) => findOfTypes([type])) : [];
    return customers.find((found) => found?.rows.length === 1);
  },
];

const isAnswer = (found: Found) =>
  found instanceof CollectionOfRows
    ? found.rows.length > 0
    : found instanceof BotQueryResult
      ? found.getRows()?.rows.length !== 0
      : found !== undefined;

async function findFirst<Words>(rules: readonly Rule<Words>[], words: Words): Promise<Found> {
  for (const rule of rules) {
    const found = await rule(words);
    if (isAnswer(found)) return found;
  }
  return undefined;
}

/** Continues with the only record that was found, or asks which one the user means. */
async function use(task: SearchTask, found: NonNullable<Found>, role: Role): Question {
  const { request, answer, result } = task;
  if (found instanceof CollectionOfRows) return choose(task, found, role);
  if (found instanceof BotQueryResult) {
    // Other pages of the list can also contain the record. "Them" still means the customer to whom the list belongs.
    result.paginationKey = found.paginationKey;
    request.parent ??= BotMultiRowContextHandler.getInstance().getContext()?.request.parent;
    return choose(task, found.getRows() ?? toPage([]), role);
  }
  if (typeof found === 'object') return askForRecord(request, result, answer, found.ask, role, found.likely);
  request.index = found;
  return findNumbered(task);
}

/**
 * Returns the type if a request means a record that isn't selected, as in "make it Friday" after the user has discarded
 * a new task, or after the answer "No appointments found".
 */
export async function findUnselectedType(request: BotQueryRequest): Promise<string | undefined> {
  const { pronoun, method } = request;
  const isThat = beginsWithThat(pronoun);
  if (!isNeuter(pronoun) && ((pronoun && !isThat) || method !== 'UPDATE')) return undefined;
  const mentions = Mentions.getInstance();
  const selectedType = getSelectedRow()?._getResourceName();
  // Records that don't exist can't get notes or answer questions.
  const missingTypes = method === 'UPDATE' ? mentions.typesOf('unsaved', 'missing', 'another') : [];
  const types = [
    ...missingTypes,
    ...mentions.typesOf('refused', 'misheard', 'unknown').filter((type) => type !== selectedType),
  ];
  const areMeant = await Promise.all(types.map((type) => canBeSubject(request, type)));
  return types.find((_, index) => areMeant[index]);
}

/** Whether a change, such as "cancel it", can be about the selected record. */
export async function canChangeSelected(request: BotQueryRequest): Promise<boolean> {
  const type = getSelectedRow()?._getResourceName();
  const isMeant = type !== undefined && (!request.resource || request.resource === type);
  // Once a task is saved, "call it Plant tour" renames it.
  const text = Mentions.getInstance().isJustSaved ? request.text : undefined;
  return (
    isMeant &&
    (request.newValueText ?? text) !== undefined &&
    !(await findUnselectedType(request)) &&
    (await canBeSubject(request, type))
  );
}

/**
 * Returns the record that a change is about. After "the first task is done", "move it to 10" is about the visit from before.
 * "It's done" can't be about a visit that hasn't begun, and after tasks, neither can "tick it off".
 */
function findChangeable(topic: Row | undefined, { method, values, tense }: BotQueryRequest): Row | undefined {
  const { COMPLETED_ENTITY, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY } = BotEntity;
  if (!topic || method !== 'UPDATE') return topic;
  const hasTasks = Mentions.getInstance().contexts.some(({ response }) => response.resource === 'tasks');
  const isCompleted = (hasTasks || tense === 'past') && valuesOf(values, COMPLETED_ENTITY).length > 0;
  const isAhead = toInstant(topic.get('ActivityStartDate')) > Date.now();
  if (isCompleted && isAhead) return undefined;
  // After an appointment and a reminder, "it's cancelled" is rather about the appointment.
  const isCanceled = tense === 'past' && valuesOf(values, BotEntity.CANCELED_ENTITY).length > 0;
  const isPlanned = (row: Row) => toInstant(row.get('ActivityStartDate')) > Date.now();
  if (isCanceled && typeOf(topic) === 'tasks' && Mentions.getInstance().records.some(isPlanned)) return undefined;
  const isMoved = valuesOf(values, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).length > 0;
  const isDone = (row: Row) => typeOf(row) === 'tasks' && row.get('StatusCode') === 'COMPLETE';
  if (!isMoved || !isDone(topic)) return topic;
  return Mentions.getInstance().records.find((row) => row.get('ActivityStartDate') && !isDone(row));
}

/** Finds the record to which "it" or "her" refers, or the selected one if the user doesn't say which one they mean. */
export async function findInChat(task: SearchTask): Question {
  const { request } = task;
  const { resource } = request;
  // After "what's Gerard's mobile", "change it" means the number.
  const isField =
    isNeuter(request.pronoun) &&
    Mentions.getInstance().selected?.contexts[0]?.request.isFieldQuery &&
    (await canChangeSelected(request));
  const pronoun = isField ? undefined : request.pronoun;
  const canBeMeant = async (type: string) =>
    (!resource || resource === type) &&
    !(type === CONTACTS ? isNeuter(pronoun) : isPersonal(pronoun)) &&
    (await canBeSubject(request, type));
  const isThat = isThatOne(pronoun);
  // "Call Declan" > "what else do I have tomorrow" > "where's that" isn't about Declan.
  const isListed =
    isThat && Mentions.getInstance().isSelectedAgain && getSelectedRow()?._getResourceName() === CONTACTS;
  const lists = getSelectedRow() && !isListed ? [] : getLists().filter((list) => list.getRows()?.rows.length);
  const areSuitable = await Promise.all(lists.map((list) => canBeMeant(list.resource ?? '')));
  const unselectedType = await findUnselectedType(request);
  const isOfOther = unselectedType !== undefined && Mentions.getInstance().typesOf('another').includes(unselectedType);
  const suitableLists = isOfOther ? [] : lists.filter((_, index) => areSuitable[index]);
  // "Remind me to print the offer" > "no, on Monday" changes the reminder, and not the last customer's visit.
  // After an appointment with Gerard and a new one with nobody, "cancel that" and "how long" are about the latter.
  const [last] = pronoun && !isThat ? [] : [getSelectedRow()];
  const selected = last && (request.method === 'UPDATE' || (await canBeMeant(typeOf(last)))) ? last : undefined;
  const topic = unselectedType ? undefined : findChangeable(selected ?? (await getTopic(pronoun)), request);
  const reference = { request, pronoun, topic, lists, suitableLists, canBeMeant };
  const found = await findFirst(subjectRules, reference);
  // "Show the compressor deal" > "what's its mobile number"
  const isUnknownField = topic && isNeuter(pronoun) && request.fieldWords !== undefined;
  if (!found && isUnknownField) return createNotUnderstood([request.fieldWords ?? '']);
  const likely = [getSelectedRow() ?? []].flat().filter((row) => typeOf(row) === unselectedType);
  return use(task, found ?? { ask: resource ?? unselectedType, likely }, 'subject');
}

/**
 * Finds the customer or person to whom the requested or new records belong, as in "her deals". "That visit" is the
 * visit itself.
 */
export async function findOwnerInChat(task: SearchTask, pronoun: string, resource: string): Question {
  const { request } = task;
  const { pronounTypes, method } = request;
  // After a visit, "any other customers there" is about a place that nobody has named.
  if (method === 'GET' && resource === ACCOUNTS && isThere(pronoun) && request.botResource?.isSingular === false)
    return createNotUnderstood([pronoun]);
  const canceled = await findCanceledByAnybody(request);
  if (canceled) return askForRecord(request, task.result, task.answer, resource, 'subject', canceled);
  // "Log a call with Ciara" > "the call took ten minutes", also after a call to her colleague
  const selected = getSelectedRow();
  const company = selected && companyOf(selected);
  const isVisit = (row: Row) =>
    ['appointments', 'callReports'].includes(typeOf(row)) &&
    (row.getUniqueKey() === selected?.getUniqueKey() || (Boolean(company) && isOf(row, company)));
  const isOver = resource === 'appointments' && request.tense === 'past';
  const latest = isOver ? Mentions.getInstance().records.find(isVisit) : undefined;
  if (latest && typeOf(latest) === 'callReports' && meets(latest, request.params))
    return choose(task, onlyRow(latest), 'subject');
  // "Her visit" belongs to a person, and "a task about it" is a new one.
  const isAbout = (request.pronoun ?? request.textPronoun) !== undefined;
  const isNewAbout = method === 'CREATE' && !request.child && isAbout;
  const definite = isNewAbout || isPossessive(pronoun) ? [] : findDefinite(pronoun, resource, request.params);
  // After a report on a visit and a new appointment, "how long was the visit" is about the report.
  const areAhead = definite.every((row) => toInstant(row.get('ActivityStartDate')) > Date.now());
  const isPast =
    resource === 'appointments' && definite.length > 0 && areAhead && request.isFieldQuery && request.tense === 'past';
  const isReport = (row: Row) => typeOf(row) === 'callReports' && meets(row, request.params);
  const report = isPast ? Mentions.getInstance().records.find(isReport) : undefined;
  if (report) return choose(task, onlyRow(report), 'subject');
  if (definite.length > 0) return choose(task, toPage(definite), 'subject');
  // "What's next" > "the deal is won" isn't about that appointment's deal.
  const isOfCustomer = isThe(pronoun) && customerTypes.includes(resource);
  // "Call Una" > "what's on tomorrow" > "open deals"
  const isImplied = request.pronoun === undefined && pronoun === implied.there && !request.meanings.there;
  // "What's on on Friday" > "book a visit there at 10"
  const isNewThere = method === 'CREATE' && isThere(pronoun) && !isHere(pronoun);
  const isOnAgenda = selected !== undefined && !customerTypes.includes(typeOf(selected));
  const isCurrent = selected
    ? isNewThere || (isOfCustomer && (method === 'UPDATE' || !isOnAgenda))
    : isNewThere || isOfCustomer || isImplied;
  const current = isCurrent ? getShownCustomer() : undefined;
  const customer = current && selected && isOf(selected, companyOf(current)) ? selected : current;
  const topic = pronounTypes.length > 0 ? findOfTypes(pronounTypes)?.rows[0] : (customer ?? (await getTopic(pronoun)));
  const owner = isOfCustomer && topic ? await findOwnerWith(resource, topic) : topic;
  const found = await findFirst(ownerRules, { request, pronoun, topic: owner, resource });
  // "What's her deal worth" can be about one of her company.
  const isOneOfHers = method !== 'CREATE' && customerTypes.includes(resource) && request.botResource?.isSingular;
  const [person, other] = isOneOfHers && found instanceof CollectionOfRows ? found.rows : [];
  if (person && !other) return choose(task, onlyRow(await findOwnerWith(resource, person)), 'parent');
  if (found) return use(task, found, 'parent');
  // "What's on on Friday" > "what's the deal" is that of one of the appointments, and never all deals.
  if (method === 'GET' && isThe(pronoun) && request.botResource?.isSingular && request.index < 0) {
    const lists = getLists().filter((list) => list.getRows()?.rows.length);
    const canOwn = await Promise.all(lists.map((list) => canHaveRelated(resource, list.getRows()?.rows[0] as Row)));
    const owners = lists.find((_, index) => canOwn[index]);
    return owners && !getSelectedRow() ? use(task, owners, 'parent') : use(task, { ask: resource }, 'subject');
  }
  // "Mark the task as done" is about the task itself.
  if (method === 'UPDATE' && !isPossessive(pronoun)) return undefined;
  // In "paint the doors and ship them", the word refers to something in the user's own text.
  const isReference = request.pronoun !== undefined || pronounTypes.length > 0 || contactsThem(request.text);
  const [ask = isPlural(pronoun) ? ACCOUNTS : undefined] = pronounTypes;
  return isReference ? use(task, { ask }, 'parent') : undefined;
}
