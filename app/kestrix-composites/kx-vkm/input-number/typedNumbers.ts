import { Config } from 'kxs/kxconfig';
import type { ConverterLike } from 'kxs/kxconverter';
import { CrvI18nUtils } from 'kxs/kxconverterutils-i18n';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';

/** Number format of a region. */
interface NumberSeparators {
  readonly fraction: string;
  readonly group: string;
}

/** "whole" numbers have no decimals, such as a number of employees. Amounts of money rarely have a third decimal. */
export type NumberKind = 'whole' | 'amount' | 'decimal';

/** Arabic and Persian keyboards have their own digits, whatever the app's language is. */
const toLatinDigits = (text: string): string =>
  CrvI18nUtils.getLatnDigits(CrvI18nUtils.getLatnDigits(text, 'arab'), 'arabext');

function separatorsOf(locale: string): NumberSeparators {
  const parts = new Intl.NumberFormat(locale, { numberingSystem: 'latn' }).formatToParts(1234567.5);
  const find = (type: string) => parts.find((part) => part.type === type)?.value ?? '';
  return { fraction: find('decimal'), group: find('group') };
}

/** Groups have three digits. In India, all groups except the last have two. */
const isGrouped = (text: string, separator: string) =>
  /^\d{1,3}( \d{3})+$|^\d{1,2}( \d{2})+ \d{3}$/.test(text.replaceAll(separator, ' '));

const join = (whole: string, fraction: string) => `${whole || 0}${fraction && `.${fraction}`}`;

/**
 * Returns the number with a decimal point and without groups. Undefined if the text isn't a number, or is ambiguous.
 */
function readDigits(text: string, { fraction, group }: NumberSeparators, kind: NumberKind): string | undefined {
  const hasSpacedGroups = /^\d{1,3}([\s'’]\d{3})+([.,]\d*)?$/.test(text);
  const digits = hasSpacedGroups ? text.replace(/[\s'’]/g, '') : text;
  const [, whole = '', separator = '', decimals = ''] = /^([\d.,]*?)(?:([.,])(\d*))?$/.exec(digits) ?? [];
  if (!/\d/.test(whole + decimals)) return undefined;
  // A separator that appears twice separates groups.
  if (separator && whole.includes(separator))
    return isGrouped(digits, separator) ? digits.replaceAll(separator, '') : undefined;
  const otherSeparator = separator === '.' ? ',' : '.';
  // 1.234 is more than a thousand in some regions, and little more than one in others.
  const isAmbiguous = !hasSpacedGroups && /^[1-9]\d{0,2}$/.test(whole) && decimals.length === 3;
  // 1,1800 was probably meant as 11,800, and 35,000.999 as 35 million.
  const isAtLeastOne = Number(whole.replaceAll(otherSeparator, '')) > 0;
  if (kind === 'amount' && isAtLeastOne && decimals.length > 2 && !isAmbiguous) return undefined;
  if (whole.includes(otherSeparator))
    return isGrouped(whole, otherSeparator) ? join(whole.replaceAll(otherSeparator, ''), decimals) : undefined;
  if (!isAmbiguous) return join(whole, decimals);
  if (kind === 'whole') return whole + decimals;
  // As an amount, 12.500 means twelve thousand five hundred, even in English. 12.785 could also be a price for a small
  // unit.
  if (separator === fraction && kind === 'amount') return decimals.endsWith('0') ? whole + decimals : undefined;
  // Removes the zeros, so that users notice that 12.500 is read as 12.5.
  if (separator === fraction) return join(whole, decimals.replace(/0+$/, ''));
  return separator === group ? whole + decimals : undefined;
}

function withoutCurrency(text: string, names: readonly string[]): string {
  const findStart = (name: string) => text.toLowerCase().indexOf(name.toLowerCase());
  // "EUR" is also the beginning of "euros".
  const [name = ''] = names.filter((each) => findStart(each) >= 0).sort((a, b) => b.length - a.length);
  const start = findStart(name);
  return text.slice(0, start) + text.slice(start + name.length);
}

const invisible = /[\u200b-\u200f\u061c\u2066-\u2069]/g;

/**
 * Converts typed or pasted text into the format of records, with a decimal point and without groups. Amounts may
 * include their currency.
 * Text that isn't a number, or is ambiguous, is returned in a form that `Number` can't parse.
 */
export function readNumber(
  typed: string,
  locale: string,
  currencyNames: readonly string[] = [],
  kind: NumberKind = 'decimal',
): string {
  const visibleText = typed.replace(invisible, '');
  if (!visibleText.trim()) return '';
  const text = withoutCurrency(toLatinDigits(visibleText), currencyNames).trim();
  const [, minus, amount = '', unit] = /^([-−]?)\s*(.*?)\s*(k|tsd\.?|m|mio\.?)?$/is.exec(text) ?? [];
  // In German, 12.500,- means 12.500,00.
  const number = kind === 'amount' ? amount.replace(/([.,])[-−–—]{1,2}$/, '$100') : amount;
  // 1.250m has decimals, unlike the amount 1.250.
  const digitKind = unit ? 'decimal' : kind;
  // Unlike a point or a comma, these separators are never ambiguous.
  const digits = /[٫٬]/.test(number)
    ? readDigits(number.replaceAll('٬', ',').replaceAll('٫', '.'), { fraction: '.', group: ',' }, 'decimal')
    : readDigits(number, separatorsOf(locale), digitKind);
  const factor = /^[kt]/i.test(unit ?? '') ? 1000 : 1_000_000;
  if (digits && unit && kind === 'amount') return (minus && '-') + String(Math.round(Number(digits) * factor));
  if (digits && !unit) return (minus && '-') + digits;
  return Number.isNaN(Number(visibleText)) ? visibleText : `${visibleText}\u200b`;
}

const isPlain = (text: string): text is `${number}` => /^-?\d+(\.\d{1,20})?$/.test(text);

/**
 * Formats a value for the user's region, with all its digits. Text that isn't a number stays as it was typed. Amounts
 * have no single decimal, except while the user is writing.
 */
export function writeNumber(value: unknown, locale: string, isWriting: boolean, kind: NumberKind = 'decimal'): string {
  const text = String(value ?? '').replace(invisible, '');
  if (!isPlain(text) || text !== String(value)) return text;
  const valueDigits = text.split('.')[1]?.length ?? 0;
  const digits = valueDigits === 1 && kind === 'amount' && !isWriting ? 2 : valueDigits;
  // Always writes Latin digits, since the digits of some regions differ from those of the keyboard.
  const options = { useGrouping: !isWriting && 'auto', numberingSystem: 'latn' } as const;
  return new Intl.NumberFormat(locale, {
    ...options,
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  }).format(text);
}

/**
 * Groups digits only while the user isn't typing, since groups make editing difficult. `hasThirdDecimal` is true if the
 * record's value already has one. `getCurrency` returns the record's currency code.
 */
export const makeNumberConverter = (
  isWriting: boolean,
  kind: NumberKind,
  hasThirdDecimal: boolean,
  getCurrency: () => string | undefined,
) =>
  ({
    format: (value: unknown): string => writeNumber(value, Config.getLocale(), isWriting, kind),
    parse(text: string): string {
      const mayNameCurrency = kind === 'amount' && /[\p{L}\p{Sc}]/u.test(text);
      const names = mayNameCurrency ? FormattingService.getInstance().getCurrencyNames(getCurrency()) : [];
      return readNumber(text, Config.getLocale(), names, hasThirdDecimal ? 'decimal' : kind);
    },
  }) satisfies ConverterLike;

/** Doesn't format phone numbers. They have no decimals, and people put spaces wherever they want. */
export const phoneConverter = {
  format: (value: unknown): string => String(value ?? ''),
  parse: toLatinDigits,
} satisfies ConverterLike;
