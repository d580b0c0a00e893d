import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager, refersTo } from '../context/contextManager.ts';
import {
  BotMultiRowContextHandler,
  countNumberedRecords,
  getNumberedAnswer,
  isOnlyRelatedRecord,
} from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotDeviceAction } from '../contract/botDeviceAction.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotResponseType } from '../contract/responseTypes.ts';
import {
  ConfirmContextUserAction,
  EditUserAction,
  MessageUserAction,
  PickOneUserAction,
  PromptUserAction,
  RequestedFieldUserAction,
} from '../contract/userActions.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, handleConversation, isAboutSave } from '../conversation/conversationHandler.ts';
import { isFormLeft } from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { continueFreeMoment, findFreeMoment, repeatCreation } from '../conversation/create/earlierMoments.ts';
import { handleConfirmFollowUpType } from '../conversation/create/followUp.ts';
import { hasCustomer, isInRecord } from '../conversation/create/ignoredValues.ts';
import { changeNote } from '../conversation/create/noteChanges.ts';
import { findOtherListed } from '../conversation/create/replacedCustomer.ts';
import { findNextRequest } from '../conversation/create/requestedChanges.ts';
import { findFreeText } from '../conversation/create/saidValues.ts';
import { addReminder, reopenLeftQuestion, suspendRecord } from '../conversation/create/suspendedRecords.ts';
import { answerFromList, findListed } from '../conversation/listReplies.ts';
import {
  activityTypes,
  addMatch,
  constructBotEntities,
  matchesOf,
  replaceWords,
  valuesOf,
  withoutWords,
} from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { describesSomething } from '../language/ignoredWords.ts';
import { fieldsOf } from '../language/objectMatches.ts';
import {
  contactVerbs,
  hasWholeWord,
  hasWholeWords,
  hasWordStart,
  isSameName,
  removePhrases,
} from '../language/phrases.ts';
import { readParams } from '../transform/params.ts';
import {
  asksAboutSave,
  asksForRest,
  asksIfThere,
  changesRecord,
  continuesRequest,
  findOrder,
  findOrdinal,
  isCancel,
  isCommand,
  isFiltering,
  isKeepingDraft,
  isOneOfList,
  isOnlyApproval,
  isQuestion,
  isShowing,
  isThanking,
  isUnanswered,
  isUndoing,
  movingVerbs,
  otherPattern,
  readDayOfMonth,
  readYesOrNo,
} from '../transform/selection.ts';
import { readOrder, transform } from '../transform/transform.ts';
import { answerQuestion, changesType, isReply, restart } from './answerQuestion.ts';
import { processBotQueryRequest, showUnsupported } from './answerRequest.ts';
import { continueRecord } from './continueRecord.ts';
import {
  addColleague,
  addRemarkToSaved,
  addTown,
  changeKind,
  changesRecordAbove,
  correctsSavedRecord,
  forgetTarget,
  handleCreateAction,
  handleCreateChild,
  handleCreateOrEdit,
  readBareCorrection,
  readOwnNumber,
  undoChange,
} from './create.ts';
import { addDueTasks, periodsOf } from './dueTasks.ts';
import { excludeListed, leavesOut } from './excludeListed.ts';
import {
  findVisitBefore,
  followSavedContact,
  followSharedCompany,
  processRequestedFields,
  returnToContact,
  showVisitBefore,
} from './fields.ts';
import { filterByRecords, filtersByOtherType, readRecordCondition } from './filterByRecords.ts';
import { findCustomer, findDescribedEmployee, findEmployeeByJob, findNamedEmployee } from './guess.ts';
import { addIgnoredConditions } from './ignoredConditions.ts';
import { renameListFilter } from './nameFilters.ts';
import { answerFromNotes } from './noteAnswers.ts';
import { findOtherOne, findSimilar, readChange } from './otherOne.ts';
import { promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { fetchDetailByPrimaryKey, search } from './queries.ts';
import { answerAboutRecord } from './recordQuestions.ts';
import {
  createQuestion,
  createStatusChange,
  resolveAfterwards,
  resolveBusiestDay,
  resolveLongest,
  resolveNextVisit,
  resolvePlace,
  resolveTimeReference,
  resolveWorkplace,
} from './references.ts';
import { findLocalCustomer, getKeptName, refineLastSearch, replaceConditions } from './refineRequest.ts';
import { askWhichListed } from './related.ts';
import { jobPattern, onlyRow, textOf } from './rows.ts';
import { findAccountsIn } from './search.ts';
import { calculateTotals, findTotals } from './totals.ts';
import { logBotUsage } from './usage.ts';
import { restoreApostrophe, restoreWholeName } from './wholeNames.ts';

const {
  STOPWORDS_ENTITY,
  NUMBER_ENTITY,
  FIELD_VALUE_ENTITY,
  DATE_ENTITY,
  DURATION_ENTITY,
  OVERDUE_ENTITY,
  OPEN_ENTITY,
  COMPLETED_ENTITY,
  MINE_ENTITY,
} = BotEntity;

const conversation = () => BotConversationHandler.getInstance();

/** Returns the position of the latest past appointment in the shown list, starting at 1. 0 if there is none. */
function findLatestVisit(): number {
  const ends = (getNumberedAnswer()?.response.getRows()?.rows ?? []).map((row) =>
    toInstant(row.get('ActivityEndDate')),
  );
  return ends.indexOf(Math.max(...ends.filter((end) => end < Date.now()))) + 1;
}

/** Asks which of the remaining records "the other one" means, after the user has chosen one from a longer list. */
async function askWhichOther(answer: IBotResponse, chosen: number, words: RegExpExecArray): Promise<BotQueryResult> {
  const { request, response } = getNumberedAnswer() ?? {};
  const rows = response?.getRows();
  if (!request || !response?.resource || !rows) throw new Error('There is no list');
  const others = Object.assign(response.clone(), {
    userAction: undefined,
    intent: undefined,
    paginationKey: undefined,
  });
  const remaining = rows.rows.filter((_, index) => index !== chosen - 1);
  const totalResults =
    rows.totalResults === undefined ? undefined : rows.totalResults - rows.rows.length + remaining.length;
  others.setRows(response.resource, Object.assign(rows.clone(), { rows: remaining, totalResults }));
  const remainingAnswer = withoutWords(answer, words.index, words.index + words[0].length);
  const turn = new BotConversation(request, others, remainingAnswer);
  turn.contextRequest = await transform(remainingAnswer);
  return handleConversation(turn, BotUserActionType.PICK_ONE_IN_CONTEXT);
}

/** Returns the question for the record that "the bigger one" means, and the position of these words. */
function findOrderedOne({ query }: IBotResponse, { method, deviceAction, child, isFieldQuery }: BotQueryRequest) {
  const found = method !== 'GET' || deviceAction || child || isFieldQuery ? findOrder(query) : undefined;
  if (!found) return undefined;
  const words = found.order === 'last' ? 'latest' : found.order;
  const question = createQuestion(`which is the ${words}`, 'Get Sales Records', [
    [BotEntity.ORDER_ENTITY, words, found.order],
  ]);
  return { ...found, question };
}

const movingVerb = new RegExp(`^(?:${movingVerbs})$`, 'i');

/** Leaves out the verb of "push the first one to Friday", which the service can take for an appointment. */
function withoutVerb(answer: IBotResponse, end: number): IBotResponse {
  const objects = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const verb = objects.find(({ endOffset, originalString }) => endOffset <= end && movingVerb.test(originalString));
  return verb ? withoutWords(answer, verb.beginOffset, verb.endOffset) : answer;
}

/**
 * Handles requests such as "call the second one": chooses the record from the shown list, then applies the rest of the
 * request to it.
 */
async function answerOrdinal(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const count = countNumberedRecords();
  const isNumber = readDayOfMonth(answer.query) === 0;
  if (count === 1 && request.index > 1 && isNumber && !conversation().isInConversation()) return sayWholeList();
  if (count === 0 || request.index >= 0 || BotCreateConversationHandler.getInstance().isCreating) return;
  const onlyOrdinal = isOnlyRelatedRecord() ? findOrdinal(answer.query, 1) : undefined;
  const currentKey = BotContextManager.getInstance().getContextRow()?.getUniqueKey();
  const numberedRows = getNumberedAnswer()?.response.getRows()?.rows ?? [];
  const positionOf = (key: string | undefined) => numberedRows.findIndex((row) => row.getUniqueKey() === key) + 1;
  const lastChoice = positionOf(currentKey) || positionOf(BotMultiRowContextHandler.getInstance().chosenKey);
  const other = count > 2 || (count === 2 && lastChoice === 0) ? otherPattern.exec(answer.query) : null;
  if (other) return askWhichOther(answer, lastChoice, other);
  const ordered = count > 1 ? findOrderedOne(answer, request) : undefined;
  if (ordered) return applyToListed(answer, request, ordered, await chooseFirst(ordered.question));
  const ordinal = onlyOrdinal?.index === 1 ? onlyOrdinal : findOrdinal(answer.query, count, lastChoice);
  if (!ordinal) return;
  // "On the second" and "make it the fourth" mean days.
  const days = matchesOf(constructBotEntities(answer, true), BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY);
  const isDay = days.some(({ beginOffset, endOffset }) => beginOffset <= ordinal.from && ordinal.from < endOffset);
  const isChoosing = conversation().userAction instanceof PickOneUserAction;
  if ((isDay && !isChoosing) || changesRecord(answer.query.slice(0, ordinal.from))) return;
  // "The last one that day" isn't the only appointment of the last answer.
  const isOrder = matchesOf(constructBotEntities(answer, true), BotEntity.ORDER_ENTITY).length > 0;
  if (count === 1 && isOrder && days.length > 0) return undefined;
  if (count === 1 && ordinal.index > 1) return isNumber ? sayWholeList() : undefined;
  // "A task for the second one" refers to a record, but "a task to call the second one" describes the task.
  const isForRecord =
    ordinal.from < findFreeText(answer.query) && /\b(?:for|with|to|at)\s+$/i.test(answer.query.slice(0, ordinal.from));
  if (request.method === 'CREATE' && !request.child && !isForRecord) return createAboutListed(answer, ordinal);
  // "Follow up on the last one" means the latest appointment, wherever it is in the list.
  const latest = request.isFollowUp && /\blast\b/i.test(answer.query) ? findLatestVisit() : 0;
  const result = await answerUtterance({
    query: String(latest || ordinal.index),
    entityMatches: {},
    fullEntityMatches: {},
  });
  return applyToListed(answer, request, ordinal, result);
}

/** Answers "which is the largest", but keeps the list, so that "the other one" can follow. */
async function chooseFirst(question: IBotResponse): Promise<BotQueryResult> {
  const lists = BotMultiRowContextHandler.getInstance();
  const restoreList = lists.remember();
  const result = await answerUtterance(question);
  const [row] = result.getRows()?.rows ?? [];
  if (!conversation().isInConversation() && row) {
    restoreList();
    Object.assign(lists, { chosenKey: row.getUniqueKey(), isLatest: false, isSearchLatest: false });
  }
  return result;
}

/**
 * Handles "remind me to call the second one": creates the task for this record, and writes its name instead of "the
 * second one". Undefined if there is no such record.
 */
async function createAboutListed(
  answer: IBotResponse,
  { index, from, to }: NonNullable<ReturnType<typeof findOrdinal>>,
): Promise<BotQueryResult | undefined> {
  const row = getNumberedAnswer()?.response.getRows()?.rows[index - 1];
  const isOtherQuestion =
    conversation().isInConversation() && !(conversation().userAction instanceof PickOneUserAction);
  if (!row || isOtherQuestion) return undefined;
  const resource = row._getResourceName();
  await answerUtterance({ query: String(index), entityMatches: {}, fullEntityMatches: {} });
  const isContacted = new RegExp(`\\b(?:${contactVerbs.join('|')}) $`, 'i').test(answer.query.slice(0, from));
  const isCustomer = ['accounts', 'contacts'].includes(resource);
  const contact = isContacted && !isCustomer && (row.get('PrimaryContactName') || row.get('CustomerPartyName'));
  const name = contact || row.getPrimaryDisplayAttributeName();
  const { spokenQuery: _, ...spoken } = answer;
  const named = replaceWords(spoken, from, to, String(name));
  const next = await transform(named);
  return finish(await handleCreateAction(named, next, new BotQueryResult(), resource), next);
}

/**
 * Returns the change in "and the second one to Friday" after "move the first one to Monday". `rest` are the words
 * without the record. Undefined if the last request wasn't a change.
 */
function repeatChange(rest: IBotResponse): IBotResponse | undefined {
  const { lastChange } = BotMultiRowContextHandler.getInstance();
  const [start] = /^\s*(?:(?:and|then|also)[\s,]+)+(?:to|until|till|for|on|at) /i.exec(rest.query) ?? [];
  const values = [DATE_ENTITY, DURATION_ENTITY, BotEntity.TIME_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY];
  if (!lastChange || !start || matchesOf(constructBotEntities(rest, true), ...values).length === 0) return undefined;
  const { query, entityMatches, fullEntityMatches } = replaceWords(rest, 0, start.length, 'make it ');
  const intentMatches = { summary: [{ score: 1, intent: 'Update Sales Records' }] };
  return { query, entityMatches, fullEntityMatches, intentMatches };
}

/** Matches the words around the record in "and the second one too", which repeats the last change. */
const repeatedPattern = /^(?:and|then|also|same (?:for|with)|too|as well|[\s,.!])+$/i;

/** Applies the words around "the second one" to this record, which is the only one in `result`. */
async function applyToListed(
  answer: IBotResponse,
  request: BotQueryRequest,
  { from, to }: Pick<Description, 'from' | 'to'>,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  // Appointments can be completed, too, although the service only looks for tasks that are done.
  const isCompleted = matchesOf(constructBotEntities(answer, true), COMPLETED_ENTITY).length > 0;
  const remainingAnswer =
    request.method === 'UPDATE' && isCompleted
      ? createStatusChange('completed')
      : withoutVerb(withoutWords(answer, from, to), from);
  const isChosen = !conversation().isInConversation() && result.getRows()?.rows.length === 1;
  const lists = BotMultiRowContextHandler.getInstance();
  if (isChosen && repeatedPattern.test(remainingAnswer.query) && lists.lastChange)
    return answerUtterance(lists.lastChange);
  const repeated = isChosen ? repeatChange(remainingAnswer) : undefined;
  if (repeated) return answerUtterance(repeated);
  // "Which was the first one"
  const isWhich = /^\W*(?:and )?which (?:one )?(?:is|was|were)\W*$/i.test(remainingAnswer.query);
  if (!isChosen || isWhich || isShowing(remainingAnswer.query)) return result;
  if (request.method === 'UPDATE' || request.deviceAction) lists.lastChange = remainingAnswer;
  // The user has just chosen the appointment, so there is no need to ask.
  if (request.isFollowUp && result.resource === 'appointments') {
    return finish(await handleConfirmFollowUpType(request, new BotQueryResult(), remainingAnswer), request);
  }
  if (request.method === 'CREATE' && !request.child && findOrdinal(remainingAnswer.query, 1)) {
    // In "a task for the second one to call the first one", only the first words choose the record.
    const next = await transform(remainingAnswer);
    return finish(await processBotQueryRequest(remainingAnswer, next, new BotQueryResult()), next);
  }
  if (request.method !== 'CREATE' || !request.child) return answerUtterance(remainingAnswer);
  // The user has just chosen the record for the note, so there is no need to ask.
  const next = Object.assign(await transform(remainingAnswer), { resource: result.resource });
  // In "a note to the first one they want to wait", the rest is the text.
  const text = answer.query.slice(to).replace(/^[\s,;:.–-]+/, '');
  if (next.child === 'Note' && describesSomething(text)) next.noteText ??= text;
  return finish(await handleCreateChild(remainingAnswer, next, result), next);
}

const otherOnes = '\\p{L}+est|only|next|previous|other|same|right|wrong|new|one|that|this|for|of|with|at|in|to';
/** Verbs that can follow the choice of a record. Other words after "and" belong to a name, such as "Bread and Cake". */
const listVerbs = 'call|ring|phone|text|e-?mail|send|tell|ask|move|mark|set|make|add|book|create|log|remind|show|open';
/** Matches a record of the shown list that the user describes, as in "move the Bandon one to won". */
const describedOnePattern = new RegExp(
  `\\bthe (?:((?:(?!(?:${otherOnes}) )[\\p{L}\\p{N}’'&.:-]+ ){1,4})one(?!\\p{L})|one (?:in|at|with|for|from) (?:the )?([\\p{L}’'&.-]+(?: [\\p{L}’'&.-]+){0,3}?)(?=[\\s?.!]*$| (?:to|until|on|by|as|about|that|and (?:${listVerbs}))\\b))`,
  'u',
);

interface Description {
  readonly from: number;
  readonly to: number;
  readonly words: string;
  /** True if the words can only mean a record of the list. */
  readonly isCertain: boolean;
}

/**
 * Finds the name of a record of the shown list, as in "cancel the team call" or "where's the site visit". There can be
 * others with this name that aren't in the list.
 */
function findNameInList(
  query: string,
  { method, resource, canGuessBotResource }: BotQueryRequest,
): Description | undefined {
  const { response } = BotMultiRowContextHandler.getInstance().getContext() ?? {};
  const rows = response?.getRows()?.rows ?? [];
  if (resource && !canGuessBotResource && resource !== response?.resource) return undefined;
  for (const match of query.matchAll(/\b(?:the|my|our) (?=\p{L})/giu)) {
    const start = match.index + match[0].length;
    const [text = ''] = /^[\p{L}\p{N}’'&-]+(?: [\p{L}\p{N}’'&-]+){0,4}/u.exec(query.slice(start)) ?? [];
    const words = text.split(' ');
    // A single word can also be that of a field.
    const minimum = method === 'GET' ? 2 : 1;
    for (let count = words.length; count >= minimum; count--) {
      const name = words.slice(0, count).join(' ');
      const isNamed = rows.some((row) => hasWholeWord(row.getPrimaryDisplayAttributeName(), name));
      if (isNamed) return { from: match.index, to: start + name.length, words: name, isCertain: false };
    }
  }
  return undefined;
}

/**
 * Finds the words for a record of the shown list in "move the Bandon one to won", "push the price list to Friday" or
 * "email the plant manager".
 */
function findDescription({ query }: IBotResponse, request: BotQueryRequest): Description | undefined {
  const match = describedOnePattern.exec(query);
  if (match) {
    const end = match.index + match[0].length;
    // "The meat one in Nenagh"
    const [place = '', name = ''] = match[1]
      ? (/^ (?:in|at|from) (\p{L}[\p{L}’'-]+)(?=[\s.?!]*$)/iu.exec(query.slice(end)) ?? [])
      : [];
    const words = `${(match[1] ?? match[2] ?? '').trim()} ${name}`.trim();
    return { from: match.index, to: end + place.length, words, isCertain: true };
  }
  const named = request.deviceAction || request.child ? undefined : findNameInList(query, request);
  if (named) return named;
  const { recordName: words, method, canGuessBotResource, resourceOriginalString = '' } = request;
  // "Move the price list" implies an appointment, but also fits a listed task.
  const isAnyType = canGuessBotResource || movingVerbs.split('|').includes(resourceOriginalString);
  const lists = BotMultiRowContextHandler.getInstance();
  const isForListed = request.deviceAction && lists.isLatest && lists.getContext()?.response.resource === 'contacts';
  const canDescribe = isForListed || (method === 'UPDATE' && isAnyType);
  const start = words && canDescribe ? query.indexOf(words) : -1;
  if (!words || start < 0) return undefined;
  const [article = ''] = /\b(?:the|my|that) $/i.exec(query.slice(0, start)) ?? [];
  return { from: start - article.length, to: start + words.length, words, isCertain: false };
}

/** Returns the listed records with about the amount in "the 54 thousand one". */
function findByAmount({ rows }: CollectionOfRows, values: readonly { readonly value: unknown }[]): readonly Row[] {
  const [amount, ...others] = values.map(({ value }) => (isObject(value) ? Number(value.number) : Number.NaN));
  if (!(Number(amount) >= 1000) || others.length > 0) return [];
  const isAbout = (value: unknown) => typeof value === 'number' && Math.abs(value - Number(amount)) < 1000;
  return rows.filter((row) => Object.values(row.currentValues).some(isAbout));
}

/** Returns the listed records with the time, day or amount in "who's the two o'clock one with". */
function findByValues(answer: IBotResponse, { from, to }: Description): CollectionOfRows | undefined {
  const entities = constructBotEntities(answer, true);
  const values = [DATE_ENTITY, DURATION_ENTITY, BotEntity.TIME_ENTITY, NUMBER_ENTITY].flatMap((entity) =>
    matchesOf(entities, entity).flatMap(({ beginOffset, endOffset, originalString: words }, index) =>
      from <= beginOffset && endOffset <= to ? [{ entity, words, value: valuesOf(entities, entity)[index] }] : [],
    ),
  );
  const rows = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows();
  const exact = rows?.rows.filter((row) => values.every((value) => isInRecord(row, value))) ?? [];
  const found = exact.length > 0 || !rows ? exact : findByAmount(rows, values);
  return rows && values.length > 0 && found.length > 0
    ? Object.assign(rows.clone(), { rows: found, totalResults: found.length, hasMore: false })
    : undefined;
}

/** Whether the words around "the Bandon one" mean nothing, as in "no, the Bandon one". */
const isOnlyChoice = (words: string): boolean =>
  !/\p{L}/u.test(words.replace(/\b(?:no|nah|sorry|actually|i meant?)\b/gi, ''));

/** Shows the last record again if the user describes it, as in "find Helen" and "the one in Dunmore". */
function confirmRecord(
  answer: IBotResponse,
  request: BotQueryRequest,
  { words, from, to }: Description,
): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const context = contexts.isCurrent && contexts.isFresh ? contexts.getContext() : undefined;
  const row = contexts.getContextRow();
  const isAlone = isOnlyChoice(answer.query.slice(0, from) + answer.query.slice(to));
  if (!context || !row || !isAlone || conversation().isInConversation()) return undefined;
  if (!words.split(' ').every((word) => hasWordStart(textOf(row), word))) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource: row._getResourceName() });
  result.setRows(result.resource, onlyRow(row));
  return finish(result, Object.assign(request, { resource: result.resource }));
}

/**
 * Handles requests for a record of the shown list that the user describes, such as "move the Bandon one to won". Asks
 * which one the user means if several match, or none.
 */
async function answerDescribedOne(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const resource = list?.response.resource;
  const [order] = matchesOf(constructBotEntities(answer, true), BotEntity.ORDER_ENTITY);
  const spoken = findDescription(answer, request);
  // "The one with the biggest budget" isn't described by its own words.
  const isOrdered = order && spoken && spoken.from <= order.beginOffset && request.method === 'GET';
  const description = isOrdered ? undefined : spoken;
  const isCreating = request.method === 'CREATE' || BotCreateConversationHandler.getInstance().isCreating;
  if (description && !isCreating && countNumberedRecords() === 1) return confirmRecord(answer, request, description);
  if (!description || !list || !resource || countNumberedRecords() < 2 || isCreating) return undefined;
  // "Only the Limerick one" filters the list.
  if (isFiltering(answer.query)) return undefined;
  const { from, to, words, isCertain } = description;
  const withoutName = withoutWords(answer, from, to);
  const remainingAnswer = isCertain ? withoutName : withoutVerb(withoutName, from);
  // "The Bandon one" alone answers the question about the list, and so does "no, the Bandon one".
  const isAlone = isOnlyChoice(remainingAnswer.query);
  const byValues = findByValues(answer, description);
  const isOpen = BotMultiRowContextHandler.getInstance().isLatest || conversation().isInConversation();
  if (isAlone && isOpen && byValues?.rows.length !== 1) return undefined;
  const inList = byValues ?? (await findListed(list.response, words));
  if ((!isCertain || isAlone) && !inList?.rows.length) return undefined;
  const anywhere = inList?.rows.length ? inList : await search({ resource, words });
  const found = anywhere.rows.length > 0 ? anywhere : undefined;
  const listed = Object.assign(list.response.clone(), { userAction: undefined, intent: undefined });
  if (found) listed.setRows(resource, found);
  if (found?.rows.length !== 1) {
    const turn = new BotConversation(list.request, listed, remainingAnswer);
    turn.contextRequest = await transform(remainingAnswer);
    return handleConversation(turn, BotUserActionType.PICK_ONE_IN_CONTEXT);
  }
  suspendRecord(request);
  conversation().resetConversation();
  Object.assign(listed, { responseType: undefined, paginationKey: undefined });
  const result = finish(listed, list.request);
  const { lastChange } = BotMultiRowContextHandler.getInstance();
  if (lastChange && repeatedPattern.test(remainingAnswer.query)) return answerUtterance(lastChange);
  if (isAlone || isShowing(remainingAnswer.query)) return result;
  if (request.method === 'UPDATE' || request.deviceAction) {
    Object.assign(BotMultiRowContextHandler.getInstance(), {
      lastChange: remainingAnswer,
      chosenKey: found.rows[0]?.getUniqueKey(),
    });
  }
  const next = await answerUtterance(repeatChange(remainingAnswer) ?? remainingAnswer);
  // If the rest wasn't understood, the record is still what the user asked about.
  if (!(next.userAction instanceof PromptUserAction) || next.rows.size > 0) return next;
  conversation().resetConversation();
  return result;
}

/**
 * Handles "and the one on Saturday" after an appointment, deal or task: finds the other record of this type. If the
 * last one was changed, changes this one, too.
 */
async function answerOtherOne(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const other = conversation().isInConversation() ? undefined : findOtherOne(answer);
  if (!other) return undefined;
  const current = BotContextManager.getInstance().getContextRow();
  const change = other.change ?? BotMultiRowContextHandler.getInstance().lastChange;
  const found = await answerUtterance(other.question, true);
  const rows = found.getRows();
  const others = current ? findSimilar(rows?.rows ?? [], current) : [];
  if (!rows || !found.resource || others.length === 0 || conversation().isInConversation()) return found;
  found.setRows(found.resource, Object.assign(rows.clone(), { rows: others, totalResults: undefined }));
  const result = finish(found, await transform(other.question));
  if (!change) return result;
  return others.length > 1 ? askWhichListed(change, await transform(change)) : answerUtterance(change);
}

/**
 * Whether the open question is about a plain search that found several records, or none. With `isAboutList`, also if
 * the question is whose field the user wants to know.
 */
function isSearchOpen(isAboutList = false): boolean {
  const request = conversation().getLastConversation()?.request;
  const isSearch = request?.method === 'GET' && !request.deviceAction && !request.child;
  const isPlain = isSearch && (isAboutList || !request.isFieldQuery);
  const { userAction } = conversation();
  return isPlain && (userAction instanceof PickOneUserAction || userAction?.type === BotUserActionType.PROMPT_REPEAT);
}

/** Whether an utterance is about the shown list, as in "how many of them close in May". */
const refersToList = ({ query }: IBotResponse): boolean =>
  /\b(?:of|among) (?:them|these|those)\b|\bhow much of that\b|^how many contacts who are \p{L}+(?: \p{L}+)?[\s?.!]*$|^(?:(?:and|but|no) )?(?:only|just|not|any (?=from |since |before |after |over |under |closing |due )|since|before|until|by|(?:how many|which) (?:are|is|were|closes?)\b|what closes (?:first|next|soonest)\b|closing|due|(?:which|the|those) ones?|those)\b|\bthe one (?:closing|due|that|which|worth|over|under)\b/iu.test(
    query.trim(),
  );

/**
 * Handles "how about next week" while the assistant asks which Liam the user means in "meetings with Liam this week":
 * changes the period, and asks again.
 */
async function changePeriod(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const { contextRequest: asked, response } = conversation().getLastConversation() ?? {};
  const isPeriod = request.canGuessBotResource && !request.recordName && continuesRequest(answer);
  const isAboutOther = asked?.botResource?.context !== undefined || asked?.resource !== response?.resource;
  if (asked?.method !== 'GET' || !isAboutOther || !isPeriod) return undefined;
  const entities = constructBotEntities(answer, true);
  const params = await readParams(entities, asked, await loadEntityMap());
  if (params.length === 0) return undefined;
  asked.params = replaceConditions(asked.params, params);
  return conversation().repeatQuestion();
}

/**
 * Reports the conditions that the earlier list ignored again. Also reports `name` if the new list is no longer filtered
 * by it.
 */
function keepIgnoredConditions(
  result: BotQueryResult,
  list: BotQueryResult | undefined,
  name?: string,
): BotQueryResult {
  const usedWords = `${result.parentRecordName ?? ''} ${result.searchText ?? ''}`;
  // After "buyers in Cork", "how many are in Mallow" only ignores Cork.
  const unusedName = name?.split(' ').filter((word) => !hasWholeWords(usedWords, word));
  const words = [
    ...result.earlierConditions,
    ...(list?.ignoredConditions ?? []),
    ...(unusedName?.length ? [unusedName.join(' ')] : []),
  ];
  result.earlierConditions = words.filter((each) => !hasWholeWords(usedWords, each));
  return result;
}

/** Matches a superlative for a single record, as in "which is the biggest?" or "the most valuable one". */
const onlyFirstPattern =
  /^which (?:one )?is worth (?:the )?most[\s.?!]*$|\b(?:the|is|['’]s|my) (?:\p{L}+est|(?:most|least) \p{L}+)(?: (?:one|budget|amount|value|win|loss)| of (?:them|those|these))?[\s.?!]*$|^(?:(?:and|so|ok)[\s,]+)*\p{L}+est one[\s.?!]*$|^(?:(?:and|so|ok)[\s,]+)*which (?:one )?(?:of (?:them|those|these) )?(?:closes|is closing|is due) (?:first|next|soonest)\b|\bthe one (?:that(?:['’]?s| is) )?(?:closing|due|that closes) (?:first|next|soonest)\b|\bthe one with the \p{L}+est \p{L}+[\s?.!]*$|^(?:(?:and|so|ok)[\s,]+)*the (?:first|last|top) one\b/iu;

/** Matches "which has the highest probability" and "which of them has the most employees". */
const fieldOrderPattern =
  /^(?:(?:and|so|ok)[\s,]+)*(?:which|who)(?: one| of (?:them|those|these))? has the \p{L}+(?: \p{L}+){1,2}[\s?.!]*$/iu;

/**
 * Handles conditions such as "over 50k", "only the lost ones" or "and in May" that refer to a list: repeats the list's
 * request with the new condition.
 */
async function filterByCondition(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const isChoosing = isSearchOpen(refersToList(answer));
  const lists = BotMultiRowContextHandler.getInstance();
  const list = lists.lastSearch;
  const resource = list?.response.resource;
  const entities = constructBotEntities(answer, true);
  const { method, index, child, isFieldQuery, canGuessBotResource, recordName } = request;
  // "And how many did we lose" names no type, either.
  const isUnnamed =
    /^(?:i|we)$/.test(request.resourceOriginalString ?? '') &&
    (continuesRequest(answer) || /^how many did (?:i|we) \p{L}+[\s?.!]*$/iu.test(answer.query.trim()));
  // "Who did I see last month" after "meetings with Kerrigan" isn't about Kerrigan.
  const isWholeQuestion =
    /^(?:(?:who|what|when|where)(?:['’]?s)? )?(?:did|do|have|am|will|are|was|were) (?:i|we)\b|^(?:(?:and|so)[\s,]+)*(?:what|anything|who) else\b/i.test(
      answer.query.trim(),
    ) && !refersToList(answer);
  const isGuessed = (canGuessBotResource || isUnnamed) && !recordName && !isWholeQuestion;
  // After "customers in Kilkenny", "and prospects?", "show me the prospects" and "any prospects as well" mean those in
  // Kilkenny.
  const isDefinite =
    /^(?:show|give|list|get)(?: me)? the \p{L}+[\s.!]*$|^(?:(?:is|are) there |have (?:i|we) )?any \p{L}+(?: (?:as well|too|also|there))[\s?.!]*$|^(?:and )?how many (?:\p{L}+|companies in the \p{L}+ industry)(?: (?:are|is) there)?[\s?.!]*$/iu.test(
      answer.query.trim(),
    );
  const isOtherValue = (continuesRequest(answer) || (isDefinite && lists.isSearchLatest)) && !recordName;
  const isAboutList =
    !request.resource ||
    (request.resource === resource
      ? isGuessed || refersToList(answer) || isOtherValue
      : // After "deals under 50k", "and in March" means deals, too.
        isGuessed && (refersToList(answer) || (continuesRequest(answer) && lists.isSearchLatest)));
  const isQuestion = method === 'GET' && request.intentType !== 'DELETE_SALES_RECORDS';
  // "Which has the highest probability" is about the list, but "when does the biggest close" names a record.
  const isOrderedField = isFieldQuery && fieldOrderPattern.test(answer.query);
  const isOnlyCondition = isQuestion && index < 0 && isAboutList && !child && (!isFieldQuery || isOrderedField);
  // A date doesn't always refer to the list: "what did I do on Tuesday" is a new question.
  const states = [OVERDUE_ENTITY, OPEN_ENTITY, COMPLETED_ENTITY, MINE_ENTITY];
  const isContinuation = continuesRequest(answer);
  const canHaveDates = isContinuation || (isChoosing ? refersToList(answer) : lists.isLatest || lists.isSearchLatest);
  const others = [
    ...(canHaveDates ? [DATE_ENTITY, DURATION_ENTITY] : []),
    ...(isChoosing || canHaveDates ? states : []),
  ];
  const conditions = valuesOf(entities, NUMBER_ENTITY, FIELD_VALUE_ENTITY, BotEntity.ORDER_ENTITY, ...others);
  if (!list || !resource || !isOnlyCondition || conditions.length === 0) return undefined;
  const map = await loadEntityMap();
  const newConditions = await readParams(entities, Object.assign(request.clone(), { resource }), map);
  const order = await readOrder(entities, resource, map);
  if (newConditions.length === 0 && !order) return undefined;
  if (isChoosing) conversation().resetConversation();
  // The home page's list of the pipeline only covers the next weeks, so dates need a search of their own.
  const hasDates = valuesOf(entities, DATE_ENTITY, DURATION_ENTITY).length > 0;
  // "The biggest" is one record, which "it" refers to next. "Biggest first" only sorts the list.
  const isOnlyFirst = order !== undefined && (isOrderedField || onlyFirstPattern.test(answer.query));
  const { request: earlier, response } = list;
  const keptName = await getKeptName();
  const next = refineLastSearch({
    recordName: keptName,
    params: replaceConditions(earlier.params, newConditions),
    furtherProcessing: order ?? earlier.furtherProcessing,
    ...(isOrderedField && { requestedFields: request.requestedFields, isFieldQuery }),
    ...((hasDates || order?.key === 'earliestFirst') &&
      earlier.predefinedQuery && { predefinedQuery: undefined, recordName: undefined }),
  });
  if (!next) return undefined;
  // After "the smallest", "over 50k" means all of them again.
  const hasLimit = valuesOf(entities, NUMBER_ENTITY).length > 0;
  if (isOnlyFirst || hasLimit || asksForSeveral(answer))
    next.botResource = { ...next.botResource, resource, isSingular: isOnlyFirst };
  const name = response.isFilter
    ? (response.filterWords ?? response.searchText)
    : keptName
      ? undefined
      : earlier.recordName;
  const question = withFilterWords(answer, next);
  return keepIgnoredConditions(await processBotQueryRequest(question, next, new BotQueryResult()), response, name);
}

/** Asks for "buyers in Cork" if "and in Cork" follows "only the buyers". Otherwise, returns the question unchanged. */
function withFilterWords(answer: IBotResponse, request: BotQueryRequest): IBotResponse {
  const { resource = '', recordName = '', filterWords } = request;
  if (!filterWords) return answer;
  const place = recordName.replace(filterWords, '').trim();
  const utterance = place ? `${resource} ${filterWords} in ${place}` : `${resource} ${filterWords}`;
  request.utterance = utterance;
  return createQuestion(utterance, 'Get Sales Records', [
    [BotEntity.VK_STANDARD_OBJECT_ENTITY, resource, resource],
    [BotEntity.VK_RECORD_NAME, filterWords, filterWords],
    ...(place ? [[BotEntity.VK_RECORD_NAME, place, place] as const] : []),
  ]);
}

/** Handles names that refer to a list, as in "and in Galway?": repeats the list's request with the new name. */
async function filterByName(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  // After "tasks for Ballymore" and questions about one of them, "and for Lough Derg?" still means tasks.
  const isContinuation =
    !conversation().userAction &&
    (continuesRequest(answer) ||
      ((refersToList(answer) || /^(?:in|any|is there)\b/i.test(answer.query.trim())) &&
        /\b(?:in|at|for|with)\b/i.test(answer.query)));
  const isAboutList = lists.isLatest || lists.isSearchLatest || isSearchOpen() || isContinuation;
  // In "only the warm ones in Galway", both the value and the name filter the list.
  const values = refersToList(answer) ? matchesOf(constructBotEntities(answer, true), FIELD_VALUE_ENTITY) : [];
  const words = values.map(({ originalString }) => originalString);
  const utterance = removePhrases(request.utterance, words);
  const next = isAboutList ? await renameListFilter(Object.assign(request.clone(), { utterance })) : undefined;
  if (!next) return undefined;
  const list = lists.lastSearch?.response;
  // Repeats the question about an unsaved record after the answer.
  suspendRecord(request);
  conversation().resetConversation();
  // "How many with Ballymore this year" also changes the period.
  const map = await loadEntityMap();
  const conditions = await readParams(constructBotEntities(answer, true), next, map);
  next.params = replaceConditions(next.params, conditions);
  // "The biggest one in Cork"
  const order = await readOrder(constructBotEntities(answer, true), next.resource ?? '', map);
  if (order) next.furtherProcessing = order;
  if (order || asksForSeveral(answer)) next.botResource = { ...next.botResource, isSingular: order !== undefined };
  const question = withFilterWords(answer, next);
  const result = await processBotQueryRequest(question, next, new BotQueryResult());
  // Lists can only be filtered by one name. If "only those in Galway" follows "tasks for Kerrigan", the answer has to
  // mention that it ignores "Kerrigan".
  const narrowingWords = list?.isFilter ? (list.filterWords ?? list.searchText) : undefined;
  const isReplaced =
    narrowingWords !== undefined &&
    ((await findAccountsIn(narrowingWords)) !== undefined ||
      (next.filterWords !== undefined && next.filterWords !== narrowingWords));
  const name = refersToList(answer)
    ? (list?.parentRecordName ?? list?.searchText)
    : isReplaced
      ? undefined
      : narrowingWords;
  return keepIgnoredConditions(result, list, name ?? next.filterWords);
}

/** Whether a follow-up asks for a list, although the last search was for "the biggest deal". */
const asksForSeveral = ({ query }: IBotResponse): boolean => /\b(?:ones|any|all|many|list)\b/i.test(query);

const possessive = /\b(?:his|her|their|its)\b/i;

/** Whether the assistant hasn't understood the user, or hasn't found anything. */
const isUnclear = (result: BotQueryResult): boolean =>
  result.userAction instanceof PromptUserAction && !result.getRows()?.rows.length;

/** Maximum number of utterances between "am I free on Friday" and "book Una Barry". */
const MAX_AGE_OF_MOMENT = 2;

/** Remembers questions such as "when did I last see Aoife Brennan", so that "and Ronan Kerrigan?" can repeat them. */
function rememberQuestion(answer: IBotResponse, result: BotQueryResult): void {
  const { intent, deviceAction, child } = result;
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  // "And their number" can be repeated, too.
  const isOfContext = names.length === 0 && fieldsOf(constructBotEntities(answer, true)).length > 0;
  const isQuestion = (names.length === 1 || (isOfContext && possessive.test(answer.query))) && intent === 'GET';
  const lists = BotMultiRowContextHandler.getInstance();
  lists.lastQuestion = isQuestion ? answer : undefined;
  lists.hasLeftChange = false;
  if (intent !== 'UPDATE' && !deviceAction) lists.lastChange = undefined;
  if (result.userAction instanceof EditUserAction)
    lists.lastChange = readChange(answer, result.userAction.changes ?? {}) ?? lists.lastChange;
  lists.lastField = intent === 'GET' ? fieldsOf(constructBotEntities(answer, true))[0] : undefined;
  lists.lastAddedChild = intent === 'CREATE' ? child : undefined;
  // "They want me there on Friday at eleven" asks for nothing, but "book it" can follow.
  const { age = MAX_AGE_OF_MOMENT, moment: earlier } = lists.freeMoment ?? {};
  const next = earlier && intent === 'GET' ? continueFreeMoment(answer, earlier) : undefined;
  // "Who can I see in Killarney on the 11th"
  const isAboutVisits =
    ['accounts', 'contacts'].includes(result.resource ?? '') && (result.getRows()?.rows.length ?? 0) > 1;
  const isAboutCalendar =
    intent === 'GET' && (isAboutVisits || (result.resource === 'appointments' && names.length === 0));
  const moment = next ?? findFreeMoment(answer, isAboutCalendar || isUnclear(result));
  if (moment) lists.freeMoment = { moment, age: 0 };
  else lists.freeMoment = earlier && age < MAX_AGE_OF_MOMENT ? { moment: earlier, age: age + 1 } : undefined;
  const periods = periodsOf(answer);
  const hasPeriod = Object.keys(periods.fullEntityMatches).length > 0;
  if (intent === 'GET' && (hasPeriod || !(continuesRequest(answer) || refersToList(answer))))
    lists.lastPeriods = hasPeriod ? periods : undefined;
}

/** Returns the last question with another name, as in "and Ronan Kerrigan?". Searches are refined instead. */
function repeatQuestion(answer: IBotResponse): IBotResponse | undefined {
  const { lastQuestion, isSearchLatest } = BotMultiRowContextHandler.getInstance();
  const { [STOPWORDS_ENTITY]: _, ...understood } = answer.fullEntityMatches;
  const [name, ...others] = Object.values(understood).flat();
  const isOnlyName = name?.entityName === BotEntity.VK_RECORD_NAME && others.length === 0;
  const { contextRequest, response } = conversation().getLastConversation() ?? {};
  // While the assistant asks which Liam the user means in "tasks for Liam", "and for Kerrigan?" is another question.
  const asksForOwner = contextRequest !== undefined && contextRequest.resource !== response?.resource;
  const isContinuation = continuesRequest(answer) && (asksForOwner || !conversation().userAction);
  if (!lastQuestion || isSearchLatest || !name || !isOnlyName || !isContinuation) return undefined;
  const [earlierName] = matchesOf(constructBotEntities(lastQuestion, true), BotEntity.VK_RECORD_NAME);
  const pronoun = possessive.exec(lastQuestion.query);
  const { beginOffset, endOffset } = earlierName ?? {
    beginOffset: pronoun?.index ?? 0,
    endOffset: (pronoun?.index ?? 0) + (pronoun?.[0].length ?? 0),
  };
  if (endOffset === 0) return undefined;
  // After "tasks for Ballymore" and "when is the revised quote due", "and for Kerrigan?" means his tasks.
  const hasPreposition = (text: string, end: number) => /\b(?:in|at|for|with) $/i.test(text.slice(0, end));
  if (hasPreposition(answer.query, name.beginOffset) && !hasPreposition(lastQuestion.query, beginOffset))
    return undefined;
  const words = name.originalString;
  const repeated = replaceWords(lastQuestion, beginOffset, endOffset, words);
  const match: FullMatch = { ...name, beginOffset, endOffset: beginOffset + words.length };
  return {
    ...repeated,
    ...(!earlierName && { intentMatches: { summary: [{ score: 1, intent: 'Get Fields' }] } }),
    entityMatches: { ...repeated.entityMatches, [BotEntity.VK_RECORD_NAME]: [words] },
    fullEntityMatches: { ...repeated.fullEntityMatches, [BotEntity.VK_RECORD_NAME]: [match] },
  };
}

/** Shows the last list again, with its number of records, after "how many is that" or "list them". */
function repeatList(answer: IBotResponse, { resource }: BotQueryRequest): BotQueryResult | undefined {
  const isRepetition =
    /^(?:(?:and|so|ok)[\s,]+)*(?:how many(?: \p{L}+s(?= (?:is|are|was|were) (?:that|those)\b))?(?: (?:is|are|was|were) (?:that|there|they|those|them|it))?|(?:list|show)(?: me)? (?:them|those)|who (?:are|were) (?:they|those|these))(?: all| in total| altogether)?[.?!]*$/iu;
  const lists = BotMultiRowContextHandler.getInstance();
  // After "what's on with Tralee", "just visits" doesn't mean all visits.
  const isSameType =
    /^(?:just|only) (?:the )?\p{L}+[\s.?!]*$/iu.test(answer.query.trim()) &&
    resource !== undefined &&
    resource === lists.getContext()?.response.resource;
  if (!isSameType && !isRepetition.test(answer.query.trim())) return undefined;
  const { request, response } = (lists.isLatest ? undefined : lists.lastSearch) ?? lists.getContext() ?? {};
  if (!request || !response || (resource && resource !== response.resource)) return undefined;
  if ((response.getRows()?.rows.length ?? 0) <= 1) return response;
  const list = BotContextManager.getInstance().isCurrent ? undefined : askWhichListed(answer, request);
  // The user wants the number of records, and doesn't have to choose one.
  if (list?.userAction instanceof PickOneUserAction) list.userAction.getInContext = false;
  return list;
}

/** Creates an answer that only shows one of the assistant's fixed texts. */
function notify(message: string): BotQueryResult {
  const userAction = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  return Object.assign(new BotQueryResult(), { userAction: Object.assign(userAction, { message }) });
}

/** Says that the last list has no other records. */
const sayWholeList = (): BotQueryResult => notify('no_more_records');

/**
 * Shows what's left of the last list after a change, such as the tasks that are still open. If nothing has changed,
 * says that this was the whole list. Undefined if there was no list.
 */
async function showRest(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const { response } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  const request = refineLastSearch({});
  if (!response || !request) return undefined;
  const result = await processBotQueryRequest(answer, request, new BotQueryResult());
  const keysOf = (each: BotQueryResult) => (each.getRows()?.rows ?? []).map((row) => row.getUniqueKey()).join();
  const isAboutNumber = /\bhow many\b/i.test(answer.query);
  if (isAboutNumber || keysOf(result) !== keysOf(response) || result.getRows()?.hasMore) return result;
  return sayWholeList();
}

/** Matches words for earlier records, places or days. "There" isn't a place in "are there any leads". */
const referencePattern =
  /\b(?:them|their|they|him|his|her|hers|he|she|those|these)\b|(?<!\b(?:is|are|was|were|if|whether) )\bthere\b|\b(?:free|busy|on|available) then\b|\bthat (?:one|day|week|month)\b|\b(?:is|are|was|were|at|with|for|to|of) (?:that|this|those)[\s?.!]*$|\b(?:from|on|for|with|about|of) it[\s?.!]*$|\b(?:any|all|some|much) of it\b|\b(?:before|after|since|until) (?:it|that|this)\b|^(?:(?:and|so|ok|but|no)[\s,]+)*(?:just|only) (?:the|those)\b|^(?:(?:and|so|ok)[\s,]+)*which (?:ones?|of|closes?|is|are)\b/i;

/**
 * Whether a list has nothing to do with the "them" or "there" in the question. It would otherwise look like the answer,
 * as "133 open opportunities" after "what have they open".
 */
function isReferenceLost(answer: IBotResponse, request: BotQueryRequest, result: BotQueryResult): boolean {
  // The service has understood "that day".
  const days = matchesOf(constructBotEntities(answer, true), DATE_ENTITY, DURATION_ENTITY);
  const query = removePhrases(
    answer.query,
    days.map(({ originalString }) => originalString),
  );
  const { method, child, isFieldQuery, deviceAction } = request;
  const isList = method === 'GET' && !child && !isFieldQuery && !deviceAction && !result.userAction;
  const isRelated = result.parentRecordName !== undefined || result.searchText !== undefined;
  // In "how many deals are there, and what are they worth", "they" are the deals.
  const firstClause = query.replace(/(?<=\p{L}.*)(?:,| and\b).*$/iu, '');
  // "How many of them are in food" can only be about the list, which the words haven't filtered.
  const isAboutList = method === 'GET' && /\b(?:of|among) (?:them|those|these)\b/i.test(firstClause);
  return isAboutList || (isList && !isRelated && !request.recordName && referencePattern.test(firstClause));
}

/** Whether "cancel it" refers to the record that was shown last. */
function cancelsRecord(utterance: string): boolean {
  const contexts = BotContextManager.getInstance();
  return /\bcancel (?:it|this|that)\b/i.test(utterance) && contexts.isCurrent && contexts.isFresh;
}

/**
 * Whether the user can cancel what the conversation is about. After "what's the address" and "who is it with", that's
 * still the appointment, because nobody cancels a customer.
 */
function isAboutActivity(): boolean {
  const rows = BotContextManager.getInstance().getContextRows();
  const [current] = rows;
  return rows.some(
    (row) =>
      activityTypes.includes(row._getResourceName()) &&
      (row === current || (current !== undefined && refersTo(row, current))),
  );
}

/** Whether "cancel it" is about the shown appointments. The answer then asks for which one. */
function cancelsListed(utterance: string): boolean {
  const lists = BotMultiRowContextHandler.getInstance();
  const isList = lists.isLatest && lists.getContext()?.response.resource === 'appointments';
  return (
    isList &&
    countNumberedRecords() > 1 &&
    /^(?:ok(?:ay)?[\s,]+)?cancel (?:it|this|that|them)[\s.!]*$/i.test(utterance.trim())
  );
}

/** Whether "done" means the task or appointment that was shown last. */
function completesTask(utterance: string): boolean {
  const contexts = BotContextManager.getInstance();
  const type = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow()?._getResourceName() : undefined;
  const isTask = type === 'tasks' || type === 'appointments';
  return (
    isTask &&
    /^(?:(?:ok|all|yes|that['’]?s)[\s,]+)*(?:done|finished|sorted)(?: (?:already|now|too|with that))?[\s.!]*$/i.test(
      utterance.trim(),
    )
  );
}

/**
 * Returns the message for remarks that ask for nothing: thanks, "no answer" after a call, and "don't send it" after a
 * text. Undefined for other utterances.
 */
function findRemark(utterance: string): string | undefined {
  if (isThanking(utterance) || isOnlyApproval(utterance)) return 'thanks';
  const contexts = BotContextManager.getInstance();
  const last = contexts.isFresh && contexts.isCurrent ? contexts.getContext()?.response.deviceAction : undefined;
  if (last?.action === 'CALL') return isUnanswered(utterance) ? 'unanswered' : undefined;
  return last && (isKeepingDraft(utterance) || isUndoing(utterance)) ? 'draft' : undefined;
}

/**
 * Answers "did you save it" with the record that was saved last. Undefined if the conversation is about something else.
 */
function confirmLastSave(): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const { request, response } = (contexts.isAboutSaved && contexts.lastSaved) || {};
  if (!request || !response) return undefined;
  const message = request.method === 'CREATE' ? 'Create issued' : 'edit_save';
  const userAction = Object.assign(new MessageUserAction(BotUserActionType.MESSAGE), { message });
  return Object.assign(response.clone(), { userAction });
}

/**
 * Answers "is it still there" with the record that was shown last. Undefined if there is none, or if it was deleted.
 */
async function showRemaining(): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent ? contexts.getContextRow() : undefined;
  const found = row && (await fetchDetailByPrimaryKey(row._getResourceName(), row.getPrimaryKeyValue()));
  if (!row || !found?.rows.length) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource: row._getResourceName() });
  result.setRows(result.resource, found);
  return result;
}

/** Answers "what is it now" with the field that the user has just changed. Undefined for other questions. */
async function showChangedField({ query }: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isAboutSaved && contexts.isFresh ? contexts.getContextRow() : undefined;
  const { key, values = {} } = contexts.valuesBefore ?? {};
  const [name] = Object.keys(values);
  const isAsked = /^(?:(?:and|so|ok)[\s,]+)*what(?:['’]?s| is) (?:it|that) now[\s?.!]*$/i.test(query.trim());
  if (!isAsked || !row || !name || key !== row.getUniqueKey()) return undefined;
  const resource = row._getResourceName();
  const result = Object.assign(new BotQueryResult(), { resource, intent: 'GET' });
  result.setRows(resource, onlyRow(row));
  const requestedFields = [{ id: name, targetKey: name, type: 'field' }];
  return processRequestedFields(Object.assign(new BotQueryRequest(), { requestedFields }), onlyRow(row), result);
}

/**
 * Returns the text of a note that the user dictates or corrects while the assistant asks whose note it is. Undefined
 * for other replies, such as "yes" or another record's name.
 */
async function findDictatedNote(answer: IBotResponse, request: BotQueryRequest): Promise<string | undefined> {
  const pending = conversation().getLastConversation()?.request;
  const isAsked = conversation().userAction instanceof ConfirmContextUserAction && pending?.child === 'Note';
  const text = (answer.spokenQuery ?? answer.query).trim();
  const isSentence =
    text.split(/\s+/).length > 2 && !/^(?:no|nope|nah|for|to|with|it['’]?s for|the one)\b|\?$/i.test(text);
  // "My open tasks"
  const isList = !!request.resource && !request.canGuessBotResource && /^(?:my|all) (?:\S+ ){0,3}\S+$/i.test(text);
  const isOther =
    isList ||
    request.method !== 'GET' ||
    request.child ||
    request.deviceAction ||
    request.userSelection?.yes_no ||
    request.index >= 0;
  const noteText = pending?.noteText ? changeNote(pending.noteText, text) : text;
  if (!isAsked || !noteText || !isSentence || isOther) return undefined;
  if (isCommand(text) || isQuestion(text) || isCancel(text) || readYesOrNo(text)) return undefined;
  const found = await Promise.all(
    ['accounts', 'contacts', 'opportunities'].map((resource) => search({ resource, words: text, limit: 1 })),
  );
  return found.some(({ rows }) => rows.length > 0) ? undefined : noteText;
}

/** Replaces "oops" or "my mistake" by "no", which also begins a correction. */
function readSlip(answer: IBotResponse): IBotResponse {
  const [slip] =
    /^(?:(?:ah|oh|eh|er|em|hmm)[\s,]+)*(?:(?:oops|whoops|my mistake|my bad|damn|argh)[\s,.!–-]+)+(?=[\p{L}\d])/iu.exec(
      answer.query,
    ) ?? [];
  return slip ? replaceWords(answer, 0, slip.length, 'no ') : answer;
}

/**
 * Returns the other reading of "from the website" after a list of leads. Without a list, it would be a correction of
 * the last record.
 */
function readListCondition(answer: IBotResponse): IBotResponse {
  const { isLatest, isSearchLatest } = BotMultiRowContextHandler.getInstance();
  const isCondition = /^(?:(?:and|only|just|but)[\s,]+)*(?:from|in|at|with|for|over|under|closing|due) (?!me\b)/i.test(
    (answer.spokenQuery ?? answer.query).trim(),
  );
  const isRequest = /^(?:Create|Update)/.test(answer.intentMatches?.summary?.[0]?.intent ?? '');
  const isAboutList = (isLatest || isSearchLatest) && countNumberedRecords() > 1;
  if (!answer.asReply || !isCondition || !isRequest || !isAboutList || isAboutSave(conversation().userAction))
    return answer;
  return { ...answer.asReply, intentMatches: { summary: [{ score: 1, intent: 'Get Sales Records' }] } };
}

/** Removes the last word of "call him first" and "text her now", which is neither a name nor a message. */
function withoutAdverb(answer: IBotResponse): IBotResponse {
  const [adverb] =
    /(?<=\b(?:call|ring|phone|text|message|e-?mail) (?:him|her|them)) (?:first|now|again|quickly)(?=[\s.!]*$)/i.exec(
      answer.query,
    ) ?? [];
  const start = adverb ? answer.query.lastIndexOf(adverb) : -1;
  return adverb ? withoutWords(answer, start, start + adverb.length) : answer;
}

/**
 * Whether the user says only another customer's name after leaving the form of a new record that already has a
 * customer. Then they want to see this customer.
 */
async function asksForCustomer({ query }: IBotResponse): Promise<boolean> {
  const pending = conversation().getLastConversation();
  const row = pending && isFormLeft(pending) ? pending.response.getRows()?.rows[0] : undefined;
  const name = query.trim().replace(/[.!?]+$/, '');
  if (!row || pending?.choices.length || !hasCustomer(row) || !/^\p{Lu}.* \p{Lu}/u.test(name)) return false;
  const customer = await findCustomer(name);
  return customer !== undefined && isSameName(customer.getPrimaryDisplayAttributeName(), name);
}

/** Returns a function that makes the conversation about what it's about now, in case the next answer isn't shown. */
function rememberContext(): () => void {
  const restore = [BotMultiRowContextHandler.getInstance().remember(), BotContextManager.getInstance().remember()];
  return () => {
    for (const each of restore) each();
  };
}

/** Returns the answer that opened a message without a text, if it's the last one. */
function findDraft(): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const last = contexts.isCurrent && contexts.isFresh ? contexts.getContext()?.response : undefined;
  const isDraft = last?.deviceAction && last.deviceAction.action !== 'CALL' && !last.deviceAction.text;
  return isDraft ? last : undefined;
}

/** Matches what users tell the assistant about a message or its recipient, as in "that's sent, mark the task done". */
const aboutMessagePattern =
  /^(?:he|she)\b|^they (?:say|said|want|need|prefer|asked|told|agreed|would|suggest)\b|^(?:ok(?:ay)?[\s,]+)?(?:that|it)(?:['’]?s| is| has| was) (?:been )?(?:sent|done|gone|sorted|wrong)\b/iu;
const embeddedCommandPattern = new RegExp(
  `\\b(?:${movingVerbs}|mark|log|save|cancel|change|set|create|add|book|schedule|delete|complete|finish|remind|show|find) (?:it|that|this|them|me|him|her|the|an?|my|his|their)\\b`,
  'i',
);

/**
 * Handles "running late" after "text Gerard Hanley": opens the message again, with this text. Undefined if the user can
 * have meant the assistant, because nobody wants to send a customer what isn't for them.
 */
function findTextOfDraft(
  { spokenQuery, query, intentMatches }: IBotResponse,
  draft?: BotQueryResult,
): BotQueryResult | undefined {
  const text = (spokenQuery ?? query).trim();
  const isForAssistant =
    !/^(?:Get .*|None)$/.test(intentMatches?.summary?.[0]?.intent ?? 'None') ||
    isQuestion(text) ||
    isCommand(text) ||
    isCancel(text) ||
    /\?$|^(?:no|nope|sorry|wrong|not|actually|wait)\b/i.test(text) ||
    aboutMessagePattern.test(text) ||
    embeddedCommandPattern.test(text);
  if (!draft?.deviceAction || isForAssistant || !/\s/.test(text)) return undefined;
  const result = Object.assign(draft.clone(), { ignoredConditions: undefined });
  result.deviceAction = Object.assign(new BotDeviceAction(draft.deviceAction.action), draft.deviceAction, { text });
  return result;
}

/**
 * Adds up the amounts of the last list, after "how much is that altogether". The conversation is still about the list
 * then, so that "and in November?" can follow. Undefined for other questions.
 */
async function addUpList(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const entities = constructBotEntities(answer, true);
  const { isLatest, isSearchLatest, lastSearch } = BotMultiRowContextHandler.getInstance();
  const count = lastSearch?.response.getRows()?.rows.length ?? 0;
  const isAboutDeals = ['opportunities', 'leads'].includes(lastSearch?.response.resource ?? '');
  const isList = (isLatest || isSearchLatest) && (count > 1 || (count === 1 && isAboutDeals));
  // "How much" and "what are they worth" after several deals
  const isShort =
    count > 1 &&
    isAboutDeals &&
    /^(?:(?:and|so|ok)[\s,]+)*(?:(?:worth )?how much(?: (?:is|are|was|were) (?:that|they|those|these))?|what (?:are|were) (?:they|those|these)(?: all)? worth)[\s?.!]*$/i.test(
      answer.query.trim(),
    );
  const hasSubject =
    matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY, BotEntity.VK_RECORD_NAME, DATE_ENTITY, DURATION_ENTITY)
      .length > 0;
  const isOther =
    !isList || hasSubject || (findTotals(entities).length === 0 && !isShort) || isAboutSave(conversation().userAction);
  if (isOther || !lastSearch) return undefined;
  const userAction = new PromptUserAction(BotUserActionType.PROMPT);
  return Object.assign(new BotQueryResult(), {
    userAction,
    totals: await calculateTotals(answer.query, lastSearch.response),
  });
}

/** Asks what the user is looking for. */
const askForRequest = (answer: IBotResponse, result: BotQueryResult): BotQueryResult =>
  promptUserFromMoreInfoOnMlEntity(answer, Object.assign(new BotQueryRequest(), { utterance: answer.query }), result);

/**
 * Answers an utterance, based on the assistant service's analysis. Set `isQuestionNew` if the user spoke before seeing
 * the open question. The assistant then asks it again.
 */
export async function process(spokenAnswer: IBotResponse, isQuestionNew = false): Promise<BotQueryResult> {
  if (isOffline()) throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
  const named = await restoreWholeName(
    await restoreApostrophe(withoutAdverb(readSlip(readListCondition(spokenAnswer)))),
  );
  const answer =
    (await resolveWorkplace(named)) ??
    resolveNextVisit(named) ??
    resolveAfterwards(named) ??
    (await resolveBusiestDay(named)) ??
    resolveLongest(named) ??
    (await resolvePlace(named)) ??
    (await resolveTimeReference(named));
  const total = isQuestionNew ? undefined : await addUpList(answer);
  if (total) return total;
  const visit = isQuestionNew || conversation().isInConversation() ? undefined : findVisitBefore(answer.query);
  const earlierVisit = visit && (await showVisitBefore(visit));
  if (earlierVisit) return finish(earlierVisit, await transform(answer));
  const isUnsaved = isAboutSave(conversation().userAction) || BotCreateConversationHandler.getInstance().isCreating;
  const ofRecord = isQuestionNew || isUnsaved ? undefined : await answerAboutRecord(answer, answerUtterance);
  if (ofRecord) {
    conversation().resetConversation();
    return finish(ofRecord, Object.assign(new BotQueryRequest(), { method: 'GET', resource: ofRecord.resource }));
  }
  const repeated = isQuestionNew ? undefined : (repeatQuestion(answer) ?? repeatCreation(answer));
  const question = repeated ?? answer;
  const draft = findDraft();
  const lists = BotMultiRowContextHandler.getInstance();
  const hadTotals = lists.lastSearch?.response.totals !== undefined;
  const forgetAnswer = rememberContext();
  const answering = addIgnoredConditions(question, answerUtterance(question, isQuestionNew), forgetAnswer);
  const answered = await answerFromNotes(question, await answering);
  // "And just January" after "how much is my pipeline worth"
  if (hadTotals && continuesRequest(question) && answered === lists.lastSearch?.response)
    answered.totals ??= await calculateTotals(question.query, answered);
  const remarked =
    isUnclear(answered) && !isQuestionNew
      ? (findTextOfDraft(question, draft) ?? (await addRemarkToSaved(question)))
      : undefined;
  if (remarked) conversation().resetConversation();
  // After "the quality manager" has found nobody, "call her" must not call somebody else.
  if (isUnclear(answered) && jobPattern.test(answered.searchText ?? ''))
    BotContextManager.getInstance().forgetRecord('contacts');
  const result = await addDueTasks(question, await addReminder(remarked ?? answered));
  rememberQuestion(question, result);
  return result;
}

/**
 * Handles "no, I meant the quality manager" after another employee of the same company: shows this person, or calls
 * them instead.
 */
async function correctEmployee(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const isCorrection =
    /^(?:(?:no|nah|oh|ah|sorry|actually|wait|i meant?)[\s,]+)+(?:the|their) \p{Ll}(?!.* (?:at|in|of|from) )/iu.test(
      answer.query.trim(),
    );
  const row = isCorrection && contexts.isCurrent && contexts.isFresh ? contexts.getContextRow('contacts') : undefined;
  const account = row?.get(row.getDefinition().getTypeDefinition().getReferences().get('accounts')?.sourceKey ?? '');
  const employee = account ? await findEmployeeByJob(answer, account) : undefined;
  if (!employee) return undefined;
  const last = contexts.getContext()?.response.deviceAction;
  const result = Object.assign(new BotQueryResult(), {
    resource: 'contacts',
    deviceAction: last && Object.assign(new BotDeviceAction(last.action), last, { address: undefined }),
  });
  result.setRows('contacts', onlyRow(employee));
  return result;
}

/** Matches "and tell Ana the same" and "also text Ciara" after a message. */
const samePattern =
  /^(?:(?:and|also|then)[\s,]+)*(?:tell|text|message|let|e-?mail|send) (?:\p{L}[\p{L}’'-]*[\s,]+){1,3}(?:the same|that|it|too|as well)(?: (?:too|as well|know))?[\s.!]*$|^(?:(?:and|also)[\s,]+)+(?:text|message|e-?mail|tell) \p{L}[\p{L}’'-]*(?: \p{Lu}[\p{L}’'-]*)?[\s.!]*$|^(?:(?:and|also)[\s,]+)+\p{L}[\p{L}’'-]*(?: \p{L}[\p{L}’'-]*)? (?:the same|too|as well)[\s.!]*$/u;

/**
 * Handles "no, Helen" after a call, and "same to Helen" after a message: calls or writes to this person instead, or as
 * well. Colleagues of the last person come first.
 */
async function redirectAction(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const last = contexts.isCurrent && contexts.isFresh ? contexts.getContext()?.response.deviceAction : undefined;
  const isOther =
    /^(?:(?:no|nah|oh|ah|sorry|actually|wait|i meant?|not (?:him|her|them))[\s,]+)+\p{L}|^(?:and )?(?:the )?same (?:to|for|with) /iu.test(
      answer.query.trim(),
    ) ||
    (last?.text !== undefined && samePattern.test((answer.spokenQuery ?? answer.query).trim()));
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).flatMap(({ originalString }) =>
    /^(?:no|same)$/i.test(originalString) ? [] : [originalString],
  );
  const [name] = names;
  if (!last || !isOther || !name) return undefined;
  const row = contexts.getContextRow();
  const account = row?.get(row.getDefinition().getTypeDefinition().getReferences().get('accounts')?.sourceKey ?? '');
  const colleague = account ? await findNamedEmployee(answer, account, [name]) : undefined;
  const person =
    names.length === 1 ? (colleague ?? (await findCustomer(name))) : await findDescribedEmployee(answer.query);
  if (person?._getResourceName() !== 'contacts') return undefined;
  const deviceAction = Object.assign(new BotDeviceAction(last.action), last, { address: undefined });
  const result = Object.assign(new BotQueryResult(), { resource: 'contacts', deviceAction });
  result.setRows('contacts', onlyRow(person));
  return result;
}

const embeddedChangePattern = new RegExp(
  `(?<=\\b(?:please|(?:could|can|would|will) you|so|and|just|let['’]?s|(?:like|want|need|have) to) )(?:make|mark|set|change|switch|${movingVerbs}) (?:it|this|that)\\b`,
  'i',
);

/**
 * Returns only the change in "oh dear, that's a bank holiday, please move it to Monday", because assistant services may
 * not understand the whole sentence.
 */
function findEmbeddedChange(answer: IBotResponse, { intentType }: BotQueryRequest): IBotResponse | undefined {
  const start = embeddedChangePattern.exec(answer.query)?.index ?? 0;
  const values = matchesOf(
    constructBotEntities(answer, true),
    ...[DATE_ENTITY, DURATION_ENTITY, BotEntity.TIME_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY],
  );
  if (intentType !== 'NONE' || start === 0 || !values.some(({ beginOffset }) => beginOffset >= start)) return undefined;
  const spoken = replaceWords(answer, 0, start, '');
  const [verb = ''] =
    /^\p{L}+ (?:it|this|that)(?: (?:down|up|back|out|on|forward))? (?:to|until|for) /iu.exec(spoken.query) ?? [];
  const change = verb ? replaceWords(spoken, 0, verb.length, 'make it ') : spoken;
  const end = /(?:[\s,]+(?:instead|please|then|for me|thanks|thank you))*[\s.!]*$/i.exec(change.query)?.index;
  const { [BotEntity.UNSUPPORTED_ENTITY]: _, ...fullEntityMatches } = change.fullEntityMatches;
  const { [BotEntity.UNSUPPORTED_ENTITY]: __, ...entityMatches } = change.entityMatches;
  return {
    query: change.query.slice(0, end),
    entityMatches,
    fullEntityMatches,
    intentMatches: { summary: [{ score: 1, intent: 'Update Sales Records' }] },
  };
}

/** Adds the day that "no, sorry, the eighth" means after an appointment was moved to the seventh. */
function readCorrectedDay(answer: IBotResponse): IBotResponse {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isAboutSaved && contexts.isFresh ? contexts.getContextRow() : undefined;
  const date = toInstant(row?.get('ActivityStartDate') ?? row?.get('DueDate'));
  const day = readDayOfMonth(answer.query);
  const hasDay = matchesOf(constructBotEntities(answer, true), DATE_ENTITY).length > 0;
  if (Number.isNaN(date) || day === 0 || hasDay || conversation().isInConversation()) return answer;
  const moment = new Date(date);
  moment.setDate(day);
  if (moment.getTime() < Date.now()) moment.setMonth(moment.getMonth() + 1);
  const startDate = new Date(moment).setHours(0, 0, 0, 0);
  const endDate = new Date(moment).setHours(23, 59, 59, 999);
  const words = answer.query.slice(answer.query.search(/\bthe /i)).replace(/[\s.!]+$/, '');
  const value = { originalString: words, entityName: DATE_ENTITY, date: moment.getTime(), startDate, endDate };
  const empty = { ...answer, entityMatches: {}, fullEntityMatches: {} };
  return addMatch(empty, DATE_ENTITY, words, answer.query.indexOf(words), value);
}

/** Returns the request to create a deal for the same customer, after "no, a deal" about a saved lead. */
function addOtherType(request: BotQueryRequest): IBotResponse | undefined {
  const contexts = BotContextManager.getInstance();
  const saved = contexts.isAboutSaved ? contexts.getContextRow()?._getResourceName() : undefined;
  return saved && contexts.lastSaved?.request.method === 'CREATE' && changesType({ resource: saved }, request)
    ? createQuestion('add one', 'Create Sales Records', [
        [BotEntity.VK_STANDARD_OBJECT_ENTITY, 'one', request.resource ?? saved],
      ])
    : undefined;
}

/** Says that the assistant can't turn an existing lead, or one of a list, into a deal. Undefined for other requests. */
function refuseConversion(
  { spokenQuery, query }: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const lists = BotMultiRowContextHandler.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const listedType = lists.isLatest || lists.isSearchLatest ? lists.lastSearch?.response.resource : undefined;
  const resource = row?._getResourceName() ?? listedType;
  const isConversion = /\b(?:turn|make|convert|change) (?:it|this|that|her|him|them) (?:in)?(?:to )?an? \p{L}/iu.test(
    spokenQuery ?? query,
  );
  if (!resource || !isConversion || !changesType({ resource }, request)) return undefined;
  return row ? showUnsupported(row, result) : notify('unsupported');
}

async function answerUtterance(spokenAnswer: IBotResponse, isQuestionNew = false): Promise<BotQueryResult> {
  followSavedRecords();
  const { hasLeftChange } = BotMultiRowContextHandler.getInstance();
  const answer = isQuestionNew ? spokenAnswer : readCorrectedDay(spokenAnswer);
  await followSavedContact(answer);
  if (!conversation().isInConversation()) returnToContact(answer);
  await followSharedCompany(answer);
  const isUnsaved = isAboutSave(conversation().userAction) || BotCreateConversationHandler.getInstance().isCreating;
  const rest = isQuestionNew || isUnsaved ? undefined : await excludeListed(answer, answerUtterance);
  if (rest) {
    conversation().resetConversation();
    return finish(rest.result, rest.request);
  }
  const isAfterList = BotMultiRowContextHandler.getInstance().isSearchLatest;
  if (!isQuestionNew && !isUnsaved && isAfterList && leavesOut(answer))
    return askForRequest(answer, new BotQueryResult());
  // The request leaves out the second type.
  const recordCondition = isQuestionNew ? undefined : await readRecordCondition(answer);
  const request = await transform(answer);
  if (recordCondition && request.method === 'GET' && !request.deviceAction) {
    const list = recordCondition.list && (await answerUtterance(recordCondition.list));
    const earlierQuestion = conversation().getLastConversation();
    const filtered = await filterByRecords(recordCondition);
    if (filtered) {
      suspendRecord(request);
      // "The first one" is that of the new list.
      if (conversation().getLastConversation() === earlierQuestion) conversation().resetConversation();
      return finish(filtered.result, filtered.request);
    }
    if (list) return list;
  }
  const dictatedText = isQuestionNew ? undefined : await findDictatedNote(answer, request);
  const asked = conversation().getLastConversation();
  if (dictatedText && asked) {
    const { noteText = '' } = asked.request;
    const start = noteText && asked.botResponse ? asked.botResponse.query.lastIndexOf(noteText) : -1;
    // The words of the earlier text would be missing in the new one.
    if (start > 0 && asked.botResponse) {
      const { spokenQuery: _, ...earlier } = asked.botResponse;
      asked.botResponse = withoutWords(earlier, start, earlier.query.length);
    }
    asked.request.noteText = dictatedText;
    const yes = Object.assign(new BotQueryRequest(), { utterance: 'yes', userSelection: { yes_no: 'YES' } });
    return finish(await answerQuestion(asked, new BotConversation(yes, new BotQueryResult(), answer)), yes);
  }
  const [unsaved] = (isAboutSave(conversation().userAction) && asked?.response.getRows()?.rows) || [];
  if (asked && unsaved && !isQuestionNew && findOtherListed(unsaved, answer.query))
    return finish(await answerQuestion(asked, new BotConversation(request, new BotQueryResult(), answer)), request);
  const continued = isQuestionNew ? undefined : await continueRecord(answer);
  if (continued) return finish(continued, request);
  const ordinalResult = isQuestionNew ? undefined : await answerOrdinal(answer, request);
  if (ordinalResult) return ordinalResult;
  const describedResult = isQuestionNew ? undefined : await answerDescribedOne(answer, request);
  if (describedResult) return describedResult;
  const otherResult = isQuestionNew ? undefined : await answerOtherOne(answer);
  if (otherResult) return otherResult;
  const repeatedQuestion = isQuestionNew ? undefined : await changePeriod(answer, request);
  if (repeatedQuestion) return repeatedQuestion;
  const namedResult = isQuestionNew ? undefined : await filterByName(answer, request);
  if (namedResult) return finish(namedResult, request);
  const narrowedResult =
    !isQuestionNew && isSearchOpen(refersToList(answer)) && !request.recordName && request.index < 0
      ? await filterByCondition(answer, request)
      : undefined;
  if (narrowedResult) return finish(narrowedResult, request);
  const pending = conversation().getLastConversation();
  const question = conversation().userAction?.type;
  const reply = new BotConversation(request, new BotQueryResult(), answer);
  // While the assistant asks which visit to move, "and tomorrow?" is a new question.
  const isNewQuestion =
    (pending?.contextRequest ?? pending?.request)?.isCreateOrEdit() &&
    continuesRequest(answer) &&
    answer.query.trim().endsWith('?');
  // After "what are you looking for?", "thanks" isn't a name.
  const isOnlyThanks =
    isThanking(answer.query) && (conversation().isRepeated || !isAboutSave(conversation().userAction));
  const isAnswer =
    question &&
    pending &&
    !isNewQuestion &&
    !isOnlyThanks &&
    isReply(request, question, pending.request, answer.query) &&
    !(await asksForCustomer(answer));
  if (isAnswer && !(await changesRecordAbove(answer, request))) {
    const unseenQuestion = isQuestionNew ? conversation().repeatQuestion() : undefined;
    return unseenQuestion ?? finish(await answerQuestion(pending, reply), request);
  }
  // After "show the reference visit", "cancel it" means the visit.
  if (!pending && cancelsRecord(request.utterance)) {
    if (isAboutActivity()) return answerUtterance(createStatusChange('canceled', findNextRequest(answer)));
    request.intentType = 'DELETE_SALES_RECORDS';
  } else if (!pending && cancelsListed(request.utterance)) return answerUtterance(createStatusChange('canceled'));
  else if (!pending && isUndoing(request.utterance) && !findRemark(request.utterance)) {
    const undone = undoChange();
    if (undone) return undone;
    request.intentType = 'DELETE_SALES_RECORDS';
  } else if (isCancel(request.utterance)) return restart(request, pending !== undefined);
  if (!pending && completesTask(request.utterance)) return answerUtterance(createStatusChange('completed'));
  suspendRecord(request);
  const { contextRequest: unanswered, botResponse: earlier } = pending ?? {};
  // If the answer to "which one?" is "move it to March", the form mentions that it doesn't contain the change before
  // it.
  if (unanswered?.method === 'UPDATE' && request.method === 'UPDATE' && !request.recordName)
    request.otherRequest = [unanswered.otherRequest, earlier?.spokenQuery ?? earlier?.query].filter(Boolean).join(', ');
  if (pending) conversation().resetConversation();
  BotCreateConversationHandler.getInstance().resetConversation();
  const leftQuestion = await reopenLeftQuestion(request);
  if (leftQuestion) return leftQuestion;
  const redirected = await redirectAction(answer);
  if (redirected) return finish(redirected, request);
  const employee = request.method === 'GET' ? await correctEmployee(answer) : undefined;
  if (employee) return finish(employee, request);
  const embeddedChange = findEmbeddedChange(answer, request);
  if (embeddedChange) return answerUtterance(embeddedChange);
  const changedField = await showChangedField(answer);
  if (changedField) return finish(changedField, request);
  const ownNumber = readOwnNumber(answer);
  if (ownNumber) {
    const change = Object.assign(forgetTarget(request), { method: 'UPDATE' });
    return finish(await handleCreateOrEdit(ownNumber, change, reply.response), change);
  }
  const invited = await addColleague(answer);
  if (invited) return finish(invited, Object.assign(request, { method: 'UPDATE' }));
  const newAddress = await addTown(answer);
  if (newAddress) return finish(newAddress, Object.assign(request, { method: 'UPDATE' }));
  const otherKind = await changeKind(answer);
  if (otherKind) return finish(otherKind, Object.assign(request, { method: 'UPDATE' }));
  const otherType = addOtherType(request);
  if (otherType) return answerUtterance(otherType);
  const unconverted = refuseConversion(answer, request, reply.response);
  if (unconverted) return unconverted;
  const bareCorrection = await readBareCorrection(answer, request);
  if (bareCorrection || correctsSavedRecord(answer, request)) {
    const change = Object.assign(forgetTarget(request.clone()), { method: 'UPDATE' });
    const corrected = await handleCreateOrEdit(bareCorrection ?? answer, change, new BotQueryResult());
    // "And the one the week after" isn't a new participant.
    if (!isEmptyChange(corrected)) return finish(corrected, change);
  }
  const remark = findRemark(answer.query);
  if (remark) return notify(remark);
  // The user has left the form of a change, and confirms that they don't want it.
  if (hasLeftChange && request.userSelection?.yes_no === 'NO') {
    const responseType = new BotResponseType(BotResponseTypes.COMMIT_RESPONSE_NO_CHANGES);
    return Object.assign(reply.response, { responseType });
  }
  const lastSave = asksAboutSave(answer.query) ? confirmLastSave() : undefined;
  if (lastSave) return lastSave;
  const remaining = asksIfThere(answer.query) ? await showRemaining() : undefined;
  if (remaining) return finish(remaining, request);
  // "The traffic is terrible" asks for nothing.
  if (request.intentType === 'NONE') return askForRequest(answer, reply.response);
  const filteredResult = await filterByCondition(answer, request);
  if (filteredResult) return finish(filteredResult, request);
  const isInList =
    isOneOfList(answer.query) && matchesOf(constructBotEntities(answer, true), BotEntity.ORDER_ENTITY).length === 0;
  const isNewRequest = isCommand(request.utterance) && !refersToList(answer) && !isInList;
  const fromList = isNewRequest ? undefined : await answerFromList(answer, request);
  if (fromList) return finish(fromList, request);
  const whichOne = isInList && request.recordName ? askWhichListed(answer, request) : undefined;
  if (whichOne?.userAction instanceof PickOneUserAction && request.recordName) {
    Object.assign(whichOne, { searchText: request.recordName, responseType: undefined });
    Object.assign(whichOne.userAction, { invalid: true, repeatCount: 1, searchText: request.recordName });
  }
  if (whichOne) return finish(whichOne, request);
  if (asksForRest(answer.query)) {
    const rest = await showRest(answer);
    if (rest) return finish(rest, request);
  }
  const repeatedList = repeatList(answer, request);
  if (repeatedList) {
    const { isSearchLatest } = BotMultiRowContextHandler.getInstance();
    const result = finish(repeatedList, request);
    // "How many is that" doesn't change the subject.
    BotMultiRowContextHandler.getInstance().isSearchLatest = isSearchLatest;
    return result;
  }
  if (filtersByOtherType(answer, request)) return askForRequest(answer, reply.response);
  await findLocalCustomer(answer, request);
  VKCoreLogger.getLogger().info(`Processing a request for ${request.resource} by ${request.method}`);
  logBotUsage(request.resource, UsageAction.BOT_INTENT);
  const forgetAnswer = rememberContext();
  const result = await processBotQueryRequest(answer, request, reply.response);
  if (isReferenceLost(answer, request, result)) {
    forgetAnswer();
    return askForRequest(answer, new BotQueryResult());
  }
  return finish(result, request);
}

/** Whether an answer opens the form of a record without any new value. */
const isEmptyChange = ({ userAction }: BotQueryResult): boolean =>
  userAction instanceof EditUserAction &&
  !userAction.addedItems?.length &&
  Object.keys(userAction.changes ?? {}).length === 0;

/** If a single record was found, makes it the context of the conversation. */
function finish(result: BotQueryResult, request: BotQueryRequest): BotQueryResult {
  const lists = BotMultiRowContextHandler.getInstance();
  // After "what are you looking for?", the list is still the last thing that the user has seen.
  const isOnlyQuestion = result.userAction instanceof PromptUserAction && result.rows.size === 0;
  lists.isLatest = lists.getContext()?.response === result || (lists.isLatest && isOnlyQuestion);
  lists.isSearchLatest = lists.lastSearch?.response === result || (lists.isSearchLatest && isOnlyQuestion);
  result.intent ??= request.method;
  result.isSingularResource ??= request.botResource?.isSingular;
  const isAnswer = !result.userAction || result.userAction instanceof RequestedFieldUserAction;
  if (!conversation().isInConversation() && isAnswer) {
    // A briefing isn't about a single record, even if its last list contains only one.
    if (result.rows.size > 1) BotContextManager.getInstance().resetPreviousContext();
    else BotContextManager.getInstance().setContextByResponse(result, request);
  }
  return result;
}
