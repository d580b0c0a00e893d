/*
 * Turns the parsed affixes of a number pattern into the texts around positive and negative
 * numbers. Literal parts stay as they are, and sign placeholders get the locale's symbols or the
 * currency text. Currency names and Arabic amounts take separate paths.
 */
import type { NumberSymbols } from '../data/localeElements.ts';
import type { CurrencyText } from './localeParts.ts';
import type { Affix, Affixes, NumberPattern } from './pattern.ts';

/** Texts before and after positive and negative numbers. */
export interface SignedAffixes {
  readonly positive: Affixes<string>;
  readonly negative: Affixes<string>;
}

const noBreakSpace = '\u00a0';
const rightToLeftMark = '\u200f';

/** Replaces the signs of a pattern with those of the locale. */
export function expandAffixes(
  pattern: NumberPattern,
  symbols: NumberSymbols,
  currency: CurrencyText,
  language: string,
): SignedAffixes {
  const isArabicAmount = language === 'ar' && pattern.style === 'currency';
  const minus = symbols.minusSign;

  // A currency name replaces the pattern's own affixes: it follows the number after a no-break
  // space, also where the pattern puts the symbol first.
  if (pattern.style === 'currency' && currency.isName) {
    const name = `${noBreakSpace}${currency.text}`;
    return {
      positive: { prefix: '', suffix: name },
      negative: isArabicAmount ? { prefix: '', suffix: `${minus}${name}` } : { prefix: minus, suffix: name },
    };
  }

  const signs = { currency: currency.text, percent: symbols.percentSign, perMill: symbols.perMille, minus };
  const textOf = (affix: Affix) => affix.map((part) => (typeof part === 'string' ? part : signs[part.sign])).join('');
  const expand = ({ prefix, suffix }: Affixes) => ({ prefix: textOf(prefix), suffix: textOf(suffix) });
  const positive = expand(pattern.positive);
  const negativeOfPattern = pattern.negative && expand(pattern.negative);
  // A negative pattern counts only if its texts differ from the positive ones; otherwise negative
  // numbers would look positive. Without a usable one, the minus is added: the prefix "$" becomes
  // "-$".
  if (
    negativeOfPattern &&
    (negativeOfPattern.prefix !== positive.prefix || negativeOfPattern.suffix !== positive.suffix)
  )
    return { positive, negative: negativeOfPattern };
  return {
    positive,
    negative: isArabicAmount
      ? { prefix: positive.prefix, suffix: `${positive.suffix}${rightToLeftMark}${minus}` }
      : { prefix: `${minus}${positive.prefix}`, suffix: positive.suffix },
  };
}
