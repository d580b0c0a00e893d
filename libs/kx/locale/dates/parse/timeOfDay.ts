import { checkRange } from './parseErrors.ts';

export interface TimeOfDay {
  readonly hour: number;
  readonly minute: number;
  readonly second: number;
  readonly millisecond: number;
}

export const midnight: TimeOfDay = { hour: 0, minute: 0, second: 0, millisecond: 0 };

/**
 * `zero` is the number that users type for hour 0, and `last` is the highest hour, counted from 0. Users can type
 * numbers from `low` to `high`.
 */
interface Clock {
  readonly zero: number;
  readonly last: number;
  readonly low: number;
  readonly high: number;
}

const usualClock: Clock = { zero: 0, last: 23, low: 0, high: 23 };
/** By pattern letter. */
const otherClocks: Readonly<Record<string, Clock>> = {
  h: { zero: 12, last: 11, low: 1, high: 12 },
  K: { zero: 12, last: 11, low: 0, high: 11 },
  k: { zero: 24, last: 23, low: 1, high: 24 },
};

/** Returns the typed hour as 0 to 23. PM means the afternoon even with a 24-hour clock. */
export function readHour(typed: number, letter: string | undefined, dayPeriod: 'am' | 'pm' | undefined): number {
  // Without AM or PM, 12 is noon: users don't omit the AM of half past midnight.
  if (letter === 'h' && typed === 12 && dayPeriod === undefined) return 12;
  const { zero, last, low, high } = otherClocks[letter ?? ''] ?? usualClock;
  const hour = typed === zero ? 0 : typed;
  checkRange('hour', hour, 0, last, { value: typed, low, high });
  if (dayPeriod === 'pm' && hour < 12) return hour + 12;
  return dayPeriod === 'am' && hour === 12 ? 0 : hour;
}

/** Returns the milliseconds for the digits after the point of a second. */
export function readFraction(digits: string): number {
  return Number(digits.slice(0, 3).padEnd(3, '0'));
}

/** An hour, optionally followed by minute, second and fraction. */
const timeNumbers = /^\D*(\d{1,2})(?:\D+(\d{1,2})(?:\D+(\d{1,2})(?:\D+(\d+))?)?)?\D*$/;

/** Returns undefined if the text contains numbers that aren't part of a time. */
export function findTime(
  text: string,
  hourLetter: string | undefined,
  dayPeriod: 'am' | 'pm' | undefined,
): TimeOfDay | undefined {
  // Many users omit the colon of 10:30.
  const separated = text.replace(/^(\D*\d{1,2})(\d\d)(?!\d)/, '$1:$2');
  const [, hour, minute = '0', second = '0', fraction = ''] = timeNumbers.exec(separated) ?? [];
  if (hour === undefined) return undefined;
  checkRange('minute', Number(minute), 0, 59);
  checkRange('second', Number(second), 0, 59);
  return {
    hour: readHour(Number(hour), hourLetter, dayPeriod),
    minute: Number(minute),
    second: Number(second),
    millisecond: readFraction(fraction),
  };
}
