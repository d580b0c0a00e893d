import { Config } from 'kxs/kxconfig';
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { readHourCycle } from './formattingService.ts';
import { toLocalIso, toMoment } from './moments.ts';

// Forms use these to format values and to parse typed text. They're separate from the formatting service, so that
// screens without forms don't load the code for parsing.

/** Numeric dates contain no words, which could be in a different language than the label. */
const numericDate = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;

/**
 * Whether the app's texts are in the user's language. Form fields write and parse the names of months in that language.
 */
const areTextsInUserLanguage = () => getTextLocale() === Config.getLocale();

const dayLength = 24 * 60 * 60 * 1000;
/** Older days of this year mean next year, since users plan further ahead than they report. */
const longestReportDelay = 60 * dayLength;
/** The same for new appointments. Most are planned, but some are entered after the visit. */
const appointmentReportDelay = 14 * dayLength;

/** Formats of dates without a year. Users write the day before or after the name of the month. */
const yearlessFormats = [
  { day: 'numeric', month: 'long' },
  { pattern: 'd MMMM' },
  { pattern: 'MMMM d' },
  { day: 'numeric', month: 'numeric' },
  // Germans write dates with points in all languages.
  { pattern: 'd.M.' },
] as const;

function readExactly(text: string, formats: readonly (typeof yearlessFormats)[number][]): string | undefined {
  for (const format of formats) {
    try {
      return new IntlDateTimeConverter({ ...format, lenientParse: 'none' }).parse(text) ?? undefined;
    } catch {
      // The text may match another format.
    }
  }
  return undefined;
}

/** Replaces the separator of a text such as "8-1" or "8.1" with that of the language. */
function useOwnSeparator(text: string): string {
  const [, first, separator, second] = /^(\p{Nd}{1,2})([./-])(\p{Nd}{1,2})$/u.exec(text) ?? [];
  if (!first || !second) return text;
  const numbers = [first, second];
  const example = new IntlDateTimeConverter({ day: 'numeric', month: 'numeric' }).format('2026-11-28') ?? '';
  const ownText = example.replace(/\p{Nd}+/gu, () => numbers.shift() ?? '');
  // "8.1" is 8 January. Where the month comes first, it's unclear.
  const isUnclear =
    separator === '.' && readExactly(ownText, yearlessFormats) !== readExactly(`${text}.`, yearlessFormats);
  return isUnclear ? text : ownText;
}

/** Returns a date in the current year, or undefined if the text isn't a date without a year. */
function readYearlessDate(text: string): string | undefined {
  // Every converter accepts ISO dates, which pickers pass to it.
  if (/\p{Nd}{4}/u.test(text)) return undefined;
  return readExactly(useOwnSeparator(text.replace(/(\d)(?:st|nd|rd|th|er)\b/i, '$1')), yearlessFormats);
}

/** Whether a field is about the future: its current value is ahead. */
const isAhead = (value: unknown) => Date.parse(String(value)) > Date.now();

/** Moves a date of the current year to the year that the user probably means. `reportDelay` limits how old it may be. */
function chooseYear(date: string, reportDelay: number): string {
  const [year = '', ...monthAndDay] = date.split('-');
  const inYear = (offset: number) => [Number(year) + offset, ...monthAndDay].join('-');
  const isRecent = (day: string) => Date.now() - Date.parse(day) <= reportDelay;
  if (isRecent(inYear(-1))) return inYear(-1);
  // The next year has no 29 February.
  return isRecent(date) || date.endsWith('-02-29') ? date : inYear(1);
}

/** Moves a date of the current year to the previous one if it's in the future. */
const chooseLastYear = (date: string): string =>
  Date.parse(date) > Date.now() + dayLength ? `${Number(date.slice(0, 4)) - 1}${date.slice(4)}` : date;

/** Splits texts such as "4 Jan at 14:00" or "2pm Jan 4th" into a date without a year, and the rest. */
function splitYearlessDate(text: string): { readonly date: string; readonly rest: string } | undefined {
  const parts = [...text.matchAll(/\s+/g)].map(({ index }) => {
    const [before, after] = [text.slice(0, index).replace(/[,،]$/, ''), text.slice(index).trim()];
    return { before, after, first: readYearlessDate(before), last: readYearlessDate(after) };
  });
  // "8 Jan 14" is the 8th, not the 14th.
  for (const { first, after } of parts) if (first) return { date: first, rest: after };
  for (const { last, before } of parts) if (last) return { date: last, rest: before };
  const [, weekday, others] = /^(\p{L}[\p{L}\p{M}-]*\.?),?\s+(.+)$/u.exec(text) ?? [];
  const split = others && splitYearlessDate(others);
  return split ? { date: split.date, rest: `${weekday} ${split.rest}` } : undefined;
}

/** A text for which every converter throws the error that explains its format. */
const unreadable = '?';

/** Whether a text read as an ISO date has a year that users could mean. Otherwise, it was a time such as "1400". */
const hasUsualYear = (date: string | null) => /^(?:19|20)/.test(date ?? '');

/** Users often omit accents and vowel signs. */
const foldWord = (word: string) =>
  word
    .normalize('NFD')
    .replace(/[\p{M}.]/gu, '')
    .toLowerCase();

const isSameWord = (one: string, other: string) => foldWord(one) === foldWord(other);

/** Whether the word is the name of the date's day of the week, such as "Tue" or "Tuesday". */
function isWeekdayOf(word: string, date: string): boolean {
  const day = new Date(`${date.slice(0, 'yyyy-mm-dd'.length)}T12:00`);
  const names = [Config.getLocale(), 'en'].flatMap((locale) =>
    (['long', 'short'] as const).map((weekday) => new Intl.DateTimeFormat(locale, { weekday }).format(day)),
  );
  return names.some((name) => isSameWord(name, word));
}

/** Returns the date of "today", "tomorrow" or "Monday". Days of the week are in the next seven days, or the last ones. */
function readDayName(name: string, isInPast = false): string | undefined {
  // Some names consist of several words, such as "pasado mañana" and "segunda-feira".
  if (!/^\p{L}[\p{L}\p{M}\s-]*\.?$/u.test(name)) return undefined;
  const now = new Date();
  for (let distance = -1; distance <= 7; distance++) {
    const offset = isInPast ? -distance : distance;
    const date = toLocalIso(new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset)).slice(0, 10);
    const isRelativeName = [Config.getLocale(), 'en'].some((locale) =>
      isSameWord(new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(offset, 'day'), name),
    );
    if (isRelativeName || (distance > 0 && isWeekdayOf(name, date))) return date;
  }
  return undefined;
}

const monthNames = (locale: string): readonly (readonly string[])[] =>
  Array.from({ length: 12 }, (_, month) =>
    (['short', 'long'] as const).map((style) =>
      new Intl.DateTimeFormat(locale, { month: style }).format(new Date(2026, month, 15)),
    ),
  );

/**
 * Translates English names of months into the user's language, since the app's texts may be in English. Ireland also
 * needs this: its September is "Sept", not "Sep". Separates the names from the day, as in "8jan".
 */
function useOwnMonths(text: string): string {
  const separated = text.replace(/(\p{Nd})(?=\p{L}{3})/gu, '$1 ');
  if (!/\p{L}{3}/u.test(text)) return separated;
  const englishNames = monthNames('en');
  // "Mar" is Tuesday in French.
  const isOwnWeekday = (word: string) =>
    Array.from({ length: 7 }, (_, day) => `2026-03-0${day + 1}`).some((date) => isWeekdayOf(word, date));
  return separated.replace(/\p{L}{3,}/gu, (word) => {
    const month = englishNames.findIndex((names) => names.some((name) => isSameWord(name, word)));
    return month < 0 || isOwnWeekday(word) ? word : (monthNames(Config.getLocale())[month]?.[1] ?? word);
  });
}

/** Reads a text that begins with the day of the week, such as "Tue 4 Jan". Undefined if the day doesn't match. */
function readWithWeekday(text: string, parse: (rest: string) => string | null): string | undefined {
  const [, word = '', rest] = /^(\p{L}[\p{L}\p{M}-]+\.?),?\s+(.+)$/u.exec(text) ?? [];
  if (!rest) return undefined;
  try {
    const value = parse(rest);
    return value && isWeekdayOf(word, value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Also reads dates without a year, such as "4 Jan" or "4/1", since lists show dates of the current year like that. */
class DateFieldConverter extends IntlDateTimeConverter {
  constructor(
    options: ConstructorParameters<typeof IntlDateTimeConverter>[0],
    private readonly getCurrentValue: () => unknown,
    private readonly isInPast: () => boolean,
  ) {
    super(options);
  }

  override parse(text: string | null | undefined): string | null {
    const typed = useOwnMonths(text?.trim() ?? '');
    const date = readYearlessDate(typed);
    const value = this.getCurrentValue();
    // Most fields without a value are for dates to plan, such as the next service.
    const isPlanned = value === null || value === '' || isAhead(value);
    if (date)
      return this.isInPast() ? chooseLastYear(date) : chooseYear(date, isPlanned ? dayLength : longestReportDelay);
    const namedDay = readDayName(typed, this.isInPast());
    if (namedDay) return namedDay;
    const dateAfterWeekday = readWithWeekday(typed, (others) => this.parse(others));
    if (dateAfterWeekday) return dateAfterWeekday;
    const { rest } = splitYearlessDate(typed) ?? {};
    if (rest === undefined) return super.parse(typed);
    // Otherwise, the hour in "4 Jan 2pm" would be read as the year 2002.
    const dateWithYear = /^\p{Nd}{2}$|\p{Nd}{4}/u.test(rest) ? super.parse(typed) : null;
    const isTooOld = isPlanned && !this.isInPast() && Number(dateWithYear?.slice(0, 4)) < new Date().getFullYear();
    return hasUsualYear(dateWithYear) && !isTooOld ? dateWithYear : super.parse(unreadable);
  }
}

const never = () => false;

/**
 * While `isInPast` returns true, dates without a year aren't in the future. `getCurrentValue` returns the value of the
 * field.
 */
export const getDateConverter = (
  getCurrentValue: () => unknown = () => undefined,
  isInPast: () => boolean = never,
): IntlDateTimeConverter =>
  new DateFieldConverter(areTextsInUserLanguage() ? { dateStyle: 'long' } : numericDate, getCurrentValue, isInPast);

/** A time such as "14:00", "1400", "14h30", "at 2 PM" or "um 14 Uhr". "8 jan" isn't one. */
const timeOnly =
  /^(?:@|\p{L}{1,2}(?!\p{L})\.?)?\s*\p{Nd}{1,2}(?:[:.\s\p{L}]?\p{Nd}{2})?\s*(?:(?:\p{L}\.?){0,2}|uhr|uur|hrs)$/iu;
/** A year, and usually a time: "2027, 14:00" or "27, 14:00". */
const yearAndTime = /\p{Nd}{4}|^\p{Nd}{2},?\s+\p{Nd}{1,2}[:.]/u;

/** Texts such as "5. Januar 14 Uhr" have too few numbers for a year and a time, if the name of the month is unknown. */
const mayHaveYear = /^$|\p{Nd}{4}|(?:\p{Nd}+\P{Nd}+){2}\p{Nd}/u;

const readTime = (text: string): string =>
  new IntlDateTimeConverter({ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }).parse(text) ?? '';

/** A text such as "14.10" or "10-11", which can be a date or a time. */
const ambiguousNumbers = /^\p{Nd}+[.-]\p{Nd}+$/u;

const isTime = (text: string) => timeOnly.test(text) && (ambiguousNumbers.test(text) || !readYearlessDate(text));

/** Whether the text after a date such as "5 Jan" is a year near the current one. "2030" could mean half past eight. */
const isNearYear = (text: string) =>
  [-1, 0, 1].some((offset) => {
    const year = String(new Date().getFullYear() + offset);
    return text === year || (text === year.slice(-2) && Number(text) > 23);
  });

/**
 * Also reads dates without a year, such as "4 Jan, 14:00", and times without a date if the field has one already. A
 * date without a time keeps the time of the field.
 */
class DateTimeFieldConverter extends IntlDateTimeConverter {
  constructor(
    options: ConstructorParameters<typeof IntlDateTimeConverter>[0],
    private readonly getCurrentValue: () => unknown,
    private readonly isInPast: () => boolean,
  ) {
    super(options);
  }

  override parse(text: string | null | undefined): string | null {
    const typed = useOwnMonths(text?.trim() ?? '');
    const timeAfterWeekday = readWithWeekday(typed, (others) => this.parse(others));
    if (timeAfterWeekday) return timeAfterWeekday;
    const dayOnly = ambiguousNumbers.test(typed) ? undefined : readYearlessDate(typed);
    const day = dayOnly ? this.#chooseYear(dayOnly) : readDayName(typed, this.isInPast());
    if (day) return day + this.#getTime();
    const [, dayName = '', time = ''] = /^(\p{L}[\p{L}\p{M}-]*\.?),?\s+(.+)$/u.exec(typed) ?? [];
    const namedDay = isTime(time) ? readDayName(dayName, this.isInPast()) : undefined;
    if (namedDay) return namedDay + readTime(time);
    const { date, rest = '' } = splitYearlessDate(typed) ?? {};
    const [currentDay] = this.#getCurrentTime()?.split('T') ?? [];
    if (!date && currentDay && isTime(typed)) return currentDay + readTime(typed);
    if (!date) return this.#parseWithYear(mayHaveYear.test(typed) ? typed : unreadable);
    if (isNearYear(rest)) return this.#parseWithYear(typed);
    if (!timeOnly.test(rest)) return super.parse(yearAndTime.test(rest) ? typed : unreadable);
    // "4 Jan 2030" can mean a year or half past eight.
    if (/\p{Nd}{4}/u.test(rest) && hasUsualYear(super.parse(typed))) return super.parse(unreadable);
    return this.#chooseYear(date) + readTime(rest);
  }

  /** Returns the value of the field as a local time. Undefined if the field is empty. */
  #getCurrentTime(): string | undefined {
    const value = this.getCurrentValue();
    const moment = typeof value === 'string' ? toMoment(value) : undefined;
    return moment && !Number.isNaN(moment.getTime()) ? toLocalIso(moment) : undefined;
  }

  #chooseYear(date: string): string {
    const reportDelay = isAhead(this.getCurrentValue()) ? appointmentReportDelay : longestReportDelay;
    return this.isInPast() ? chooseLastYear(date) : chooseYear(date, reportDelay);
  }

  /** Returns the time of the field. If it's empty, returns the next full hour, or the last one for past events. */
  #getTime(): string {
    const hour = new Date();
    hour.setMinutes(this.isInPast() ? 0 : 60, 0, 0);
    return (this.#getCurrentTime() ?? toLocalIso(hour)).slice('yyyy-mm-dd'.length);
  }

  #parseWithYear(text: string): string | null {
    const value = super.parse(text);
    // The hour in "8.1 10" must not become the year 2010.
    if (value && !/\p{Nd}{4}/u.test(text) && Number(value.slice(2, 4)) < 24) return super.parse(unreadable);
    const [day = '', time] = value?.split('T') ?? [];
    const canLackTime = day !== '' && (time === undefined || time.startsWith('00:00'));
    return canLackTime && !this.#hasTime(text) ? day + this.#getTime() : value;
  }

  /** Whether a text with a date also contains a time. If so, a second time at its end changes its meaning. */
  #hasTime(text: string): boolean {
    try {
      return !super.parse(`${text} 1:47`)?.includes('T01:47:00');
    } catch {
      return true;
    }
  }
}

/** Its values are local times without a time zone. The parameters are the same as those of `getDateConverter`. */
export function getDateTimeConverter(
  getCurrentValue: () => unknown = () => undefined,
  isInPast: () => boolean = never,
): IntlDateTimeConverter {
  const hourCycle = readHourCycle();
  const format = {
    // Both formats have to fit on a narrow phone.
    ...(areTextsInUserLanguage()
      ? ({ dateStyle: 'medium', timeStyle: 'short' } as const)
      : ({ ...numericDate, hour: '2-digit', minute: '2-digit' } as const)),
    isoStrFormat: 'local',
    ...(hourCycle && { hourCycle }),
  } as const;
  return new DateTimeFieldConverter(format, getCurrentValue, isInPast);
}

/** Uses the company's currency. */
export function getCurrencyConverter(): IntlNumberConverter {
  const currency = getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY');
  return new IntlNumberConverter(currency ? { style: 'currency', currency } : {});
}
