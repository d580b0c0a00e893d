import { DataManagerFactory } from '../../data/manager/dataManagerFactory.ts';
import { hasAccessPermission } from '../../definition/user/recordRights.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { ScriptProcessorFactory } from '../../scripting/events/scriptProcessor.ts';
import { toInstant } from '../../util/dates.ts';
import { isSameKey } from '../../util/keys.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { NoActionMessageResponseType } from '../contract/responseTypes.ts';
import {
  ConfirmCommitCreateUserAction,
  ConfirmContextUserAction,
  CreateUserAction,
  EditUserAction,
  PromptUserAction,
} from '../contract/userActions.ts';
import { BotEntity, BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, handleConversation } from '../conversation/conversationHandler.ts';
import { addOmissions, applyCorrections } from '../conversation/create/confirmation.ts';
import { readCreateFields } from '../conversation/create/createFields.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { takeDetails } from '../conversation/create/details.ts';
import { addDayOfQuestion, addEarlierDay } from '../conversation/create/earlierMoments.ts';
import { getFollowUpAction } from '../conversation/create/followUpActions.ts';
import { findIgnoredValues, findUnexplainedWords, type SpokenValue } from '../conversation/create/ignoredValues.ts';
import { fillPlace, fillTown } from '../conversation/create/newAddress.ts';
import { addParticipants, findParticipants, participants } from '../conversation/create/participants.ts';
import { initiateCreateConversation } from '../conversation/create/questions.ts';
import { findAddedRemark, findOmissions, findOtherRequest } from '../conversation/create/remarks.ts';
import { addsPerson, replaceCustomer } from '../conversation/create/replacedCustomer.ts';
import { applyRequestedChange, findNewValue } from '../conversation/create/requestedChanges.ts';
import {
  changesLengthTo,
  createFieldFinder,
  fillFromUtterance,
  findAppointment,
  isSeries,
  movesDate,
  withoutTarget,
} from '../conversation/create/saidValues.ts';
import { findSuspendedRecords } from '../conversation/create/suspendedRecords.ts';
import { isCorrection, withoutCorrectionWords } from '../conversation/create/textCorrections.ts';
import { attachSuggestionRows } from '../conversation/suggestions.ts';
import {
  addMatch,
  constructBotEntities,
  findNewName,
  matchesOf,
  replaceWords,
  withoutWords,
} from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { BotLovProvider } from '../language/lovs.ts';
import { fieldsOf } from '../language/objectMatches.ts';
import { toOwnWords } from '../language/ownWords.ts';
import {
  capitalize,
  capitalizeName,
  escapePattern,
  hasWholeWords,
  hasWordStart,
  isOtherSpelling,
  isSameName,
  removePhrases,
} from '../language/phrases.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { readParams } from '../transform/params.ts';
import {
  changesRecord,
  findNewTitle,
  isQuestion,
  isShowing,
  movesRecord,
  newValueStart,
} from '../transform/selection.ts';
import { readFurtherProcessing, transform } from '../transform/transform.ts';
import {
  applyContext,
  applyRecord,
  clearReferences,
  copyIdAndNameFields,
  getAssociatedNameField,
} from './applyContext.ts';
import { findRecordsOfCustomer, isOfColleague } from './customerRecords.ts';
import { processRequestedFields } from './fields.ts';
import { isChildCreateSupportedConversationally, setCreateOrEditUserActions } from './forms.ts';
import {
  findCustomer,
  findDescribedEmployee,
  findEmployeeByJob,
  findNamedEmployee,
  findOwner,
  findOwnerOfNote,
  findTextOfNote,
  joinNames,
  newActivityTypes,
} from './guess.ts';
import { forgetEarlierRecord, handleRetryPrompt, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { fetchDetailByPrimaryKey, unknownRequest } from './queries.ts';
import { findNamedRecords, findPossibleTypes, type NamedRecords } from './recordToChange.ts';
import { createQuestion } from './references.ts';
import {
  askWhichListed,
  chooseFromList,
  contextRequestOf,
  findNamedOwner,
  getContextResource,
  handleContextQuery,
  performOnlyContextQuery,
} from './related.ts';
import { hasCustomer, onlyRow, textOf } from './rows.ts';
import { createEmptyAnswer, findAccountsIn, processBotQueryRequestForContext } from './search.ts';
import { filterAllQuery, getRequestQuery } from './words.ts';

const { PROMPT, CONFIRM_CONTEXT, CONFIRM_COMMIT_CREATE } = BotUserActionType;
const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY } = BotEntity;

const log = () => VKCoreLogger.getLogger();

/** Creates a record and runs the scripts for new records of its type. */
export async function createRowWithoutContext(
  resource: string,
  request: BotQueryRequest,
  followUpOf = 'appointments',
): Promise<Row> {
  try {
    const row = await DataManagerFactory.getInstance().createDataManager().createRow(resource, 'edit');
    const originalRow = request.isFollowUp ? BotContextManager.getInstance().getContextRow(followUpOf) : undefined;
    const action = originalRow && getFollowUpAction(followUpOf, resource);
    const scriptContext = {
      objectName: resource,
      ...(action && { context: { action }, navigationRowStack: [undefined, originalRow] }),
    };
    if (isConversationCreateEnabled(resource)) {
      await BotCreateConversationHandler.getInstance().initializeCreateConversation(row, request);
    }
    const processor = ScriptProcessorFactory.getScriptProcessor(
      resource,
      row,
      'onCreate',
      resource,
      undefined,
      -1,
      undefined,
      scriptContext,
    );
    return await processor.process();
  } catch (error) {
    log().error('createRowWithoutContext Error: ', error);
    const message = `Unable to create new row for resource ${resource}`;
    throw new ResourceError(VKCoreErrorCode.BOT_CREATE_ROW_ERROR, message, error, resource);
  }
}

/** Adds the contact whom the user names in addition to the account of a new record. */
async function addNamedEmployee(row: Row, answer: IBotResponse): Promise<Row | undefined> {
  if (['accounts', 'contacts'].includes(row._getResourceName())) return undefined;
  const references = row.getDefinition().getTypeDefinition().getReferences();
  const [toAccount, toContact] = [references.get('accounts'), references.get('contacts')];
  const account = toAccount && row.get(toAccount.sourceKey);
  if (!account || !toContact || row.get(toContact.sourceKey)) return undefined;
  const employee = (await findNamedEmployee(answer, account)) ?? (await findEmployeeByJob(answer, account));
  if (employee) copyIdAndNameFields(employee, toContact.targetKey, row, toContact.sourceKey);
  return employee;
}

/**
 * Returns the dates and times of the question before "yes, book it", because the new record doesn't contain them. Empty
 * if the user says when.
 */
function findTimesOfQuestion(answer: IBotResponse): readonly SpokenValue[] {
  const lists = BotMultiRowContextHandler.getInstance();
  const times = [DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY];
  const isAboutQuestion = /\b(?:book|schedule|arrange|plan|add|create|set up) (?:it|that|this)\b/i.test(answer.query);
  if (!lists.isLatest || !isAboutQuestion || matchesOf(constructBotEntities(answer, true), ...times).length > 0)
    return [];
  const { entityMatches = {}, request } = lists.getContext() ?? {};
  return times
    .flatMap((entity) => entityMatches[entity] ?? [])
    .flatMap((value) => (isObject(value) && typeof value.originalString === 'string' ? [value.originalString] : []))
    .map((text) => {
      // The service can return the words in lowercase.
      const [words] = new RegExp(escapePattern(text), 'i').exec(request?.utterance ?? '') ?? [text];
      return { entity: DATE_ENTITY, words, value: words };
    });
}

/**
 * Uses the words after everything else as the subject, as in "an appointment with Una Egan on Thursday at 2, site
 * survey". Returns false if there are none, or if the user has said another subject.
 */
async function putTopic(row: Row, { query }: IBotResponse, omissions: readonly SpokenValue[]): Promise<boolean> {
  const [topic, ...others] = omissions;
  const map = await loadEntityMap();
  const subject = await resolveAttribute('Subject', row._getResourceName(), map);
  const isRemark = /^(?:bring|take|ask|check|remember|no|need|tell|don['’]?t) /i.test(topic?.words ?? '');
  const field = isRemark ? await resolveAttribute('Description', row._getResourceName(), map) : subject;
  // "At their place" and "and invite Eoin" aren't subjects.
  const isDetail =
    topic !== undefined &&
    (/^(?:invite|add|include)\b/i.test(topic.words) ||
      /\b(?:at|in|to|from|by|with|for|and) (?:\p{L}+ )?$/iu.test(query.slice(0, query.lastIndexOf(topic.words))));
  const isPlain = topic && !isDetail && others.length === 0 && /^\p{Ll}[\p{Ll} ]+$/u.test(topic.words);
  const isLast = topic && query.replace(/[\s.!]+$/, '').endsWith(topic.words);
  // The subject only names the customer.
  const isUnnamed = /^\p{L}+ (?:with|to) \p{Lu}/u.test(String(row.get(subject ?? '') ?? ''));
  if (
    !field ||
    !isPlain ||
    !isLast ||
    !isUnnamed ||
    !/(?:\d|\b\p{L}+day|tomorrow|today)(?:[ap]m)?,? /iu.test(query.slice(0, -topic.words.length))
  )
    return false;
  row.put(field, capitalize(topic.words));
  return true;
}

/**
 * Uses the sentence after everything else as the description of a report, as in "log a call with Una Egan the doors are
 * sticking again". Returns the other omissions.
 */
async function describeReport(
  row: Row,
  answer: IBotResponse,
  omissions: readonly SpokenValue[],
): Promise<readonly SpokenValue[]> {
  const sentence = omissions.find(({ words }) => /^\S+(?: \S+){2,}$/.test(words));
  const field = await resolveAttribute('Description', row._getResourceName(), await loadEntityMap());
  const start = sentence ? answer.query.lastIndexOf(sentence.words) : -1;
  if (!sentence || !field || start < 0 || row.get(field)) return omissions;
  const [article = ''] = /(?<!\p{L})(?:an?|the|his|her|their|our|my|no) $/iu.exec(answer.query.slice(0, start)) ?? [];
  row.put(field, capitalize(toOwnWords(article + sentence.words, answer)));
  return omissions.filter((each) => each !== sentence);
}

/** Copies what a report has in common with its appointment, as in "log it" after "what was my last meeting". */
function reportVisit(row: Row, { spokenQuery, query }: IBotResponse): void {
  const contexts = BotContextManager.getInstance();
  const visit = contexts.isCurrent ? contexts.getContextRow() : undefined;
  const isAboutVisit = /\blog (?:it|(?:that|this|the|my)(?: (?:visit|meeting|appointment))?)\b/i.test(
    spokenQuery ?? query,
  );
  const hasBegun = toInstant(visit?.get('ActivityStartDate')) < Date.now();
  if (visit?._getResourceName() !== 'appointments' || !isAboutVisit || !hasBegun || row.get('ActivityStartDate'))
    return;
  for (const name of ['ActivityStartDate', 'ActivityEndDate', 'ActivityTypeCode', 'Subject'])
    row.put(name, visit.get(name));
}

/** Replaces the first name in "a lead for Westport Mills, contact Declan" by the employee who has it. */
async function completeContact(row: Row): Promise<void> {
  const type = row.getDefinition().getTypeDefinition();
  const [toAccount, toContact] = [type.getReferences().get('accounts'), type.getReferences().get('contacts')];
  const nameField = toContact && getAssociatedNameField(type, toContact.sourceKey);
  const [name, account] = [nameField && row.get(nameField), toAccount && row.get(toAccount.sourceKey)];
  if (!toContact || !name || !account || row.get(toContact.sourceKey)) return;
  const employee = await findNamedEmployee({ query: '', entityMatches: {}, fullEntityMatches: {} }, account, [
    String(name),
  ]);
  if (employee) copyIdAndNameFields(employee, toContact.targetKey, row, toContact.sourceKey);
}

/**
 * Returns other requests in the same utterance, which haven't been handled, as values that the record doesn't contain.
 */
const findOtherRequests = (
  { otherRequest }: BotQueryRequest,
  { omittedWords = [] }: IBotResponse,
): readonly SpokenValue[] =>
  [...(otherRequest ? [otherRequest] : []), ...omittedWords].map((words) => ({
    entity: BotEntity.VK_RECORD_NAME,
    words,
    value: words,
  }));

/**
 * Adds the customer of the record that the user hasn't saved yet, as in "remind me to ring her back" while the report
 * of a call with Róisín Quirke is still open. Returns false if there is none, or if the request refers to nobody.
 */
async function applyUnsavedCustomer(row: Row, { query }: IBotResponse): Promise<boolean> {
  const unsaved = findSuspendedRecords().at(-1)?.row;
  const refersToPerson = /\b(?:him|her|them|his|their)\b/i.test(query);
  // After "who is Aoife", "her" is Aoife.
  const isLatest = !BotContextManager.getInstance().isCurrent;
  if (!unsaved || !isLatest || !refersToPerson || !newActivityTypes.includes(row._getResourceName())) return false;
  const references = unsaved.getDefinition().getTypeDefinition().getReferences();
  for (const type of ['contacts', 'accounts']) {
    const key = unsaved.get(references.get(type)?.sourceKey ?? '');
    const found = key ? await fetchDetailByPrimaryKey(type, key) : undefined;
    const [customer] = found?.rows ?? [];
    if (!customer) continue;
    await applyRecord(row, customer, type);
    return true;
  }
  return false;
}

/** Starts to create a record: with questions if the company has enabled them, otherwise in the form. */
export async function handleCreateAction(
  spokenAnswer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  contextResource?: string,
): Promise<BotQueryResult> {
  const { resource } = request;
  if (!resource) throw unknownRequest();
  // After a call report, "a task for that" is about the call. In "a task to prepare for that", it belongs to the
  // subject.
  const purpose =
    resource === 'tasks' && ['callReports', 'appointments'].includes(contextResource ?? '')
      ? /(?<!\bto .*)\bfor (?=(?:that|it|this)(?=[\s.!]*$| (?:on|for|by|tomorrow|today|next|\p{L}+day)\b))/iu.exec(
          spokenAnswer.query,
        )
      : null;
  const named = purpose
    ? replaceWords(spokenAnswer, purpose.index, purpose.index + 'for'.length, 'about')
    : spokenAnswer;
  const answer = resource === 'appointments' ? addDayOfQuestion(named) : addEarlierDay(named);
  BotMultiRowContextHandler.getInstance().lastCreation = answer;
  result.resource = resource;
  const row = await createRowWithoutContext(resource, request);
  BotCreateConversationHandler.getInstance().ignoreValues(row, [
    ...findOtherRequests(request, answer),
    ...findTimesOfQuestion(answer),
  ]);
  const isForUnsaved = !contextRequestOf(request)?.utterance && (await applyUnsavedCustomer(row, answer));
  if (contextResource && !isForUnsaved) await applyContext(resource, row, contextResource);
  // "Another visit there" is for the same customer, but not necessarily for the same deal.
  if (contextResource === resource) clearReferences(row, ['opportunities', 'leads']);
  const blank = row.copy();
  const employee =
    contextResource === 'accounts'
      ? await addNamedEmployee(row, answer)
      : contextResource === 'contacts'
        ? BotContextManager.getInstance().getContextRow('contacts')
        : undefined;
  if (isConversationCreateEnabled(resource)) {
    return initiateCreateConversation(row, request, result, answer, contextResource);
  }
  const type = row.getDefinition().getTypeDefinition();
  const filledAnswer = await fillFromUtterance(row, answer, (name) => type.getAttribute(name) !== undefined);
  if (resource === 'callReports') reportVisit(row, answer);
  if (resource === 'leads') await completeContact(row);
  // "40 staff, www.example.com"
  const remainingAnswer =
    resource === 'accounts' ? await takeDetails(row, await fillTown(row, filledAnswer), hasFieldOf(row)) : filledAnswer;
  if (resource === 'appointments') await fillPlace(row, filledAnswer);
  // In "with the buyer of Shannon Cider", the job has identified the contact.
  const isOfEmployee = ({ words }: SpokenValue) =>
    employee !== undefined && words.split(/\s+/).every((word) => hasWordStart(textOf(employee), word));
  const leftOut = findOmissions(row, remainingAnswer, request).filter((each) => !isOfEmployee(each));
  const omissions =
    resource === 'appointments'
      ? await addParticipants(row, leftOut)
      : resource === 'callReports'
        ? await describeReport(row, remainingAnswer, leftOut)
        : leftOut;
  const isTopic = resource === 'appointments' && (await putTopic(row, remainingAnswer, omissions));
  BotCreateConversationHandler.getInstance().ignoreValues(row, isTopic ? [] : omissions);
  await applyCorrections(row, request);
  // The customer that the user has named counts, too.
  const isForNamed = contextRequestOf(request)?.utterance !== undefined;
  if (isForNamed || omissions.length > 0 || JSON.stringify(row.currentValues) !== JSON.stringify(blank.currentValues)) {
    BotCreateConversationHandler.getInstance().filledRows.add(row);
  }
  result.setRows(resource, onlyRow(row));
  setCreateOrEditUserActions(request.method, resource, result);
  const wantsSeries = newActivityTypes.includes(resource) && isSeries(answer.query);
  if (result.userAction instanceof CreateUserAction) addOmissions(result.userAction, row, wantsSeries);
  return result;
}

/**
 * Returns a copy of the record for a new item, so that other changes to the record don't save an unfinished item.
 * Fetches the whole record if it comes from a list without this child collection.
 */
async function copyWithItems(row: Row, child: string): Promise<Row> {
  if (row.getDefinition().children.has(child)) return row.copy();
  const wholeRecord = await fetchDetailByPrimaryKey(row._getResourceName(), row.getPrimaryKeyValue());
  return wholeRecord?.rows[0] ?? row.copy();
}

/** Returns the changed values of a record, including those that its scripts have calculated. */
const readNewValues = (changedRow: Row): Readonly<Record<string, unknown>> =>
  Object.fromEntries(
    Object.entries(changedRow.getChanges()).flatMap(([name, change]) =>
      'value' in change ? [[name, change.value]] : [],
    ),
  );

/** Returns the values that an utterance would change. */
async function readChanges(row: Row, answer: IBotResponse): Promise<Readonly<Record<string, unknown>>> {
  const changedRow = row.copy();
  await applyRequestedChange(changedRow, answer, await readCreateFields(row, '', -1));
  return readNewValues(changedRow);
}

const isReschedule = (utterance: string) =>
  movesDate(utterance) ||
  /^(?:move|push|put|shift|bring|reschedule|postpone)\b|\bas cancell?ed\b|\bcancel\b/i.test(utterance);

/** Whether an utterance has a value for one of the record's fields, even if the record already has this value. */
const hasValueFor = async (row: Row, answer: IBotResponse): Promise<boolean> =>
  applyRequestedChange(row.copy(), answer, await readCreateFields(row, '', -1));

/** Matches "it's for Aoife Brennan" , which can complete a saved record. */
const customerPattern = /^(?:(?:oh|ah|and)[\s,]+)*(?:it|that|this)(?:['’]s| is| was) (?:for|with) /i;

const correctionPattern =
  /^(?:(?:oh|ah|and)[\s,]+)*(?:no|not|nah|nope|sorry|actually|wait|hang on|hold on|i meant?|(?:it|that) (?:should|must) be)\b/i;

/**
 * Whether a request such as "move it to Friday" contains a new value. Without one, a date only says which record to
 * edit.
 */
const hasNewValue = (utterance: string) =>
  changesRecord(utterance) ||
  movesDate(utterance) ||
  /\b(?:longer|shorter|long)\b|\bmark (?:it|this|that) \p{L}/iu.test(utterance) ||
  changesLengthTo(utterance) ||
  correctionPattern.test(utterance) ||
  customerPattern.test(utterance) ||
  /\s(?:to|until|as|by|is)\s|\b(?:complete|finish)\s+(?:it|this|that|the)\b/i.test(utterance);

/** Makes a request refer to the record in context, although the assistant service has found a name in the new value. */
export const forgetTarget = (request: BotQueryRequest): BotQueryRequest =>
  Object.assign(request, {
    resource: undefined,
    botResource: undefined,
    recordName: undefined,
    utterance: '',
    params: [],
  });

/**
 * Whether an utterance such as "no, Thursday" or "actually an hour later" corrects the record that the user has just
 * saved.
 */
export function correctsSavedRecord(answer: IBotResponse, request: BotQueryRequest): boolean {
  const contexts = BotContextManager.getInstance();
  const isJustSaved = contexts.isAboutSaved && contexts.isFresh;
  const entities = constructBotEntities(answer, true);
  const values = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY);
  const isMoving = movesDate(answer.query);
  const isCorrection =
    request.method === 'GET' && correctionPattern.test(answer.query) && !request.resourceOriginalString;
  const savedNames = contexts.getContextRow()?.getPrimaryDisplayAttributeName().split(/\s+/) ?? [];
  const isSpelling = savedNames.some((name) => isOtherSpelling(name, request.recordName));
  if (isJustSaved && isCorrection && isSpelling) return true;
  return isJustSaved && isCorrection && (isMoving || (values.length > 0 && !filterAllQuery(answer, request)));
}

/** Matches the words around a value in a statement about the saved record, as in "they can spend 50k". */
const statementPattern =
  /^(?:(?:the|its?|that|this|they|he|she|we|i|you|can|could|is|was|should|will|would|must|be|has|have|to|up|price|cost|budget|amount|value|revenue|worth|spend|pay|signs?|signed|clos(?:es?|ing)|expect(?:ed)?|starts?|due|in|on|at|by|for|from|around|about|roughly|maybe|say|do|make|instead|rather|actually|sorry|no|now|and|of|think|probably)\b|['’](?:s|ll|re|d)\b|[\s,.!])+$/i;

/**
 * Returns the change in "phone 091 123 456" after a customer was saved without a number. Nobody calls a number that
 * they have to dictate, but has just looked up. Undefined for other utterances.
 */
export function readOwnNumber({ query }: IBotResponse): IBotResponse | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isAboutSaved && contexts.isFresh ? contexts.getContextRow() : undefined;
  const [, kind = '', number = ''] =
    /^(?:(?:and|the|his|her|their|its?|is)[\s,]+)*(phone|mobile|cell|tel|telephone|office|number)(?: (?:number|no\.?|is))*[\s:]+(\+?\d[\d\s()/.-]{5,})$/i.exec(
      query.trim(),
    ) ?? [];
  const attributes = Object.keys(row?.currentValues ?? {});
  const hasNumber = attributes.some((name) => /(?:Phone|Mobile)Number$/.test(name) && row?.get(name));
  if (!number || hasNumber || !['accounts', 'contacts'].includes(row?._getResourceName() ?? '')) return undefined;
  const words = /^(?:mobile|cell)$/i.test(kind) ? 'mobile' : 'phone';
  const field = words === 'mobile' ? 'MobileNumber' : 'PhoneNumber';
  return createQuestion(`change the ${words} to ${number.trim()}`, 'Update Sales Records', [
    [BotEntity.VK_STANDARD_FIELDS, words, field],
  ]);
}

const hasFieldOf = (row: Row) => (name: string) =>
  row.getDefinition().getTypeDefinition().getAttribute(name) !== undefined;

/**
 * Handles a bare value after a save, such as "4pm" or "50k". Returns the analysis of "make it 4pm", or undefined if the
 * saved record can't have this value. Also handles "no, Eoin Gleeson" after a new meeting with somebody else.
 */
export async function readBareCorrection(
  answer: IBotResponse,
  request: BotQueryRequest,
): Promise<IBotResponse | undefined> {
  const contexts = BotContextManager.getInstance();
  // The user can also correct a change whose form they have left.
  const { hasLeftChange } = BotMultiRowContextHandler.getInstance();
  const isJustSaved = (contexts.isAboutSaved || hasLeftChange) && contexts.isFresh;
  const row = isJustSaved && request.method === 'GET' ? contexts.getContextRow() : undefined;
  const entities = constructBotEntities(answer, true);
  const values = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY);
  const otherWords = removePhrases(
    answer.query,
    values.map(({ originalString }) => originalString),
  );
  const people = addsPerson(answer) ? matchesOf(entities, BotEntity.VK_RECORD_NAME) : [];
  const [person, lastPerson = person] = [people[0], people.at(-1)];
  const isUntyped =
    request.method === 'GET' || (request.method === 'CREATE' && (!request.resource || request.canGuessBotResource));
  const current = contexts.isCurrent && contexts.isFresh && isUntyped ? contexts.getContextRow() : undefined;
  if (current?._getResourceName() === 'appointments' && person && lastPerson && !isQuestion(answer.query)) {
    return withoutWords(withoutWords(answer, lastPerson.endOffset, answer.query.length), 0, person.beginOffset);
  }
  if (row && values.length === 0 && (await replaceCustomer(row.copy(), answer, hasFieldOf(row)))) return answer;
  // "Put Máire Kowalska on it"
  const assigned = /^(\W*(?:(?:and|please)\W+)*(?:put|add) )(\p{L}.*?) (?:on|to) (?:it|this|that)[\s.!]*$/iu.exec(
    answer.query,
  );
  if (row && assigned) {
    const [, start = '', name = ''] = assigned;
    const named = withoutWords(answer, start.length + name.length, answer.query.length);
    const correction = replaceWords(named, 0, start.length, 'no, ');
    if (await replaceCustomer(row.copy(), correction, hasFieldOf(row))) return correction;
  }
  // "High priority", "hot"
  const isShort = values.length === 0 && /^(?:\p{L}+ ?){1,3}[.!]*$/u.test(answer.query.trim());
  const isBareValue = values.length > 0 && /^(?:at|on|for|by|[\s,.!])*$/i.test(withoutCorrectionWords(otherWords));
  // "They can spend 50k", "it should close at the end of May"
  const isStatement = values.length === 1 && statementPattern.test(otherWords) && !answer.query.trim().endsWith('?');
  if (row && isStatement && !isBareValue) {
    const statement = replaceWords(answer, 0, values[0]?.beginOffset ?? 0, 'make it ');
    return Object.keys(await readChanges(row, statement)).length > 0 ? statement : undefined;
  }
  if (!row || isShowing(answer.query) || isQuestion(answer.query) || !(isShort || isBareValue)) return undefined;
  const correction = replaceWords(answer, 0, 0, 'make it ');
  return Object.keys(await readChanges(row, correction)).length > 0 ? correction : undefined;
}

/** Whether a record has the field in "change its stage", and can have the value in "mark it as lost". */
async function canChange(row: Row, answer: IBotResponse): Promise<boolean> {
  if (hasNewValue(answer.query) && (await hasValueFor(row, answer))) return true;
  const [field] = fieldsOf(constructBotEntities(answer, true));
  const name = field ? await resolveAttribute(field, row._getResourceName(), await loadEntityMap()) : undefined;
  const type = row.getDefinition().getTypeDefinition();
  return name !== undefined && type.getAttribute(name)?.updatable !== false;
}

const completesRecord = (answer: IBotResponse): boolean =>
  matchesOf(constructBotEntities(answer, true), BotEntity.COMPLETED_ENTITY).length > 0;

/**
 * Finds the record that "it" means in "mark it as lost" or "change its stage". If the user has seen a deal and then its
 * contact, that's the deal. Undefined if no record in the conversation can be changed in this way.
 */
async function findRecordToChange(answer: IBotResponse): Promise<Row | undefined> {
  const isPerson = /\b(?:his|her|him)\b/i.test(answer.query);
  // "Push it to Thursday, same time" isn't about the day on which a deal closes.
  const hasClock =
    /\bsame (?:time|hour)\b/i.test(answer.query) ||
    (movesRecord(answer.query) && matchesOf(constructBotEntities(answer, true), TIME_ENTITY).length > 0);
  const contexts = BotContextManager.getInstance();
  // After "who's the visit with" and "call him", "cancel it" means the visit.
  const thing = /\bit\b/i.test(answer.query) ? contexts.getThing() : undefined;
  for (const row of new Set([...(thing ? [thing] : []), ...contexts.getContextRows()])) {
    if (isPerson && row._getResourceName() !== 'contacts') continue;
    if (hasClock && ['opportunities', 'leads'].includes(row._getResourceName())) continue;
    // After a call report, "mark it done" means something else.
    if (completesRecord(answer) && row.get('StatusCode') === 'COMPLETE') continue;
    if (await canChange(row, answer)) return row;
  }
  return undefined;
}

/**
 * Whether a request such as "move it to Friday" refers to the record above a repeated question, and not to the unsaved
 * record that the question is about. "Make it Friday" still changes the unsaved record.
 */
export async function changesRecordAbove(answer: IBotResponse, { method }: BotQueryRequest): Promise<boolean> {
  const row = BotConversationHandler.getInstance().recordAbove;
  // For example, "their phone number" can't be a field of an unsaved task.
  if (row && method === 'UPDATE' && /\b(?:his|her|their)\b/i.test(answer.query)) return true;
  // "I meant Monday" isn't about this record, although the service takes it for "move it to Monday".
  const words = answer.spokenQuery ?? answer.query;
  const isAboutRow = movesRecord(words) || /\b(?:mark|complete|finish) (?:it|this|that)\b/i.test(words);
  return row !== undefined && method === 'UPDATE' && isAboutRow && hasValueFor(row, answer);
}

/**
 * Returns a copy of a record with the changes of the form that the user has left, if they now correct one of them, as
 * in "no, Friday" after "move it to Monday at 3".
 */
function copyWithLeftChanges(row: Row, { spokenQuery, query }: IBotResponse): Row {
  const changedRow = row.copy();
  const { key, changes = {} } = BotContextManager.getInstance().valuesBefore ?? {};
  const isContinued = (words: string) => isCorrection(words) || /^(?:and|also|plus)\b/i.test(words.trim());
  const isCorrected =
    BotMultiRowContextHandler.getInstance().hasLeftChange &&
    [spokenQuery, query].some((words) => words && isContinued(words));
  if (isCorrected && key === row.getUniqueKey())
    for (const [name, value] of Object.entries(changes)) changedRow.put(name, value);
  return changedRow;
}

/** Opens the form with new values, and remembers those that they replace. */
function setChanges(row: Row, action: EditUserAction, newValues: Readonly<Record<string, unknown>>): void {
  const { valuesBefore } = BotContextManager.getInstance();
  const isMoved = row.get('StatusCode') === 'CANCELED' && 'ActivityStartDate' in newValues;
  // After "cancel it", "move it to Monday" means that it takes place then.
  const status = valuesBefore?.key === row.getUniqueKey() ? valuesBefore.values.StatusCode : undefined;
  const changes = isMoved ? { StatusCode: status ?? 'NOT_STARTED', ...newValues } : newValues;
  action.changes = changes;
  const values = Object.fromEntries(Object.keys(changes).map((name) => [name, row.get(name) ?? null]));
  BotContextManager.getInstance().valuesBefore = { key: row.getUniqueKey(), values, changes };
}

/**
 * Handles "undo" right after a change: opens the form with the earlier values, or says that nothing was saved.
 * Undefined if the record is new.
 */
export function undoChange(): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isAboutSaved && contexts.isFresh ? contexts.getContextRow() : undefined;
  const { key, values = {} } = contexts.valuesBefore ?? {};
  const isChanged = Object.entries(values).some(([name, value]) => (row?.get(name) ?? null) !== value);
  if (!row || key !== row.getUniqueKey()) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource: row._getResourceName(), intent: 'UPDATE' });
  if (!isChanged) {
    const responseType = new NoActionMessageResponseType(BotResponseTypes.NO_ACTION_MESSAGE);
    return Object.assign(result, { responseType: Object.assign(responseType, { messageId: 'CANCEL_TRANSACTION' }) });
  }
  result.setRows(result.resource, onlyRow(row));
  setCreateOrEditUserActions('UPDATE', result.resource, result);
  if (result.userAction instanceof EditUserAction) setChanges(row, result.userAction, values);
  return result;
}

/** Opens the form of a change again that the user has left. Undefined if there is none. */
export function reopenLeftChange(): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isFresh ? contexts.getContextRow() : undefined;
  const { key, changes = {} } = contexts.valuesBefore ?? {};
  if (!row || !BotMultiRowContextHandler.getInstance().hasLeftChange || key !== row.getUniqueKey()) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource: row._getResourceName(), intent: 'UPDATE' });
  result.setRows(result.resource, onlyRow(row));
  setCreateOrEditUserActions('UPDATE', result.resource, result);
  if (result.userAction instanceof EditUserAction) setChanges(row, result.userAction, changes);
  return result;
}

/** Matches "add Declan to it" and "invite Una as well". */
const invitation =
  /^(?:(?:and|also|oh|please|can you)[\s,]+)*(?:(?:add|put) (\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?) (?:to|on|into) (?:it|that|this|the (?:visit|meeting|appointment|call))|invite (\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?))(?: (?:too|as well))?[\s.!]*$/iu;

/**
 * Handles "add Declan to it" after an appointment with a company: its employee becomes the main contact, or another
 * participant. Undefined if nobody there has this name.
 */
export async function addColleague(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const references = row?.getDefinition().getTypeDefinition().getReferences();
  const [toAccount, toContact] = [references?.get('accounts'), references?.get('contacts')];
  const [, added, invited] = invitation.exec(answer.query.trim()) ?? [];
  const name = added ?? invited;
  const account = toAccount && row?.get(toAccount.sourceKey);
  if (!row || !name || !account || !toContact || row._getResourceName() !== 'appointments') return undefined;
  const employee = await findNamedEmployee(answer, account, [name]);
  if (!employee) return undefined;
  const contactKey = row.get(toContact.sourceKey);
  const result = Object.assign(new BotQueryResult(), { resource: 'appointments', intent: 'UPDATE' });
  result.setRows('appointments', onlyRow(row));
  if (contactKey && isSameKey(contactKey, employee.getPrimaryKeyValue())) {
    const question = Object.assign(new BotQueryRequest(), { requestedFields: [{ id: 'Contact' }] });
    return processRequestedFields(question, onlyRow(row), Object.assign(result, { intent: 'GET' }));
  }
  setCreateOrEditUserActions('UPDATE', 'appointments', result);
  if (contactKey && result.userAction instanceof EditUserAction) {
    const words = `invite ${employee.getPrimaryDisplayAttributeName()}`;
    await invite(row, result.userAction, [{ entity: BotEntity.VK_RECORD_NAME, words, value: words }]);
    return result;
  }
  const changedRow = row.copy();
  copyIdAndNameFields(employee, toContact.targetKey, changedRow, toContact.sourceKey);
  if (result.userAction instanceof EditUserAction) setChanges(row, result.userAction, readNewValues(changedRow));
  return result;
}

/**
 * Handles "it's in Cork" after a company without an address was saved: opens its form with this town. Undefined for
 * other utterances.
 */
export async function addTown(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isAboutSaved && contexts.isFresh ? contexts.getContextRow() : undefined;
  const [, town] =
    /^(?:(?:oh|and|no)[\s,]+)*(?:it|they)['’]?(?:s| is|re| are) (?:based |located )?in (\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?)[\s.!]*$/iu.exec(
      answer.spokenQuery ?? answer.query,
    ) ?? [];
  const child = 'Address';
  if (!row || !town || row._getResourceName() !== 'accounts' || !(await findAccountsIn(town))) return undefined;
  const parent = await copyWithItems(row, child);
  if (!parent.getDefinition().children.has(child) || parent.getChildRowCount(child) > 0) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource: 'accounts', intent: 'UPDATE' });
  result.setRows('accounts', onlyRow(row));
  setCreateOrEditUserActions('UPDATE', 'accounts', result);
  // The form of a new address would also ask for the street.
  if (result.userAction instanceof EditUserAction)
    result.userAction.addedItems = [{ collection: child, values: { City: capitalizeName(town) } }];
  return result;
}

/** Matches "make it a visit" and "it was a call actually". */
const otherKindPattern =
  /^(?:(?:no|oh|ah|and|sorry|actually|wait)[\s,]+)*(?:(?:make|change|set|turn|switch) (?:it|that|this) (?:in)?(?:to )?|(?:it|that)(?:['’]s| is| was| should be) (?:actually |really )?)an? (?:phone |video |quick )?(call|visit|site visit|meeting|demo)(?: (?:actually|instead|please|not an? \p{L}+))*[\s.!]*$/iu;

/**
 * Handles "make it a visit" after a phone call that was reported or planned: opens its form with the other type.
 * Undefined for other utterances.
 */
export async function changeKind(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const resource = row?._getResourceName() ?? '';
  const kind = otherKindPattern.exec((answer.spokenQuery ?? answer.query).trim())?.[1]?.toLowerCase();
  if (!row || !kind || !['appointments', 'callReports'].includes(resource)) return undefined;
  const types = await BotLovProvider.getInstance().getLov(resource, 'ActivityTypeCode');
  const meaning = kind === 'visit' ? 'meeting' : kind;
  const code = types.find(({ Meaning }) => String(Meaning).toLowerCase() === meaning)?.LookupCode;
  if (!code) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource, intent: 'UPDATE' });
  result.setRows(resource, onlyRow(row));
  setCreateOrEditUserActions('UPDATE', resource, result);
  // "Call with Aoife Brennan"
  const subject = String(row.get('Subject') ?? '');
  const newSubject = subject.replace(
    /^(?:call|visit|site visit|meeting|demo) (?:with|to) /i,
    `${capitalize(kind)} with `,
  );
  const changes = { ActivityTypeCode: code, ...(newSubject !== subject && { Subject: newSubject }) };
  if (result.userAction instanceof EditUserAction) setChanges(row, result.userAction, changes);
  return result;
}

/**
 * Handles "he wants it by June" right after an activity, lead or deal was saved: opens its form with these words in the
 * description. Undefined for other utterances.
 */
export async function addRemarkToSaved(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isAboutSaved && contexts.isFresh ? contexts.getContextRow() : undefined;
  const remark = findAddedRemark(answer.spokenQuery ?? answer.query);
  const resource = row?._getResourceName() ?? '';
  const hasRemarks = [...newActivityTypes, 'leads', 'opportunities'].includes(resource);
  if (!row || !remark || !hasRemarks || answer.query.trim().endsWith('?')) return undefined;
  const field = (await createFieldFinder(row, hasFieldOf(row)))('Description');
  if (!field) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource, intent: 'UPDATE' });
  result.setRows(resource, onlyRow(row));
  setCreateOrEditUserActions('UPDATE', resource, result);
  const text = [row.get(field), capitalize(remark)].filter(Boolean).join('. ');
  if (result.userAction instanceof EditUserAction) setChanges(row, result.userAction, { [field]: text });
  return result;
}

/**
 * Adds the people in "invite Una as well" to the form of a saved appointment. Returns the words that it still doesn't
 * contain.
 */
async function invite(
  row: Row,
  action: EditUserAction,
  omissions: readonly SpokenValue[],
): Promise<readonly SpokenValue[]> {
  const changedRow = await copyWithItems(row, participants);
  const count = changedRow.getChildRowCount(participants);
  const others = await addParticipants(changedRow, omissions);
  const added = findParticipants(changedRow, count);
  if (added.length === 0) return others;
  action.addedItems = added;
  // The subject names them, too.
  setChanges(row, action, { ...action.changes, ...readNewValues(changedRow) });
  return others;
}

/** Handles "make Una O'Sullivan the main contact of Cahir Dairies". Returns false if she doesn't work there. */
async function replaceMainContact(account: Row, answer: IBotResponse): Promise<boolean> {
  const name = findNewValue(answer.query);
  const isAboutContact = fieldsOf(constructBotEntities(answer, true))[0] === 'Contact';
  const reference = account.getDefinition().getTypeDefinition().getReferences().get('contacts');
  if (account._getResourceName() !== 'accounts' || !isAboutContact || !name || !reference) return false;
  const employee = await findNamedEmployee(answer, account.getPrimaryKeyValue(), [name]);
  if (employee) copyIdAndNameFields(employee, reference.targetKey, account, reference.sourceKey);
  return employee !== undefined;
}

/** Continues with the record to edit, or the one that gets a new note or file. */
async function continueWithParent(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  row: Row,
): Promise<BotQueryResult> {
  const { resource = '', child, method } = request;
  result.resource = resource;
  result.child = child;
  result.setAllRows(new Map([[resource, onlyRow(row)]]));
  const asksForFields = isConversationCreateEnabled(resource) && isChildCreateSupportedConversationally(child);
  if (method === 'CREATE' && child && asksForFields) {
    const parent = await copyWithItems(row, child);
    await BotCreateConversationHandler.getInstance().initializeCreateConversation(parent, request);
    if (request.noteText)
      BotCreateConversationHandler.getInstance().putFieldValue('NoteTxt', toOwnWords(request.noteText, answer));
    return initiateCreateConversation(parent, request, result, answer);
  }
  setCreateOrEditUserActions(method, resource, result, child);
  if (result.userAction instanceof EditUserAction) {
    const changedRow = copyWithLeftChanges(row, answer);
    const hasValue = hasNewValue(answer.query);
    const isUnderstood =
      hasValue &&
      ((await applyRequestedChange(changedRow, answer, await readCreateFields(row, '', -1))) ||
        (await replaceCustomer(changedRow, answer, hasFieldOf(row))) ||
        (await replaceMainContact(changedRow, answer)));
    if (hasValue) setChanges(row, result.userAction, readNewValues(changedRow));
    const handler = BotCreateConversationHandler.getInstance();
    const ignoredValues = hasValue ? findIgnoredValues(changedRow, withoutTarget(answer)) : [];
    const newValue = isUnderstood || !hasValue || ignoredValues.length > 0 ? undefined : findNewValue(answer.query);
    // Mentions the values that weren't understood. Otherwise, the user would expect them in the form.
    const omissions = [
      ...(newValue ? [{ entity: BotEntity.VK_RECORD_NAME, words: newValue, value: newValue }] : ignoredValues),
      ...(await findUnexplainedWords(row, changedRow, answer, hasValue ? 'change' : 'edit')),
      ...findOtherRequests(request, answer),
    ];
    const isInviting = resource === 'appointments' && omissions.length > 0;
    const others = isInviting ? await invite(row, result.userAction, omissions) : omissions;
    handler.ignoreValues(changedRow, others);
    addOmissions(result.userAction, changedRow, isSeries(answer.query));
  }
  if (request.noteText && child && result.userAction instanceof CreateUserAction) {
    const createConversation = BotCreateConversationHandler.getInstance();
    const parent = await copyWithItems(row, child);
    // In "a note for Aoife and Ronan: …", only the first person gets the note.
    const textStart = answer.query.lastIndexOf(request.noteText);
    const target = textStart > 0 ? withoutWords(answer, textStart, answer.query.length) : answer;
    // "My next meeting" has already identified the record.
    const ignoredValues = findIgnoredValues(parent, target, request).filter(
      ({ words }) => !/^next(?: (?:meeting|visit|appointment|call))?$/i.test(words),
    );
    createConversation.ignoreValues(parent, ignoredValues);
    addOmissions(result.userAction, parent, false);
    await createConversation.initializeCreateConversation(parent, request);
    createConversation.putFieldValue('NoteTxt', toOwnWords(request.noteText, answer));
    createConversation.resetConversation();
    result.setRows(resource, onlyRow(parent));
    result.userAction.isPrepared = true;
  }
  return result;
}

/** Changes the record that the user has named, or asks which one they mean. */
async function changeNamed(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  { resource, rows, isUncertain }: NamedRecords,
): Promise<BotQueryResult> {
  Object.assign(request, { resource, canGuessBotResource: false });
  request.botResource = { ...request.botResource, resource, context: undefined };
  result.resource = resource;
  result.setRows(resource, rows);
  const [row] = rows.rows;
  if (row && rows.rows.length === 1 && !isUncertain) {
    BotContextManager.getInstance().setContextByResponse(result, request);
    return continueWithParent(answer, request, result, row);
  }
  const turn = new BotConversation(request, result, answer);
  turn.contextRequest = request;
  return handleConversation(turn, BotUserActionType.PICK_ONE_IN_CONTEXT);
}

/** Finds the record to edit, or the one that gets a new child item such as a note or file. */
export async function resolveParentRowForCreateOrEdit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const named = request.method === 'UPDATE' && !request.child ? await findNamedRecords(answer, request) : undefined;
  if (named) return changeNamed(answer, request, result, named);
  const contextParams = await joinNames(answer, request);
  await findNamedOwner(request);
  const found = request.botResource?.context
    ? await handleContextQuery(answer, request, result)
    : await processBotQueryRequestForContext({ request, answer, result, contextParams });
  const rows = found?.getRows();
  // Visits that are over can't be canceled or moved.
  const isOver = (row: Row) =>
    row._getResourceName() === 'appointments' && row.get('StatusCode') === 'COMPLETE' && isReschedule(answer.query);
  if (found && rows?.rows[0] && request.method === 'UPDATE' && !request.child && rows.rows.every(isOver))
    return createEmptyAnswer({ request, answer, result });
  if (found && rows?.rows[0] && rows.rows.length === 1) {
    log().info('Context query resulted in one rec. Will be used as new context');
    BotContextManager.getInstance().setContextByResponse(found, request);
    return continueWithParent(answer, request, result, rows.rows[0]);
  }
  if (found) return found;
  if (request.canGuessBotResource) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  log().info('Context query resulted in zero rec.');
  // "Cancel my two o'clock" names no record that could be searched by other words.
  if (!request.recordName && request.params.length > 0) return createEmptyAnswer({ request, answer, result });
  result.setRows(request.resource ?? '', new CollectionOfRows());
  return handleRetryPrompt(request, result, answer);
}

export function handleConfirmContextForChild(
  row: Row,
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
): BotQueryResult {
  const { resource, child } = request;
  log().info(
    `Prompting for user to confirm if create should be performed in the context of the current row${resource}`,
  );
  const key = row.getPrimaryKeyValue();
  const action = new ConfirmContextUserAction(CONFIRM_CONTEXT);
  result.userAction = Object.assign(action, { contextResource: resource, key, resource, child, row });
  result.child = child;
  result.resource = resource;
  return handleConversation(new BotConversation(request, result, answer), CONFIRM_CONTEXT);
}

/** Asks which record to edit, or which one gets the new child item. */
async function askForRecord(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const { resource, method } = request;
  log().info(`Prompting for user to provide more information for ${resource}`);
  const userAction = Object.assign(new PromptUserAction(PROMPT), { getInContext: true });
  Object.assign(result, { userAction, resource, intent: method });
  const turn = new BotConversation(request, result, answer);
  await attachSuggestionRows(turn, resource);
  return handleConversation(turn, PROMPT);
}

/** Adds a note or file to the record that the user names, or to the one in context. */
export async function handleCreateChild(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const knownRows = result.getRows();
  if (knownRows?.rows[0] && knownRows.rows.length === 1)
    return continueWithParent(answer, request, result, knownRows.rows[0]);
  const contexts = BotContextManager.getInstance();
  await findTextOfNote(answer, request);
  await findOwnerOfNote(answer, request);
  const target = answer.query.slice(0, request.noteText ? answer.query.lastIndexOf(request.noteText) : undefined);
  const isForVisit = /\b(?:to|on|for|about) (?:the|that|this|my) (?:call|meeting|visit|lunch|demo|appointment)\b/i.test(
    target,
  );
  const visit = isForVisit ? contexts.getContextRow('appointments') : undefined;
  const thing = visit ?? (/\b(?:to|on|for|about) it\b/i.test(target) ? contexts.getThing() : contexts.getContextRow());
  request.resource ??= thing?._getResourceName();
  if (!request.resource && request.child === 'Note')
    return askForRecord(answer, Object.assign(request, { resource: 'accounts' }), result);
  const { resource } = request;
  if (!resource) throw unknownRequest();
  // "A note for my next meeting" names no record, but says which one.
  const entities = constructBotEntities(answer, true);
  if (resource === 'appointments' && matchesOf(entities, BotEntity.APPOINTMENT_NEXT_CURR_ENTITY).length > 0) {
    const map = await loadEntityMap();
    // The next meeting can have any type.
    entities[BotEntity.FIELD_VALUE_ENTITY] = [];
    request.params = await readParams(entities, Object.assign(request.clone(), { method: 'GET' }), map);
    request.furtherProcessing = readFurtherProcessing(entities, resource, map);
  }
  if (getRequestQuery(answer, request) || request.params.length > 0) {
    return resolveParentRowForCreateOrEdit(answer, request, result);
  }
  const ofCustomer = await findRecordsOfCustomer(resource);
  if (ofCustomer && ofCustomer.rows.length > 1)
    return changeNamed(answer, request, result, { resource, rows: ofCustomer, isUncertain: true });
  const row = ofCustomer?.rows[0] ?? contexts.getContextRow(resource);
  if (row) return handleConfirmContextForChild(row, request, result, answer);
  return askForRecord(answer, request, result);
}

export function checkForPermissions(request: BotQueryRequest, result: BotQueryResult): boolean {
  const row = result.getRows()?.rows[0] ?? BotContextManager.getInstance().getContextRow(request.resource);
  const operation = result.child ? 'UPDATE' : request.method;
  return row !== undefined && hasAccessPermission(operation, row, request.child);
}

/** Asks for confirmation before saving, when there are no more fields to ask for. */
export function handleCreateConfirmation(request: BotQueryRequest, result: BotQueryResult): BotQueryResult {
  const { resource, child, method } = request;
  if (!checkForPermissions(request, result)) {
    const message = `User does not have access to perform operation${resource}:${child}:${method}`;
    throw new ResourceError(VKCoreErrorCode.PERMISSION_DENIED, message, undefined, resource);
  }
  log().info(`Prompting for user to confirm creation of child: ${child} on resource: ${resource}`);
  const contexts = BotContextManager.getInstance();
  const parentRow = request.isFollowUp ? contexts.getContextRow('appointments') : undefined;
  const action = new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE);
  result.userAction = Object.assign(action, { commitType: method, resource, child, parentRow });
  result.child = child;
  result.resource = resource;
  const row = contexts.getContextRow(resource);
  if (resource && row && !result.getRows()) result.setRows(resource, onlyRow(row));
  return handleConversation(new BotConversation(request, result), CONFIRM_COMMIT_CREATE);
}

/**
 * After a list of people with the same name, asks whom "book a visit with her" means. Also asks which lead "create a
 * task for it" means after a list of leads. Undefined if that's clear.
 */
function askWhichRecord(answer: IBotResponse, request: BotQueryRequest): BotQueryResult | undefined {
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  const isAboutPerson = listedType === 'contacts' && /\b(?:him|her)\b/i.test(answer.query);
  const isAboutListed =
    BotMultiRowContextHandler.getInstance().isLatest && /\bfor (?:it|that one)\b/i.test(answer.query);
  return !request.recordName && (isAboutPerson || isAboutListed) ? askWhichListed(answer, request) : undefined;
}

/** Says that the customer in the conversation has no records of this type. Undefined if it isn't about a customer. */
function showNoneOfCustomer(resource: string, result: BotQueryResult): BotQueryResult | undefined {
  const contexts = BotContextManager.getInstance();
  const customer = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const parentResource = customer?._getResourceName() ?? '';
  if (!customer || !['accounts', 'contacts'].includes(parentResource)) return undefined;
  const parentRecordName = customer.getPrimaryDisplayAttributeName();
  result.setRows(resource, new CollectionOfRows());
  return Object.assign(result, { resource, parentResource, parentRecordName, intent: 'GET' });
}

/** Turns "an appointment called Una Barry" into one with her. Undefined if no customer has that name. */
async function meetNamedCustomer(answer: IBotResponse): Promise<IBotResponse | undefined> {
  const name = findNewName(answer);
  const [words = ''] = /\bcalled\s+$/i.exec(answer.query.slice(0, name?.beginOffset)) ?? [];
  const customer = name && words ? await findCustomer(name.originalString) : undefined;
  return name && customer && isSameName(customer.getPrimaryDisplayAttributeName(), name.originalString)
    ? replaceWords(answer, name.beginOffset - words.length, name.beginOffset, 'with ')
    : undefined;
}

/**
 * Returns the appointment with a customer that a task mentions, as in "remind me about the reference visit on Monday".
 */
async function findNamedVisit({ query }: IBotResponse): Promise<Row | undefined> {
  const [, words = ''] =
    /\b(?:about|for|before|after|to|on|at) (?:the|my) ([^,?.]{3,50}?)(?=,? (?:on|at|by|for|next|tomorrow|today|to)\b|[\s.!]*$)/i.exec(
      query,
    ) ?? [];
  const visit = words.includes(' ') ? await findAppointment(words) : undefined;
  return visit &&
    hasCustomer(visit) &&
    hasWholeWords(visit.getPrimaryDisplayAttributeName().toLowerCase(), words.toLowerCase())
    ? visit
    : undefined;
}

/** Handles all requests to create or edit records. */
export async function handleCreateOrEdit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  if (request.child) return handleCreateChild(answer, request, result);
  // After a customer's notes, "add one they close at 2" isn't a deal.
  const listedOne = /\b(?:add|create|make|write) (?:one|another)\b/i.exec(answer.query);
  const [spokenType] = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const isNote = BotContextManager.getInstance().getContext()?.response.child === 'Note';
  if (request.method === 'CREATE' && listedOne && isNote && (spokenType?.beginOffset ?? 0) > listedOne.index)
    Object.assign(request, { resource: undefined, canGuessBotResource: true });
  if (request.method === 'CREATE' && (!request.resource || request.canGuessBotResource)) {
    const contexts = BotContextManager.getInstance();
    const last = contexts.isCurrent ? contexts.getContext() : undefined;
    const lists = BotMultiRowContextHandler.getInstance();
    const saysAnother = /\b(?:another|one more)\b/i.test(answer.query);
    const isAnother = lists.lastCreation && saysAnother;
    // "Add one called spare parts" after a deal or a list of them
    const isOfList = /\b(?:add|create|make|put in|log) (?:one|another)\b/i.test(answer.query);
    const isList = lists.isLatest || lists.isSearchLatest;
    const listed = isList ? (lists.isLatest ? lists.getContext() : lists.lastSearch) : last;
    // "Add one: she's away in May" after her notes, or "another: likes tea" after a new one
    const child = last?.response.child ?? (saysAnother ? lists.lastAddedChild : undefined);
    const owner = (isOfList || saysAnother) && child ? last?.response : undefined;
    if (owner?.resource) {
      const noteText = /\b(?:one|another)\b[\s,:.–-]*(.*)$/is.exec(answer.query)?.[1]?.trim();
      const target = {
        resource: owner.resource,
        child,
        canGuessBotResource: false,
        recordName: undefined,
      };
      return handleCreateChild(answer, Object.assign(request, target, { noteText, utterance: '' }), result);
    }
    const listedType = listed?.response.resource;
    // After "who is Gerard Hanley", "add one for Monday" isn't a contact.
    const isOneOfType = isOfList && (isList || !['accounts', 'contacts'].includes(listedType ?? ''));
    // After "am I free on Monday at ten", "put in Pat Buckley" means an appointment.
    const resource =
      (isAnother && last?.response.resource) ||
      (isOneOfType && listedType) ||
      (lists.freeMoment && request.recordName && 'appointments');
    if (resource) {
      // "Create one for a grain dryer" then reads like "create a deal for a grain dryer".
      const one = /(?<!\banother )\bone(?= \p{L})/iu.exec(answer.query);
      return handleCreateOrEdit(
        one ? addMatch(answer, BotEntity.VK_STANDARD_OBJECT_ENTITY, one[0], one.index, resource) : answer,
        Object.assign(request, { resource, botResource: { resource }, canGuessBotResource: false }),
        result,
      );
    }
    // The type was guessed from the name of an existing record. The new record can have a different type.
    Object.assign(request, { resource: undefined, botResource: undefined });
    if (/\p{Lu}/u.test(request.recordName ?? '')) forgetEarlierRecord();
    result.userAction = new PromptUserAction(PROMPT);
    result.intent = request.method;
    return handleConversation(new BotConversation(request, result, answer), PROMPT);
  }
  if (request.method === 'UPDATE') {
    const contexts = BotContextManager.getInstance();
    // "Close it in April" doesn't mean the deals that close then.
    const [closing] =
      /^(?:(?:and|please|then)[\s,]+)*close (?:it|this|that)(?: (?:in|on|by|at|before|around)| (?=next|this|the))\b\s*/i.exec(
        answer.query,
      ) ?? [];
    if (closing)
      return handleCreateOrEdit(replaceWords(answer, 0, closing.length, 'make it '), forgetTarget(request), result);
    // "Call it Buy butter" and "make it urgent" name no record.
    const isAboutContext = newValueStart.exec(answer.query)?.index === 0;
    // "Push it another week" names no record, either.
    const isMoving =
      (movesRecord(answer.query) && movesDate(answer.query)) ||
      // "Change the time to ten"
      /\b(?:change|move|set|update|switch) the (?:(?:start|end) )?(?:time|date|day|hour|start) to\b/i.test(
        answer.query,
      );
    if (findNewTitle(answer.query) || isAboutContext || isMoving) forgetTarget(request);
    const isNamed = getRequestQuery(answer, request) !== '' || request.params.length > 0;
    // After "who is Gerard Hanley", "move the deal to April" is about his.
    const [type] = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
    // "Make it a deal" has another meaning.
    const isDefinite =
      type && /\b(?:the|my|our|his|her|their|this|that) (?:\p{L}+ )?$/iu.test(answer.query.slice(0, type.beginOffset));
    const isOfCustomer = !isNamed && request.resource !== undefined && isDefinite;
    const ofCustomer = isOfCustomer ? await findRecordsOfCustomer(request.resource ?? '') : undefined;
    if (request.resource && ofCustomer)
      return changeNamed(answer, request, result, { resource: request.resource, rows: ofCustomer, isUncertain: false });
    const changedRow = isNamed || request.resource ? undefined : await findRecordToChange(answer);
    // After a note for Helen, "move my meeting with her" can't mean a meeting with somebody else.
    const isHers = /\b(?:his|her|their) (?:\p{L}+ )?\p{L}+\b|\b(?:with|at|for) (?:him|her|them)\b/iu.test(answer.query);
    const none = isOfCustomer && isHers ? showNoneOfCustomer(request.resource ?? '', result) : undefined;
    if (none) return none;
    const row = changedRow ?? contexts.getContextRow(request.resource);
    const [listed] = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.rows ?? [];
    const mayBeInList = !isNamed && !request.resource && (!contexts.isCurrent || !changedRow);
    const isInList = mayBeInList && listed !== undefined && (await canChange(listed, answer));
    const isClear = isNamed || (changedRow !== undefined && !isInList);
    const choice = isClear ? undefined : await chooseFromList(answer, request, result, isInList && !changedRow);
    if (choice) return choice;
    const isPerson = /\b(?:his|her)\b/i.test(answer.query);
    const entities = constructBotEntities(answer, true);
    const isCustomer = ['accounts', 'contacts'].includes(row?._getResourceName() ?? '');
    const hasTime =
      movesDate(answer.query) ||
      // "Move it to the afternoon"
      (isCustomer && movesRecord(answer.query)) ||
      matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).length > 0;
    const isCompleting = completesRecord(answer);
    const isOther = isPerson ? row?._getResourceName() !== 'contacts' : hasTime || isCompleting;
    const isUnclear = row && !isNamed && !request.resource && !changedRow && hasNewValue(answer.query);
    // A customer has a main contact, too, even if nobody there has this name.
    const isAboutContact = fieldsOf(entities)[0] === 'Contact';
    // "Move it to proposal" is about a deal of the customer.
    const mayBeOther = isUnclear && isCustomer && !isOther && !isAboutContact;
    const possibleTypes = mayBeOther ? await findPossibleTypes(answer, request) : [];
    const otherType = possibleTypes.find((type) => ['opportunities', 'leads'].includes(type));
    // An account has no "her mobile", and a contact can't be moved to Friday, so the user means another record.
    if (isUnclear && (isOther || otherType)) {
      const resource = otherType ?? (isPerson ? 'contacts' : isCompleting ? 'tasks' : 'appointments');
      // After a message to Eoin, "he says eleven is better" is about the visit with him.
      const isOfCustomer = otherType !== undefined || resource === 'appointments';
      const ofCustomer = isOfCustomer ? await findRecordsOfCustomer(resource) : undefined;
      // After a search for Ana's tasks, "make it the 7th" isn't about the visit to her colleague.
      const isOfOther = resource === 'appointments' && isOfColleague(ofCustomer?.rows[0]);
      if (ofCustomer && !isOfOther)
        return changeNamed(answer, request, result, { resource, rows: ofCustomer, isUncertain: false });
      const noneOfCustomer = otherType ? showNoneOfCustomer(otherType, result) : undefined;
      return noneOfCustomer ?? askForRecord(answer, Object.assign(request, { resource }), result);
    }
    request.resource ??= changedRow?._getResourceName() ?? contexts.getContext()?.response.resource;
    if (row && !isNamed) {
      const edited = await continueWithParent(answer, request, result, row);
      // "No, Monday" then corrects the change, even if the user has left the form.
      contexts.setContextByResponse(edited, request);
      return edited;
    }
    if (!request.resource) throw unknownRequest();
    if (!isNamed) return askForRecord(answer, request, result);
    return resolveParentRowForCreateOrEdit(answer, request, result);
  }
  const otherRequest = request.resource && !request.otherRequest && findOtherRequest(answer, request.resource);
  if (otherRequest) {
    // The customer of the second record must not get the first one.
    const ownAnswer = withoutWords(answer, otherRequest.from, otherRequest.to);
    Object.assign(request, await transform(ownAnswer), { otherRequest: otherRequest.text });
    return handleCreateOrEdit(ownAnswer, request, result);
  }
  const withCustomer = request.resource === 'appointments' ? await meetNamedCustomer(answer) : undefined;
  if (withCustomer)
    return handleCreateOrEdit(withCustomer, Object.assign(request, await transform(withCustomer)), result);
  // After a saved task, "add another one to call Aoife" is a task, too.
  const saved = BotContextManager.getInstance().isAboutSaved && BotContextManager.getInstance().getContextRow();
  if (
    saved &&
    newActivityTypes.includes(saved._getResourceName()) &&
    /\banother(?: one)? to \p{L}/iu.test(answer.query)
  ) {
    const resource = saved._getResourceName();
    Object.assign(request, { resource, botResource: { ...request.botResource, resource } });
  }
  const question = request.botResource?.context ? undefined : askWhichRecord(answer, request);
  if (question) return question;
  const employee =
    newActivityTypes.includes(request.resource ?? '') && !request.botResource?.context
      ? await findDescribedEmployee(answer.query)
      : undefined;
  if (employee) {
    const found = Object.assign(new BotQueryResult(), { resource: 'contacts' });
    found.setRows('contacts', onlyRow(employee));
    BotContextManager.getInstance().setContextByResponse(found, new BotQueryRequest());
    return handleCreateAction(answer, request, result, 'contacts');
  }
  await findOwner(answer, request);
  const visit =
    request.resource === 'tasks' && !request.botResource?.context ? await findNamedVisit(answer) : undefined;
  if (visit) {
    const found = Object.assign(new BotQueryResult(), { resource: 'appointments' });
    found.setRows('appointments', onlyRow(visit));
    BotContextManager.getInstance().setContextByResponse(found, new BotQueryRequest());
    return handleCreateAction(answer, request, result, 'appointments');
  }
  const contextRequest = contextRequestOf(request);
  if (contextRequest?.utterance) {
    const whichCustomer = await performOnlyContextQuery(answer, request, contextRequest);
    if (whichCustomer) return whichCustomer;
  }
  // If the user has named a customer that doesn't exist yet, the new record doesn't belong to the record in context.
  const isForUnknownCustomer = request.botResource?.context && !contextRequest;
  // In the next requests, "his number" must not refer to an earlier person, either.
  if (isForUnknownCustomer) BotContextManager.getInstance().resetPreviousContext();
  const contextResource = isForUnknownCustomer ? undefined : getContextResource(contextRequest?.resource, request);
  return handleCreateAction(answer, request, result, contextResource);
}
