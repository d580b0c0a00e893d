import { Config } from '../../../kernel/l10n/config.ts';
import { getGetOption } from '../../converter/optionReader.ts';
import { languageTag } from '../../data/languageTag.ts';
import { dateTimeFormatter, relativeTimeFormatter } from '../formatters.ts';
import { instantOf, isoTextOf, readIso, wallTimeAt } from '../isoMoment.ts';
import { CrvTimeZone } from '../zone/crvTimeZone.ts';
import { deviceTimeZone } from '../zone/deviceTimeZone.ts';
import { amountIn, type DateField, daysBetween, suitableAmount } from './relativeAmount.ts';

/** Formats a wall time without converting it to a time zone. */
const format = (locale: string, options: Intl.DateTimeFormatOptions, wallTime: number) =>
  dateTimeFormatter(locale, { ...options, timeZone: 'UTC' }).format(wallTime);

/** Returns the text between a date and a time, such as " at ". */
function separator(locale: string, wallTime: number): string {
  const date = format(locale, { dateStyle: 'long' }, wallTime);
  const time = format(locale, { timeStyle: 'short' }, wallTime);
  const both = format(locale, { dateStyle: 'long', timeStyle: 'short' }, wallTime);
  // Some locales start with the time, or add text after it.
  return both.startsWith(date) && both.endsWith(time) ? both.slice(date.length, -time.length) : ' ';
}

/**
 * Returns a text such as "tomorrow at 3:00 PM" or "Thursday at 3:00 PM". Returns only the date for days before
 * yesterday, or more than six days ahead.
 */
function calendarText(locale: string, days: number, wallTime: number, dateOnly: boolean): string {
  if (days < -1 || days > 6) return format(locale, { year: 'numeric', month: 'numeric', day: 'numeric' }, wallTime);
  const day =
    days > 1
      ? format(locale, { weekday: 'long' }, wallTime)
      : relativeTimeFormatter(locale, { numeric: 'auto' }).format(days, 'day');
  if (dateOnly) return day;
  const time = format(locale, { hour: 'numeric', minute: 'numeric' }, wallTime);
  return `${day}${separator(locale, wallTime)}${time}`;
}

export interface RelativeOptions {
  /** "calendar" returns the day and the time. */
  readonly formatUsing?: 'displayName' | 'calendar';
  /** Unit to use, instead of the one that suits the distance. */
  readonly dateField?: DateField;
  /** "toNow" returns the distance from the value to now. */
  readonly relativeTime?: 'fromNow' | 'toNow';
  /** Omits the time of "calendar". */
  readonly dateOnly?: boolean;
  /** Time zone of a value without an offset. */
  readonly timeZone?: string;
}

const caller = 'CrvDateTimeConverter.formatRelative';
const dateFields = ['day', 'week', 'month', 'year', 'hour', 'minute', 'second'] as const;

/** A time without a date belongs to today. */
function instantOfText(text: string, now: number, timeZone = deviceTimeZone()): number {
  const dateTime = text.startsWith('T') ? `${isoTextOf(now).slice(0, 'yyyy-mm-dd'.length)}${text}` : text;
  return instantOf(readIso(dateTime), CrvTimeZone.getInstance().getZone(timeZone));
}

const isMoment = (value: unknown): value is number | string =>
  typeof value === 'string' ? value.trim() !== '' : Number.isFinite(value);

const relativeConverter = {
  /**
   * Returns a moment relative to now, such as "tomorrow", in the time zone of the device. The value is an ISO text, or
   * milliseconds since the epoch. Returns null for other values.
   */
  formatRelative(value: unknown, options: RelativeOptions = {}): string | null {
    if (!isMoment(value)) return null;
    const getOption = getGetOption(options, caller);
    const relativeTime = getOption('relativeTime', 'string', ['fromNow', 'toNow'], 'fromNow');
    const dateField = getOption('dateField', 'string', dateFields, undefined);
    const formatUsing = getOption('formatUsing', 'string', ['displayName', 'calendar'], 'displayName');
    const dateOnly = getOption('dateOnly', 'boolean', null, false);

    const locale = languageTag(Config.getLocale());
    const deviceZone = CrvTimeZone.getInstance().getZone(deviceTimeZone());
    const now = wallTimeAt(Date.now(), deviceZone);
    const moment = typeof value === 'number' ? value : instantOfText(value, now, options.timeZone);
    const wallTime = wallTimeAt(moment, deviceZone);
    if (formatUsing === 'calendar') return calendarText(locale, daysBetween(now, wallTime), wallTime, dateOnly);

    const [from, to] = relativeTime === 'toNow' ? [wallTime, now] : [now, wallTime];
    const { amount, unit, numeric } = dateField ? amountIn(dateField, from, to) : suitableAmount(from, to);
    return relativeTimeFormatter(locale, { numeric }).format(amount, unit);
  },
};

export const CrvDateTimeConverter = { getInstance: () => relativeConverter };
