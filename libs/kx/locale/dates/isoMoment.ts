import { minutesOf } from '../iso/isoDate.ts';
import { _ISO_DATE_REGEXP, _IsoStrParts, _throwInvalidISOStringSyntax } from '../iso/isoText.ts';
import type { TimeZone } from './zone/timeZone.ts';

/** Content of an ISO text. The wall time is in milliseconds, as if it were UTC. */
export interface IsoMoment {
  readonly wallTime: number;
  /** Minutes east of UTC. Undefined for a text without a time zone. */
  readonly offset: number | undefined;
}

/**
 * Date for times without a date, if a time zone is involved. With today's date, a stored time would differ by an hour
 * half a year later because of daylight saving time.
 */
export const dateForTimes = '2021-01-10';

const oneMinute = 60_000;

function wallTimeOf(dateTime: string): number {
  const wallTime = Date.parse(`${dateTime}Z`);
  // `Date.parse` reads February 30 as March 2.
  const day = dateTime.slice(8, 10);
  if (wallTime && (day < '29' || new Date(wallTime).getUTCDate() === Number(day))) return wallTime;
  const [year, month, date, ...time] = _IsoStrParts(dateTime);
  return new Date(0).setUTCFullYear(year, month - 1, date) + Date.UTC(1970, 0, 1, ...time);
}

/** Throws if the text isn't ISO, or if its day or time doesn't exist. */
export function readIso(text: string): IsoMoment {
  const match = _ISO_DATE_REGEXP.exec(text) ?? _throwInvalidISOStringSyntax(text);
  const zone = match[1] ?? match[2];
  if (!text.includes('T')) return { wallTime: wallTimeOf(`${text}T00:00:00`), offset: undefined };
  const dateTime = zone ? text.slice(0, -zone.length) : text;
  return {
    wallTime: wallTimeOf(dateTime.startsWith('T') ? `${dateForTimes}${dateTime}` : dateTime),
    offset: zone ? minutesOf(zone) : undefined,
  };
}

/** Returns milliseconds since the epoch. A text without a time zone is a wall time of `zone`. */
export function instantOf({ wallTime, offset }: IsoMoment, zone: TimeZone): number {
  const minutesBehindUtc = offset === undefined ? zone.ofset(zone.parse(wallTime)) : -offset;
  return wallTime + minutesBehindUtc * oneMinute;
}

export function wallTimeAt(instant: number, zone: TimeZone): number {
  return instant - zone.ofset(zone.at(instant)) * oneMinute;
}

/** Returns a wall time as ISO text without a time zone. */
export function isoTextOf(wallTime: number): string {
  return new Date(wallTime).toISOString().replace(/\.?0*Z$/, '');
}
