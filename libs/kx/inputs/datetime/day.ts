import { _dateTime } from '../../locale/iso/dateTimeFields.ts';
import { _getDaysInMonth } from '../../locale/iso/isoText.ts';
import { padZeros } from '../../locale/text/digits.ts';

/** A day in the Gregorian calendar. Months count from 0, as in `Date`. */
export interface Day {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

export type Period = 'D' | 'M' | 'Y';

const utc = ({ year, month, day }: Day): number => new Date(0).setUTCFullYear(year, month, day);

/** Converts a day outside its month, such as February 30, to a day in the next or previous month. */
function normalize(day: Day): Day {
  const date = new Date(utc(day));
  return { year: date.getUTCFullYear(), month: date.getUTCMonth(), day: date.getUTCDate() };
}

export const compareDays = (first: Day, second: Day): number => utc(first) - utc(second);

export const isSameDay = (first: Day, second: Day | undefined): boolean =>
  second !== undefined && compareDays(first, second) === 0;

/** Returns 0 for Sunday. */
export const weekdayOf = (day: Day): number => new Date(utc(day)).getUTCDay();

/** Returns the number of months since the beginning of the year 0. */
export const monthNumber = ({ year, month }: Pick<Day, 'year' | 'month'>): number => year * 12 + month;

/** Returns the same day in another month, or that month's last day if it is too short. */
export function inMonth(number: number, day: number): Day {
  const year = Math.floor(number / 12);
  const month = number - year * 12;
  return { year, month, day: Math.min(day, _getDaysInMonth(year, month)) };
}

/** Returns the same day if the result would be outside the years that ISO texts support. */
export function moveDay(from: Day, offset: number, period: Period): Day {
  const months = period === 'Y' ? offset * 12 : offset;
  const moved =
    period === 'D' ? normalize({ ...from, day: from.day + offset }) : inMonth(monthNumber(from) + months, from.day);
  return moved.year >= 1 && moved.year <= 9999 ? moved : from;
}

/** Returns the ISO week of a row in the calendar, which is the week of its Thursday. */
export function weekNumber(firstOfRow: Day): number {
  const thursday = moveDay(firstOfRow, (4 - weekdayOf(firstOfRow) + 7) % 7, 'D');
  return Math.floor((utc(thursday) - utc({ year: thursday.year, month: 0, day: 1 })) / (7 * 86_400_000)) + 1;
}

export function readDay(isoText: string): Day {
  const { fullYear, month, date } = _dateTime(isoText, ['fullYear', 'month', 'date'], true);
  return { year: fullYear, month, day: date };
}

export const toIsoDate = ({ year, month, day }: Day): string =>
  [padZeros(year, 4), padZeros(month + 1, 2), padZeros(day, 2)].join('-');
