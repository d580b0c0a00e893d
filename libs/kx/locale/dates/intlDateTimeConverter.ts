import { Translations } from '../../kernel/l10n/translations.ts';
import { Converter } from '../converter/converter.ts';
import { _compareISODates } from '../iso/isoLimits.ts';
import type { NativeDateTimeOptions, ResolvedNativeOptions } from './dateOptions.ts';
import { NativeDateTimeConverter } from './nativeDateTimeConverter.ts';
import { PatternDateTimeConverter } from './patternDateTimeConverter.ts';
import { getPreferencesMergedWithConverterOptions } from './preferredOptions.ts';

type StyleName = NonNullable<Intl.DateTimeFormatOptions['dateStyle']>;

/** An older way to say what is shown. */
interface OlderOptions {
  readonly formatType?: 'date' | 'time' | 'datetime';
  readonly dateFormat?: StyleName;
  readonly timeFormat?: StyleName;
  readonly millisecond?: 'numeric';
  readonly 'two-digit-year-start'?: number;
}

/** The platform's options or a pattern of the Unicode LDML, and how texts are read. */
export interface DateTimeOptions extends NativeDateTimeOptions, OlderOptions {
  readonly pattern?: string;
}

export type ResolvedDateTimeOptions = Omit<
  ResolvedNativeOptions,
  'dateStyle' | 'timeStyle' | 'fractionalSecondDigits' | 'twoDigitYearStart'
> &
  OlderOptions;

export abstract class DateTimeConverter extends Converter<string, DateTimeOptions> {}

/** Writes ISO texts as the user's locale and preferences ask for, and reads what the user types. */
export class IntlDateTimeConverter extends DateTimeConverter {
  readonly #native: NativeDateTimeConverter;

  constructor(options?: DateTimeOptions) {
    super(options);
    const { pattern, ...others } = getPreferencesMergedWithConverterOptions(IntlDateTimeConverter.mapOptions(options));
    this.#native = pattern ? new PatternDateTimeConverter({ ...others, pattern }) : new NativeDateTimeConverter(others);
  }

  /** Options in the platform's words. */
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

  /** Only the styles have different names: those of single fields serve both. */
  static isNativeVocabulary(options: DateTimeOptions): boolean {
    return options.dateStyle !== undefined || options.timeStyle !== undefined;
  }

  /** An empty text for no value. */
  override format(value: string | Date | null | undefined): string {
    if (!value) return '';
    return this.#native.format(typeof value === 'string' ? value : value.toISOString());
  }

  /** Returns null for an empty text. */
  override parse(text: string | null | undefined): string | null {
    return text?.trim() ? this.#native.parse(text) : null;
  }

  override getHint(): string {
    return Translations.getTranslatedString('kx-converter.hint.detail', { exampleValue: this.#native.getHintValue() });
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

  /** Negative when the first is earlier. A time alone is one of today. */
  compareISODates(first: string, second: string): number {
    return _compareISODates(first, second);
  }
}
