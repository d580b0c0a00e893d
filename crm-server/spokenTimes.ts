import type { JsonObject } from './route.ts';

const DAY = 24 * 60 * 60 * 1000;
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const hourNames = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve'];
const periodNames = ['day', 'week', 'month', 'quarter', 'year'];

export const dayWords = `yesterday|today|tomorrow|tonight|${weekdays.join('|')}`;
export const durationWords = `(?:last|this|next) (?:${periodNames.join('|')})|next \\d{1,2} (?:days|weeks)`;
export const timeWords = `at (?:\\d{1,2}(?::\\d\\d)?(?:\\s*[ap]m)?|${hourNames.join('|')})|\\d{1,2}:\\d\\d|\\d{1,2}\\s*[ap]m|noon`;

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

const offsets: Readonly<Record<string, number>> = { last: -1, yesterday: -1, this: 0, tomorrow: 1, next: 1 };

/** Returns the days that the words refer to. */
function daysOf(words: string, time: UserTime): Span {
  const [first = '', second = '', unit = ''] = words.split(/\s+/);
  const count = Number(second) * (unit === 'weeks' ? 7 : 1);
  if (count) {
    const [year, month, day] = time.today;
    return spanOf([year, month, day], [year, month, day + count + 1], time);
  }
  const weekday = weekdays.indexOf(first);
  if (weekday >= 0) return spanAround('day', (weekday - time.weekday + 7) % 7 || 7, time);
  return spanAround(second || 'day', offsets[first] ?? 0, time);
}

export const readDuration = (words: string, time: UserTime): JsonObject => ({
  originalString: words,
  entityName: 'DURATION',
  ...daysOf(words, time),
});

export function readDay(words: string, time: UserTime): JsonObject {
  const days = daysOf(words, time);
  return { originalString: words, entityName: 'DATE', date: days.startDate + DAY / 2, ...days };
}

export function readTime(words: string, time: UserTime): JsonObject {
  const [, hour = '', minute = '0', amOrPm] = /(\d{1,2})(?::(\d\d))?\s*(am|pm)?/.exec(words) ?? [];
  const spokenHour = words === 'noon' ? 12 : hourNames.findIndex((name) => words.endsWith(` ${name}`)) + 1;
  const hourNumber = spokenHour || Number(hour);
  // Early hours mean the afternoon, since nobody calls a customer at three in the morning.
  const isAfternoon = amOrPm === 'pm' || (!amOrPm && hourNumber < 7);
  const date = time.momentOf(
    ...time.today,
    (amOrPm ? hourNumber % 12 : hourNumber) + (isAfternoon ? 12 : 0),
    Number(minute),
  );
  return { originalString: words, entityName: 'TIME', date, hasTime: true };
}
