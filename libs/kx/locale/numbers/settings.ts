/*
 * Combines the options, a number pattern and the locale data into the one object that formatting
 * and parsing share. The pattern is parsed early, because a currency, percent or per mille sign in
 * it defines the style. The style then decides on the separators, the usual digits of a currency
 * and the compact patterns.
 */
import type { CompactPatterns, LocaleElements, NumberSymbols, UnitPatterns } from '../data/localeElements.ts';
import { getLocaleElementsMainNode, getLocaleElementsMainNodeKey } from '../data/mainNode.ts';
import { expandAffixes, type SignedAffixes } from './affixes.ts';
import { missingOption } from './checkOptions.ts';
import type { RoundingMode } from './decimalText.ts';
import { digitCounts } from './digitOptions.ts';
import { compactPatternsOf, currencyTextOf, localePattern, type Numbering, numberingOf } from './localeParts.ts';
import type { NumberOptions, NumberStyle } from './numberOptions.ts';
import { type DigitPattern, parsePattern } from './pattern.ts';
import { type WordsAfterNumber, wordsAfterNumber } from './wordsAfterNumber.ts';

/** Everything that formatting and parsing need, derived from the options, the pattern and the locale. */
export interface NumberSettings extends DigitPattern, SignedAffixes, Numbering {
  readonly style: NumberStyle;
  /**
   * Text of the pattern in use, which errors about unreadable numbers also mention.
   */
  readonly pattern: string;
  /** Places by which the decimal point moves to the right when a number is formatted: 2 for percent. */
  readonly scale: number;
  /** Locale of the bundle, whose plural rules apply to its patterns. */
  readonly bundleLocale: string;
  readonly decimalSeparator: string;
  readonly groupingSeparator: string;
  /** Currency text in the affixes, unless it's a name. */
  readonly currencySign: string;
  /**
   * Undefined for styles other than decimal and currency.
   */
  readonly compactPatterns: CompactPatterns | undefined;
  /** Patterns for bytes and bits by unit, such as "digital-kilobyte". */
  readonly unitPatterns: Readonly<Record<string, UnitPatterns>> | undefined;
  readonly unit: string;
  readonly roundingMode: RoundingMode | undefined;
  readonly lenientParse: string;
  readonly words: WordsAfterNumber;
}

/**
 * Separators for amounts of money fall back one by one to those of other numbers. In fr-CH,
 * amounts have a decimal point although other numbers have a comma.
 */
function separatorsOfMoney(symbols: NumberSymbols): Pick<NumberSymbols, 'decimal' | 'group'> {
  const { decimal, group, currencyDecimal = decimal, currencyGroup = group } = symbols;
  return { decimal: currencyDecimal, group: currencyGroup };
}

export function resolveSettings(
  bundle: LocaleElements,
  options: NumberOptions,
  locale: string | undefined,
  /** Contains the words for thousands and millions. */
  wordsBundle = bundle,
): NumberSettings {
  const node = getLocaleElementsMainNode(bundle);
  const bundleLocale = getLocaleElementsMainNodeKey(bundle);
  const numbering = numberingOf(node, options, locale);
  const { symbols } = numbering;

  const givenStyle = options.style ?? 'decimal';
  // An empty pattern counts as none, so the locale's pattern for the style is used.
  const patternText = options.pattern || localePattern(node, givenStyle, numbering.numberingSystem);
  const pattern = parsePattern(patternText);
  // A currency sign in a given pattern requires a currency code, even if the options don't ask for
  // the currency style.
  if (pattern.style === 'currency' && !options.currency) throw missingOption('currency');
  // The sign in the pattern wins over the option: "0%" makes the style percent, even without a
  // style in the options.
  const style = pattern.style ?? givenStyle;
  const separators = style === 'currency' ? separatorsOfMoney(symbols) : symbols;
  const currency = currencyTextOf(node, options);
  const compactPatterns =
    style === 'decimal' || style === 'currency'
      ? compactPatternsOf(getLocaleElementsMainNode(wordsBundle), options)
      : undefined;
  const { fractions } = bundle.supplemental.currencyData;
  // Shortened amounts don't take the usual digits of their currency, nor do currencies without an
  // entry.
  const usualDigits = style === 'currency' && !compactPatterns ? fractions[options.currency ?? '']?._digits : undefined;

  // The order matters, as later members replace earlier ones. Options for digits and grouping
  // change the pattern of the locale, but not a given pattern. The expanded affixes replace the
  // parsed ones, and the style replaces that of the pattern, which can be undefined. An empty
  // decimal separator in the options is ignored, while an empty group separator is kept.
  return {
    ...pattern,
    ...(options.pattern ? {} : digitCounts(options, pattern, usualDigits)),
    ...(options.pattern || options.useGrouping !== false ? {} : { groupingSize: 0 }),
    ...expandAffixes(pattern, symbols, currency, bundleLocale.split('-')[0] ?? ''),
    ...numbering,
    style,
    pattern: patternText,
    scale: style === 'percent' ? 2 : pattern.style === 'perMill' ? 3 : 0,
    bundleLocale,
    decimalSeparator: options.separators?.decimal || separators.decimal,
    groupingSeparator: options.separators?.group ?? separators.group,
    currencySign: currency.isName ? '' : currency.text.trim(),
    compactPatterns,
    unitPatterns: style === 'unit' ? node.units.narrow : undefined,
    unit: options.unit?.toLowerCase() ?? '',
    roundingMode: options.roundingMode,
    lenientParse: options.lenientParse ?? 'full',
    words: wordsAfterNumber(node, style === 'currency' ? options.currency : undefined),
  };
}
