/*
 * Turns phrases for weeks, weekends, months, quarters, years and their parts into spans of time. A
 * matched phrase gives no dates yet but a ReadSpan, which works them out from the user's time and
 * whether the question is about the past. Phrases nest: "the end of" a period first calls that
 * period's ReadSpan with the same two arguments, then cuts the result down. Where a span is built
 * from two dates, the second is the day after its last.
 */
import { type Slots, valueSlot } from '../../notation.ts';
import type { Unit } from '../userTime.ts';
import { firstPartOf, lastPartOf, nthWeekOf, partOf } from './periodParts.ts';
import { away, DAY, type DateValues, offsets, type ReadSpan } from './readSpan.ts';

/**
 * The chosen word becomes an offset of -1, 0 or 1 units from the current one. These alternatives
 * have no group of their own, so a phrase must put parentheses around them.
 */
const whichPeriod =
  '<which=this: this|the|the current|my>|<which=next: next|the next|the coming|the following>|<which=last: last|the last|past|the past>';

/** Without a year, it's the next such month or quarter, or the last one in the past. The current one is both. */
const readMonths =
  (month: number, year?: number, count = 1): ReadSpan =>
  (time, isPast) => {
    const [thisYear, thisMonth] = time.today;
    // Months count from 0, and month + count is the first month after the period. In May, March
    // gives 2 + 1 <= 4 and is next year's, while the second quarter gives 3 + 3 = 6 and stays in
    // this year.
    const isNextYear = !isPast && month + count <= thisMonth;
    // In the past, the first month decides instead: in May, October is last year's, but the
    // quarter from April has begun and is this year's.
    const nearestYear = isPast && month > thisMonth ? thisYear - 1 : thisYear + (isNextYear ? 1 : 0);
    return time.span([year ?? nearestYear, month, 1], [year ?? nearestYear, month + count, 1]);
  };

/** On a weekday, "at the weekend" is the last one in the past. */
const readWeekend =
  (which: 'last' | 'this' | 'next'): ReadSpan =>
  (time, isPast) => {
    const [year, month, day] = time.today;
    const isOver = isPast && which === 'this' && time.weekday < 5;
    // Monday is weekday 0. On Wednesday the 14th, this is 14 - 2 + 5 = 17, or 10 in the past. It
    // can fall outside the month, so span has to accept such days.
    const saturday = day - time.weekday + 5 + 7 * (isOver ? -1 : offsets[which]);
    return time.span([year, month, saturday], [year, month, saturday + 2]);
  };

/** "The next 7 days" begin today. */
export const readDaysFromToday =
  (count: number, unit: Unit): ReadSpan =>
  (time) => {
    // A negative count looks back, so the ends are put in order: -5 gives -5 and 0.
    const [first, last] = [0, count].toSorted((one, other) => one - other);
    return {
      startDate: time.dayAway(first ?? 0, unit).startDate,
      endDate: time.dayAway(last ?? 0, unit).endDate,
    };
  };

const readWeekOf =
  (read: ReadSpan): ReadSpan =>
  (time, isPast) => {
    const distance = read(time, isPast).startDate - time.spanOf('week', 0).startDate;
    // Rounding to days absorbs the hour of a clock change. Rounding weeks down keeps earlier dates
    // in earlier weeks: the Sunday before this week is day -1 and so week -1, not 0.
    return time.spanOf('week', Math.floor(Math.round(distance / DAY) / 7));
  };

/** Weeks, months and others, and their parts. */
export const periodSlots: Slots = {
  /** "Deals closing soon", which are those of the next 30 days */
  ...valueSlot<ReadSpan, DateValues>('soon', [['soon', () => readDaysFromToday(30, 'day')]]),
  /** "Not contacted in 3 months", "in a while" */
  ...valueSlot<ReadSpan, DateValues>('lately', [
    ['[the last|over] {count} {unit}', ({ count = 1, unit }) => away(-count, unit)],
    ['a (while|long time)', () => away(-30)],
  ]),
  /** "Not contacted lately" */
  ...valueSlot<ReadSpan, DateValues>('recently', [['lately|recently', () => away(-30)]]),
  /** "Not contacted this month" */
  ...valueSlot<ReadSpan, DateValues>('thisUnit', [
    ['this {unit}', ({ unit = 'week' }) => (unit === 'day' ? undefined : (time) => time.spanOf(unit, 0))],
  ]),
  /** "Deals closing at the end of the month": nobody means only the last day. */
  ...valueSlot<ReadSpan, DateValues>('partOfPeriod', [
    [
      '[in|around] (mid|[the] middle of) {period}',
      ({ period }) => period && ((...args) => partOf(period(...args), 1 / 3, 2 / 3, args[0])),
    ],
    [
      'at [the] end of ({period}|{period=wholeYear})|[in] late [in] {period}',
      ({ period }) => period && ((time, isPast) => lastPartOf(period(time, isPast), time)),
    ],
    [
      'at the (start|beginning) of the {unit}',
      ({ unit = 'week' }) =>
        (time, isPast) => {
          const part = firstPartOf(time.spanOf(unit, 0), time);
          // On a Thursday, the first three days of this week are over, so next week's are meant.
          return isPast || part.endDate > time.now.getTime() ? part : firstPartOf(time.spanOf(unit, 1), time);
        },
    ],
    [
      'at [the] (start|beginning) of ({period}|{period=wholeYear})|[in] early [in] {period}',
      ({ period }) => period && ((time, isPast) => firstPartOf(period(time, isPast), time)),
    ],
  ]),
  /** Only for searches: neither "pay invoice 2028" nor "review the plan for next year" is due then. */
  ...valueSlot<ReadSpan, DateValues>('wholeYear', [
    [
      `(${whichPeriod}) year`,
      ({ which = 'this' }) =>
        (time) =>
          time.spanOf('year', offsets[which]),
    ],
    [
      '{year}',
      ({ year = 0 }) =>
        (time) =>
          time.span([year, 0, 1], [year + 1, 0, 1]),
    ],
  ]),
  ...valueSlot<ReadSpan, DateValues>('period', [
    [
      `(${whichPeriod}) {unit}`,
      ({ which = 'this', unit = 'day' }) =>
        unit === 'day' || unit === 'year' ? undefined : (time) => time.spanOf(unit, offsets[which]),
    ],
    [
      'the {unit} after next',
      ({ unit = 'week' }) =>
        (time) =>
          time.spanOf(unit, 2),
    ],
    [
      '[the] ({nth}|<which=last: last>) week (of|in) {period}',
      ({ which, nth = which ? -1 : 1, period }) => period && ((...args) => nthWeekOf(nth, period(...args), args[0])),
    ],
    [
      '[the] (first|<which=last: second|last|latter|other>) half of {period}',
      ({ which, period }) =>
        period && ((...args) => partOf(period(...args), which ? 0.5 : 0, which ? 1 : 0.5, args[0])),
    ],
    ['[the] week (of|beginning|starting) [on] {day}', ({ day }) => day && readWeekOf(day)],
    ['[the] (next|coming|following) {count} {unit}', ({ count = 1, unit = 'day' }) => readDaysFromToday(count, unit)],
    ['[the] (last|past|previous) {count} {unit}', ({ count = 1, unit = 'day' }) => readDaysFromToday(-count, unit)],
    [
      '(<which=this: this|the>|<which=next: next>|<which=last: last>) weekend',
      ({ which = 'this' }) => readWeekend(which),
    ],
    ['[this] {month} [{year=itsYear}]', ({ month = 0, year }) => readMonths(month, year)],
    [
      '(q {digits}|[the] {nth} quarter) [{year=itsYear}]',
      ({ digits, nth = digits ?? 0, year }) => (nth >= 1 && nth <= 4 ? readMonths(3 * nth - 3, year, 3) : undefined),
    ],
  ]),
};
