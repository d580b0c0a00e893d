/*
 * Turns phrases for single days, such as "the day before yesterday" or "two weeks from Monday",
 * into functions that work out a span once they get the user's time and whether the sentence is
 * about the past. Patterns refer to other slots by name, so "nearDay" feeds the week phrases in
 * "day", and "day" in turn feeds "dayAfter" and "dayBefore". A pattern whose callback gives
 * undefined has no day to offer, as with a date that doesn't exist. Readings that depend on an
 * earlier list add "fromList" to a span that is itself counted from today.
 */
import { compile, type Slots, valueSlot } from '../../notation.ts';
import type { Span, Unit, UserTime } from '../userTime.ts';
import { checkWeekday, inAnyMonth, readDate, readDayOfMonth, readDayOfThatMonth, readWeekday } from './calendar.ts';
import { firstDayOf, lastDayOf, lastWeekdayOf, middleOf, nextStartOf, nthWeekdayOf } from './periodParts.ts';
import { away, DAY, type DateValues, daysUntil, offsets, type ReadSpan } from './readSpan.ts';

/** Returns the day before another one. Before a Monday, that's Friday, unless that's over. */
function workdayBefore({ startDate }: Span, time: UserTime): Span {
  // Whole days from today to the start of the given span, negative if it's in the past. Where the
  // clocks change in between, the two starts are an hour more or less than full days apart, so
  // without rounding the weekday test below would compare a fraction and miss a Monday.
  const days = Math.round((startDate - time.dayAway(0).startDate) / DAY);
  // Weekdays count from 0 for Monday, so the sum is a multiple of 7 exactly on Mondays. On a
  // Wednesday (2), a day 5 days ahead gives 7, which is a Monday.
  const isMonday = (time.weekday + days) % 7 === 0;
  // Friday is 3 days before Monday, so it's today or later only if Monday is at least 3 days away.
  // On a Wednesday, Monday is 5 days ahead and the result is 2, this Friday. On a Friday, 3
  // becomes 0, today. On a Saturday, Monday is 2 days ahead, so the result is 1, the Sunday.
  // Mondays in the past have negative days and also get the plain day before.
  return time.dayAway(isMonday && days >= 3 ? days - 3 : days - 1);
}

/**
 * The count is used twice: for the span, which is counted from today's unit, and in "fromList",
 * which keeps the count and unit so that they can be applied to the dates of a list instead. "The
 * week after" has a count of 1, so its own span is next week, while "that week" has 0 and "the
 * previous week" has -1.
 */
const besideList =
  (count: number, unit: Unit): ReadSpan =>
  (time) => ({ ...time.spanOf(unit, count), fromList: { count, unit } });

/**
 * The inner day is read with false for isPast, so "two weeks from Monday" starts from a coming
 * Monday even in a sentence about the past. On a Wednesday, that Monday is 5 days away, and 5 + 14
 * gives 19. The result is a new span from dayAway, so the weekly "repeats" that readWeekday sets
 * for a bare weekday isn't carried over.
 */
const weeksAfter =
  (read: ReadSpan, weeks: number): ReadSpan =>
  (time) =>
    time.dayAway(daysUntil(read(time, false), time) + 7 * weeks);

/**
 * Stays within the previous week from Monday to Sunday, unlike readWeekday with "last", which
 * takes the latest such day before today. On a Wednesday, "Monday last week" is 0 - 2 - 7, so 9
 * days ago, but "last Monday" is 2 days ago.
 */
const lastWeekOn =
  (weekday: number): ReadSpan =>
  (time) =>
    time.dayAway(weekday - time.weekday - 7);

/** Days from Monday to Friday. */
const workdaysAway =
  (count: number): ReadSpan =>
  (time) => {
    // Takes days from today, not a weekday. Remainders 0 to 4 are Monday to Friday, 5 and 6 the
    // weekend. Holidays count as workdays.
    const isWorkday = (days: number) => (time.weekday + days) % 7 < 5;
    // Today is 0 and never counts as one of the workdays, because the loop moves on a day before
    // its first test.
    let days = 0;
    // The body steps to the next day first, then the update lowers "left" only if that day is a
    // workday. For 2 workdays on a Thursday, Friday leaves 1, Saturday and Sunday change nothing,
    // and Monday leaves 0, so the result is 4 days. A count of 0 skips the loop and gives today,
    // even on a weekend.
    for (let left = count; left > 0; left -= isWorkday(days) ? 1 : 0) days++;
    return time.dayAway(days);
  };

/**
 * Compiled once here, as "theNth" below runs it directly to see which words follow the match. A
 * unit, a weekday or "half" after the number drops the match, unless an exact time can be read at
 * that same place.
 */
const readNth = compile('the {nth}');

/** Single days, as people say them. */
export const daySlots: Slots = {
  /** "The 3rd", but not in "the third week" or "the 3rd Monday" */
  theNth: (sentence, at) =>
    readNth(sentence, at).flatMap(({ end, found: [nth] }) =>
      sentence.read('exactTime', end).length === 0 &&
      (['unit', 'weekday'].some((slot) => sentence.read(slot, end).length > 0) || sentence.words[end]?.text === 'half')
        ? []
        : [{ end, found: [{ slot: 'theNth', value: nth?.value, from: at, to: end }] }],
    ),
  /** No phrase can contain the name, which many people have. */
  stPatricksDay: (sentence, at) =>
    [2, 3].flatMap((length) =>
      /^(?:(?:st|saint) patricks|paddys) day$/.test(sentence.wordsOf(at, at + length + 1))
        ? [{ end: at + length + 1, found: [] }]
        : [],
    ),
  /** "Two weeks from Monday" */
  ...valueSlot<number, DateValues>('weeks', [
    ['{count} (week|weeks)', ({ count }) => count],
    ['a fortnight', () => 2],
  ]),
  /** "Monday week", "Friday fortnight" */
  ...valueSlot<number, DateValues>('plainWeeks', [
    ['week', () => 1],
    ['fortnight', () => 2],
  ]),
  ...valueSlot<ReadSpan, DateValues>('nearDay', [
    ['today', () => away(0)],
    ['tomorrow', () => away(1)],
    ['{weekday}', ({ weekday = 0 }) => readWeekday(weekday)],
  ]),
  ...valueSlot<ReadSpan, DateValues>('day', [
    ['today', () => away(0)],
    ['tomorrow', () => away(1)],
    ['yesterday', () => away(-1)],
    ['[the] day after tomorrow', () => away(2)],
    ['[the] day before yesterday', () => away(-2)],
    ['{numericDate}', ({ numericDate }) => numericDate],
    ['christmas [day]', () => readDate(25, 11)],
    ['christmas eve', () => readDate(24, 11)],
    ["new year 's eve", () => readDate(31, 11)],
    ["new year 's [day]", () => readDate(1, 0)],
    ['{stPatricksDay}', () => readDate(17, 2)],
    [
      '[{weekday}] [the] {dayNumber} [of] {month} [{year=itsYear}]|[{weekday}] {month} [the] {dayNumber} [{year=itsYear}]',
      ({ weekday, dayNumber = 0, month = 0, year }, { time }) =>
        checkWeekday(readDate(dayNumber, month, year), weekday, time),
    ],
    ['{weekday} the {nth}', ({ weekday, nth = 0 }, { time }) => checkWeekday(readDayOfMonth(nth), weekday, time)],
    ['{theNth} [of the month]', ({ theNth = 0 }) => inAnyMonth(readDayOfMonth(theNth))],
    [
      'the {nth} of (<which=this: this>|<which=next: next>) month|next month on the {nth}',
      ({ nth = 0, which = 'next' }, { time }) => readDayOfThatMonth(nth, offsets[which], time),
    ],
    // "Is there anything on the Wednesday", after "what do I have next week"
    [
      'the {weekday}',
      ({ weekday = 0 }) =>
        (...args) => ({ ...readWeekday(weekday)(...args), isOfLastDays: true }),
    ],
    [
      '[<which=this: this [coming]|coming>|<which=next: [the] next>|<which=last: last>] {weekday}',
      ({ weekday = 0, which }) => readWeekday(weekday, which),
    ],
    ['{weekday} last week|last week [on] {weekday}', ({ weekday = 0 }) => lastWeekOn(weekday)],
    ['{weekday} next week|next week [on] {weekday}', ({ weekday = 0 }) => readWeekday(weekday, 'next')],
    [
      '{weeks} [on|from|after] {nearDay}|{nearDay} {weeks=plainWeeks}',
      ({ weeks = 1, nearDay }) => nearDay && weeksAfter(nearDay, weeks),
    ],
    ["in {count} {unit} ['s] [time]|{count} {unit} from (now|today)", ({ count = 1, unit }) => away(count, unit)],
    ['in a fortnight|a fortnight from now', () => away(14)],
    ['this day [next] week', () => away(7)],
    ['close of business|end of business|cob', () => away(0)],
    ['{nearDay} [by|at] (close of business|end of business|cob)', ({ nearDay }) => nearDay],
    // "A few days" are three.
    ['in (a few|several) {unit}', ({ unit }) => away(3, unit)],
    [
      'in {count} (working|business|week) days|{count} (working|business) days from now',
      ({ count = 1 }) => workdaysAway(count),
    ],
    ['after the weekend', () => readWeekday(0)],
    ['midweek|mid week', () => readWeekday(2)],
    [
      '[the] {weekday} after next',
      ({ weekday = 0 }) =>
        (time) =>
          time.dayAway(weekday - time.weekday + 14),
    ],
    [
      '[the] {nth} {weekday} (of|in) {period}',
      ({ nth = 0, weekday = 0, period }) =>
        period && ((...args) => nthWeekdayOf(nth, weekday, period(...args), args[0])),
    ],
    ['{count} {unit} ago', ({ count = 1, unit }) => away(-count, unit)],
    [
      '(mid|[the] middle of) {period}',
      ({ period }) => period && ((time, isPast) => middleOf(period(time, isPast), time)),
    ],
    [
      '[the] end of ({unit}|(the|this) day)',
      ({ unit = 'day' }) =>
        (time) =>
          lastDayOf(time.spanOf(unit, 0), time),
    ],
    [
      '[the] (end|last [day]) [of] ({period}|{period=wholeYear})',
      ({ period }) => period && ((time, isPast) => lastDayOf(period(time, isPast), time)),
    ],
    [
      '[the] last {weekday} (of|in) {period}',
      ({ weekday = 0, period }) => period && ((time, isPast) => lastWeekdayOf(weekday, period(time, isPast), time)),
    ],
    [
      '[the] (start|beginning|first [day]) of the {unit}',
      ({ unit }) => (unit && unit !== 'day' ? nextStartOf(unit) : undefined),
    ],
    [
      '[the] (start|beginning|first [day]) of ({period}|{period=wholeYear})|early [in] ({period}|{period=wholeYear})',
      ({ period }) => period && ((...args) => firstDayOf(period(...args))),
    ],
  ]),
  /** "After Christmas" */
  ...valueSlot<ReadSpan, DateValues>('dayAfter', [
    ['after {day}', ({ day }) => day && ((time, isPast) => time.dayAway(daysUntil(day(time, isPast), time) + 1))],
  ]),
  /** "Call Ronan later" */
  ...valueSlot<ReadSpan, DateValues>('laterToday', [['later [on] [today]', () => away(0)]]),
  /** Before an hour without "at", as in "tues 10" */
  ...valueSlot<ReadSpan, DateValues>('plainWeekday', [
    ['[<which=next: next>] {weekday}', ({ weekday = 0, which }) => readWeekday(weekday, which)],
    ['tomorrow', () => away(1)],
  ]),
  /** The last day in searches, which include the weekend: "tasks due by the end of the week" */
  ...valueSlot<ReadSpan, DateValues>('wholeEnd', [
    [
      '[the] end of ({unit}|(the|this) day)',
      ({ unit = 'day' }) =>
        (time) =>
          time.dayAway(daysUntil(time.spanOf(unit, 0), time)),
    ],
    [
      '[the] (end|last day) [of] ({period}|{period=wholeYear})',
      ({ period }) => period && ((time, isPast) => time.dayAway(daysUntil(period(time, isPast), time))),
    ],
  ]),
  /** For errands. In searches, "within a week" means all days until then. */
  ...valueSlot<ReadSpan, DateValues>('withinDays', [
    ['within {count} {unit}', ({ count = 1, unit }) => away(count, unit)],
  ]),
  /** For errands, which are then due on the day before. */
  ...valueSlot<ReadSpan, DateValues>('dayBefore', [
    // On a Friday, that's today.
    ['before the weekend', () => (time) => time.dayAway((11 - time.weekday) % 7)],
    ['before {day}', ({ day }) => day && ((time, isPast) => workdayBefore(day(time, isPast), time))],
  ]),
  /** "What's on?" */
  impliedToday: (_, at) => [{ end: at, found: [{ slot: 'impliedToday', value: away(0), from: at, to: at }] }],
  /** "How does my day look?" */
  ...valueSlot<ReadSpan, DateValues>('myDay', [['(my|the) day', () => away(0)]]),
  /** "This afternoon at 3" */
  ...valueSlot<ReadSpan, DateValues>('thisDay', [['this', () => away(0)]]),
  /** "Tasks that day" */
  ...valueSlot<ReadSpan, DateValues>('dayOfList', [['(that|the same) day', () => besideList(0, 'day')]]),
  /** "Who do I see then?" In other sentences, "then" is only a filler. */
  ...valueSlot<ReadSpan, DateValues>('then', [['then', () => besideList(0, 'day')]]),
  /** After "appointments on the 25th", "that Monday" isn't the next one. */
  ...valueSlot<ReadSpan, DateValues>('thatWeekday', [
    [
      '(that|the same) {weekday}',
      ({ weekday = 0 }) =>
        (time, isPast) => ({ ...readWeekday(weekday)(time, isPast), fromList: { weekday, count: 0 } }),
    ],
  ]),
  /** After "appointments next week", "the week after" isn't next week. */
  ...valueSlot<ReadSpan, DateValues>('nextOfList', [
    [
      '[the] {weekday} after [that]|the following {weekday}',
      ({ weekday = 0 }) =>
        (time, isPast) => ({ ...readWeekday(weekday)(time, isPast), fromList: { weekday } }),
    ],
    ['{thatWeekday}', ({ thatWeekday }) => thatWeekday],
    // "That day" is a pronoun.
    ['(that|the same) {unit}', ({ unit = 'day' }) => (unit === 'day' ? undefined : besideList(0, unit))],
    ['[the] {unit} after [that]|the (following|next) {unit}', ({ unit = 'day' }) => besideList(1, unit)],
    ['[the] {unit} before [that]|the previous {unit}', ({ unit = 'day' }) => besideList(-1, unit)],
  ]),
};
