/*
 * Wraps the stateless number engine for an application: it supplies the current locale and
 * bundles, handles missing values, and turns errors into messages for the user. Formatting,
 * parsing and reading the options all start by resolving the locale, which reuses the previous
 * result until locale or bundles change. Calls to the engine go through one wrapper that converts
 * whatever they throw.
 */
import { Config } from '../../kernel/l10n/config.ts';
import { isolateText } from '../../kernel/l10n/isolateText.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { Converter } from '../converter/converter.ts';
import { __getConverterOptionError } from '../converter/converterErrors.ts';
import { hasErrorInfo } from '../converter/errorInfo.ts';
import type { LocaleElements } from '../data/localeElements.ts';
import { ConverterError } from '../errors.ts';
import { LocaleData } from '../localeData.ts';
import { CrvNumberConverter, numberFormatter } from './engine.ts';
import type { NumberOptions, ResolvedNumberOptions } from './numberOptions.ts';

export abstract class NumberConverter extends Converter<number, NumberOptions> {}

/** Cached results for a locale, valid until the user changes it. */
interface ResolvedLocale {
  readonly locale: string;
  readonly bundle: LocaleElements;
  readonly words: LocaleElements;
  /**
   * These are passed to the engine instead of the original options, both for formatting and
   * parsing.
   */
  readonly options: ResolvedNumberOptions;
  /**
   * Created by the first call of `format`, so converters that only parse never build it. It is
   * dropped together with the locale it belongs to.
   */
  format?: ReturnType<typeof numberFormatter>;
}

/** True if there is no value, or only spaces. */
const isBlank = (value: unknown): value is null | undefined | '' =>
  value === null || value === undefined || (typeof value === 'string' && value.trim() === '');

const numberText = (key: string, parameters?: object) =>
  Translations.getTranslatedString(`kx-converter.number.${key}`, { ...parameters });

/** Formats numbers for the user's locale, and parses them. */
export class IntlNumberConverter extends NumberConverter {
  #resolved: ResolvedLocale | undefined;

  /** Returns an empty text if there is no value. Texts are converted to numbers first. */
  override format(value: number | string | null | undefined): string {
    if (isBlank(value) || Number.isNaN(value)) return '';
    // This stays outside the wrapper below, because it already converts its own errors. Otherwise
    // they would be converted twice.
    const resolved = this.#resolve();
    const text = this.#convert(value, () => {
      resolved.format ??= numberFormatter(resolved.bundle, resolved.options, resolved.locale, resolved.words);
      return resolved.format(value);
    });
    // NaN itself has returned above, so this is a text like "abc". Formatting only logs the
    // problem and still returns a text, while parsing throws.
    if (text === 'NaN') {
      const [summary, detail] = ['summary', 'detail'].map((part) =>
        numberText(`invalidNumberFormat.${part}`, { value }),
      );
      Logger.error(`${summary} ${detail}`);
    }
    return text;
  }

  /** Returns null for an empty text. */
  override parse(text: string | number | null | undefined): number | null {
    if (isBlank(text)) return null;
    const { bundle, options, locale } = this.#resolve();
    return this.#convert(text, () => CrvNumberConverter.getInstance().parse(text, bundle, options, locale));
  }

  override resolvedOptions(): ResolvedNumberOptions {
    return this.#resolve().options;
  }

  /** Converts an error from formatting or parsing to one with a message for the user. */
  _processConverterError(error: unknown, value?: unknown): ConverterError {
    if (hasErrorInfo(error)) {
      const { errorCode, parameterMap } = error.errorInfo;
      // Codes that aren't listed, such as "numberOptionOutOfRange", leave the switch and use the
      // message of the error.
      switch (errorCode) {
        case 'optionTypesMismatch':
        case 'optionTypeInvalid':
        case 'optionOutOfRange':
        case 'optionValueInvalid':
          return __getConverterOptionError(errorCode, parameterMap);
        case 'decimalFormatMismatch':
        case 'currencyFormatMismatch':
        case 'percentFormatMismatch':
          return new ConverterError(
            numberText(`${errorCode}.summary`, { ...parameterMap, value: value ?? parameterMap.value }),
            Translations.getTranslatedString('kx-converter.hint.detail', {
              exampleValue: isolateText(this.#example()),
            }),
          );
        case 'unsupportedParseFormat':
          return new ConverterError(
            numberText('shortLongUnsupportedParse.summary'),
            numberText('shortLongUnsupportedParse.detail'),
          );
      }
    }
    const message = error instanceof Error ? error.message : String(error);
    return new ConverterError(message, message);
  }

  #example(): string {
    // 0.25 is shown as 25%, and 1234.5 shows both separators where the options use them.
    return this.format(this.resolvedOptions().style === 'percent' ? 0.25 : 1234.5);
  }

  #resolve(): ResolvedLocale {
    const locale = Config.getLocale();
    const [bundle, words] = [LocaleData.__getBundle(), LocaleData.__getWords()];
    const { locale: localeBefore, bundle: bundleBefore, words: wordsBefore } = this.#resolved ?? {};
    // The bundles are compared by identity as well, since they could be replaced while the locale
    // keeps its name.
    if (this.#resolved && localeBefore === locale && bundleBefore === bundle && wordsBefore === words)
      return this.#resolved;
    // There is no input value at this point, so messages can only use the parameters of the error.
    const options = this.#convert(undefined, () =>
      CrvNumberConverter.getInstance().resolvedOptions(bundle, this.getOptions(), locale),
    );
    // Stored only after the options could be resolved. After an error, the next call tries again.
    this.#resolved = { locale, bundle, words, options };
    return this.#resolved;
  }

  #convert<Result>(value: unknown, convert: () => Result): Result {
    try {
      // Only errors thrown during the call are caught, so the callback has to be synchronous.
      return convert();
    } catch (error) {
      throw this._processConverterError(error, value);
    }
  }
}
