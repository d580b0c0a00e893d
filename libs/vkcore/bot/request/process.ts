import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { type BotContext, Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { type BotQueryParam, BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import {
  CreateUserAction,
  MessageUserAction,
  PromptUserAction,
  RequestedFieldUserAction,
} from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { addReminder, closeQuestion, opensForm } from '../conversation/create/suspendedRecords.ts';
import { NEXT_APPOINTMENT } from '../language/appointments.ts';
import { textsOf, valuesOf } from '../language/entities.ts';
import { isOfLastList, isOfList, limitsList } from '../language/pronouns.ts';
import { transform } from '../transform/transform.ts';
import { answerQuestion, restart } from './answerQuestion.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { canBeSubject } from './chooseRecord.ts';
import { filterAnsweredLists, filterList, isDay, isListOfDay, showMore } from './continueList.ts';
import { correctQuestion } from './correctQuestion.ts';
import { askWhom, forgetUnlessNamed } from './findPerson.ts';
import { isAboutShownCustomer } from './impliedCustomer.ts';
import { repeatLastOutcome } from './lastOutcome.ts';
import { hasListedDays, nameNextPeriod, toListedDays } from './listedDays.ts';
import { getUnmetQuestion } from './listedRecords.ts';
import { createNotUnderstood, createRemark } from './notUnderstood.ts';
import { readAsDetail } from './readAsDetail.ts';
import { selectRefused } from './records.ts';
import {
  getLastAnswer,
  getLists,
  getSelectedRow,
  getShownCustomer,
  listNumbered,
  rememberMentioned,
} from './references.ts';
import { isCorrection, isReply, isTypeOnly } from './replyKinds.ts';
import { nameDay } from './sameDay.ts';
import { findNamedSavedSearch } from './search.ts';
import type { SearchTask } from './searchTask.ts';
import { logBotUsage } from './usage.ts';

const conversation = () => BotConversationHandler.getInstance();

/**
 * Answers an utterance, based on the assistant service's analysis. Set `isQuestionNew` if the user hadn't seen the open
 * question yet. A reply to an earlier question then repeats it.
 */
export const process = (answer: IBotResponse, isQuestionNew = false): Promise<BotQueryResult> =>
  addReminder(noteFailure(answerUtterance(answer, isQuestionNew), answer));

/** Remembers that a sentence wasn't understood, or that the user has to say more. */
async function noteFailure(answering: Promise<BotQueryResult>, answer: IBotResponse): Promise<BotQueryResult> {
  const mentions = Mentions.getInstance();
  try {
    const result = await answering;
    const { userAction } = result;
    if (userAction instanceof MessageUserAction && /^not_/.test(userAction.message ?? ''))
      mentions.add(answer.isAboutPerson ? 'misheard' : 'refused');
    if (userAction instanceof PromptUserAction && conversation().isInConversation()) mentions.add('asked');
    return result;
  } catch (error) {
    mentions.add('refused');
    throw error;
  }
}

/** Reads an utterance. After a list of visits, "cancel the one on Tuesday" means the visit on that day. */
async function readRequest(answer: IBotResponse): Promise<BotQueryRequest> {
  const request = await transform(answer);
  // "And after that, who's next"
  const isAfter = textsOf(request.values, BotEntity.STOPWORDS_ENTITY).includes('after');
  if (request.furtherProcessing?.key === NEXT_APPOINTMENT && isAfter && getSelectedRow())
    return Object.assign(request, { resource: undefined, furtherProcessing: undefined, params: [], pronoun: 'next' });
  const { response, request: listed } = BotMultiRowContextHandler.getInstance().getContext() ?? {};
  const isByDay = isOfLastList(request.pronoun) && request.method !== 'CREATE' && !request.recordName;
  if (!isByDay || !response?.resource) return request;
  const next = await transform(answer, response.resource);
  const isReplaced = ({ id }: BotQueryParam) => next.params.some((param) => param.id === id);
  const params = [...(listed?.params ?? []).filter((param) => !isReplaced(param)), ...next.params];
  return Object.assign(next, { pronoun: undefined, parent: listed?.parent, params });
}

async function answerUtterance(spoken: IBotResponse, isQuestionNew: boolean): Promise<BotQueryResult> {
  if (isOffline()) throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
  followSavedRecords();
  const answer = toListedDays(nameNextPeriod(nameDay(spoken)));
  const request = await readRequest(answer);
  if (request.intentType === 'THANKS') return createRemark('thanks');
  if (request.intentType === 'LAST_OUTCOME') return repeatLastOutcome();
  const result = new BotQueryResult();
  const pending = conversation().getLastConversation();
  if (pending) {
    const repeatedQuestion =
      isQuestionNew && (isReply(request) || isCorrection(request)) ? conversation().repeatQuestion() : undefined;
    const reply = repeatedQuestion ?? (await answerQuestion(pending, new BotConversation(request, result, answer)));
    if (reply) return finish(reply, request);
    const question = needsAnswer(request, pending) ? conversation().repeatQuestion() : undefined;
    if (question) return question;
  }
  const unknownWords = answer.unknownWords?.length ? answer.unknownWords : request.unusableWords;
  const savedSearch = unknownWords.length > 0 ? await findNamedSavedSearch(answer) : undefined;
  if (savedSearch) Object.assign(request, savedSearch);
  else if (unknownWords.length > 0) {
    // In "a meeting with him and Tomasz", he is still the selected person.
    const hasPronoun = textsOf(request.values, BotEntity.VK_PRONOUNS).length > 0;
    if (!hasPronoun) await forgetUnlessNamed(textsOf(request.values, BotEntity.VK_RECORD_NAME));
    await selectRefused({ request, answer });
    const types = textsOf(request.values, BotEntity.VK_STANDARD_OBJECT_ENTITY);
    Mentions.getInstance().add(answer.isAboutPerson ? 'misheard' : 'refused', types);
    return createNotUnderstood(unknownWords);
  }
  const isDeletion = request.intentType === 'DELETE_SALES_RECORDS';
  const isPrevious = request.index === LAST && getUnmetQuestion() !== undefined;
  // After the notes of a deal, "the notes of the second deal" are still those of a deal.
  const isItem = showsItems() && !(request.child ?? request.resource);
  const isMissing = isFilteredOut() || isItem || listNumbered(request.index).length === 0;
  // After "what do I have on the 13th", "and the 14th" is a day.
  const isOtherDay = isMissing && hasListedDays() && isDay({ request });
  if (request.index >= 0 && (isOtherDay || isOnDay(request)))
    Object.assign(request, { index: -1, intentType: 'FILTER_SALES_RECORDS' });
  if (request.index >= 0 && !isDeletion && !isPrevious && isMissing) {
    const words = request.indexWords ?? request.utterance;
    return createNotUnderstood([words], getLists().length > 0 && !isItem ? 'not_in_list' : 'not_understood');
  }
  // After a list of deals, "any more leads" is a new question.
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  const isSameType = !request.resource || request.resource === listedType;
  if (request.intentType === 'SHOW_MORE' && isSameType) return showMore();
  const isReport = request.userSelection?.yes_no === 'YES' && request.resource;
  const unsaved = isReport ? Mentions.getInstance().openForm : undefined;
  // After "just rang Marta, she's fine with it", "log that" still means the report that is in the form.
  if (unsaved && unsaved.resource === request.resource) return unsaved;
  // After a call, "log it" confirms nothing, but reports on the call.
  if (isReport) Object.assign(request, { intentType: 'CREATE_SALES_RECORDS', method: 'CREATE' });
  if (request.intentType === 'CANCEL') {
    // "Cancel it" is about a record. "OK, starting over" would sound as if an appointment had been canceled.
    if (!request.pronoun) return restart(request);
    request.method = 'UPDATE';
  }
  if (Mentions.getInstance().isJustSaved) await readAsDetail(request);
  const corrected = correctQuestion(request);
  const reopenQuestion = closeQuestion(request);
  VKCoreLogger.getLogger().info(`Processing a request for ${request.resource} by ${request.method}`);
  logBotUsage(request.resource, UsageAction.BOT_INTENT);
  const reply = finish(await answerRequest({ request: corrected ?? request, answer, result }), corrected ?? request);
  const { userAction } = reply;
  if (userAction instanceof MessageUserAction && userAction.message === 'not_understood') {
    reopenQuestion();
    userAction.question = conversation().getLastConversation()?.question;
  }
  return reply;
}

/** Whether "and on the first" is a day. After "who's the contact on the third one", it's a record of the list. */
const isOnDay = ({ values }: BotQueryRequest): boolean =>
  textsOf(values, BotEntity.STOPWORDS_ENTITY).includes('on') &&
  valuesOf(values, BotEntity.DATE_ENTITY).length > 0 &&
  !(Number(getLastAnswer()?.request.index) >= 0);

/** Whether the last answer was a list of notes or other items of a record. Users can't choose these by number. */
function showsItems(): boolean {
  const { how, contexts } = Mentions.getInstance().selected ?? {};
  const child = how === 'shown' ? contexts?.[0]?.request.child : undefined;
  return child !== undefined && (getSelectedRow()?.getChildRowCount(child) ?? 0) > 0;
}

/**
 * Whether the last answer was empty, so that it has no first record. But after a list of contacts, and no deals, numbers
 * still refer to the contacts.
 */
function isFilteredOut(): boolean {
  const [missing] = Mentions.getInstance().missing;
  const lists = getLists().filter((list) => Number(list.getRows()?.rows.length) > 1);
  const isOther = lists.length > 0 && lists.every(({ resource }) => resource !== missing?.response.resource);
  return missing !== undefined && !isOther;
}

/**
 * Whether the user wants to log a visit or call while the assistant still asks whom it was with, as after "just left
 * Kerrigan".
 */
function needsAnswer({ method, resource, ...request }: BotQueryRequest, pending: BotConversation): boolean {
  const { role, contextRequest = pending.request } = pending;
  const isReport = method === 'CREATE' && resource === 'callReports';
  const isNobodys = !(request.parentRecordName ?? request.pronoun ?? request.textPronoun);
  const asksWhom = role === 'parent' && contextRequest.resource === resource;
  return isReport && isNobodys && (asksWhom || contextRequest.deviceAction !== undefined);
}

/** Whether the user wants to see the last list again, as in "how many are there" or "show them". */
function isAboutList({ intentType, resource, child, ...request }: BotQueryRequest): boolean {
  if (resource ?? child) return false;
  if (intentType === 'COUNT_SALES_RECORDS') return true;
  const { pronoun, method, isFieldQuery, deviceAction } = request;
  return !getSelectedRow() && isOfList(pronoun) && method === 'GET' && !isFieldQuery && !deviceAction;
}

/** Whether a question is about the records of the last list, as in "who are the buyers" after "contacts in Tralee". */
function asksAboutList({ resource, values, params, recordName, parentRecordName, pronoun }: BotQueryRequest): boolean {
  const list = BotMultiRowContextHandler.getInstance().getContext()?.response;
  const isOther = getSelectedRow() !== undefined || list?.resource !== resource || params.length === 0;
  const [question = ''] = textsOf(values, BotEntity.REQUEST_TYPE_ENTITY);
  const isAboutThese = / are$/i.test(question) && textsOf(values, BotEntity.STOPWORDS_ENTITY).includes('the');
  return isAboutThese && !isOther && !(recordName ?? parentRecordName ?? pronoun);
}

/**
 * Finds out what "create one" means: after "any leads for them" a lead for this customer, after a saved task another one,
 * and after "notes for Kerrigan" a note.
 */
function completeNewOne(request: BotQueryRequest): void {
  const { selected, missing, isJustSaved } = Mentions.getInstance();
  const child = selected?.contexts[0]?.request.child;
  request.pronoun = undefined;
  if (child) {
    Object.assign(request, { child, subject: getSelectedRow(), isContextConfirmed: true });
    return;
  }
  const saved = isJustSaved ? getSelectedRow() : undefined;
  const lastAnswer = missing[0] ?? BotMultiRowContextHandler.getInstance().getContext();
  request.resource = saved?._getResourceName() ?? lastAnswer?.response.resource;
  if (!saved && !request.parentRecordName) request.parent ??= lastAnswer?.request.parent;
}

/** After a list of meetings, "the one with Jarlath" is one of them, even if several people have this name. */
function findNamedOne(request: BotQueryRequest): void {
  const { intentType, resource, values, recordName, parentRecordName } = request;
  const isOne = intentType === 'FILTER_SALES_RECORDS' && textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isOfLastList);
  const name = parentRecordName ?? recordName;
  const areOwned = getLists().every((list) => list.resource !== 'accounts' && list.resource !== 'contacts');
  if (!isOne || !name || resource || !areOwned || getLists().length === 0) return;
  Object.assign(request, { intentType: 'GET_SALES_RECORDS', pronoun: 'one', recordName: name });
  Object.assign(request, { parentRecordName: undefined, parentTypes: [] });
}

async function answerRequest(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  findNamedOne(request);
  const question = await askWhom(task);
  if (question) return question;
  const lists = BotMultiRowContextHandler.getInstance();
  const { missing, isListOutdated } = Mentions.getInstance();
  if (request.method === 'CREATE' && isOfLastList(request.pronoun)) completeNewOne(request);
  const isImplied = isAboutShownCustomer(request);
  if (isImplied) request.textPronoun = 'there';
  // After a list of tasks, "high priority" is a condition.
  const isValue = request.intentType === 'REPLY' && textsOf(request.values, BotEntity.LIST_VALUE_ENTITY).length > 0;
  if (isValue && getLists().length > 0 && !getSelectedRow()) request.intentType = 'FILTER_SALES_RECORDS';
  const isFilter = request.intentType === 'FILTER_SALES_RECORDS';
  const isLimit = textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(limitsList);
  const isUnclear = isListOutdated ? isLimit || !request.resource : isLimit && !lists.getContext();
  if (isFilter && isUnclear) return createNotUnderstood([request.utterance]);
  const filtered = await filterAnsweredLists(task);
  if (filtered.length > 0) return answerWithLists(task, filtered);
  const isNewDay = isDay(task) && !(await isListOfDay(request));
  // "Tomorrow" means "what do I have tomorrow".
  const types = isNewDay ? ['appointments', 'tasks'] : request.allResources;
  if (types.length > 1) {
    const { textPronoun } = request;
    const requests = await Promise.all(
      types.map(async (type) => Object.assign(await transform(answer, type), { textPronoun })),
    );
    const usable = requests.filter(({ unusableWords }) => unusableWords.length === 0);
    return answerWithLists(task, usable.length > 0 ? usable : requests.slice(0, 1));
  }
  // "The account" is the one whose records are on screen, or that of the selected contact.
  const isDefinite =
    request.intentType === 'GET_SALES_RECORDS' && textsOf(request.values, BotEntity.STOPWORDS_ENTITY).includes('the');
  if ((isReply(request) || isDefinite) && isTypeOnly(request)) {
    const customer = getShownCustomer();
    if (customer?._getResourceName() === request.resource) request.subject = customer;
    else request.textPronoun = 'the';
  }
  if (isAboutList(request)) return missing[0]?.response ?? filterList(task);
  if (isFilter || isDay(task) || asksAboutList(request)) return filterList(task);
  const found = await processBotQueryRequest(answer, request, result);
  return isImplied ? addThoseOfAll(found, task) : found;
}

/**
 * After Gerard Hanley, "hot leads" can be those of his company, or of all customers. If his company has none, adds the
 * others.
 */
async function addThoseOfAll(found: BotQueryResult, { answer, request }: SearchTask): Promise<BotQueryResult> {
  const { LIST_VALUE_ENTITY, NUMBER_ENTITY, OVERDUE_ENTITY } = BotEntity;
  const isDescribed = valuesOf(request.values, LIST_VALUE_ENTITY, NUMBER_ENTITY, OVERDUE_ENTITY).length > 0;
  if (!isDescribed || found.getRows()?.rows.length !== 0) return found;
  const next = await transform(answer);
  const all = finish(await processBotQueryRequest(answer, next, new BotQueryResult()), next);
  return all.getRows()?.rows.length ? Object.assign(found, { others: [all] }) : found;
}

/** After the hot leads of all customers, "call him" is still about Kerrigan, but a single lead is selected. */
function selectAfterAll({ others }: BotQueryResult, request: BotQueryRequest): void {
  const [all] = others;
  if (all?.getRows()?.rows.length === 1) BotContextManager.getInstance().setContextByResponse(all, request);
  else if (request.parent) rememberMentioned(request.parent, request);
}

const startOf = (result: BotQueryResult | undefined): number =>
  toInstant(result?.getRows()?.rows[0]?.get('ActivityStartDate')) || Number.NEGATIVE_INFINITY;

/** Without a visit of the user, "when did we last visit Kerrigan" means the customer's last contact with anybody. */
async function findLastContact({ request, answer }: SearchTask): Promise<BotQueryResult | undefined> {
  const { parent: subject, furtherProcessing } = request;
  if (!subject || furtherProcessing?.key !== 'lastAppointment') return undefined;
  const question = Object.assign(new BotQueryRequest(), {
    subject,
    isFieldQuery: true,
    requestedFields: [{ id: 'LastContact' }],
  });
  if (!(await canBeSubject(question, subject._getResourceName()))) return undefined;
  const found = await processBotQueryRequest(answer, question, new BotQueryResult());
  const { userAction } = found;
  return userAction instanceof RequestedFieldUserAction && userAction.fieldValue ? found : undefined;
}

/** Answers with records of several types. "When did I last see her" only gets the latest of all. */
async function answerWithLists(
  { request, answer }: SearchTask,
  requests: readonly BotQueryRequest[],
): Promise<BotQueryResult> {
  const found: BotContext[] = [];
  for (const next of requests) {
    next.parent ??= request.parent;
    const response = finish(await processBotQueryRequest(answer, next, new BotQueryResult()), next);
    found.push({ request: next, response });
    request.parent = next.parent;
    // The user has to say first whose records they mean.
    if (conversation().isInConversation()) break;
  }
  BotMultiRowContextHandler.getInstance().setContexts(found);
  const results = found.map(({ response }) => response);
  // Visits are appointments or call reports. "No call reports" would only distract from today's appointments.
  const filled = results.filter((result) => result.getRows()?.rows.length);
  const areVisits = results.every(({ resource }) => resource === 'appointments' || resource === 'callReports');
  const [first = new BotQueryResult(), ...others] = areVisits && filled.length > 0 ? filled : results;
  if (!request.furtherProcessing) return Object.assign(first, { others });
  const last = others.reduce((latest, other) => (startOf(other) > startOf(latest) ? other : latest), first);
  if (last.getRows()?.rows.length) return last;
  const contact = await findLastContact({ request, answer, result: last });
  if (!contact || valuesOf(request.values, BotEntity.VISIT_ENTITY).length === 0) return contact ?? last;
  // The last contact may have been a call.
  contact.clearRows();
  return Object.assign(last, { others: [contact] });
}

/**
 * Whether only the company of the selected record has the value that the user has asked for. After a deal and "what's the
 * next step", "add a note to it" is still about the deal.
 */
function isAside({ resource, userAction }: BotQueryResult, request: BotQueryRequest): boolean {
  const { botResource, recordName, parentRecordName, values, requestedFields } = request;
  const [pronoun] = textsOf(values, BotEntity.VK_PRONOUNS);
  const isNamed = Boolean(botResource ?? recordName ?? parentRecordName ?? pronoun);
  const selected = getSelectedRow()?._getResourceName();
  const isOfCompany = resource === 'accounts' && selected !== undefined && selected !== 'accounts';
  // After "who's the main contact", "call her" means the answer.
  const isPerson = requestedFields.some(({ id }) => id === 'Contact' || id === 'Owner');
  return userAction instanceof RequestedFieldUserAction && isOfCompany && !isNamed && !isPerson;
}

/** If a single record was found, makes it the context of the conversation. */
function finish(result: BotQueryResult, request: BotQueryRequest): BotQueryResult {
  result.intent ??= request.method;
  result.isSingularResource ??= request.botResource?.isSingular;
  const { userAction } = result;
  // New records are only selected after they are saved.
  const isNew = userAction instanceof CreateUserAction && !userAction.child;
  if (isAside(result, request)) return result;
  if (isNew) Mentions.getInstance().add('unsaved', [userAction.resource ?? []].flat(), [{ request, response: result }]);
  const showsRecord = !userAction || userAction instanceof RequestedFieldUserAction || opensForm(result);
  if (!conversation().isInConversation() && showsRecord && !isNew) {
    // Several lists aren't about a single record, even if one of them contains only one.
    const hasOthers = result.others?.some((other) => other.getRows()?.rows.length);
    if (result.rows.size > 1 || hasOthers) BotContextManager.getInstance().resetPreviousContext();
    else BotContextManager.getInstance().setContextByResponse(result, request);
    const isOfAll = hasOthers && request.textPronoun === 'there' && result.getRows()?.rows.length === 0;
    if (isOfAll) selectAfterAll(result, request);
  }
  return result;
}
