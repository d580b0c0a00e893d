/*
 * Reads a text that has the form of the pattern, and returns undefined if it has another form. The
 * pattern becomes one regular expression with a capturing group for each field, and the groups are
 * matched to the fields by their order. A text of the right form with an impossible value goes to
 * `checkRange`, which reports the value.
 */
import type { CalendarNode } from '../../data/localeElements.ts';
import { unifyCharacters } from '../../text/unifyCharacters.ts';
import { type FieldKind, widthOf } from '../pattern/dateTimePatternTables.ts';
import type { PatternPiece } from '../pattern/patternPieces.ts';
import { dayPeriodIn, escaped, nameExpression, positionOf } from './names.ts';
import { checkRange } from './parseErrors.ts';
import type { ReadFields, Reading } from './reading.ts';
import { readFraction, readHour } from './timeOfDay.ts';

const someText = '(.+?)';
/** Era or day period. A number after it, as in "2:05 PM 9", isn't a part of it. */
const someWords = '(\\D+?)';
const upToTwoDigits = '(\\d{1,2})';
/**
 * Matches Z, +05, +0530 and +05:30.
 */
const offset = '(Z|[-+]\\d\\d(?::?\\d\\d)?)';

/**
 * Each expression needs exactly one capturing group. Another one would shift the texts of all
 * later fields.
 */
const expressions: Readonly<Record<Exclude<FieldKind, 'monthName' | 'weekday'>, string>> = {
  era: someWords,
  // Three digits are a typing error.
  year: '(\\d{4}|\\d{1,2})',
  month: upToTwoDigits,
  day: upToTwoDigits,
  dayPeriod: someWords,
  hour: upToTwoDigits,
  minute: upToTwoDigits,
  second: upToTwoDigits,
  fraction: '(\\d{1,3})',
  zoneName: someText,
  zoneId: '([\\w/+-]+)',
  tzhm: offset,
  tzhsepm: offset,
  tzh: offset,
};

function expressionOf(pieces: readonly PatternPiece[], { months, days }: CalendarNode): RegExp {
  const parts = pieces.map((piece) => {
    if (typeof piece === 'string') return escaped(unifyCharacters(piece));
    // Also matches unknown names, so that `readMonthName` can report them.
    if (piece.kind === 'monthName') return nameExpression(months);
    return piece.kind === 'weekday' ? nameExpression(days) : expressions[piece.kind];
  });
  // Spaces are replaced after joining, so those inside names may vary in length too.
  return new RegExp(`^${parts.join('').trim().replace(/\s+/g, '\\s+')}$`, 'iu');
}

function readMonthName(typed: string, run: string, { months }: CalendarNode): number {
  const position = positionOf(typed, months);
  // The run only selects the names for the message. `positionOf` accepts full and abbreviated
  // names for either width.
  const names = Object.values(months[run.startsWith('L') ? 'stand-alone' : 'format'][widthOf(run)]);
  checkRange('month name', position, 0, 11, { value: typed, low: names[0] ?? 1, high: names[11] ?? 12 });
  return position + 1;
}

function readWeekday(typed: string, run: string, { days }: CalendarNode): number {
  const index = positionOf(typed, days);
  const { sun, sat } = days[run.startsWith('c') ? 'stand-alone' : 'format'][widthOf(run)];
  checkRange('weekday', index, 0, 6, { value: typed, low: sun, high: sat });
  // Stays 0 for Sunday, as `checkWeekday` expects, while months count from 1.
  return index;
}

/** Parses a text that matches the pattern exactly. Returns undefined for other texts. */
export function readExactly({ text, pattern, names }: Reading): ReadFields | undefined {
  const match = expressionOf(pattern.pieces, names).exec(text);
  if (!match) return undefined;
  const fields = pattern.pieces.filter((piece) => typeof piece !== 'string');
  // Literal pieces have no group, so the field at index 0 belongs to `match[1]`. If a kind occurs
  // twice, the last one counts.
  const typedFields = new Map(fields.map(({ kind, run }, index) => [kind, { text: match[index + 1] ?? '', run }]));

  const numberOf = (kind: 'year' | 'month' | 'day' | 'minute' | 'second') => {
    const found = typedFields.get(kind);
    return found && Number(found.text);
  };
  const [monthName, weekday, hour] = [
    typedFields.get('monthName'),
    typedFields.get('weekday'),
    typedFields.get('hour'),
  ];
  const month = monthName ? readMonthName(monthName.text, monthName.run, names) : numberOf('month');
  // `startOf` would take month 13 as January of the next year.
  if (month !== undefined) checkRange('month', month, 1, 12);
  const dayPeriod = dayPeriodIn(typedFields.get('dayPeriod')?.text ?? '', names);
  const time = {
    hour: hour ? readHour(Number(hour.text), hour.run[0], dayPeriod) : 0,
    minute: numberOf('minute') ?? 0,
    second: numberOf('second') ?? 0,
    millisecond: readFraction(typedFields.get('fraction')?.text ?? ''),
  };
  checkRange('minute', time.minute, 0, 59);
  checkRange('second', time.second, 0, 59);
  // The day isn't checked here, because its limit depends on the month and year; `dayOfFields`
  // does that.
  return {
    year: numberOf('year'),
    month,
    day: numberOf('day'),
    weekday: weekday && readWeekday(weekday.text, weekday.run, names),
    time,
    offset: (typedFields.get('tzhm') ?? typedFields.get('tzhsepm') ?? typedFields.get('tzh'))?.text.toUpperCase(),
    timeZone: typedFields.get('zoneId')?.text,
  };
}
