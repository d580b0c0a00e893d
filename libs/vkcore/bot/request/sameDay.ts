import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import type { EntityValue, FullMatch, IBotResponse, Period } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, textsOf, valuesOf } from '../language/entities.ts';
import {
  isAddition,
  isAfterIt,
  isAnother,
  isOfLastList,
  isRightAfter,
  isSameDay,
  saysFirst,
} from '../language/pronouns.ts';
import { isCreation } from '../transform/intents.ts';
import { dateOf, findLastTimedType, findNamedDay, findPlannedDay, findThatDay, toDay } from './plannedDay.ts';

const {
  APPOINTMENT_NEXT_CURR_ENTITY,
  DATE_ENTITY,
  DURATION_ENTITY,
  STOPWORDS_ENTITY,
  TIME_ENTITY,
  VK_PRONOUNS,
  VK_STANDARD_OBJECT_ENTITY,
} = BotEntity;
const APPOINTMENTS = 'appointments';
const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

/**
 * Returns the rest of a period from the first moment at which the user has no appointment, if there is one.
 * Appointments in the afternoon usually begin at 2.
 */
function findFree({ startDate, endDate }: Period): Period {
  const appointments = Mentions.getInstance().findAgenda(APPOINTMENTS).flatMap(rowsOf);
  const busy = appointments.map((row) =>
    ['ActivityStartDate', 'ActivityEndDate'].map((name) => toInstant(row.get(name))),
  );
  const usual = new Date(startDate).getHours() === 12 ? startDate + 2 * HOUR : startDate;
  let start = Math.max(usual, new Date().setMinutes(60, 0, 0));
  for (const [from = 0, to = 0] of busy.toSorted(([one = 0], [other = 0]) => one - other))
    if (from < start + HOUR && to > start) start = to;
  return { startDate: start < endDate ? start : startDate, endDate };
}

/** Whether a time on a day is over. A new appointment is never in the past. */
function isOver({ startDate }: Period, times: readonly EntityValue[]): boolean {
  const [time] = times.map((value) => new Date(Number(isObject(value) ? value.date : Number.NaN)));
  return time !== undefined && new Date(startDate).setHours(time.getHours(), time.getMinutes()) < Date.now();
}

/**
 * Returns when a new appointment takes place if the user doesn't say its day: on the day for which they are planning, as in
 * "what's on on Tuesday" and "book a visit at 10". Reminders often have no day, but "remind me to call Helen, too" has that
 * of the one before, and after a new visit, "remind me to bring the samples" that of the visit.
 */
function findImpliedPeriod(answer: IBotResponse): Period | undefined {
  const { fullEntityMatches, meanings } = answer;
  const values = constructBotEntities(answer, true);
  const days = valuesOf(values, DATE_ENTITY, DURATION_ENTITY);
  // "Am I free on Thursday at 2" > "book a visit then"
  const isThen = days.length > 0 && !findNamedDay() && days.every((value) => isObject(value) && value.isOptional);
  if (!isCreation(answer) || (days.length > 0 && !isThen)) return undefined;
  const words = [STOPWORDS_ENTITY, VK_PRONOUNS].flatMap((name) => fullEntityMatches[name] ?? []);
  const has = (isMeant: (word: string) => boolean) =>
    words.some(({ originalString }) => isMeant(originalString.trim()));
  const isFurther = meanings?.also !== undefined || has(isAddition) || has(isAnother);
  const types = valuesOf(values, VK_STANDARD_OBJECT_ENTITY);
  const times = valuesOf(values, TIME_ENTITY);
  const isOne = times.length > 0 && has(isOfLastList) && findLastTimedType() === APPOINTMENTS;
  const planned = findPlannedDay(!types.includes('tasks'), (day) => !isOver(day, times));
  const { isJustSaved, selected } = Mentions.getInstance();
  const [saved] = isJustSaved ? (selected?.contexts.flatMap(rowsOf) ?? []) : [];
  const isForSaved =
    saved?._getResourceName() === APPOINTMENTS &&
    saved.get('StatusCode') !== 'CANCELED' &&
    toDay(dateOf(saved) ?? 0).startDate === planned?.startDate;
  const isPlan = types.includes(APPOINTMENTS) || ((isFurther || isForSaved) && types.includes('tasks')) || isOne;
  if (!planned || !isPlan) return undefined;
  // "In the afternoon" and "between 2 and 4" say when to begin, but "in the morning" doesn't.
  const isPart = times.length === 0 && planned.startDate > new Date(planned.startDate).setHours(0, 0, 0, 0);
  return isPart && types.includes(APPOINTMENTS) ? findFree(planned) : toDay(planned.startDate);
}

/**
 * Returns the appointment that "after the visit" means: the last one, or after the garage was booked, the only visit of that
 * day. Undefined if there are several.
 */
function findAppointmentBefore(words: string): Row | undefined {
  const last = BotContextManager.getInstance().getContextRow(APPOINTMENTS);
  const noun = foldText(words).split(/\s+/).at(-1) ?? '';
  const isNamed = (row: Row) => foldText(row.getPrimaryDisplayAttributeName()).split(/\s+/).includes(noun);
  if (last && isNamed(last)) return last;
  const day = last ? toDay(dateOf(last) ?? 0) : findPlannedDay();
  const isThen = (row: Row) =>
    Number(dateOf(row)) >= Number(day?.startDate) && Number(dateOf(row)) <= Number(day?.endDate);
  const rows = Mentions.getInstance().contexts.flatMap(rowsOf);
  const named = rows.filter((row) => row._getResourceName() === APPOINTMENTS && isNamed(row) && isThen(row));
  const [first = last, other] = new Map(named.map((row) => [row.getUniqueKey(), row])).values();
  return other ? undefined : first;
}

/** Adds a day to the analysis, in the place of other words. If the period is only a part of it, also adds its start. */
function addPeriod(answer: IBotResponse, { startDate, endDate }: Period, match: FullMatch): IBotResponse {
  const isPart = endDate - startDate < DAY / 2;
  const { originalString } = match;
  const values = {
    [DATE_ENTITY]: { originalString, entityName: DATE_ENTITY, ...toDay(startDate), date: startDate },
    ...(isPart && { [TIME_ENTITY]: { originalString, entityName: TIME_ENTITY, date: startDate } }),
  };
  const added = Object.entries(values).map(([entityName, value]) => {
    return { ...match, entityName, value, primaryLanguageValue: value };
  });
  return {
    ...answer,
    entityMatches: {
      ...answer.entityMatches,
      ...Object.fromEntries(added.map((each) => [each.entityName, [each.value]])),
    },
    fullEntityMatches: {
      ...answer.fullEntityMatches,
      ...Object.fromEntries(added.map((each) => [each.entityName, [each]])),
    },
  };
}

/**
 * Replaces "that day" by the day of the last question or of the selected record, as in "what else do I have on that day",
 * and adds the day of a new appointment if the user doesn't say it.
 */
export function nameDay(answer: IBotResponse): IBotResponse {
  const { entityMatches, fullEntityMatches } = answer;
  const pronouns = fullEntityMatches[VK_PRONOUNS] ?? [];
  // "What's after that" is the next appointment.
  const isNew = isCreation(answer);
  const isAfter = (word: string) => isRightAfter(word) || (isNew && isAfterIt(word));
  const isTime = (word: string) => isSameDay(word) || isAfter(word);
  const at = pronouns.findIndex(({ originalString }) => isTime(originalString.trim()));
  const pronoun = pronouns[at];
  if (!pronoun) {
    const [first, ...days] = [APPOINTMENT_NEXT_CURR_ENTITY, DATE_ENTITY, DURATION_ENTITY].flatMap(
      (name) => fullEntityMatches[name] ?? [],
    );
    // "What's on tomorrow" > "who's first"
    const isFirst = saysFirst(first?.originalString) && days.length === 0;
    const asked = isFirst ? findPlannedDay() : undefined;
    if (first && asked && asked.startDate > Date.now()) return addPeriod(answer, asked, first);
    const [match] = [TIME_ENTITY, VK_STANDARD_OBJECT_ENTITY].flatMap((name) => fullEntityMatches[name] ?? []);
    const period = match && findImpliedPeriod(answer);
    // After the last word, because the day of a "coffee" isn't a part of its name.
    const end = answer.query.length + 1;
    const place = match && { ...match, beginOffset: end, endOffset: end };
    return place && period && period.endDate > Date.now() ? addPeriod(answer, period, place) : answer;
  }
  const appointment = findAppointmentBefore(pronoun.originalString);
  const isPlan = isNew && !textsOf(constructBotEntities(answer), VK_STANDARD_OBJECT_ENTITY).includes('callReports');
  const asked = findThatDay(isPlan);
  // "Am I free on Thursday at 2" > "book a meeting with Eoin after that"
  const isPart = asked !== undefined && asked.endDate - asked.startDate < DAY / 2;
  const endOfAsked =
    isPart && Mentions.getInstance().missing.length > 0 ? Math.max(asked.endDate + 1, asked.startDate + HOUR) : 0;
  const endOfLast = endOfAsked || toInstant(appointment?.get('ActivityEndDate'));
  const end = isAfter(pronoun.originalString.trim()) ? endOfLast : 0;
  const date = end || (findNamedDay() ?? asked)?.startDate;
  // "When did I last talk to Eoin" > "book a visit that day at five"
  const isPast = isPlan && date !== undefined && toDay(date).endDate < Date.now();
  if (date === undefined || isPast) return { ...answer, unknownWords: [pronoun.originalString] };
  const values = entityMatches[VK_PRONOUNS];
  const others = {
    entityMatches: { ...entityMatches, [VK_PRONOUNS]: Array.isArray(values) ? values.toSpliced(at, 1) : [] },
    fullEntityMatches: { ...fullEntityMatches, [VK_PRONOUNS]: pronouns.toSpliced(at, 1) },
  };
  return addPeriod({ ...answer, ...others }, end ? { startDate: end, endDate: end } : toDay(date), pronoun);
}
