import { daysBetween } from '../shell/formatting/moments.ts';
import type { Values } from './record.ts';

/*
 * Calculates the end of a series of appointments from their number, and the other way around. All days are local.
 * Appointments keep their local time when summer time begins or ends.
 */

/** Companies and layouts use different values for flags. */
export const isSet = (flag: unknown) => flag === true || flag === 'true' || flag === 'Y';

const months = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];

/** Returns the month's index, from 0 to 11, for its number or English name. */
export function monthOf(code: unknown): number | undefined {
  const text = String(code ?? '').toUpperCase();
  const index = /^\d+$/.test(text) ? Number(text) - 1 : months.indexOf(text.slice(0, 3));
  return months[index] ? index : undefined;
}

/** In the order of `Date.getDay()`, starting with Sunday. */
export const weeklyLookupCodes = [
  'RecurSunFlag',
  'RecurMonFlag',
  'RecurTueFlag',
  'RecurWedFlag',
  'RecurThuFlag',
  'RecurFriFlag',
  'RecurSatFlag',
] as const;

export const weekdayCodes = ['SUNDAY', 'MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'] as const;
const patternCodes: readonly unknown[] = ['FIRST', 'SECOND', 'THIRD', 'FOURTH'];

/**
 * Maximum number of appointments in a series. Nobody plans further ahead, and longer calculations would block the
 * phone.
 */
const maxOccurrences = 9999;

export const daysIn = (year: number, month: number): number => new Date(year, month + 1, 0).getDate();

const isWeekend = (weekday: number) => weekday === 0 || weekday === 6;

/** If the month doesn't have this day, returns the last day of the month. */
function moveTo(moment: Date, year: number, month: number, day: number): Date {
  const [wholeYear, monthOfYear] = [year + Math.floor(month / 12), ((month % 12) + 12) % 12];
  const moved = new Date(moment);
  moved.setFullYear(wholeYear, monthOfYear, Math.min(day, daysIn(wholeYear, monthOfYear)));
  return moved;
}

function addDays(moment: Date, days: number): Date {
  const moved = new Date(moment);
  moved.setDate(moved.getDate() + days);
  return moved;
}

const startOfDay = (moment: Date) => new Date(moment.getFullYear(), moment.getMonth(), moment.getDate());

/**
 * Returns the day of a month for a pattern such as "the second Tuesday". Any pattern other than "FIRST" to "FOURTH"
 * means the last such day.
 */
export function getDateBasedOnPattern(year: number, month: number, pattern: unknown, weekday: unknown): number {
  const isMatch = (day: number) => {
    const weekdayIndex = new Date(year, month, day).getDay();
    if (weekday === 'DAY') return true;
    if (weekday === 'WEEKDAY') return !isWeekend(weekdayIndex);
    if (weekday === 'WEEKENDDAY') return isWeekend(weekdayIndex);
    return weekdayCodes[weekdayIndex] === weekday;
  };
  const days = Array.from({ length: daysIn(year, month) }, (_, index) => index + 1).filter(isMatch);
  return days.at(patternCodes.indexOf(pattern)) ?? 1;
}

export interface SeriesRule {
  readonly values: Values;
  readonly start: Date;
  /** Interval in days, weeks, months or years. */
  readonly frequency: number;
}

const isPattern = ({ RecurDay, RecurPattern }: Values) => !RecurDay && Boolean(RecurPattern);

/** Returns the day that the rule describes, in the month that is this number of months after the start. */
function findDayInMonth({ values, start }: SeriesRule, months: number): Date {
  const month = start.getMonth() + months;
  const first = moveTo(start, start.getFullYear(), month, 1);
  const day = isPattern(values)
    ? getDateBasedOnPattern(first.getFullYear(), first.getMonth(), values.RecurPattern, values.RecurWeekday)
    : Number.parseInt(String(values.RecurDay), 10);
  return moveTo(start, start.getFullYear(), month, day);
}

/** Returns the number of months from the start to the month of a yearly series. May be negative. */
const monthsToYearly = ({ values, start }: SeriesRule) =>
  (monthOf(values.RecurMonth) ?? start.getMonth()) - start.getMonth();

/**
 * Finds the nth appointment of a monthly or yearly series. The first month counts only if its day isn't before the
 * start.
 */
function findNth(rule: SeriesRule, count: number, first: number, step: number): Date {
  const roundsAfterFirst = count - (findDayInMonth(rule, first) >= rule.start ? 1 : 0);
  return findDayInMonth(rule, first + roundsAfterFirst * step);
}

export const getOnThisDayEveryMonth = (rule: SeriesRule, count: number): Date =>
  rule.values.RecurPattern && rule.values.RecurWeekday ? findNth(rule, count, 0, rule.frequency) : rule.start;

export const getOnThisDayEveryYear = (rule: SeriesRule, count: number): Date =>
  rule.values.RecurPattern && rule.values.RecurWeekday && rule.values.RecurMonth
    ? findNth(rule, count, monthsToYearly(rule), 12 * rule.frequency)
    : rule.start;

export const getSpecificDateOfTheYear = (rule: SeriesRule, count: number): Date =>
  rule.values.RecurDay && rule.values.RecurMonth
    ? findNth(rule, count, monthsToYearly(rule), 12 * rule.frequency)
    : rule.start;

export function addWeeklySpecifiedDays({ values, start, frequency }: SeriesRule, count: number): Date {
  if (!weeklyLookupCodes.some((flag) => isSet(values[flag]))) return start;
  let remaining = count;
  let days = 0;
  for (let weekday = start.getDay(); remaining > 0; weekday = (weekday + 1) % 7) {
    // Skipped weeks come between Saturday and Sunday.
    if (weekday === 0 && days > 0) days += 7 * (frequency - 1);
    if (isSet(values[weeklyLookupCodes[weekday] ?? ''])) remaining--;
    days++;
  }
  return addDays(start, days - 1);
}

function findNthWeekday(start: Date, count: number): Date {
  const daysToFirst = [1, 0, 0, 0, 0, 0, 2][start.getDay()] ?? 0;
  const first = addDays(start, daysToFirst);
  const sinceMonday = first.getDay() - 1 + count - 1;
  return addDays(first, count - 1 + 2 * Math.floor(sinceMonday / 5));
}

/**
 * Returns the time of the last appointment of a series with this many appointments. Undefined if the rule has no known
 * type, or no valid start.
 */
export function findEndDate(rule: SeriesRule, requestedCount: number): Date | undefined {
  const { values, start, frequency } = rule;
  if (Number.isNaN(start.getTime())) return undefined;
  const count = Math.min(Math.max(1, requestedCount), maxOccurrences);
  switch (values.RecurTypeCode) {
    case 'DAILY':
      return isSet(values.RecurEveryOptionFlag)
        ? addDays(start, (count - 1) * frequency)
        : findNthWeekday(start, count);
    case 'WEEKLY':
      return addWeeklySpecifiedDays(rule, count);
    case 'MONTHLY':
      if (isPattern(values)) return getOnThisDayEveryMonth(rule, count);
      return values.RecurDay ? findNth(rule, count, 0, frequency) : start;
    case 'YEARLY':
      return isPattern(values) ? getOnThisDayEveryYear(rule, count) : getSpecificDateOfTheYear(rule, count);
    default:
      return undefined;
  }
}

/** Counts the appointments of a weekly series. Leaves out the weeks that the series skips. */
export function countWeeks({ values, start, frequency }: SeriesRule, end: Date): number {
  const count = (from: number, to: number) =>
    weeklyLookupCodes.slice(from, to + 1).filter((flag) => isSet(values[flag])).length;
  const weeks = Math.floor((daysBetween(start, end) + start.getDay()) / 7);
  if (weeks === 0) return count(start.getDay(), end.getDay());
  const weeksBetween = Math.floor((weeks - 1) / frequency);
  return count(start.getDay(), 6) + weeksBetween * count(0, 6) + (weeks % frequency === 0 ? count(0, end.getDay()) : 0);
}

function countWeekdays(start: Date, end: Date): number {
  const days = daysBetween(start, end) + 1;
  const remainingWeekdays = Array.from({ length: days % 7 }, (_, index) => (start.getDay() + index) % 7);
  return Math.floor(days / 7) * 5 + remainingWeekdays.filter((weekday) => !isWeekend(weekday)).length;
}

/**
 * Counts the appointments of a monthly or yearly series. `first` is the first possible month, relative to the start.
 */
function countMonths(rule: SeriesRule, end: Date, first: number, step: number): number {
  const months = (end.getFullYear() - rule.start.getFullYear()) * 12 + end.getMonth() - rule.start.getMonth();
  const steps = Math.floor((months - first) / step);
  if (steps < 0) return 0;
  const startsTooEarly = findDayInMonth(rule, first) < rule.start;
  const endsTooLate = findDayInMonth(rule, first + steps * step) > end;
  return Math.max(0, steps + 1 - (startsTooEarly ? 1 : 0) - (endsTooLate ? 1 : 0));
}

/** Returns the number of appointments up to a day. Undefined if the rule has no known type. */
export function countOccurrences(
  { values, start: startTime, frequency }: SeriesRule,
  endTime: Date,
): number | undefined {
  const [start, end] = [startOfDay(startTime), startOfDay(endTime)];
  const rule = { values, start, frequency };
  switch (values.RecurTypeCode) {
    case 'DAILY':
      return isSet(values.RecurEveryOptionFlag)
        ? Math.floor(daysBetween(start, end) / frequency) + 1
        : countWeekdays(start, end);
    case 'WEEKLY':
      return countWeeks(rule, end);
    case 'MONTHLY':
      return countMonths(rule, end, 0, frequency);
    case 'YEARLY':
      return countMonths(rule, end, monthsToYearly(rule), 12 * frequency);
    default:
      return undefined;
  }
}
