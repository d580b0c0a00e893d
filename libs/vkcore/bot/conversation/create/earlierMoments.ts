import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { toInstant } from '../../../util/dates.ts';
import { BotContextManager } from '../../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../../context/multiRowContext.ts';
import type { BotEntities, FullMatch, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import {
  activityTypes,
  addMatch,
  constructBotEntities,
  matchesOf,
  replaceWords,
  valuesOf,
  withoutWords,
} from '../../language/entities.ts';
import { BotConversationHandler, isAboutSave } from '../conversationHandler.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY } = BotEntity;
const momentEntities = [DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY];

const DAY = 24 * 60 * 60 * 1000;

/** Adds the days and times in `source` to the end of an utterance. */
function addMoments(answer: IBotResponse, source: BotEntities): IBotResponse {
  let next = {
    ...answer,
    spokenQuery: answer.spokenQuery ?? answer.query,
    query: answer.query.replace(/[\s.!?]+$/, ''),
  };
  for (const entity of momentEntities) {
    for (const [index, match] of matchesOf(source, entity).entries()) {
      const value = valuesOf(source, entity)[index];
      if (value === undefined) continue;
      const beginOffset = next.query.length + 1;
      // The "about" in "what about four o'clock" would begin the subject.
      const originalString = match.originalString.replace(/^about\s+/i, '');
      const moved = { ...match, originalString, beginOffset, endOffset: beginOffset + originalString.length };
      next = {
        ...next,
        query: `${next.query} ${originalString}`,
        entityMatches: { ...next.entityMatches, [entity]: [...(next.entityMatches[entity] ?? []), value] },
        fullEntityMatches: { ...next.fullEntityMatches, [entity]: [...(next.fullEntityMatches[entity] ?? []), moved] },
      };
    }
  }
  return next;
}

const isOneDay = (value: unknown): boolean =>
  isObject(value) && Number(value.endDate) - Number(value.startDate) <= DAY && Number(value.endDate) > Date.now();

/**
 * Returns the day and time of "Friday at 2 would suit". Undefined for other utterances, unless they can only be about free time
 * (`isCertain`), as "what's on tomorrow".
 */
export function findFreeMoment(answer: IBotResponse, isCertain = false): BotEntities | undefined {
  const entities = constructBotEntities(answer, true);
  const days = valuesOf(entities, DATE_ENTITY, DURATION_ENTITY);
  const isAboutFreeTime =
    isCertain || /\b(?:works|suits|is (?:good|fine|grand|ok(?:ay)?|best)|would (?:do|work|suit))\b/i.test(answer.query);
  return isAboutFreeTime && days.length === 1 && days.every(isOneDay) ? entities : undefined;
}

/**
 * Returns the moment that "what about four o'clock" means after "am I free on Thursday at two": the new time on the same day.
 * Undefined if the user has said neither a day nor a time.
 */
export function continueFreeMoment(answer: IBotResponse, earlier: BotEntities): BotEntities | undefined {
  const isContinuation = /^(?:(?:and|or|ok|then|so|but|no)\b|(?:what|how) about\b)/i.test(answer.query.trim());
  const entities = constructBotEntities(answer, true);
  const isSaid = (...names: readonly string[]) => matchesOf(entities, ...names).length > 0;
  if (!isContinuation || !isSaid(...momentEntities)) return undefined;
  const days = isSaid(DATE_ENTITY, DURATION_ENTITY) ? entities : earlier;
  const times = isSaid(TIME_ENTITY) ? entities : earlier;
  const take = (source: BotEntities, names: readonly string[]) => ({
    values: names.map((name) => [name, valuesOf(source, name)] as const),
    matches: names.map((name): [string, FullMatch[]] => [name, [...matchesOf(source, name)]]),
  });
  const parts = [take(days, [DATE_ENTITY, DURATION_ENTITY]), take(times, [TIME_ENTITY])];
  return {
    ...Object.fromEntries(parts.flatMap(({ values }) => values)),
    fullEntityMatches: Object.fromEntries(parts.flatMap(({ matches }) => matches)),
  };
}

/**
 * Adds the day of the last question to a new appointment for which the user only says the time, as in "am I free on
 * Tuesday" and "book a visit at 10".
 */
export function addDayOfQuestion(spokenAnswer: IBotResponse): IBotResponse {
  const { lastPeriods, isSearchLatest, freeMoment } = BotMultiRowContextHandler.getInstance();
  const that = /\s(?:on |for )?that (?:same )?(?:day|morning|afternoon|evening)\b/i.exec(spokenAnswer.query);
  const answer = that ? withoutWords(spokenAnswer, that.index, that.index + that[0].length) : spokenAnswer;
  const entities = constructBotEntities(answer, true);
  // After "am I free on Friday at 2", "book Una Barry" means then.
  if (freeMoment && matchesOf(entities, ...momentEntities).length === 0) return addMoments(answer, freeMoment.moment);
  const hasOnlyTime =
    matchesOf(entities, TIME_ENTITY).length > 0 && matchesOf(entities, DATE_ENTITY, DURATION_ENTITY).length === 0;
  const periods = isSearchLatest ? lastPeriods : freeMoment && { ...freeMoment.moment, [TIME_ENTITY]: [] };
  const [day, ...others] = periods ? valuesOf(periods, DATE_ENTITY) : [];
  if (!hasOnlyTime || !periods || !isObject(day) || others.length > 0) return spokenAnswer;
  return isOneDay(day) ? addMoments(answer, periods) : spokenAnswer;
}

/** Replaces the "then" in "remind me to call him then" by the day that the user has mentioned before. */
export function addEarlierDay(answer: IBotResponse): IBotResponse {
  const { freeMoment } = BotMultiRowContextHandler.getInstance();
  const then = /[\s,]+then(?=[\s.!]*$)/i.exec(answer.query);
  const hasMoment = matchesOf(constructBotEntities(answer, true), ...momentEntities).length > 0;
  if (!freeMoment || !then || hasMoment) return answer;
  return addMoments(withoutWords(answer, then.index, then.index + then[0].length), freeMoment.moment);
}

const repetitionPattern =
  /^(?:(?:and|also|ok|then|now|add|create|make|book)[\s,]+)*(?:the same(?: again| thing)?|another(?: one)?|one(?: more)?)(?: again)?(?:[\s,]+(?:for|on|at|by|in|the|of|from))*[\s,.!]*$/i;

/** Returns the last new record's request with another customer, as in "same for Gerard Hanley" after a saved reminder. */
function repeatForOther(answer: IBotResponse, lastCreation: IBotResponse): IBotResponse | undefined {
  const namesIn = (each: IBotResponse) => matchesOf(constructBotEntities(each, true), BotEntity.VK_RECORD_NAME);
  const [same] =
    /^\s*(?:(?:and|also|ok|then|now|do)[\s,]+)*(?:the )?same (?:again |thing )?(?:for|with) /i.exec(answer.query) ??
    // "Oh and for Westport Mills as well"
    /^\s*(?:(?:oh|and|also|then)[\s,]+)+for (?=.* (?:too|as well)[\s.!]*$)/i.exec(answer.query) ??
    // "And Lough Derg at four" after a saved visit
    /^\s*(?:(?:and|also|then)[\s,]+)+(?:with )?(?=\p{L}+(?: \p{L}+){0,3} (?:at|from) [\p{L}\d:.]+(?: [\p{L}\d:.]+)?[\s.!]*$)/iu.exec(
      answer.query,
    ) ??
    [];
  const [earlierName] = namesIn(lastCreation);
  const name = same && namesIn(answer).find(({ beginOffset }) => beginOffset >= same.length);
  if (!name || !earlierName) return undefined;
  const { originalString: words } = name;
  const { beginOffset } = earlierName;
  const repeated = replaceWords(lastCreation, beginOffset, earlierName.endOffset, words);
  const match = { ...name, beginOffset, endOffset: beginOffset + words.length };
  const add = <Value>(values: readonly Value[] = [], value: Value) => [value, ...values];
  return {
    ...repeated,
    entityMatches: {
      ...repeated.entityMatches,
      [BotEntity.VK_RECORD_NAME]: add(repeated.entityMatches[BotEntity.VK_RECORD_NAME], words),
    },
    fullEntityMatches: {
      ...repeated.fullEntityMatches,
      [BotEntity.VK_RECORD_NAME]: add(repeated.fullEntityMatches[BotEntity.VK_RECORD_NAME], match),
    },
  };
}

/**
 * Replaces a period such as "next week" by the saved record's weekday in that week. If the record is already in this week, the
 * user means the one after it.
 */
function moveToSameWeekday(entities: BotEntities, row: Row | undefined): BotEntities {
  const [period] = valuesOf(entities, DURATION_ENTITY);
  const [match] = matchesOf(entities, DURATION_ENTITY);
  const saved = toInstant(row?.get('ActivityStartDate') ?? row?.get('DueDate'));
  const { startDate, endDate } = isObject(period) ? period : {};
  const length = Number(endDate) - Number(startDate);
  if (!match || Number.isNaN(saved) || !(length > 6 * DAY && length < 8 * DAY)) return entities;
  const day = new Date(saved);
  const isBefore = () => day.getTime() < Number(startDate);
  // "The week after" follows the record's own week.
  const isFollowing = /^the (?:week after|following week)/i.test(match.originalString);
  if (!isFollowing && isBefore()) while (isBefore()) day.setDate(day.getDate() + 7);
  else day.setDate(day.getDate() + 7);
  const value = {
    originalString: day.toLocaleDateString('sv'),
    entityName: DATE_ENTITY,
    date: day.getTime(),
    startDate: new Date(day).setHours(0, 0, 0, 0),
    endDate: new Date(day).setHours(23, 59, 59, 999),
  };
  return {
    ...entities,
    [DURATION_ENTITY]: [],
    [DATE_ENTITY]: [value],
    fullEntityMatches: {
      ...entities.fullEntityMatches,
      [DURATION_ENTITY]: [],
      [DATE_ENTITY]: [{ ...match, entityName: DATE_ENTITY, type: DATE_ENTITY, value }],
    },
  };
}

/** Turns "and another for Friday to ring Lucia" after a saved task into a request for a task. */
function createAnother(answer: IBotResponse, type: string): IBotResponse | undefined {
  const [start] =
    /^(?:(?:(?:and|also|ok|then|now)[\s,]+)*another(?: one)?|(?:(?:and|also|then)[\s,]+)+one)(?=(?:\s+(?:for|on|at|by|in)\b.*)?\s+to \p{L})/iu.exec(
      answer.query,
    ) ?? [];
  if (!start || !activityTypes.includes(type)) return undefined;
  const request = type === 'tasks' ? 'create a task' : 'create an appointment';
  const { entityMatches, fullEntityMatches } = replaceWords(answer, 0, start.length, request);
  const question = {
    query: request + answer.query.slice(start.length),
    entityMatches,
    fullEntityMatches,
    intentMatches: { summary: [{ score: 1, intent: 'Create Sales Records' }] },
  };
  const [words = ''] = /\p{L}+$/u.exec(request) ?? [];
  return addMatch(question, BotEntity.VK_STANDARD_OBJECT_ENTITY, words, request.length - words.length, type);
}

/** Matches "book it again for Wednesday" and "schedule the same for the week after". */
const againPattern =
  /^(?:(?:and|ok|please|then|can you)[\s,]+)*(?:book|schedule|arrange|plan|set up|put in|do) (?:(?:it|that|this|him|her|them)(?: in)? again|the same(?: (?:thing|meeting|visit|call|one))?(?: again)?)\b|^(?:the )?same again\b|^(?:(?:and|also|then)[\s,]+)*another(?: one)? (?:there|with (?:them|him|her))\b/i;

/**
 * Handles "book it again for Wednesday" after an appointment: moves it if it's canceled, or returns the request for another one
 * with the same customer. Undefined for other utterances.
 */
function repeatAppointment(answer: IBotResponse): IBotResponse | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const start = toInstant(row?.get('ActivityStartDate'));
  const customer = row?.get('PrimaryContactName') || row?.get('AccountName');
  const entities = moveToSameWeekday(constructBotEntities(answer, true), row);
  const isRepeated = againPattern.test(answer.query.trim()) && matchesOf(entities, ...momentEntities).length > 0;
  if (row?._getResourceName() !== 'appointments' || !isRepeated || Number.isNaN(start)) return undefined;
  const isCanceled = row.get('StatusCode') === 'CANCELED';
  if (!isCanceled && !customer) return undefined;
  const request = isCanceled ? 'make it' : `create a meeting with ${String(customer)}`;
  const intent = isCanceled ? 'Update Sales Records' : 'Create Sales Records';
  const empty = { entityMatches: {}, fullEntityMatches: {}, intentMatches: { summary: [{ score: 1, intent }] } };
  const moved = addMoments({ query: request, ...empty }, entities);
  if (isCanceled) return moved;
  const named = addMatch(
    addMatch(moved, BotEntity.VK_STANDARD_OBJECT_ENTITY, 'meeting', request.indexOf('meeting'), 'appointments'),
    BotEntity.VK_RECORD_NAME,
    String(customer),
    request.indexOf(String(customer)),
    String(customer),
  );
  if (matchesOf(entities, TIME_ENTITY).length > 0) return named;
  const clock = new Date(start).toTimeString().slice(0, 5);
  const value = { originalString: clock, entityName: TIME_ENTITY, date: start, hasTime: true };
  return addMatch({ ...named, query: `${named.query} at ${clock}` }, TIME_ENTITY, clock, named.query.length + 4, value);
}

/**
 * Returns the last new record's request with another day or customer, as in "and one for 15 February" after a saved
 * reminder.
 */
export function repeatCreation(answer: IBotResponse): IBotResponse | undefined {
  const again = repeatAppointment(answer);
  if (again) return again;
  const { lastCreation } = BotMultiRowContextHandler.getInstance();
  const contexts = BotContextManager.getInstance();
  const isJustSaved = contexts.isAboutSaved && contexts.isFresh;
  const forOther = lastCreation && isJustSaved ? repeatForOther(answer, lastCreation) : undefined;
  const row = isJustSaved ? contexts.getContextRow() : undefined;
  const conversation = BotConversationHandler.getInstance();
  const [unsaved] =
    (isAboutSave(conversation.userAction) && conversation.getLastConversation()?.response.getRows()?.rows) || [];
  const earlierRow = row ?? unsaved;
  const another = earlierRow && createAnother(answer, earlierRow._getResourceName());
  if (another) return another;
  const entities = moveToSameWeekday(constructBotEntities(answer, true), row);
  const moments = matchesOf(entities, ...momentEntities);
  const otherWords = moments.reduce(
    (rest, { beginOffset, endOffset }) => withoutWords(rest, beginOffset, endOffset),
    answer,
  );
  const isRepeated = forOther !== undefined || repetitionPattern.test(otherWords.query.trim());
  // "Another one for next week" after a report is an appointment.
  const isReport = row?._getResourceName() === 'callReports';
  if (!lastCreation || !isJustSaved || !isRepeated || isReport || moments.length === 0) return forOther;
  const earlier = forOther ?? lastCreation;
  const hasTime = matchesOf(entities, TIME_ENTITY).length > 0;
  const replaced = matchesOf(
    constructBotEntities(earlier, true),
    ...(hasTime ? momentEntities : [DATE_ENTITY, DURATION_ENTITY]),
  );
  const withoutMoments = replaced.reduce(
    (rest, { beginOffset, endOffset }) => withoutWords(rest, beginOffset, endOffset),
    earlier,
  );
  return addMoments(withoutMoments, entities);
}
