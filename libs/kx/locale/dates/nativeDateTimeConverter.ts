import { Config } from '../../kernel/l10n/config.ts';
import type { ConverterLike } from '../converter/converter.ts';
import { languageTag } from '../data/languageTag.ts';
import { getTimeStringFromOffset } from '../iso/isoDate.ts';
import { LocaleData } from '../localeData.ts';
import { type NativeDateTimeOptions, type ResolvedNativeOptions, resolvedPlatformOptions } from './dateOptions.ts';
import { DateTimeConverterErrors } from './dateTimeConverterErrors.ts';
import { dateTimeFormatter } from './formatters.ts';
import { type IsoMoment, instantOf, isoTextOf, readIso } from './isoMoment.ts';
import { NativeParserImpl } from './parse/nativeParser.ts';
import { patternFromOptions } from './pattern/patternFromOptions.ts';
import { CrvTimeZone } from './zone/crvTimeZone.ts';
import { deviceTimeZone } from './zone/deviceTimeZone.ts';

/** Formatter and its options. Valid until the user changes the locale, or the device changes its time zone. */
interface ResolvedLocale {
  readonly locale: string;
  readonly timeZone: string;
  readonly formatter: Intl.DateTimeFormat;
  options?: ResolvedNativeOptions;
}

/** Formats ISO texts for the locale with `Intl`, and parses such texts. */
export class NativeDateTimeConverter implements ConverterLike<string> {
  static readonly getPatternFromOptionsImpl = patternFromOptions;

  readonly #options: NativeDateTimeOptions;
  #resolved: ResolvedLocale | undefined;

  /** Throws the error of `Intl` for an invalid option. */
  constructor({ hour12, ...options }: NativeDateTimeOptions = {}) {
    // With `hour12`, `Intl` would return 0:30 PM in some locales, and 24:30 in others.
    this.#options = hour12 === undefined ? options : { ...options, hourCycle: hour12 ? 'h12' : 'h23' };
    this.#resolve();
  }

  /** Throws a `ConverterError` if the text isn't ISO. */
  format(value: string): string {
    const { formatter } = this.#resolve();
    return formatter.format(this._instantOf(value));
  }

  /** Throws a `ConverterError` if the text can't be read. */
  parse(text: string): string {
    if (!text) throw new Error('input value of the parse method cannot be empty');
    const options = this.resolvedOptions();
    const bundle = LocaleData.__getBundle();
    try {
      return NativeParserImpl.parseImpl(text, options.patternFromOptions, options, bundle, this._getDigitPattern());
    } catch (error) {
      throw DateTimeConverterErrors.processError(error, text, this.getHintValue());
    }
  }

  resolvedOptions(): ResolvedNativeOptions {
    const resolved = this.#resolve();
    resolved.options ??= this.#resolvedOptions(resolved.formatter);
    return resolved.options;
  }

  /** Returns how far a time zone is ahead of UTC, in minutes or as "+05:30". */
  getTimeZoneOffset(isoString: string, zoneId: string, asText: true): string;
  getTimeZoneOffset(isoString: string, zoneId: string, asText?: false): number;
  getTimeZoneOffset(isoString: string, zoneId: string, asText = false): string | number {
    const zone = CrvTimeZone.getInstance().getZone(zoneId);
    const moment = readIso(isoString);
    const offsetIndex = moment.offset === undefined ? zone.parse(moment.wallTime) : zone.at(instantOf(moment, zone));
    return asText ? getTimeStringFromOffset('', zone.ofset(offsetIndex), true, true) : 0 - zone.ofset(offsetIndex);
  }

  /** Adds a missing date or time to the text, and a missing offset if the converter has a time zone. */
  normalizeIsoString(value: string): string {
    const { wallTime, offset } = this.#read(value);
    const { timeZone } = this.#options;
    const text = isoTextOf(wallTime);
    if (offset !== undefined) return `${text}${getTimeStringFromOffset('', offset, false, true)}`;
    return timeZone ? `${text}${this.getTimeZoneOffset(text, timeZone, true)}` : text;
  }

  /** Returns an example that shows users the expected format. */
  getHintValue(): string {
    return this.format('1998-11-29T15:45:31');
  }

  /**
   * Returns the pattern with which the locale writes dates in digits. Year, month and day can be in another order than
   * in dates with the name of a month.
   */
  protected _getDigitPattern(): string {
    const { locale, calendar } = this.resolvedOptions();
    return patternFromOptions(
      dateTimeFormatter(locale, { calendar, year: 'numeric', month: 'numeric', day: 'numeric' }),
    );
  }

  protected _instantOf(value: string): number {
    return instantOf(this.#read(value), CrvTimeZone.getInstance().getZone(this.#resolve().timeZone));
  }

  #read(value: string): IsoMoment {
    if (!value) throw new Error('input value of the format method cannot be empty');
    try {
      return readIso(value);
    } catch (error) {
      throw DateTimeConverterErrors.processError(error, '', '');
    }
  }

  #resolve(): ResolvedLocale {
    const locale = Config.getLocale();
    const timeZone = this.#options.timeZone ?? deviceTimeZone();
    if (this.#resolved?.locale !== locale || this.#resolved.timeZone !== timeZone) {
      const formatter = dateTimeFormatter(languageTag(locale), { ...this.#options, timeZone });
      this.#resolved = { locale, timeZone, formatter };
    }
    return this.#resolved;
  }

  #resolvedOptions(formatter: Intl.DateTimeFormat): ResolvedNativeOptions {
    const { isoStrFormat = 'auto', twoDigitYearStart = 1950, lenientParse = 'full', dst } = this.#options;
    const options = resolvedPlatformOptions(formatter);
    return {
      ...options,
      isoStrFormat,
      twoDigitYearStart,
      lenientParse,
      ...(dst !== undefined && { dst }),
      patternFromOptions: patternFromOptions(formatter, options),
    };
  }
}
