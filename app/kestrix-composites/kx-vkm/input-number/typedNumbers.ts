import { Config } from 'kxs/kxconfig';
import type { ConverterLike } from 'kxs/kxconverter';
import { CrvI18nUtils } from 'kxs/kxconverterutils-i18n';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';

/** How a region writes numbers. */
interface Signs {
  readonly fraction: string;
  readonly group: string;
}

/** Arabic and Persian keyboards have digits of their own, whatever the app shows. */
const toLatinDigits = (text: string): string =>
  CrvI18nUtils.getLatnDigits(CrvI18nUtils.getLatnDigits(text, 'arab'), 'arabext');

function signsOf(locale: string): Signs {
  const parts = new Intl.NumberFormat(locale, { numberingSystem: 'latn' }).formatToParts(1234567.5);
  const find = (type: string) => parts.find((part) => part.type === type)?.value ?? '';
  return { fraction: find('decimal'), group: find('group') };
}

/** Groups have three digits. In India, all but the last have two. */
const isGrouped = (text: string, sign: string) =>
  /^\d{1,3}( \d{3})+$|^\d{1,2}( \d{2})+ \d{3}$/.test(text.replaceAll(sign, ' '));

const join = (whole: string, fraction: string) => `${whole || 0}${fraction && `.${fraction}`}`;

/** Returns the number with a point and without groups. Undefined for what is none, or could be two. */
function readDigits(text: string, { fraction, group }: Signs): string | undefined {
  const isSpaced = /^\d{1,3}([\s'’]\d{3})+([.,]\d*)?$/.test(text);
  const digits = isSpaced ? text.replace(/[\s'’]/g, '') : text;
  const [, whole = '', sign = '', end = ''] = /^([\d.,]*?)(?:([.,])(\d*))?$/.exec(digits) ?? [];
  if (!/\d/.test(whole + end)) return undefined;
  // A sign that comes twice parts groups.
  if (sign && whole.includes(sign)) return isGrouped(digits, sign) ? digits.replaceAll(sign, '') : undefined;
  const other = sign === '.' ? ',' : '.';
  if (whole.includes(other)) return isGrouped(whole, other) ? join(whole.replaceAll(other, ''), end) : undefined;
  // 1.234 is more than a thousand in some regions, and little more than one in others.
  const isEither = !isSpaced && /^[1-9]\d{0,2}$/.test(whole) && end.length === 3;
  if (!isEither || sign === fraction) return join(whole, end);
  return sign === group ? whole + end : undefined;
}

const invisible = /[\u200b-\u200f\u061c\u2066-\u2069]/g;

/**
 * Returns what a user has typed or pasted as values travel, with a point and without groups, as long as it can mean one
 * number alone. Any other text comes back as one that nobody takes for a number. An amount may name its currency.
 */
export function readNumber(typed: string, locale: string, currencyNames: readonly string[] = []): string {
  const shown = typed.replace(invisible, '');
  if (!shown.trim()) return '';
  const text = currencyNames.reduce((left, name) => left.replace(name, ''), toLatinDigits(shown)).trim();
  const [, minus, amount = ''] = /^([-−]?)\s*(.*)$/s.exec(text) ?? [];
  const digits = /[٫٬]/.test(amount)
    ? readDigits(amount.replaceAll('٬', ',').replaceAll('٫', '.'), { fraction: '.', group: ',' })
    : readDigits(amount, signsOf(locale));
  if (digits) return (minus && '-') + digits;
  return Number.isNaN(Number(shown)) ? shown : `${shown}\u200b`;
}

const isPlain = (text: string): text is `${number}` => /^-?\d+(\.\d{1,20})?$/.test(text);

/** Returns a value as the user's region writes it, with all its digits. What is no number stays as it was written. */
export function writeNumber(value: unknown, locale: string, useGrouping: boolean): string {
  const text = String(value ?? '').replace(invisible, '');
  if (!isPlain(text) || text !== String(value)) return text;
  const digits = text.split('.')[1]?.length ?? 0;
  // Some regions write digits that differ from those of the keyboard.
  const options = { useGrouping: useGrouping && 'auto', numberingSystem: 'latn' } as const;
  return new Intl.NumberFormat(locale, {
    ...options,
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  }).format(text);
}

/** Groups are for reading. Among them, a digit more would be hard to write. */
export const makeNumberConverter = (isWriting: boolean, isAmount: boolean) =>
  ({
    format: (value: unknown): string => writeNumber(value, Config.getLocale(), !isWriting),
    parse(text: string): string {
      const mayNameCurrency = isAmount && /[\p{L}\p{Sc}]/u.test(text);
      const names = mayNameCurrency ? FormattingService.getInstance().getCurrencyNames() : [];
      return readNumber(text, Config.getLocale(), names);
    },
  }) satisfies ConverterLike;

/** Phone numbers have no fractions, and blanks where people want them. */
export const phoneConverter = {
  format: (value: unknown): string => String(value ?? ''),
  parse: toLatinDigits,
} satisfies ConverterLike;

const otherDigits = '٠١٢٣٤٥٦٧٨٩۰۱۲۳۴۵۶۷۸۹';

/** What people write a phone number with, beside Latin digits and the point. */
export const phoneSigns = `${otherDigits}+ ()-/`;

/** What numbers are typed with in any region. A key that is swallowed makes another number of what the user means. */
export const numberSigns = `${otherDigits}٫٬،,-−'’ \u00a0\u202f`;
