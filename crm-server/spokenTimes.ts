import type { JsonObject } from './route.ts';

const DAY = 24 * 60 * 60 * 1000;
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const hours = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve'];
const spans = ['day', 'week', 'month', 'quarter', 'year'];

export const dayWords = `yesterday|today|tomorrow|tonight|${weekdays.join('|')}`;
export const durationWords = `(?:last|this|next) (?:${spans.join('|')})|next \\d{1,2} (?:days|weeks)`;
export const timeWords = `at (?:\\d{1,2}(?::\\d\\d)?(?:\\s*[ap]m)?|${hours.join('|')})|\\d{1,2}:\\d\\d|\\d{1,2}\\s*[ap]m|noon`;

interface Span {
  readonly startDate: number;
  readonly endDate: number;
}

/** From midnight to the last millisecond. Days and months beyond their end roll over. */
function spanOf(year: number, month: number, day: number, toYear: number, toMonth: number, toDay: number): Span {
  return {
    startDate: new Date(year, month, day).getTime(),
    endDate: new Date(toYear, toMonth, toDay).getTime() - 1,
  };
}

function spanAround(unit: string, offset: number, now: Date): Span {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
  const monday = day - ((now.getDay() + 6) % 7);
  const quarter = month - (month % 3);
  switch (unit) {
    case 'week':
      return spanOf(year, month, monday + 7 * offset, year, month, monday + 7 * (offset + 1));
    case 'month':
      return spanOf(year, month + offset, 1, year, month + offset + 1, 1);
    case 'quarter':
      return spanOf(year, quarter + 3 * offset, 1, year, quarter + 3 * (offset + 1), 1);
    case 'year':
      return spanOf(year + offset, 0, 1, year + offset + 1, 0, 1);
    default:
      return spanOf(year, month, day + offset, year, month, day + offset + 1);
  }
}

const offsets: Readonly<Record<string, number>> = { last: -1, yesterday: -1, this: 0, tomorrow: 1, next: 1 };

/** The days that words mean. The server stands in for the company's, which knows the user's time zone. */
function daysOf(words: string, now: Date): Span {
  const [first = '', second = '', unit = ''] = words.split(/\s+/);
  const count = Number(second) * (unit === 'weeks' ? 7 : 1);
  if (count) {
    const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
    return spanOf(year, month, day, year, month, day + count + 1);
  }
  const weekday = weekdays.indexOf(first);
  if (weekday >= 0) return spanAround('day', (weekday - now.getDay() + 7) % 7 || 7, now);
  return spanAround(second || 'day', offsets[first] ?? 0, now);
}

export const readDuration = (words: string, now: Date): JsonObject => ({
  originalString: words,
  entityName: 'DURATION',
  ...daysOf(words, now),
});

export function readDay(words: string, now: Date): JsonObject {
  const days = daysOf(words, now);
  return { originalString: words, entityName: 'DATE', date: days.startDate + DAY / 2, ...days };
}

export function readTime(words: string, now: Date): JsonObject {
  const [, hour = '', minute = '0', half] = /(\d{1,2})(?::(\d\d))?\s*(am|pm)?/.exec(words) ?? [];
  const spoken = words === 'noon' ? 12 : hours.findIndex((name) => words.endsWith(` ${name}`)) + 1;
  const said = spoken || Number(hour);
  // Nobody calls a customer at three in the night.
  const isAfternoon = half === 'pm' || (!half && said < 7);
  const time = (half ? said % 12 : said) + (isAfternoon ? 12 : 0);
  const date = new Date(now.getFullYear(), now.getMonth(), now.getDate(), time, Number(minute)).getTime();
  return { originalString: words, entityName: 'TIME', date, hasTime: true };
}
