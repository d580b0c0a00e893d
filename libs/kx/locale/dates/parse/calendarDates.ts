import { dateTimeFormatter } from '../formatters.ts';

const oneDay = 86_400_000;

/** Date calculations for a calendar. Days are counted from 1970-01-01. */
export interface CalendarDates {
  /** The first and the last year that are supported. */
  readonly years: readonly [number, number];
  /**
   * Returns the first day of a month. After the last month of a year, the next number is the first month of the next
   * year.
   */
  startOf(year: number, month: number): number;
  dateOf(day: number): { readonly year: number; readonly month: number; readonly day: number };
}

const gregorian: CalendarDates = {
  years: [0, 9999],
  startOf: (year, month) => new Date(0).setUTCFullYear(year, month - 1, 1) / oneDay,
  dateOf: (day) => {
    const date = new Date(day * oneDay);
    return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
  },
};

/** Calendars in which the year and the month are just numbers. */
const countedCalendars = /^(?:buddhist|persian|indian|islamic.*)$/;

const [firstDay, lastDay] = [gregorian.startOf(1000, 1), gregorian.startOf(3000, 1)];

/** `Intl` only converts days to dates of other calendars, so the opposite direction is a search. */
function makeCalendarDates(calendar: string): CalendarDates {
  const options = { calendar, year: 'numeric', month: 'numeric', day: 'numeric', timeZone: 'UTC' } as const;
  const format = dateTimeFormatter('en-u-nu-latn', options);
  const dateOf = (day: number) => {
    const parts = format.formatToParts(day * oneDay);
    const partOf = (partType: string) => Number(parts.find(({ type }) => type === partType)?.value);
    return { year: partOf('year'), month: partOf('month'), day: partOf('day') };
  };
  return {
    years: [dateOf(firstDay).year + 1, dateOf(lastDay).year - 1],
    startOf(year, month) {
      let [lastBefore, firstOfMonth] = [firstDay, lastDay];
      while (firstOfMonth - lastBefore > 1) {
        const day = Math.floor((lastBefore + firstOfMonth) / 2);
        const date = dateOf(day);
        if (date.year < year || (date.year === year && date.month < month)) lastBefore = day;
        else firstOfMonth = day;
      }
      return firstOfMonth;
    },
    dateOf,
  };
}

/** Returns undefined for calendars whose dates can be formatted, but not parsed. */
export function calendarDates(calendar: string): CalendarDates | undefined {
  if (calendar === 'gregory' || calendar === 'iso8601') return gregorian;
  return countedCalendars.test(calendar) ? makeCalendarDates(calendar) : undefined;
}
