import { languageTag } from '../data/languageTag.ts';
import type { CompactPatterns, LocaleNode, NumberSymbols } from '../data/localeElements.ts';
import type { NumberOptions, NumberStyle } from './numberOptions.ts';

export interface Numbering {
  /** Key of the numbering system whose symbols and patterns are used. */
  readonly numberingSystem: string;
  /**
   * Key of the system whose digits are used. If the bundle has no symbols for this system, `numberingSystem` is "latn"
   * instead.
   */
  readonly digitSystem: string;
  readonly symbols: NumberSymbols;
}

export function numberingOf({ numbers }: LocaleNode, { nu }: NumberOptions, locale: string | undefined): Numbering {
  const localeSystem =
    locale && (new Intl.Locale(languageTag(locale)).numberingSystem ?? numbers.defaultNumberingSystem);
  const digitSystem = nu ?? (localeSystem || 'latn');
  for (const numberingSystem of [digitSystem, 'latn']) {
    const symbols = numbers[`symbols-numberSystem-${numberingSystem}`];
    if (symbols) return { numberingSystem, digitSystem, symbols };
  }
  throw new Error('The locale bundle has no symbols for numbers.');
}

export function localePattern({ numbers }: LocaleNode, style: NumberStyle, numberingSystem: string): string {
  const kind = style === 'currency' || style === 'percent' ? style : 'decimal';
  const formats = numbers[`${kind}Formats-numberSystem-${numberingSystem}`];
  if (!formats) throw new Error(`The locale bundle has no ${kind} pattern for "${numberingSystem}" digits.`);
  return formats.standard;
}

/** Amounts of money use the compact patterns of plain numbers. There is one table for all numbering systems. */
export function compactPatternsOf(
  { numbers }: LocaleNode,
  { decimalFormat, currencyFormat }: NumberOptions,
): CompactPatterns | undefined {
  const name = decimalFormat ?? currencyFormat ?? 'standard';
  return name === 'standard' ? undefined : numbers['decimalFormats-numberSystem-latn']?.[name].decimalFormat;
}

/** Text that replaces the currency sign of a pattern. A name doesn't replace the sign, but follows the number. */
export interface CurrencyText {
  readonly text: string;
  readonly isName: boolean;
}

/** If the locale has no sign or name for the currency, returns its code. */
export function currencyTextOf(
  { numbers }: LocaleNode,
  { currency = '', currencyDisplay = 'symbol' }: NumberOptions,
): CurrencyText {
  const code = currency.toUpperCase();
  const texts = numbers.currencies[code];
  switch (currencyDisplay) {
    case 'symbol':
      return { text: texts?.symbol ?? code, isName: false };
    case 'code':
      return { text: `${code} `, isName: false };
    default:
      return { text: texts?.displayName ?? code, isName: true };
  }
}
