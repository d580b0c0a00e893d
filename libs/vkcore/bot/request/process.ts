import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PromptUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { addReminder, closeQuestion } from '../conversation/create/suspendedRecords.ts';
import { NEXT_APPOINTMENT } from '../language/appointments.ts';
import {
  constructBotEntities,
  isWithin,
  matchesOf,
  namesOf,
  placeEntities,
  selectEntities,
  textsOf,
  valuesOf,
} from '../language/entities.ts';
import { isAfterWord, isOfLastList } from '../language/pronouns.ts';
import { transform } from '../transform/transform.ts';
import { answerNewRequest } from './answerNewRequest.ts';
import { answerQuestion, restart } from './answerQuestion.ts';
import { rememberNamed } from './answerWhich.ts';
import { showMore } from './continueList.ts';
import { correctQuestion } from './correctQuestion.ts';
import { showExisting } from './create.ts';
import { repeatLastOutcome } from './lastOutcome.ts';
import { nameNextPeriod, nameNextTime, toListedDays } from './listedDays.ts';
import { createNotUnderstood, createRemark } from './notUnderstood.ts';
import { checkNumber } from './numbers.ts';
import { pickReading } from './otherReadings.ts';
import { readAsDetail } from './readAsDetail.ts';
import { getSelectedRow } from './references.ts';
import { answerOrRestore } from './refusals.ts';
import { rememberAnswer } from './rememberAnswer.ts';
import { isCorrection, isReply } from './replyKinds.ts';
import { nameDay } from './sameDay.ts';
import { namePlace } from './samePlace.ts';
import { findNamedSavedSearch } from './search.ts';
import type { SearchTask } from './searchTask.ts';
import { showOthers } from './showOthers.ts';
import { type Step, takeSteps } from './steps.ts';
import { logBotUsage } from './usage.ts';

interface Utterance extends SearchTask {
  /** Whether the user hadn't seen the open question yet. */
  readonly isQuestionNew: boolean;
}

const { DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY } = BotEntity;

const conversation = () => BotConversationHandler.getInstance();

/** Reads an utterance. After a list of visits, "cancel the one on Tuesday" means the visit on that day. */
async function readRequest(answer: IBotResponse): Promise<BotQueryRequest> {
  const request = await transform(answer);
  // "And after that, who's next"
  const isAfter = textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isAfterWord);
  if (request.furtherProcessing?.key === NEXT_APPOINTMENT && isAfter && getSelectedRow())
    return Object.assign(request, { resource: undefined, furtherProcessing: undefined, params: [], pronoun: 'next' });
  // "The one at 2" is an appointment, even if the answer also had tasks.
  const sameType = Mentions.getInstance().lists.find(({ response: list }) => list.resource === request.resource);
  const { response, request: listed } = sameType ?? BotMultiRowContextHandler.getInstance().getContext() ?? {};
  const isListed = isOfLastList(request.pronoun) && request.method !== 'CREATE' && !request.recordName;
  const place = selectEntities(constructBotEntities(answer, true), ({ entityName }) =>
    placeEntities.includes(entityName),
  );
  const isInPlace = isListed && request.intentType !== 'FILTER_SALES_RECORDS' && namesOf(place).length > 0;
  if (isInPlace) return Object.assign(request, { placeOfListed: place });
  // After next week's appointments and tasks, "the one on Tuesday" can be in either list.
  const newValues = matchesOf(constructBotEntities(answer, true), BotEntity.NEW_VALUE_ENTITY);
  const day = selectEntities(
    constructBotEntities(answer, true),
    (match) => match.entityName === DATE_ENTITY && !isWithin(match, newValues),
  );
  const areSeveral = Mentions.getInstance().lists.filter((list) => rowsOf(list).length > 0).length > 1;
  const isOnDay = isListed && areSeveral && !request.resource && request.intentType !== 'FILTER_SALES_RECORDS';
  if (isOnDay && namesOf(day).length > 0) return Object.assign(request, { placeOfListed: day });
  if (!isListed || !response?.resource) return request;
  const next = await transform(answer, response.resource);
  const isReplaced = ({ id }: BotQueryParam) => next.params.some((param) => param.id === id);
  const params = [...(listed?.params ?? []).filter((param) => !isReplaced(param)), ...next.params];
  return Object.assign(next, { pronoun: undefined, parent: listed?.parent, params });
}

function answerRemark({ request: { intentType } }: Utterance): BotQueryResult | Promise<BotQueryResult> | undefined {
  if (intentType === 'THANKS') return createRemark('thanks');
  return intentType === 'LAST_OUTCOME' ? repeatLastOutcome() : undefined;
}

/**
 * Whether the user wants to log a visit or call while the assistant still asks whom it was with, as after "just left
 * Kerrigan".
 */
function needsAnswer({ method, resource, ...request }: BotQueryRequest, pending: BotConversation): boolean {
  const { role, contextRequest = pending.request } = pending;
  const isReport = method === 'CREATE' && resource === 'callReports';
  const isNobodys = !(request.parentRecordName ?? request.pronoun ?? request.textPronoun) && request.index < 0;
  const asksWhom = role === 'parent' && contextRequest.resource === resource;
  return isReport && isNobodys && (asksWhom || contextRequest.deviceAction !== undefined);
}

async function answerOpenQuestion(utterance: Utterance): Promise<BotQueryResult | undefined> {
  const { request, answer, result, isQuestionNew } = utterance;
  const pending = conversation().getLastConversation();
  if (!pending) return undefined;
  const repeatedQuestion =
    isQuestionNew && (isReply(request) || isCorrection(request)) ? conversation().repeatQuestion() : undefined;
  const reply = repeatedQuestion ?? (await answerQuestion(pending, new BotConversation(request, result, answer)));
  if (reply) return rememberAnswer(reply, request);
  return needsAnswer(request, pending) ? conversation().repeatQuestion() : undefined;
}

/** Says which words the assistant doesn't understand, unless they are the name of a saved search. */
async function refuseUnknownWords({ request, answer }: Utterance): Promise<BotQueryResult | undefined> {
  const unknownWords = answer.unknownWords?.length ? answer.unknownWords : request.unusableWords;
  if (unknownWords.length === 0) return undefined;
  const savedSearch = await findNamedSavedSearch(answer);
  if (savedSearch) {
    Object.assign(request, savedSearch);
    return undefined;
  }
  return createNotUnderstood(unknownWords);
}

async function showNextPage(utterance: Utterance): Promise<BotQueryResult | undefined> {
  const { intentType, resource } = utterance.request;
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  // After a list of deals, "any more leads" is a new question.
  const isMeant = intentType === 'SHOW_MORE' && (!resource || resource === listedType);
  return isMeant ? ((await showOthers(utterance)) ?? showMore()) : undefined;
}

/** After a call, "log it" confirms nothing, but reports on the call. */
function readAsReport({ request }: Utterance): BotQueryResult | undefined {
  if (request.userSelection?.yes_no !== 'YES' || !request.resource) return undefined;
  // After "just rang Marta, she's fine with it", "log that" still means the report that is in the form.
  const unsaved = Mentions.getInstance().openForm;
  if (unsaved && unsaved.resource === request.resource) return unsaved;
  // After a report was saved, "log it" would save the same again.
  const saved = Mentions.getInstance().isJustSaved ? getSelectedRow() : undefined;
  if (saved?._getResourceName() === request.resource) return showExisting(saved, request, new BotQueryResult());
  Object.assign(request, { intentType: 'CREATE_SALES_RECORDS', method: 'CREATE' });
  return undefined;
}

function startAgain({ request }: Utterance): BotQueryResult | undefined {
  if (request.intentType !== 'CANCEL') return undefined;
  // "Cancel it" is about a record. "OK, starting over" would sound as if an appointment had been canceled.
  if (!request.pronoun) return restart(request);
  request.method = 'UPDATE';
  return undefined;
}

/**
 * After a sentence that wasn't understood, "no, half past seven" is about that one, and not the selected appointment. After a
 * note for Helen, "no, for Ballymore" isn't about her company.
 */
function refuseCorrection({ method, values, utterance, ...request }: BotQueryRequest): BotQueryResult | undefined {
  const { isRefused, selected } = Mentions.getInstance();
  const isMoment = valuesOf(values, DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY).length > 0;
  const isOfItem = selected?.contexts[0]?.request.child !== undefined && request.mentionedNames.length > 0;
  const { pronoun, resource, recordName, parentRecordName, changedField, index } = request;
  const isOfOther = index >= 0 || (pronoun ?? resource ?? recordName ?? parentRecordName ?? changedField) !== undefined;
  const isUnclear = method === 'UPDATE' && !isOfOther && (isOfItem || (isMoment && isRefused));
  return isUnclear ? createNotUnderstood([utterance]) : undefined;
}

/** Closes the open question, and answers the request. */
async function startNewRequest({ request, answer, result }: Utterance): Promise<BotQueryResult> {
  if (Mentions.getInstance().isJustSaved) await readAsDetail(request);
  const refusal = request.unusableWords[0] ? createNotUnderstood(request.unusableWords) : refuseCorrection(request);
  if (refusal) return refusal;
  const pending = conversation().getLastConversation();
  if (pending) await rememberNamed(pending);
  const meant = correctQuestion(request) ?? request;
  closeQuestion(request);
  VKCoreLogger.getLogger().info(`Processing a request for ${request.resource} by ${request.method}`);
  logBotUsage(request.resource, UsageAction.BOT_INTENT);
  return rememberAnswer(await answerNewRequest({ request: meant, answer, result }), meant);
}

/**
 * The ways to answer an utterance before it counts as a new request. Each step answers it, or only completes the request
 * for the next ones. An open question stays open.
 */
const steps: readonly Step<[Utterance]>[] = [
  answerRemark, // "Thanks", "did you save it"
  // Replies come before unknown words, because any words can be the subject of a new task.
  answerOpenQuestion, // "Yes", "Order ice", "make it Friday"
  refuseUnknownWords,
  checkNumber, // "The third one" without a list
  showNextPage, // "Show more"
  readAsReport, // "Log it"
  startAgain, // "Restart"
];

async function answerUtterance(spoken: IBotResponse, isQuestionNew: boolean): Promise<BotQueryResult> {
  if (isOffline()) throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
  followSavedRecords();
  const answer = toListedDays(nameNextTime(nameNextPeriod(nameDay(namePlace(pickReading(spoken))))));
  if (answer.namedDay) Mentions.getInstance().addNamedDay(answer.namedDay);
  const request = await readRequest(answer);
  const utterance = { request, answer, result: new BotQueryResult(), isQuestionNew };
  return answerOrRestore(utterance, async () => {
    const reply = (await takeSteps(steps, utterance)) ?? (await startNewRequest(utterance));
    const asksForMore = reply.userAction instanceof PromptUserAction && conversation().isInConversation();
    if (asksForMore) Mentions.getInstance().add('asked');
    return reply;
  });
}

/**
 * Answers an utterance, based on the assistant service's analysis. Set `isQuestionNew` if the user hadn't seen the open
 * question yet. A reply to an earlier question then repeats it.
 */
export function process(response: IBotResponse, isQuestionNew = false): Promise<BotQueryResult> {
  const answer = { ...response, query: response.correctedQuery ?? response.query };
  return addReminder(answerUtterance(answer, isQuestionNew));
}
