import { compareDays, type Day, inMonth, monthNumber } from './day.ts';

export interface DayLimits {
  readonly min?: Day | undefined;
  readonly max?: Day | undefined;
}

interface MonthsRequest extends DayLimits {
  /** First month that was shown so far, as returned by `monthNumber`. */
  readonly shown: number | undefined;
  readonly count: number;
  /** Position of the focused month among the displayed months, when they have to change. */
  readonly position: number;
}

export interface MonthsPlace {
  readonly first: number;
  readonly focused: Day;
}

export const isWithin = (day: Day, { min, max }: DayLimits): boolean =>
  !(min && compareDays(day, min) < 0) && !(max && compareDays(day, max) > 0);

export const areLimitsCrossed = ({ min, max }: DayLimits): boolean => !!min && !!max && compareDays(max, min) < 0;

/** Chooses the months to show, within the limits if possible, and moves the focused day into them. */
export function placeMonths(focused: Day, { shown, count, position, min, max }: MonthsRequest): MonthsPlace {
  const month = monthNumber(focused);
  let first = shown !== undefined && month >= shown && month < shown + count ? shown : month - position;
  const [low, high] = areLimitsCrossed({ min, max }) ? [max, min] : [min, max];
  if (low) first = Math.max(first, monthNumber(low));
  if (high) first = Math.min(first, monthNumber(high) - count + 1);
  const nearest = Math.min(Math.max(month, first), first + count - 1);
  return { first, focused: nearest === month ? focused : inMonth(nearest, focused.day) };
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
  drawnYear: number,
  thisYear: number,
  { min, max }: DayLimits,
): readonly [start: number, end: number] {
  const read = (side: string) => {
    const year = Number.parseInt(side.replace(/^c/, ''), 10);
    if (Number.isNaN(year)) return thisYear;
    if (side.startsWith('c')) return drawnYear + year;
    return /^[+-]/.test(side) ? thisYear + year : year;
  };
  const [start, end] = sidesOf(yearRange).map(read) as [number, number];
  return [Math.max(start, min?.year ?? start), Math.min(Math.max(start, end), max?.year ?? Number.POSITIVE_INFINITY)];
}

/**
 * Whether the link to today leads to a day that can be chosen. Sides of the range that are relative to the displayed
 * year don't limit it.
 */
export function _isInRange(today: Day, yearRange: string, limits: DayLimits): boolean {
  const [start, end] = sidesOf(yearRange).map((side) => {
    const year = Number.parseInt(side, 10);
    return /^[+-]/.test(side) ? today.year + year : year;
  }) as [number, number];
  return isWithin(today, limits) && !(today.year < start) && !(today.year > end);
}
