import dayjs from 'dayjs';

/** Returns 0 for January. */
export const getCurrentMonth = (): number => new Date().getMonth();

export const getTimestamp = (): number => Date.now();

export const formatDate = (date: Date): string => dayjs(date).format('YYYY-MM-DD');

/** Formats the local date and time, without a time zone. */
export function formatDateTime(date: Date): string {
  return dayjs(date).format('YYYY-MM-DDTHH:mm:ss');
}

/** Formats an instant the way servers do, such as "2026-12-27T08:00:00+00:00". */
export function formatInstant(date: Date): string {
  return `${date.toISOString().slice(0, 19)}+00:00`;
}

/**
 * Returns how far a clock moves between two moments, in milliseconds: 8 hours from 22:00 to 6:00, even in a night in
 * which the clocks change.
 */
export function getClockDuration(from: Date, to: Date): number {
  const clockChange = from.getTimezoneOffset() - to.getTimezoneOffset();
  return to.getTime() - from.getTime() + clockChange * 60_000;
}

/** Returns the moment at which a clock has moved this far, in milliseconds. */
export function addClockDuration(from: Date, duration: number): Date {
  const end = new Date(from);
  end.setMilliseconds(end.getMilliseconds() + duration);
  return end;
}

const dateOrTimePattern =
  /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(?:(Z)|([+-]\d\d)(?::?(\d\d))?)?)?$/i;

/**
 * Parses a date or time to milliseconds since 1970. NaN for other text. Times without a zone come from the server, in
 * UTC. Dates without a time start at midnight in the user's time zone.
 */
export function toInstant(value: unknown): number {
  const [, day, time, , hours, minutes = '00'] = dateOrTimePattern.exec(String(value)) ?? [];
  if (!day) return Number.NaN;
  return Date.parse(time ? `${day}T${time}${hours ? `${hours}:${minutes}` : 'Z'}` : `${day}T00:00`);
}

export interface DateFormatter {
  formatDate(date: Date): string;
  formatDateTime(date: Date): string;
}

const tokenPattern = /^\[\$([a-z]+)([^a-z].*)?\]$/;
const daysPattern = /^[+-]?\d+$/;
const timeOffsetPattern = /^([+-]?\d+)D([+-]?\d+)H([+-]?\d+)M([+-]?\d+)S?$/;

/**
 * Returns the date for a token such as "[$sysdate-7]" or "[$sysdatetime+0D9H30M0S]". Undefined if the text isn't a date
 * token.
 */
export function calculateDateReplacement(
  text: string,
  formatter: DateFormatter = { formatDate, formatDateTime },
  now = new Date(),
): string | undefined {
  if (!text) return text;
  const [, name, offset = ''] = tokenPattern.exec(text) ?? [];
  if (name === 'sysdate') {
    if (offset && !daysPattern.test(offset)) return undefined;
    const date = new Date(now);
    date.setDate(date.getDate() + Number(offset));
    return formatter.formatDate(date);
  }
  if (name === 'sysdatetime') {
    const parts = timeOffsetPattern.exec(offset)?.slice(1).map(Number);
    if (!parts) return formatter.formatDateTime(now);
    const [days = 0, hours = 0, minutes = 0, seconds = 0] = parts;
    // Sets the parts of the date instead of adding milliseconds, so that 9 hours mean 9 o'clock even when the clocks
    // change.
    const date = new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hours, minutes, seconds);
    return formatter.formatDateTime(date);
  }
  return undefined;
}

const dateFormatter: DateFormatter = { formatDate, formatDateTime: formatInstant };

/** For attributes that contain times. Days start at midnight in the user's time zone, not the server's. */
const timeFormatter: DateFormatter = {
  formatDate: (date) => formatInstant(new Date(date.getFullYear(), date.getMonth(), date.getDate())),
  formatDateTime: formatInstant,
};

/**
 * Replaces the date tokens in a query value, also in both halves of "from::to", in formats that all services
 * understand.
 */
export function replaceDates(value: unknown, attributeType?: string): unknown {
  if (typeof value !== 'string' || !value.includes('[$')) return value;
  const formatter = attributeType === 'datetime' ? timeFormatter : dateFormatter;
  return value
    .split('::')
    .map((part) => calculateDateReplacement(part, formatter) ?? part)
    .join('::');
}
