import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import {
  matchesOf,
  placeEntities,
  replaceEntities,
  selectEntities,
  textsOf,
  toLastDays,
  valuesOf,
} from '../language/entities.ts';
import {
  asksWhichOnes,
  implied,
  isAboutPeople,
  isContinuation,
  isOfLastList,
  isOfList,
  isPersonal,
  isPlural,
  isThe,
  isWhat,
  isWhich,
  limitsList,
} from '../language/pronouns.ts';
import { transform } from '../transform/transform.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import {
  answerNextQuestion,
  continueQuestion,
  filterAnsweredLists,
  filterList,
  isDay,
  isListOfDay,
} from './continueList.ts';
import { getShownCustomer } from './currentCustomer.ts';
import { askWhom, findPerson } from './findPerson.ts';
import { canHaveGuests, FORMER_GUESTS, GUESTS } from './guests.ts';
import { isAboutShownCustomer } from './impliedCustomer.ts';
import { areListedDaysOver, isAboutListedDays } from './listedDays.ts';
import { createNotUnderstood, createRemark } from './notUnderstood.ts';
import { dateOf, findLastTimedType, isDayUnclear, toDay } from './plannedDay.ts';
import { getLists, getSelectedRow } from './references.ts';
import { isReply, isTypeOnly } from './replyKinds.ts';
import { toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';
import { answerForShownCustomer, answerWithLists } from './severalLists.ts';
import { type Step, takeSteps } from './steps.ts';

const wordsOf = ({ values }: BotQueryRequest) => textsOf(values, BotEntity.STOPWORDS_ENTITY);

/** After a list of meetings, "the one with Jarlath" is one of them, even if several people have this name. */
function findNamedOne({ request }: SearchTask): undefined {
  const { intentType, resource, recordName, parentRecordName } = request;
  const isOne = intentType === 'FILTER_SALES_RECORDS' && wordsOf(request).some(isOfLastList);
  const name = parentRecordName ?? recordName;
  const areOwned = getLists().every((list) => list.resource !== 'accounts' && list.resource !== 'contacts');
  if (!isOne || !name || resource || !areOwned || getLists().length === 0) return;
  Object.assign(request, { intentType: 'GET_SALES_RECORDS', pronoun: implied.one, recordName: name });
  Object.assign(request, { parentRecordName: undefined, parentTypes: [] });
}

/** A meeting "with her and Eoin" is with both. She must be found before Eoin becomes the last person. */
async function findCompanion({ request }: SearchTask): Promise<BotQueryResult | undefined> {
  const { method, child, resource = '', pronoun, parentRecordName } = request;
  const isWithBoth = method === 'CREATE' && !child && parentRecordName !== undefined && isPersonal(pronoun);
  if (!isWithBoth || !(await canHaveGuests(resource))) return undefined;
  const found = await findPerson(pronoun);
  const [person, other] = found && 'rows' in found ? found.rows : [];
  if (!person || other) return createNotUnderstood([pronoun ?? '']);
  request.others = [person];
  return undefined;
}

/** "Invite him to the meeting with Lucia" is about the person before this sentence, or in one that was refused. */
async function findInvited({ request }: SearchTask): Promise<BotQueryResult | undefined> {
  const [pronoun = ''] = matchesOf(request.values, BotEntity.VK_PRONOUNS).map(({ originalString }) =>
    originalString.trim(),
  );
  if (![GUESTS, FORMER_GUESTS].includes(request.changedField ?? '')) return undefined;
  // "Ana's coming instead" would also have to leave somebody out.
  const { instead } = request.meanings;
  if (instead) return createNotUnderstood([instead]);
  // "When do I see Gerard" > "who else works there" > "invite them"
  const answers = Mentions.getInstance().latestAnswers.map(({ contexts }) => contexts.flatMap(rowsOf));
  const shown = answers.find((rows) => rows.length > 0) ?? [];
  if (isPlural(pronoun) && shown.length > 0 && shown.every((row) => row._getResourceName() === 'contacts')) {
    request.others = shown;
    return undefined;
  }
  if (!isPersonal(pronoun)) return undefined;
  const refused = Mentions.getInstance().unknown.filter((row) => row._getResourceName() === 'contacts');
  const found = refused.length > 0 ? toPage(refused) : await findPerson(pronoun);
  const [person, other] = found && 'rows' in found ? found.rows : [];
  if (!person || other) return createNotUnderstood([pronoun]);
  request.others = [person];
  return undefined;
}

/** After a new site visit, "and one to Bandon Mills" is a site visit, too. */
function addTypeOfSaved(request: BotQueryRequest): void {
  const creation = Mentions.getInstance().contexts.findLast(
    (answer) => answer.request.method === 'CREATE' && answer.request.resource === request.resource,
  );
  const created = creation?.request;
  const { LIST_VALUE_ENTITY } = BotEntity;
  const hasType = matchesOf(request.values, LIST_VALUE_ENTITY).length > 0;
  // "And one for lunch" says what it is, unlike "and one with Helen: she's in a hurry" after a call.
  const isOther = request.text !== undefined && request.resource !== 'callReports';
  if (!creation || !created || hasType || isOther) return;
  const type = selectEntities(created.values, ({ field }) => field === 'Type');
  request.values = replaceEntities(request.values, type, [LIST_VALUE_ENTITY]);
  // "Lunch" is no type, and nobody has two on a day.
  const start = dateOf(rowsOf(creation)[0]);
  const [day] = valuesOf(request.values, BotEntity.DATE_ENTITY);
  const isOtherDay = isObject(day) && start !== undefined && toDay(start).startDate !== day.startDate;
  const isOneWord = /^\S+$/.test(created.text ?? '');
  if (created.resource === 'appointments' && isOneWord && isOtherDay) request.text = created.text;
}

/**
 * Finds out what "create one" means: after "any leads for them" a lead for this customer, after a saved task another one,
 * and after "notes for Kerrigan" a note.
 */
function completeNewOne({ request }: SearchTask): undefined {
  if (request.method !== 'CREATE' || !isOfLastList(request.pronoun)) return;
  const { selected, missing, isJustSaved } = Mentions.getInstance();
  const child = selected?.contexts[0]?.request.child;
  request.pronoun = undefined;
  if (child) {
    Object.assign(request, { child, subject: getSelectedRow(), isContextConfirmed: true });
    return;
  }
  const saved = isJustSaved ? getSelectedRow() : undefined;
  const lastAnswer = missing[0] ?? BotMultiRowContextHandler.getInstance().getContext();
  // "Cancel my meeting with Ronan" > "tell him" > "book a new one for Friday"
  const isThing = (row: Row) => !['accounts', 'contacts'].includes(row._getResourceName());
  const lastThing = Mentions.getInstance().records.find(isThing);
  // "Who works there" > "and one to Bandon Mills at 12" has a time, unlike people and tasks.
  const timedType = valuesOf(request.values, BotEntity.TIME_ENTITY).length > 0 ? findLastTimedType() : undefined;
  const lastType = saved?._getResourceName() ?? lastAnswer?.response.resource ?? lastThing?._getResourceName();
  request.resource ??= timedType ?? lastType;
  // After a report, "and one with Donal on Monday" is about last Monday.
  if (request.resource === 'callReports') request.values = toLastDays(request.values);
  if (!saved && !request.parentRecordName) request.parent ??= lastAnswer?.request.parent;
  if (saved ?? timedType) addTypeOfSaved(request);
}

/** After "what's on next week", "book a visit at 9" needs a day. */
function askForDay({ request, answer }: SearchTask): BotQueryResult | undefined {
  const { method, resource, child, values } = request;
  const isNew = method === 'CREATE' && resource === 'appointments' && !child;
  const hasDay = valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY).length > 0;
  const isTimed = valuesOf(values, BotEntity.TIME_ENTITY).length > 0;
  if (!isNew || !isTimed || hasDay || !isDayUnclear()) return undefined;
  const turn = new BotConversation(request, createRemark('which_day'), answer);
  return handleConversation(turn, BotUserActionType.DISPLAY_MESSAGE);
}

/** "Note: Gerard prefers emails" is for him, unless there's another record on screen. */
function findNoteOwner({ request }: SearchTask): undefined {
  const { method, child, recordName, parentRecordName, pronoun, index, mentionedNames } = request;
  const [name, other] = mentionedNames;
  // Notes "to tomorrow's visit" belong to this visit, even if their text names somebody else.
  const isNamed = (recordName ?? parentRecordName ?? pronoun ?? request.resource) !== undefined || index >= 0;
  if (method !== 'CREATE' || !child || isNamed || !name || other || getSelectedRow() || getLists().length > 0) return;
  Object.assign(request, { recordName: String(name.value), recordTypes: name.resources ?? [] });
}

/** After one call or report, "what did we say" is about this one. "What did we say last time" is about the latest. */
function findDiscussed({ request }: SearchTask): undefined {
  const { furtherProcessing, meanings, recordName, parentRecordName } = request;
  const [question = ''] = textsOf(request.values, BotEntity.REQUEST_TYPE_ENTITY);
  const selected = getSelectedRow();
  const isTalk = selected && ['callReports', 'interactions'].includes(selected._getResourceName());
  const isLatest = furtherProcessing?.key === 'lastAppointment' && !meanings.last;
  if (!isTalk || !isLatest || !isWhat(question) || (recordName ?? parentRecordName)) return;
  Object.assign(request, { subject: selected, allResources: [], furtherProcessing: undefined });
}

/** After "the first one is done", "and the second one" is done, too. */
function repeatChange({ request }: SearchTask): undefined {
  const [word] = matchesOf(request.values, BotEntity.STOPWORDS_ENTITY);
  const isNext = request.index >= 0 && word?.beginOffset === 0 && isContinuation(word.originalString.toLowerCase());
  const { contexts, isJustSaved } = Mentions.getInstance();
  const last = contexts.findLast((context) => context.request.intentType !== undefined)?.request;
  if (!isNext || request.method !== 'GET' || !isJustSaved || last?.method !== 'UPDATE' || last.index < 0) return;
  const { method, intentType, values, newValueText, changedField, fieldWords } = last;
  Object.assign(request, { method, intentType, values, newValueText, changedField, fieldWords });
}

function addShownCustomer({ request }: SearchTask): undefined {
  if (isAboutShownCustomer(request)) request.textPronoun = implied.there;
}

/** After a list of tasks, "high priority" is a condition. */
function readValueAsCondition({ request }: SearchTask): undefined {
  const isValue = request.intentType === 'REPLY' && textsOf(request.values, BotEntity.LIST_VALUE_ENTITY).length > 0;
  if (isValue && getLists().length > 0 && !getSelectedRow()) request.intentType = 'FILTER_SALES_RECORDS';
}

/** "Only the open ones" is unclear without a list, and after a question about others that wasn't understood. */
function refuseUnclearCondition({ request }: SearchTask): BotQueryResult | undefined {
  const isLimit = wordsOf(request).some(limitsList);
  const isUnclear = Mentions.getInstance().isListOutdated
    ? isLimit || !request.resource
    : isLimit && !BotMultiRowContextHandler.getInstance().getContext();
  const isFilter = request.intentType === 'FILTER_SALES_RECORDS';
  // After a saved visit, "and Seamus" is about that, and not about the list before it.
  const isOfSaved = Mentions.getInstance().isJustSaved && request.recordName !== undefined;
  // After "who's the plant manager", "with him" is about a visit, and not about the people in the answer.
  const isPerson = isPersonal(request.pronoun) && !request.resource && !wordsOf(request).some(isContinuation);
  const isOfPeople = isPerson && getLists().length > 0 && getLists().every(({ resource }) => resource === 'contacts');
  return isFilter && (isUnclear || isOfSaved || isOfPeople) ? createNotUnderstood([request.utterance]) : undefined;
}

const datedTypes = ['appointments', 'callReports', 'interactions', 'tasks'];

/** After "what did I do last week", "how many visits" is about that week. */
function continueCount({ request }: SearchTask): undefined {
  const { intentType, meanings, allResources } = request;
  const isBare = intentType === 'COUNT_SALES_RECORDS' && /^\S+$/.test(meanings.onlyKind ?? '');
  const areDated = allResources.length > 0 && allResources.every((type) => datedTypes.includes(type));
  if (!isBare || !areDated || !isAboutListedDays()) return;
  request.intentType = 'FILTER_SALES_RECORDS';
  // Visits that are over can also be the call reports on the screen.
  const isVisit = textsOf(request.values, BotEntity.VISIT_ENTITY).length > 0;
  if (isVisit && areListedDaysOver()) Object.assign(request, { resource: undefined, allResources: [] });
}

async function filterSeveralLists(task: SearchTask): Promise<BotQueryResult | undefined> {
  // After "what did I do yesterday", "and calls" is a question of its own.
  if (task.request.allResources.length > 1) return undefined;
  const filtered = await filterAnsweredLists(task);
  return filtered.length > 0 ? answerWithLists(task, filtered) : undefined;
}

async function answerWithSeveralTypes(task: SearchTask): Promise<BotQueryResult | undefined> {
  const { request, answer } = task;
  const isNewDay = isDay(task) && !(await isListOfDay(request));
  // "Tomorrow" means "what do I have tomorrow".
  const types = isNewDay ? ['appointments', 'tasks'] : request.allResources;
  if (types.length < 2) return undefined;
  const { textPronoun } = request;
  const requests = await Promise.all(
    types.map(async (type) => Object.assign(await transform(answer, type), { textPronoun })),
  );
  // "How many visits did I do last month" > "and how many calls"
  if (request.intentType === 'FILTER_SALES_RECORDS' && !isNewDay) await Promise.all(requests.map(continueQuestion));
  const usable = requests.filter(({ unusableWords }) => unusableWords.length === 0);
  return answerWithLists(task, usable.length > 0 ? usable : requests.slice(0, 1));
}

/** "The account" and "which account" mean the one whose records are on screen, or that of the selected contact. */
function findDefinite({ request }: SearchTask): undefined {
  const [question = ''] = textsOf(request.values, BotEntity.REQUEST_TYPE_ENTITY);
  const isDefinite =
    request.intentType === 'GET_SALES_RECORDS' &&
    (wordsOf(request).some(isThe) ||
      isWhich(question) ||
      (isWhat(question) && request.resource === 'accounts' && request.botResource?.isSingular === true));
  if (!(isReply(request) || isDefinite) || !isTypeOnly(request)) return;
  const customer = getShownCustomer();
  if (customer?._getResourceName() === request.resource) request.subject = customer;
  else request.textPronoun = implied.the;
}

/** Whether the user wants to see the last list again, as in "how many are there" or "show them". */
function isAboutList({ intentType, resource, child, ...request }: BotQueryRequest): boolean {
  if (resource ?? child) return false;
  if (intentType === 'COUNT_SALES_RECORDS') return true;
  const { pronoun, method, isFieldQuery, deviceAction } = request;
  return !getSelectedRow() && isOfList(pronoun) && method === 'GET' && !isFieldQuery && !deviceAction;
}

/** After "what's on today", "what's left" is about the appointments and the tasks, but not about those that are over. */
async function repeatSeveralLists(task: SearchTask): Promise<BotQueryResult | undefined> {
  const filter = Object.assign(task.request.clone(), { intentType: 'FILTER_SALES_RECORDS' });
  const requests = await filterAnsweredLists({ ...task, request: filter });
  const isRest = valuesOf(task.request.values, BotEntity.OPEN_ENTITY).length > 0;
  const toRest = (param: BotQueryParam) =>
    isRest && param.id === 'ActivityEndDate' && toInstant(param.value) < Date.now()
      ? new BotQueryParam(param.id, param.operator, new Date().toISOString())
      : param;
  for (const next of requests) next.params = next.params.map(toRest);
  return requests.length > 0 ? answerWithLists(task, requests) : undefined;
}

async function repeatList(task: SearchTask): Promise<BotQueryResult | undefined> {
  const { values, utterance } = task.request;
  if (!isAboutList(task.request)) return undefined;
  // After today's tasks, "who are they" isn't about these.
  const [question = ''] = textsOf(values, BotEntity.REQUEST_TYPE_ENTITY);
  const arePeople = getLists().some(({ resource = '' }) => ['accounts', 'contacts'].includes(resource));
  if (isAboutPeople(question) && !arePeople) return createNotUnderstood([utterance]);
  return Mentions.getInstance().missing[0]?.response ?? (await repeatSeveralLists(task)) ?? filterList(task);
}

/** Whether a value says the type, too, as in "any buyers" and "the dairies". */
function isTypeOfValue({ values, hasRequestWords, botResource, deviceAction }: BotQueryRequest): boolean {
  const [type] = matchesOf(values, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const [value] = matchesOf(values, BotEntity.LIST_VALUE_ENTITY);
  // "Customers in Killarney" is a whole question of its own.
  const isInPlace = matchesOf(values, ...placeEntities).length > 0;
  const isList = botResource?.isSingular === false && !deviceAction && !isInPlace;
  return isList && !hasRequestWords && type !== undefined && type.beginOffset === value?.beginOffset;
}

/**
 * Whether a question is about the records of the last list, as in "any buyers" and "who are the buyers" after "contacts
 * in Tralee".
 */
function asksAboutList(request: BotQueryRequest): boolean {
  const { resource, values, params, recordName, parentRecordName, pronoun } = request;
  const list = BotMultiRowContextHandler.getInstance().getContext()?.response;
  const isOther = getSelectedRow() !== undefined || list?.resource !== resource || params.length === 0;
  const [question = ''] = textsOf(values, BotEntity.REQUEST_TYPE_ENTITY);
  const isAboutThese = (asksWhichOnes(question) && wordsOf(request).some(isThe)) || isTypeOfValue(request);
  return isAboutThese && !isOther && !(recordName ?? parentRecordName ?? pronoun);
}

/** Whether the user adds a question to the last one, as in "and how many open deals" after "customers in Kerry". */
function addsQuestion({ values, botResource, allResources, method, furtherProcessing, ...request }: BotQueryRequest) {
  const [word] = matchesOf(values, BotEntity.STOPWORDS_ENTITY);
  const isAdded = word?.beginOffset === 0 && isContinuation(word.originalString.toLowerCase());
  const isList = method === 'GET' && botResource?.isSingular === false && allResources.length === 1;
  const isOther = request.isFieldQuery || request.child !== undefined || request.deviceAction !== undefined;
  const isOfOther = (request.recordName ?? request.parentRecordName ?? request.pronoun) !== undefined;
  return isAdded && isList && !isOther && !isOfOther && !furtherProcessing;
}

const continueList = (task: SearchTask): Promise<BotQueryResult> | undefined => {
  const isFilter = task.request.intentType === 'FILTER_SALES_RECORDS' || isDay(task) || asksAboutList(task.request);
  if (isFilter) return filterList(task);
  return addsQuestion(task.request) ? answerNextQuestion(task) : undefined;
};

/** The ways to answer a new request. Each step answers it, or only completes it for the next ones. */
const steps: readonly Step<[SearchTask]>[] = [
  // First, words are replaced by what they refer to.
  findNamedOne, // "The one with Jarlath"
  askWhom, // "Call him", if that can be several people
  findCompanion, // "A meeting with her and Eoin"
  findInvited, // "Invite him to the meeting with Lucia"
  completeNewOne, // "Create one"
  askForDay, // "Book a visit at 9"
  repeatChange, // "And the second one"
  findNoteOwner, // "Note: Gerard prefers emails"
  findDiscussed, // "What did we say"
  addShownCustomer, // "Open deals" of the customer on screen
  readValueAsCondition, // "High priority"
  // A condition continues the last lists, unless the user says what they want to see.
  refuseUnclearCondition,
  continueCount, // "How many visits"
  filterSeveralLists, // "Only high priority" after appointments and tasks
  answerWithSeveralTypes, // "Tomorrow", "when did I last see her"
  findDefinite, // "The account"
  repeatList, // "How many are there"
  continueList, // "Only the open ones"
  // Everything else is a request for records of a single type.
  (task) => (isAboutShownCustomer(task.request) ? answerForShownCustomer(task) : undefined),
];

/** Answers a request that isn't a reply to a question. */
export const answerNewRequest = async (task: SearchTask): Promise<BotQueryResult> =>
  (await takeSteps(steps, task)) ?? processBotQueryRequest(task.answer, task.request, task.result);
