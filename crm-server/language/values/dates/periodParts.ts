import type { Span, Unit, UserTime } from '../userTime.ts';
import { DAY, daysUntil, lengthOf, type ReadSpan } from './readSpan.ts';

export const firstDayOf = ({ startDate }: Span): Span => ({ startDate, endDate: startDate + DAY - 1 });

/** Returns the last day of a period. That of a working week is its Friday. On a weekend, it's the next one. */
export function lastDayOf(period: Span, time: UserTime): Span {
  const days = daysUntil(period, time);
  if (lengthOf(period) !== 7) return time.dayAway(days);
  return time.dayAway(days === 0 || days === 1 ? days + 5 : days - 2);
}

/** "The last Friday of January" */
export function lastWeekdayOf(weekday: number, period: Span, time: UserTime): Span {
  const days = daysUntil(period, time);
  return time.dayAway(days - ((((time.weekday + days - weekday) % 7) + 7) % 7));
}

/** "The first Monday in February". */
export function nthWeekdayOf(nth: number, weekday: number, period: Span, time: UserTime): Span {
  const first = daysUntil(period, time) + 1 - lengthOf(period);
  return time.dayAway(first + ((((weekday - time.weekday - first) % 7) + 7) % 7) + 7 * (nth - 1));
}

/** "The second week of February" begins on the 8th, whichever weekday that is. */
export function nthWeekOf(nth: number, period: Span, time: UserTime): Span {
  const first = daysUntil(period, time) + 1 - (nth < 0 ? 7 : lengthOf(period) - 7 * (nth - 1));
  return { startDate: time.dayAway(first).startDate, endDate: time.dayAway(first + 6).endDate };
}

/** Returns the days between two fractions of a period: "the first half of February" */
export function partOf(period: Span, from: number, to: number, time: UserTime): Span {
  const length = lengthOf(period);
  const first = daysUntil(period, time) + 1 - length;
  return {
    startDate: time.dayAway(first + Math.floor(from * length)).startDate,
    endDate: time.dayAway(first + Math.floor(to * length) - 1).endDate,
  };
}

/** "The start of the month" is that of the next one, unless this one begins today. In the past, it's that of this one. */
export const nextStartOf =
  (unit: Unit): ReadSpan =>
  (time, isPast) => {
    const first = firstDayOf(time.spanOf(unit, 0));
    return isPast || first.endDate > time.now.getTime() ? first : firstDayOf(time.spanOf(unit, 1));
  };

/** Returns the days at an end of a period: three of a week, a week of a month, and a month of longer periods. */
const lengthOfPart = (period: Span) => (lengthOf(period) > 31 ? 31 : lengthOf(period) > 7 ? 7 : 3);

export const lastPartOf = (period: Span, time: UserTime): Span => ({
  startDate: time.dayAway(daysUntil(period, time) + 1 - lengthOfPart(period)).startDate,
  endDate: period.endDate,
});

export const firstPartOf = (period: Span, time: UserTime): Span => ({
  startDate: period.startDate,
  endDate: time.dayAway(daysUntil(period, time) - lengthOf(period) + lengthOfPart(period)).endDate,
});

/** January 15 for January, and Wednesday for a week. */
export function middleOf(period: Span, time: UserTime): Span {
  const length = lengthOf(period);
  return time.dayAway(daysUntil(period, time) + 1 - length + Math.floor((length - 2) / 2));
}
