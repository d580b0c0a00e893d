import { LocaleData } from '../../localeData.ts';

export type DateField = 'second' | 'minute' | 'hour' | 'day' | 'week' | 'month' | 'year';

/**
 * Arguments for `Intl.RelativeTimeFormat`. With "auto", it can return words such as "tomorrow". "always" is for amounts
 * for which such a word would be wrong.
 */
export interface RelativeAmount {
  readonly unit: DateField;
  readonly amount: number;
  readonly numeric: 'auto' | 'always';
}

const day = 86_400_000;
/** Average length: the calendar repeats after 4800 months. */
const month = (day * 146_097) / 4800;
const lengths: Readonly<Record<DateField, number>> = {
  second: 1000,
  minute: 60_000,
  hour: 3_600_000,
  day,
  week: 7 * day,
  month,
  year: 12 * month,
};

/** Each unit is used for amounts below this limit. */
const limits = [
  ['second', 46],
  ['minute', 46],
  ['hour', 23],
  ['day', 7],
  ['week', 4],
  ['month', 12],
] as const;

function countOf(unit: DateField, difference: number): number {
  return Math.sign(difference) * Math.round(Math.abs(difference) / lengths[unit]);
}

const daysOf = (wallTime: number) => Math.floor(wallTime / day);

/** Returns the number of calendar days between two wall times, regardless of the time of day. */
export const daysBetween = (from: number, to: number) => daysOf(to) - daysOf(from);

/** Returns consecutive numbers for the days, weeks, months and years of the calendar. Smaller units aren't included. */
const calendarIndex: Readonly<Partial<Record<DateField, (wallTime: number) => number>>> = {
  day: daysOf,
  // January 1, 1970 was a Thursday.
  week: (wallTime) => Math.floor((daysOf(wallTime) + 4 - LocaleData.getFirstDayOfWeek()) / 7),
  month: (wallTime) => new Date(wallTime).getUTCFullYear() * 12 + new Date(wallTime).getUTCMonth(),
  year: (wallTime) => new Date(wallTime).getUTCFullYear(),
};

/** Returns how often a new day, week, month or year starts between two wall times. Undefined for smaller units. */
function countPeriodStarts(unit: DateField, from: number, to: number): number | undefined {
  const indexOf = calendarIndex[unit];
  return indexOf && indexOf(to) - indexOf(from);
}

/** Returns the distance in a given unit. */
export function amountIn(unit: DateField, now: number, value: number): RelativeAmount {
  const periodStarts = countPeriodStarts(unit, now, value);
  const count = countOf(unit, value - now);
  if (periodStarts === undefined) return { unit, amount: count, numeric: 'auto' };
  if (Math.abs(periodStarts) <= 1) return { unit, amount: periodStarts, numeric: 'auto' };
  return { unit, amount: unit === 'day' ? periodStarts : count, numeric: 'always' };
}

/** Returns the distance in the unit that suits it. */
export function suitableAmount(now: number, value: number): RelativeAmount {
  const difference = value - now;
  const [unit] = limits.find(([candidate, limit]) => Math.abs(countOf(candidate, difference)) < limit) ?? ['year'];
  const periodStarts = countPeriodStarts(unit, now, value);
  const amount = unit === 'day' ? daysBetween(now, value) : countOf(unit, difference);
  const canUseWords = periodStarts === undefined || periodStarts === amount || Math.abs(amount) !== 1;
  return { unit, amount, numeric: canUseWords ? 'auto' : 'always' };
}
