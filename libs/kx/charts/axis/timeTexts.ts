/*
 * Turns the times of axis labels into up to two short texts, leaving out what the previous label
 * already shows. A TimeWriter looks up the forms and month names of its locale once, when it is
 * created. For each label it then splits the time and its predecessor into local clock fields,
 * compares them from the year downwards and formats the parts that differ. It remembers no labels,
 * so the caller has to pass the previous time on every call. For a converter of the application,
 * convertTime compares finished texts first and clock fields only if the texts are equal.
 */
import { Config } from '../../kernel/l10n/config.ts';
import { languageTag } from '../../locale/data/languageTag.ts';
import { calendarOf } from '../../locale/data/mainNode.ts';
import { LocaleData } from '../../locale/localeData.ts';
import { type ClockOffset, localOffset, toLocalTime } from '../../plx/time/localTime.ts';
import type { TimeUnit } from '../../plx/time/timeSteps.ts';
import type { ValueConverter } from './axisOptions.ts';
import { convertBy } from './valueFormatter.ts';

/**
 * Digits have no strong direction of their own, so this invisible character makes a text that
 * starts with them run from right to left.
 */
const RIGHT_TO_LEFT_MARK = '\u200F';
const DATE_PARTS = ['day', 'month', 'year'] as const;

type DatePart = (typeof DATE_PARTS)[number];

/**
 * The first level shows the unit that changes from label to label. The second one shows the larger unit if it has
 * changed.
 */
export interface TimeTexts {
  /**
   * Undefined if the label would repeat the previous one, such as a second 1:00 on an hourly axis
   * after the clocks go back.
   */
  readonly first: string | undefined;
  readonly second: string | undefined;
}

interface Clock {
  readonly year: number;
  /**
   * Counts from 0, like the months of Date.
   */
  readonly month: number;
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
  readonly second: number;
}

function readClock(time: number, offset: ClockOffset): Clock {
  // The local time is a shifted timestamp, so the UTC getters read the local fields. The plain
  // getters would add the offset of the system's time zone again.
  const date = new Date(toLocalTime(time, offset));
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth(),
    day: date.getUTCDate(),
    hour: date.getUTCHours(),
    minute: date.getUTCMinutes(),
    second: date.getUTCSeconds(),
  };
}

/**
 * Holds one entry per locale and is shared by all writers, so the Intl formatters are created only
 * once for each.
 */
const formsByLocale = new Map<string, LocaleForms>();

interface LocaleForms {
  readonly order: readonly DatePart[];
  /** Characters after the numbers in East Asian dates. */
  readonly suffixes: Readonly<Record<DatePart, string>>;
  /** Undefined if the locale uses a 24-hour clock. */
  readonly dayPeriods: { readonly am: string; readonly pm: string; readonly isBefore: boolean } | undefined;
  /**
   * The digits are a minimum: 5 becomes "05" with 2 digits, while longer numbers stay whole.
   */
  readonly writeNumber: (value: number, digits?: 1 | 2) => string;
}

function getForms(locale: string): LocaleForms {
  const cachedForms = formsByLocale.get(locale);
  if (cachedForms) return cachedForms;
  const tag = languageTag(locale);
  // The calendar is fixed because the clock fields are Gregorian, whatever calendar the locale
  // prefers.
  const dates = new Intl.DateTimeFormat(tag, { calendar: 'gregory', year: 'numeric', month: 'short', day: 'numeric' });
  // Only the order of the parts and the characters between them matter here, so any date will do.
  const parts = dates.formatToParts(0);
  const getPosition = (name: DatePart) => parts.findIndex(({ type }) => type === name);
  // Takes letters only if they directly follow the number: "年" in "1970年", but nothing from ", "
  // or " de ", which start with a comma or a space.
  const getSuffix = (name: DatePart) => /^\p{L}+/u.exec(parts[getPosition(name) + 1]?.value ?? '')?.[0] ?? '';
  const times = new Intl.DateTimeFormat(tag, { hour: 'numeric' });
  const types = times.formatToParts(0).map(({ type }) => type);
  const calendar = calendarOf(LocaleData.__getBundle(locale), 'gregory');
  // Without a day period, indexOf returns -1 and this is true, but a 24-hour locale doesn't use
  // it.
  const isBefore = types.indexOf('dayPeriod') < types.indexOf('hour');
  // Without this option, many locales would write the year 2024 as "2,024".
  const numbers = new Intl.NumberFormat(tag, { useGrouping: false });
  const twoDigitNumbers = new Intl.NumberFormat(tag, { useGrouping: false, minimumIntegerDigits: 2 });
  const forms: LocaleForms = {
    order: DATE_PARTS.toSorted((one, other) => getPosition(one) - getPosition(other)),
    suffixes: { day: getSuffix('day'), month: '', year: getSuffix('year') },
    dayPeriods: times.resolvedOptions().hour12 ? { ...calendar.dayPeriods.format.wide, isBefore } : undefined,
    writeNumber: (value, digits = 1) => (digits === 1 ? numbers : twoDigitNumbers).format(value),
  };
  formsByLocale.set(locale, forms);
  return forms;
}

/** Uses the application's month names if the chart has the same locale. */
function monthsOf(locale: string): readonly string[] {
  if (locale === Config.getLocale()) return LocaleData.getMonthNames('abbreviated');
  // The position in this list has to match the month of a Clock, with January at 0.
  return Object.values(calendarOf(LocaleData.__getBundle(locale), 'gregory').months['stand-alone'].abbreviated);
}

export interface TimeWriterOptions {
  readonly locale: string;
  readonly isRightToLeft: boolean;
  /**
   * True for a vertical axis. Its second-level texts are between the first-level ones, so they always include the
   * month.
   */
  readonly isUpright: boolean;
  readonly offset?: ClockOffset;
}

/** Formats the labels of a time axis, as short as their neighbors allow. */
export class TimeWriter {
  readonly #forms: LocaleForms;
  readonly #months: readonly string[];
  readonly #options: TimeWriterOptions;
  readonly #offset: ClockOffset;

  constructor(options: TimeWriterOptions) {
    this.#options = options;
    this.#offset = options.offset ?? localOffset;
    this.#forms = getForms(options.locale);
    this.#months = monthsOf(options.locale);
  }

  /** `previousTime` is the time of the previous label. The first label shows all parts. */
  write(time: number, previousTime: number | undefined, unit: TimeUnit): TimeTexts {
    const current = readClock(time, this.#offset);
    const previous = previousTime === undefined ? undefined : readClock(previousTime, this.#offset);
    // Without a previous label, the comparison is with undefined, so this and all smaller units
    // count as new. A change also carries downwards: January 5 after January 5 of the previous
    // year is a new month and a new day.
    const isNewYear = current.year !== previous?.year;
    const isNewMonth = isNewYear || current.month !== previous?.month;
    const isNewDay = isNewMonth || current.day !== previous?.day;
    switch (unit) {
      case 'years':
        return { first: isNewYear ? this.#writeDate(current, ['year']) : undefined, second: undefined };
      case 'months':
      case 'quarters':
        return {
          first: isNewMonth ? this.#writeDate(current, ['month']) : undefined,
          second: isNewYear ? this.#writeDate(current, ['year']) : undefined,
        };
      case 'days':
      case 'weeks':
        // February 1 after January 31 gives "1" and "Feb". The year joins the month only if it has
        // changed too.
        return {
          first: isNewDay ? this.#writeDate(current, ['day']) : undefined,
          second: isNewMonth ? this.#writeDate(current, isNewYear ? ['month', 'year'] : ['month']) : undefined,
        };
      default: {
        const isNewHour = isNewDay || current.hour !== previous?.hour;
        const isNewMinute = isNewHour || current.minute !== previous?.minute;
        const isNew = {
          hours: isNewHour,
          minutes: isNewMinute,
          seconds: isNewMinute || current.second !== previous?.second,
        };
        // On March 2 after March 1, a horizontal axis shows just the day, and an upright one adds
        // the month. An upright axis leaves out the year even if it's new.
        const dayParts: readonly DatePart[] = this.#options.isUpright
          ? ['day', 'month']
          : isNewYear
            ? ['day', 'month', 'year']
            : isNewMonth
              ? ['day', 'month']
              : ['day'];
        return {
          first: isNew[unit] ? this.#writeTime(current, unit) : undefined,
          second: isNewDay ? this.#writeDate(current, dayParts) : undefined,
        };
      }
    }
  }

  #writeDate({ year, month, day }: Clock, includedParts: readonly DatePart[]): string {
    const { order, suffixes, writeNumber } = this.#forms;
    const texts = {
      day: writeNumber(day) + suffixes.day,
      month: this.#months[month] ?? writeNumber(month + 1),
      year: writeNumber(year) + suffixes.year,
    };
    // Filtering the locale's order, not the requested parts, puts the month first in American
    // English and the day first in British English, whatever order the caller lists.
    const parts = order.filter((part) => includedParts.includes(part));
    return parts.map((part) => texts[part]).join(' ');
  }

  #writeTime({ hour, minute, second }: Clock, unit: 'hours' | 'minutes' | 'seconds'): string {
    const { dayPeriods, writeNumber } = this.#forms;
    const mark = this.#options.isRightToLeft ? RIGHT_TO_LEFT_MARK : '';
    const seconds = unit === 'seconds' ? `:${writeNumber(second, 2)}` : '';
    if (!dayPeriods) return `${mark}${writeNumber(hour, 2)}:${writeNumber(minute, 2)}${seconds}`;
    // Full hours are short, as in "3 PM", but an hourly label at half past still needs its
    // minutes: "3:30 PM".
    const minutes = unit !== 'hours' || minute !== 0 ? `:${writeNumber(minute, 2)}` : '';
    // Hours 0 and 12 both leave a remainder of 0 and are written as 12, while 15 becomes 3.
    const time = `${writeNumber(hour % 12 || 12)}${minutes}${seconds}`;
    const period = hour < 12 ? dayPeriods.am : dayPeriods.pm;
    return mark + (dayPeriods.isBefore ? `${period} ${time}` : `${time} ${period}`);
  }
}

interface DateConverter extends ValueConverter {
  resolvedOptions?(): object;
}

/** Formats a time with the application's converter. Undefined if the text only repeats the previous one. */
export function convertTime(
  converter: DateConverter | undefined,
  time: number,
  previousTime: number | undefined,
  { unit, toDate, offset = localOffset }: { unit: TimeUnit; toDate: (time: number) => unknown; offset?: ClockOffset },
): string | undefined {
  if (!converter) return undefined;
  const text = convertBy(converter, toDate(time));
  if (previousTime === undefined || text !== convertBy(converter, toDate(previousTime))) return text;
  // Equal texts can mean different dates, such as "J" for June and July.
  const [current, previous] = [readClock(time, offset), readClock(previousTime, offset)];
  // Intl.DateTimeFormat reports only the fields that it writes. A converter that shows just the
  // year has no month here, so its repeated "2024" stays hidden. The same goes for converters
  // without this method.
  const isIncluded = (part: 'month' | 'day') => Reflect.get(converter.resolvedOptions?.() ?? {}, part) !== undefined;
  const isOtherDate =
    (unit === 'months' && current.month !== previous.month && isIncluded('month')) ||
    (unit === 'days' && current.day !== previous.day && isIncluded('day'));
  return isOtherDate ? text : undefined;
}
