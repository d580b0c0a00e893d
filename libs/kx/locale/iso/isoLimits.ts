import { _dateTime, type DateTimeField } from './dateTimeFields.ts';
import { isoToDate } from './isoDate.ts';
import { getISOStrFormatInfo, type IsoFormat } from './isoText.ts';

const timeFields = ['hours', 'minutes', 'seconds', 'milliseconds'] as const satisfies readonly DateTimeField[];

export function _getISOStrFormatType(text: string): IsoFormat {
  return getISOStrFormatInfo(text).format;
}

/** Negative when the first is earlier. A text without a date is one of today. */
export function _compareISODates(first: string, second: string): number {
  return isoToDate(first).getTime() - isoToDate(second).getTime();
}

/** The same day at midnight. */
export function _clearTime(text: string): string {
  return _dateTime(text, { hours: 0, minutes: 0, seconds: 0, milliseconds: 0 });
}

/** The second text with the time of the first, as both are written. */
export function _copyTimeOver(from: string, to: string): string {
  return _dateTime(to, _dateTime(from, timeFields));
}

/** A limit that is a time alone holds on the day of the value. */
export function _minMaxIsoString(limit: string | null | undefined, value: string | null | undefined): string | null {
  if (!limit) return null;
  const [date] = (value ?? '').split('T');
  return limit.startsWith('T') && date ? `${date}${limit}` : limit;
}

/** Throws for the first of them that is set and no ISO text. */
export function _verifyValueMinMax(...texts: readonly (string | null | undefined)[]): void {
  for (const text of texts) if (text) getISOStrFormatInfo(text);
}
