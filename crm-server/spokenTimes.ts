import type { JsonObject } from './route.ts';

const DAY = 24 * 60 * 60 * 1000;
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const numberNames = 'one two three four five six seven eight nine ten eleven twelve'.split(' ');
const periodNames = ['day', 'week', 'month', 'quarter', 'year'];
const firstOrdinals =
  'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth';
/** Days of the month as words, in their order. */
const ordinals = firstOrdinals.split(' ');
ordinals.push(...ordinals.slice(0, 9).map((name) => `twenty-${name}`), 'thirtieth', 'thirty-first');

const number = `(?:\\d{1,3}|an?|${numberNames.join('|')}|a couple of)`;
const weekday = `(?:${weekdays.join('|')})`;
const month =
  '(?:january|february|march|april|may|june|july|august|september|october|november|december|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec)';
const ordinal = `(?:${ordinals.toReversed().join('|').replaceAll('-', '[- ]')})`;
const dayOfMonth = `(?:the )?(?:\\d{1,2}(?:st|nd|rd|th)?|${ordinal})`;
const year = '(?:,? \\d{4})?';

/** All ways to say a day. The longer ones come first. */
const dayPatterns = [
  '\\d{4}-\\d\\d-\\d\\d',
  '\\d{1,2}/\\d{1,2}(?:/\\d{2,4})?',
  '\\d{1,2}\\.\\d{1,2}\\.(?:\\d{4})?',
  `(?:${weekday},? )?${dayOfMonth}(?: of)? ${month}${year}`,
  `(?:${weekday},? )?${month} ${dayOfMonth}${year}`,
  `(?<=\\b(?:on|by|before|after|until|since|for|to|it) )the \\d{1,2}(?:st|nd|rd|th)(?! one)`,
  // "For the second" and "the second deal" refer to a list.
  `(?<=\\b(?:on|by|before|after|until|since|(?:make|move|push) it(?: to| back to)?|^(?:no|nah|sorry|actually),?) )the ${ordinal}(?=[.,!?]*$|,? (?:at|about|for|from|to|with)\\b)`,
  'the day after tomorrow|the day before yesterday',
  `(?:the )?(?:end|last day) of (?:(?:the|this|next) (?:week|month|quarter|year)|${month}${year})`,
  `in ${number} (?:days?|weeks?|months?)(?: time)?`,
  `${number} (?:days?|weeks?|months?) ago`,
  `(?:next|this|last) ${weekday}|${weekday}`,
  'yesterday|today|tomorrow|tonight',
];
export const dayWords = dayPatterns.join('|');
export const durationWords = [
  `(?:from|between) (?:${dayOfMonth}|${dayWords}) (?:to|until|till|and) (?:${dayWords})`,
  `(?:last|past|this|next) (?:${periodNames.join('|')}|weekend)(?! of\\b)`,
  'the week after(?: next|(?=[?.!]*$))',
  `(?:last|past|next) ${number} (?:days|weeks|months)`,
  `(?<=\\b(?:in|this|next|last|for|during|until|by|before|after|since) )${month}(?: \\d{4})?(?! \\d)`,
].join('|');

const clockTime = `(?:\\d{1,2}(?::\\d\\d)?(?:\\s*[ap]\\.?m\\.?| o['’]?clock)?|${numberNames.join('|')}|noon)`;
/** The end of a period such as "from 2 to 4pm". */
export const endTimeWords = `(?<=\\b(?:from|between) ${clockTime}\\s*)(?:to|until|till|and|-|–) ?${clockTime}`;
export const timeWords = [
  `(?:from|between) ${clockTime}(?=\\s*$|\\s)`,
  `(?:at )?(?:half past|quarter past|quarter to) (?:\\d{1,2}|${numberNames.join('|')})`,
  `at ${clockTime}`,
  // "Push it back to 4"
  `(?<=\\b(?:move|push|shift|make) (?:it|this|that)(?: back| forward| out)? to )\\d{1,2}(?=[\\s.!]*$)`,
  "\\d{1,2}:\\d\\d(?:\\s*[ap]\\.?m\\.?)?|\\d{1,2}\\s*[ap]\\.?m\\.?|\\d{1,2} o['’]?clock|noon",
].join('|');

/** The user's local date and time. Without a time zone, the server's is used. */
export class UserTime {
  /** The user's local time, stored as if it were UTC. */
  readonly #wall: Date;

  constructor(
    now: Date,
    private readonly zone?: string,
  ) {
    this.#wall = new Date(now.getTime() + this.#offsetAt(now.getTime()));
  }

  get today(): readonly [year: number, month: number, day: number] {
    return [this.#wall.getUTCFullYear(), this.#wall.getUTCMonth(), this.#wall.getUTCDate()];
  }

  get weekday(): number {
    return this.#wall.getUTCDay();
  }

  /** Returns the moment at which the user's clock shows this time. Days and months that are out of range roll over. */
  momentOf(year: number, month: number, day: number, hour = 0, minute = 0): number {
    const wall = Date.UTC(year, month, day, hour, minute);
    // The offset can differ between the two moments, in the night when the clocks change.
    return wall - this.#offsetAt(wall - this.#offsetAt(wall));
  }

  #offsetAt(moment: number): number {
    const wall = new Date(moment).toLocaleString('sv', { timeZone: this.zone });
    return Date.parse(`${wall.replace(' ', 'T')}Z`) - Math.floor(moment / 1000) * 1000;
  }
}

interface Span {
  readonly startDate: number;
  readonly endDate: number;
}

type Day = readonly [year: number, month: number, day: number];

/** Returns the span from midnight of `from` to the last millisecond before `to`. */
const spanOf = (from: Day, to: Day, time: UserTime): Span => ({
  startDate: time.momentOf(...from),
  endDate: time.momentOf(...to) - 1,
});

function spanAround(unit: string, offset: number, time: UserTime): Span {
  const [year, month, day] = time.today;
  const monday = day - ((time.weekday + 6) % 7);
  const quarter = month - (month % 3);
  switch (unit) {
    case 'week':
      return spanOf([year, month, monday + 7 * offset], [year, month, monday + 7 * (offset + 1)], time);
    case 'month':
      return spanOf([year, month + offset, 1], [year, month + offset + 1, 1], time);
    case 'quarter':
      return spanOf([year, quarter + 3 * offset, 1], [year, quarter + 3 * (offset + 1), 1], time);
    case 'year':
      return spanOf([year + offset, 0, 1], [year + offset + 1, 0, 1], time);
    default:
      return spanOf([year, month, day + offset], [year, month, day + offset + 1], time);
  }
}

const offsets: Readonly<Record<string, number>> = { last: -1, past: -1, this: 0, next: 1 };

/** Reads a number such as "3", "three" or "a". */
function readCount(words: string): number {
  if (words.startsWith('a couple')) return 2;
  return /^an?$/.test(words) ? 1 : numberNames.indexOf(words) + 1 || Number(words);
}

/** Returns the day's month and year. Without a year, it's the next such day, or the last one if `isPast` is true. */
function findDate(day: number, monthIndex: number, year: string | undefined, time: UserTime, isPast: boolean): Day {
  if (year) return [Number(year) + (year.length === 2 ? 2000 : 0), monthIndex, day];
  const [thisYear, thisMonth, today] = time.today;
  const difference = monthIndex - thisMonth || day - today;
  if (isPast) return [difference > 0 ? thisYear - 1 : thisYear, monthIndex, day];
  return [difference < 0 ? thisYear + 1 : thisYear, monthIndex, day];
}

/** Replaces a spelled-out day of the month with its number: "the second of January" becomes "the 2 of January". */
const withDigits = (words: string): string =>
  words.replace(new RegExp(`\\b${ordinal}\\b`, 'g'), (name) => String(ordinals.indexOf(name.replace(' ', '-')) + 1));

const indexOfMonth = (words: string) => months.findIndex((name) => new RegExp(`(?<!\\p{L})${name}`, 'u').test(words));

/** Returns the calendar date in words such as "8 January" or "2027-01-04". Undefined if there is none. */
function readDate(words: string, time: UserTime, isPast: boolean): Day | undefined {
  const [, isoYear, isoMonth, isoDay] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(words) ?? [];
  if (isoYear) return [Number(isoYear), Number(isoMonth) - 1, Number(isoDay)];
  const [, day, monthNumber, shortYear] = /^(\d{1,2})[./](\d{1,2})[./]?(\d{2,4})?$/.exec(words) ?? [];
  if (day) return findDate(Number(day), Number(monthNumber) - 1, shortYear, time, isPast);
  const [, dayInText] = /(?<!\d)(\d{1,2})(?:st|nd|rd|th)?(?!\d)/.exec(words) ?? [];
  const [yearInText] = /\d{4}/.exec(words) ?? [];
  const monthIndex = indexOfMonth(words.replace(new RegExp(weekday), ''));
  if (dayInText && monthIndex >= 0) return findDate(Number(dayInText), monthIndex, yearInText, time, isPast);
  if (!dayInText || !/^the \d/.test(words)) return undefined;
  const [year, thisMonth, today] = time.today;
  const isNextMonth = !isPast && Number(dayInText) < today;
  return [year, thisMonth + (isNextMonth ? 1 : 0), Number(dayInText)];
}

/** Returns the day that is a number of days, weeks or months away from today. */
function dayAway(count: number, unit: string, time: UserTime): Span {
  const [year, month, day] = time.today;
  const days = unit.startsWith('week') ? 7 * count : unit.startsWith('day') ? count : 0;
  const months = unit.startsWith('month') ? count : 0;
  return spanOf([year, month + months, day + days], [year, month + months, day + days + 1], time);
}

const relativeDays: Readonly<Record<string, number>> = {
  'the day before yesterday': -2,
  yesterday: -1,
  today: 0,
  tonight: 0,
  tomorrow: 1,
  'the day after tomorrow': 2,
};

/** Returns the number of days until a weekday. "Next Friday" is in the next week. */
function daysUntil(weekdayIndex: number, which: string | undefined, time: UserTime, isPast: boolean): number {
  const ahead = (weekdayIndex - time.weekday + 7) % 7;
  const sinceMonday = (day: number) => (day + 6) % 7;
  const inThisWeek = sinceMonday(weekdayIndex) - sinceMonday(time.weekday);
  if (which === 'next') return inThisWeek + 7;
  if (which === 'this') return inThisWeek;
  return which === 'last' || isPast ? ahead - 7 : ahead || 7;
}

/** Returns the day that the words refer to. */
function dayOf(words: string, time: UserTime, isPast: boolean): Span {
  const relativeDay = relativeDays[words];
  if (relativeDay !== undefined) return dayAway(relativeDay, 'day', time);
  const date = readDate(withDigits(words), time, isPast);
  if (date) return spanOf(date, [date[0], date[1], date[2] + 1], time);
  const [, which = '', period] = /(?:end|last day) of (?:(the|this|next) )?(.+)/.exec(words) ?? [];
  if (period) {
    const { endDate } = which ? spanAround(period, offsets[which] ?? 0, time) : daysOf(period, time, isPast);
    return { startDate: endDate + 1 - DAY, endDate };
  }
  const [, count, unit, ago] = /^(?:in )?(.+?) (days?|weeks?|months?)( ago)?(?: time)?$/.exec(words) ?? [];
  if (count && unit) return dayAway(readCount(count) * (ago ? -1 : 1), unit, time);
  const [, position, name = ''] = /^(?:(next|this|last) )?(\w+)$/.exec(words) ?? [];
  return dayAway(daysUntil(weekdays.indexOf(name), position, time, isPast), 'day', time);
}

/** Returns the days of a period. */
function daysOf(spokenWords: string, time: UserTime, isPast: boolean): Span {
  const words = withDigits(spokenWords);
  if (words.startsWith('the week after')) return spanAround('week', 2, time);
  const [, from, to] = /^(?:from|between) (.+?) (?:to|until|till|and) (.+)$/.exec(words) ?? [];
  if (from && to) {
    const last = dayOf(to, time, isPast);
    // In "between 4 and 8 January", only the last day has a month.
    const isDayOnly = /^(?:the )?\d{1,2}(?:st|nd|rd|th)?$/.test(from);
    const first = dayOf(isDayOnly ? to.replace(/\d{1,2}(?!\d)/, /\d+/.exec(from)?.[0] ?? '') : from, time, isPast);
    // On a Tuesday, the Wednesday in "from Monday to Wednesday" is the one after the next Monday.
    const extraDays = weekdays.includes(to) && last.startDate < first.startDate ? 7 : 0;
    return { startDate: first.startDate, endDate: last.endDate + extraDays * DAY };
  }
  const [which = '', ...rest] = words.split(/\s+/);
  const unit = rest.at(-1) ?? '';
  const [year, month, day] = time.today;
  if (unit === 'weekend') {
    const saturday = day - ((time.weekday + 6) % 7) + 5 + 7 * (offsets[which] ?? 0);
    return spanOf([year, month, saturday], [year, month, saturday + 2], time);
  }
  if (rest.length > 1 && which in offsets) {
    const count = readCount(rest.slice(0, -1).join(' '));
    const away = dayAway(which === 'next' ? count : -count, unit, time);
    const today = dayAway(0, 'day', time);
    return which === 'next'
      ? { startDate: today.startDate, endDate: away.endDate }
      : { startDate: away.startDate, endDate: today.endDate };
  }
  const monthIndex = which in offsets ? -1 : indexOfMonth(words);
  if (monthIndex >= 0) {
    const isOver = monthIndex < month;
    const nextYear = isPast ? year - (monthIndex > month ? 1 : 0) : year + (isOver ? 1 : 0);
    const spokenYear = Number(/\d{4}/.exec(words)?.[0] ?? nextYear);
    return spanOf([spokenYear, monthIndex, 1], [spokenYear, monthIndex + 1, 1], time);
  }
  return spanAround(unit, offsets[which] ?? 0, time);
}

export const readDuration = (words: string, time: UserTime, isPast = false): JsonObject => ({
  originalString: words,
  entityName: 'DURATION',
  ...daysOf(words, time, isPast),
});

export function readDay(words: string, time: UserTime, isPast = false): JsonObject {
  const days = dayOf(words, time, isPast);
  return { originalString: words, entityName: 'DATE', date: days.startDate + DAY / 2, ...days };
}

/** Returns the hours and minutes, and whether the user said if it's morning or afternoon. */
function readClock(words: string) {
  const [, part] = /(half past|quarter past|quarter to)/.exec(words) ?? [];
  const [, hour = '', minute = '0', amOrPm] = /(\d{1,2})(?::(\d\d))?\s*([ap])?/.exec(words) ?? [];
  const spokenHour = words.endsWith('noon') ? 12 : numberNames.findIndex((name) => words.endsWith(` ${name}`)) + 1;
  const hours = (spokenHour || Number(hour)) - (part === 'quarter to' ? 1 : 0);
  const partMinutes = { 'half past': 30, 'quarter past': 15, 'quarter to': 45 }[part ?? ''];
  return { hours, minutes: partMinutes ?? Number(minute), amOrPm };
}

/** Reads a time. `end` contains the words for the end of a period: in "from 2 to 4pm", both times are in the afternoon. */
export function readTime(words: string, time: UserTime, end = ''): JsonObject {
  const { hours, minutes, amOrPm } = readClock(words);
  const last = readClock(end);
  const isSameHalf = last.amOrPm !== undefined && hours % 12 <= last.hours % 12;
  const half = amOrPm ?? (isSameHalf ? last.amOrPm : undefined);
  // Early hours mean the afternoon, since nobody calls a customer at three in the morning.
  const isAfternoon = half ? half === 'p' : hours < 7;
  const date = time.momentOf(...time.today, (half ? hours % 12 : hours) + (isAfternoon ? 12 : 0), minutes);
  return { originalString: words, entityName: 'TIME', date, hasTime: true };
}
