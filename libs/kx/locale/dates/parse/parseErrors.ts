/*
 * Creates the errors of the parser. Each one combines an English message with a code and
 * parameters, which `withErrorInfo` attaches. The functions that return an error leave throwing to
 * the caller, while `checkRange` throws by itself.
 */
import { withErrorInfo } from '../../converter/errorInfo.ts';

/**
 * Also the start of an error code, such as "datetimeFormatMismatch", so a renamed style changes
 * that code.
 */
export type DateTimeStyle = 'date' | 'time' | 'datetime';

/**
 * `readFields` in the native parser compares these names: 'month', 'month name' and 'weekday'
 * permit a second try with the lenient reader. Renaming them only here would end that.
 */
export type PropertyName =
  'year' | 'month' | 'month name' | 'day' | 'weekday' | 'hour' | 'minute' | 'second' | 'farctionalSecond';

/** Values for the message to the user. They replace the numbers that were compared. */
interface MessageValues {
  readonly value: string | number;
  readonly low: string | number;
  readonly high: string | number;
}

export function outOfRange(propertyName: PropertyName, { value, low, high }: MessageValues): Error {
  const message = `${value} is out of range.  Enter a value between ${low} and ${high} for ${propertyName}`;
  const parameters = { propertyName, value, minValue: low, maxValue: high };
  return withErrorInfo(new RangeError(message), 'datetimeOutOfRange', parameters);
}

/**
 * Compares `value`, but `messageValues` replace the numbers in the message. With pattern letter
 * "h", a typed 13 is checked against 0 to 11, and the user reads "between 1 and 12".
 */
export function checkRange(
  propertyName: PropertyName,
  value: number,
  low: number,
  high: number,
  messageValues: Partial<MessageValues> = {},
): void {
  // Negated so that NaN, for which both comparisons are false, is rejected too.
  if (!(value >= low && value <= high)) throw outOfRange(propertyName, { value, low, high, ...messageValues });
}

const styleNames = { date: 'date', time: 'time', datetime: 'date-time' } as const;

export function formatMismatch(style: DateTimeStyle, text: string, pattern: string): Error {
  const message = `The value "${text}" does not match the expected ${styleNames[style]} format "${pattern}"`;
  return withErrorInfo(new Error(message), `${style}FormatMismatch`, { value: text, format: pattern });
}

export function weekdayMismatch(weekday: string, day: number): Error {
  const message = `The weekday ${weekday} does not match the date ${day}`;
  return withErrorInfo(new Error(message), 'dateToWeekdayMismatch', { weekday, date: day });
}

const validPatterns = { date: 'MM/dd/yy', time: 'hh:mm:ss a', datetime: 'MM/dd/yy hh:mm:ss a' } as const;

/**
 * `unsupportedLetters` is the first run that `splitPattern` doesn't know, such as "QQ" in
 * "yyyy-QQ".
 */
export function invalidPattern(style: DateTimeStyle, pattern: string, unsupportedLetters: string): Error {
  const hint = validPatterns[style];
  const message = `Unexpected character(s) ${unsupportedLetters} encountered in the pattern "${pattern}" An example of a valid pattern is "${hint}".`;
  return withErrorInfo(new SyntaxError(message), 'optionValueInvalid', {
    propertyName: 'pattern',
    propertyValue: pattern,
    propertyValueHint: hint,
    // Callers look for this name, which ends with a space. Translated texts can't use it, because a space ends the name
    // of a placeholder.
    'propertyValueHint ': hint,
  });
}
