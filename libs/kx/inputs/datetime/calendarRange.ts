import { compareDays, type Day, inMonth, monthNumber } from './day.ts';

export interface DayLimits {
  readonly min?: Day | undefined;
  readonly max?: Day | undefined;
}

interface MonthsRequest extends DayLimits {
  /** First of the currently displayed months, as returned by `monthNumber`. */
  readonly firstShownMonth: number | undefined;
  readonly count: number;
  /** Position of the focused month among the displayed ones. Only used if the focused month isn't displayed yet. */
  readonly position: number;
}

export interface DisplayedMonths {
  readonly firstMonth: number;
  readonly focusedDay: Day;
}

export const isWithin = (day: Day, { min, max }: DayLimits): boolean =>
  !(min && compareDays(day, min) < 0) && !(max && compareDays(day, max) > 0);

export const areLimitsCrossed = ({ min, max }: DayLimits): boolean => !!min && !!max && compareDays(max, min) < 0;

/** Chooses the months to show, within the limits if possible, and moves the focused day into them. */
export function chooseMonths(
  focusedDay: Day,
  { firstShownMonth, count, position, min, max }: MonthsRequest,
): DisplayedMonths {
  const month = monthNumber(focusedDay);
  let firstMonth =
    firstShownMonth !== undefined && month >= firstShownMonth && month < firstShownMonth + count
      ? firstShownMonth
      : month - position;
  const [earliest, latest] = areLimitsCrossed({ min, max }) ? [max, min] : [min, max];
  if (earliest) firstMonth = Math.max(firstMonth, monthNumber(earliest));
  if (latest) firstMonth = Math.min(firstMonth, monthNumber(latest) - count + 1);
  const nearestMonth = Math.min(Math.max(month, firstMonth), firstMonth + count - 1);
  return { firstMonth, focusedDay: nearestMonth === month ? focusedDay : inMonth(nearestMonth, focusedDay.day) };
}

const sidesOf = (yearRange: string): readonly [string, string] => {
  const [start = '', end = ''] = yearRange.split(':').map((side) => side.trim());
  return [start, end];
};

/**
 * Returns the first and last year that can be chosen. Each side of a range such as "c-10:c+10" is a year, or relative
 * to the current year ("+5") or to the displayed year ("c+5").
 */
export function _getYearRange(
  yearRange: string,
  displayedYear: number,
  thisYear: number,
  { min, max }: DayLimits,
): readonly [start: number, end: number] {
  const read = (side: string) => {
    const year = Number.parseInt(side.replace(/^c/, ''), 10);
    if (Number.isNaN(year)) return thisYear;
    if (side.startsWith('c')) return displayedYear + year;
    return /^[+-]/.test(side) ? thisYear + year : year;
  };
  const [start, end] = sidesOf(yearRange).map(read) as [number, number];
  return [Math.max(start, min?.year ?? start), Math.min(Math.max(start, end), max?.year ?? Number.POSITIVE_INFINITY)];
}

/**
 * Whether today can be chosen, so that the calendar offers a link to it. Ignores sides of the range that are relative
 * to the displayed year.
 */
export function _isInRange(today: Day, yearRange: string, limits: DayLimits): boolean {
  const [start, end] = sidesOf(yearRange).map((side) => {
    const year = Number.parseInt(side, 10);
    return /^[+-]/.test(side) ? today.year + year : year;
  }) as [number, number];
  return isWithin(today, limits) && !(today.year < start) && !(today.year > end);
}
