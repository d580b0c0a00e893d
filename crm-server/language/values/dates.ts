import { type Slots, valueSlot, wordSlot } from '../notation.ts';
import { positionIn } from './numbers.ts';
import { type Clock, momentOf } from './times.ts';
import type { Day, Span, Unit, UserTime } from './userTime.ts';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

/** Returns the days that the user's words mean. In questions about the past, "Monday" is the last one. */
export type ReadSpan = (time: UserTime, isPast: boolean) => Span;

interface DateValues {
  readonly count: number;
  readonly unit: Unit;
  readonly weekday: number;
  readonly month: number;
  readonly year: number;
  readonly nth: number;
  readonly digits: number;
  readonly dayNumber: number;
  readonly firstNumber: number;
  readonly which: 'last' | 'this' | 'next';
  readonly numericDate: ReadSpan;
  readonly period: ReadSpan;
  readonly day: ReadSpan;
  readonly first: ReadSpan;
  readonly exactTime: Clock;
  readonly clock: Clock;
  readonly endClock: Clock;
  readonly hours: readonly [from: number, to: number];
}

const units: readonly Unit[] = ['day', 'week', 'month', 'quarter', 'year'];
const whichPeriod =
  '<which=this: this|the|the current|my>|<which=next: next|the next|the coming|the following>|<which=last: last|the last|past|the past>';
const offsets = { last: -1, this: 0, next: 1 } as const;

const away =
  (count: number, unit: Unit = 'day'): ReadSpan =>
  (time) =>
    time.dayAway(count, unit);

/** "Friday" is the one after today, and "next Friday" the one in the next week. */
const readWeekday =
  (weekday: number, which?: 'last' | 'this' | 'next'): ReadSpan =>
  (time, isPast) => {
    const inThisWeek = weekday - time.weekday;
    if (which === 'next') return time.dayAway(inThisWeek + 7);
    if (which === 'this' && (inThisWeek >= 0 || isPast)) return time.dayAway(inThisWeek);
    const ahead = (inThisWeek + 7) % 7;
    const day = time.dayAway(which === 'last' || isPast ? ahead - 7 : ahead || 7);
    return which ? day : { ...day, repeats: 'week' };
  };

const exists = ([year, month, day]: Day) => {
  const date = new Date(Date.UTC(year, month, day));
  return date.getUTCMonth() === month && date.getUTCDate() === day;
};

/** Returns undefined if there's no such day. Without a year, it's the next such day, or the last one in the past. */
function readDate(day: number, month: number, year?: number): ReadSpan | undefined {
  if (!exists([year ?? 2028, month, day])) return undefined;
  return (time, isPast) => {
    const [thisYear, thisMonth, today] = time.today;
    const distance = month - thisMonth || day - today;
    const direction = isPast ? -1 : 1;
    let nearestYear = year ?? (distance * direction < 0 ? thisYear + direction : thisYear);
    while (!exists([nearestYear, month, day])) nearestYear += direction;
    return time.span([nearestYear, month, day], [nearestYear, month, day + 1]);
  };
}

/** "The 31st" is the next day with this number, or the last one in the past. */
function readDayOfMonth(day: number): ReadSpan | undefined {
  if (day < 1 || day > 31) return undefined;
  return (time, isPast) => {
    const [year, thisMonth, today] = time.today;
    const direction = isPast ? -1 : 1;
    let month = (day - today) * direction < 0 ? thisMonth + direction : thisMonth;
    while (new Date(Date.UTC(year, month, day)).getUTCDate() !== day) month += direction;
    return time.span([year, month, day], [year, month, day + 1]);
  };
}

/** "The 3rd of next month". Undefined if that month has no such day. */
function readDayOfThatMonth(day: number, offset: number, { today: [year, month] }: UserTime): ReadSpan | undefined {
  const first = new Date(Date.UTC(year, month + offset, 1));
  const isDay = day > 0 && exists([first.getUTCFullYear(), first.getUTCMonth(), day]);
  return isDay ? (time) => time.span([year, month + offset, day], [year, month + offset, day + 1]) : undefined;
}

const inAnyMonth = (read: ReadSpan | undefined): ReadSpan | undefined =>
  read && ((time, isPast) => ({ ...read(time, isPast), repeats: 'month' }));

/** Returns undefined for days that don't exist, such as "Friday, January 9" if that's a Saturday. */
function checkWeekday(read: ReadSpan | undefined, weekday: number | undefined, time: UserTime): ReadSpan | undefined {
  if (!read || weekday === undefined) return read;
  const monday = time.spanOf('week', 0).startDate;
  const isRight = (isPast: boolean) => {
    const days = Math.round((read(time, isPast).startDate - monday) / DAY);
    // The user hardly means a day of last year if it's more than half a year ago.
    return days > -180 && (days - weekday) % 7 === 0;
  };
  if (isRight(false)) return read;
  // Then it's over, whatever the rest of the sentence says.
  return isRight(true) ? (time) => read(time, true) : undefined;
}

function readNumericDate(word: string): ReadSpan | undefined {
  const [, isoYear, isoMonth, isoDay] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(word) ?? [];
  if (isoYear) return readDate(Number(isoDay), Number(isoMonth) - 1, Number(isoYear));
  const [, first, second, year] = /^(\d{1,2})[/.](\d{1,2})(?:[/.](\d{4}|\d\d))?$/.exec(word) ?? [];
  // "1.5" is a number.
  if (!first || !second || (!year && word.includes('.'))) return undefined;
  const fullYear = year ? Number(year) + (year.length === 2 ? 2000 : 0) : undefined;
  // "12/25" can only be American.
  const [day, month] = Number(second) > 12 ? [second, first] : [first, second];
  return readDate(Number(day), Number(month) - 1, fullYear);
}

/** Without a year, it's the next such month or quarter, or the last one in the past. The current one is both. */
const readMonths =
  (month: number, year?: number, count = 1): ReadSpan =>
  (time, isPast) => {
    const [thisYear, thisMonth] = time.today;
    const isNextYear = !isPast && month + count <= thisMonth;
    const nearestYear = isPast && month > thisMonth ? thisYear - 1 : thisYear + (isNextYear ? 1 : 0);
    return time.span([year ?? nearestYear, month, 1], [year ?? nearestYear, month + count, 1]);
  };

const readWeekend =
  (offset: number): ReadSpan =>
  (time) => {
    const [year, month, day] = time.today;
    const saturday = day - time.weekday + 5 + 7 * offset;
    return time.span([year, month, saturday], [year, month, saturday + 2]);
  };

/** "The next 7 days" begin today. */
const readDaysFromToday =
  (count: number, unit: Unit): ReadSpan =>
  (time) => {
    const [first, last] = [0, count].toSorted((one, other) => one - other);
    return {
      startDate: time.dayAway(first ?? 0, unit).startDate,
      endDate: time.dayAway(last ?? 0, unit).endDate,
    };
  };

/** Returns the number of days from today to the last day of a period. Days can have 23 or 25 hours. */
const daysUntil = ({ endDate }: Span, time: UserTime) =>
  Math.round((endDate + 1 - time.dayAway(0).startDate) / DAY) - 1;
const lengthOf = ({ startDate, endDate }: Span) => Math.round((endDate - startDate) / DAY);

/** On a Thursday, the Friday in "from Monday to Friday" is the one after the next Monday. */
const readRange =
  (first: ReadSpan, last: ReadSpan): ReadSpan =>
  (time, isPast) => {
    const { startDate } = first(time, isPast);
    const end = last(time, isPast);
    const isNextWeek = end.endDate < startDate && startDate - end.endDate < 7 * DAY;
    return { startDate, endDate: isNextWeek ? time.dayAway(daysUntil(end, time) + 7).endDate : end.endDate };
  };

/** "December and January". Undefined if there are days between these. */
function readJoined(first: ReadSpan, last: ReadSpan, now: UserTime): ReadSpan | undefined {
  const join = (time: UserTime, isPast: boolean) => {
    const [{ startDate, endDate }, end] = [first(time, isPast), last(time, isPast)];
    return endDate + 1 === end.startDate ? { startDate, endDate: end.endDate } : undefined;
  };
  const read = (time: UserTime, isPast: boolean) => join(time, isPast) ?? join(time, !isPast);
  return read(now, false) && ((time, isPast) => read(time, isPast) ?? first(time, isPast));
}

const readWeekOf =
  (read: ReadSpan): ReadSpan =>
  (time, isPast) => {
    const distance = read(time, isPast).startDate - time.spanOf('week', 0).startDate;
    return time.spanOf('week', Math.floor(Math.round(distance / DAY) / 7));
  };

const onlyPart =
  (read: ReadSpan, [from, to]: readonly [number, number]): ReadSpan =>
  (time, isPast) => {
    const day = read(time, isPast);
    return { ...day, startDate: day.startDate + from * HOUR, endDate: day.startDate + to * HOUR - 1 };
  };

/** "This afternoon", from the next full hour if it has begun. Undefined if it's nearly over. */
function readRestOf([from, to]: readonly [number, number], time: UserTime): ReadSpan | undefined {
  const hours = Math.ceil((time.now.getTime() - time.dayAway(0).startDate) / HOUR);
  return hours < to ? onlyPart(away(0), [Math.max(from, hours), to]) : undefined;
}

const onAnyDay =
  (read: ReadSpan): ReadSpan =>
  (time, isPast) => ({ ...read(time, isPast), repeats: 'day' });

/** "In the morning", which is tomorrow's in the afternoon. */
const nextPart = (hours: readonly [number, number]): ReadSpan =>
  onAnyDay((time, isPast) => {
    const isToday = time.now.getTime() < time.momentOf(time.today, hours[1]);
    return onlyPart(away(isToday ? 0 : 1), hours)(time, isPast);
  });

/** Returns the hours of a day that begin or end at a time of today. Without a day, they can be those of any. */
const readHours =
  (day: ReadSpan | undefined, hoursOfToday: (time: UserTime) => readonly [from: number, to: number]): ReadSpan =>
  (time, isPast) => {
    const distance = (day?.(time, isPast).startDate ?? time.dayAway(0).startDate) - time.dayAway(0).startDate;
    const [startDate, endDate] = hoursOfToday(time).map((moment) => moment + distance);
    return { startDate: startDate ?? 0, endDate: endDate ?? 0, ...(!day && { repeats: 'day' }) };
  };

const readHoursBetween = ({ clock, endClock, day }: Partial<DateValues>): ReadSpan | undefined =>
  clock && endClock && readHours(day, (time) => [momentOf(clock, time), momentOf(endClock, time) - 1]);

const readMinute =
  (read: ReadSpan, clock: Clock): ReadSpan =>
  (time, isPast) => {
    const startDate = momentOf(clock, time) - time.dayAway(0).startDate + read(time, isPast).startDate;
    return { startDate, endDate: startDate + 60 * 1000 - 1 };
  };

const readStart =
  (day: ReadSpan | undefined, clock: Clock): ReadSpan =>
  (time, isPast) => ({
    ...readMinute(day ?? away(0), clock)(time, isPast),
    isStart: true,
    ...(!day && { repeats: 'day' }),
  });

const besideList =
  (count: number, unit: Unit): ReadSpan =>
  (time) => ({ ...time.spanOf(unit, count), fromList: { count, unit } });

const firstDayOf = ({ startDate }: Span): Span => ({ startDate, endDate: startDate + DAY - 1 });
/** Returns the last day of a period. That of a working week is its Friday. On a weekend, it's the next one. */
function lastDayOf(period: Span, time: UserTime): Span {
  const days = daysUntil(period, time);
  if (lengthOf(period) !== 7) return time.dayAway(days);
  return time.dayAway(days === 0 || days === 1 ? days + 5 : days - 2);
}

/** Returns the day before another one. Before a Monday, that's Friday, unless that's over. */
function workdayBefore({ startDate }: Span, time: UserTime): Span {
  const days = Math.round((startDate - time.dayAway(0).startDate) / DAY);
  const isMonday = (time.weekday + days) % 7 === 0;
  return time.dayAway(isMonday && days >= 3 ? days - 3 : days - 1);
}

/** "The last Friday of January" */
function lastWeekdayOf(weekday: number, period: Span, time: UserTime): Span {
  const days = daysUntil(period, time);
  return time.dayAway(days - ((((time.weekday + days - weekday) % 7) + 7) % 7));
}

/** "The start of the month" is that of the next one, unless this one begins today. In the past, it's that of this one. */
const nextStartOf =
  (unit: Unit): ReadSpan =>
  (time, isPast) => {
    const first = firstDayOf(time.spanOf(unit, 0));
    return isPast || first.endDate > time.now.getTime() ? first : firstDayOf(time.spanOf(unit, 1));
  };

/** Returns the days at an end of a period: three of a week, a week of a month, and a month of longer periods. */
const lengthOfPart = (period: Span) => (lengthOf(period) > 31 ? 31 : lengthOf(period) > 7 ? 7 : 3);

const lastPartOf = (period: Span, time: UserTime): Span => ({
  startDate: time.dayAway(daysUntil(period, time) + 1 - lengthOfPart(period)).startDate,
  endDate: period.endDate,
});

const firstPartOf = (period: Span, time: UserTime): Span => ({
  startDate: period.startDate,
  endDate: time.dayAway(daysUntil(period, time) - lengthOf(period) + lengthOfPart(period)).endDate,
});

/** January 15 for January, and Wednesday for a week. */
function middleOf(period: Span, time: UserTime): Span {
  const length = lengthOf(period);
  return time.dayAway(daysUntil(period, time) + 1 - length + Math.floor((length - 2) / 2));
}

const readFullWeekday = positionIn('monday tuesday wednesday thursday friday saturday sunday');
const readFullMonth = positionIn(
  'january february march april may june july august september october november december',
);
const readShortWeekday = positionIn('mon tue wed thu fri sat sun');
const readShortMonth = positionIn('jan feb mar apr may jun jul aug sep oct nov dec');

/** Days and periods, as people say and write them. */
export const dateSlots: Slots = {
  ...wordSlot('unit', (word) => units.find((unit) => word === unit || word === `${unit}s`)),
  ...wordSlot('weekday', (word) => readFullWeekday(word) ?? readShortWeekday(word)),
  /** "Fridays meeting" */
  ...wordSlot('weekdays', (word) => {
    const weekday = word.endsWith('s') ? readFullWeekday(word.slice(0, -1)) : undefined;
    return weekday === undefined ? undefined : readWeekday(weekday);
  }),
  ...wordSlot('month', (word) => readFullMonth(word) ?? readShortMonth(word.replace('sept', 'sep'))),
  ...wordSlot('year', (word) => (/^20\d\d$/.test(word) ? Number(word) : undefined)),
  /** After a month or quarter: "May last year" */
  ...valueSlot<number, DateValues>('itsYear', [
    ['[of] {year}', ({ year }) => year],
    [
      '[of] (<which=this: this>|<which=next: next>|<which=last: last>) year',
      ({ which = 'this' }, { time }) => time.today[0] + offsets[which],
    ],
  ]),
  ...wordSlot('numericDate', readNumericDate),
  ...valueSlot<number, DateValues>('dayNumber', [
    ['{nth}', ({ nth }) => nth],
    ['{digits}', ({ digits }) => digits],
  ]),
  ...valueSlot<ReadSpan, DateValues>('day', [
    ['today', () => away(0)],
    ['tomorrow', () => away(1)],
    ['yesterday', () => away(-1)],
    ['[the] day after tomorrow', () => away(2)],
    ['[the] day before yesterday', () => away(-2)],
    ['{numericDate}', ({ numericDate }) => numericDate],
    [
      '[{weekday}] [the] {dayNumber} [of] {month} [{year=itsYear}]|[{weekday}] {month} [the] {dayNumber} [{year=itsYear}]',
      ({ weekday, dayNumber = 0, month = 0, year }, { time }) =>
        checkWeekday(readDate(dayNumber, month, year), weekday, time),
    ],
    ['{weekday} the {nth}', ({ weekday, nth = 0 }, { time }) => checkWeekday(readDayOfMonth(nth), weekday, time)],
    ['the {nth} [of the month]', ({ nth = 0 }) => inAnyMonth(readDayOfMonth(nth))],
    [
      'the {nth} of (<which=this: this>|<which=next: next>) month|next month on the {nth}',
      ({ nth = 0, which = 'next' }, { time }) => readDayOfThatMonth(nth, offsets[which], time),
    ],
    [
      '[<which=this: this [coming]|coming>|<which=next: next>|<which=last: last>] {weekday}',
      ({ weekday = 0, which }) => readWeekday(weekday, which),
    ],
    ['{weekday} next week|next week [on] {weekday}', ({ weekday = 0 }) => readWeekday(weekday, 'next')],
    [
      '(a week (on|from)) {weekday}|{weekday} week',
      ({ weekday = 0 }) =>
        (time) =>
          time.dayAway(((weekday - time.weekday + 7) % 7 || 7) + 7),
    ],
    ["in {count} {unit} ['s] [time]|{count} {unit} from (now|today)", ({ count = 1, unit }) => away(count, unit)],
    ['in a fortnight|a fortnight from (now|today)', () => away(14)],
    ['this day [next] week', () => away(7)],
    ['close of business|end of business', () => away(0)],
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
    ['before {day}', ({ day }) => day && ((time, isPast) => workdayBefore(day(time, isPast), time))],
  ]),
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
  /** "How does my day look?" */
  ...valueSlot<ReadSpan, DateValues>('myDay', [['my day', () => away(0)]]),
  /** "This afternoon at 3" */
  ...valueSlot<ReadSpan, DateValues>('thisDay', [['this', () => away(0)]]),
  ...valueSlot<ReadSpan, DateValues>('tonight', [['tonight', () => onlyPart(away(0), [18, 24])]]),
  ...valueSlot<readonly [number, number], DateValues>('hours', [
    ['morning', () => [0, 12]],
    ['afternoon', () => [12, 18]],
    ['evening|night', () => [18, 24]],
  ]),
  /** "Tomorrow morning", in searches. */
  ...valueSlot<ReadSpan, DateValues>('partOfDay', [
    ['(this|my) {hours}', ({ hours }) => hours && onlyPart(away(0), hours)],
    ['{day} [in the] {hours}|the {hours} of {day}', ({ day, hours }) => day && hours && onlyPart(day, hours)],
    ['first thing [on] {day}|{day} first thing', ({ day }) => day && onlyPart(day, [0, 12])],
    ['last night', () => onlyPart(away(-1), [18, 24])],
    // In the evening, that's tomorrow.
    [
      '[first thing] in the morning',
      (_, { time }) => onAnyDay(onlyPart(away(time.now.getTime() < time.momentOf(time.today, 6) ? 0 : 1), [0, 12])),
    ],
  ]),
  /** After "what do I have on Friday", the one of that day. */
  ...valueSlot<ReadSpan, DateValues>('partOfThatDay', [['[in] the {hours}', ({ hours }) => hours && nextPart(hours)]]),
  /** "A visit on Monday morning" begins at nine. */
  ...valueSlot<readonly [number, number], DateValues>('workHours', [
    ['morning', () => [9, 12]],
    ['afternoon', () => [14, 18]],
    ['evening', () => [18, 22]],
  ]),
  ...valueSlot<ReadSpan, DateValues & { readonly workHours: readonly [number, number] }>('halfDay', [
    ['{day} [in the] {workHours}', ({ day, workHours }) => day && workHours && onlyPart(day, workHours)],
    ['this {workHours}', ({ workHours }, { time }) => workHours && readRestOf(workHours, time)],
    ['first thing [on] {day}|{day} first thing', ({ day }) => day && onlyPart(day, [9, 10])],
  ]),
  /** "Lunch with Helen tomorrow" */
  ...valueSlot<ReadSpan, DateValues>('lunchtime', [['{day}', ({ day }) => day && onlyPart(day, [13, 14])]]),
  ...valueSlot<ReadSpan, DateValues>('dinnertime', [['{day}', ({ day }) => day && onlyPart(day, [19, 20])]]),
  /** The start of an appointment, as in "my 2 o'clock" or "tomorrow's 2 o'clock meeting" */
  ...valueSlot<ReadSpan, DateValues>('startTime', [
    ["[{day} 's] {exactTime}|{exactTime} [on] {day}", ({ day, exactTime }) => exactTime && readStart(day, exactTime)],
  ]),
  /** The same after "the one" */
  ...valueSlot<ReadSpan, DateValues>('startAt', [
    ['at {clock} [[on] {day}]|[on] {day} at {clock}', ({ day, clock }) => clock && readStart(day, clock)],
  ]),
  /** "Tomorrow's 2 o'clock" */
  ...valueSlot<ReadSpan, DateValues>('timeOfThatDay', [
    ["{day} 's {exactTime}", ({ day, exactTime }) => day && exactTime && readStart(day, exactTime)],
  ]),
  ...valueSlot<ReadSpan, DateValues>('timeOfDay', [
    [
      "[{day} 's] {exactTime}|{exactTime} [on] {day}",
      ({ day = away(0), exactTime }) => exactTime && readMinute(day, exactTime),
    ],
    ['at {clock} [[on] {day}]|[on] {day} at {clock}', ({ day = away(0), clock }) => clock && readMinute(day, clock)],
  ]),
  /** Only for questions such as "am I free from 2 to 4", since "a meeting from 2 to 4" is new */
  ...valueSlot<ReadSpan, DateValues>('fromHours', [
    [
      'from {clock} (to|until|till) {endClock=clock} [[on] {day}]|[on] {day} from {clock} (to|until|till) {endClock=clock}',
      readHoursBetween,
    ],
  ]),
  /** "Appointments after 3 on Monday" */
  ...valueSlot<ReadSpan, DateValues>('openHours', [
    [
      '(in|within|over) the next ({count} hours|hour)',
      ({ count = 1 }) =>
        ({ now }) => ({ startDate: now.getTime(), endDate: now.getTime() + count * HOUR }),
    ],
    [
      '(after|from) ({clock}|{clock=mealtime}) [[on] {day}]|[on] {day} (after|from) ({clock}|{clock=mealtime})',
      ({ clock, day }) => clock && readHours(day, (time) => [momentOf(clock, time), time.dayAway(0).endDate]),
    ],
    [
      'between {clock} and {endClock=clock} [[on] {day}]|[on] {day} between {clock} and {endClock=clock}',
      readHoursBetween,
    ],
    [
      '(before|until) ({clock}|{clock=mealtime}) [[on] {day}]|[on] {day} (before|until) ({clock}|{clock=mealtime})',
      ({ clock, day }) => clock && readHours(day, (time) => [time.dayAway(0).startDate, momentOf(clock, time) - 1]),
    ],
  ]),
  /** "Deals closing at the end of the month": nobody means only the last day. */
  ...valueSlot<ReadSpan, DateValues>('partOfPeriod', [
    [
      'at [the] end of ({period}|{period=wholeYear})|[in] late [in] {period}',
      ({ period }) => period && ((time, isPast) => lastPartOf(period(time, isPast), time)),
    ],
    [
      'at the (start|beginning) of the {unit}',
      ({ unit = 'week' }) =>
        (time, isPast) => {
          const part = firstPartOf(time.spanOf(unit, 0), time);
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
    ['[the] week (of|beginning|starting) [on] {day}', ({ day }) => day && readWeekOf(day)],
    ['[the] (next|coming|following) {count} {unit}', ({ count = 1, unit = 'day' }) => readDaysFromToday(count, unit)],
    ['[the] (last|past|previous) {count} {unit}', ({ count = 1, unit = 'day' }) => readDaysFromToday(-count, unit)],
    [
      '(<which=this: this|the>|<which=next: next>|<which=last: last>) weekend',
      ({ which = 'this' }) => readWeekend(offsets[which]),
    ],
    ['[this] {month} [{year=itsYear}]', ({ month = 0, year }) => readMonths(month, year)],
    [
      '(q {digits}|[the] {nth} quarter) [{year=itsYear}]',
      ({ digits, nth = digits ?? 0, year }) => (nth >= 1 && nth <= 4 ? readMonths(3 * nth - 3, year, 3) : undefined),
    ],
  ]),
  /** After "appointments next week", "the week after" isn't next week. */
  ...valueSlot<ReadSpan, DateValues>('nextOfList', [
    [
      '[the] {weekday} after [that]|the following {weekday}',
      ({ weekday = 0 }) =>
        (time, isPast) => ({ ...readWeekday(weekday)(time, isPast), fromList: { weekday } }),
    ],
    ['[the] {unit} after [that]|the (following|next) {unit}', ({ unit = 'day' }) => besideList(1, unit)],
    ['[the] {unit} before [that]|the previous {unit}', ({ unit = 'day' }) => besideList(-1, unit)],
  ]),
  /** Only for searches, since new records begin on a single day. */
  ...valueSlot<ReadSpan, DateValues>('dayRange', [
    [
      '(within|in (less than|under)) [the next] {count} {unit}',
      ({ count = 1, unit = 'day' }) => readDaysFromToday(count, unit),
    ],
    // Users don't mean exactly three days.
    ['[the] next (few|couple of) {unit}', ({ unit = 'day' }) => readDaysFromToday(5, unit)],
    ['[the] (last|past) (few|couple of) {unit}', ({ unit = 'day' }) => readDaysFromToday(-5, unit)],
    ['[the] (last|past) fortnight', () => readDaysFromToday(-14, 'day')],
    ['[the] next fortnight', () => readDaysFromToday(14, 'day')],
    [
      '[the] (rest|remainder) of ((the|this) {unit}|<unit=day: today>)',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.now.getTime(), endDate: time.spanOf(unit, 0).endDate }),
    ],
    [
      'later (this {unit}|<unit=day: today>)',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.now.getTime(), endDate: time.spanOf(unit, 0).endDate }),
    ],
    [
      '(earlier|so far) (this {unit}|<unit=day: today>)',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.spanOf(unit, 0).startDate, endDate: time.now.getTime() }),
    ],
    ['(from|between) (now|today) (to|until|till|and) {day}', ({ day }) => day && readRange(away(0), day)],
    [
      '[from|between] [the] {firstNumber=dayNumber} (to|until|till|and|-) [the] {dayNumber} [of] {month} [{year=itsYear}]|' +
        '[from|between] {month} [the] {firstNumber=dayNumber} (to|until|till|and|-) [the] {dayNumber} [{year=itsYear}]',
      ({ firstNumber = 0, dayNumber = 0, month = 0, year }) => {
        const [first, last] = [readDate(firstNumber, month, year), readDate(dayNumber, month, year)];
        return first && last && firstNumber < dayNumber ? readRange(first, last) : undefined;
      },
    ],
    [
      '[from] {first=day} (to|until|till|-) {day}|between {first=day} and {day}',
      ({ first, day }) => first && day && readRange(first, day),
    ],
    // "On Monday and Tuesday". Other days would need two requests.
    [
      '{first=day} (and|or) {day}|{first=period} (and|or) {day=period}',
      ({ first, day }, { time }) => first && day && readJoined(first, day, time),
    ],
    [
      'this {unit} (and|or) next',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.spanOf(unit, 0).startDate, endDate: time.spanOf(unit, 1).endDate }),
    ],
  ]),
};
