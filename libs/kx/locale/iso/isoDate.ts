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
  // A constructor would take a year below 100 for one of the last century.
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

/** Minutes east of UTC, of "Z", "+05", "-0330" or "-03:30". */
export function minutesOf(timeZone: string): number {
  const [hours = 0, minutes = 0] = timeZone.match(/\d\d/g)?.map(Number) ?? [];
  return (timeZone.startsWith('-') ? -1 : 1) * (hours * 60 + minutes);
}

/** A date or milliseconds, as the user's clock shows them. */
export function dateToLocalIso(value: Date | number): string {
  return partsToIsoString(partsOf(new Date(value)));
}

function dateOf(text: string, make: (info: IsoFormatInfo) => Date): Date {
  try {
    return make(getISOStrFormatInfo(text));
  } catch (error) {
    if (hasErrorInfo(error)) return new Date(Number.NaN);
    throw error;
  }
}

/** What the text says, taken as local time whatever its zone. Not a valid date for a text that is not ISO. */
export function isoToLocalDate(text: string): Date {
  return dateOf(text, ({ isoStrParts }) => localDate(isoStrParts));
}

/** The moment that the text names. Not a valid date for a text that is not ISO. */
export function isoToDate(text: string): Date {
  return dateOf(text, ({ format, timeZone, isoStrParts }) =>
    format === 'local'
      ? localDate(isoStrParts)
      : new Date(utcDate(isoStrParts).getTime() - minutesOf(timeZone) * 60_000),
  );
}

/**
 * An offset as "+05:30" after a prefix. Dates count theirs west of UTC: `invert` turns that round. Without `withMinutes`
 * whole hours are written as "+05".
 */
export function getTimeStringFromOffset(prefix: string, offset: number, invert: boolean, withMinutes: boolean): string {
  const east = invert ? -offset : offset;
  // Before the zones were drawn, clocks differed by seconds too.
  const size = Math.round(Math.abs(east));
  const minutes = size % 60;
  const text = `${prefix}${east < 0 ? '-' : '+'}${padZeros(Math.trunc(size / 60), 2)}`;
  return withMinutes || minutes > 0 ? `${text}:${padZeros(minutes, 2)}` : text;
}

/** Local ISO text in another format. A time alone stays, since no offset belongs to it. */
export function convertISOString(text: string, format: IsoFormat | 'auto' | 'invariant'): string {
  if (text.startsWith('T') || (format !== 'offset' && format !== 'zulu')) return text;
  const date = localDate(_IsoStrParts(text));
  if (format === 'zulu') return date.toISOString().replace(/\.?0+Z$/, 'Z');
  const dateTime = text.includes('T') ? text : `${text}T00:00:00`;
  return `${dateTime}${getTimeStringFromOffset('', date.getTimezoneOffset(), true, true)}`;
}
