import type { PatternPiece } from '../pattern/patternPieces.ts';
import { dayPeriodIn, takeNames } from './names.ts';
import { checkRange } from './parseErrors.ts';
import { mismatchOf, type ReadFields, type Reading } from './reading.ts';
import { findTime, midnight, type TimeOfDay } from './timeOfDay.ts';

type DateField = 'year' | 'month' | 'day';

/** A number of a date: no part of a time, and no year with a digit missing. */
const number = '(?<![\\d:])(\\d{4}|\\d{1,2})(?![\\d:])';
const twoNumbers = new RegExp(`${number}\\D+${number}`);
const threeNumbers = new RegExp(`${number}\\D+${number}\\D+${number}`);

/** Year, month and day in the order of the pattern. Those that it lacks come first. */
function orderIn(pieces: readonly PatternPiece[], fields: readonly DateField[]): readonly DateField[] {
  const placeOf = (field: DateField) =>
    pieces.findIndex((piece) => typeof piece !== 'string' && piece.kind.replace('Name', '') === field);
  return fields.toSorted((first, second) => placeOf(first) - placeOf(second));
}

const isYear = (digits: string) => digits.length > 2 || Number(digits) > 31;

/** Which of three numbers is what. A size that leaves no doubt counts more than the order of the pattern. */
function assign(numbers: readonly string[], order: readonly DateField[]): Record<DateField, number> {
  const placeOf = (field: DateField) => order.indexOf(field);
  const year = numbers.some(isYear) ? numbers.findLastIndex(isYear) : placeOf('year');
  const others = [0, 1, 2].filter((place) => place !== year);
  const largeDay = others.find((place) => Number(numbers[place]) > 12);
  // A year in the place of the day leaves its own place to that, and users who begin with the year go on with the month.
  const isYearFirst = year === 0 && placeOf('year') !== 0;
  const usualDay = isYearFirst ? 2 : year === placeOf('day') ? placeOf('year') : placeOf('day');
  const day = largeDay ?? usualDay;
  const month = others.find((place) => place !== day);
  const numberAt = (place = -1) => Number(numbers[place]);
  return { year: numberAt(year), month: numberAt(month), day: numberAt(day) };
}

/** With a month's name, only the year and the day are left. */
function assignTwo(numbers: readonly string[], order: readonly DateField[]): Record<'year' | 'day', number> {
  const year = numbers.some(isYear) ? numbers.findLastIndex(isYear) : order.indexOf('year');
  return { year: Number(numbers[year]), day: Number(numbers[1 - year]) };
}

function hourLetterOf(pieces: readonly PatternPiece[]): string | undefined {
  const hour = pieces.find((piece) => typeof piece !== 'string' && piece.kind === 'hour');
  return typeof hour === 'object' ? hour.run[0] : undefined;
}

/** Whatever stands around the numbers of the date. */
function readTime(text: string, reading: Reading): TimeOfDay {
  if (reading.style === 'date' || (reading.style === 'datetime' && !/\d/.test(text))) return midnight;
  const time = findTime(text, hourLetterOf(reading.pattern.pieces), dayPeriodIn(text, reading.names));
  if (!time) throw mismatchOf(reading);
  return time;
}

const noDate = { year: undefined, month: undefined, day: undefined, weekday: undefined };
const noZone = { offset: undefined, timeZone: undefined };

/** Reads a date in another form than the pattern's: in another order, with names in place of numbers, without a time. */
export function _parseLenient(reading: Reading): ReadFields {
  if (reading.style === 'time') return { ...noDate, time: readTime(reading.text, reading), ...noZone };
  const { month, weekday, rest } = takeNames(reading.text, reading.names);
  const match = (month === undefined ? threeNumbers : twoNumbers).exec(rest);
  if (!match) throw mismatchOf(reading);
  const [whole, ...numbers] = match;
  const { pieces } = reading.pattern;
  const date =
    month === undefined
      ? assign(numbers, orderIn(pieces, ['year', 'month', 'day']))
      : { ...assignTwo(numbers, orderIn(pieces, ['year', 'day'])), month: month + 1 };
  checkRange('month', date.month, 1, 12);
  const around = `${rest.slice(0, match.index)} ${rest.slice(match.index + whole.length)}`;
  return { ...date, weekday, time: readTime(around, reading), ...noZone };
}
