import type { Clock } from '../times.ts';
import type { Span, Unit, UserTime } from '../userTime.ts';

export const HOUR = 60 * 60 * 1000;
export const DAY = 24 * HOUR;

/** Returns the days that the user's words mean. In questions about the past, "Monday" is the last one. */
export type ReadSpan = (time: UserTime, isPast: boolean) => Span;

/** Values inside the phrases for days and times. */
export interface DateValues {
  readonly count: number;
  readonly unit: Unit;
  readonly weekday: number;
  readonly thatWeekday: ReadSpan;
  readonly month: number;
  readonly year: number;
  readonly nth: number;
  readonly theNth: number;
  readonly weeks: number;
  readonly digits: number;
  readonly dayNumber: number;
  readonly firstNumber: number;
  readonly which: 'last' | 'this' | 'next';
  readonly numericDate: ReadSpan;
  readonly period: ReadSpan;
  readonly day: ReadSpan;
  readonly nearDay: ReadSpan;
  readonly first: ReadSpan;
  readonly exactTime: Clock;
  readonly clock: Clock;
  readonly endClock: Clock;
  readonly hours: readonly [from: number, to: number];
}

export const offsets = { last: -1, this: 0, next: 1 } as const;

export const away =
  (count: number, unit: Unit = 'day'): ReadSpan =>
  (time) =>
    time.dayAway(count, unit);

/** Returns the number of days from today to the last day of a period. Days can have 23 or 25 hours. */
export const daysUntil = ({ endDate }: Span, time: UserTime) =>
  Math.round((endDate + 1 - time.dayAway(0).startDate) / DAY) - 1;

export const lengthOf = ({ startDate, endDate }: Span) => Math.round((endDate - startDate) / DAY);

export const onlyPart =
  (read: ReadSpan, [from, to]: readonly [number, number]): ReadSpan =>
  (time, isPast) => {
    const day = read(time, isPast);
    return { ...day, startDate: day.startDate + from * HOUR, endDate: day.startDate + to * HOUR - 1 };
  };
