import { isolateText } from '../../kernel/l10n/isolateText.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Converter } from '../converter/converter.ts';
import { _compareISODates } from '../iso/isoLimits.ts';
import type { NativeDateTimeOptions, ResolvedNativeOptions } from './dateOptions.ts';
import { NativeDateTimeConverter } from './nativeDateTimeConverter.ts';
import { PatternDateTimeConverter } from './patternDateTimeConverter.ts';
import { getPreferencesMergedWithConverterOptions } from './preferredOptions.ts';

type StyleName = NonNullable<Intl.DateTimeFormatOptions['dateStyle']>;

/** Older options for the parts of a date that are shown. */
interface OlderOptions {
  readonly formatType?: 'date' | 'time' | 'datetime';
  readonly dateFormat?: StyleName;
  readonly timeFormat?: StyleName;
  readonly millisecond?: 'numeric';
  readonly 'two-digit-year-start'?: number;
}

/** Options of `Intl.DateTimeFormat` or a Unicode LDML pattern, and options for parsing. */
export interface DateTimeOptions extends NativeDateTimeOptions, OlderOptions {
  readonly pattern?: string;
}

export type ResolvedDateTimeOptions = Omit<
  ResolvedNativeOptions,
  'dateStyle' | 'timeStyle' | 'fractionalSecondDigits' | 'twoDigitYearStart'
> &
  OlderOptions;

export abstract class DateTimeConverter extends Converter<string, DateTimeOptions> {}

/** Formats ISO texts according to the user's locale and preferences, and parses typed texts. */
export class IntlDateTimeConverter extends DateTimeConverter {
  readonly #native: NativeDateTimeConverter;

  constructor(options?: DateTimeOptions) {
    super(options);
    const { pattern, ...others } = getPreferencesMergedWithConverterOptions(IntlDateTimeConverter.mapOptions(options));
    this.#native = pattern ? new PatternDateTimeConverter({ ...others, pattern }) : new NativeDateTimeConverter(others);
  }

  /** Converts older options to those of `Intl.DateTimeFormat`. */
  static mapOptions(options: DateTimeOptions = {}): NativeDateTimeOptions & Pick<DateTimeOptions, 'pattern'> {
    if (IntlDateTimeConverter.isNativeVocabulary(options)) return { ...options };
    const { formatType, millisecond, 'two-digit-year-start': twoDigitYearStart, ...others } = options;
    const { dateFormat, timeFormat } = others;
    const hasDate = formatType ? formatType !== 'time' : (dateFormat ?? timeFormat) !== undefined;
    const hasTime = formatType === 'time' || formatType === 'datetime';
    return {
      ...others,
      ...(hasDate && { dateStyle: dateFormat ?? 'short' }),
      ...(hasTime && { timeStyle: timeFormat ?? 'short' }),
      ...(millisecond && { fractionalSecondDigits: 3 }),
      ...(twoDigitYearStart !== undefined && { twoDigitYearStart }),
    };
  }

  /**
   * Whether the options are those of `Intl.DateTimeFormat`, not the older ones. Only the options for styles show that,
   * since those for single fields have the same names in both.
   */
  static isNativeVocabulary(options: DateTimeOptions): boolean {
    return options.dateStyle !== undefined || options.timeStyle !== undefined;
  }

  /** Returns an empty text if there is no value. */
  override format(value: string | Date | null | undefined): string {
    if (!value) return '';
    return this.#native.format(typeof value === 'string' ? value : value.toISOString());
  }

  /** Returns null for an empty text. */
  override parse(text: string | null | undefined): string | null {
    return text?.trim() ? this.#native.parse(text) : null;
  }

  override getHint(): string {
    return Translations.getTranslatedString('kx-converter.hint.detail', {
      exampleValue: isolateText(this.#native.getHintValue()),
    });
  }

  override resolvedOptions(): ResolvedDateTimeOptions {
    const { dateStyle, timeStyle, fractionalSecondDigits, twoDigitYearStart, ...others } =
      this.#native.resolvedOptions();
    const formatType = dateStyle ? (timeStyle ? 'datetime' : 'date') : 'time';
    return {
      ...others,
      'two-digit-year-start': twoDigitYearStart,
      ...(fractionalSecondDigits && { millisecond: 'numeric' }),
      ...(dateStyle && { dateFormat: dateStyle }),
      ...(timeStyle && { timeFormat: timeStyle }),
      ...((dateStyle ?? timeStyle) && { formatType }),
    };
  }

  /** Returns a negative number if `first` is earlier. A time without a date is on today's date. */
  compareISODates(first: string, second: string): number {
    return _compareISODates(first, second);
  }
}
