import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { EntityValue, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { addMatch, constructBotEntities, matchesOf, replaceWords, withoutWords } from '../language/entities.ts';
import { getImpliedParams } from '../language/params.ts';
import { findOrdinal } from '../transform/selection.ts';
import { findVisitBefore } from './fields.ts';
import { fetchAllPages } from './pages.ts';
import { search } from './queries.ts';
import { handleContextQuery, isContextRecent } from './related.ts';
import { findAccountsIn } from './search.ts';

/** Matches "after that", "before it" and "on that day" at the end of a question, or before a day. */
const referencePattern =
  /(?<!\b(?:day|looks?|looking) )\b(?:(after|before) (?:that|this|it|him|her)(?: one)?|(?:on )?(?:that|the same) day)(?=[\s?.!]*$| (?:today|tomorrow|on)\b)/i;

/** Matches an appointment that the user names, as in "what's on after the reference visit". */
const namedPattern = /\b(after|before) (?:the|my) ([^,?]{3,40}?)(?=[\s?.!]*$| (?:today|tomorrow|on)\b)/i;
const nextOnePattern =
  /\b(?:one|next) after (?:that|this|it|him|her)(?: one)?[\s?.!]*$|^(?:(?:and|ok|so|then|what['’]?s|what is)[\s,]+)*after (?:that|this|it|him|her)[\s?.!]*$/i;

/** Matches "next one" and "the one after" right after an appointment. */
const followingPattern =
  /^(?:(?:and|ok|so|then)[\s,]+)*(?:(?:when|what|who)(?:['’]?s| is) )?(?:(?:the|my) )?(?:next(?: one)?|one after)[\s?.!]*$/i;

/** Returns the position of the next appointment in the shown list, starting at 1. 0 if there is none. */
function findNextListed(): number {
  const lists = BotMultiRowContextHandler.getInstance();
  const list = lists.isLatest && lists.chosenKey === undefined ? lists.getContext()?.response : undefined;
  const rows = list?.resource === 'appointments' ? (list.getRows()?.rows ?? []) : [];
  return rows.findIndex((row) => toInstant(row.get('ActivityStartDate')) > Date.now()) + 1;
}

/** Returns the next appointment with this name. Undefined if there are others with different names. */
async function findAppointment(words: string): Promise<Row | undefined> {
  const params = await getImpliedParams('appointments', []);
  const { rows } = await search({ resource: 'appointments', words, params, isList: true });
  const names = new Set(rows.map((row) => row.getPrimaryDisplayAttributeName()));
  const [next] = names.size === 1 ? rows : (await search({ resource: 'appointments', words, limit: 2 })).rows;
  return names.size <= 1 ? next : undefined;
}

const DAY = 86_400_000;

/** An entity, its words in the question, and its value. */
type Match = readonly [entity: string, words: string, value: EntityValue];

const nextAppointment: readonly Match[] = [
  [BotEntity.APPOINTMENT_NEXT_CURR_ENTITY, 'next', 'next'],
  [BotEntity.VK_STANDARD_OBJECT_ENTITY, 'appointment', 'appointments'],
];

/** Returns the analysis of a question that the user has asked in other words. */
export const createQuestion = (query: string, intent: string, matches: readonly Match[]): IBotResponse =>
  matches.reduce<IBotResponse>(
    (question, [entity, words, value]) => addMatch(question, entity, words, query.indexOf(words), value),
    { query, entityMatches: {}, fullEntityMatches: {}, intentMatches: { summary: [{ score: 1, intent }] } },
  );

/** Returns the analysis of "mark it as canceled" or "mark it as completed". The answer says that it ignores `otherRequest`. */
export function createStatusChange(status: 'canceled' | 'completed', otherRequest?: string): IBotResponse {
  const query = `mark it as ${status}`;
  const match = {
    beginOffset: 0,
    endOffset: query.length,
    originalString: query,
    entityName: BotEntity.STOPWORDS_ENTITY,
  };
  return {
    query,
    entityMatches: { [BotEntity.STOPWORDS_ENTITY]: [query] },
    fullEntityMatches: { [BotEntity.STOPWORDS_ENTITY]: [{ ...match, type: BotEntity.STOPWORDS_ENTITY, value: query }] },
    intentMatches: { summary: [{ score: 1, intent: 'Update Sales Records' }] },
    ...(otherRequest && { omittedWords: [otherRequest] }),
  };
}

/** Returns the question about the next appointment after a moment, for "and the one after that". */
function createNextQuestion(moment: number): IBotResponse {
  const { request } = BotContextManager.getInstance().getContext() ?? {};
  // After "the next team call", it means another team call.
  const name = request?.furtherProcessing?.key === 'nextAppointment' ? request.recordName : undefined;
  const query = ['next', name, 'appointment later'].filter(Boolean).join(' ');
  const period = { originalString: 'later', startDate: moment, endDate: moment + 90 * DAY };
  return createQuestion(query, 'Get Sales Records', [
    ...nextAppointment,
    ...(name ? [[BotEntity.VK_RECORD_NAME, name, name] as const] : []),
    [BotEntity.DURATION_ENTITY, 'later', { ...period, entityName: BotEntity.DURATION_ENTITY }],
  ]);
}

/**
 * Replaces "after that" and "that day" with the time of the appointment that the conversation is about. Assistant services
 * don't know this appointment. Returns other questions unchanged.
 */
export async function resolveTimeReference(answer: IBotResponse): Promise<IBotResponse> {
  const contexts = BotContextManager.getInstance();
  if (findVisitBefore(answer.query)) return answer;
  const named = namedPattern.exec(answer.query);
  const current = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const row = named ? await findAppointment(named[2] ?? '') : current;
  const isFollowing = !named && followingPattern.test(answer.query.trim());
  if (isFollowing && current?._getResourceName() === 'appointments')
    return createNextQuestion(toInstant(current.get('ActivityEndDate')));
  // After "what's on today", "the next one" is the first that hasn't begun.
  const nextListed = isFollowing ? findNextListed() : 0;
  if (nextListed > 0) return { query: String(nextListed), entityMatches: {}, fullEntityMatches: {} };
  const [reference, operator = ''] = named ?? referencePattern.exec(answer.query) ?? [];
  const isQuestion = /^(?:Get .*|None)$/.test(answer.intentMatches?.summary?.[0]?.intent ?? '');
  if (!reference || !isQuestion || row?._getResourceName() !== 'appointments') return answer;
  const types = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const moment = toInstant(row.get(operator.toLowerCase() === 'after' ? 'ActivityEndDate' : 'ActivityStartDate'));
  if (Number.isNaN(moment) || types.some(({ value }) => value !== 'appointments')) return answer;
  const isNext = matchesOf(constructBotEntities(answer, true), BotEntity.APPOINTMENT_NEXT_CURR_ENTITY).length > 0;
  // "Who am I seeing after the team call" can be days later.
  const asksForNext = isNext || /^(?:(?:and|so)[\s,]+)*(?:who|where)\b/i.test(answer.query.trim());
  if (nextOnePattern.test(answer.query) || (named && asksForNext && /^after/i.test(operator)))
    return createNextQuestion(moment);
  const [startDate, endDate] = [new Date(moment).setHours(0, 0, 0, 0), new Date(moment).setHours(23, 59, 59, 999)];
  const from = answer.query.indexOf(reference);
  const remaining = withoutWords(answer, from, from + reference.length);
  const clock = new Date(moment).toTimeString().slice(0, 5);
  const day = new Date(startDate).toLocaleDateString('sv');
  const hasDay = matchesOf(constructBotEntities(remaining, true), BotEntity.DATE_ENTITY).length > 0;
  const words = [operator, operator && clock, hasDay ? '' : day].filter(Boolean);
  let next = replaceWords(answer, from, from + reference.length, words.join(' '));
  const add = (entity: string, text: string, value: EntityValue) => {
    next = addMatch(next, entity, text, next.query.indexOf(text, from), value);
  };
  if (operator) {
    add(BotEntity.VK_OPERATORS, operator, operator.toLowerCase());
    add(BotEntity.TIME_ENTITY, clock, {
      originalString: clock,
      entityName: BotEntity.TIME_ENTITY,
      date: moment,
      hasTime: true,
    });
  }
  if (!hasDay) {
    const value = { originalString: day, entityName: BotEntity.DATE_ENTITY, date: moment, startDate, endDate };
    add(BotEntity.DATE_ENTITY, day, value);
  }
  return next;
}

/** Matches "and Pat Buckley straight after" and "one with Ana Popescu right after that". */
const afterwardsPattern =
  /^(?:(?:and|then|also|ok|so|please|book|schedule|add|put in|create|an?|another|one|new|meeting|visit|call|appointment|lunch|demo|with|for)[\s,]+)*(\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+){0,3})[\s,]+(?:straight|right|directly|immediately) after(?:wards?)?(?: (?:that|it|this|him|her))?[\s.!]*$/iu;

/** Matches "add a visit after that" and "book a call with Helen Power after it". */
const newAfterwardsPattern =
  /^(?:(?:and|then|also|ok|so|please|can you)[\s,]+)*(?:book|schedule|add|put in|create|plan|set up) (?:me )?(?:an?|another)(?: new)? (?:meeting|visit|call|appointment|lunch|demo)(?: (?:with|for) (\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+){0,3}?))?(?: in)? (?:(?:straight|right|directly|immediately) )?after(?:wards?)?(?: (?:that|it|this|him|her))?(?: one)?[\s.!]*$/iu;

/**
 * Returns the request for an appointment that begins when the one in the conversation ends. Undefined for other
 * utterances.
 */
export function resolveAfterwards(answer: IBotResponse): IBotResponse | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const query = answer.query.trim();
  const match = newAfterwardsPattern.exec(query) ?? afterwardsPattern.exec(query);
  const name = match?.[1];
  const [type = 'meeting'] = /\b(?:visit|call|lunch|demo)\b/i.exec(answer.query) ?? [];
  const date = toInstant(row?.get('ActivityEndDate'));
  if (!match || row?._getResourceName() !== 'appointments' || Number.isNaN(date)) return undefined;
  const [day, clock] = [new Date(date).toLocaleDateString('sv'), new Date(date).toTimeString().slice(0, 5)];
  const [startDate, endDate] = [new Date(date).setHours(0, 0, 0, 0), new Date(date).setHours(23, 59, 59, 999)];
  const [DATE, TIME] = [BotEntity.DATE_ENTITY, BotEntity.TIME_ENTITY];
  const partner = name ? ` with ${name}` : '';
  return createQuestion(`create a ${type}${partner} on ${day} at ${clock}`, 'Create Sales Records', [
    [BotEntity.VK_STANDARD_OBJECT_ENTITY, type, 'appointments'],
    ...(name ? [[BotEntity.VK_RECORD_NAME, name, name] as const] : []),
    [DATE, day, { originalString: day, entityName: DATE, date, startDate, endDate }],
    [TIME, clock, { originalString: clock, entityName: TIME, date, hasTime: true }],
  ]);
}

/** Returns the question about the day with the most of the listed appointments, for "which day is the busiest". */
export async function resolveBusiestDay(answer: IBotResponse): Promise<IBotResponse | undefined> {
  const { response } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  const isAsked =
    /^(?:(?:and|so|ok)[\s,]+)*(?:which|what|when)(?:['’]?s| is| are)? (?:day (?:is|are|am i) )?(?:the |my )?(?:busiest|fullest)(?: day)?[\s?.!]*$/i.test(
      answer.query.trim(),
    );
  const shown = response?.getRows();
  if (!isAsked || !response || response.resource !== 'appointments' || (shown?.rows.length ?? 0) < 2) return undefined;
  const all = shown?.hasMore ? await fetchAllPages(response) : shown;
  const days = (all?.rows ?? []).map((row) =>
    new Date(toInstant(row.get('ActivityStartDate'))).toLocaleDateString('sv'),
  );
  const countOf = (day: string) => days.filter((each) => each === day).length;
  const [day = ''] = [...new Set(days)].sort((one, other) => countOf(other) - countOf(one));
  const startDate = new Date(`${day}T00:00`).getTime();
  const endDate = new Date(startDate).setHours(23, 59, 59, 999);
  return createQuestion(`appointments on ${day}`, 'Get Sales Records', [
    [BotEntity.VK_STANDARD_OBJECT_ENTITY, 'appointments', 'appointments'],
    [
      BotEntity.DATE_ENTITY,
      day,
      { originalString: day, entityName: BotEntity.DATE_ENTITY, date: startDate, startDate, endDate },
    ],
  ]);
}

/** Returns the number of the longest of the shown appointments, for "which one is the longest". */
export function resolveLongest({ query }: IBotResponse): IBotResponse | undefined {
  const lists = BotMultiRowContextHandler.getInstance();
  const list = lists.isLatest ? lists.getContext()?.response : undefined;
  const [, word] =
    /^(?:(?:and|so|ok)[\s,]+)*(?:which|what)(?:['’]?s| is| one is| of (?:them|those) is)? (?:the )?(longest|shortest)(?: one)?[\s?.!]*$/i.exec(
      query.trim(),
    ) ?? [];
  const rows = list?.resource === 'appointments' ? (list.getRows()?.rows ?? []) : [];
  if (!word || rows.length < 2 || list?.getRows()?.hasMore) return undefined;
  const lengths = rows.map((row) => toInstant(row.get('ActivityEndDate')) - toInstant(row.get('ActivityStartDate')));
  const length = word.toLowerCase() === 'longest' ? Math.max(...lengths) : Math.min(...lengths);
  return { query: String(lengths.indexOf(length) + 1), entityMatches: {}, fullEntityMatches: {} };
}

/**
 * Adds the place of the last list to "any meat companies" after "accounts in Dingle", and to "any cold rooms" after "deals in
 * Clonmel". Undefined for other questions.
 */
export async function resolvePlace(answer: IBotResponse): Promise<IBotResponse | undefined> {
  const { lastSearch, isSearchLatest } = BotMultiRowContextHandler.getInstance();
  const { resource = '' } = lastSearch?.response ?? {};
  const place = lastSearch?.request.recordName;
  const isNarrowing = /^(?:(?:and|so|ok)[\s,]+)*(?:(?:is|are) there )?any \p{L}+ \p{L}+[\s?.!]*$/iu.test(
    answer.query.trim(),
  );
  if (!isSearchLatest || !isNarrowing || !place || !(await findAccountsIn(place))) return undefined;
  const entities = constructBotEntities(answer, true);
  const [type] = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const [name, otherName] = matchesOf(entities, BotEntity.VK_RECORD_NAME);
  if (type && type.value !== resource) return undefined;
  if (type) {
    const question = { ...answer, query: `${answer.query.trim().replace(/[\s?.!]+$/, '')} in ${place}` };
    return addMatch(question, BotEntity.VK_RECORD_NAME, place, question.query.length - place.length, place);
  }
  if (!name || otherName || (await findAccountsIn(name.originalString))) return undefined;
  const words = name.originalString;
  return createQuestion(`${resource} ${words} in ${place}`, 'Get Sales Records', [
    [BotEntity.VK_STANDARD_OBJECT_ENTITY, resource, resource],
    [BotEntity.VK_RECORD_NAME, words, words],
    [BotEntity.VK_RECORD_NAME, place, place],
  ]);
}

/**
 * Matches "when is the next visit", but not "my next visit" or "the next visit with Aoife". "The next one" can also be
 * the next record of a list.
 */
const nextVisitPattern =
  /^(?:(?:and|ok|so)[\s,]+)*(?:(?:when|what|where)(?:['’]?s| is) |show(?: me)? )?(?:the|their) next (?:visit|meeting|appointment|call|(?<=\bwhen.*)one)[\s?.!]*$/i;

/**
 * Adds the customer to "when is the next visit" while the conversation is about one. Otherwise, the answer would be another
 * customer's visit. Undefined for other questions.
 */
export function resolveNextVisit(answer: IBotResponse): IBotResponse | undefined {
  const contexts = BotContextManager.getInstance();
  const type = contexts.isFresh && isContextRecent() ? contexts.getContext()?.response.resource : undefined;
  const isAboutCustomer = ['accounts', 'contacts', 'opportunities', 'leads'].includes(type ?? '');
  return isAboutCustomer && nextVisitPattern.test(answer.query.trim())
    ? createQuestion('next appointment with them', 'Get In Context', nextAppointment)
    : undefined;
}

/** Matches a person's job in "who's the buyer there", "and the plant manager?" or "who looks after quality". */
const colleaguePattern =
  /^(?:(?:and|ok|so)[\s,]+)*(?:(?:(?:who(?:['’]?s| is)|which (?:contact|one|of them)(?:['’]?s| is)|what about) )?(?:the|their)|who (?:looks after|handles|runs)(?: the)?) (\p{Ll}+(?: (?!there\b|at\b)\p{Ll}+){0,3})(?: there| at that (?:place|company))?[\s?.!]*$/u;

/**
 * Names the company in "who's the buyer there" or "and the plant manager there?". Otherwise, buyers of all companies
 * would be found. Undefined for other questions.
 */
export async function resolveWorkplace(answer: IBotResponse): Promise<IBotResponse | undefined> {
  const contexts = BotContextManager.getInstance();
  const type = contexts.isFresh && isContextRecent() ? contexts.getContextRow()?._getResourceName() : undefined;
  const [, job = ''] = colleaguePattern.exec(answer.query.trim()) ?? [];
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const isJob = names.length === 1 && names[0]?.originalString === job;
  const isOpen = BotConversationHandler.getInstance().isInConversation();
  // "And the second" chooses from the list.
  if (!isJob || isOpen || !type || findOrdinal(answer.query, 1)) return undefined;
  const accountRequest = Object.assign(new BotQueryRequest(), { resource: 'accounts', method: 'GET' });
  const account =
    type === 'accounts'
      ? contexts.getContextRow()
      : (await handleContextQuery(answer, accountRequest, new BotQueryResult())).getRows()?.rows[0];
  const company = account?.getPrimaryDisplayAttributeName();
  // "The cold room" is no job.
  const colleagues = company ? await search({ resource: 'contacts', words: `${company} ${job}`, limit: 1 }) : undefined;
  if (!company || !colleagues?.rows.length) return undefined;
  const query = `who is the ${job} at ${company}`;
  return createQuestion(query, 'Get Sales Records', [
    [BotEntity.VK_STANDARD_OBJECT_ENTITY, 'who is', 'contacts'],
    [BotEntity.VK_RECORD_NAME, job, job],
    [BotEntity.VK_RECORD_NAME, company, company],
  ]);
}
