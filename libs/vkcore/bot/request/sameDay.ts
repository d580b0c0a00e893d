import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { type BotContext, type Mention, Mentions, rowsOf } from '../context/mentions.ts';
import type { FullMatch, IBotResponse, Period } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, textsOf, valuesOf } from '../language/entities.ts';
import { isAfterIt, isAnother, isOfLastList, isRightAfter, isSameDay, saysFirst } from '../language/pronouns.ts';
import { isCreation } from '../transform/intents.ts';
import { getSelectedRow } from './references.ts';

const {
  APPOINTMENT_NEXT_CURR_ENTITY,
  DATE_ENTITY,
  DURATION_ENTITY,
  STOPWORDS_ENTITY,
  TIME_ENTITY,
  VK_PRONOUNS,
  VK_STANDARD_OBJECT_ENTITY,
} = BotEntity;
const dateAttributes = ['ActivityStartDate', 'StartTime', 'DueDate', 'EffectiveDate'];

/** Returns the time at which a record begins or is due. */
export const dateOf = (row: Row | undefined): number | undefined =>
  dateAttributes.map((name) => toInstant(row?.get(name))).find((time) => time > 0);

const APPOINTMENTS = 'appointments';
const planTypes: readonly string[] = [APPOINTMENTS, 'tasks'];
const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

export const toDay = (time: number): Period => ({
  startDate: new Date(time).setHours(0, 0, 0, 0),
  endDate: new Date(time).setHours(24, 0, 0, -1),
});

/**
 * Returns the day, or a part of it, that the last answer was about, as in "am I free on Tuesday". Undefined for longer
 * periods, and if the question was about other types than `resource`.
 */
function findAskedPeriod(resource?: string): Period | undefined {
  const isMeant = ({ response }: BotContext) => !resource || response.resource === resource;
  const [period] = Mentions.getInstance()
    .findAgenda(resource)
    .filter(isMeant)
    .flatMap(({ request }) => valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY));
  const [startDate, endDate] = isObject(period) ? [Number(period.startDate), Number(period.endDate)] : [];
  return startDate !== undefined && endDate !== undefined && endDate - startDate <= DAY
    ? { startDate, endDate }
    : undefined;
}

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

/**
 * Returns when a new appointment takes place if the user doesn't say its day: when they have just asked about, as in "am I
 * free on Tuesday at 10" and "book a visit then". After an appointment was saved, "and a call at 10" is on the same day.
 */
function findImpliedPeriod(answer: IBotResponse): Period | undefined {
  const { fullEntityMatches, meanings } = answer;
  const wordsOf = (...names: readonly string[]) =>
    names.flatMap((name) => fullEntityMatches[name] ?? []).map(({ originalString }) => originalString);
  const days = [DATE_ENTITY, DURATION_ENTITY].flatMap((name) => fullEntityMatches[name] ?? []);
  // "Am I free on Thursday at 2" > "book a visit then"
  const isThen = days.length > 0 && !findNamedDay() && days.every(({ value }) => isObject(value) && value.isOptional);
  if (days.length > 0 && !isThen) return undefined;
  const hasTime = wordsOf(TIME_ENTITY).length > 0;
  const isFurther =
    hasTime &&
    (meanings?.also ||
      wordsOf(STOPWORDS_ENTITY, VK_PRONOUNS).some((word) => isAnother(word.trim()) || isOfLastList(word.trim())));
  const row = isFurther && Mentions.getInstance().isJustSaved ? getSelectedRow() : undefined;
  const date = row?._getResourceName() === APPOINTMENTS ? dateOf(row) : undefined;
  if (date !== undefined) return toDay(date);
  const isNew = isCreation(answer);
  const types = (fullEntityMatches[VK_STANDARD_OBJECT_ENTITY] ?? []).map(({ value }) => value);
  const asked = isNew && types.includes(APPOINTMENTS) ? findAskedPeriod(APPOINTMENTS) : undefined;
  if (!asked) return undefined;
  // "In the afternoon" and "between 2 and 4" say when to begin, but "in the morning" doesn't.
  const isPart = !hasTime && asked.startDate > new Date(asked.startDate).setHours(0, 0, 0, 0);
  return isPart ? findFree(asked) : toDay(asked.startDate);
}

/**
 * Returns the time of a record on the day that the conversation is about: that of the last record or list with a date. After
 * a visit and a message to its contact, or other customers in its town, it's that of the visit. Undefined if a list has
 * several days. Only appointments and tasks have a day on which users plan others.
 */
export function findDayOfRecords(isPlan = false): number | undefined {
  const isMeant = (row: Row) => !isPlan || planTypes.includes(row._getResourceName());
  const answers = Mentions.getInstance().answers.map(({ contexts }) =>
    contexts
      .flatMap(rowsOf)
      .filter(isMeant)
      .flatMap((row) => dateOf(row) ?? []),
  );
  const dates = answers.findLast((each) => each.length > 0) ?? [];
  return new Set(dates.map((date) => new Date(date).setHours(0, 0, 0, 0))).size === 1 ? dates[0] : undefined;
}

/**
 * Returns the day that the last sentences have named, as in "log a call with Lucia, she's back on Monday". Undefined if an
 * answer was about another day ahead since.
 */
export function findNamedDay(): Period | undefined {
  const { day, since = [] } = Mentions.getInstance().namedDay ?? {};
  const isDated = (row: Row) => Number(dateOf(row)) > Date.now();
  const isOther = ({ how, contexts }: Mention) =>
    how === 'listed' || how === 'missing' || contexts.flatMap(rowsOf).some(isDated);
  return since.some(isOther) ? undefined : day;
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
    const asked = isFirst ? findAskedPeriod('appointments') : undefined;
    if (first && asked && asked.startDate > Date.now()) return addPeriod(answer, asked, first);
    const [match] = [TIME_ENTITY, VK_STANDARD_OBJECT_ENTITY].flatMap((name) => fullEntityMatches[name] ?? []);
    const period = match && findImpliedPeriod(answer);
    // After the last word, because the day of a "coffee" isn't a part of its name.
    const end = answer.query.length + 1;
    const place = match && { ...match, beginOffset: end, endOffset: end };
    return place && period && period.endDate > Date.now() ? addPeriod(answer, period, place) : answer;
  }
  const appointment = BotContextManager.getInstance().getContextRow(APPOINTMENTS);
  const asked = findAskedPeriod();
  // "Am I free on Thursday at 2" > "book a meeting with Eoin after that"
  const isPart = asked !== undefined && asked.endDate - asked.startDate < DAY / 2;
  const endOfAsked =
    isPart && Mentions.getInstance().missing.length > 0 ? Math.max(asked.endDate + 1, asked.startDate + HOUR) : 0;
  const endOfLast = endOfAsked || toInstant(appointment?.get('ActivityEndDate'));
  const end = isAfter(pronoun.originalString.trim()) ? endOfLast : 0;
  const isPlan = isNew && !textsOf(constructBotEntities(answer), VK_STANDARD_OBJECT_ENTITY).includes('callReports');
  const date = end || (findNamedDay() ?? asked)?.startDate || findDayOfRecords(isPlan);
  // "When did I last talk to Eoin" > "book a visit that day at five"
  const isOver = isPlan && date !== undefined && toDay(date).endDate < Date.now();
  if (date === undefined || isOver) return { ...answer, unknownWords: [pronoun.originalString] };
  const values = entityMatches[VK_PRONOUNS];
  const others = {
    entityMatches: { ...entityMatches, [VK_PRONOUNS]: Array.isArray(values) ? values.toSpliced(at, 1) : [] },
    fullEntityMatches: { ...fullEntityMatches, [VK_PRONOUNS]: pronouns.toSpliced(at, 1) },
  };
  return addPeriod({ ...answer, ...others }, end ? { startDate: end, endDate: end } : toDay(date), pronoun);
}
