import { Config } from 'kxs/kxconfig';
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { LocaleData } from 'kxs/kxlocaledata';
import { ConverterError } from 'kxs/kxvalidation-error';
import { say } from '../../i18n/forms.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { readHourCycle } from './formattingService.ts';
import { daysBetween, findEnd, getLastDay, toDay, toLocalIso, toMoment } from './moments.ts';
import { hasWeekday, readTypedMoment, type TypedMoment } from './typedMoment.ts';

// Forms use these to format values and to parse typed text. They're separate from the formatting service, so that
// screens without forms don't load the code for parsing.

/** Numeric dates contain no words, which could be in a different language than the label. */
const numericDate = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;

/**
 * Whether the app's texts are in the user's language. Form fields write and parse the names of months in that language.
 */
const areTextsInUserLanguage = () => getTextLocale() === Config.getLocale();

const dayLength = 24 * 60 * 60 * 1000;
/** In days. Older days of this year mean next year, since users plan further ahead than they report. */
const longestReportDelay = 60;

/** Whether a field is about the future: its current value is ahead. */
const isAhead = (value: unknown) => toMoment(String(value)).getTime() > Date.now();

/** Returns how many days ago a date was in the user's time zone. Negative for the future. */
const getAge = (date: string) => daysBetween(toMoment(date), new Date());

/**
 * Moves a date of the current year to the year that the user probably means. `reportDelay` limits how many days old it
 * may be.
 */
function chooseYear(date: string, reportDelay: number): string {
  const [year = '', ...monthAndDay] = date.split('-');
  const inYear = (offset: number) => [Number(year) + offset, ...monthAndDay].join('-');
  const isRecent = (day: string) => getAge(day) <= reportDelay;
  if (isRecent(inYear(-1))) return inYear(-1);
  // The next year has no 29 February.
  return isRecent(date) || date.endsWith('-02-29') ? date : inYear(1);
}

/** Moves a date of the current year to the previous one if it's in the future. */
const chooseLastYear = (date: string): string =>
  getAge(date) < -1 ? `${Number(date.slice(0, 4)) - 1}${date.slice(4)}` : date;

/** A text for which every converter throws the error that explains its format. */
const unreadable = '?';

/** Pickers pass ISO texts to their converter. */
const isIsoTime = (text: string) => /^\d{4}-\d\d-\d\dT/.test(text);

const getDay = (offset: number): string => {
  const now = new Date();
  return toDay(new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset));
};

interface FieldFacts {
  /** Day of the field, for appointments: "Monday" then is in the same week. */
  readonly currentDay?: string | undefined;
  /** First day of the appointment, if the field is its end. */
  readonly startDay?: string | undefined;
  readonly isInPast: boolean;
  /** Whether today's day of the week means today. Otherwise, it's a week away. */
  readonly canBeToday: boolean;
  /** Completes a date of the current year. */
  readonly chooseYear: (date: string) => string;
}

/**
 * Returns the date of a day of the week: the last one for past events, otherwise the one in the week of the field's
 * date, as in the date picker. If that has passed or is before the start of the appointment, returns the next one.
 */
function findWeekday(weekday: number, { currentDay, startDay = '', isInPast, canBeToday }: FieldFacts): string {
  const daysAhead = (weekday - new Date().getDay() + 7) % 7;
  if (isInPast) return getDay(daysAhead === 0 && canBeToday ? 0 : daysAhead - 7);
  const weekStart = toMoment(currentDay ?? getDay(0));
  weekStart.setDate(weekStart.getDate() - ((weekStart.getDay() - LocaleData.getFirstDayOfWeek() + 7) % 7));
  const day = toMoment([toDay(weekStart), getDay(canBeToday ? 0 : 1), startDay].sort().at(-1) ?? '');
  day.setDate(day.getDate() + ((weekday - day.getDay() + 7) % 7));
  return toDay(day);
}

/** Returns the day that the user has typed. Undefined if there is no such day. */
function findDay({ year, month, day, weekday, daysFromToday }: TypedMoment, facts: FieldFacts): string | undefined {
  let found: string | undefined;
  if (month && day) {
    const inYear = [year ?? new Date().getFullYear(), month, day]
      .map((part) => String(part).padStart(2, '0'))
      .join('-');
    found = year ? inYear : facts.chooseYear(inYear);
  } else if (daysFromToday !== undefined) found = getDay(daysFromToday);
  else if (weekday !== undefined) found = findWeekday(weekday, facts);
  if (!found) return undefined;
  const date = toMoment(found);
  // The year may have no 29 February.
  const exists = toDay(date) === found;
  return exists && (weekday === undefined || date.getDay() === weekday) ? found : undefined;
}

type ConverterOptions = ConstructorParameters<typeof IntlDateTimeConverter>[0];

/**
 * Reads dates as people type them. Other texts must match the field's own format exactly, which may have the years of
 * another calendar.
 */
abstract class TypedDateConverter extends IntlDateTimeConverter {
  readonly #exactConverter: IntlDateTimeConverter;

  constructor(
    options: ConverterOptions,
    protected readonly getCurrentValue: () => unknown,
    protected readonly isInPast: () => boolean,
  ) {
    super(options);
    this.#exactConverter = new IntlDateTimeConverter({ ...options, lenientParse: 'none' });
  }

  override parse(text: string | null | undefined): string | null {
    const typed = text?.trim() ?? '';
    if (!typed || isIsoTime(typed)) return super.parse(text);
    const found = this._read(typed);
    if (found) return found;
    const message = say('errorMessages.DAY_UNCLEAR');
    if (hasWeekday(typed)) throw new ConverterError(message, message);
    return /\p{Nd}{4}/u.test(typed) ? this.#exactConverter.parse(typed) : super.parse(unreadable);
  }

  /** Returns undefined if the text is unclear. */
  protected abstract _read(text: string): string | undefined;
}

class DateFieldConverter extends TypedDateConverter {
  constructor(
    options: ConverterOptions,
    getCurrentValue: () => unknown,
    isInPast: () => boolean,
    private readonly isPlanned: () => boolean,
  ) {
    super(options, getCurrentValue, isInPast);
  }

  protected override _read(text: string): string | undefined {
    const value = this.getCurrentValue();
    // Most fields without a value are for dates to plan, such as the next service.
    const isPlanned = this.isPlanned() || value === null || value === '' || isAhead(value);
    const moment = readTypedMoment(text, true, this.isInPast());
    return (
      moment &&
      findDay(moment, {
        isInPast: this.isInPast(),
        canBeToday: this.isInPast(),
        chooseYear: (date) =>
          this.isInPast() ? chooseLastYear(date) : chooseYear(date, isPlanned ? 0 : longestReportDelay),
      })
    );
  }
}

const never = () => false;

/**
 * While `isInPast` returns true, dates without a year aren't in the future. While `isPlanned` returns true, they aren't
 * in the past. `getCurrentValue` returns the value of the field.
 */
export const getDateConverter = (
  getCurrentValue: () => unknown = () => undefined,
  isInPast: () => boolean = never,
  isPlanned: () => boolean = never,
): IntlDateTimeConverter =>
  new DateFieldConverter(
    areTextsInUserLanguage() ? { dateStyle: 'long' } : numericDate,
    getCurrentValue,
    isInPast,
    isPlanned,
  );

/** Returns a moment as a local time. Undefined if the field is empty. */
function toLocalTime(value: unknown): string | undefined {
  const moment = typeof value === 'string' ? toMoment(value) : undefined;
  return moment && !Number.isNaN(moment.getTime()) ? toLocalIso(moment) : undefined;
}

const toTime = (localTime: string) => localTime.slice('yyyy-mm-ddT'.length);
const toMinutes = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** After midnight, users still log the calls of the last evening. In milliseconds. */
const longestNight = 6 * 60 * 60 * 1000;

/**
 * Moves a time that is still ahead to the past: from the afternoon to the morning if the user may have meant that, or
 * to the last evening if no day was typed. Returns the same time if neither is possible.
 */
function toPastTime(localTime: string, { isHalfOpen = false }: TypedMoment, hasDay: boolean): string {
  const candidates = (isHalfOpen ? [0, 12, 24] : [0, 24]).map((hours) => {
    const moment = toMoment(localTime);
    moment.setHours(moment.getHours() - hours);
    return moment;
  });
  const found = candidates.find((moment) => {
    const age = Date.now() - moment.getTime();
    return age >= 0 && (toDay(moment) === localTime.slice(0, 'yyyy-mm-dd'.length) || (!hasDay && age <= longestNight));
  });
  return found ? toLocalIso(found) : localTime;
}

/** A text without a day keeps the day of the field, and a text without a time its time. */
class DateTimeFieldConverter extends TypedDateConverter {
  constructor(
    options: ConverterOptions,
    getCurrentValue: () => unknown,
    isInPast: () => boolean,
    private readonly getStart: () => unknown,
  ) {
    super(options, getCurrentValue, isInPast);
  }

  protected override _read(text: string): string | undefined {
    const moment = readTypedMoment(text, false, this.isInPast());
    if (!moment) return undefined;
    const [currentDay, currentTime = this.#getUsualTime()] = toLocalTime(this.getCurrentValue())?.split('T') ?? [];
    const { weekday, time = currentTime, ...others } = moment;
    const isInPast = this.isInPast();
    const toUsual = (day: string) => `${day}T${time.slice(0, 'hh:mm'.length)}:00`;
    const hasDate = others.month !== undefined || others.daysFromToday !== undefined;
    const hasDay = hasDate || weekday !== undefined;
    const on = (day: string | undefined) =>
      day && (this.#findEnd(moment, day) ?? (isInPast ? toPastTime(toUsual(day), moment, hasDay) : toUsual(day)));
    if (!hasDay) return this.#findEnd(moment, undefined) ?? on(currentDay);
    const startDay = toLocalTime(this.getStart())?.slice(0, 'yyyy-mm-dd'.length);
    // "Tuesday 11" changes only the time if the field already has a Tuesday, but doesn't plan anything for the past, or
    // report anything from the future.
    const isPossible = (day: string) =>
      isInPast ? startDay === day || !isAhead(toUsual(day)) : isAhead(on(day)) || !isAhead(this.getCurrentValue());
    if (!hasDate && moment.time && currentDay && toMoment(currentDay).getDay() === weekday && isPossible(currentDay))
      return on(currentDay);
    const canBeToday = isInPast ? isPossible(getDay(0)) : moment.time !== undefined && isAhead(on(getDay(0)));
    const chooseYear = (date: string) => this.#chooseYear(date);
    return on(findDay(moment, { currentDay, startDay, isInPast, canBeToday, chooseYear }));
  }

  /** Returns undefined if the field isn't the end of an appointment, or if the user has typed no time. */
  #findEnd({ time, isHalfOpen = false }: TypedMoment, typedDay: string | undefined): string | undefined {
    const [start, currentEnd = start] = [this.getStart(), this.getCurrentValue()].map(toLocalTime);
    if (!start || !currentEnd || !time) return undefined;
    const isLong = Date.parse(currentEnd) - Date.parse(start) > dayLength / 2;
    const keptDay = !typedDay && isLong ? getLastDay(toMoment(currentEnd)) : undefined;
    const minutes = toMinutes(time);
    // A new time on the last day of a longer appointment is usually between 8:00 and 20:00.
    const isEvening = keptDay && isHalfOpen && minutes < 8 * 60;
    const typed = { time: isEvening ? minutes + 12 * 60 : minutes, isHalfOpen, day: typedDay ?? keptDay };
    return toLocalIso(findEnd(toMoment(start), typed));
  }

  /** Returns the next full hour, or the last one for past events. */
  #getUsualTime(): string {
    const hour = new Date();
    hour.setMinutes(this.isInPast() ? 0 : 60, 0, 0);
    return toTime(toLocalIso(hour));
  }

  #chooseYear(date: string): string {
    const usual = this.isInPast() ? chooseLastYear(date) : chooseYear(date, longestReportDelay);
    return this.#findAfterStart(date) ?? usual;
  }

  /** Returns such a day in the weeks after the start of the appointment, which can be in another year than today. */
  #findAfterStart(date: string): string | undefined {
    const start = toLocalTime(this.getStart());
    if (!start) return undefined;
    const isSoon = (day: string) => {
      const distance = daysBetween(toMoment(start), toMoment(day));
      return distance >= 0 && distance <= longestReportDelay && !(this.isInPast() && getAge(day) < 0);
    };
    return [0, 1].map((offset) => `${Number(start.slice(0, 4)) + offset}${date.slice(4)}`).find(isSoon);
  }
}

/**
 * Its values are local times without a time zone. If the field is the end of an appointment, `getStart` returns its
 * start. The other parameters are the same as those of `getDateConverter`.
 */
export function getDateTimeConverter(
  getCurrentValue: () => unknown = () => undefined,
  isInPast: () => boolean = never,
  getStart: () => unknown = () => undefined,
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
  return new DateTimeFieldConverter(format, getCurrentValue, isInPast, getStart);
}

/** Uses the company's currency. */
export function getCurrencyConverter(): IntlNumberConverter {
  const currency = getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY');
  return new IntlNumberConverter(currency ? { style: 'currency', currency } : {});
}
