import { NativeDateTimeConverter } from '../../locale/dates/nativeDateTimeConverter.ts';
import { toWallTime } from '../../locale/dates/wallTime.ts';
import { _ISO_DATE_REGEXP, getISOStrFormatInfo } from '../../locale/iso/isoText.ts';
import { padZeros } from '../../locale/text/digits.ts';
import { type Day, toIsoDate } from './day.ts';

/**
 * Converts a wall time to the format of the current value, so that the format in which the field stores dates doesn't
 * change.
 */
export function toValueFormat(wallTime: string, value: string, timeZone: string | undefined): string {
  // When the clocks go back, an hour occurs twice. An unchanged value must not move from one of these hours to the
  // other.
  if (wallTime === toWallTime(value, timeZone)) return value;
  const { format } = getISOStrFormatInfo(value);
  return format === 'local' ? wallTime : createConverter(format, timeZone).parse(wallTime);
}

interface FieldView {
  readonly timeZone: string | undefined;
  readonly format: (isoText: string) => unknown;
}

/** Combines a parsed text with the parts of the value that the field doesn't show. */
export function mergeWithValue(parsed: string, value: string, { timeZone, format }: FieldView): string {
  if (!_ISO_DATE_REGEXP.test(parsed)) return parsed;
  const typedWallTime = toWallTime(parsed, timeZone);
  const [day = '', time] = typedWallTime.split('T');
  const [dayBefore = '', timeBefore] = toWallTime(value, timeZone).split('T');
  const join = (date: string, clock: string | undefined) => (clock === undefined ? date : `${date}T${clock}`);
  const withTypedTime = join(day || dayBefore, time ?? timeBefore);
  // Keeps the stored time if the field would show the same text. For example, seconds are often stored but not shown.
  const withStoredTime = join(day || dayBefore, timeBefore);
  const wallTime = format(withStoredTime) === format(withTypedTime) ? withStoredTime : withTypedTime;
  const hasSameFormat = getISOStrFormatInfo(parsed).format === getISOStrFormatInfo(value).format;
  return hasSameFormat && wallTime === typedWallTime ? parsed : toValueFormat(wallTime, value, timeZone);
}

function createConverter(isoStrFormat: 'zulu' | 'offset', timeZone: string | undefined): NativeDateTimeConverter {
  return new NativeDateTimeConverter({ isoStrFormat, ...(timeZone && { timeZone }) });
}

/** Changes the day, and keeps the time if there is one. */
export function withDay(wallTime: string, day: Day): string {
  const time = wallTime.indexOf('T');
  return `${toIsoDate(day)}${time < 0 ? '' : wallTime.slice(time)}`;
}

export function minutesOfDay(wallTime: string): number {
  const [hours = 0, minutes = 0] = (wallTime.split('T')[1] ?? '').split(':').map(Number);
  return hours * 60 + minutes;
}

/** Changes the time, and keeps the day. Returns the same wall time if the minute doesn't change. */
export function withMinutes(wallTime: string, minutes: number): string {
  if (wallTime.includes('T') && minutesOfDay(wallTime) === minutes) return wallTime;
  return `${wallTime.split('T')[0]}T${padZeros(Math.floor(minutes / 60), 2)}:${padZeros(minutes % 60, 2)}:00`;
}
