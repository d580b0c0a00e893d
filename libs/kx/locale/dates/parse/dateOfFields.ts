import type { CalendarDates } from './calendarDates.ts';
import { checkRange, weekdayMismatch } from './parseErrors.ts';
import type { ReadFields } from './reading.ts';

/** Two digits stand for a year of the century that begins with `start`; every other year stays. */
export function _expandYear(year: number, start: number): number {
  if (year >= 100) return year;
  const inCentury = Math.floor(start / 100) * 100 + year;
  return inCentury < start ? inCentury + 100 : inCentury;
}

/** The day that a text names. What it leaves out is taken from today. Days count from 1970-01-01. */
export function dayOfFields(
  { year: typedYear, month: typedMonth, day: typedDay, weekday }: ReadFields,
  calendar: CalendarDates,
  today: number,
  twoDigitYearStart: number,
): number {
  const now = calendar.dateOf(today);
  const centuryStart = calendar.dateOf(new Date(0).setUTCFullYear(twoDigitYearStart) / 86_400_000).year;
  const year = typedYear === undefined ? now.year : _expandYear(typedYear, centuryStart);
  checkRange('year', year, ...calendar.years);
  const month = typedMonth ?? now.month;
  const firstDay = calendar.startOf(year, month);
  const days = calendar.startOf(year, month + 1) - firstDay;
  const day = typedDay ?? (typedMonth === undefined ? Math.min(now.day, days) : 1);
  checkRange('day', day, 1, days);
  const found = firstDay + day - 1;
  // The first of January 1970 was a Thursday.
  if (weekday && weekday.index !== (((found + 4) % 7) + 7) % 7) throw weekdayMismatch(weekday.name, day);
  return found;
}
