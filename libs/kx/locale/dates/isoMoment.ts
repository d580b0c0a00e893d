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
const dayOfTimes = '2021-01-10';

const oneMinute = 60_000;

/** The text with date, time and, if it has a zone, minutes in its offset. Throws for what is no ISO text. */
export function completeIso(text: string): string {
  const match = _ISO_DATE_REGEXP.exec(text) ?? _throwInvalidISOStringSyntax(text);
  if (!text.includes('T')) return `${text}T00:00:00`;
  const zone = match[1] ?? match[2] ?? '';
  const dateTime = text.slice(0, text.length - zone.length);
  const offset = zone.length > 1 ? `${zone.slice(0, 3)}:${zone.slice(3).replace(':', '') || '00'}` : zone;
  return `${text.startsWith('T') ? dayOfTimes : ''}${dateTime}${offset}`;
}

function wallTimeOf(dateTime: string): number {
  const wallTime = Date.parse(`${dateTime}Z`);
  // The platform takes February 30 for March 2.
  const day = dateTime.slice(8, 10);
  if (wallTime && (day < '29' || new Date(wallTime).getUTCDate() === Number(day))) return wallTime;
  const [year, month, date, ...time] = _IsoStrParts(dateTime);
  return new Date(0).setUTCFullYear(year, month - 1, date) + Date.UTC(1970, 0, 1, ...time);
}

/** Reads a complete ISO text. Throws for one that names a day or a time that doesn't exist. */
export function readIso(text: string): IsoMoment {
  const zone = /(?:Z|[-+]\d\d:\d\d)$/.exec(text)?.[0];
  if (zone === undefined) return { wallTime: wallTimeOf(text), offset: undefined };
  const minutes = Number(zone.slice(1, 3)) * 60 + Number(zone.slice(4));
  return {
    wallTime: wallTimeOf(text.slice(0, -zone.length)),
    offset: zone === 'Z' ? 0 : zone.startsWith('-') ? -minutes : minutes,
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
