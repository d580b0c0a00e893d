import type { PatternPiece } from '../pattern/patternPieces.ts';
import { dayPeriodIn, extractNames } from './names.ts';
import { checkRange } from './parseErrors.ts';
import { mismatchOf, type ReadFields, type Reading } from './reading.ts';
import { findTime, midnight, type TimeOfDay } from './timeOfDay.ts';

type DateField = 'year' | 'month' | 'day';

/** A number in a date: not a part of a time, and not a year with a missing digit. */
const number = '(?<![\\d:])(\\d{4}|\\d{1,2})(?![\\d:])';
const twoNumbers = new RegExp(`${number}\\D+${number}`);
const threeNumbers = new RegExp(`${number}\\D+${number}\\D+${number}`);

/** Sorts year, month and day by their order in the pattern. Fields that the pattern doesn't contain come first. */
function orderIn(pieces: readonly PatternPiece[], fields: readonly DateField[]): readonly DateField[] {
  const placeOf = (field: DateField) =>
    pieces.findIndex((piece) => typeof piece !== 'string' && piece.kind.replace('Name', '') === field);
  return fields.toSorted((first, second) => placeOf(first) - placeOf(second));
}

const isYear = (digits: string) => digits.length > 2 || Number(digits) > 31;

/**
 * Decides which of three numbers is the year, the month and the day. A number that can only be one of them takes
 * precedence over the order of the pattern.
 */
function assignNumbers(numbers: readonly string[], order: readonly DateField[]): Record<DateField, number> {
  const placeOf = (field: DateField) => order.indexOf(field);
  const year = numbers.some(isYear) ? numbers.findLastIndex(isYear) : placeOf('year');
  const others = [0, 1, 2].filter((place) => place !== year);
  const largeDay = others.find((place) => Number(numbers[place]) > 12);
  // If the year comes first, the month follows it. Otherwise, a year in the place of the day means that the day is in
  // the place of the year.
  const isYearFirst = year === 0 && placeOf('year') !== 0;
  const usualDay = isYearFirst ? 2 : year === placeOf('day') ? placeOf('year') : placeOf('day');
  const day = largeDay ?? usualDay;
  const month = others.find((place) => place !== day);
  const numberAt = (place = -1) => Number(numbers[place]);
  return { year: numberAt(year), month: numberAt(month), day: numberAt(day) };
}

/** For dates with the name of a month, in which only year and day are numbers. */
function assignYearAndDay(numbers: readonly string[], order: readonly DateField[]): Record<'year' | 'day', number> {
  const year = numbers.some(isYear) ? numbers.findLastIndex(isYear) : order.indexOf('year');
  return { year: Number(numbers[year]), day: Number(numbers[1 - year]) };
}

function hourLetterOf(pieces: readonly PatternPiece[]): string | undefined {
  const hour = pieces.find((piece) => typeof piece !== 'string' && piece.kind === 'hour');
  return typeof hour === 'object' ? hour.run[0] : undefined;
}

/** Matches texts that begin with a time, as in 9:30, 9.30, 9h30 or 9 pm. 9.03.26 may be another date. */
const startsWithTime = /^\D*\d{1,2}(?::\d|\.\d\d(?!\.)|\s?\p{L})/u;

/**
 * Reads the time from the text around the numbers of the date. Throws an error for numbers that belong to neither: the
 * field would drop them, because it then shows only what it has read.
 */
function readTime(text: string, reading: Reading): TimeOfDay {
  if (reading.style !== 'time' && !/\d/.test(text)) return midnight;
  const { names, pattern, style } = reading;
  const fromFirstToLastNumber = text.replace(/^\D+|\D+$/g, '');
  const isTime =
    dayPeriodIn(fromFirstToLastNumber, names) === undefined && (style !== 'date' || startsWithTime.test(text));
  const time = isTime && findTime(text, hourLetterOf(pattern.pieces), dayPeriodIn(text, names));
  if (!time) throw mismatchOf(reading);
  // A pasted date can include a time.
  return style === 'date' ? midnight : time;
}

const noDate = { year: undefined, month: undefined, day: undefined, weekday: undefined };
const noZone = { offset: undefined, timeZone: undefined };

/**
 * Reads a date in another format than that of the pattern: in another order, with names instead of numbers, or without
 * a time.
 */
export function _parseLenient(reading: Reading): ReadFields {
  if (reading.style === 'time') return { ...noDate, time: readTime(reading.text, reading), ...noZone };
  const { month, weekday, remainingText } = extractNames(reading.text, reading.names);
  const match = (month === undefined ? threeNumbers : twoNumbers).exec(remainingText);
  if (!match) throw mismatchOf(reading);
  const [whole, ...numbers] = match;
  const { pieces } = reading.pattern;
  const date =
    month === undefined
      ? assignNumbers(numbers, orderIn(reading.digitPattern.pieces, ['year', 'month', 'day']))
      : { ...assignYearAndDay(numbers, orderIn(pieces, ['year', 'day'])), month: month + 1 };
  checkRange('month', date.month, 1, 12);
  const textAroundDate = `${remainingText.slice(0, match.index)} ${remainingText.slice(match.index + whole.length)}`;
  return { ...date, weekday, time: readTime(textAroundDate, reading), ...noZone };
}
