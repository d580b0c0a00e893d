import { _dateTime, type DateTimeField } from './dateTimeFields.ts';
import { isoToDate } from './isoDate.ts';
import { getISOStrFormatInfo, type IsoFormat } from './isoText.ts';

const timeFields = ['hours', 'minutes', 'seconds', 'milliseconds'] as const satisfies readonly DateTimeField[];

export function _getISOStrFormatType(text: string): IsoFormat {
  return getISOStrFormatInfo(text).format;
}

/** Returns a negative number if the first text is earlier. A time without a date belongs to today. */
export function _compareISODates(first: string, second: string): number {
  return isoToDate(first).getTime() - isoToDate(second).getTime();
}

/** Returns the same day at midnight. */
export function _clearTime(text: string): string {
  return _dateTime(text, { hours: 0, minutes: 0, seconds: 0, milliseconds: 0 });
}

/** Returns the second text with the time of the first. Doesn't convert between time zones. */
export function _copyTimeOver(from: string, to: string): string {
  return _dateTime(to, _dateTime(from, timeFields));
}

/** A limit without a date applies to the day of the value. */
export function _minMaxIsoString(limit: string | null | undefined, value: string | null | undefined): string | null {
  if (!limit) return null;
  const [date] = (value ?? '').split('T');
  return limit.startsWith('T') && date ? `${date}${limit}` : limit;
}

/** Throws for the first text that is set, but isn't ISO. */
export function _verifyValueMinMax(...texts: readonly (string | null | undefined)[]): void {
  for (const text of texts) if (text) getISOStrFormatInfo(text);
}
