/*
 * Derives a locale's number symbols and patterns by formatting sample numbers with `Intl` and
 * taking the results apart. `numberFormats` does this for one numbering system: it collects the
 * symbols first, since the patterns need them to replace localized signs. `numberData` merges the
 * results for Latin digits and for the locale's own digits, and adds the currencies. Compact
 * patterns and currency entries are created only when they are read.
 */
import { compactPatterns } from './compactPatterns.ts';
import { lazyTable, once } from './lazy.ts';
import type { NumberData, NumberSymbols } from './localeElements.ts';

type Parts = readonly Intl.NumberFormatPart[];

/** Invisible direction marks, which belong to the sign next to them. */
const directionMarks = '[\\u200e\\u200f\\u061c]*';

/**
 * Returns the first part of a type, or an empty text if there is none, as for the separator of a
 * locale that doesn't group digits.
 */
const partOf = (parts: Parts, partType: string) => parts.find(({ type }) => type === partType)?.value ?? '';

/**
 * Returns the text before the first digit and after the last one, with "¤" in place of the
 * currency sign. The parts have to contain digits, so infinity can't be passed.
 */
function affixes(parts: Parts): readonly [string, string] {
  const isNumber = ({ type }: Intl.NumberFormatPart) => type === 'integer' || type === 'fraction';
  const textOf = (affix: Parts) => affix.map(({ type, value }) => (type === 'currency' ? '¤' : value)).join('');
  return [textOf(parts.slice(0, parts.findIndex(isNumber))), textOf(parts.slice(parts.findLastIndex(isNumber) + 1))];
}

/** Returns "#,##,##0" for 12,34,567. */
function integerPattern(parts: Parts): string {
  // Lengths are counted in code points, since a digit of some scripts takes two UTF-16 units.
  const groups = parts.filter(({ type }) => type === 'integer').map(({ value }) => [...value].length);
  const last = groups.at(-1) ?? 1;
  if (groups.length === 1) return '0';
  // The first group may be incomplete, so the middle length needs three groups. 1,23,45,678 has
  // the lengths 1, 2, 2, 3 and gives "#,##,##0", while 12,345,678 has 2, 3, 3 and gives "#,##0".
  const middle = groups.length > 2 ? (groups.at(-2) ?? last) : last;
  return `#,${middle === last ? '' : `${'#'.repeat(middle)},`}${'#'.repeat(last - 1)}0`;
}

function numberFormats(locale: string, system: string) {
  const tag = new Intl.Locale(locale, { numberingSystem: system });
  const format = (options?: Intl.NumberFormatOptions) => new Intl.NumberFormat(tag, options);
  const decimal = format();
  const negativeParts = decimal.formatToParts(-12_345_678.5);
  const percent = format({ style: 'percent' });
  // The sign is searched in the whole text, so that direction marks beside it become part of the
  // symbol and disappear with it when a pattern is made.
  const percentSign = new RegExp(
    `${directionMarks}${partOf(percent.formatToParts(1), 'percentSign')}${directionMarks}`,
  ).exec(percent.format(1));
  // The sign of this currency isn't a letter. Next to a letter, `Intl` would add a space that the pattern doesn't have.
  const currency = format({ style: 'currency', currency: 'GBP', currencyDisplay: 'narrowSymbol' });
  const currencyParts = currency.formatToParts(12_345_678.5);
  const symbols: NumberSymbols = {
    decimal: partOf(negativeParts, 'decimal'),
    group: partOf(negativeParts, 'group'),
    currencyDecimal: partOf(currencyParts, 'decimal'),
    currencyGroup: partOf(currencyParts, 'group'),
    minusSign: affixes(negativeParts)[0],
    plusSign: affixes(format({ signDisplay: 'always' }).formatToParts(1))[0],
    exponential: partOf(format({ notation: 'scientific' }).formatToParts(1), 'exponentSeparator'),
    percentSign: percentSign?.[0] ?? '%',
    // No format of `Intl` contains this sign.
    perMille: system.startsWith('arab') ? '؉' : '‰',
    infinity: partOf(decimal.formatToParts(Number.POSITIVE_INFINITY), 'infinity'),
  };

  // Signs in the affixes are replaced by the "-" and "%" of the pattern syntax. `fraction` is
  // appended as it is, because the samples are whole numbers and don't show which fraction digits
  // are wanted.
  const pattern = (formatter: Intl.NumberFormat, fraction: string) => {
    const subpattern = (value: number) => {
      const parts = formatter.formatToParts(value);
      const [prefix, suffix] = affixes(parts).map((affix) =>
        affix.replace(symbols.minusSign, '-').replace(symbols.percentSign, '%'),
      );
      return `${prefix}${integerPattern(parts)}${fraction}${suffix}`;
    };
    const positivePattern = subpattern(12_345_678);
    const negativePattern = subpattern(-12_345_678);
    // A negative pattern that only adds a leading minus is left out. If the minus follows the
    // currency sign, both are kept, as in "¤#,##0.00;¤-#,##0.00".
    return negativePattern === `-${positivePattern}` ? positivePattern : `${positivePattern};${negativePattern}`;
  };

  // The getter puts off many formatting calls until the first read, and `once` keeps their result.
  // Spreading the outer object later doesn't trigger it, as it sits one level deeper.
  const compact = (compactDisplay: 'short' | 'long') => {
    const patterns = once(() => compactPatterns(tag, compactDisplay));
    return {
      get decimalFormat() {
        return patterns();
      },
    };
  };

  return {
    [`symbols-numberSystem-${system}` as const]: symbols,
    [`decimalFormats-numberSystem-${system}` as const]: {
      standard: pattern(decimal, '.###'),
      short: compact('short'),
      long: compact('long'),
    },
    [`percentFormats-numberSystem-${system}` as const]: { standard: pattern(percent, '') },
    [`currencyFormats-numberSystem-${system}` as const]: {
      standard: pattern(currency, '.00'),
    },
  };
}

export function numberData(locale: string): NumberData {
  const defaultNumberingSystem = new Intl.NumberFormat(locale).resolvedOptions().numberingSystem;
  const names = new Intl.DisplayNames(locale, { type: 'currency' });
  // Latin digits are included for every locale. The keys end with the numbering system, so a
  // second set is added without overwriting the first.
  return {
    defaultNumberingSystem,
    currencies: lazyTable(Intl.supportedValuesOf('currency'), (currency) => ({
      displayName: names.of(currency) ?? currency,
      symbol: partOf(new Intl.NumberFormat(locale, { style: 'currency', currency }).formatToParts(1), 'currency'),
    })),
    ...numberFormats(locale, 'latn'),
    ...(defaultNumberingSystem === 'latn' ? {} : numberFormats(locale, defaultNumberingSystem)),
  };
}
