/*
 * Derives the converters and validators that date and time fields work with, from the field's own
 * converter or from the user's preferences. Most functions read the converter's resolved options
 * through `resolvedOptionsOf`, which turns a missing converter into an empty object, so they need
 * no null checks. The default date and date-time converters are cached until the preferences
 * change, whereas time converters are created on each call.
 */
import { Config } from '../../kernel/l10n/config.ts';
import { Logger } from '../../kernel/logger.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { getDateTimePreferences } from '../../locale/converter/preferences.ts';
import { type DateTimeOptions, IntlDateTimeConverter } from '../../locale/dates/intlDateTimeConverter.ts';
import { isoToLocalDate as readLocalDate } from '../../locale/iso/isoDate.ts';
import { DateTimeRangeValidator } from '../../locale/validation/dateTimeRangeValidator.ts';
import type { LimitTexts } from '../../locale/validation/limits.ts';
import { _getTimePositioning, type TimeFormat } from './timeWheelsModel.ts';

export function logInvalidValue(): void {
  Logger.info('The value of the InputDateTime element should be an ISOString, please use a valid ISOString');
}

/**
 * Returns the written date and time as a local date, ignoring any time zone. Returns today at midnight if the value
 * isn't an ISO text.
 */
export function isoToLocalDate(converter: ConverterLike, value: string): Date {
  // Falls back to the raw value if the converter has no `parse` or if that returns null or
  // undefined.
  const date = readLocalDate(String(converter.parse?.(value) ?? value));
  if (Number.isNaN(date.getTime())) {
    logInvalidValue();
    // `setHours` returns a number of milliseconds, hence the second `Date`.
    return new Date(new Date().setHours(0, 0, 0, 0));
  }
  date.setMilliseconds(0);
  return date;
}

const translationKeys = { 'kx-inputdatetime': 'datetime', 'kx-inputtime': 'time', 'kx-inputdate': 'date' } as const;

/**
 * Checks own properties only, so that a class such as "toString" isn't taken for a key. It also
 * narrows the type for the lookup.
 */
const hasTranslationKey = (styleClass: string): styleClass is keyof typeof translationKeys =>
  Object.hasOwn(translationKeys, styleClass);

interface RangeOptions {
  readonly min?: string | null;
  readonly max?: string | null;
  readonly translations?: { readonly dateTimeRange?: LimitTexts | null } | null;
}

export function createDateTimeRangeValidator(
  { min = null, max = null, translations }: RangeOptions,
  converter: ConverterLike | null,
  styleClass: string,
): DateTimeRangeValidator {
  // Texts that aren't translated are left out of the options below instead of being passed as
  // undefined.
  const { hint, messageDetail, messageSummary } = translations?.dateTimeRange ?? {};
  return new DateTimeRangeValidator({
    min,
    max,
    converter,
    translationKey: hasTranslationKey(styleClass) ? translationKeys[styleClass] : null,
    ...(hint && { hint }),
    ...(messageDetail && { messageDetail }),
    ...(messageSummary && { messageSummary }),
  });
}

/**
 * The options that a time picker takes over from a field's converter. Those for the date are
 * dropped.
 */
const timeOptions = [
  'hour',
  'hour12',
  'minute',
  'second',
  'millisecond',
  'timeFormat',
  'timeZone',
  'timeZoneName',
  'isoStrFormat',
  'dst',
] as const satisfies readonly (keyof DateTimeOptions)[];

const resolvedOptionsOf = (converter: ConverterLike | null): DateTimeOptions => converter?.resolvedOptions?.() ?? {};

/** Whether a field with this converter shows a time. */
export function hasTime(converter: ConverterLike | null): boolean {
  // One of these is enough. A converter without resolved options counts as showing no time.
  const { hour, minute, timeFormat, timeStyle } = resolvedOptionsOf(converter);
  return [hour, minute, timeFormat, timeStyle].some((option) => option !== undefined);
}

/**
 * Creates a converter that formats times like the field's converter. Throws if the field's converter doesn't show
 * times.
 */
export function createTimePickerConverter(
  converter: ConverterLike,
  extraOptions: DateTimeOptions = {},
): IntlDateTimeConverter {
  const resolved = resolvedOptionsOf(converter);
  const names = timeOptions.filter((name) => resolved[name] !== undefined);
  // `isoStrFormat` and `dst` affect how values are written or read, not what is shown, so they
  // don't suffice. An empty list throws too, as `every` is true for it.
  if (names.every((name) => name === 'isoStrFormat' || name === 'dst')) {
    throw new Error('Empty object for creating a time picker converter');
  }
  // Copies only options that are set. `extraOptions` are spread last and therefore win over the
  // field's options.
  const options: DateTimeOptions = Object.fromEntries(names.map((name) => [name, resolved[name]]));
  return new IntlDateTimeConverter({
    ...options,
    ...(options.timeFormat && { formatType: 'time' }),
    ...extraOptions,
  });
}

/**
 * Each call creates a getter with a cache of its own, which holds one converter.
 */
const cacheByPreferences = (make: () => IntlDateTimeConverter) => {
  let cached: { readonly preferences: object; readonly converter: IntlDateTimeConverter } | undefined;
  return () => {
    const preferences = getDateTimePreferences();
    // Compares by identity: another preferences object leads to a new converter, but a change
    // inside the same object would go unnoticed.
    if (cached?.preferences !== preferences) cached = { preferences, converter: make() };
    return cached.converter;
  };
};

export function createDefaultTimeConverter(): IntlDateTimeConverter {
  return new IntlDateTimeConverter(
    getDateTimePreferences().timeStyle?.short
      ? { formatType: 'time', timeFormat: 'short' }
      : { hour: '2-digit', minute: '2-digit' },
  );
}

const plainDate = { year: 'numeric', month: '2-digit', day: '2-digit' } as const;

export const getDefaultDateConverter = cacheByPreferences(
  () =>
    new IntlDateTimeConverter(
      getDateTimePreferences().dateStyle?.short ? { formatType: 'date', dateFormat: 'short' } : plainDate,
    ),
);

/** The values of this converter are wall times without a time zone. */
export const getDefaultDateTimeConverter = cacheByPreferences(() => {
  const { dateStyle, timeStyle } = getDateTimePreferences();
  // Both styles must be preferred. With only one of them, date and time both use the numeric
  // fallback, so the two are never mixed.
  const isPreferred = dateStyle?.short && timeStyle?.short;
  return new IntlDateTimeConverter({
    isoStrFormat: 'local',
    ...(isPreferred
      ? { formatType: 'datetime', dateFormat: 'short', timeFormat: 'short' }
      : { ...plainDate, hour: '2-digit', minute: '2-digit' }),
  });
});

export const timeZoneOf = (converter: ConverterLike | null): string | undefined =>
  resolvedOptionsOf(converter).timeZone;

/** Returns how the wheels show times, based on the pattern of a converter. */
export function timeFormatOf(converter: ConverterLike | null): TimeFormat {
  // Widened to `object` because the pattern is looked up by name, with a check at run time.
  const resolvedOptions: object = resolvedOptionsOf(converter);
  const options =
    'patternFromOptions' in resolvedOptions ? resolvedOptions : createDefaultTimeConverter().resolvedOptions();
  // A pattern that isn't a string is replaced by "HH:mm".
  const pattern: unknown = Reflect.get(options, 'patternFromOptions');
  return _getTimePositioning(typeof pattern === 'string' ? pattern : 'HH:mm', Config.getLocale());
}
