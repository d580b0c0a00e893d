import { type model, util } from 'vkcore';
import { daysBetween, toLocalIso, toMoment } from '../shell/formatting/moments.ts';
import { isEmpty, noChoice, type Values } from './record.ts';
import { countOccurrences, findEndDate, isSet, type SeriesRule, weeklyLookupCodes } from './seriesRule.ts';
import { findSeriesZone, fromSeriesTime, toSeriesTime } from './seriesTime.ts';
import { readWholeDays } from './values/activityDates.ts';
import { isOver } from './values/activityTimes.ts';

/** Row of an appointment, with the values that lists and the calendar need. */
export interface AppointmentRow {
  readonly currentValues: Values;
  /** Earlier states. The first one is the server's. */
  readonly snapshots?: readonly Values[];
}

export const readMoment = (value: unknown): Date | undefined => {
  const moment = typeof value === 'string' && value ? toMoment(value) : undefined;
  return moment && !Number.isNaN(moment.getTime()) ? moment : undefined;
};

/** Whether a row is a series itself, not one of its appointments. */
export const isMaster = ({ currentValues }: AppointmentRow): boolean => currentValues.RecurRecType === 'S';

/** Whether an attribute of a series affects the times of its appointments. */
export const belongsToRule = (name: string) => /^(Recur|Activity(Start|End)Date)/.test(name);

export interface PlannedRule extends SeriesRule {
  readonly timeZone: string | undefined;
  readonly duration: number;
}

/** Returns the start of an appointment in the time of its series. */
export function readStart(appointment: Values, timeZone: string | undefined): Date {
  const { ActivityStartDate } = readWholeDays('appointments', appointment);
  return toSeriesTime(readMoment(ActivityStartDate) ?? new Date(Number.NaN), timeZone);
}

export function readRule(values: Values): PlannedRule {
  const { ActivityStartDate, ActivityEndDate, RecurFrequency } = readWholeDays('appointments', values);
  const [from, to] = [ActivityStartDate, ActivityEndDate].map(readMoment);
  const timeZone = findSeriesZone(values);
  return {
    values,
    timeZone,
    start: readStart(values, timeZone),
    duration: from && to ? util.getClockDuration(from, to) : 0,
    frequency: Math.max(1, Number(RecurFrequency) || 1),
  };
}

function moveToTimeOf(day: Date, time: Date): Date {
  const moved = new Date(day);
  moved.setHours(time.getHours(), time.getMinutes(), time.getSeconds());
  return moved;
}

/** Returns the times of an appointment that begins at this time of its series. */
export function toTimes({ values, timeZone, duration }: PlannedRule, seriesTime: Date): Values {
  const start = fromSeriesTime(seriesTime, timeZone);
  const end = util.addClockDuration(start, duration);
  const isWholeDay = readWholeDays('appointments', values).AllDayFlag === true;
  const write = (moment: Date) => `${isWholeDay ? toLocalIso(moment) : moment.toISOString().slice(0, 19)}+00:00`;
  return { ActivityStartDate: write(start), ActivityEndDate: write(end) };
}

/** Returns the nth appointment of a series. Undefined if the series ends before, or for positions below 1. */
export function findNth(rule: SeriesRule, position: number): Date | undefined {
  if (position < 1) return undefined;
  const { RecurNumberOfInstances: count, RecurEndDate } = rule.values;
  const start = findEndDate(rule, position);
  const lastDay = readMoment(RecurEndDate);
  const isTooLate = (count && position > Number(count)) || (lastDay && start && daysBetween(lastDay, start) > 0);
  return isTooLate ? undefined : start;
}

/**
 * Returns the starts of a series' appointments before `end`. Lists need this for new series, because only the server
 * creates their appointments. Empty for other appointments.
 */
export function findSeriesStarts(row: AppointmentRow, end: Date): readonly Date[] {
  if (!isMaster(row)) return [];
  const rule = readRule(row.currentValues);
  const starts: Date[] = [];
  for (let position = 1; ; position++) {
    const planned = findNth(rule, position);
    const start = planned && fromSeriesTime(planned, rule.timeZone);
    const previous = starts.at(-1);
    // An incomplete rule has the same time for all appointments.
    if (!start || !(start < end) || (previous && start <= previous)) return starts;
    starts.push(start);
  }
}

export const isRepeated = ({ RecurTypeCode: type }: Values) => !isEmpty(type) && type !== noChoice;

/** Finds the appointment of a series on this day. A series that no longer repeats keeps its first appointment. */
function findOnDay(rule: SeriesRule, day: Date): Date | undefined {
  const start = isRepeated(rule.values) ? findNth(rule, countOccurrences(rule, day) ?? 0) : rule.start;
  return start && daysBetween(start, day) === 0 ? start : undefined;
}

/** Series with the same rhythm have equally many appointments in each period. */
function describeRhythm({ values, frequency }: SeriesRule): string {
  const { RecurTypeCode: type, RecurEveryOptionFlag } = values;
  const weekdayCount = weeklyLookupCodes.filter((flag) => isSet(values[flag])).length;
  return JSON.stringify([
    type,
    frequency,
    type === 'WEEKLY' ? weekdayCount : type === 'DAILY' && isSet(RecurEveryOptionFlag),
  ]);
}

const haveSameRhythm = (one: SeriesRule, other: SeriesRule) => describeRhythm(one) === describeRhythm(other);

/** Returns the number of appointments in a series. Infinite if the series has no end. */
function countAll(rule: SeriesRule): number {
  const { RecurNumberOfInstances, RecurEndDate } = rule.values;
  const lastDay = readMoment(RecurEndDate);
  const count = Number(RecurNumberOfInstances) || (lastDay && countOccurrences(rule, lastDay));
  return count ?? Number.POSITIVE_INFINITY;
}

/** Whether a new rule keeps all appointments of a series, and only gives them other times. */
const keepsAll = (newRule: SeriesRule, oldRule: SeriesRule) =>
  haveSameRhythm(oldRule, newRule) && countAll(newRule) >= countAll(oldRule);

/** Returns how many appointments of a series are over. */
function countOver(rule: PlannedRule): number {
  const now = toSeriesTime(new Date(), rule.timeZone);
  const count = now < rule.start ? 0 : (countOccurrences(rule, now) ?? 0);
  const last = count > 0 ? findNth(rule, count) : undefined;
  const isLastAhead = last && !isOver({ ...rule.values, ...toTimes(rule, last) });
  return Math.min(isLastAhead ? count - 1 : count, countAll(rule));
}

/** Returns how many appointments of a series come before the one on this day. 0 if there is none on this day. */
function countBefore(rule: SeriesRule, day: Date): number {
  const position = day > rule.start ? (countOccurrences(rule, day) ?? 0) : 0;
  const start = findNth(rule, position);
  return start && daysBetween(start, day) === 0 ? position - 1 : 0;
}

/**
 * Returns by how many positions the appointments of a series move up in its new rule. This happens if the series begins
 * with another of its dates, so that all others stay where they are. It also happens if the series is moved by at least
 * one appointment: its next one then becomes the next one of the new rule.
 */
function findShift(oldRule: PlannedRule, newRule: PlannedRule): number {
  const [oldFirst, oldSecond] = [findNth(oldRule, 1), findNth(oldRule, 2)];
  const [newFirst, newSecond] = [findNth(newRule, 1), findNth(newRule, 2)];
  if (!oldFirst || !newFirst) return 0;
  const shift = countBefore(oldRule, newFirst) || -countBefore(newRule, oldFirst);
  if (shift !== 0) return shift;
  const [oldCount, newCount] = [countOver(oldRule), countOver(newRule)];
  const lastOver = oldCount > 0 ? findNth(oldRule, oldCount) : undefined;
  const isAhead = newFirst > toSeriesTime(new Date(), newRule.timeZone);
  const beginsAgain = isAhead && lastOver !== undefined && daysBetween(lastOver, newFirst) > 0;
  const isMovedFar = (oldSecond && newFirst >= oldSecond) || (newSecond && newSecond <= oldFirst) || beginsAgain;
  return isMovedFar ? oldCount - newCount : 0;
}

/**
 * Returns the times of a future appointment after the rule of its series has changed: the third appointment remains the
 * third, unless the series has another rhythm, begins with another of its dates, or is moved far. Appointments that the
 * user has moved keep their times. If the device doesn't know the rule, the day stays the same. Undefined if the series
 * no longer includes the appointment.
 */
export function findNewTimes(appointment: Values, oldRule: PlannedRule, newRule: PlannedRule): Values | undefined {
  const oldStart = readStart(appointment, oldRule.timeZone);
  const position = countOccurrences(oldRule, oldStart);
  let start: Date | undefined;
  if (position === undefined) {
    start = moveToTimeOf(oldStart, newRule.start);
  } else if (findEndDate(oldRule, position)?.getTime() !== oldStart.getTime()) {
    const isWithin = ({ values, start: first }: PlannedRule) =>
      daysBetween(isRepeated(values) ? (readMoment(values.RecurEndDate) ?? oldStart) : first, oldStart) <= 0;
    const isKept = keepsAll(newRule, oldRule) || !isWithin(oldRule) || isWithin(newRule);
    return isKept ? {} : undefined;
  } else {
    start = haveSameRhythm(oldRule, newRule)
      ? findNth(newRule, position - findShift(oldRule, newRule))
      : findOnDay(newRule, oldStart);
  }
  if (!start || start < newRule.start) return undefined;
  return fromSeriesTime(start, newRule.timeZone).getTime() > Date.now() ? toTimes(newRule, start) : {};
}

/** Returns the times of a series' first appointment. Undefined if the series has the same times. */
export function findFirstTimes(row: AppointmentRow): Values | undefined {
  const rule = isMaster(row) ? readRule(row.currentValues) : undefined;
  const start = rule && findNth(rule, 1);
  return start && start.getTime() !== rule.start.getTime() ? toTimes(rule, start) : undefined;
}

/** Returns the times of a series' last appointment that begins by the end of this day. */
function findTimesOn(row: AppointmentRow, day: string): Values | undefined {
  const end = toMoment(day);
  end.setDate(end.getDate() + 1);
  const start = findSeriesStarts(row, end).at(-1);
  if (!start) return undefined;
  const rule = readRule(row.currentValues);
  return toTimes(rule, toSeriesTime(start, rule.timeZone));
}

/**
 * Returns a series as its page shows it: with the times of its appointment on this day. By default, of its first one,
 * which can be on a later day than the start of the series.
 */
export function showTimesOn(row: model.Row, day: string | undefined): model.Row {
  const times = (day && findTimesOn(row, day)) || findFirstTimes(row);
  if (!times) return row;
  const shown = row.copy();
  Object.assign(shown.currentValues, times);
  return shown;
}
