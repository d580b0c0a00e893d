import { minutesOf } from '../iso/isoDate.ts';
import { _ISO_DATE_REGEXP, _IsoStrParts, _throwInvalidISOStringSyntax } from '../iso/isoText.ts';
import type { TimeZone } from './zone/timeZone.ts';

/** What an ISO text says. Wall times are milliseconds, as if they were UTC. */
export interface IsoMoment {
  readonly wallTime: number;
  /** Minutes east of UTC; a text without a zone has none. */
  readonly offset: number | undefined;
}

/**
 * A time alone counts as one of this day wherever a zone is at play: if today's summer time decided, a stored time would read
 * an hour off half a year later.
 */
export const dayOfTimes = '2021-01-10';

const oneMinute = 60_000;

function wallTimeOf(dateTime: string): number {
  const wallTime = Date.parse(`${dateTime}Z`);
  // The platform takes February 30 for March 2.
  const day = dateTime.slice(8, 10);
  if (wallTime && (day < '29' || new Date(wallTime).getUTCDate() === Number(day))) return wallTime;
  const [year, month, date, ...time] = _IsoStrParts(dateTime);
  return new Date(0).setUTCFullYear(year, month - 1, date) + Date.UTC(1970, 0, 1, ...time);
}

/** Throws for what is no ISO text, or names a day or a time that doesn't exist. */
export function readIso(text: string): IsoMoment {
  const match = _ISO_DATE_REGEXP.exec(text) ?? _throwInvalidISOStringSyntax(text);
  const zone = match[1] ?? match[2];
  if (!text.includes('T')) return { wallTime: wallTimeOf(`${text}T00:00:00`), offset: undefined };
  const dateTime = zone ? text.slice(0, -zone.length) : text;
  return {
    wallTime: wallTimeOf(dateTime.startsWith('T') ? `${dayOfTimes}${dateTime}` : dateTime),
    offset: zone ? minutesOf(zone) : undefined,
  };
}

/** Milliseconds since the epoch. A text without a zone is the zone's wall time. */
export function instantOf({ wallTime, offset }: IsoMoment, zone: TimeZone): number {
  const west = offset === undefined ? zone.ofset(zone.parse(wallTime)) : -offset;
  return wallTime + west * oneMinute;
}

export function wallTimeAt(instant: number, zone: TimeZone): number {
  return instant - zone.ofset(zone.at(instant)) * oneMinute;
}

/** A wall time as ISO text without a zone. */
export function isoTextOf(wallTime: number): string {
  return new Date(wallTime).toISOString().replace(/\.?0*Z$/, '');
}
