import { checkRange } from './parseErrors.ts';

export interface TimeOfDay {
  readonly hour: number;
  readonly minute: number;
  readonly second: number;
  readonly millisecond: number;
}

export const midnight: TimeOfDay = { hour: 0, minute: 0, second: 0, millisecond: 0 };

/** The typed number that means 0, the last hour, and the hours that the user knows. */
interface Clock {
  readonly zero: number;
  readonly last: number;
  readonly low: number;
  readonly high: number;
}

const usualClock: Clock = { zero: 0, last: 23, low: 0, high: 23 };
/** By the letter of the pattern. */
const otherClocks: Readonly<Record<string, Clock>> = {
  h: { zero: 12, last: 11, low: 1, high: 12 },
  K: { zero: 12, last: 11, low: 0, high: 11 },
  k: { zero: 24, last: 23, low: 1, high: 24 },
};

/** The typed hour, from 0 on. PM means the afternoon even where the clock has 24 hours. */
export function readHour(typed: number, letter: string | undefined, dayPeriod: 'am' | 'pm' | undefined): number {
  // Nobody leaves out the AM of half past midnight.
  if (letter === 'h' && typed === 12 && dayPeriod === undefined) return 12;
  const { zero, last, low, high } = otherClocks[letter ?? ''] ?? usualClock;
  const hour = typed === zero ? 0 : typed;
  checkRange('hour', hour, 0, last, { value: typed, low, high });
  if (dayPeriod === 'pm' && hour < 12) return hour + 12;
  return dayPeriod === 'am' && hour === 12 ? 0 : hour;
}

/** The digits after the point of a second. */
export function readFraction(digits: string): number {
  return Number(digits.slice(0, 3).padEnd(3, '0'));
}

/** An hour, and what else is there of minute, second and fraction. */
const timeNumbers = /^\D*(\d{1,2})(?:\D+(\d{1,2})(?:\D+(\d{1,2})(?:\D+(\d+))?)?)?\D*$/;

/** Undefined for a text with numbers that are not part of a time. */
export function findTime(
  text: string,
  hourLetter: string | undefined,
  dayPeriod: 'am' | 'pm' | undefined,
): TimeOfDay | undefined {
  // Many leave out the colon of 10:30.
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
