import { type Slots, valueSlot, wordSlot } from '../../notation.ts';
import { positionIn } from '../numbers.ts';
import type { Day, Unit, UserTime } from '../userTime.ts';
import { DAY, type DateValues, offsets, type ReadSpan } from './readSpan.ts';

/** "Friday" and "this Friday" are the one after today, and "next Friday" is the one in the next week. */
export const readWeekday =
  (weekday: number, which?: 'last' | 'this' | 'next'): ReadSpan =>
  (time, isPast) => {
    const inThisWeek = weekday - time.weekday;
    if (which === 'next') return time.dayAway(inThisWeek + 7);
    if (which === 'this' && (inThisWeek > 0 || isPast)) return time.dayAway(inThisWeek);
    const ahead = (inThisWeek + 7) % 7;
    const day = time.dayAway(which === 'last' || isPast ? ahead - 7 : ahead || 7);
    return which ? day : { ...day, repeats: 'week' };
  };

const exists = ([year, month, day]: Day) => {
  const date = new Date(Date.UTC(year, month, day));
  return date.getUTCMonth() === month && date.getUTCDate() === day;
};

/** Returns undefined if there's no such day. Without a year, it's the next such day, or the last one in the past. */
export function readDate(day: number, month: number, year?: number): ReadSpan | undefined {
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
export function readDayOfMonth(day: number): ReadSpan | undefined {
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
export function readDayOfThatMonth(
  day: number,
  offset: number,
  { today: [year, month] }: UserTime,
): ReadSpan | undefined {
  const first = new Date(Date.UTC(year, month + offset, 1));
  const isDay = day > 0 && exists([first.getUTCFullYear(), first.getUTCMonth(), day]);
  return isDay ? (time) => time.span([year, month + offset, day], [year, month + offset, day + 1]) : undefined;
}

export const inAnyMonth = (read: ReadSpan | undefined): ReadSpan | undefined =>
  read && ((time, isPast) => ({ ...read(time, isPast), repeats: 'month' }));

/** Returns undefined for days that don't exist, such as "Friday, January 9" if that's a Saturday. */
export function checkWeekday(
  read: ReadSpan | undefined,
  weekday: number | undefined,
  time: UserTime,
): ReadSpan | undefined {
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

const units: readonly Unit[] = ['day', 'week', 'month', 'quarter', 'year'];
const readFullWeekday = positionIn('monday tuesday wednesday thursday friday saturday sunday');
const readFullMonth = positionIn(
  'january february march april may june july august september october november december',
);
const readShortWeekday = positionIn('mon tue wed thu fri sat sun');
const readShortMonth = positionIn('jan feb mar apr may jun jul aug sep oct nov dec');

/** Words and numbers in dates, such as "Fri", "March" and "12/3". */
export const calendarSlots: Slots = {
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
};
