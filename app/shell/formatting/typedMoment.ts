import { Config } from 'kxs/kxconfig';

/** A date or time as the user has typed it. Missing parts are undefined. */
export interface TypedMoment {
  /** Missing if the user has typed only the day and the month. */
  readonly year?: number | undefined;
  /** From 1 to 12. Set together with `day`. */
  readonly month?: number | undefined;
  readonly day?: number | undefined;
  /** 0 for Sunday. */
  readonly weekday?: number | undefined;
  /** Set for words such as "tomorrow". */
  readonly daysFromToday?: number | undefined;
  /** Local time, such as "14:00". */
  readonly time?: string | undefined;
  /** True if the time can also mean 12 hours earlier or later, as in "6.30". */
  readonly isHalfOpen?: boolean;
}

/** Omits accents and vowel signs, as many users do. */
const fold = (text: string) =>
  text
    .replace(/[‘’ʼ]/g, "'")
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/(\p{L})\./gu, '$1');

function toLatinDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0;
  let value = 0;
  // Each script has its ten digits in a row.
  while (value < 9 && /\p{Nd}/u.test(String.fromCodePoint(code - value - 1))) value++;
  return String(value);
}

const gregorian = { calendar: 'gregory', numberingSystem: 'latn' } as const;

/** Returns the parts of a date in the order of the user's locale. */
const readParts = (options: Intl.DateTimeFormatOptions) =>
  new Intl.DateTimeFormat(Config.getLocale(), { ...gregorian, ...options }).formatToParts();

/**
 * Describes how the user writes a day and a month. Swedes write "10/3" for March 10, although their dates with a year
 * begin with it. Hungarians write "3. 10."
 */
function getDayFormat() {
  const parts = readParts({ day: 'numeric', month: 'numeric' });
  const types = parts.map(({ type }) => type);
  const isMonthFirst = types.indexOf('month') < types.indexOf('day');
  return { isMonthFirst, isMonthFirstWithPoints: isMonthFirst && parts.some(({ value }) => value.startsWith('.')) };
}

/** Replaces the signs for year, month, day, hour and minute in Chinese, Japanese and Korean texts. */
const replaceUnits = (text: string) =>
  text
    .replace(/(\d{4}) ?[年년] ?(\d{1,2}) ?[月월] ?(\d{1,2}) ?[日일号]?/, '$1-$2-$3 ')
    .replace(/(\d{1,2}) ?[月월] ?(\d{1,2}) ?[日일号]?/, getDayFormat().isMonthFirst ? '$1/$2 ' : '$2/$1 ')
    .replace(/(\d) ?[時时点시] ?(\d{2}) ?[分분]/, '$1:$2')
    .replace(/(\d) ?[時时点시]/, '$1H');

const unify = (text: string) =>
  replaceUnits(
    text
      .replace(/\p{Nd}/gu, toLatinDigit)
      .normalize('NFKC')
      .replace(/\p{Cf}/gu, '')
      .replace(/\p{Pd}/gu, '-')
      .replace(/\s+/g, ' '),
  ).trim();

type Names = ReadonlyMap<string, number>;

/** Returns the numbers of all written forms. Forms with digits aren't names. */
const toNames = (count: number, write: (index: number) => readonly string[]): Names =>
  new Map(
    Array.from({ length: count }, (_, index) => index).flatMap((index) =>
      write(index).flatMap((name) => (name && !/\p{Nd}/u.test(name) ? [[fold(name), index] as const] : [])),
    ),
  );

const styles = ['long', 'short'] as const;

function readNames(locale: string) {
  const months = styles.flatMap((month) => [
    new Intl.DateTimeFormat(locale, { ...gregorian, month }),
    // In some languages, the name has another form after a day.
    new Intl.DateTimeFormat(locale, { ...gregorian, month, day: 'numeric' }),
  ]);
  const weekdays = styles.map((weekday) => new Intl.DateTimeFormat(locale, { ...gregorian, weekday }));
  const days = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' });
  const partOf = (format: Intl.DateTimeFormat, type: string, date: Date) =>
    format.formatToParts(date).find((part) => part.type === type)?.value ?? '';
  return {
    months: toNames(12, (month) => months.map((format) => partOf(format, 'month', new Date(2026, month, 15)))),
    // The first of March 2026 is a Sunday.
    weekdays: toNames(7, (day) => weekdays.map((format) => partOf(format, 'weekday', new Date(2026, 2, day + 1)))),
    relativeDays: toNames(5, (index) => [days.format(index - 2, 'day')]),
  };
}

interface NamedParts {
  /** The text with "M" instead of the month. */
  readonly rest: string;
  readonly month?: number;
  readonly weekday?: number;
  readonly daysFromToday?: number;
}

const escapeName = (name: string) => name.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);

/**
 * Finds names of months and days in the user's language and in English, since the app's texts may be in English.
 * Undefined if there are two of a kind.
 */
function extractNames(text: string): NamedParts | undefined {
  const [english, own] = ['en', Config.getLocale()].map(readNames);
  const join = (kind: 'months' | 'weekdays' | 'relativeDays') =>
    new Map([...(english?.[kind] ?? []), ...(own?.[kind] ?? [])]);
  const [months, weekdays, relativeDays] = [join('months'), join('weekdays'), join('relativeDays')];
  const names = [...months.keys(), ...weekdays.keys(), ...relativeDays.keys()].sort(
    (one, other) => other.length - one.length,
  );
  const found: { month: number[]; weekday: number[]; daysFromToday: number[] } = {
    month: [],
    weekday: [],
    daysFromToday: [],
  };
  const replace = (name: string, position: number, whole: string): string => {
    const [month, weekday, day] = [months.get(name), weekdays.get(name), relativeDays.get(name)];
    // "Mar" is a month or, in some languages, Tuesday.
    const isMonth = month !== undefined && (weekday === undefined || /\d\.? ?(?:de )?$/.test(whole.slice(0, position)));
    if (isMonth) found.month.push(month + 1);
    else if (weekday !== undefined) found.weekday.push(weekday);
    else if (day !== undefined) found.daysFromToday.push(day - 2);
    return isMonth ? ' M ' : ' ';
  };
  /** Completes abbreviations such as "sept" and "thurs". */
  const complete = (word: string, position: number, whole: string): string => {
    const matches = [...months.keys(), ...weekdays.keys()].filter((name) => name.startsWith(word));
    const meanings = new Set(matches.map((name) => `${months.get(name)} ${weekdays.get(name)}`));
    return matches[0] && meanings.size === 1 ? replace(matches[0], position, whole) : word;
  };
  const rest = text
    .replace(new RegExp(String.raw`(?<!\p{L})(?:${names.map(escapeName).join('|')})(?!\p{L})`, 'gu'), replace)
    .replace(/(?<!\p{L})\p{L}{3,}/gu, complete);
  if (Object.values(found).some((each) => each.length > 1)) return undefined;
  const [[month], [weekday], [daysFromToday]] = [found.month, found.weekday, found.daysFromToday];
  return {
    rest,
    ...(month !== undefined && { month }),
    ...(weekday !== undefined && { weekday }),
    ...(daysFromToday !== undefined && { daysFromToday }),
  };
}

const hourWords = 'h|hs|hrs?|uhr|uur|u|std|ч';
const fillers = 'at|on|the|of|um|am|las|le|el|den|de|del|kl|klo|om';

const replaceNamedTimes = (text: string) =>
  text
    .replace(/(?<!\p{L})(?:12 ?)?(?:noon|midday)(?!\p{L})/u, '12P')
    .replace(/(?<!\p{L})(?:12 ?)?midnight(?!\p{L})/u, '12A');

/** Replaces AM, PM and words for hours with "A", "P" and "H" after the number. */
function markTimes(text: string): string {
  const format = new Intl.DateTimeFormat(Config.getLocale(), { hour: 'numeric', hour12: true });
  const periodAt = (hour: number) =>
    fold(unify(format.formatToParts(new Date(2026, 0, 1, hour)).find(({ type }) => type === 'dayPeriod')?.value ?? ''));
  const order = format.formatToParts().map(({ type }) => type);
  const isPeriodFirst = order.indexOf('dayPeriod') < order.indexOf('hour');
  return [[9, 'A', 'am', 'a'] as const, [21, 'P', 'pm', 'p'] as const]
    .reduce((marked, [hour, mark, word, letter]) => {
      const own = escapeName(periodAt(hour)) || word;
      const [first, last] = isPeriodFirst ? [own, word] : ['', `${own}|${word}`];
      return marked
        .replace(new RegExp(String.raw`${first || '(?!)'} ?(\d{1,2}(?::\d{2})?)`, 'u'), `$1${mark}`)
        .replace(new RegExp(String.raw`(\d) ?(?:${last})(?!\p{L})`, 'u'), `$1${mark}`)
        .replace(new RegExp(String.raw`(\d) ?${letter}(?= *(?:,|$))`, 'u'), `$1${mark}`);
    }, replaceNamedTimes(text))
    .replace(new RegExp(String.raw`(?<![\d.:])(\d{1,2}) ?(?:${hourWords}) ?(\d{2})(?![\d./-])`, 'u'), '$1:$2')
    .replace(new RegExp(String.raw`(\d) ?(?:${hourWords})(?!\p{L})`, 'u'), '$1H')
    .replace(/(\d)(?:st|nd|rd|th|er|e|o)(?!\p{L})/u, '$1.')
    .replace(new RegExp(String.raw`(?<!\p{L})(?:${fillers})(?!\p{L})`, 'gu'), ' ');
}

interface TypedDate {
  readonly year?: number | undefined;
  readonly month: number;
  readonly day: number;
}

const isValid = ({ year = 2024, month, day }: TypedDate) =>
  month >= 1 && month <= 12 && day >= 1 && day <= new Date(year, month, 0).getDate();

/** Returns the first valid date. */
const choose = (...dates: readonly TypedDate[]): TypedDate | undefined => dates.find(isValid);

/** In Thailand, 2027 is the year 2570. Otherwise, two digits from 50 on belong to the previous century. */
function toYear(digits: string): number {
  const year = Number(digits);
  if (digits.length > 2) return year;
  const isThai = new Intl.DateTimeFormat(Config.getLocale()).resolvedOptions().calendar === 'buddhist';
  if (isThai) return year + 2500 - 543;
  return year + (year < 50 ? 2000 : 1900);
}

const isUsualYear = (year: number) => year >= 1900 && year < 2100;

/**
 * Whether people say "half past two" for 14:30. Without "am" or a leading zero, they don't mean the night. In other
 * countries, they type what their clock shows.
 */
const usesTwelveHours = (): boolean =>
  /^en\b/.test(Config.getLocale()) ||
  new Intl.DateTimeFormat(Config.getLocale(), { hour: 'numeric' }).resolvedOptions().hour12 === true;

/** Extracts parts of a text one after another, so that nothing counts twice, and nothing is ignored. */
class TypedNumbers {
  readonly #dayFormat = getDayFormat();
  readonly #thisYear = new Date().getFullYear();
  #isRefused = false;
  /** Whether the time can also mean 12 hours earlier or later. */
  isHalfOpen = false;

  constructor(
    private rest: string,
    private readonly isDateOnly: boolean,
  ) {}

  /** Whether each part of the text has been explained. */
  get isRead(): boolean {
    return !this.#isRefused && /^[\s,،@()']*$/.test(this.rest);
  }

  get #hasNumber(): boolean {
    return /\d/.test(this.rest);
  }

  /** Reads a date with a month's name or slashes, or with a year. */
  readDate(month: number | undefined): TypedDate | undefined {
    const [yearFirst, first, second] = this.#take(/(?<!\d)(\d{4}) ?[./-] ?(\d{1,2}) ?[./-] ?(\d{1,2})(?!\d)\.?/);
    if (yearFirst && isUsualYear(Number(yearFirst)))
      return this.#accept({ year: Number(yearFirst), month: Number(first), day: Number(second) });
    // With a single space, as in "8.1. 14", the last number can be an hour.
    const [one, separator = '', other = '', year = ''] = this.#take(
      /(?<![\d:])(\d{1,2})([./-] ?)(\d{1,2})\2(\d{4}|\d{2})(?![\d:]|\.\d)\.?/,
    );
    if (one)
      return this.#accept(
        this.#isUnclear(one, separator, other) ? undefined : this.#readWithYear(one, separator, other, year),
      );
    const date = month === undefined ? this.#readNumericDate() : this.#readDay(month);
    return date && { ...date, year: this.#readYear() };
  }

  /** Reads "8.1" or "8-1". Alone, they could also be a time or a range. */
  readUnclearDate(): TypedDate | undefined {
    for (const { 0: text, 1: first, 2: separator, 3: second, index } of this.rest.matchAll(
      /(?<![\d:])(\d{1,2})([.-])(\d{1,2})(?![\d:APH])/g,
    )) {
      const [one, other] = [Number(first), Number(second)];
      const date = separator === '-' ? this.#orderNumbers(one, other) : choose(this.#readPoints(one, other));
      const others = `${this.rest.slice(0, index)} ${this.rest.slice(index + text.length)}`;
      if (!date || this.#isUnclear(first, separator, second) || !(this.isDateOnly || /\d/.test(others))) continue;
      this.rest = others;
      return { ...date, year: this.#readYear() };
    }
    return undefined;
  }

  readTime(): string | undefined {
    // In "10 12h", the second number isn't the minutes.
    const [hours, minutes = '00', period] = this.#take(
      /(?<!\d)(\d{1,2})(?:[:.](?=\d{2})| (?=\d{2}(?! ?H))|:)?(\d{2})?(?!\d|:\d|\.\d) ?([APH])?/,
    );
    if (hours === undefined) return undefined;
    this.isHalfOpen = period === undefined && /^([1-9]|1[0-2])$/.test(hours) && usesTwelveHours();
    const isAfternoon = period === 'P' || (this.isHalfOpen && /^[1-5]$/.test(hours));
    const typedHour = period === 'A' && hours === '12' ? 0 : Number(hours);
    const hour = isAfternoon && typedHour < 12 ? typedHour + 12 : typedHour;
    // In English, "1h" is a length.
    const isLength = period === 'H' && typedHour <= 12 && usesTwelveHours();
    if (hour > 23 || Number(minutes) > 59 || isLength) this.#isRefused = true;
    return `${String(hour).padStart(2, '0')}:${minutes}`;
  }

  #take(pattern: RegExp): readonly (string | undefined)[] {
    const match = pattern.exec(this.rest);
    if (!match) return [];
    this.rest = `${this.rest.slice(0, match.index)} ${this.rest.slice(match.index + match[0].length)}`;
    return match.slice(1);
  }

  /** With points, many people write the day first in all languages, unless their own dates have points. */
  #readPoints(first: number, second: number): TypedDate {
    return this.#dayFormat.isMonthFirstWithPoints ? { month: first, day: second } : { day: first, month: second };
  }

  /** Whether "8.1" can be 8 January or 1 August. */
  #isUnclear(first = '', separator = '', second = ''): boolean {
    const [one, other] = [Number(first), Number(second)];
    const areBothValid = isValid({ day: one, month: other }) && isValid({ day: other, month: one });
    const { isMonthFirst, isMonthFirstWithPoints } = this.#dayFormat;
    const isForeign = separator.startsWith('.') && isMonthFirst && !isMonthFirstWithPoints;
    return isForeign && one !== other && areBothValid;
  }

  /** Refuses the whole text if it contains a date that doesn't exist. */
  #accept(date: TypedDate | undefined): TypedDate | undefined {
    if (date && isValid(date)) return date;
    this.#isRefused = true;
    return undefined;
  }

  /** Also accepts the other order if only that is a date, but not with points, which leave no doubt about the order. */
  #orderNumbers(first: number, second: number, separator = ''): TypedDate | undefined {
    const [dayFirst, monthFirst] = [
      { day: first, month: second },
      { day: second, month: first },
    ];
    if (this.#dayFormat.isMonthFirst) return choose(monthFirst, dayFirst);
    return separator.startsWith('.') ? choose(dayFirst) : choose(dayFirst, monthFirst);
  }

  #readWithYear(first: string, separator: string, second: string, last: string): TypedDate | undefined {
    // "27-03-10", but not "10/3/27" if the day comes first.
    const canBeginWithYear = last.length === 2 && (this.#dayFormat.isMonthFirst || separator.startsWith('-'));
    const isYearFirst = canBeginWithYear && readParts({ dateStyle: 'short' })[0]?.type === 'year';
    const [year, ...others] = isYearFirst ? [first, second, last] : [last, first, second];
    const typedYear = toYear(year ?? '');
    // "8/1/10" is more likely a slip than an appointment in 2010.
    const isFar = !this.isDateOnly && last.length === 2 && Math.abs(typedYear - this.#thisYear) > 5;
    if (isFar || !isUsualYear(typedYear)) return undefined;
    const [one, other] = [Number(others[0]), Number(others[1])];
    const isMonthFirst = isYearFirst || (separator.startsWith('.') && this.#dayFormat.isMonthFirstWithPoints);
    const date = isMonthFirst ? choose({ month: one, day: other }) : this.#orderNumbers(one, other, separator);
    return date && { ...date, year: typedYear };
  }

  #readDay(month: number): TypedDate | undefined {
    const [before] = this.#take(/(?<![\d:.])(\d{1,2})\.? *M/);
    const [after] = before ? [] : this.#take(/M *(\d{1,2})(?![\d:APH]|\.\d)\.?/);
    return this.#accept({ month, day: Number(before ?? after) });
  }

  #readNumericDate(): TypedDate | undefined {
    const [one, other] = this.#take(/(?<![\d:])(\d{1,2})\. ?(\d{1,2})\.(?!\d)/);
    if (one) return this.#accept(this.#readPoints(Number(one), Number(other)));
    const [first, second] = this.#take(/(?<![\d:])(\d{1,2}) ?\/ ?(\d{1,2})(?![\d:/]) ?/);
    return first ? this.#accept(this.#orderNumbers(Number(first), Number(second))) : undefined;
  }

  /** Reads the year after a date. A number that can be a time only counts as a year if that's close to now. */
  #readYear(): number | undefined {
    const before = this.rest;
    const [digits] = this.#take(/(?<![\d:.])((?:19|20)\d{2}|\d{2})(?![\d:APH]|\.\d)/);
    if (!digits) return undefined;
    const year = toYear(digits);
    const isNoHour = Number(digits) > 23;
    const isNear = isNoHour && Math.abs(year - this.#thisYear) <= 1;
    const isUsual = digits.length === 4 && isUsualYear(year);
    if (this.isDateOnly ? isNoHour : isNear || (isUsual && this.#hasNumber)) return year;
    // "Jan 5 2030" can also mean half past eight.
    this.#isRefused ||= isUsual && year > this.#thisYear;
    this.rest = before;
    return undefined;
  }
}

/** Whether a text contains the name of a day of the week. */
export const hasWeekday = (text: string): boolean => extractNames(fold(unify(text)))?.weekday !== undefined;

/** Whether the numbers after a day of the week may begin with the day of the month. */
function isUnclearWeekday(numbers: string, weekday: number, isInPast: boolean): boolean {
  const [, first, second] = /^\D*(\d{1,2})\.?(?: (\d{1,2}).*)?[\s,]*$/.exec(numbers) ?? [];
  const now = new Date();
  const days = Array.from(
    { length: 32 },
    (_, index) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + (isInPast ? -index : index)),
  );
  const isDate = days.some((day) => day.getDate() === Number(first) && day.getDay() === weekday);
  return first !== undefined && (second !== undefined || isDate);
}

/**
 * Reads a date, a time or both, in the formats in which people type them. Undefined if any part of the text is unclear:
 * users can correct an error message, but may not notice a wrong year. `isInPast` is true for fields about past events.
 */
export function readTypedMoment(text: string, isDateOnly: boolean, isInPast: boolean): TypedMoment | undefined {
  const withoutPrepositions = unify(text).replace(/(?<!\p{L})(?:às?|a las)(?!\p{L})/giu, ' ');
  const names = extractNames(fold(withoutPrepositions));
  if (!names) return undefined;
  const { rest, month, ...named } = names;
  const marked = markTimes(rest);
  if (/\p{L}/u.test(marked.replace(/[MAPH]/g, ''))) return undefined;
  const numbers = new TypedNumbers(marked, isDateOnly);
  const hasNamedDay = named.weekday !== undefined || named.daysFromToday !== undefined;
  const date = numbers.readDate(month) ?? (month ? undefined : numbers.readUnclearDate());
  // "Fri 8 10" and "Fri 8" may mean Friday the 8th.
  if (!date && named.weekday !== undefined && isUnclearWeekday(marked, named.weekday, isInPast)) return undefined;
  const time = isDateOnly ? undefined : numbers.readTime();
  const hasContent = date || time || hasNamedDay;
  return numbers.isRead && hasContent ? { ...named, ...date, time, isHalfOpen: numbers.isHalfOpen } : undefined;
}
