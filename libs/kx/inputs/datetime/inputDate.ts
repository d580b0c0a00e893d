/*
 * Defines the kx-input-date element and the widget class behind it, a date field with a calendar
 * popup. Values, limits and the current time arrive as wall time strings, are read into days with
 * months counted from 0, and a picked day is merged back into the wall time before it is applied.
 * The calendar asks for its settings through a callback, so an option change needs only a redraw.
 * Redraws are skipped while the picker isn't visible and put off while a day is being pressed. The
 * date-time field extends this class and reuses its property and translation records.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { list, number, object, onlyBound, record, string } from '../../elements/property.ts';
import { getPressedElement, whenReleased } from '../../kernel/dom/press.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Logger } from '../../kernel/logger.ts';
import { strings } from '../../kernel/strings/kx-kxInputDate.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { languageTag } from '../../locale/data/languageTag.ts';
import { dateTimeFormatter } from '../../locale/dates/formatters.ts';
import { LocaleData } from '../../locale/localeData.ts';
import { DateRestrictionValidator } from '../../locale/validation/dateRestrictionValidator.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { attributesOfInnerInput } from '../text/textOptions.ts';
import { Calendar } from './calendar.ts';
import { areLimitsCrossed } from './calendarRange.ts';
import type { CalendarSettings, DayMark } from './calendarViews.ts';
import { getDefaultDateConverter, hasTime, isoToLocalDate, logInvalidValue } from './converters.ts';
import {
  type DayFormatter,
  datePicker,
  pickerDetails,
  pickerProperties,
  pickerTranslations,
} from './dateTimeOptions.ts';
import { type Day, readDay, toIsoDate } from './day.ts';
import { withDay } from './fieldClock.ts';
import { pickNatively } from './nativePicker.ts';
import { PickerField } from './pickerField.ts';
import './defaults.ts';

/** Marks of days, by year, month (from 1) and day. */
type DayMetaData = Readonly<Record<number, Readonly<Record<number, Readonly<Record<number, DayMark>>>>>>;

/**
 * A missing year, month or day gives undefined, which means that the day has no mark. With `{
 * 2026: { 12: { 24: mark } } }`, the day `{ fullYear: 2026, month: 12, date: 24 }` finds the mark,
 * while any day of November stops at the missing key 11.
 */
function lookupDayMetaData(
  metaData: DayMetaData,
  { fullYear, month, date }: { readonly fullYear: number; readonly month: number; readonly date: number },
): DayMark | undefined {
  return metaData[fullYear]?.[month]?.[date];
}

/**
 * Also spread into the translations of kx-input-date-time, so a key added or removed here changes
 * both elements.
 */
export const calendarTranslations = {
  ...pickerTranslations,
  currentText: string,
  weekText: string,
  prevText: string,
  nextText: string,
  /** Accessible names of the popup, and of the calendar in it. */
  picker: string,
  datePicker: string,
  tooltipCalendar: string,
};

/**
 * kx-input-date-time spreads these properties too and replaces only `translations`, so a new
 * property here becomes an option of both elements.
 */
export const dateProperties = {
  ...pickerProperties,
  datePicker,
  dayFormatter: onlyBound<DayFormatter>(),
  /** Alternative to `dayFormatter`, by year, month (from 1) and day: `{ 2026: { 12: { 24: { disabled: true } } } }`. */
  dayMetaData: object<DayMetaData>(),
  firstDayOfWeek: number,
  dayWide: list(string),
  dayNarrow: list(string),
  monthWide: list(string),
  monthAbbreviated: list(string),
  translations: record(calendarTranslations).or({}),
};

export const inputDate = element('kx-input-date', dateProperties, {
  ...pickerDetails,
  extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: attributesOfInnerInput },
});

export type InputDateOptions = ControlOptionsOf<typeof inputDate>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-input-date': ElementOf<typeof inputDate, InputDate>;
  }
}

/** Calendars whose years begin and end on the same days as Gregorian years. */
const alignedCalendars = ['buddhist', 'japanese', 'roc'];

const crossedLimitsWarnings = [
  'min property is greater than max property, and should be fixed.\n  For now min is set to equal max.',
  'max property is less than min property, and should be fixed.\n  For now max is set to equal min.',
];

/** A date field with a calendar. */
export class InputDate extends PickerField<InputDateOptions> {
  static override readonly widgetName: string = 'kxInputDate';
  static override readonly defaults: object = inputDate.defaults;

  protected readonly _iconClass: string = 'kx-inputdatetime-calendar-icon';
  protected readonly _fieldSubId = 'kx-inputdatetime-date-input';
  /**
   * Stays undefined until `_calendar` is first read. Code that must not create a calendar as a
   * side effect reads this field instead of the getter.
   */
  #calendar: Calendar | undefined;
  /** Prevents the warning from being logged on every rendering. */
  #areLimitsCrossed = false;

  override _GetDefaultStyleClass(): string {
    return 'kx-inputdate';
  }

  protected override _GetDefaultConverter(): ConverterLike | null {
    return getDefaultDateConverter();
  }

  protected override _GetPickerTitle(): string {
    return this.getTranslatedString('tooltipCalendar');
  }

  protected override _GetShowOn(): string | null | undefined {
    return this.option('datePicker')?.showOn;
  }

  /**
   * Creates the calendar on first use and then returns the same one. The callbacks look everything
   * up when they are called, so the calendar gets current options, and a picked day goes to the
   * `_SelectDay` of the subclass if there is one.
   */
  protected get _calendar(): Calendar {
    this.#calendar ??= new Calendar(this._GetSubId('calendar'), {
      getSettings: () => this.#getCalendarSettings(),
      selectDay: (day, event) => this._SelectDay(day, event),
      close: () => this.hide(),
    });
    return this.#calendar;
  }

  protected override _CreatePicker(): HTMLElement {
    return this._calendar.element;
  }

  /**
   * Without a selected day, because the value is empty, can't be converted or holds only a time,
   * the calendar opens at today.
   */
  protected override _PreparePicker(): void {
    this._calendar.open(this._GetSelectedDay() ?? this.#today);
  }

  protected override _FocusPicker(): void {
    // Reads the field and not the getter, so that focusing does nothing when no calendar has been
    // created yet.
    this.#calendar?.focus();
  }

  protected override async _ShowNativePicker(): Promise<void> {
    const date = await pickNatively(this._GetNativeRequest(), 'Error: native date or time picker failed: ');
    // Undefined stands for a canceled or failed picker, and the value then stays as it was.
    if (!date) return;
    this._ApplyNativeDate(date);
  }

  /**
   * Limits are added to the request only when their option has text. Spreading an empty or
   * undefined text adds no key, so the picker isn't given a limit that was never set. The starting
   * date is a local Date, and the limits are milliseconds.
   */
  protected _GetNativeRequest() {
    const converter = this._GetReadyConverter() ?? getDefaultDateConverter();
    const toDate = (name: 'value' | 'min' | 'max') => isoToLocalDate(converter, this._GetWallTime(name) ?? '');
    return {
      date: toDate('value'),
      mode: 'date' as const,
      ...(this.readText('min') && { minDate: toDate('min').getTime() }),
      ...(this.readText('max') && { maxDate: toDate('max').getTime() }),
    };
  }

  /**
   * Uses the local getters because the request was made from local dates too. `getMonth()` counts
   * from 0, as Day does. The day is merged into the current wall time, and the null tells that no
   * DOM event caused the change.
   */
  protected _ApplyNativeDate(date: Date): void {
    const day = { year: date.getFullYear(), month: date.getMonth(), day: date.getDate() };
    this._ApplyWallTime(withDay(this._GetWallTime() ?? this._GetEmptyWallTime(), day), null);
  }

  /** Wall time that a picked day is combined with while there is no value. */
  protected _GetEmptyWallTime(): string {
    // The time part is added only for converters that have a time. If today is 4 May 2026, the
    // result is 2026-05-04T00:00:00 with such a converter and 2026-05-04 without.
    return `${toIsoDate(this.#today)}${hasTime(this._GetReadyConverter()) ? 'T00:00:00' : ''}`;
  }

  /** Returns the day that the calendar marks as selected. */
  protected _GetSelectedDay(): Day | undefined {
    const wallTime = this._GetWallTime();
    // Text without a wall time means that the value couldn't be converted. This is logged, and the
    // calendar is shown without a selected day.
    if (wallTime === undefined && this.readText('value')) logInvalidValue();
    // A wall time that begins with T holds only a time, so there is no day to read from it.
    return wallTime && !wallTime.startsWith('T') ? readDay(wallTime) : undefined;
  }

  protected _SelectDay(day: Day, event: Event): void {
    // The picker is hidden before the value changes, because the change leads to
    // `#updateCalendar`, which has nothing to do once the picker isn't visible.
    this.hide();
    this._ApplyWallTime(withDay(this._GetWallTime() ?? this._GetEmptyWallTime(), day), event);
  }

  protected override _InitOptions(options: Partial<InputDateOptions>): void {
    super._InitOptions(options);
    // Runs after the options are stored, so metadata replaces a `dayFormatter` passed along with
    // it. Without metadata, the application's own `dayFormatter` is left alone.
    if (options.dayMetaData) this.#updateDayFormatter();
  }

  protected override _UpdateLimitValidators(): void {
    // The validator holds the formatter and converter it was built with, so it has to be built
    // again when either changes. Without a formatter, null is set, so that a validator from an
    // earlier formatter doesn't remain.
    super._UpdateLimitValidators();
    const dayFormatter = this.option('dayFormatter');
    const converter = this._GetReadyConverter();
    const validator = dayFormatter ? new DateRestrictionValidator({ dayFormatter, converter }) : null;
    this._setValidatorOption('dateRestriction', validator);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    // Has to come before the validators are updated, since `_UpdateLimitValidators` reads the
    // `dayFormatter` that is written here.
    if (name === 'dayMetaData') this.#updateDayFormatter();
    if (name === 'dayMetaData' || name === 'dayFormatter') {
      this._UpdateLimitValidators();
      this._AfterSetOptionValidators();
    }
    // These options feed `#getCalendarSettings`, directly or through `_IsEditable()`. An option
    // that is added there and may change while the calendar is visible belongs in this list too.
    // The value isn't listed, because `_AfterSetOptionValue` handles it.
    const isShownInCalendar = [
      'max',
      'min',
      'dayFormatter',
      'dayMetaData',
      'datePicker',
      'disabled',
      'readOnly',
    ].includes(name);
    if (isShownInCalendar) this.#updateCalendar(() => this._calendar.draw());
  }

  protected override _AfterSetOptionValue(name: string, flags: OptionFlags): void {
    super._AfterSetOptionValue(name, flags);
    this.#updateCalendar(() => {
      // Writes that come from the widget itself carry `internalSet` in their context.
      const isByApplication = !flags._context?.internalSet;
      // The user may be about to press a day of the displayed month.
      const isInUse = this.isPickerOpen || this._calendar.element.contains(document.activeElement);
      // While the calendar is in use, a change by the application only redraws it and doesn't ask
      // for another day to be shown. In the other cases the calendar goes to the selected day, or
      // to today if there is none.
      if (isByApplication && isInUse) this._calendar.draw();
      else this._calendar.showDay(this._GetSelectedDay() ?? this.#today);
    });
  }

  /** Waits while the user is pressing a day, because a redrawn day wouldn't get the click. */
  #updateCalendar(draw: () => void): void {
    // Tested first, because the callers' functions read `_calendar` and would create one for a
    // field that was never opened. Nothing is lost, as `_PreparePicker` opens the calendar at the
    // right day.
    if (!this._isPickerVisible) return;
    // Calls itself again after the release instead of drawing directly, because the picker may
    // have been closed in the meantime.
    if (this._calendar.element.contains(getPressedElement() ?? null)) whenReleased(() => this.#updateCalendar(draw));
    else draw();
  }

  get #today(): Day {
    // Computed on each use from the field's own clock, so it follows the date past midnight.
    return readDay(this._GetNow());
  }

  /**
   * Wraps the metadata table in a formatter, so the calendar and the validator need to know only
   * `dayFormatter`. Clearing `dayMetaData` sets `dayFormatter` to null as well.
   */
  #updateDayFormatter(): void {
    const metaData = this.option('dayMetaData');
    const dayFormatter: DayFormatter | null = metaData ? (day) => lookupDayMetaData(metaData, day) : null;
    this.writeOption('dayFormatter', dayFormatter, { _context: { internalSet: true } });
  }

  /**
   * Limits that hold only a time don't restrict days and are left out. The warnings are logged
   * when the limits become crossed: with min 10 May and max 1 May, the first call logs both, later
   * calls are silent, and correcting the limits arms the warnings again. The limits are returned
   * as they were read.
   */
  #getLimits(): Pick<CalendarSettings, 'min' | 'max'> {
    const read = (name: 'min' | 'max') => {
      const wallTime = this._GetWallTime(name);
      return wallTime && !wallTime.startsWith('T') ? readDay(wallTime) : undefined;
    };
    const limits = { min: read('min'), max: read('max') };
    const areCrossed = areLimitsCrossed(limits);
    if (areCrossed && !this.#areLimitsCrossed) for (const warning of crossedLimitsWarnings) Logger.warn(warning);
    this.#areLimitsCrossed = areCrossed;
    return limits;
  }

  /**
   * Collects what the calendar needs for one rendering, with defaults for unset options. The step
   * follows the number of months shown: three months give a step of 3 unless `stepMonths` says
   * otherwise. Month and year can be changed unless the option is exactly 'none', so an unset
   * option allows it.
   */
  #getCalendarSettings(): CalendarSettings {
    const picker = this.option('datePicker') ?? {};
    const count = picker.numberOfMonths ?? 1;
    const dayFormatter = this.option('dayFormatter');
    const formatters = this.#getFormatters();
    return {
      ...this.#getLimits(),
      ...formatters,
      today: this.#today,
      selected: this._GetSelectedDay(),
      isDisabled: !this._IsEditable(),
      isRtl: this._GetReadingDirection() === 'rtl',
      count,
      position: picker.currentMonthPos ?? 0,
      step: picker.stepMonths ?? count,
      bigStep: picker.stepBigMonths ?? 12,
      footerLayout: picker.footerLayout ?? '',
      canChangeMonth: picker.changeMonth !== 'none',
      canChangeYear: picker.changeYear !== 'none',
      hasWeekNumbers: picker.weekDisplay === 'number',
      yearRange: picker.yearRange ?? 'c-10:c+10',
      firstDayOfWeek: this.option('firstDayOfWeek') ?? 0,
      isMonthFirst: LocaleData.isMonthPriorToYear(),
      names: {
        months: this.option('monthWide') ?? [],
        shortMonths: this.option('monthAbbreviated') ?? [],
        days: this.option('dayWide') ?? [],
        shortDays: this.option('dayNarrow') ?? [],
      },
      texts: {
        today: this.#getTodayText(),
        week: this.getTranslatedString('weekText'),
        previous: this.getTranslatedString('prevText'),
        next: this.getTranslatedString('nextText'),
        calendar: this.getTranslatedString('datePicker'),
      },
      // Day counts months from 0, but formatters and `dayMetaData` count from 1, so December goes
      // from 11 to 12 here. Without a formatter, no day gets a mark.
      getMark: ({ year, month, day }) => dayFormatter?.({ fullYear: year, month: month + 1, date: day }),
    };
  }

  /** Returns the application's own text, or else "Today" in the language of the month names. */
  #getTodayText(): string {
    const text = this.getTranslatedString('currentText');
    // A text that differs from the built-in one is taken as the application's own. One that
    // happens to equal the built-in text is treated as not customized.
    if (text !== strings.currentText) return text;
    const tag = languageTag(Config.getWordsLocale());
    // With `numeric: 'auto'` the offset 0 gives the word for today. The default would give a
    // phrase like "in 0 days".
    const today = new Intl.RelativeTimeFormat(tag, { numeric: 'auto' }).format(0, 'day');
    return today.charAt(0).toLocaleUpperCase(tag) + today.slice(1);
  }

  /** Returns functions that format years and numbers like the field's converter. */
  #getFormatters(): Pick<CalendarSettings, 'writeYear' | 'writeNumber'> {
    // Converters without `resolvedOptions` fall back to Gregorian years and the digits of the
    // locale.
    const resolved: Intl.DateTimeFormatOptions = this._GetReadyConverter()?.resolvedOptions?.() ?? {};
    const { calendar = 'gregory', numberingSystem } = resolved;
    const tag = languageTag(Config.getLocale());
    // Calendars whose years begin on other days fall back to Gregorian years, because one
    // displayed month could not be given a fitting year. UTC matches the UTC date formatted below.
    // A local time zone could move 1 January into the previous year.
    const yearFormat = dateTimeFormatter(tag, {
      year: 'numeric',
      calendar: alignedCalendars.includes(calendar) ? calendar : 'gregory',
      timeZone: 'UTC',
      ...(numberingSystem && { numberingSystem }),
    });
    // Grouping is off so that a number such as 2026 gets no thousands separator.
    const numberFormat = new Intl.NumberFormat(tag, {
      useGrouping: false,
      ...(numberingSystem && { numberingSystem }),
    });
    return {
      // Formats the first day of the month, because a Japanese era can change within a year: April
      // 2019 is Heisei 31, and May 2019 is Reiwa 1. That is why the era is kept for this calendar
      // and dropped for the others. `setUTCFullYear` returns the timestamp and takes years 0 to 99
      // literally, where `Date.UTC` would turn them into 1900 to 1999.
      writeYear: (year, month) =>
        yearFormat
          .formatToParts(new Date(0).setUTCFullYear(year, month, 1))
          .filter(({ type }) => type === 'year' || (type === 'era' && calendar === 'japanese'))
          .map(({ value }) => value)
          .join(' '),
      writeNumber: (value) => numberFormat.format(value),
    };
  }
}

defineWidget(inputDate, InputDate);
