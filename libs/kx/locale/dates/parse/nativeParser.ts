/*
 * Turns a text that the user typed, or an ISO text, into ISO text. `parseImpl` first normalizes
 * digits and characters. An ISO text then goes straight to `isoResult`, while other texts become a
 * `Reading`, whose fields are read and combined into an `IsoMoment`. Both paths end in
 * `isoResult`, which applies the output format and the time zone. Wall times are milliseconds as
 * if the clock showed UTC, and offsets are minutes east of UTC.
 */
import { hasErrorInfo } from '../../converter/errorInfo.ts';
import { getGetOption } from '../../converter/optionReader.ts';
import type { LocaleElements } from '../../data/localeElements.ts';
import { calendarOf } from '../../data/mainNode.ts';
import { getTimeStringFromOffset, minutesOf } from '../../iso/isoDate.ts';
import { _ISO_DATE_REGEXP } from '../../iso/isoText.ts';
import { getLatnDigits } from '../../text/digits.ts';
import { unifyCharacters } from '../../text/unifyCharacters.ts';
import type { ResolvedNativeOptions } from '../dateOptions.ts';
import { dateForTimes, type IsoMoment, isoTextOf, readIso, wallTimeAt } from '../isoMoment.ts';
import { splitPattern } from '../pattern/patternPieces.ts';
import { CrvTimeZone } from '../zone/crvTimeZone.ts';
import { calendarDates } from './calendarDates.ts';
import { checkWeekday, dayOfFields } from './dateOfFields.ts';
import { readExactly } from './exactReader.ts';
import { _parseLenient } from './lenientReader.ts';
import { type DateTimeStyle, invalidPattern } from './parseErrors.ts';
import { mismatchOf, type ReadFields, type Reading } from './reading.ts';

const caller = 'NativeDateTimeConverter.parse';
const oneMinute = 60_000;
const oneDay = 86_400_000;

/**
 * Time options decide first: without them the style is 'date', even if no date option is set
 * either. `hour` alone gives 'time', and `hour` with `month` gives 'datetime'.
 */
function styleOf(options: ResolvedNativeOptions): DateTimeStyle {
  const has = (...names: readonly (keyof ResolvedNativeOptions)[]) => names.some((name) => options[name] !== undefined);
  if (!has('timeStyle', 'hour', 'minute', 'second', 'fractionalSecondDigits')) return 'date';
  return has('dateStyle', 'year', 'month', 'day', 'weekday') ? 'datetime' : 'time';
}

/**
 * If a month or weekday can't be read, the user may have typed the fields in another order, which the lenient reader
 * understands.
 */
const isWrongMonthOrWeekday = (error: unknown) =>
  hasErrorInfo(error) &&
  ['month', 'month name', 'weekday'].some((name) => name === error.errorInfo.parameterMap.propertyName);

/**
 * Tries the exact reader first. The lenient one follows only if `isLenient` is set and the exact
 * one found no match or failed at a month or weekday. Other errors, such as an hour out of range,
 * are final.
 */
function readFields(reading: Reading, isLenient: boolean): ReadFields {
  const { pattern, style } = reading;
  if (pattern.unsupportedLetters !== undefined) throw invalidPattern(style, pattern.text, pattern.unsupportedLetters);
  try {
    const exact = readExactly(reading);
    if (exact) return exact;
  } catch (problem) {
    if (!isLenient || !isWrongMonthOrWeekday(problem)) throw problem;
    try {
      return _parseLenient(reading);
    } catch {
      // Both readers failed. The first error is kept, because it names the month or weekday that
      // couldn't be read.
      throw problem;
    }
  }
  if (!isLenient) throw mismatchOf(reading);
  return _parseLenient(reading);
}

function parseTypedText(reading: Reading, options: ResolvedNativeOptions): IsoMoment {
  const zones = CrvTimeZone.getInstance();
  const leniency = getGetOption(options, caller)('lenientParse', 'string', ['full', 'none'], 'full');
  const fields = readFields(reading, leniency === 'full');
  const { hour, minute, second, millisecond } = fields.time;
  // Milliseconds since midnight, because the date is the epoch: 10:30 gives 37,800,000.
  const time = Date.UTC(1970, 0, 1, hour, minute, second, millisecond);
  const typedOffset = fields.offset === undefined ? undefined : minutesOf(fields.offset);
  if (reading.style === 'time') return { wallTime: Date.parse(dateForTimes) + time, offset: typedOffset };

  const dates = calendarDates(options.calendar);
  if (!dates) throw mismatchOf(reading);
  // Days since 1970 in the time zone of the options. Near midnight, UTC can already have another
  // day.
  const today = Math.floor(wallTimeAt(Date.now(), zones.getZone(options.timeZone)) / oneDay);
  const day = dayOfFields(fields, dates, today, options.twoDigitYearStart);
  checkWeekday(fields.weekday, day, dates, reading.names);
  const wallTime = day * oneDay + time;
  if (fields.timeZone === undefined) return { wallTime, offset: typedOffset };
  const zone = zones.getZone(fields.timeZone);
  // A typed zone takes precedence over a typed offset. `ofset` counts minutes west of UTC, so the
  // sign changes: 300 for a zone five hours behind UTC becomes -300.
  return { wallTime, offset: -zone.ofset(zone.parse(wallTime, false, true)) };
}

/** Returns a moment or a wall time in the ISO format and the time zone of the options. */
function isoResult(
  { wallTime, offset }: IsoMoment,
  style: DateTimeStyle,
  isTyped: boolean,
  options: ResolvedNativeOptions,
): string {
  const getOption = getGetOption(options, caller);
  const isoFormat = getOption('isoStrFormat', 'string', ['auto', 'local', 'offset', 'zulu', 'invariant'], 'auto');
  const dst = getOption('dst', 'boolean', null, false);
  const omitDateOfTime = (dateTime: string) => (style === 'time' ? dateTime.slice(dateTime.indexOf('T')) : dateTime);
  const hasNoZone = isoFormat === 'local' || isoFormat === 'invariant' || (isoFormat === 'auto' && style === 'time');

  // A date isn't moved to another zone, so neither an offset nor `isoStrFormat` affects it.
  if (style === 'date') return isoTextOf(wallTime).slice(0, 'yyyy-mm-dd'.length);
  // Returns the wall time as it is, without checking whether the clock of the zone skips it.
  if (hasNoZone && offset === undefined) return omitDateOfTime(isoTextOf(wallTime));
  const zone = CrvTimeZone.getInstance().getZone(options.timeZone);
  // If the clock skips the time, a typed text throws an error for the user. An ISO text is moved to the next time that
  // exists.
  const minutesBehindUtc = offset === undefined ? zone.ofset(zone.parse(wallTime, dst, isTyped)) : -offset;
  // For 15:00 with the offset 330, this subtracts 330 minutes and gives 09:30 UTC.
  const instant = wallTime + minutesBehindUtc * oneMinute;
  if (isoFormat === 'zulu') return `${omitDateOfTime(isoTextOf(instant))}Z`;
  const zonedText = omitDateOfTime(isoTextOf(wallTimeAt(instant, zone)));
  // The third argument is true because `ofset` counts west of UTC. `writeField` passes minutes
  // east of UTC, with false.
  return hasNoZone ? zonedText : `${zonedText}${getTimeStringFromOffset('', zone.ofset(zone.at(instant)), true, true)}`;
}

/**
 * Reads a text that the user typed, or an ISO text. The bundle contains the names of months and days. Throws errors
 * with details, which `processError` translates for the user. `digitPattern` has the order of year, month and day in
 * dates that contain only digits.
 */
function parseImpl(
  text: string,
  pattern: string,
  options: ResolvedNativeOptions,
  bundle: LocaleElements,
  digitPattern = pattern,
): string {
  // Must precede the ISO test, so that ISO texts with Arabic digits are recognized too. `reduce`
  // also passes an index and the array to `getLatnDigits`, which matters if that function gets
  // more parameters.
  const digits = [options.numberingSystem, 'arab', 'arabext'].reduce(getLatnDigits, text);
  const plain = unifyCharacters(digits).trim();
  if (_ISO_DATE_REGEXP.test(plain)) {
    // The style comes from the text, not from the options: "2024-01-05" returns a date even if the
    // options ask for a time.
    const isoStyle = plain.startsWith('T') ? 'time' : plain.includes('T') ? 'datetime' : 'date';
    return isoResult(readIso(plain), isoStyle, false, options);
  }
  const reading: Reading = {
    text: plain,
    style: styleOf(options),
    pattern: splitPattern(pattern),
    digitPattern: splitPattern(digitPattern),
    names: calendarOf(bundle, options.calendar),
  };
  return isoResult(parseTypedText(reading, options), reading.style, true, options);
}

export const NativeParserImpl = { parseImpl };
