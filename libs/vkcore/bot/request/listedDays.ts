import dayjs from 'dayjs';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { type BotContext, Mentions, rowsOf } from '../context/mentions.ts';
import type { EntityValue, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { constructBotEntities, isWithin, matchesOf, valuesOf } from '../language/entities.ts';
import { isNext, isOfLastList } from '../language/pronouns.ts';
import { findDay } from '../language/recordDays.ts';
import { intentOf, isCreation, isFilter, isSearch } from '../transform/intents.ts';
import {
  dateOf,
  findNamedDay,
  findPlannedDay,
  findPlannedPeriod,
  findThatDay,
  planTypes,
  toDay,
} from './plannedDay.ts';
import { getSelectedRow } from './references.ts';

const {
  DATE_ENTITY,
  DURATION_ENTITY,
  NEW_VALUE_ENTITY,
  STOPWORDS_ENTITY,
  TIME_ENTITY,
  VK_PRONOUNS,
  VK_STANDARD_OBJECT_ENTITY,
} = BotEntity;

interface Period {
  readonly startDate: number;
  readonly endDate: number;
  /** The week that the user has asked about before, if this is one of its days. */
  readonly week?: unknown;
}

const isPeriod = (value: unknown): value is Period =>
  isObject(value) && typeof value.startDate === 'number' && typeof value.endDate === 'number';

const units = ['day', 'week', 'month'] as const;
const MINUTE = 60 * 1000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/**
 * Returns the first such day in a period, or the next one if that includes today. A Sunday comes every week, "the 3rd"
 * every month, and a time of day every day: in a list of several days, that can be any of them. Prefers days on which the
 * list has a record.
 */
function moveInto(value: EntityValue, asked: Period, daysOfRecords: readonly number[]): EntityValue {
  if (!isObject(value) || !isPeriod(value)) return value;
  const unit = units.find((each) => each === value.repeats);
  // After "next week" and "and on Friday", "what about Monday" is in the same week.
  const period = (unit === 'week' && getWeek(asked)) || asked;
  if (!unit || (unit === 'day' && period.endDate - period.startDate > DAY)) return value;
  const moveAfter = (time: number) => {
    const [earliest, day] = [time, value.startDate].map((each) => dayjs(each).startOf('day'));
    const distance = Math.ceil(earliest?.diff(day, unit, true) ?? 0);
    const [startDate = 0, endDate = 0] = [value.startDate, value.endDate].map((each) =>
      dayjs(each).add(distance, unit).valueOf(),
    );
    return { startDate, endDate, date: startDate, past: undefined, week: getWeek(period) };
  };
  // After February 13, "the 12th" is also in February.
  const range = unit === 'month' ? unit : 'day';
  const firstTime = dayjs(period.startDate).startOf(range).valueOf();
  const lastTime = dayjs(period.endDate).endOf(range).valueOf();
  const moved = [Math.max(firstTime, Date.now()), firstTime].map(moveAfter);
  const listed = daysOfRecords
    .map(moveAfter)
    .filter(({ startDate }, index) => dayjs(startDate).isSame(daysOfRecords[index], 'day'));
  const ofRecord = listed.find(({ endDate }) => endDate > Date.now()) ?? listed[0];
  if (ofRecord) return { ...value, ...ofRecord };
  // In the afternoon, after "what do I have today", "in the morning" is tomorrow.
  const isOver = (endDate: number) => unit === 'day' && endDate < Date.now() && lastTime > Date.now();
  const inPeriod = moved.find(({ startDate, endDate }) => startDate <= lastTime && !isOver(endDate));
  if (inPeriod || unit !== 'week' || lastTime - firstTime >= DAY) return { ...value, ...inPeriod };
  // After "what's on on the 25th", a Monday, "and on Wednesday" is the 27th. After "what did I do yesterday", it's over.
  const spoken = lastTime < Date.now() && isPeriod(value.past) ? value.past : value;
  const near = findDay(dayjs(spoken.startDate), dayjs(firstTime), unit)?.valueOf();
  const isFarAway = firstTime - Date.now() > 7 * DAY;
  return { ...value, ...moveAfter(near ?? (isFarAway ? firstTime : spoken.startDate)) };
}

const lengths = { day: 1, week: 7, month: 31 };

/** Returns the start of the day, month, or week from Monday. */
function startOf(unit: (typeof units)[number], time: number) {
  const day = dayjs(time).startOf(unit === 'month' ? unit : 'day');
  return unit === 'week' ? day.subtract((day.day() + 6) % 7, 'day') : day;
}

/** Returns the unit of a period that is a whole day, week or month. */
function findUnit(period: Period): (typeof units)[number] | undefined {
  const days = (period.endDate - period.startDate) / DAY;
  return units.find((unit) => days > lengths[unit] - 4 && days < lengths[unit] + 0.1);
}

/** Returns the week that the user has asked about, also if they have asked about one of its days since. */
const getWeek = (period: Period): Period | undefined =>
  isPeriod(period.week) ? period.week : findUnit(period) === 'week' ? period : undefined;

/** Returns the rest of a day before or after the selected appointment, or the hours that the user has asked about. */
function findRestOfDay(side: unknown, period: Period | undefined): Period | undefined {
  const row = getSelectedRow();
  const [start, end] = ['ActivityStartDate', 'ActivityEndDate'].map((name) => toInstant(row?.get(name)));
  const hours = start && end ? { startDate: start, endDate: end - 1 } : period;
  if (!hours || hours.endDate - hours.startDate > DAY / 2) return undefined;
  const [startDate, endDate] = [hours.startDate, hours.endDate + 1];
  return side === 'before'
    ? { startDate: dayjs(startDate).startOf('day').valueOf(), endDate: startDate - 1 }
    : { startDate: endDate, endDate: dayjs(startDate).endOf('day').valueOf() };
}

/**
 * Returns the day, week or month before or after a period, which can't be longer. "The Monday after" is the next one, "that
 * Monday" can be the day itself, and "before that" is on the same day.
 */
function findBeside(value: EntityValue, period: Period | undefined): EntityValue | undefined {
  if (!isObject(value) || !isObject(value.fromList)) return value;
  const { count, unit, weekday, side } = value.fromList;
  if (side) {
    const rest = findRestOfDay(side, period);
    return rest && { ...value, ...rest };
  }
  if (period && weekday !== undefined) {
    const isSame = count === 0;
    const last = dayjs(isSame ? period.startDate : period.endDate).startOf('day');
    const days = (Number(weekday) - ((last.day() + 6) % 7) + 7) % 7 || (isSame ? 0 : 7);
    const day = last.add(days, 'day');
    return {
      ...value,
      startDate: day.valueOf(),
      endDate: day.endOf('day').valueOf(),
      repeats: undefined,
      past: undefined,
    };
  }
  const name = units.find((each) => each === unit);
  const listed = period && findUnit(period);
  if (!period || !name || !listed || units.indexOf(listed) > units.indexOf(name)) return undefined;
  const startDate = startOf(name, period.startDate).add(Number(count), name);
  const endDate = startDate.add(1, name).valueOf() - 1;
  return { ...value, startDate: startDate.valueOf(), endDate, past: undefined };
}

/** Returns the days and periods of the last answer with lists, even if they are empty. */
function getListedDays(): readonly EntityValue[] {
  const { lists, missing } = Mentions.getInstance();
  const answered = missing.length > 0 ? missing : lists;
  return answered.flatMap(({ request }) => valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY));
}

export const hasListedDays = (): boolean => getListedDays().length > 0;

/** Whether the selected record, if there is one, takes place on the days of the last answer. */
function isSelectedOn(period: EntityValue | undefined): boolean {
  const row = getSelectedRow();
  const date = dateOf(row) ?? 0;
  return !row || (isPeriod(period) && period.startDate <= date && date <= period.endDate);
}

/** Whether the conversation is still about the days of the last answer with lists. */
export const isAboutListedDays = (): boolean => hasListedDays() && isSelectedOn(getListedDays()[0]);

/** Whether the last answer was about days that are over. */
export const areListedDaysOver = (): boolean =>
  hasListedDays() && getListedDays().every((days) => isPeriod(days) && days.endDate < Date.now());

/** Whether days depend on those that the conversation is about: "the day after", "in the afternoon" */
const isRelative = (value: EntityValue): boolean =>
  isObject(value) && (value.fromList !== undefined || value.isOfLastDays === true);

/**
 * After "what's on next week", "am I free on Friday" and "book a visit on Friday" are about its Friday, and after February,
 * "the 12th" is in February.
 */
function isInPeriodAhead(answer: IBotResponse, period: Period): boolean {
  const values = constructBotEntities(answer);
  const starts: Readonly<Record<string, number | undefined>> = {
    week: getWeek(period)?.startDate,
    month: startOf('month', period.startDate).valueOf(),
  };
  const isAhead = (value: EntityValue) =>
    isObject(value) && Number(value.startDate) > Date.now() && (starts[String(value.repeats)] ?? 0) > Date.now();
  const types = valuesOf(values, VK_STANDARD_OBJECT_ENTITY);
  const days = valuesOf(values, DATE_ENTITY, DURATION_ENTITY);
  // A new reminder for Friday can be one to prepare that week, but "the 8th" is in the same month.
  const isWeekday = days.some((value) => isObject(value) && value.repeats === 'week');
  const isAgenda = types.includes('appointments') || (types.includes('tasks') && !(isCreation(answer) && isWeekday));
  const isMeant = isSearch(answer) || isCreation(answer);
  return isMeant && isAgenda && days.some(isAhead);
}

/**
 * After an appointment on February 12, "what else is on on the 12th" is about its day, and "remind me on the 8th" about the
 * last such day before it. After a visit was booked for next Thursday, "what's on on Thursday" is about the day of the visit.
 */
function findSelectedDay(answer: IBotResponse): Period | undefined {
  const values = constructBotEntities(answer);
  const start = dayjs(dateOf(getSelectedRow())).startOf('day');
  const isReminder =
    isCreation(answer) &&
    valuesOf(values, VK_STANDARD_OBJECT_ENTITY).includes('tasks') &&
    getSelectedRow()?._getResourceName() === 'appointments';
  const isSame = (value: EntityValue) => {
    if (!isPeriod(value) || !isObject(value)) return false;
    if (value.repeats !== 'month') return false;
    const date = dayjs(value.startDate).date();
    return isReminder ? date <= start.date() : date === start.date();
  };
  const days = valuesOf(values, DATE_ENTITY, DURATION_ENTITY);
  const planned = isCreation(answer) ? undefined : findPlannedDay();
  const isPlanned = (value: EntityValue) =>
    isObject(value) &&
    value.repeats === 'week' &&
    dayjs(Number(value.startDate)).day() === dayjs(planned?.startDate).day();
  if (planned && days.some(isPlanned)) return { ...toDay(planned.startDate), week: toDay(planned.startDate) };
  const isNamed = days.some(isSame);
  const day = { startDate: start.valueOf(), endDate: start.endOf('day').valueOf() };
  return isNamed && getSelectedRow() ? { ...day, week: day } : undefined;
}

const isDeal = (type = ''): boolean => ['opportunities', 'leads'].includes(type);

/** Whether the last question was on which day a new appointment is. */
const isDayAsked = (): boolean =>
  BotConversationHandler.getInstance().getLastConversation()?.question === BotUserActionType.DISPLAY_MESSAGE;

/** Returns the period of the last list if the user only says more about it. */
function findListedPeriod(answer: IBotResponse): Period | undefined {
  const { lists, missing } = Mentions.getInstance();
  const selected = getSelectedRow()?.getUniqueKey();
  const isOnlyOne = ({ response }: BotContext) => {
    const [only, other] = response.getRows()?.rows ?? [];
    return !other && only?.getUniqueKey() === selected;
  };
  const values = constructBotEntities(answer);
  const [period] = getListedDays();
  // After "next week" and "the one in Westport", "and on Friday" is still next week.
  const isOther = missing.length === 0 && !isSelectedOn(period) && !lists.some(isOnlyOne);
  // A question can interrupt another one.
  const isInConversation = BotConversationHandler.getInstance().isInConversation();
  if (isInConversation && !isSearch(answer)) return undefined;
  if (valuesOf(values, DATE_ENTITY, DURATION_ENTITY).some(isRelative)) {
    const ofRecords = isOther || !isPeriod(period) ? findThatDay(isCreation(answer)) : undefined;
    return ofRecords ?? (isPeriod(period) ? period : undefined);
  }
  const asked = isPeriod(period) ? period : findSelectedDay(answer);
  // The month in which deals close isn't the one in which the user plans visits.
  const areDeals =
    isPeriod(period) && (missing.length > 0 ? missing : lists).every(({ response }) => isDeal(response.resource));
  // Calls, reports and messages don't change the week that the user plans.
  const isOtherDay = isOther && planTypes.includes(getSelectedRow()?._getResourceName() ?? '');
  if (asked && !areDeals && !(isOtherDay && isPeriod(period)) && isInPeriodAhead(answer, asked)) return asked;
  // "The 1 o'clock"
  const isStart = valuesOf(values, DURATION_ENTITY).some((value) => isObject(value) && value.isStart);
  const isOne = matchesOf(values, VK_PRONOUNS).some(({ originalString }) => isOfLastList(originalString.trim()));
  // "What's on next Wednesday" > "call Eoin" > "log it: he can't come" > "cancel the one at 12"
  if (isOther && isOne && isStart && !isInConversation) return findPlannedDay();
  if (isOther || isInConversation) return undefined;
  const isLimit = isFilter(answer) || ['REPLY', 'SELECT'].includes(intentOf(answer));
  return isPeriod(period) && (isLimit || isOne || isStart) ? period : undefined;
}

/** Returns the days of the records that "the one on Wednesday" can mean. "Book one on Wednesday" means none of them. */
function getDaysOfRecords(answer: IBotResponse): readonly number[] {
  const words = matchesOf(constructBotEntities(answer), VK_PRONOUNS, STOPWORDS_ENTITY);
  const isOne = words.some(({ originalString }) => isOfLastList(originalString.trim()));
  if (!isOne || isCreation(answer)) return [];
  return Mentions.getInstance().lists.flatMap((list) => rowsOf(list).flatMap((row) => dateOf(row) ?? []));
}

/** Moves days into a period. In "move the one on Wednesday to Thursday", the second one depends on the record. */
function moveAll(
  values: readonly EntityValue[],
  matches: readonly FullMatch[],
  period: Period,
  answer: IBotResponse,
): EntityValue[] {
  // "Make it Tuesday" answers the question which day.
  const newValues = isDayAsked() ? [] : matchesOf(constructBotEntities(answer), NEW_VALUE_ENTITY);
  const isNew = (index: number) => matches.slice(index, index + 1).some((match) => isWithin(match, newValues));
  const daysOfRecords = getDaysOfRecords(answer);
  return values.map((value, index) => (isNew(index) ? value : moveInto(value, period, daysOfRecords)));
}

/** After "tasks due this week", "and next" and "the one after" are next week, unless the user has chosen one of the tasks. */
export function nameNextPeriod(answer: IBotResponse): IBotResponse {
  const { entityMatches, fullEntityMatches } = answer;
  const { [STOPWORDS_ENTITY]: _, ...matches } = fullEntityMatches;
  const [pronoun, other] = Object.values(matches).flat();
  const [period] = getListedDays();
  const unit = isPeriod(period) ? findUnit(period) : undefined;
  const isChosen = getSelectedRow() !== undefined || BotConversationHandler.getInstance().isInConversation();
  if (!pronoun || other || !isNext(pronoun.originalString.trim()) || !unit || unit === 'day' || isChosen) return answer;
  const value = { ...pronoun, entityName: DURATION_ENTITY, startDate: 0, endDate: 0, fromList: { count: 1, unit } };
  return {
    ...answer,
    intentMatches: { summary: [{ score: 1, intent: 'Filter Sales Records' }] },
    entityMatches: { ...entityMatches, [VK_PRONOUNS]: [], [DURATION_ENTITY]: [value] },
    fullEntityMatches: {
      ...fullEntityMatches,
      [VK_PRONOUNS]: [],
      [DURATION_ENTITY]: [{ ...pronoun, entityName: DURATION_ENTITY, value, primaryLanguageValue: value }],
    },
  };
}

/** After "am I free at 2 on Friday", "and at 3" asks the same about another time of that day. */
export function nameNextTime(answer: IBotResponse): IBotResponse {
  const { [STOPWORDS_ENTITY]: _, ...matches } = answer.fullEntityMatches;
  const [match, other] = Object.values(matches).flat();
  const [period] = getListedDays();
  const isMoment = isPeriod(period) && period.endDate - period.startDate < HOUR;
  const isMeant = match?.entityName === TIME_ENTITY && !other && intentOf(answer) === 'REPLY';
  if (!isMeant || !isMoment || !isObject(match.value) || BotConversationHandler.getInstance().isInConversation())
    return answer;
  const time = dayjs(Number(match.value.date));
  const startDate = dayjs(period.startDate).hour(time.hour()).minute(time.minute()).valueOf();
  const value = { ...match.value, entityName: DURATION_ENTITY, startDate, endDate: startDate + MINUTE - 1 };
  return {
    ...answer,
    intentMatches: { summary: [{ score: 1, intent: 'Filter Sales Records' }] },
    entityMatches: { ...answer.entityMatches, [TIME_ENTITY]: [], [DURATION_ENTITY]: [value] },
    fullEntityMatches: {
      ...answer.fullEntityMatches,
      [TIME_ENTITY]: [],
      [DURATION_ENTITY]: [{ ...match, entityName: DURATION_ENTITY, value, primaryLanguageValue: value }],
    },
  };
}

/** Whether the user means the day that the conversation is about, as in "what's on then". */
const isSameDayAsBefore = (value: EntityValue): boolean =>
  isObject(value) && isObject(value.fromList) && value.fromList.count === 0 && value.fromList.unit === 'day';

const withoutEntity = (answer: IBotResponse, name: string): IBotResponse => ({
  ...answer,
  entityMatches: { ...answer.entityMatches, [name]: [] },
  fullEntityMatches: { ...answer.fullEntityMatches, [name]: [] },
});

/**
 * Moves days into the period of the last list: after "appointments next week", "the one on Sunday" isn't tomorrow, and "the
 * week after" isn't next week.
 */
export function toListedDays(answer: IBotResponse): IBotResponse {
  const isThen = valuesOf(constructBotEntities(answer), DATE_ENTITY, DURATION_ENTITY).some(isSameDayAsBefore);
  // "He decides next week" > "remind me to ask him then" is on Monday.
  const days = isThen ? findNamedDay() : undefined;
  const named = days && isCreation(answer) ? toDay(days.startDate) : days;
  // "What's on next week" > "book a visit at 9" > "on Tuesday"
  const period = named ?? (isDayAsked() ? findPlannedPeriod(true) : findListedPeriod(answer));
  // A deal's date is when it closes, so "remind me to call her then" has no day.
  const isUnplanned = !named && isDeal(getSelectedRow()?._getResourceName());
  const entityMatches = { ...answer.entityMatches };
  // After "when did I last see Aoife", nothing can be due "the day before".
  const types = valuesOf(constructBotEntities(answer), VK_STANDARD_OBJECT_ENTITY);
  const isPlan = isCreation(answer) && !types.includes('callReports');
  for (const name of [DATE_ENTITY, DURATION_ENTITY]) {
    const values = entityMatches[name];
    if (!Array.isArray(values)) continue;
    const found = values.map((value: EntityValue) => {
      const day = findBeside(value, period);
      return isPlan && isRelative(value) && isPeriod(day) && day.endDate < Date.now() ? undefined : day;
    });
    const isFiller = values.some((value: EntityValue) => isObject(value) && value.isOptional === true);
    if (isFiller && (found.includes(undefined) || isUnplanned)) return withoutEntity(answer, name);
    if (found.includes(undefined))
      return {
        ...answer,
        unknownWords: matchesOf(constructBotEntities(answer), name).map((match) => match.originalString),
      };
    const days = found.filter((value) => value !== undefined);
    entityMatches[name] = period ? moveAll(days, matchesOf(constructBotEntities(answer), name), period, answer) : days;
  }
  return { ...answer, entityMatches };
}
