import type { CalendarNode } from '../../data/localeElements.ts';
import type { CalendarDates } from './calendarDates.ts';
import { checkRange, weekdayMismatch } from './parseErrors.ts';
import type { ReadFields } from './reading.ts';

const oneDay = 86_400_000;

/** Expands a two-digit year to a year in the hundred years from `start`. Other years don't change. */
export function _expandYear(year: number, start: number): number {
  if (year >= 100) return year;
  const inCentury = Math.floor(start / 100) * 100 + year;
  return inCentury < start ? inCentury + 100 : inCentury;
}

/**
 * Returns the day of a parsed date, counted from 1970-01-01. A missing year or month is the current one. A missing day
 * is today's, or 1 if the month was typed.
 */
export function dayOfFields(
  { year: typedYear, month: typedMonth, day: typedDay }: ReadFields,
  calendar: CalendarDates,
  today: number,
  twoDigitYearStart: number,
): number {
  const now = calendar.dateOf(today);
  const centuryStart = calendar.dateOf(new Date(0).setUTCFullYear(twoDigitYearStart) / oneDay).year;
  const year = typedYear === undefined ? now.year : _expandYear(typedYear, centuryStart);
  checkRange('year', year, ...calendar.years);
  const month = typedMonth ?? now.month;
  const firstDay = calendar.startOf(year, month);
  const daysInMonth = calendar.startOf(year, month + 1) - firstDay;
  const day = typedDay ?? (typedMonth === undefined ? Math.min(now.day, daysInMonth) : 1);
  checkRange('day', day, 1, daysInMonth);
  return firstDay + day - 1;
}

/** `weekday` is the typed weekday, if any, from 0 for Sunday. */
export function checkWeekday(
  weekday: number | undefined,
  day: number,
  calendar: CalendarDates,
  names: CalendarNode,
): void {
  if (weekday === undefined || weekday === new Date(day * oneDay).getUTCDay()) return;
  throw weekdayMismatch(Object.values(names.days.format.wide)[weekday] ?? '', calendar.dateOf(day).day);
}
