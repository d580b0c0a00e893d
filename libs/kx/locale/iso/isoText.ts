import { withErrorInfo } from '../converter/errorInfo.ts';
import { padZeros, trimRightZeros, zeroPad } from '../text/digits.ts';

/** Year, month (from 1), day, hours, minutes, seconds and milliseconds. */
export type IsoParts = [
  year: number,
  month: number,
  day: number,
  hours: number,
  minutes: number,
  seconds: number,
  milliseconds: number,
];

export type IsoFormat = 'local' | 'zulu' | 'offset';

export interface IsoFormatInfo {
  readonly format: IsoFormat;
  readonly dateTime: string;
  /** "Z", an offset, or empty for local time. */
  readonly timeZone: string;
  readonly isoStrParts: IsoParts;
}

const zonePattern = '(Z|[+-]\\d{2}(?::?\\d{2})?)?';
const timePattern = 'T\\d{2}:\\d{2}(?::\\d{2}(?:\\.\\d+)?)?';

/**
 * Matches a date, a time after "T", or both. The time zone is in the first or the second group. A year without a month
 * isn't a date.
 */
export const _ISO_DATE_REGEXP = new RegExp(
  `^(?:-?\\d{4}-\\d{2}(?:-\\d{2})?(?:${timePattern}${zonePattern})?|${timePattern}${zonePattern})$`,
);

export function _throwInvalidISOStringSyntax(text: string): never {
  const error = new Error(`The string ${text} is not a valid ISO 8601 date-time.`);
  throw withErrorInfo(error, 'invalidISOString', { isoStr: text });
}

export function _throwInvalidISOStringRange(
  text: string,
  propertyName: string,
  value: number,
  minValue: number,
  maxValue: number,
): never {
  const error = new RangeError(
    `The string ${text} is not a valid ISO 8601 date-time: ${value} is out of range. Enter a value between ${minValue} and ${maxValue} for ${propertyName}.`,
  );
  throw withErrorInfo(error, 'isoStringOutOfRange', { isoString: text, propertyName, value, minValue, maxValue });
}

/** `month` starts at 0, and can be outside the year. */
export function _getDaysInMonth(year: number, month: number): number {
  const lastDay = new Date(0);
  lastDay.setUTCFullYear(year, month + 1, 0);
  return lastDay.getUTCDate();
}

function splitZone(text: string): readonly [dateTime: string, timeZone: string] {
  const match = _ISO_DATE_REGEXP.exec(text) ?? _throwInvalidISOStringSyntax(text);
  const timeZone = match[1] ?? match[2] ?? '';
  return [text.slice(0, text.length - timeZone.length), timeZone];
}

/**
 * Returns the parts as written, regardless of the time zone. A time without a date is on today's date. A month without
 * a day has the day of today's date.
 */
export function _IsoStrParts(text: string): IsoParts {
  const [dateTime] = splitZone(text);
  const inRange = (propertyName: string, value: number, minimum: number, maximum: number) =>
    value >= minimum && value <= maximum
      ? value
      : _throwInvalidISOStringRange(text, propertyName, value, minimum, maximum);

  const [dateText = '', timeText = ''] = dateTime.split('T');
  const today = new Date();
  let [year, month, day] = [today.getFullYear(), today.getMonth() + 1, today.getDate()];
  if (dateText) {
    const [yearText, monthText, dayText] = dateText.replace(/^-/, '').split('-');
    year = Number(yearText);
    month = inRange('month', Number(monthText), 1, 12);
    const days = _getDaysInMonth(year, month - 1);
    day = dayText ? inRange('day', Number(dayText), 1, days) : Math.min(day, days);
    if (dateText.startsWith('-')) year = -year;
  }
  const [clock = '', fraction = ''] = timeText.split('.');
  const [hours = 0, minutes = 0, seconds = 0] = clock.split(':').map(Number);
  return [
    year,
    month,
    day,
    inRange('hour', hours, 0, 24),
    inRange('minute', minutes, 0, 59),
    inRange('second', seconds, 0, 59),
    // Servers send more digits than a date can store.
    Number(zeroPad(fraction, 3, false).slice(0, 3)),
  ];
}

export function getISOStrFormatInfo(text: string): IsoFormatInfo {
  const [dateTime, timeZone] = splitZone(text);
  return {
    format: timeZone === '' ? 'local' : timeZone === 'Z' ? 'zulu' : 'offset',
    dateTime,
    timeZone,
    isoStrParts: _IsoStrParts(dateTime),
  };
}

export function partsToIsoString(parts: Readonly<IsoParts>): string {
  const [year, month, day, hours, minutes, seconds, milliseconds] = parts;
  const date = [padZeros(year, 4), padZeros(month, 2), padZeros(day, 2)].join('-');
  const time = [hours, minutes, seconds].map((value) => padZeros(value, 2)).join(':');
  return `${date}T${time}${milliseconds > 0 ? `.${trimRightZeros(padZeros(milliseconds, 3))}` : ''}`;
}
