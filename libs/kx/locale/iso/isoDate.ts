import { hasErrorInfo } from '../converter/errorInfo.ts';
import { padZeros } from '../text/digits.ts';
import {
  _IsoStrParts,
  getISOStrFormatInfo,
  type IsoFormat,
  type IsoFormatInfo,
  type IsoParts,
  partsToIsoString,
} from './isoText.ts';

function partsOf(date: Date): IsoParts {
  return [
    date.getFullYear(),
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
    date.getMilliseconds(),
  ];
}

function localDate([year, month, day, ...time]: Readonly<IsoParts>): Date {
  const date = new Date(0);
  // The `Date` constructor would add 1900 to years below 100.
  date.setFullYear(year, month - 1, day);
  date.setHours(...time);
  return date;
}

function utcDate([year, month, day, ...time]: Readonly<IsoParts>): Date {
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day);
  date.setUTCHours(...time);
  return date;
}

/** Returns the minutes east of UTC for "Z", "+05", "-0330" or "-03:30". */
export function minutesOf(timeZone: string): number {
  const [hours = 0, minutes = 0] = timeZone.match(/\d\d/g)?.map(Number) ?? [];
  return (timeZone.startsWith('-') ? -1 : 1) * (hours * 60 + minutes);
}

/** Returns a date or milliseconds as local time of the device. */
export function dateToLocalIso(value: Date | number): string {
  return partsToIsoString(partsOf(new Date(value)));
}

function dateOf(text: string, createDate: (info: IsoFormatInfo) => Date): Date {
  try {
    return createDate(getISOStrFormatInfo(text));
  } catch (error) {
    if (hasErrorInfo(error)) return new Date(Number.NaN);
    throw error;
  }
}

/** Reads a text as local time, regardless of its time zone. Returns an invalid date if it isn't ISO. */
export function isoToLocalDate(text: string): Date {
  return dateOf(text, ({ isoStrParts }) => localDate(isoStrParts));
}

/** Returns the moment that a text defines. Returns an invalid date if it isn't ISO. */
export function isoToDate(text: string): Date {
  return dateOf(text, ({ format, timeZone, isoStrParts }) =>
    format === 'local'
      ? localDate(isoStrParts)
      : new Date(utcDate(isoStrParts).getTime() - minutesOf(timeZone) * 60_000),
  );
}

/**
 * Returns an offset such as "+05:30" after a prefix. `invert` is for results of `getTimezoneOffset`, which count
 * minutes west of UTC. Without `withMinutes`, whole hours are written as "+05".
 */
export function getTimeStringFromOffset(prefix: string, offset: number, invert: boolean, withMinutes: boolean): string {
  const east = invert ? -offset : offset;
  // Before time zones were introduced, offsets also had seconds.
  const size = Math.round(Math.abs(east));
  const minutes = size % 60;
  const text = `${prefix}${east < 0 ? '-' : '+'}${padZeros(Math.trunc(size / 60), 2)}`;
  return withMinutes || minutes > 0 ? `${text}:${padZeros(minutes, 2)}` : text;
}

/** Converts a local ISO text to another format. A time without a date doesn't change, since it has no offset. */
export function convertISOString(text: string, format: IsoFormat | 'auto' | 'invariant'): string {
  if (text.startsWith('T') || (format !== 'offset' && format !== 'zulu')) return text;
  const date = localDate(_IsoStrParts(text));
  if (format === 'zulu') return date.toISOString().replace(/\.?0+Z$/, 'Z');
  const dateTime = text.includes('T') ? text : `${text}T00:00:00`;
  return `${dateTime}${getTimeStringFromOffset('', date.getTimezoneOffset(), true, true)}`;
}
