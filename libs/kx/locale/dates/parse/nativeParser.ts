import { hasErrorInfo } from '../../converter/errorInfo.ts';
import { getGetOption } from '../../converter/optionReader.ts';
import type { LocaleElements } from '../../data/localeElements.ts';
import { calendarOf } from '../../data/mainNode.ts';
import { getTimeStringFromOffset } from '../../iso/isoDate.ts';
import { _ISO_DATE_REGEXP } from '../../iso/isoText.ts';
import { unifyCharacters } from '../../numbers/typedText.ts';
import { getLatnDigits } from '../../text/digits.ts';
import { completeIso, isoTextOf, readIso, wallTimeAt } from '../isoMoment.ts';
import type { ResolvedNativeOptions } from '../options.ts';
import { splitPattern } from '../pattern/patternPieces.ts';
import { CrvTimeZone } from '../zone/crvTimeZone.ts';
import { calendarDates } from './calendarDates.ts';
import { dayOfFields } from './dateOfFields.ts';
import { readExactly } from './exactReader.ts';
import { _parseLenient } from './lenientReader.ts';
import { type DateTimeStyle, invalidPattern } from './parseErrors.ts';
import { mismatchOf, type ReadFields, type Reading } from './reading.ts';

const caller = 'NativeDateTimeConverter.parse';
const oneMinute = 60_000;
const oneDay = 86_400_000;

function styleOf(options: ResolvedNativeOptions): DateTimeStyle {
  const has = (...names: readonly (keyof ResolvedNativeOptions)[]) => names.some((name) => options[name] !== undefined);
  if (!has('timeStyle', 'hour', 'minute', 'second', 'fractionalSecondDigits')) return 'date';
  return has('dateStyle', 'year', 'month', 'day', 'weekday') ? 'datetime' : 'time';
}

/** What is no month or weekday may be another part of a text in another order. */
const isOutOfPlace = (error: unknown) =>
  hasErrorInfo(error) &&
  ['month', 'month name', 'weekday'].some((name) => name === error.errorInfo.parameterMap.propertyName);

function readFields(reading: Reading, isLenient: boolean): ReadFields {
  const { pattern, style } = reading;
  if (pattern.unknownRun !== undefined) throw invalidPattern(style, pattern.text, pattern.unknownRun);
  try {
    const exact = readExactly(reading);
    if (exact) return exact;
  } catch (problem) {
    if (!isLenient || !isOutOfPlace(problem)) throw problem;
    try {
      return _parseLenient(reading);
    } catch {
      throw problem;
    }
  }
  if (!isLenient) throw mismatchOf(reading);
  return _parseLenient(reading);
}

/** A typed text as an ISO one. */
function isoTextOfTyped(reading: Reading, options: ResolvedNativeOptions): string {
  const zones = CrvTimeZone.getInstance();
  const leniency = getGetOption(options, caller)('lenientParse', 'string', ['full', 'none'], 'full');
  const fields = readFields(reading, leniency === 'full');
  const { hour, minute, second, millisecond } = fields.time;
  const time = isoTextOf(Date.UTC(1970, 0, 1, hour, minute, second, millisecond)).slice('1970-01-01'.length);
  if (reading.style === 'time') return `${time}${fields.offset ?? ''}`;

  const dates = calendarDates(options.calendar);
  if (!dates) throw mismatchOf(reading);
  const today = Math.floor(wallTimeAt(Date.now(), zones.getZone(options.timeZone)) / oneDay);
  const day = dayOfFields(fields, dates, today, options.twoDigitYearStart);
  const dateTime = `${isoTextOf(day * oneDay).slice(0, 'yyyy-mm-dd'.length)}${time}`;
  if (fields.timeZone === undefined) return `${dateTime}${fields.offset ?? ''}`;
  const zone = zones.getZone(fields.timeZone);
  const setting = zone.parse(readIso(dateTime).wallTime, false, true);
  return `${dateTime}${getTimeStringFromOffset('', zone.ofset(setting), true, true)}`;
}

/** The moment or the wall time of an ISO text in the form that the options ask for, as the clock of their zone shows it. */
function convert(text: string, style: DateTimeStyle, isTyped: boolean, options: ResolvedNativeOptions): string {
  const getOption = getGetOption(options, caller);
  const form = getOption('isoStrFormat', 'string', ['auto', 'local', 'offset', 'zulu', 'invariant'], 'auto');
  const partOf = (dateTime: string) => (style === 'time' ? dateTime.slice(dateTime.indexOf('T')) : dateTime);
  const hasNoZone = form === 'local' || form === 'invariant' || (form === 'auto' && style === 'time');

  const { wallTime, offset } = readIso(completeIso(text));
  if (style === 'date') return isoTextOf(wallTime).slice(0, 'yyyy-mm-dd'.length);
  if (hasNoZone && offset === undefined) return partOf(isoTextOf(wallTime));

  const zone = CrvTimeZone.getInstance().getZone(options.timeZone);
  const dst = getOption('dst', 'boolean', null, false);
  // A user can be told that the clock skips a time; a program's text moves on to the next that there is.
  const typedWest = offset === undefined ? zone.ofset(zone.parse(wallTime, dst, isTyped)) : -offset;
  const instant = wallTime + typedWest * oneMinute;
  if (form === 'zulu') return `${partOf(isoTextOf(instant))}Z`;
  const shown = partOf(isoTextOf(wallTimeAt(instant, zone)));
  return hasNoZone ? shown : `${shown}${getTimeStringFromOffset('', zone.ofset(zone.at(instant)), true, true)}`;
}

/**
 * Reads what a user typed, or takes an ISO text as it is. The bundle has the names of months and days. Throws errors that tell
 * what went wrong, for `processError` to put into the user's language.
 */
function parseImpl(text: string, pattern: string, options: ResolvedNativeOptions, bundle: LocaleElements): string {
  const digits = [options.numberingSystem, 'arab', 'arabext'].reduce(getLatnDigits, text);
  const plain = unifyCharacters(digits).trim();
  if (_ISO_DATE_REGEXP.test(plain)) {
    const isoStyle = plain.startsWith('T') ? 'time' : plain.includes('T') ? 'datetime' : 'date';
    return convert(plain, isoStyle, false, options);
  }
  const reading: Reading = {
    text: plain,
    style: styleOf(options),
    pattern: splitPattern(pattern),
    names: calendarOf(bundle, options.calendar),
  };
  return convert(isoTextOfTyped(reading, options), reading.style, true, options);
}

export const NativeParserImpl = { parseImpl };
