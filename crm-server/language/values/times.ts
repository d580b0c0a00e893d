import { type Reader, type Slots, valueSlot, wordSlot } from '../notation.ts';
import type { UserTime } from './userTime.ts';

/** A time on a clock with 12 or 24 hours. `half` is missing if the user hasn't said "am", "pm" or "in the morning". */
export interface Clock {
  readonly hours: number;
  readonly minutes: number;
  readonly half?: 'am' | 'pm' | undefined;
}

interface TimeValues {
  readonly decimal: string;
  readonly digits: number;
  readonly small: number;
  readonly belowHundred: number;
  readonly hour: number;
  readonly minutes: number;
  readonly digital: Clock;
  readonly half: 'am' | 'pm';
  readonly plainClock: Clock;
  readonly count: number;
}

const isHour = (hour: number | undefined) => hour !== undefined && hour <= 24;

/** Returns the moment of a time on a day. Early hours without "am" are in the afternoon, when people work. */
export function momentOf({ hours, minutes, half }: Clock, time: UserTime): number {
  const isAfternoon = half ? half === 'pm' && hours <= 12 : hours < 7;
  return time.momentOf(time.today, (half && hours <= 12 ? hours % 12 : hours) + (isAfternoon ? 12 : 0), minutes);
}

const before = (hour: number) => (hour === 1 ? 12 : hour - 1);

/** Times such as "06:30" and "0630" are in the morning. */
const toClock = (hours = '', minutes = ''): Clock => ({
  hours: Number(hours),
  minutes: Number(minutes),
  ...(hours.startsWith('0') && { half: 'am' }),
});

const plainHours = valueSlot<number, TimeValues>('hour', [
  ['{digits}', ({ digits }) => (isHour(digits) ? digits : undefined)],
  ['{small}', ({ small = 13 }) => (small <= 12 ? small : undefined)],
]);
/** The 12 in "12 January" is a day. */
const hour: Reader = (sentence, at) =>
  plainHours.hour?.(sentence, at).filter(({ end }) => sentence.read('month', end).length === 0) ?? [];

/** Times of day. A plain hour such as "3" only counts where a phrase expects a time, as in "at 3". */
export const timeSlots: Slots = {
  ...wordSlot('digital', (word) => {
    const [, hours, minutes] = /^(\d{1,2})[:.]([0-5]\d)$/.exec(word) ?? [];
    return hours && isHour(Number(hours)) ? toClock(hours, minutes) : undefined;
  }),
  /** "1630" */
  ...wordSlot('militaryTime', (word) => {
    const [, hours, minutes] = /^([01]\d|2[0-3])([0-5]\d)$/.exec(word) ?? [];
    return hours && toClock(hours, minutes);
  }),
  hour,
  ...valueSlot<number, TimeValues>('minutes', [
    ['[a] quarter', () => 15],
    ['half', () => 30],
    ['{digits} minutes|{belowHundred} minutes', ({ digits, belowHundred }) => digits ?? belowHundred],
  ]),
  ...valueSlot<'am' | 'pm', TimeValues>('half', [
    ['am|a m|in the morning', () => 'am'],
    ['pm|p m|in the (afternoon|evening)|at night', () => 'pm'],
  ]),
  /** Times that can't be anything else, such as "2:30" or "half past two". */
  ...valueSlot<Clock, TimeValues>('plainClock', [
    ['{digital}', ({ digital }) => digital],
    ['half [past] {hour}', ({ hour = 0 }) => ({ hours: hour, minutes: 30 })],
    ['{minutes} past {hour}', ({ hour = 0, minutes = 0 }) => ({ hours: hour, minutes })],
    ['{minutes} to {hour}', ({ hour = 0, minutes = 0 }) => ({ hours: before(hour), minutes: 60 - minutes })],
    ["{hour} (o'clock|o clock)", ({ hour = 0 }) => ({ hours: hour, minutes: 0 })],
    ['[twelve|12] (noon|midday)', () => ({ hours: 12, minutes: 0, half: 'pm' })],
  ]),
  ...valueSlot<Clock, TimeValues>('exactTime', [
    [
      '{plainClock} [{half}]|{plainClock} o clock',
      ({ plainClock, half }) => plainClock && { ...plainClock, half: plainClock.half ?? half },
    ],
    ['{hour} {half}', ({ hour = 0, half }) => ({ hours: hour, minutes: 0, half })],
    ['{hour} ish', ({ hour = 0 }) => ({ hours: hour, minutes: 0 })],
    ['{hour} h', ({ hour = 0 }) => ({ hours: hour, minutes: 0 })],
  ]),
  /** "Ten to four". Without "at" before it, it would be a period. */
  ...valueSlot<number, TimeValues>('roundMinutes', [
    [
      '{digits}|{belowHundred}',
      ({ digits, belowHundred = digits ?? 0 }) =>
        belowHundred > 0 && belowHundred < 60 && belowHundred % 5 === 0 ? belowHundred : undefined,
    ],
  ]),
  /** Also "3" and "two thirty". */
  ...valueSlot<Clock, TimeValues & { readonly exactTime: Clock }>('clock', [
    ['{exactTime}', ({ exactTime }) => exactTime],
    [
      '{minutes=roundMinutes} past {hour} [{half}]',
      ({ minutes = 0, hour = 0, half }) => ({ hours: hour, minutes, half }),
    ],
    [
      '{minutes=roundMinutes} to {hour} [{half}]',
      ({ minutes = 0, hour = 0, half }) => ({ hours: before(hour), minutes: 60 - minutes, half }),
    ],
    [
      '{hour} {belowHundred} [{half}]',
      ({ hour = 0, belowHundred = 0, half }) =>
        belowHundred >= 10 && belowHundred < 60 ? { hours: hour, minutes: belowHundred, half } : undefined,
    ],
    ['{hour}', ({ hour = 0 }) => ({ hours: hour, minutes: 0 })],
    /** "9 30", if the second number can't be anything else. */
    [
      '{hour} {minutes=digits} [{half}]',
      ({ hour = 0, minutes = 0, half }) => (minutes >= 10 && minutes < 60 ? { hours: hour, minutes, half } : undefined),
    ],
  ]),
  /** "What's on after lunch?" */
  ...valueSlot<Clock, TimeValues>('mealtime', [['lunch|lunchtime|lunch time', () => ({ hours: 13, minutes: 0 })]]),
  ...valueSlot<Clock, TimeValues>('plainHour', [
    ['{hour}', ({ hour = 0 }) => ({ hours: hour, minutes: 0 })],
    // No meeting takes "14 hours".
    ['{hour} hours', ({ hour = 0 }) => (hour > 7 ? { hours: hour, minutes: 0 } : undefined)],
  ]),
  /** "Move it to the afternoon" */
  ...valueSlot<Clock, TimeValues>('startOfPart', [
    ['[the] morning', () => ({ hours: 9, minutes: 0, half: 'am' })],
    ['[the] afternoon', () => ({ hours: 14, minutes: 0 })],
    ['[the] evening', () => ({ hours: 18, minutes: 0 })],
  ]),
  /** Minutes, as in "for an hour and a half". */
  ...valueSlot<number, TimeValues>('length', [
    ['half an hour|[a] half hour', () => 30],
    ['{count} hour(s) and a half|{count} and a half hours', ({ count = 1 }) => 60 * count + 30],
    ['{count} hour(s)', ({ count = 1 }) => 60 * count],
    // "1.5 hours", "1,5 hours"
    [
      '{decimal} hour(s)',
      ({ decimal = '' }) => (/^\d[.,]\d+$/.test(decimal) ? 60 * Number(decimal.replace(',', '.')) : undefined),
    ],
    ['{count} minute(s)|{count} min(s)', ({ count = 1 }) => count],
  ]),
  /** Minutes from now. */
  ...valueSlot<number, { readonly length: number }>('delay', [['in {length}', ({ length }) => length]]),
  ...valueSlot<number, { readonly length: number }>('ago', [['{length} ago', ({ length = 0 }) => -length]]),
};
