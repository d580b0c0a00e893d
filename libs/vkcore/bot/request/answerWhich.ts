import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, type BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PromptUserAction } from '../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { abandon } from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { handleConfirmFollowUpType, handlePrompt } from '../conversation/create/followUp.ts';
import { handleCreateInputResponse } from '../conversation/create/questions.ts';
import { createInvalidPickOneResponse } from '../conversation/replies.ts';
import { selectSuggestionRowUsingIndex } from '../conversation/suggestions.ts';
import { matchesOf, namesOf, replaceEntities, selectEntities, textsOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { getImpliedParams } from '../language/params.ts';
import { isAddition } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { readConditions } from '../transform/params.ts';
import { itemAt } from '../transform/selection.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { ACCOUNTS, CONTACTS, choose } from './chooseRecord.ts';
import { hasExactName } from './namedRecords.ts';
import { isCompany } from './owner.ts';
import { fetchAllPages } from './pages.ts';
import { askForRecord } from './prompts.ts';
import { pickNamed, searchName } from './queries.ts';
import { rememberMentioned } from './references.ts';
import { canHaveRelated } from './related.ts';
import { type Answer, isCorrection, isReply, isTypeOnly, nameEntities } from './replyKinds.ts';
import { toPage } from './rows.ts';
import { answerWithTypes } from './severalLists.ts';

const Type = BotUserActionType;

const conversation = () => BotConversationHandler.getInstance();
const createHandler = () => BotCreateConversationHandler.getInstance();

const emptyAnswer: IBotResponse = { query: '', entityMatches: {}, fullEntityMatches: {} };

/** Processes a request again, now with the details that the user has added. */
function repeat(
  request: BotQueryRequest,
  details: Partial<BotQueryRequest>,
  answer: IBotResponse = emptyAnswer,
): Promise<BotQueryResult> {
  const task = { request, answer, result: new BotQueryResult() };
  const isOwner = Boolean(details.parent ?? details.parentRecordName) && !details.recordName;
  // "When did I last talk to Hugh" is about appointments, reports and calls, but the question came up for the first type.
  return isOwner && request.allResources.length > 1
    ? answerWithTypes(task, request.allResources, details)
    : processBotQueryRequest(answer, request, task.result);
}

/** Continues the pending request with a record. */
async function continueWith(pending: BotConversation, reply: BotConversation, row: Row): Promise<BotQueryResult> {
  const { contextRequest = pending.request, role, botResponse } = pending;
  conversation().resetConversation();
  if (createHandler().isCreating) return handleCreateInputResponse(reply, row);
  const choice = { [role]: row, index: -1, userSelection: undefined, isContextConfirmed: true };
  const next = Object.assign(contextRequest.clone(), choice);
  const result = await repeat(next, choice, botResponse);
  // From now on, the choice counts as a part of the request: "call Hugh Hayes" > "Killarney" > "no, the one in Tuam"
  Object.assign(reply.request, next);
  return result;
}

/** Continues the pending request with a name or type that it lacked. */
function continueWithDetails(
  { contextRequest, request, botResponse }: BotConversation,
  details: Partial<BotQueryRequest>,
): Promise<BotQueryResult> {
  conversation().resetConversation();
  const next = Object.assign((contextRequest ?? request).clone(), details);
  return repeat(next, details, botResponse);
}

/** Returns the names in a reply as details of the pending request, as in "Siobhán Hayes at Dingle Meats". */
function toDetails(role: BotConversation['role'], reply: BotQueryRequest): Partial<BotQueryRequest> {
  const { recordName, recordTypes, parentRecordName, parentTypes, values } = reply;
  if (role === 'subject') return { subject: undefined, recordName, recordTypes, parentRecordName, parentTypes };
  const otherParents = matchesOf(values, BotEntity.VK_RECORD_NAME).filter(
    ({ isParent, value }) => isParent && value !== recordName,
  );
  return { parentRecordName: recordName, parentTypes: recordTypes, otherParents };
}

/** Maximum number of records that are searched for those that the user describes. */
const MAX_DESCRIBED = 200;

/** Returns all records that the user can choose from, including those on other pages. */
async function fetchChoices({ response }: BotConversation): Promise<readonly Row[]> {
  const page = response.getRows();
  const isPart = page?.hasMore || (page?.offset ?? 0) > 0;
  return (isPart && (await fetchAllPages(response))?.rows) || (page?.rows ?? []);
}

/**
 * Searches for the records that the user can choose from and describes further, as in "the one in Mallow". Undefined if
 * these records can't have such a description.
 */
export async function filterRows(
  { response, role, contextRequest, request }: BotConversation,
  reply: BotConversation,
): Promise<readonly Row[] | undefined> {
  const { resource = '' } = response;
  const { intentType, recordTypes, values, botResource, ...names } = reply.request;
  // "My leads" don't describe one of several contacts, and "contacts in Cork" and "what else is on today" are new lists.
  const isNewList = intentType === 'GET_SALES_RECORDS' && botResource !== undefined && !botResource.isSingular;
  // "The bacon company" can also be that of a contact.
  const isCompany = names.resource === 'accounts' && names.recordName !== undefined && !isNewList;
  if (names.resource && (names.resource !== resource || isNewList) && !isCompany) return undefined;
  const isOtherType = recordTypes.length > 0 && !recordTypes.includes(resource);
  // "Mallow Creamery", or "the Mallow Creamery one", is the contact who works there.
  const isDescription = isCompany || intentType === 'FILTER_SALES_RECORDS' || intentType === 'REPLY';
  const isOfAccount = isOtherType && recordTypes.includes('accounts') && isDescription;
  const recordName = isOfAccount ? undefined : names.recordName;
  const parentRecordName = isOfAccount ? names.recordName : names.parentRecordName;
  const map = await loadEntityMap();
  const { params, unusableWords } = await readConditions(values, { resource, isElastic: true }, map);
  const parentTypes = isOfAccount ? recordTypes : names.parentTypes;
  // "The one with Aoife"
  const parentWord = parentTypes.length === 0 || parentTypes.includes('accounts') ? 'Account' : 'Contact';
  const parent = parentRecordName && (await resolveAttribute(parentWord, resource, map));
  const parentParams = parent ? [new BotQueryParam(parent, 'contains', parentRecordName)] : [];
  const conditions = [...params, ...parentParams];
  const isDescribed = recordName !== undefined || conditions.length > 0;
  if ((isOtherType && !isOfAccount) || unusableWords.length > 0 || (parentRecordName && !parent) || !isDescribed)
    return undefined;
  const asked = contextRequest ?? request;
  const isSubject = role === 'subject';
  const words = [isSubject ? asked.recordName : asked.parentRecordName, recordName].filter(Boolean).join(' ');
  const allParams = [...(isSubject ? asked.params : []), ...conditions];
  const { rows } = await searchName({ resource, words, params: allParams, limit: MAX_DESCRIBED });
  // "Tipperary" can be the town or the county. The user sees the towns.
  const [county] = textsOf(values, BotEntity.COUNTY_ENTITY).map(foldText);
  const inTown = rows.filter((row) => county !== undefined && foldText(String(row.get('City'))) === county);
  return inTown.length > 0 ? inTown : rows;
}

const saysMoreThanName = ({ values }: BotQueryRequest): boolean =>
  namesOf(values).some((entity) => !nameEntities.includes(entity));

/** Handles a choice from a list: a number, a name, or a condition. Other names are new requests. */
export async function answerPickOne(pending: BotConversation, reply: BotConversation): Answer {
  const { index, userSelection, recordName, parentRecordName, intentType, botResource } = reply.request;
  const isOne = botResource?.isSingular === true && !recordName;
  const isChoice = index >= 0 || userSelection?.yes_no !== undefined;
  const rows = pending.response.getRows()?.rows ?? [];
  const [only, other] = rows;
  if (userSelection?.yes_no === 'NO') return abandon(pending.contextRequest ?? pending.request);
  if (userSelection?.yes_no === 'YES' && only && !other) return continueWith(pending, reply, only);
  const choices = isChoice && index !== LAST ? rows : await fetchChoices(pending);
  const keys = new Set(choices.map((row) => row.getUniqueKey()));
  // "Hugh Hayes, Tuam" says more than a name.
  const isName = recordName && !parentRecordName && !saysMoreThanName(reply.request);
  const shown = isName ? pickNamed(choices, recordName) : [];
  const described = isChoice || shown.length > 0 ? shown : await filterRows(pending, reply);
  const named = described?.filter((row) => keys.has(row.getUniqueKey()));
  const chosen = index >= 0 ? itemAt(choices, index) : named?.length === 1 ? named[0] : undefined;
  if (chosen) return continueWith(pending, reply, chosen);
  if (named && named.length > 1) {
    const { resource = '' } = pending.response;
    pending.response.setRows(resource, toPage(named));
    pending.response.paginationKey = undefined;
    // A shorter list isn't a failed attempt.
    pending.repeatCount = 0;
    return createInvalidPickOneResponse(pending, reply, true);
  }
  // "Plant manager" describes one of the people, but "buyers in Cork" is a new list.
  const isDescription = intentType === 'FILTER_SALES_RECORDS' || (isReply(reply.request) && isOne);
  const isUnknown = isChoice || (named && isDescription);
  return isUnknown ? createInvalidPickOneResponse(pending, reply) : undefined;
}

/** Handles the reply to "which account?": a name, or the number of a suggestion. */
export async function handlePromptResponse(pending: BotConversation, reply: BotConversation): Answer {
  const { userSelection, recordName, recordTypes, resource } = reply.request;
  if (userSelection?.yes_no === 'NO') return abandon(pending.contextRequest ?? pending.request);
  // "Yes" accepts the only suggestion.
  const [only, other] = pending.response.getSuggestionRows()?.rows ?? [];
  const isAccepted = userSelection?.yes_no === 'YES' && !resource;
  if (isAccepted && (!only || other)) return conversation().repeatQuestion();
  const suggested = isAccepted ? only : selectSuggestionRowUsingIndex(pending, reply);
  if (suggested) return continueWith(pending, reply, suggested);
  const { role, contextRequest } = pending;
  const { parentRecordName, parentTypes } = reply.request;
  // "The one with Aoife"
  if (parentRecordName && role === 'subject' && contextRequest?.resource && !recordName && !resource)
    return continueWithDetails(pending, { parentRecordName, parentTypes });
  // "For Dunmore" names the record of a new note, as "Dunmore" does.
  if (parentRecordName && !recordName && !resource) {
    const named = {
      recordName: parentRecordName,
      recordTypes: parentTypes,
      parentRecordName: undefined,
      parentTypes: [],
    };
    return continueWithDetails(pending, toDetails(role, Object.assign(reply.request.clone(), named)));
  }
  const wantedType = role === 'subject' ? contextRequest?.resource : undefined;
  const isOtherType = wantedType && recordTypes.length > 0 && !recordTypes.includes(wantedType);
  if (!recordName || resource || isOtherType) return undefined;
  const chosen = role === 'parent' ? await chooseNamed(pending, reply) : undefined;
  return chosen ?? continueWithDetails(pending, toDetails(role, reply.request));
}

/** After "which appointment does it belong to", "service plan" isn't an opportunity with this name. */
async function chooseNamed(pending: BotConversation, reply: BotConversation): Answer {
  const { contextRequest = pending.request, role, response, botResponse = emptyAnswer } = pending;
  const { resource = '' } = response;
  const { recordName: words = '' } = reply.request;
  if (resource === '' || resource === ACCOUNTS || resource === CONTACTS) return undefined;
  const params = await getImpliedParams(resource, []);
  const current = await searchName({ resource, words, params });
  const found = current.rows.length > 0 ? current : await searchName({ resource, words });
  const [row, other] = found.rows;
  if (!row) return undefined;
  if (!other) return continueWith(pending, reply, row);
  conversation().resetConversation();
  return choose({ request: contextRequest.clone(), answer: botResponse, result: new BotQueryResult() }, found, role);
}

/**
 * Returns the details for a longer name, such as "Kerrigan Cold Storage" for one of several records called "Kerrigan".
 * Undefined if there's no such record.
 */
async function nameAmong(
  choices: readonly { readonly resource: string }[],
  { role, contextRequest, request }: BotConversation,
  recordName: string,
): Promise<Partial<BotQueryRequest> | undefined> {
  const { recordName: subjectName, parentRecordName } = contextRequest ?? request;
  const askedName = (role === 'subject' ? subjectName : parentRecordName) ?? '';
  const name = foldText(recordName).includes(foldText(askedName)) ? recordName : `${askedName} ${recordName}`;
  const pages = await Promise.all(choices.map(({ resource }) => searchName({ resource, words: name })));
  const types = choices.map(({ resource }) => resource).filter((_, at) => pages[at]?.rows.length);
  if (types.length === 0) return undefined;
  return role === 'subject' ? { recordName: name, recordTypes: types } : { parentRecordName: name, parentTypes: types };
}

/**
 * Selects the records with a name, if the user doesn't say which type they mean. After "tell me about Kerrigan" and this
 * question, "who works there" is about the account, and "call him" about the contact.
 */
export async function rememberNamed({ response, contextRequest, request, role }: BotConversation): Promise<void> {
  const { userAction } = response;
  const types = userAction instanceof PromptUserAction ? (userAction.types ?? []).map(({ resource }) => resource) : [];
  const asked = contextRequest ?? request;
  const words = role === 'subject' ? asked.recordName : asked.parentRecordName;
  for (const resource of words ? [CONTACTS, ACCOUNTS].filter((type) => types.includes(type)) : []) {
    const [row, other] = (await searchName({ resource, words: words ?? '' })).rows;
    if (row && !other) rememberMentioned(row, asked);
  }
}

/** Handles the reply to "what do you want to create?", or to "an account or a contact?" */
export async function handlePromptObjectResponse(pending: BotConversation, { request }: BotConversation): Answer {
  const { botResource, userSelection, index } = request;
  if (userSelection?.yes_no === 'NO') return abandon(pending.contextRequest ?? pending.request);
  // "The first one is canceled" > "and the last one too" is no answer.
  if (index >= 0 && textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isAddition))
    return conversation().repeatQuestion();
  const { userAction } = pending.response;
  const choices = userAction instanceof PromptUserAction ? userAction.types : undefined;
  const named = choices && request.recordName ? await nameAmong(choices, pending, request.recordName) : undefined;
  if (named) return continueWithDetails(pending, named);
  const resource = choices && index >= 0 ? itemAt(choices, index)?.resource : request.resource;
  // "Appointments" can be the answer, but "appointments this month" and "log it" are new requests.
  if (!resource || request.params.length > 0 || userSelection?.yes_no) return undefined;
  if (!choices) return continueWithDetails(pending, { resource, botResource });
  if (!choices.some((choice) => choice.resource === resource)) return undefined;
  return continueWithDetails(
    pending,
    pending.role === 'subject' ? { recordTypes: [resource] } : { parentTypes: [resource] },
  );
}

/** Returns the type in a reply such as "a task". "My tasks" is a new request. */
export const findReplyType = ({ intentType, resource }: BotQueryRequest): string | undefined =>
  intentType === 'GET_SALES_RECORDS' ? undefined : resource;

/** Handles the reply to "is it for this record?" */
export async function handleConfirmContextResponse(
  pending: BotConversation,
  { request: reply }: BotConversation,
): Answer {
  const { request, botResponse = emptyAnswer } = pending;
  const { recordName, userSelection, index } = reply;
  const isOther = recordName !== undefined || (index >= 0 && !request.isFollowUp);
  // "A task" says at once what kind of follow-up the user wants.
  const resource = findReplyType(reply);
  if (request.isFollowUp && resource) request.followUpResource = resource;
  const yesOrNo = request.isFollowUp && resource ? 'YES' : userSelection?.yes_no;
  const [row] = pending.response.getRows()?.rows ?? [];
  // "The account" is that of the contact.
  const isRelated = row && reply.resource && isTypeOnly(reply) && (await canHaveRelated(reply.resource, row));
  if (isRelated && !request.isFollowUp) {
    const details = { subject: undefined, resource: reply.resource, parent: row, isContextConfirmed: true };
    return continueWithDetails(pending, details);
  }
  if (!yesOrNo && !isOther) return undefined;
  if (request.isFollowUp) {
    conversation().resetConversation();
    const result = new BotQueryResult();
    return yesOrNo === 'YES'
      ? handleConfirmFollowUpType(request, result, botResponse)
      : handlePrompt(request, result, botResponse);
  }
  if (yesOrNo === 'YES') return continueWithDetails(pending, { isContextConfirmed: true });
  if (isOther) return continueWithDetails(pending, { ...toDetails('subject', reply), index });
  const next = Object.assign(request.clone(), { subject: undefined });
  conversation().resetConversation();
  return askForRecord(next, new BotQueryResult(), botResponse, pending.response.resource);
}

/** Questions about the record that a request is for. */
const recordQuestions: readonly (BotUserActionType | undefined)[] = [
  Type.PICK_ONE,
  Type.PROMPT,
  Type.PROMPT_REPEAT,
  Type.CONFIRM_CONTEXT,
];

/** Continues the pending request with somebody else, as in "no, it's for Helen Power". */
export async function replaceRecord(pending: BotConversation, { request }: BotConversation): Answer {
  const { question, role } = pending;
  if (!recordQuestions.includes(question) || createHandler().isCreating) return undefined;
  const isMeant = request.method === 'UPDATE' || question === Type.CONFIRM_CONTEXT;
  const [name, company, other] = matchesOf(request.values, BotEntity.VK_RECORD_NAME);
  // "Make Lucia the main contact" changes a record.
  const isChange = request.changedField !== undefined;
  const isOtherRequest = saysMoreThanName(request) || !isMeant || isChange || !isCorrection(request);
  if (!name || other || (company && !isCompany(company)) || isOtherRequest) return undefined;
  const named = {
    recordName: String(name.value),
    recordTypes: name.resources ?? [],
    parentRecordName: company && String(company.value),
    parentTypes: company?.resources ?? [],
  };
  return continueWithDetails(pending, toDetails(role, Object.assign(request.clone(), named)));
}

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY } = BotEntity;
const momentEntities: readonly string[] = [DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY];

/** Changes when a new appointment begins while the question is whom it's with, as in "make it half 4". */
export function replaceMoment(pending: BotConversation, { values }: BotQueryRequest): BotQueryResult | undefined {
  const asked = pending.contextRequest ?? pending.request;
  const isMoment = (name: string) => momentEntities.includes(name);
  const names = namesOf(values).filter((name) => !nameEntities.includes(name));
  if (asked.method !== 'CREATE' || asked.child || names.length === 0 || !names.every(isMoment)) return undefined;
  const isTime = names.every((name) => name === TIME_ENTITY);
  asked.values = replaceEntities(asked.values, values, isTime ? names : [...names, DATE_ENTITY, DURATION_ENTITY]);
  return conversation().repeatQuestion();
}

/** Continues with the day of a new appointment, as in "on Tuesday". After "at 10", the question is still which day. */
export async function answerWhichDay(pending: BotConversation, { request }: BotConversation): Answer {
  if (pending.question !== Type.DISPLAY_MESSAGE) return undefined;
  // "The 20th" isn't the twentieth record.
  const values = selectEntities(request.values, ({ entityName }) => entityName !== BotEntity.ORDINAL_ENTITY);
  const question = replaceMoment(pending, Object.assign(request.clone(), { values }));
  const hasDay = matchesOf(pending.request.values, DATE_ENTITY, DURATION_ENTITY).length > 0;
  return question && hasDay ? continueWithDetails(pending, {}) : question;
}

/**
 * Continues the pending request with the record whose whole name the user says. After "which of these tasks", "call Una
 * Sheehan" can be a task, and then doesn't start a call.
 */
export async function answerByWholeName(pending: BotConversation, reply: BotConversation): Answer {
  const { utterance } = reply.request;
  const { question, role, contextRequest } = pending;
  const resource = role === 'subject' ? contextRequest?.resource : undefined;
  const isForName = question === Type.PROMPT || question === Type.PROMPT_REPEAT;
  const listed = (question === Type.PICK_ONE && pending.response.getRows()?.rows) || [];
  const found = resource && isForName ? (await searchName({ resource, words: utterance })).rows : listed;
  const [first, other] = found.filter(hasExactName(utterance));
  if (!first) return undefined;
  const recordTypes = [first._getResourceName()];
  return other
    ? continueWithDetails(pending, { recordName: utterance, recordTypes })
    : continueWith(pending, reply, first);
}
